// Panels of a panel file that are no part of the hull: a lid in the waterplane against irregular frequencies, or thin
// plates. Lengths are over L, as everywhere in the panel model.
#pragma once

#include <cmath>
#include <vector>

#include "core/hull/panels.h"

namespace korva {

/// None unless the panel file of the input has some.
inline std::vector<core::PanelVertices> extra_panels;

/// Whether a panel lies in the still-water plane z = `level`: it is part of a lid then, never of a hull. `gadro` has
/// the same limits.
inline bool is_lid(const core::PanelVertices& panel, real level) {
    core::Panel geometry;
    (void)core::PANGEO(panel, core::PanelSize::area, geometry);
    return std::abs(geometry.normal()[2]) > 0.9999f && std::abs(geometry.centre[2] - level) < 1e-4f;
}

}  // namespace korva
