// Which potentials of a run the save file has from earlier runs, and which gadro still has to solve.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// What is left for gadro.
struct MissingWaves {
    std::vector<real> periods, headings;  ///< seconds, degrees
    bool sources = false;                 ///< whether source strengths and velocities are solved too
};

/// Compares the save file with the run. -1: it can't be read or belongs to another model, which a message tells.
Status SEARSQ(MissingWaves& missing);

}  // namespace korva
