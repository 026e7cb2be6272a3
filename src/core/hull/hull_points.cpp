#include "core/hull/hull_points.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "core/hull/panel_integrals.h"
#include "core/hull/symmetry.h"

namespace core {

namespace {

/// Distance from the nearest point of a panel.
double distance(const Panel& panel, const Vec3d& p) {
    const Vec3d x = as<double>(panel.axes) * (p - as<double>(panel.centre));
    bool above = true;  // over the panel, not beside it
    double beside = std::numeric_limits<double>::max();
    for (std::size_t k = 0; k < 4; ++k) {
        const std::size_t next = (k + 1) % 4;
        const double ux = panel.xv[next] - panel.xv[k], uy = panel.yv[next] - panel.yv[k], length2 = ux * ux + uy * uy;
        if (length2 == 0) continue;  // a triangle
        const double dx = x[0] - panel.xv[k], dy = x[1] - panel.yv[k];
        above = above && ux * dy <= uy * dx;  // vertices run clockwise
        const double along = std::clamp((ux * dx + uy * dy) / length2, 0.0, 1.0);
        beside = std::min(beside, std::hypot(dx - along * ux, dy - along * uy));
    }
    return std::hypot(above ? 0 : beside, x[2]);
}

/// Whether a point lies beside the hull by more than the size of its largest panel, which is quick to tell.
bool far_beside(const HullShape& hull, const Vec3d& p) {
    double reach = 0;  // from the middle of a panel to its corners
    std::array<double, 2> low{}, high{};
    low.fill(std::numeric_limits<double>::max()), high.fill(-std::numeric_limits<double>::max());
    for (const Panel& panel : hull.panels) {
        for (std::size_t k = 0; k < 4; ++k) reach = std::max(reach, std::hypot<double>(panel.xv[k], panel.yv[k]));
        for (std::size_t axis = 0; axis < 2; ++axis) {
            const double x = panel.centre[axis];
            const bool mirrored = axis == 0 ? hull.plane_x : hull.plane_y;
            low[axis] = std::min(low[axis], mirrored ? -std::abs(x) : x);
            high[axis] = std::max(high[axis], mirrored ? std::abs(x) : x);
        }
    }
    const auto beside = [&](std::size_t axis) {
        return p[axis] < low[axis] - 3 * reach || p[axis] > high[axis] + 3 * reach;
    };
    return beside(0) || beside(1);
}

}  // namespace

HullPoint locate(const HullShape& hull, const Vec3d& p) {
    HullPoint found{.enclosed = 0, .distance = std::numeric_limits<double>::max()};
    if (far_beside(hull, p)) return found;
    for (int code = 1; code <= 4; ++code) {  // images of the point, instead of those of the hull
        const Mirror image(code);
        if ((image.x < 0 && !hull.plane_x) || (image.y < 0 && !hull.plane_y)) continue;
        const Vec3d at = image(p), in_the_water{{at[0], at[1], 2 * double(hull.level) - at[2]}};
        for (const Panel& panel : hull.panels) {
            found.enclosed += (GRNSCL(panel, at).dipole + GRNSCL(panel, in_the_water).dipole) / (4 * std::numbers::pi);
            found.distance = std::min(found.distance, distance(panel, at) / std::sqrt(panel.area()));
        }
    }
    return found;
}

}  // namespace core
