// What vizuv finds for one period: kernels return these, writers take them. All is non-dimensional, for waves of unit
// amplitude.
//
// Forces and motions are matrices with a row for each radiation solution (SymmetryPlan::mode tells its mode) and a
// column for each heading.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/matrix.h"

namespace vizuv {

/// Rows and columns are radiation solutions.
struct AddedMass {
    Matrix<real> mass, damping;
};

/// Pressure and fluid velocity at the panel centroids (rows) of the whole body.
struct BodyFlow {
    int headings = 1;
    Matrix<cplx> pressure;  ///< a column for each heading of each quadrant
    Matrix<cplx> velocity;  ///< three columns, x, y and z, for each of these; with ISOR = 1 only

    std::int64_t column(int heading, int quadrant) const { return heading + std::int64_t(quadrant) * headings; }
    std::int64_t velocity_column(int heading, int quadrant) const { return 3 * column(heading, quadrant); }
};

/// The velocity that begins in a column: x, y and z.
inline Vec3c velocity_at(const Matrix<cplx>& velocity, std::int64_t row, std::int64_t column) {
    return {{velocity(row, column), velocity(row, column + 1), velocity(row, column + 2)}};
}

/// Pressure and fluid velocity at the field points (rows).
struct FieldFlow {
    Matrix<cplx> pressure;  ///< a column for each heading
    Matrix<cplx> velocity;  ///< three columns, x, y and z, for each heading
};

/// At which frequency two waves act together: the sum or the difference of theirs, or none, where these are equal.
enum class PairKind { sum = 0, difference = 1, mean = 2 };

/// Two headings whose waves meet in a force.
struct HeadingPair {
    int first = 0, second = 0;
};

/// Pairs of headings that option 8 or 9 asks for: 1 each heading with itself, 2 all pairs, (0,0) (0,1) ... (1,1) ...
inline std::vector<HeadingPair> heading_pairs(int option, int headings) {
    std::vector<HeadingPair> pairs;
    for (int i = 0; i < headings; ++i)
        for (int j = i; j < (option == 2 ? headings : i + 1); ++j) pairs.push_back({i, j});
    return pairs;
}

/// Mean drift, a column for each pair of headings.
struct DriftForces {
    Matrix<cplx> force;   ///< by momentum: surge, sway, yaw of all bodies together; by pressure: six rows a body
    Matrix<cplx> moment;  ///< by pressure: three rows a body, its moments without the terms of the translations
};

}  // namespace vizuv
