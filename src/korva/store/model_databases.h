// The finite-element models of a run: one is in hand at a time.
#pragma once

#include "base/status.h"
#include "korva/store/run_block.h"

namespace korva {

/// Reads a model and makes it the one that interfacefile/model.h means; it stays so until the next call. The models of
/// the run as a whole belong to body 0. Status -1: it can't be read, and the messages tell why.
Status GMX9K4(int body, Model kind);

}  // namespace korva
