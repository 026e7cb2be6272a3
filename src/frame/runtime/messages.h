// The message buffer of korva: a message is built line by line, its "$$$$" fields are filled, then it is issued with a
// level. One buffer for the program, so a message is issued before the next one is begun.
//
//     MSGPUT("LIMIT IS $$$$, GOT $$$.$$");  MSGIFL(limit);  MSGRFL(got);  MSGUSE(2);
#pragma once

#include <string>
#include <string_view>

#include "base/fixed.h"
#include "base/status.h"

namespace frame {

/// Sets the library up: the unit it writes on, the width of the column of asterisks, the highest level.
void MESSAG(int unit, int nstars, int mstaru);

void MSGPUT(std::string_view text);              ///< a new line
void MSGTXT(int nblank, std::string_view text);  ///< goes on on the last line
void MSGINT(int nblank, int value);
void MSGREL(int nblank, real value, std::string_view form, int ndig);
void MSGIFL(int value);  ///< fills the next field
void MSGRFL(real value);
void MSGTFL(std::string_view text);
void MSGOPR(IoStatus status);                     ///< a new line with the status text
int MSGGET(std::string& text);                    ///< takes line 1 out; its length or -1
void MSGUSE(int isev);                            ///< issues the message and empties it
[[noreturn]] void MSGSYS(std::string_view name);  ///< a fault of the system: ends the run
void MSGLVL(std::string_view opt, int level);
void MSGSEV(int ierr, int iwar);
void MSGCLR();

/// For a routine that passes an error of a callee on: adds "CALLED FROM SUBROUTINE " and its own name to the message,
/// issues it and gives the status back. `return called_from("TRFDAT", status);`
Status called_from(std::string_view routine, Status status);

}  // namespace frame
