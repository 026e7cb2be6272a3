// Panels of a panel file that are no part of the hull: a lid in the waterplane against irregular frequencies, or thin
// plates. Lengths are over L, as everywhere in the panel model.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "core/hull/panels.h"

namespace korva {

/// None unless the panel file of the input has some.
inline std::vector<core::PanelVertices> extra_panels;

/// Whether a panel lies in the still-water plane z = `level`: it is part of a lid then, never of a hull. An upright strip
/// of the hull can be as thin as the tolerance.
inline bool is_lid(const core::PanelVertices& panel, real level) {
    const Vec3 area = cross(panel[2] - panel[0], panel[3] - panel[1]);
    return std::abs(area[2]) > 0.5f * norm(area) &&
           std::ranges::all_of(panel, [level](const Vec3& corner) { return std::abs(corner[2] - level) < 1e-5f; });
}

}  // namespace korva
