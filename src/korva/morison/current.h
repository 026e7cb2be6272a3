// The steady current of the run: a profile of speed and direction over the depth.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

struct CurrentLevel {
    real z = 0, speed = 0, direction = 0;  ///< direction in radians from x towards y
};

struct CurrentProfile {
    bool from_heading = false;         ///< directions count from the heading of the waves
    std::vector<CurrentLevel> levels;  ///< from below upwards
};
Status read_current(CurrentProfile& profile);

/// Velocity of the current at the height `z` for waves that travel towards `beta`; none outside the profile.
Vec3 GCURNT(const CurrentProfile& profile, real beta, real z);

}  // namespace korva
