// Lists of panels: their mirror images in the planes of symmetry, and the sides where they meet the water's surface.
#pragma once

#include <span>
#include <vector>

#include "core/hull/panels.h"

namespace core {

/// Appends the mirror images of all panels from `first` on: in the plane x = 0 and then, of the longer list, in the
/// plane y = 0. A plane takes part when its index is 1, which becomes 0, or -2, which becomes -1.
void REFPAN(std::vector<PanelVertices>& panels, std::size_t first, int& isx, int& isy);

/// A side of a panel that lies in the waterline; the panel counts within its body.
struct WaterlineSide {
    int panel = 0, side = 0;
    friend bool operator==(const WaterlineSide&, const WaterlineSide&) = default;
};

/// Where the panels of a body meet the plane of the waterline.
struct Waterline {
    std::vector<WaterlineSide> sides;
    int flat = -1;    ///< first panel that lies wholly in the plane; such panels have no waterline side
    int corner = -1;  ///< first panel with two sides in the plane that is not flat: an error
};

/// Finds the waterline sides in the plane z = `level`. A vertex within 1e-5 of it lies on it.
Waterline FSVERT(std::span<const PanelVertices> panels, real level);

}  // namespace core
