// The print file of a run and its header. Column 1 of every line is for the printer: "1" begins a new page.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "frame/files.h"
#include "frame/process.h"

namespace frame {

/// Opens the print file that the key OUTNAME names. When that fails, it says so and ends the run with exit code 1.
void PRTOPN(std::string_view program, int unit);
/// OPNFIL for a file that is to be printed.
IoStatus OPNOUT(int unit, std::string_view dir, std::string_view name, std::string_view ext,
                records::Open how = records::Open::fresh);

/// Writes the run header: program, time, computer and user.
///   LONG, WIDE              131 columns, on a new page
///   NARROW, NARROW/SMALL    79 columns, on a new page
///   SHORT, SHORT/SMALL      79 columns, where the file stands; so does any other style
///   NONE                    nothing
/// SMALL spaces the name of the program family out instead of drawing it.
void BANNER(int unit, const Identity& identity, std::string_view style);

/// A text in letters seven lines high, drawn with `pen`; letters that would end beyond `width` columns are left out.
std::array<std::string, 7> BIGLET(std::string_view text, char pen, int width);
/// Writes a line on the print unit when `flag` is 0.
void BIGOUT(int flag, std::string_view text);

/// Marks on the print unit where a list of the calling routines would stand.
void WALK();

}  // namespace frame
