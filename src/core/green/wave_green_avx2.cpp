// The kernel of GRNVEC for machines with AVX2 and FMA.
#ifdef __AVX2__
#include "core/green/wave_green_kernel.h"

void core::green_avx2(const GreenLists& list, const GreenDepth& depth) { evaluate_lists(list, depth); }
#endif
