// What the first-order motions of two waves add to the equations of motion at second order: the inertia and the weight
// of a body that moves along an arc.
#pragma once

#include "vizuv/drift/quadratic_force.h"
#include "vizuv/secondorder/pairs.h"

namespace vizuv {

/// Forces and moments on all bodies: a row for each mode, a column for each pair of headings.
Matrix<cplx> MOTN2(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const Matrix<real>& mass,
                   const WavePair& pair, const FieldPair& fields);

}  // namespace vizuv
