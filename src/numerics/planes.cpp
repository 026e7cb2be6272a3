/*
 * Compares the height of a point with the level of a plane. PLNCHK turns the difference into a
 * position along a line; SYMWGT and SYMWGC turn it into a weight, where a band of `tolerance` on
 * both sides counts as on the plane. Normals are not scaled to unit length.
 */
#include "numerics/planes.h"

#include <cmath>

namespace numerics {

PlaneCrossing PLNCHK(const Vec3& normal, real level, const Vec3& p1, const Vec3& p2, real level_tolerance,
                     real cosine_tolerance) {
    const Vec3 line = p2 - p1;
    // Both carry the length of the normal, which cancels in t but not in the test against
    // `level_tolerance`. Heights 1 and 5 with level 3 give t = 2 / 4 = 0.5.
    const real climb = dot(normal, line), residual = level - dot(normal, p1);
    PlaneCrossing result;
    // Written with a product, so that two equal points make a parallel line too.
    if (std::abs(climb) <= cosine_tolerance * norm(line) * norm(normal)) {
        if (std::abs(residual) <= level_tolerance) result.kind = PlaneCrossing::inside;
        return result;
    }
    result.kind = PlaneCrossing::crosses;
    result.t = residual / climb;
    result.point = p1 + result.t * line;
    return result;
}

SideWeight SYMWGT(const Vec3& p, std::span<const SymmetryPlane> planes, real tolerance) {
    SideWeight result{{-1}, 1};
    for (const SymmetryPlane& plane : planes) {
        if (tolerance > dot(plane.normal, plane.normal)) continue;
        result.status = {};
        const real level = dot(plane.point, plane.normal), height = dot(p, plane.normal);
        if (height < level - tolerance)
            result.weight = 0;
        else if (height <= level + tolerance)
            result.weight *= 0.5f;
    }
    return result;
}

real SYMWGC(const Vec3& p, std::span<const real, 6> positions, std::span<const int, 6> sides, real tolerance) {
    real weight = 1;
    for (int k = 0; k < 6; ++k) {
        const int side = sides[k];
        if (side != -1 && (side != 1 || k >= 3)) continue;
        // The flag turns the sign so that positive means kept: side -1, position 5 and coordinate
        // 3 give 2.
        const real kept_side = side * (p[k % 3] - positions[k]);
        if (kept_side < -tolerance)
            weight = 0;
        else if (kept_side <= tolerance)
            weight *= 0.5f;
    }
    return weight;
}

}  // namespace numerics
