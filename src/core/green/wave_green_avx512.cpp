// The kernel of GRNVEC for machines with AVX-512, sixteen pairs at a time.
#ifdef __AVX512F__
#include "core/green/wave_green_kernel.h"

void core::green_avx512(const GreenLists& list, const GreenDepth& depth) { evaluate_lists(list, depth); }
#endif
