// What the reports of the element library on the print file are made of.
//
// Some of them list the library's switches for prints and lumped masses, which are always 0 here.
#pragma once

#include <string_view>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace korva {

/// " *** ERROR RETURN FROM LHEX35", its flag, and the heading of the parameters that follow.
void report_error(std::string_view routine, Status status);
/// The last lines of the longer reports: the status, and a line of dashes.
void close_report(Status status);

void PRTMT6(MatrixView<const real> m);                          ///< six columns to a line, all digits
void PRTMT9(MatrixView<const real> m, std::string_view title);  ///< nine columns to a line, behind "title = "
void PRTMTN(MatrixView<const real> m, int number);              ///< nine columns, under the matrix's number
void PRTMTA(MatrixView<const real> m, std::string_view name, int number);

}  // namespace korva
