// What the viscous roll damping of a ship has given, in chapter 4.
#pragma once

#include "base/status.h"

namespace korva {

enum class RollTable {
    restoring = 1,  ///< for each heading the factor on the restoring at its roll amplitude
    damping = 2,    ///< the parts of the damping in a wave and heading
};

/// Prints a table when the run has viscous roll damping. Wave and heading count from 1. Amplitudes are those of the
/// input, also where they have been iterated.
Status PROLVS(RollTable table, int wave = 0, int heading = 0);

}  // namespace korva
