// Panels of a panel file that are no part of the hull: a lid in the waterplane against irregular frequencies, or thin
// plates. Lengths are over L, as everywhere in the panel model.
#pragma once

#include <vector>

#include "core/hull/panels.h"

namespace korva {

/// None unless the panel file of the input has some.
inline std::vector<core::PanelVertices> extra_panels;

}  // namespace korva
