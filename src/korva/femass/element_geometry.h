// Axes of an element, and how its natural coordinates map to space.
#pragma once

#include <array>
#include <span>

#include "base/fixed.h"

namespace korva {

/// The matrix with these rows: the axes of an element are kept so, and it takes vectors to them.
inline Mat3d from_rows(const Vec3d& a, const Vec3d& b, const Vec3d& c) {
    return {{a[0], b[0], c[0], a[1], b[1], c[1], a[2], b[2], c[2]}};
}

/// Derivatives of the position by the three natural coordinates. Their determinant is the volume in space over that in
/// natural coordinates.
struct Jacobian {
    std::array<Vec3d, 3> rows;

    double determinant() const { return dot(rows[0], cross(rows[1], rows[2])); }
    /// The determinant below which an element counts as flat: a share of what rows of this length can reach, so that it
    /// doesn't depend on the unit of length.
    double smallest() const { return 1.2e-5 * norm(rows[0]) * norm(rows[1]) * norm(rows[2]); }
    Mat3d inverse() const {
        const Vec3d columns[] = {cross(rows[1], rows[2]), cross(rows[2], rows[0]), cross(rows[0], rows[1])};
        Mat3d m;
        for (int j = 0; j < 3; ++j)
            for (int i = 0; i < 3; ++i) m(i, j) = columns[j][i] / determinant();
        return m;
    }
};

/// `slopes`: derivatives of the shape function of each node.
inline Jacobian jacobian(std::span<const Vec3d> slopes, std::span<const Vec3> nodes) {
    Jacobian j;
    for (std::size_t k = 0; k < nodes.size(); ++k)
        for (int i = 0; i < 3; ++i) j.rows[i] += slopes[k][i] * as<double>(nodes[k]);
    return j;
}

}  // namespace korva
