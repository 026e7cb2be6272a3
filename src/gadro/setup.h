// Between input and solution: the solver is fitted to the number of panels, the input is echoed, and the choice of
// switches is checked.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// Closes the waterplanes for IRR = 3, settles the solver, and tells what the run works on.
Status SETUP1(Run& run);

/// Divides the equations into `solver.block_count` blocks of one size, the last one maybe smaller. Rounding the size up
/// can leave fewer blocks; then that number is corrected.
void BLKSET(int panels, core::SolverSettings& solver);

/// Reports every combination of switches that can't be solved.
Status CHKIP1(const Run& run);

}  // namespace gadro
