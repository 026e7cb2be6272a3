// The road to all results of potential theory: korva writes the files of gadro and vizuv, runs them for the hull and
// for each tank, and takes in what they find.
#pragma once

#include "base/status.h"
#include "korva/subprograms/run_parameters.h"

namespace korva {

/// A step of the analysis: 1 solves the potentials, 2 finds the first forces. 10: halted on request.
Status POTNSL(int step);

/// Runs gadro.
Status MSGADR();
/// Makes a run of vizuv and stores its results. One that has nothing to compute isn't started.
Status MSFORC(ForceRun run);

}  // namespace korva
