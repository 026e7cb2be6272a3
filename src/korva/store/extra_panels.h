// Panels of a panel file that are no part of the hull: a lid in the waterplane against irregular frequencies, or thin
// plates. Lengths are over L, as everywhere in the panel model.
#pragma once

#include <vector>

#include "core/hull/hydrostatics.h"
#include "core/hull/panels.h"

namespace korva {

/// None unless the panel file of the input has some.
inline std::vector<core::PanelVertices> extra_panels;

/// Whether a panel lies in the still-water plane z = `level`: it is part of a lid then, never of a hull.
inline bool is_lid(const core::PanelVertices& panel, real level) {
    core::Panel geometry;
    (void)core::PANGEO(panel, core::PanelSize::area, geometry);
    return core::lies_in_waterplane(geometry, -level);
}

}  // namespace korva
