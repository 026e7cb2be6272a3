// First-order forces of one period: added mass and damping from the radiation potentials, and what the waves exert on
// a body that is held, in two independent ways.
#pragma once

#include "core/potential_run.h"
#include "vizuv/results.h"

namespace vizuv {

/// Added mass and damping: integrals of the radiation pressure of one mode over the body, times the normal of another.
/// Modes of different symmetry parts have none in common.
/// `plan` tells what the columns of `radiation` are: that of the model, or of the second order.
AddedMass ADMDMP(const core::PotentialRun& model, const core::SymmetryPlan& plan, const Matrix<cplx>& radiation);

/// Exciting forces by integrating the diffraction potential over the body. Rows are radiation solutions.
Matrix<cplx> DIFFRC(const core::PotentialRun& model, const Matrix<cplx>& diffraction);

/// Exciting forces by the Haskind relation: from the radiation potentials and the incident wave alone.
Matrix<cplx> HASKND(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions,
                    std::span<const core::Heading> headings);

}  // namespace vizuv
