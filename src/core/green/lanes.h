// Single-precision numbers that are computed side by side, eight or sixteen as the machine allows. Arithmetic,
// comparison and `mask ? a : b` work on them as on one number (they are vectors of the compiler); here stand the few
// functions that it doesn't bring along.
//
// For the kernel's own files only: each compiles this for another instruction set, so nothing here may be shared.
#pragma once

#include <cstdint>
#include <cstring>
#ifdef __AVX2__
#include <immintrin.h>
#endif

#include "core/green/wave_tables.h"

namespace core {
namespace {

#ifdef __AVX512F__
constexpr int width = 16;
#else
constexpr int width = 8;
#endif
using Lanes = float __attribute__((vector_size(4 * width)));
using Ints = std::int32_t __attribute__((vector_size(4 * width)));  // also a mask: 0 or -1 in each lane

inline Lanes all(float x) { return Lanes{} + x; }
inline Lanes load(const float* p) {
    Lanes x;
    std::memcpy(&x, p, sizeof x);
    return x;
}
inline void store(float* p, Lanes x) { std::memcpy(p, &x, sizeof x); }
inline Lanes keep(Ints mask, Lanes x) { return Lanes(mask & Ints(x)); }  // 0 in the other lanes

// load(bytes): bytes as whole numbers. guess_root: 1 / sqrt(x) to three digits or more.
// look_up: the entry of a table's row that each lane asks for.
#ifdef __AVX512F__
inline Ints load(const std::uint8_t* p) {
    return Ints(_mm512_cvtepu8_epi32(_mm_loadu_si128(reinterpret_cast<const __m128i*>(p))));
}
inline Lanes smaller(Lanes a, Lanes b) { return Lanes(_mm512_min_ps(a, b)); }
inline Lanes larger(Lanes a, Lanes b) { return Lanes(_mm512_max_ps(a, b)); }
inline bool any(Ints mask) { return _mm512_test_epi32_mask(__m512i(mask), __m512i(mask)); }
inline Lanes guess_root(Lanes x) { return Lanes(_mm512_rsqrt14_ps(x)); }
inline Lanes look_up(const float* table, Ints index) {
    return Lanes(_mm512_permutexvar_ps(__m512i(index), _mm512_load_ps(table)));
}
#elif defined __AVX2__
inline Ints load(const std::uint8_t* p) {
    return Ints(_mm256_cvtepu8_epi32(_mm_loadl_epi64(reinterpret_cast<const __m128i*>(p))));
}
inline Lanes smaller(Lanes a, Lanes b) { return Lanes(_mm256_min_ps(a, b)); }
inline Lanes larger(Lanes a, Lanes b) { return Lanes(_mm256_max_ps(a, b)); }
inline bool any(Ints mask) { return !_mm256_testz_si256(__m256i(mask), __m256i(mask)); }
inline Lanes guess_root(Lanes x) { return Lanes(_mm256_rsqrt_ps(x)); }
inline Lanes look_up(const float* table, Ints index) {
    return Lanes(_mm256_permutevar8x32_ps(_mm256_load_ps(table), __m256i(index)));
}
#else
inline Ints load(const std::uint8_t* p) {
    Ints x;
    for (int i = 0; i < width; ++i) x[i] = p[i];
    return x;
}
inline Lanes smaller(Lanes a, Lanes b) { return a < b ? a : b; }
inline Lanes larger(Lanes a, Lanes b) { return a > b ? a : b; }
inline bool any(Ints mask) {
    std::int32_t sum = 0;
    for (int i = 0; i < width; ++i) sum |= mask[i];
    return sum != 0;
}
inline Lanes guess_root(Lanes x) {
    Lanes y;
    for (int i = 0; i < width; ++i) y[i] = 1 / __builtin_sqrtf(x[i]);
    return y;
}
inline Lanes look_up(const float* table, Ints index) {
    Lanes x;
    for (int i = 0; i < width; ++i) x[i] = table[index[i]];
    return x;
}
#endif

/// 1 / sqrt(x).
inline Lanes inverse_root(Lanes x) {
    const Lanes y = guess_root(x);
    return 0.5f * y * (3.f - x * y * y);
}

/// sum of c[k] x^k. Even and odd powers run side by side: the time of a group is the length of its longest chain.
template <int N>
inline Lanes polynomial(const float (&c)[N], Lanes x) {
    constexpr int even = (N - 1) / 2 * 2, odd = N / 2 * 2 - 1;
    const Lanes x2 = x * x;
    Lanes sum = all(c[even]), other = all(c[odd]);
    for (int i = even - 2; i >= 0; i -= 2) sum = c[i] + x2 * sum;
    for (int i = odd - 2; i > 0; i -= 2) other = c[i] + x2 * other;
    return sum + x * other;
}

/// Rows of eight numbers, repeated where there are more lanes.
template <int N>
struct Table {
    alignas(4 * width) float row[N][width];

