// The results of vizuv on their way into korva.
#pragma once

#include "base/status.h"
#include "korva/subprograms/run_parameters.h"

namespace korva {

/// Reads the numeric files of a run of vizuv, as far as they are there, into the results database and the run data
/// store. IntegerRow::vizuv_options tells what the run was asked for. The first failure of a reader comes back.
Status WWGN2P(ForceRun run);

}  // namespace korva
