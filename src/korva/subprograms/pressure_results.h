// Pressures and velocities on the panels of hull and tanks.
#pragma once

#include <array>

#include "base/status.h"
#include "core/files/force_options.h"

namespace korva {

/// .5p, .5pd: pressures on the hull, the whole and that of the diffracted wave.
Status RW1PAP(const core::ForceOptions& options);
Status RW1RPP(const core::ForceOptions& options);      ///< .5pr: pressures of unit motions
Status RW1PAV(const core::ForceOptions& options);      ///< .5vx, .5vy, .5vz: velocities on the hull
Status RW1PAP_TNK(const core::ForceOptions& options);  ///< pressures in the tanks

/// A panel that the user has selected for the result file, with the numbers of its element.
struct SelectedPanel {
    bool selected = false;
    std::array<int, 3> element{};  ///< superelement, occurrence, number
};
/// Whether a panel, counted through all bodies from 1, is among those selected for its body.
Status LWRPAN(int panel, SelectedPanel& found);

}  // namespace korva
