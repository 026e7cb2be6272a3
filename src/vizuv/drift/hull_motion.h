// How a body moves in the waves of one heading, to the first and, in two waves, to the second order.
#pragma once

#include "core/types.h"

namespace vizuv {

/// Amplitudes of the shift and the turn, along the axes of the body.
struct HullMotion {
    Vec3cd shift, turn;

    HullMotion() = default;
    /// Of the body with this first mode, from the motions of all solutions; a mode without one is at rest.
    HullMotion(const core::SymmetryPlan& plan, int first_mode, std::span<const cplx> motions) {
        for (int i = 0; i < 6; ++i) {
            const int solution = plan.solution[first_mode + i];
            if (solution >= 0) (i < 3 ? shift[i] : turn[i - 3]) = motions[solution];
        }
    }

    /// How a point at `arm` from the body origin moves.
    Vec3cd at(const Vec3cd& arm) const { return shift + cross(turn, arm); }
};

/// What two turns together do to a point, at second order: a matrix times its arm. The turns follow each other about x,
/// y and z, so that nothing stands above the diagonal.
inline Fixed<cplxd, 3, 3> turned_twice(const Vec3cd& a, const Vec3cd& b) {
    Fixed<cplxd, 3, 3> H;
    for (int i = 0; i < 3; ++i) {
        H(i, i) = a[i] * b[i] - dot(a, b);
        for (int j = 0; j < i; ++j) H(i, j) = a[i] * b[j] + a[j] * b[i];
    }
    return H;
}

}  // namespace vizuv
