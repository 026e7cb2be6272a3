// Control records that may not mean what their author thinks.
#pragma once

#include "korva/input/check_report.h"
#include "korva/input/control/control_data.h"

namespace korva {

/// Warns of records that have no effect, seem to be in another unit, or take the place of what was meant. It must see
/// them as they were given.
void check_doubts(const ControlData& d, CheckCounts& counts);

}  // namespace korva
