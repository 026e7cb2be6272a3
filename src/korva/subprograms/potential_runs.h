// The road to all results of potential theory: korva writes the files of gadro and vizuv, runs them for the hull and
// for each tank, and takes in what they find.
#pragma once

#include "base/status.h"
#include "korva/subprograms/run_parameters.h"

namespace korva {

/// The steps of the analysis that potential theory does before the motions.
enum class PotentialStep { potentials = 1, first_forces = 2 };
/// 10: halted on request.
Status POTNSL(PotentialStep step);

/// Runs gadro.
Status MSGADR();
/// Makes a run of vizuv and stores its results. One that has nothing to compute isn't started.
Status MSFORC(ForceRun run);

}  // namespace korva
