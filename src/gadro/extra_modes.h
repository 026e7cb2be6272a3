// Extra modes of a body are defined outside, in two runs. The first finds no MOD file and leaves a PRE file with the
// panels of the body; from it the program VORKEL makes the MOD file, which the second run reads.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// Finds out which of the two runs it is for a body: tells of its MOD file, or begins its PRE file.
Status XMODIN(std::size_t body, Run& run);

/// Completes the PRE file of a body: for each panel its centroid in the frame of the run, its area, and the generalised
/// normals of the rigid modes.
Status WRPRE(std::size_t body, const Run& run);

/// Takes from the MOD file of a body what its extra modes are like: the rigid mode whose symmetry each one shares,
/// their normals on the panels, and their share of the restoring matrix.
Status RDMOD(std::size_t body, Run& run);

}  // namespace gadro
