// Angles: korva computes with radians; records of the run and reports have degrees, too.
#pragma once

#include "base/fixed.h"

namespace korva {

inline constexpr real two_pi = 6.2831855f;
inline constexpr real quarter_pi = two_pi / 8;  ///< times the square of a diameter: the area of a circle
inline constexpr real degree = 0.017453292f;    ///< in radians

/// Degrees in a radian. What is printed has a factor of its own, one unit in the last place above that of the records.
inline constexpr real degrees_in_radian = 57.295776f, printed_degrees = 57.29578f;

}  // namespace korva
