// How still water flows around the hull while it moves slowly: wave-drift damping needs it at every wave.
#pragma once

#include "core/equations/equations.h"
#include "core/influence/influence.h"
#include "core/potential_run.h"

namespace gadro {

/// The stores of the panel equations, which all frequencies share.
struct EquationStores {
    core::RankineStore& rankine;
    core::LeftHandSides &potential, &source;
    core::VelocityRows& velocity;
};

/// Solves for the drift modes at zero frequency, and fills in the flow on the hull, its waterline and the surface.
Status solve_steady_flow(const EquationStores& stores, core::PotentialRun& model);

}  // namespace gadro
