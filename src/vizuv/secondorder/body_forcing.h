// What the first-order motions of a hull force on the second-order potential: the water meets the hull where it has
// moved and turned to. Instead of second derivatives there is a vector that goes with the gradient of the Green
// function, or of another potential, and a line along the waterline.
#pragma once

#include "vizuv/drift/quadratic_force.h"

namespace vizuv {

/// Columns: pair of headings + part * pairs, the parts being those of the second order.
struct BodyForcing {
    Matrix<cplx> normal;     ///< on the panels: goes with the potential
    Matrix<cplx> vector;     ///< on the panels: goes with its gradient; three columns, x, y and z, for each column
    Matrix<cplx> waterline;  ///< on the waterline sides of all bodies: goes with the potential, per length

    BodyForcing() = default;
    BodyForcing(std::int64_t panels, std::int64_t sides, std::int64_t columns)
        : normal(panels, columns), vector(panels, 3 * columns), waterline(sides, columns) {}
};

/// Forms the forcing of two fields for the parts of `plan`, in global axes. Rigid modes only.
BodyForcing BDFOR2(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls,
                   const core::SymmetryPlan& plan, const FieldPair& fields, std::span<const HeadingPair> pairs);

}  // namespace vizuv
