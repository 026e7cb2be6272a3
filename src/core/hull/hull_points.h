// Where a point lies against a hull: the flow around panels means nothing within them.
#pragma once

#include <vector>

#include "core/types.h"

namespace core {

/// A hull in its own axes. The panels show one side of each plane of symmetry; still water is at z = `level`.
struct HullShape {
    std::vector<Panel> panels;
    bool plane_x = false, plane_y = false;
    real level = 0;
};

struct HullPoint {
    /// The solid angle that the hull and its image in the water take up, over that of a sphere: 1 within a closed hull,
    /// 0 outside. Within a hull that stands open on the sea bed it is less, outside of it at most 0.
    double enclosed = 0;
    double distance = 0;  ///< from the panel that is nearest in this measure, over the root of its area
};

HullPoint locate(const HullShape& hull, const Vec3d& p);

}  // namespace core
