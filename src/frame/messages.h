// The message buffer of korva: a message is built line by line, its "$$$$" fields are filled, then it is issued with a
// level. One buffer for the program, so a message is issued before the next one is begun.
//
//     issue({"LIMIT IS $$$$, GOT $$$.$$"}, {limit, got}, 2);                          // all at once
//     MSGPUT("LIMIT IS $$$$, GOT $$$.$$");  MSGIFL(limit);  MSGRFL(got);  MSGUSE(2);  // step by step
//
// Fields, filled in the order in which they stand: "$$$$" takes an integer or a text, "$$$.$$" a real with two
// decimals, "$$$$$$E$$$" one with an exponent, "$$$$$G$$$" one in the general form. A full stop right behind "$$$$"
// belongs to the field. A value that does not fit shows as asterisks.
//
// The level is the number of asterisks in front of the first line: from 2 on a warning, from 4 on an error. Wrong use
// of the buffer is reported on the print unit with the lines in it; the worst kind ends the run.
#pragma once

#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "base/fixed.h"
#include "base/status.h"

namespace frame {

/// Sets the library up: the unit it writes on (below 1: none), the width of the column of asterisks, the highest level.
/// Called again it starts afresh, the lines in the buffer included.
void MESSAG(int unit, int nstars, int mstaru);

void MSGPUT(std::string_view text);              ///< a new line, and more of them behind "&" beyond 80 characters
void MSGTXT(int nblank, std::string_view text);  ///< goes on on the last line, and on a new one when that is full
void MSGINT(int nblank, int value);
void MSGREL(int nblank, real value, std::string_view form, int ndig);  ///< `form` and `ndig` as in REATXT
void MSGOPR(IoStatus status);                                          ///< a new line with the text of IOSTXT

// Each fills the next field. Without one it reports that, and appends the value after a blank.
void MSGIFL(int value);
void MSGRFL(real value);
void MSGTFL(std::string_view text);

/// Issues the message at a level and empties the buffer. -1 is level 0; 100 and more is the level plus 100, and an
/// error then also goes to standard error.
void MSGUSE(int isev);
/// A fault of the system found in routine `name`: prints it with the lines in the buffer and ends the run.
[[noreturn]] void MSGSYS(std::string_view name);
[[noreturn]] void JUBLTX();  ///< stands where a routine is missing: says so and ends the run

/// What fills the next field or, when it is several reals, as many fields.
using FieldValue = std::variant<int, real, std::string_view, std::span<const real>>;

/// A whole message: its lines, the values for their fields, its level.
void issue(std::initializer_list<std::string_view> lines, std::initializer_list<FieldValue> values = {}, int level = 0);
/// Issues a warning: what the buffer holds, these lines, and an empty one, which tells them from an error that follows.
void warn(std::initializer_list<std::string_view> lines = {}, std::initializer_list<FieldValue> values = {});
/// A message of a routine that gives up, with the status -1: `return refused({"NO BODY $$$$"}, {body});`
Status refused(std::initializer_list<std::string_view> lines, std::initializer_list<FieldValue> values = {},
               int level = 0);

/// Takes line 1 out of the buffer. Its length; -1 when the buffer is empty.
int MSGGET(std::string& text);
void MSGCLR();  ///< empties the buffer

/// "OFF" silences the levels up to `level`, "ON" undoes one such call, "RESET" all.
void MSGLVL(std::string_view opt, int level = 0);
/// The lowest levels that count as an error and as a warning.
void MSGSEV(int ierr, int iwar);

/// For a routine that passes an error of a callee on: adds "CALLED FROM SUBROUTINE " and its own name to the message,
/// issues it and gives the status back. `return called_from("TRFDAT", status);`
Status called_from(std::string_view routine, Status status);

}  // namespace frame
