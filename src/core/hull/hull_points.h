// Where a point lies against a hull: the flow around panels means nothing within them.
#pragma once

#include <array>
#include <vector>

#include "core/types.h"

namespace core {

/// A hull in its own axes. The panels show one side of each plane of symmetry; still water is at z = `level`.
class HullShape {
public:
    HullShape(std::vector<Panel> panels, bool plane_x, bool plane_y, real level);

    const std::vector<Panel>& panels() const { return panels_; }

    /// The solid angle that the hull and its image in the water take up, over that of a sphere: 1 within a closed hull,
    /// 0 outside. Within a hull that stands open on the sea bed it is less, outside of it at most 0.
    double enclosed(const Vec3d& p) const;

    /// From the panel that is nearest in this measure, over the root of its area. Beyond 2 it may be infinite.
    double distance(const Vec3d& p) const;

private:
    bool beside(const Vec3d& p, double gap) const;
    template <class Visit>
    void for_each_image(const Vec3d& p, Visit visit) const;

    std::vector<Panel> panels_;
    bool plane_x_, plane_y_;
    double level_;
    std::array<double, 2> low_, high_;  ///< where the hull ends in x and y
    double largest_panel_ = 0;          ///< the root of its area
};

}  // namespace core
