/*
 * Tells where a point lies against a hull made of panels. The constructor reduces the panels to a
 * box in x and y and the root of the largest area; both queries try that box first and loop over
 * the panels only for points it can't rule out. One then sums solid angles, the other takes the
 * least scaled distance, each over the mirror images of the point.
 */
#include "core/hull/hull_points.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <utility>

#include "core/hull/panel_integrals.h"
#include "core/hull/symmetry.h"

namespace core {

namespace {

constexpr double infinite = std::numeric_limits<double>::infinity();

/// Square of the distance from the nearest point of a panel.
double distance2(const Panel& panel, const Vec3d& p) {
    const Vec3d x = as<double>(panel.axes) * (p - as<double>(panel.centre));
    bool above = true;  // over the panel, not beside it
    double beside2 = infinite;
    for (std::size_t k = 0; k < 4; ++k) {
        const std::size_t next = (k + 1) % 4;
        const double ux = panel.xv[next] - panel.xv[k], uy = panel.yv[next] - panel.yv[k], length2 = ux * ux + uy * uy;
        // A repeated vertex leaves a side without length, which would make `along` 0 / 0.
        if (length2 == 0) continue;  // a triangle
        const double dx = x[0] - panel.xv[k], dy = x[1] - panel.yv[k];
        // Inside is to the right of each side: on one going up, (0, 1), a point at dx = 1, dy = 0
        // gives 0 <= 1.
        above = above && ux * dy <= uy * dx;  // vertices run clockwise
        const double along = std::clamp((ux * dx + uy * dy) / length2, 0.0, 1.0);
        const double rx = dx - along * ux, ry = dy - along * uy;
        beside2 = std::min(beside2, rx * rx + ry * ry);
    }
    return (above ? 0 : beside2) + x[2] * x[2];
}

}  // namespace

HullShape::HullShape(std::vector<Panel> panels, bool plane_x, bool plane_y, real level)
    : panels_(std::move(panels)), plane_x_(plane_x), plane_y_(plane_y), level_(level) {
    // Without panels these stay inverted, so every point counts as beside the hull.
    low_.fill(infinite), high_.fill(-infinite);
    for (const Panel& panel : panels_) {
        largest_panel_ = std::max<double>(largest_panel_, std::sqrt(panel.area()));
        for (std::size_t k = 0; k < 4; ++k)
            for (int axis = 0; axis < 2; ++axis) {
                const double x =
                    panel.centre[axis] + panel.axes(0, axis) * panel.xv[k] + panel.axes(1, axis) * panel.yv[k];
                const bool mirrored = axis == 0 ? plane_x : plane_y;
                // Panels from x = 1 to 3 with a mirror plane give -3 to 3.
                low_[axis] = std::min(low_[axis], mirrored ? -std::abs(x) : x);
                high_[axis] = std::max(high_[axis], mirrored ? std::abs(x) : x);
            }
    }
}

/// Whether a point lies beside the whole hull by more than `gap`, which is quick to tell.
bool HullShape::beside(const Vec3d& p, double gap) const {
    return p[0] < low_[0] - gap || p[0] > high_[0] + gap || p[1] < low_[1] - gap || p[1] > high_[1] + gap;
}

/// Images of the point, instead of those of the hull.
template <class Visit>
void HullShape::for_each_image(const Vec3d& p, Visit visit) const {
    for (int code = 1; code <= 4; ++code) {
        const Mirror image(code);
        if ((image.x > 0 || plane_x_) && (image.y > 0 || plane_y_)) visit(image(p));
    }
}

double HullShape::enclosed(const Vec3d& p) const {
    if (beside(p, 0)) return 0;
    double angle = 0;
    for_each_image(p, [&](const Vec3d& at) {
        const Vec3d in_the_water{{at[0], at[1], 2 * level_ - at[2]}};
        for (const Panel& panel : panels_) angle += GRNSCL(panel, at).dipole + GRNSCL(panel, in_the_water).dipole;
    });
    return angle / (4 * std::numbers::pi);
}

double HullShape::distance(const Vec3d& p) const {
    // A point further out than this is more than 2 roots of area from even the largest panel.
    if (beside(p, 2 * largest_panel_)) return infinite;
    double nearest2 = infinite;
    for_each_image(p, [&](const Vec3d& at) {
        // Scaled before comparing: area 4 at distance 2 gives 1 and beats area 0.25 at distance 1,
        // which gives 4.
        for (const Panel& panel : panels_) nearest2 = std::min(nearest2, distance2(panel, at) / panel.area());
    });
    return std::sqrt(nearest2);
}

}  // namespace core