    constexpr explicit Table(const float (&from)[N][8]) : row{} {
        for (int i = 0; i < N; ++i)
            for (int j = 0; j < width; ++j) row[i][j] = from[i][j % 8];
    }
};

/// A polynomial in two variables whose coefficients every lane takes from one of eight bands:
/// value = sum u^m * (the m-th polynomial in b, of the m-th degree). Derivatives that nobody reads cost nothing.
struct Patch {
    Lanes value, du, db;
    Lanes dudu, dudb;
};
template <int degree, int... higher>
inline Patch patch(const float (*row)[width], Ints band, Lanes b, Lanes u) {
    Lanes value = look_up(row[degree], band), slope = all(0);
    for (int k = degree - 1; k >= 0; --k) {
        slope = value + b * slope;
        value = look_up(row[k], band) + b * value;
    }
    if constexpr (sizeof...(higher) == 0) {
        return {value, all(0), slope, all(0), all(0)};
    } else {
        const Patch p = patch<higher...>(row + degree + 1, band, b, u);
        return {value + u * p.value, p.value + u * p.du, slope + u * p.db, 2.f * p.du + u * p.dudu, p.db + u * p.dudb};
    }
}

/// exp(-x) and 1 - exp(-x) for x >= 0; the second keeps its digits where x is small.
struct Decay {
    Lanes e, rest;
};
inline Decay decay(Lanes x) {
    x = smaller(x, all(80));
    const Ints n = __builtin_convertvector(x * 1.44269504f + 0.5f, Ints);
    const Lanes r = x - __builtin_convertvector(n, Lanes) * 0.693147181f;
    const Lanes u = r * polynomial(wave_tables::exp_terms, r);
    const Lanes power = Lanes((127 - n) << 23);
    return {power - power * u, (1.f - power) + power * u};
}

/// ln x for x > 0.
inline Lanes logarithm(Lanes x) {
    const Ints n = (Ints(x) - 0x3f3504f3) >> 23;  // the rest lies between the roots of 1/2 and 2
    const Lanes f = Lanes(Ints(x) - (n << 23)) - 1.f;
    return __builtin_convertvector(n, Lanes) * 0.693147181f + f * polynomial(wave_tables::log_terms, f);
}

/// Cosine and sine of x + more - back for x + more >= 0 and `back` up to pi/2. `more` has the digits that x has no room
/// for. Beyond a million the phase is lost.
struct Angle {
    Lanes cosine, sine;
};
inline Angle angle(Lanes x, float back, Lanes more = Lanes{}) {
    x = smaller(x, all(1e6f));
    const Lanes whole = x + more;
    const Ints n = __builtin_convertvector(whole * 0.318309886f + (0.5f - back * 0.318309886f), Ints);  // half turns
    const Lanes turns = __builtin_convertvector(n, Lanes);
    const Lanes a = ((x - turns * 3.140625f) - turns * 9.67653590e-4f + more) - back;
    const Ints sign = n << 31;
    const Lanes a2 = a * a;
    return {Lanes(sign ^ Ints(polynomial(wave_tables::cos_terms, a2))),
            Lanes(sign ^ Ints(a * polynomial(wave_tables::sin_terms, a2)))};
}
}  // namespace
}  // namespace core
