// Quadratic roll damping of the whole body, linearised about its roll in a sea.
#pragma once

#include "base/status.h"

namespace korva {

/// After each solution of the motions: the linear damping of each heading for the next one, and whether it has settled.
/// The first call only begins.
Status AMPCH3(bool& converged);

}  // namespace korva
