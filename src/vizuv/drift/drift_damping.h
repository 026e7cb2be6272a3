// Mean drift of a hull that moves slowly, by conservation of momentum: the forces at rest, and the matrix by which the
// drift damps itself.
#pragma once

#include "vizuv/farfield/drift_waves.h"
#include "vizuv/results.h"
#include "vizuv/run.h"

namespace vizuv {

/// Columns belong to pairs of headings, those of the energy to headings.
struct DriftDamping {
    DriftForces drift;
    Matrix<cplx> damping;  ///< row 3 i + j: velocity i and force j, each surge, sway and yaw
    Matrix<real> energy;   ///< what flows out: W0 at rest, W1U, W1V and W1O with each velocity; 0 where all is right
};

/// `equations` are those that `motions` solve, for each heading.
DriftDamping drift_damping(const Run& run, const core::Wave& wave, const core::PeriodSolutions& solutions,
                           std::span<const core::EquationMatrices> equations, const DriftValues& motions);

}  // namespace vizuv
