// Extra modes of a body are defined outside, in two runs. The first finds no MOD file and leaves a PRE file with the
// panels of the body; from it the program VORKEL makes the MOD file, which the second run reads.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// Finds out which of the two runs it is for a body: tells of its MOD file, or begins its PRE file.
Status XMODIN(std::size_t body, Run& run);

}  // namespace gadro
