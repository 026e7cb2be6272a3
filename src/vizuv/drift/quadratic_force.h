// The force that comes from products of two first-order quantities. Two waves of different periods give
// a force at the sum and one at the difference of their frequencies; a wave with itself gives the mean drift.
#pragma once

#include <span>

#include "vizuv/drift/hull_geometry.h"
#include "vizuv/drift/hull_motion.h"
#include "vizuv/results.h"

namespace vizuv {

/// The first order of a period, as far as products are made of it.
struct FirstOrder {
    real K;  ///< w^2 / g, times the length scale
    const BodyFlow& flow;
    const Matrix<cplx>& motions;  ///< zeros hold the bodies fixed; only without radiation may they be empty
};

/// Two fields to be multiplied. For a difference `b` is conjugated, all of it; products are plain after that.
struct FieldPair {
    const FirstOrder &a, &b;
    PairKind kind;

    /// What the scalar product of two velocities is divided by to become a pressure.
    double velocity_divisor() const;
};

/// Quadratic forces on every body in its own axes, their moments about where its origin rests. A column for each pair
/// of a heading of `a` with one of `b`. Rigid modes only.
DriftForces F2QUAD(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const FieldPair& fields,
                   std::span<const HeadingPair> pairs);

/// The pressure on the panels that these forces come from: a column for each pair of headings of each quadrant, pair +
/// quadrant * pairs.
Matrix<cplx> quadratic_pressure(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls,
                                const FieldPair& fields, std::span<const HeadingPair> pairs);

/// Mean drift by pressure integration: a field with itself, for the pairs of headings that `option` (1 or 2) names.
DriftForces DRFPRS(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const FirstOrder& first,
                   int option);

}  // namespace vizuv
