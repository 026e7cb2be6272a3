// Pressures, velocities and elevations at points off the body.
#pragma once

#include "base/status.h"
#include "core/files/force_options.h"
#include "korva/subprograms/run_parameters.h"

namespace korva {

/// .6, with .6U where there is a current, and .fpt: pressures at the points of the input, or of the Morison members,
/// and elevations at surface points.
Status RW1FKN(ForceRun run, const core::ForceOptions& options);
/// .7x, .7y, .7z: velocities at the same points.
Status RW1FKV(ForceRun run, const core::ForceOptions& options);

}  // namespace korva
