// Tables of 6 x 6 matrices and of natural periods in chapter 4.
#pragma once

#include <string_view>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/results/pages.h"
#include "korva/store/run_data.h"

namespace korva {

/// Prints a matrix under its title.
void PRMAT6(Page& page, std::string_view title, const Mat6& matrix);

/// Prints the matrices of a datatype for each pair of bodies at the wave of the page, about the result reference point.
/// Added mass and damping of the panels come as their sum with the tanks, and then one by one.
Status PMATRX(Page& page, Record type, std::string_view title);

/// Prints natural periods and modes at the wave and heading of the page.
Status PREIGN(Page& page, std::string_view title);

}  // namespace korva
