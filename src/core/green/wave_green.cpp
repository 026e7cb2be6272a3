// GRNVEC hands its lists to the kernel that suits the machine; wave_green_kernel.h has the formulas.
#include "core/green/wave_green.h"

#include <algorithm>

#include "core/green/wave_green_lists.h"

namespace core {
namespace {

// The choice of kernel is made once, on the first call, and holds for the rest of the run.
void evaluate(const GreenLists& list, const GreenDepth& depth) {
    static const GreenKernel kernel = green_kernels().front();
    kernel(list, depth);
}

/// Up to one group of pairs, filled up with harmless ones.
struct Group {
    real X[green_group], Y1[green_group], Y2[green_group];
    std::uint8_t code[green_group] = {};

    // With X = 1 a filler lies at least 1 from the source and its images, so it never makes the
    // kernel's close() switch the group to the slower Wide form.
    Group() {
        for (auto* values : {X, Y1, Y2}) std::fill_n(values, green_group, real(1));
    }
};

}  // namespace

// Fastest first, since evaluate() takes the front. The plain kernel needs no check of the machine,
// so the list is never empty.
std::vector<GreenKernel> green_kernels() {
    std::vector<GreenKernel> kernels;
#ifdef __x86_64__
    if (__builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512vl") &&
        __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512cd"))
        kernels.push_back(green_avx512);
    if (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma")) kernels.push_back(green_avx2);
#endif
    kernels.push_back(green_plain);
    return kernels;
}

// Rounds up to whole groups because kernels store full groups: if a group had 16 pairs, a capacity
// of 17 would give room for 32.
GreenValues::GreenValues(std::int64_t capacity, bool second_derivatives) {
    const std::int64_t room = (capacity + green_group - 1) / green_group * green_group;
    for (ComplexColumn* c : {&G, &dX, &dY1, &dY2}) c->re.resize(room), c->im.resize(room);
    if (second_derivatives)
        for (ComplexColumn* c : {&dXdY1, &dXdY2, &dY1dY1, &dY1dY2}) c->re.resize(room), c->im.resize(room);
}

// `values` needs a capacity of at least the number of pairs. Entries past the last pair, up to the
// end of its group, are overwritten with results of fillers.
void GRNVEC(const GreenDepth& depth, const GreenPairs& pairs, GreenValues& values) {
    const std::int64_t n = std::int64_t(pairs.X.size()), whole = n / green_group * green_group;
    GreenLists list{whole, pairs.X.data(), pairs.Y1.data(), pairs.Y2.data(), pairs.code.data(), {}, {}};
    int k = 0;
    for (ComplexColumn* c : {&values.G, &values.dX, &values.dY1, &values.dY2, &values.dXdY1, &values.dXdY2,
                             &values.dY1dY1, &values.dY1dY2}) {
        // Columns that aren't wanted must give null here: the kernel tests real[4] to decide
        // between four and eight values.
        list.real[k] = c->re.data();
        list.imaginary[k++] = c->im.data();
    }
    evaluate(list, depth);
    if (whole == n) return;

    Group last;
    std::copy(pairs.X.begin() + whole, pairs.X.end(), last.X);
    std::copy(pairs.Y1.begin() + whole, pairs.Y1.end(), last.Y1);
    std::copy(pairs.Y2.begin() + whole, pairs.Y2.end(), last.Y2);
    std::copy(pairs.code.begin() + whole, pairs.code.end(), last.code);
    list.n = green_group;
    list.X = last.X, list.Y1 = last.Y1, list.Y2 = last.Y2, list.code = last.code;
    // The kernel counts from 0 again, so the outputs move on instead. With groups of 16 and 20
    // pairs, the last 4 land at 16 to 19 and fillers at 20 to 31. Null columns stay null.
    for (k = 0; k < 8 && list.real[k]; ++k) list.real[k] += whole, list.imaginary[k] += whole;
    evaluate(list, depth);
}

// Costs as much as a full group, so long lists belong in the other overload. All eight pointers
// are set, which makes the kernel compute the second derivatives too.
GreenPoint GRNVEC(const GreenDepth& depth, real X, real Y1, real Y2, std::uint8_t code) {
    Group one;
    one.X[0] = X, one.Y1[0] = Y1, one.Y2[0] = Y2, one.code[0] = code;
    real re[8][green_group], im[8][green_group];
    GreenLists list{green_group, one.X, one.Y1, one.Y2, one.code, {}, {}};
    for (int k = 0; k < 8; ++k) list.real[k] = re[k], list.imaginary[k] = im[k];
    evaluate(list, depth);
    const auto value = [&](int k) { return cplx(re[k][0], im[k][0]); };
    return {value(0), value(1), value(2), value(3), value(4), value(5), value(6), value(7)};
}

}  // namespace core
