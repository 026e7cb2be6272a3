// The first order, period by period: what the options ask for is computed and written.
#pragma once

#include "vizuv/run.h"

namespace vizuv {

/// Where motions come from.
enum class MotionSource {
    equations = 0,  ///< solved here
    korva = 1,      ///< the motion file of korva, which knows more of the structure
};

Status compute_periods(Run& run, MotionSource source);

}  // namespace vizuv
