// Machine constants and conversions of units.
//
// The machine constants keep the values that stored results and tolerances were made with; some lie beside those
// of IEEE arithmetic. The indices count from 1.
#pragma once

#include <string_view>

#include "base/fixed.h"

namespace numerics {

/// Single precision: 1 smallest number (one unit above), 2 two to the 127th, 3 half the spacing of numbers at 1,
/// 4 that spacing, 5 log10 2. Only 1 to 5 may be passed.
real R1MACH(int i);
/// The same for double precision.
double D1MACH(int i);
/// Units, word lengths and number ranges; entry 4 is the unit of error messages. An index outside 1 to 16 is
/// reported to the error handler.
int I1MACH(int i);

/// `x` in degrees for the key "R2D", in radians for "D2R", 0 for any other key.
real ANGCNV(std::string_view key, real x);

/// The unit of length of a run tells itself by its acceleration of gravity, for time is always in seconds.
inline real units_per_metre(real gravity) { return gravity / 9.80665f; }

/// Turns a period into its angular frequency and back; 0 for an `x` within 2**-24 of 0.
real TWOPIX(real x);

}  // namespace numerics
