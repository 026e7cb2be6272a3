// The input echo: sections 2.7 to 2.14 of the print file, with the checks that need all models together.
#pragma once

#include <string_view>

#include "base/fixed.h"
#include "korva/input/steps.h"

namespace korva {

/// A value with its symbol and unit: "     WATER DENSITY      RHO       = 1.02500E+03   [M/L**3]".
void value_line(std::string_view label, std::string_view symbol, real value, std::string_view unit);
void count_line(std::string_view label, std::string_view symbol, int count);
/// "     GEOMETRY DATA:" with its underline.
void block_heading(std::string_view text);

/// What a column of a table holds: "    EI       = ELEMENT INDEX". Without a name the line before goes on.
void explain(std::string_view name, std::string_view meaning);

/// Prints an error and counts it.
void echo_error(Findings& found, std::string_view text, std::string_view mark = "*** ERROR IN INPUT ***");

// The sections in their order. A negative status ends the echo.
Status print_properties(Findings& found);   ///< 2.7
Status print_environment(Findings& found);  ///< 2.8
Status print_members(Findings& found);      ///< 2.9 and 2.10
Status print_panels(Findings& found);       ///< 2.11
Status print_coupling(Findings& found);     ///< 2.12
Status print_sections(Findings& found);     ///< 2.13

/// Prints the seas that drag is linearised in. -1: the store can't be read.
Status PRIEST(Findings& found);
/// Prints the pairs of waves of the second order. -1: likewise.
Status DATOE2();

}  // namespace korva
