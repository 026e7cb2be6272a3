// The panel equations at the frequency of a pair of waves: radiation potentials of the modes that the second order is
// wanted for, with their source strengths and the velocities on the hull, and the second-order potential itself.
#pragma once

#include "core/equations/equations.h"
#include "core/influence/influence.h"
#include "core/potential_run.h"

namespace vizuv {

/// What the second-order potential answers to on the hull. A column for each pair of headings of each part, in the
/// order heading pair + part * heading pairs.
struct HullCondition {
    Matrix<cplx> normal_velocity;
    /// Goes with the gradient of the Green function: three columns, x, y and z, for each. None without radiation.
    Matrix<cplx> vector;
};

/// What is solved at the frequency of a pair.
struct PairProblems {
    bool radiation;
    bool sources;  ///< source strengths and velocities of radiation, which the indirect method takes
    bool direct;   ///< the second-order potential
};

class PairSolver {
public:
    /// `plan` holds the modes; `max_rows` of a matrix are kept in memory. Refers to what the run holds.
    PairSolver(const core::PotentialRun& model, const core::SymmetryPlan& plan, int max_rows, PairProblems problems);

    /// Integrates what doesn't depend on the frequency. Once a run.
    Status RNKMAT();

    /// Forms the equations for one frequency; `depth` is what HGRN98 has prepared for it. The right-hand sides of the
    /// second-order potential then stand in `potential`, where what the free surface gives is yet to be added.
    Status WAVGR2(const core::Wave& wave, const core::GreenDepth& depth, const HullCondition& condition);

    /// Solves them.
    Status solve(const core::Wave& wave);

    const core::Solutions& radiation() const { return radiation_; }

    Matrix<cplx> potential;  ///< of the second order, without the forced wave; columns as in HullCondition

private:
    core::InfluenceModel influence() const {
        return {model_.panels, plan_, model_.normals, model_.surface_flags, model_.depth, formulation_};
    }
    Status solve_sources(const core::Wave& wave);

    const core::PotentialRun& model_;
    const core::SymmetryPlan& plan_;
    core::SolverSettings settings_;
    core::Formulation formulation_;
    Array<cplx> memory_;
    core::LeftHandSides potentials_, sources_;
    core::VelocityRows velocity_;
    core::RankineStore rankine_;
    core::Solutions radiation_;
    core::Iterations iterations_;
};

}  // namespace vizuv
