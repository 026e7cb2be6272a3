// Whether the control records fit together.
#pragma once

#include "korva/input/check_report.h"
#include "korva/input/control/control_data.h"

namespace korva {

/// Checks limits, what prescribed motions exclude, and what contradicts each other. All that it finds is printed and
/// counted.
void check_consistency(const ControlData& d, CheckCounts& counts);

}  // namespace korva
