// The iteration on the roll amplitude of a ship: the viscous damping of the next solution takes the largest roll that a
// storm is likely to bring with the damping of this one.
#pragma once

#include "base/status.h"

namespace korva {

/// Compares the roll of this pass with the amplitude that its damping took, and leaves the next one in ROLHIS.
/// `finished` as in AMPCHK. -1: the roll in the storm can't be found.
Status THMCHK(bool& finished);

}  // namespace korva
