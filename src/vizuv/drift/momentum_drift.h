// Mean drift of all bodies together by conservation of momentum in the far field.
#pragma once

#include "core/potential_run.h"
#include "vizuv/results.h"

namespace vizuv {

/// Mean surge force, sway force and yaw moment (rows) about the origin of the run. `option` (1 or 2) tells which
/// headings are paired. Zero `motions` hold the bodies fixed; only without radiation may they be empty. Reports means
/// that have not converged.
DriftForces DRFMOM(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions,
                   const Matrix<cplx>& motions, int option);

}  // namespace vizuv
