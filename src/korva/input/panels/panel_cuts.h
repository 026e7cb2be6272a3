// Panels cut by a horizontal plane: what stays of them below the water's surface, or above the sea bed.
#pragma once

#include "core/hull/panels.h"

namespace korva {

enum class Cut {
    in_plane = -1,  ///< the panel lies in the plane
    gone = 0,       ///< nothing of it stays
    kept = 1,       ///< all of it stays
    trimmed = 2,    ///< `first` is what stays
    split = 3,      ///< `first` and `second` are what stays
};

struct CutPanel {
    Cut cut = Cut::gone;
    core::PanelVertices first{}, second{};  ///< in the order of the panel; a triangle repeats its third vertex
};

/// Keeps what lies below z = `level`. Vertices within `tolerance` of it are moved onto it.
CutPanel CUTPAN(core::PanelVertices panel, real level, real tolerance);
/// Keeps what lies above it.
CutPanel SBDPAN(core::PanelVertices panel, real level, real tolerance);

}  // namespace korva
