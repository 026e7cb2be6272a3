// Loads in the sections of the panel model, at rest and in each wave.
#pragma once

#include "base/status.h"

namespace korva {

/// Stores for each section of the list, by its place there: the loads at rest, those in each wave and heading and, when
/// they are asked for, exciting force, added mass and damping of the side that is kept.
Status SLX9K4();

/// Whether these hold the pressure on the hull. The members of a dual model carry that. Unless its panels are cut, too,
/// and without a mass model, they have only the liquid of tanks, which presses on no member.
bool hull_loads_sections();

}  // namespace korva
