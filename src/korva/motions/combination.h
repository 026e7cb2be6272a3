// COMBIN: for each wave the sum of what panels, Morison elements and the user give to the equations of motion.
#pragma once

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// Stores total added mass, damping and restoring of each pair of bodies, and the exciting force on each body.
Status COMBIN();

/// Damping from fractions of the critical one: 2 z sqrt((m + a) c) for each degree of freedom. The status is minus the
/// number of those without a critical damping, since they don't oscillate; they get none.
Status CRIDMP(const Mat6& mass, const Mat6& added_mass, const Mat6& restoring, const Mat6& fractions, Mat6& damping);

}  // namespace korva
