// How mirror planes and walls split the problem into independent parts.
#pragma once

#include <span>

#include "core/types.h"

namespace core {

/// The plan for a hull with symmetry indices `isx` (plane x = 0) and `isy` (plane y = 0): 0 no plane, 1 a plane of
/// symmetry, -1 a vertical wall. `mode_code` holds for each mode the number 1 to 6 of the rigid mode that it behaves
/// like, or 0 where it isn't solved. `all_parts` keeps parts without a solved mode, which diffraction needs.
SymmetryPlan SYMSET(int isx, int isy, std::span<const int> mode_code, bool all_parts);

}  // namespace core
