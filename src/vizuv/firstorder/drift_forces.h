// First-order forces and motions with their changes when the hull moves slowly.
#pragma once

#include "vizuv/farfield/drift_waves.h"
#include "vizuv/results.h"
#include "vizuv/run.h"

namespace vizuv {

/// Changes of added mass less i times damping: with K, and with the velocities U, V and O. Rows and columns are
/// radiation solutions.
struct AddedMassChanges {
    Matrix<cplx> K;
    std::array<Matrix<cplx>, 3> moving;
};
AddedMassChanges ADMWDD(const core::PotentialRun& model, const core::Wave& wave,
                        const core::PeriodSolutions& solutions);

/// Exciting forces from the diffraction potentials, and by the Haskind relation.
DriftValues DIFWDD(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions);
DriftValues HASWDD(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions,
                   std::span<const core::Heading> headings);

/// WDDMAS: what a hull of this mass feels of its own turning about the vertical.
Fixed<double, 6, 6> carried_mass(const Matrix<double>& mass);

/// The equations of motion in a wave, for each heading. Where given damping replaces that of the panels, it is given
/// less theirs: a drift changes all that the water does.
std::vector<core::EquationMatrices> drifting_equations(const Run& run, const core::Wave& wave, const AddedMass& added);

/// Solves `equations`, those of each heading; fails when they are singular.
Status MOTWDD(const Run& run, const core::Wave& wave, std::span<const core::EquationMatrices> equations,
              const AddedMass& added, const AddedMassChanges& changes, const DriftValues& forces, DriftValues& motions);

}  // namespace vizuv
