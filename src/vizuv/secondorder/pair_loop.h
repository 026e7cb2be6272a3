// The second order, pair of waves by pair: what the options ask for is computed and written.
#pragma once

#include "vizuv/run.h"
#include "vizuv/secondorder/first_order_store.h"

namespace vizuv {

/// The message when memory ends in this stage.
inline constexpr const char* no_memory_for_pairs = "Unable to allocate second order arrays";

/// Computes all pairs of the run from the first order of their periods.
Status compute_pairs(Run& run, FirstOrderStore& store);

/// Writes the heading of a pair to the listing and to the screen.
void HDPAIR(Run& run, const WavePair& pair);

}  // namespace vizuv
