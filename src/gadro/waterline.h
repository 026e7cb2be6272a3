// The waterline of a body, chained from the sides of its panels into contours, and the polygon that each contour
// encloses together with the planes of symmetry.
//
// Seen from above a contour runs clockwise: the inside of the body lies to its right.
#pragma once

#include <span>
#include <vector>

#include "base/status.h"
#include "core/hull/panel_list.h"

namespace gadro {

/// A point in the horizontal plane.
using PlanPoint = Fixed<double, 2, 1>;

/// Twice the area of the triangle a, b, c; above 0 when c lies to the left of the way from a to b.
inline double turn(const PlanPoint& a, const PlanPoint& b, const PlanPoint& c) {
    return (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);
}

struct PlanSide {
    PlanPoint start, end;
    double length() const { return norm(end - start); }
};

/// A closed loop of waterline sides, or a chain that begins and ends on planes of symmetry.
struct Contour {
    std::vector<PlanSide> sides;
    int first_plane = -1, last_plane = -1;  ///< 0: x = 0, 1: y = 0; -1 for a closed loop

    bool closed() const { return first_plane < 0; }
};

struct Waterplane {
    std::vector<Contour> contours;
    double mean_side = 0;  ///< SMEAN
    double tolerance = 0;  ///< TOL: sides that are shorter have no part in a contour, and points as close fall together
};

/// Chains the waterline sides of a body. Fails when a chain neither closes nor ends on a plane of symmetry, that is
/// where `isx` or `isy` is MirrorPlane::symmetry.
Status WLSORT(std::span<const core::PanelVertices> panels, std::span<const core::WaterlineSide> sides, int isx, int isy,
              Waterplane& found);

/// The polygon of a contour: the ends of its sides and, when it isn't closed, points on the planes of symmetry that are
/// about `spacing` apart.
std::vector<PlanPoint> FSPOLY(const Contour& contour, double spacing);

/// Leads a polygon along a plane of symmetry to `target`, a value of the coordinate `axis`; the other one is 0.
void SYMFIL(std::vector<PlanPoint>& polygon, int axis, double target, double spacing);

}  // namespace gadro
