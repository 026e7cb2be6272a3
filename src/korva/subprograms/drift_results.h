// Mean drift forces and wave-drift damping.
#pragma once

#include "base/status.h"
#include "core/files/force_options.h"

namespace korva {

Status RW2HDR(const core::ForceOptions& options);  ///< .8: surge, sway and yaw by momentum
Status RW2MDR(const core::ForceOptions& options);  ///< .9: all six components by integration of pressure
Status RW2WDD(const core::ForceOptions& options);  ///< .8BD: wave-drift damping

}  // namespace korva
