// What follows from the panel model once the motions are known: pressures, and the balance of all loads on body 1.
#pragma once

#include "base/status.h"

namespace korva {

/// Runs vizuv again, with the motions that korva has found. 10: halt before the run.
Status FORPOT();

/// Stores for each wave and heading the sum of pressures, inertia and weight on body 1, which is zero when it floats
/// freely.
Status TLOADS();

}  // namespace korva
