// Searching, ordering and interpolating in short tables. Indices count from 0.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace numerics {

enum class Order { ascending, descending };

/// The indices that put `x` in order. Among equal values the lower index comes first when ascending, the higher
/// one when descending.
std::vector<int> ISORTR(std::span<const real> x, Order order = Order::ascending);

/// Index of the first value within `tolerance` of `x`, or -1.
int IFINDR(real x, std::span<const real> values, real tolerance);

/// Index of the value nearest to `x`, of equal ones the first, or -1 when none is within `tolerance`.
int nearest(real x, std::span<const real> values, real tolerance);

/// Index of the first text equal to `s` but for trailing blanks, or -1.
int INDSTR(std::string_view s, std::span<const std::string> list);

/// What a table gives outside its range.
struct TableEnds {
    bool extrapolate_below = false;  // else the first row
    bool extrapolate_above = true;   // else the last row
};

/// Linear interpolation at `xi` in a table whose row for the abscissa x[k] is the column k of `y`.
/// 0 inside the table, 1 below, 2 above it; -1 with fewer than two abscissae, -2 when they don't increase.
Status TABINT(std::span<const real> x, MatrixView<const real> y, real xi, std::span<real> yi, TableEnds ends = {});

}  // namespace numerics
