// What GRNVEC hands to its kernel. The kernel is compiled for two kinds of x86 machine, and for any machine.
#pragma once

#include <cstdint>
#include <vector>

#include "core/green/green_depth.h"

namespace core {

/// Pairs and results by component. Their number is a multiple of `green_group`.
inline constexpr int green_group = 16;
struct GreenLists {
    std::int64_t n;
    const float *X, *Y1, *Y2;
    const std::uint8_t* code;
    float *real[8], *imaginary[8];  ///< G, dX, dY1, dY2, then the second derivatives or null
};

void green_avx512(const GreenLists& list, const GreenDepth& depth);
void green_avx2(const GreenLists& list, const GreenDepth& depth);
void green_plain(const GreenLists& list, const GreenDepth& depth);

/// The kernels that this machine can run, the fastest one first and the plain one last.
using GreenKernel = void (*)(const GreenLists&, const GreenDepth&);
std::vector<GreenKernel> green_kernels();

}  // namespace core
