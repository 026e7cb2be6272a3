// Loads on tubes at phase steps of the wave, with current and quadratic drag.
#pragma once

#include "base/status.h"

namespace korva {

/// Stores for each wave and heading the real forces of all members, and of each part when they are wanted, for the
/// wave's own amplitude. -2: the store has failed, -3: an undefined coefficient table.
Status FORDET();

}  // namespace korva
