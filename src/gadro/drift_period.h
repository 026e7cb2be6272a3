// A period of wave-drift damping: besides the potentials their changes with the heading, with the wave number and with
// a slow velocity of the hull. All have the left-hand side of the potentials.
#pragma once

#include "core/influence/drift_sums.h"
#include "gadro/steady_flow.h"

namespace gadro {

/// Largest numbers of sweeps for the potentials and for the source strengths.
struct DriftIterations {
    core::Iterations potentials, sources;
};

/// `centres` are those of the hull panels.
Status solve_drift_period(const EquationStores& stores, const core::DriftPoints& centres, const core::Wave& wave,
                          const core::GreenDepth& depth, core::PeriodSolutions& solutions, DriftIterations& iterations);

}  // namespace gadro
