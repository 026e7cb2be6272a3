// The kernel of GRNVEC for any machine.
#include "core/green/wave_green_kernel.h"

void core::green_plain(const GreenLists& list, const GreenDepth& depth) { evaluate_lists(list, depth); }
