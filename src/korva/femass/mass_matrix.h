// The 6x6 mass matrix of a rigid body: translations along x, y, z, then rotations about them.
//
// For a mass m with its centre of gravity at c, seen from the reference point,
//
//     M = [ m I     -m S(c) ]      S(c) v = c x v
//         [ m S(c)   I(c)   ]
//
// so M15 = m cz, M26 = m cx, M34 = m cy. Sums over elements are kept in double precision.
#pragma once

#include <span>

#include "base/fixed.h"
#include "base/matrix.h"
#include "korva/store/run_block.h"

namespace korva {

using Mat6d = Fixed<double, 6, 6>;

/// Centre of gravity that a mass matrix tells; (0, 0, 0) when it has no mass.
Vec3 centre_of_gravity(const Mat6& m);

/// Moves the reference point of a mass matrix. Its upper triangle counts; the lower one is made equal.
void MASTRF(Mat6& m, const Vec3& from, const Vec3& to);

/// Turns a mass matrix from the input axes of a model to the axes of its body. Without a stored placement it stays as
/// it is, and a message tells.
void TRMI2B(int body, Model model, Mat6d& m);

/// Mass, first and second moments of a heap of points: all that a rigid motion feels of them.
class MassMoments {
public:
    void add(double mass, const Vec3d& at) {
        const Vec3d moment = mass * at;
        mass_ += mass;
        first_ += moment;
        for (int i = 0; i < 3; ++i) {
            squares_[i] += moment[i] * at[i];
            products_[i] += moment[i] * at[(i + 1) % 3];
        }
    }
    /// The mass matrix about the origin.
    Mat6d matrix() const;

private:
    double mass_ = 0;
    Vec3d first_, squares_, products_;  ///< products xy, yz, zx
};

/// Motion of the point `at` for the six motions of a rigid body about the origin: [I, -S(at)].
Fixed<double, 3, 6> motion_at(const Vec3d& at);

/// Condenses the full mass matrix of an element to the motions of a rigid body about the origin. Each node has three
/// freedoms, its translations, or six.
Mat6d RBCOND(std::span<const Vec3> nodes, MatrixView<const real> em);

}  // namespace korva
