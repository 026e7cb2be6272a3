// The panel equations at the frequency of a pair of waves: radiation potentials of the modes that the second order is
// wanted for, with their source strengths and the velocities on the hull.
#pragma once

#include "core/equations/equations.h"
#include "core/influence/influence.h"
#include "core/potential_run.h"

namespace vizuv {

class PairSolver {
public:
    /// `plan` holds the modes; `max_rows` of a matrix are kept in memory. Refers to what the run holds.
    PairSolver(const core::PotentialRun& model, const core::SymmetryPlan& plan, int max_rows);

    /// Integrates what doesn't depend on the frequency. Once a run.
    Status RNKMAT();

    /// Solves for one frequency; `depth` is what HGRN98 has prepared for it.
    Status solve(const core::Wave& wave, const core::GreenDepth& depth);

    const core::Solutions& radiation() const { return radiation_; }

private:
    core::InfluenceModel influence() const {
        return {model_.panels, plan_, model_.normals, model_.lid, model_.depth, formulation_};
    }
    Status solve_sources(const core::Wave& wave);

    const core::PotentialRun& model_;
    const core::SymmetryPlan& plan_;
    core::SolverSettings settings_;
    core::Formulation formulation_;
    Array<cplx> memory_;
    core::LeftHandSides potential_, source_;
    core::VelocityRows velocity_;
    core::RankineStore rankine_;
    core::Solutions radiation_;
    core::Iterations iterations_;
};

}  // namespace vizuv
