// Keeping the solutions of gadro on the save file, and giving vizuv those of all runs.
#pragma once

#include "base/status.h"

namespace korva {

/// Adds the solutions of gadro's latest run to the save file, unless some didn't converge, and writes HOLTA_5S_NEW.p2f
/// with all waves and headings of the run. -1: something is missing or the disk is full; the save file stays as it was,
/// and there is no such potential file.
Status SAVPOT();

}  // namespace korva
