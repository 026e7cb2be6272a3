// Mean drift by integrating the pressure over the hull, up to the second order.
#pragma once

#include "vizuv/drift/hull_geometry.h"
#include "vizuv/results.h"

namespace vizuv {

/// First-order results that drift is made of.
struct FirstOrder {
    const BodyFlow& flow;
    const Matrix<cplx>& motions;  ///< zeros hold the bodies fixed; only without radiation may they be empty
};

/// Mean drift forces and moments on every body in its own axes, the moments about where its origin rests. `option`
/// (1 or 2) tells which headings are paired. Rigid modes only.
DriftForces DRFPRS(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const core::Wave& wave,
                   const FirstOrder& first, int option);

}  // namespace vizuv
