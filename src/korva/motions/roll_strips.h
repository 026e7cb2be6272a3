// Viscous roll damping by strips of the hull.
#pragma once

#include <span>
#include <vector>

#include "base/status.h"
#include "korva/motions/hull_strips.h"

namespace korva {

/// The waves and headings that the damping is wanted for.
struct RollCases {
    std::span<const real> frequencies, headings;  ///< rad/s, radians
    std::vector<real> THMD;                       ///< roll amplitude of each heading, degrees
};

/// Finds the damping for each wave and heading, stores it and leaves the totals in BVISC, by wave, then heading. -1:
/// there are more strips than it takes, or the results can't be stored.
Status VROLLD(const std::vector<HullPanel>& panels, const RollCases& cases, RollingHull& hull,
              std::vector<real>& BVISC);

}  // namespace korva
