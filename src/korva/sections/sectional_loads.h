// Loads in the sections of the panel model, at rest and in each wave.
#pragma once

#include "base/status.h"

namespace korva {

/// Stores for each section of the list, by its place there: the loads at rest, those in each wave and heading and, when
/// they are asked for, exciting force, added mass and damping of the side that is kept.
Status SLX9K4();

}  // namespace korva
