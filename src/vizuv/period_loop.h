// The first order, period by period: what the options ask for is computed and written.
#pragma once

#include "vizuv/run.h"
#include "vizuv/secondorder/first_order_store.h"

namespace vizuv {

/// The message when memory ends in this stage.
inline constexpr const char* no_memory = "Unable to allocate first order arrays";

/// Where motions come from.
enum class MotionSource {
    equations = 0,  ///< solved here
    korva = 1,      ///< the motion file of korva, which knows more of the structure
};

/// What pairs of waves need of a period goes to `store`.
Status compute_periods(Run& run, MotionSource source, FirstOrderStore& store);

}  // namespace vizuv
