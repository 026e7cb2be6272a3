// Points and lines against planes: where a line crosses, and on which side of a symmetry plane a point lies.
#pragma once

#include <span>

#include "base/fixed.h"
#include "base/status.h"

namespace numerics {

struct PlaneCrossing {
    enum Kind { beside = 0, crosses = 1, inside = 2 } kind = beside;  // parallel and off, crossing, parallel and in
    Vec3 point;
    real t = 0;  // position on the line: 0 at the first point, 1 at the second; not limited to that range
};

/// Where the line through `p1` and `p2` crosses the plane normal . x = level. The line counts as parallel when the
/// cosine between it and the normal is at most `cosine_tolerance`, and then as inside when `p1` leaves at most the
/// residual `level_tolerance`.
PlaneCrossing PLNCHK(const Vec3& normal, real level, const Vec3& p1, const Vec3& p2, real level_tolerance,
                     real cosine_tolerance);

/// A plane of symmetry or the cut of a section: a point, and a normal towards the side that is kept.
struct SymmetryPlane {
    Vec3 point, normal;
};

/// Share of a point in the kept part of a symmetric body: 1 on the kept side, 0.5 on a plane, 0 behind it, multiplied
/// over the planes.
struct SideWeight {
    Status status;  // -1 when no plane is active
    real weight = 1;
};

/// Weight with respect to planes of any direction. A plane is active when `tolerance` is at most the squared length of
/// its normal.
SideWeight SYMWGT(const Vec3& p, std::span<const SymmetryPlane> planes, real tolerance);

/// Weight with respect to planes across the coordinate axes: two sets of three positions, and for each a side flag:
/// -1 keeps what lies below the position, +1 what lies above (first set only), any other value switches it off.
real SYMWGC(const Vec3& p, std::span<const real, 6> positions, std::span<const int, 6> sides, real tolerance);

}  // namespace numerics
