// The lanes of lanes.h in double precision, for sums whose large terms nearly cancel.
#pragma once

#include <array>
#include <bit>

#include "core/green/lanes.h"

namespace core {
namespace {

/// Two registers. As one long vector the compiler would move them through memory.
struct Wide {
    using Half = double __attribute__((vector_size(4 * width)));
    Half low{}, high{};

    friend Wide operator+(Wide a, Wide b) { return {a.low + b.low, a.high + b.high}; }
    friend Wide operator-(Wide a, Wide b) { return {a.low - b.low, a.high - b.high}; }
    friend Wide operator*(Wide a, Wide b) { return {a.low * b.low, a.high * b.high}; }
    friend Wide operator*(double a, Wide b) { return {a * b.low, a * b.high}; }
    friend Wide operator+(Wide a, double b) { return {a.low + b, a.high + b}; }
    friend Wide operator-(Wide a) { return {-a.low, -a.high}; }
    Wide& operator+=(Wide b) { return *this = *this + b; }
    Wide& operator-=(Wide b) { return *this = *this - b; }
};

using HalfLanes = float __attribute__((vector_size(2 * width)));
using HalfInts = std::int32_t __attribute__((vector_size(2 * width)));

/// Lanes as they are, or in double precision.
template <class Number>
Number to(Lanes x) {
    return x;
}
template <>
inline Wide to<Wide>(Lanes x) {
    const auto [low, high] = std::bit_cast<std::array<HalfLanes, 2>>(x);
    return {__builtin_convertvector(low, Wide::Half), __builtin_convertvector(high, Wide::Half)};
}
inline Lanes narrow(Lanes x) { return x; }
inline Lanes narrow(Wide x) {
    return std::bit_cast<Lanes>(
        std::array{__builtin_convertvector(x.low, HalfLanes), __builtin_convertvector(x.high, HalfLanes)});
}

inline Wide keep(Ints mask, Wide x) {
    using Longs = std::int64_t __attribute__((vector_size(4 * width)));
    const auto [low, high] = std::bit_cast<std::array<HalfInts, 2>>(mask);
    return {Wide::Half(__builtin_convertvector(low, Longs) & Longs(x.low)),
            Wide::Half(__builtin_convertvector(high, Longs) & Longs(x.high))};
}

/// 1 / sqrt(x).
inline Wide inverse_root(Wide x) {
    const Wide y = to<Wide>(inverse_root(narrow(x)));
    return 0.5 * y * (-(x * y * y) + 3.0);
}

/// Cosine and sine of x >= 0, both with all their digits also where they nearly vanish.
inline Angle angle(Wide x) {
    const Wide turns = 0.63661977236758134 * x + 0.5;  // quarter turns
    const HalfInts low = __builtin_convertvector(turns.low, HalfInts),
                   high = __builtin_convertvector(turns.high, HalfInts);
    const Wide whole{__builtin_convertvector(low, Wide::Half), __builtin_convertvector(high, Wide::Half)};
    const Lanes a = narrow(x - 1.5707963267948966 * whole), a2 = a * a;
    const Lanes c = polynomial(wave_tables::cos_terms, a2), s = a * polynomial(wave_tables::sin_terms, a2);
    const Ints n = std::bit_cast<Ints>(std::array{low, high}), odd = (n & 1) != 0, back = (n & 2) << 30;
    return {Lanes(back ^ Ints(odd ? -s : c)), Lanes(back ^ Ints(odd ? c : s))};
}

}  // namespace
}  // namespace core
