// The kernel of GRNVEC: eight pairs at a time, straight down the list. Nothing is sorted. Where the pairs of a group
// need different formulas each formula runs for the whole group and every lane takes its own.
//
// In deep water, with rho^2 = X^2 + Y^2, the wave part is F - 2 pi i exp(-Y) J0(X), and
//     dF/dY = -F - 2 / rho
// gives every vertical derivative. F comes from the tables of wave_tables.h:
//     near the source          F = rho T - exp(-Y) (s0 + 2 J0 ln(Y + rho)),  T a polynomial,
//     X > 4 or Y >= 16         F = -2 pi exp(-Y) Y0(X) - sum w / sqrt(X^2 + (Y - t)^2)  over five sources above the
//     water.
#pragma once

#include "core/lanes.h"
#include "core/wave_green_lists.h"

namespace core {
namespace {

using namespace wave_tables;

constexpr float pi = 3.14159265f;
constexpr float near_X = 4, near_Y = 16;
constexpr float smallest = 1e-36f;  // in place of a squared distance of 0: its inverse root stays finite

/// What the free surface adds in deep water, without 1/r and 1/r'.
struct Surface {
    Lanes F, dX;            ///< real part
    Lanes smooth, smoothX;  ///< real part plus 2 ln(Y + rho)
    Lanes wave, waveX;      ///< 2 pi exp(-Y) J0 and J1
};

struct Place {
    Lanes X, Y, X2, inverse, rho;  ///< inverse: 1 / rho
};

/// T and dT/dX.
struct Smooth {
    Lanes T, dX;
};
inline Smooth smooth_part(Lanes X, Lanes D, Lanes Y) {
    // The place on the scale of the bands: 0 at the surface, 8 at near_Y.
    const Lanes v = smaller(10.f * Y / (Y + 4.f), all(7.999999f));
    const Ints band = __builtin_convertvector(v, Ints);
    const Lanes b = v - __builtin_convertvector(band, Lanes);
    const Lanes T0 = polynomial(near_T0, band, b), T1 = polynomial(near_T1, band, b);
    const Lanes T2 = polynomial(near_T2, band, b), T3 = polynomial(near_T3, band, b);
    const Lanes T4 = polynomial(near_T4, band, b), T5 = polynomial(near_T5, band, b);
    const Lanes T6 = polynomial(near_T6, band, b);
    const Lanes T = T0 + D * (T1 + D * (T2 + D * (T3 + D * (T4 + D * (T5 + D * T6)))));
    const Lanes slope = T1 + D * (2.f * T2 + D * (3.f * T3 + D * (4.f * T4 + D * (5.f * T5 + D * (6.f * T6)))));
    return {T, slope * X * 0.125f};
}

inline Surface near_surface(const Place& p, const Decay& depth, Lanes log, Lanes logX) {
    const Lanes D = p.X2 * (1 / (near_X * near_X)), E = p.X * (1 / near_X);
    const Lanes lack = D * polynomial(near_J0, D);  // 2 - 2 J0
    const Lanes J0 = depth.e * (2.f - lack), J1 = depth.e * E * polynomial(near_J1, D);
    const Smooth t = smooth_part(p.X, D, p.Y);
    // 2 - 2 exp(-Y) J0, right also where it vanishes and the logarithm grows.
    const Lanes rest = 2.f * depth.rest + depth.e * lack;
    Surface s;
    s.smooth = p.rho * t.T - depth.e * polynomial(near_Y0, D) + rest * log;
    s.smoothX = p.X * p.inverse * t.T + p.rho * t.dX - depth.e * E * polynomial(near_Y1, D) + J1 * log + rest * logX;
    s.F = s.smooth - 2.f * log;
    s.dX = s.smoothX - 2.f * logX;
    s.wave = pi * J0;
    s.waveX = pi * J1;
    return s;
}

inline Surface far_surface(const Place& p, const Decay& depth, Lanes log, Lanes logX) {
    // Nearer than this only pairs so deep come here that their waves are gone.
    const Lanes X = larger(p.X, all(near_X));
    const Lanes root = inverse_root(X), u = near_X * root * root, u2 = u * u;
    const Angle a = eighth_back(X);
    const Lanes c = depth.e * root * a.cosine, s = depth.e * root * a.sine;
    const Lanes P0 = polynomial(far_P0, u2), Q0 = u * polynomial(far_Q0, u2);
    const Lanes P1 = polynomial(far_P1, u2), Q1 = u * polynomial(far_Q1, u2);
    Lanes F = -(P0 * s + Q0 * c), slope = all(0);
    for (int i = 0; i < 5; ++i) {
        const Lanes dY = p.Y - source_height[i];
        const Lanes r = inverse_root(p.X2 + dY * dY), potential = source_strength[i] * r;
        F -= potential;
        slope += potential * r * r;
    }
    const Lanes dX = p.X * slope + (Q1 * s - P1 * c);
    return {F, dX, F + 2.f * log, dX + 2.f * logX, P0 * c - Q0 * s, P1 * s + Q1 * c};
}

inline Surface select(Ints mask, const Surface& a, const Surface& b) {
    return {mask ? a.F : b.F,       mask ? a.dX : b.dX,      mask ? a.smooth : b.smooth, mask ? a.smoothX : b.smoothX,
            mask ? a.wave : b.wave, mask ? a.waveX : b.waveX};
}

inline Surface surface_part(const Place& p, Ints no_log) {
    const Decay depth = decay(p.Y);
    const Ints near = (p.X <= near_X) & (p.Y < near_Y);
    Lanes log = all(0), logX = all(0);
    if (any(near | no_log)) {
        const Lanes sum = p.Y + p.rho;
        log = logarithm(sum);
        logX = p.X * p.inverse / sum;
    }
    if (!any(near)) return far_surface(p, depth, log, logX);
    const Surface s = near_surface(p, depth, log, logX);
    if (!any(~near)) return s;
    return select(near, s, far_surface(p, depth, log, logX));
}

/// Adds 1/r and its derivatives, r^2 = X^2 + d^2, to the real parts; `r` is 1/r, or 0 where it isn't wanted. d grows by
/// `s1` with Y1 and by `s2` with Y2.
inline void add_source(Lanes (&real)[8], Lanes X, Lanes d, Lanes r, float s1, float s2, bool second) {
    const Lanes r2 = r * r, r3 = r2 * r;
    real[0] += r;
    real[1] -= X * r3;
    real[2] -= s1 * d * r3;
    real[3] -= s2 * d * r3;
    if (second) {
        const Lanes mixed = 3.f * X * d * r2 * r3, vertical = (3.f * d * d * r2 - 1.f) * r3;
        real[4] += s1 * mixed;
        real[5] += s2 * mixed;
        real[6] += vertical;
        real[7] += s1 * s2 * vertical;
    }
}

template <bool second>
inline void deep_water(const GreenLists& list, std::int64_t i) {
    const Lanes X = load(list.X + i), Y1 = load(list.Y1 + i), Y2 = load(list.Y2 + i);
    const Ints mode = load(list.code + i) & 3;
    const Ints no_log = mode == 3;

    Place p{X, Y1 + Y2, X * X, {}, {}};
    const Lanes rho2 = larger(p.X2 + p.Y * p.Y, all(smallest));
    p.inverse = inverse_root(rho2);
    p.rho = rho2 * p.inverse;
    const Surface s = surface_part(p, no_log);

    Lanes real[8];
    real[0] = no_log ? s.smooth : s.F;
    real[1] = no_log ? s.smoothX : s.dX;
    real[2] = real[3] = -s.F - keep(~no_log, 2.f * p.inverse);
    if (second) {
        const Lanes inverse3 = keep(~no_log, 2.f * p.inverse * p.inverse * p.inverse);
        real[4] = real[5] = X * inverse3 - s.dX;
        real[6] = real[7] = s.F + 2.f * p.inverse + p.Y * inverse3;
    }
    const Lanes d = Y1 - Y2;
    const Lanes direct = inverse_root(larger(p.X2 + d * d, all(smallest)));
    add_source(real, X, p.Y, keep(mode <= 1, p.inverse), 1, 1, second);
    add_source(real, X, d, keep(mode == 0, direct), 1, -1, second);

    const Lanes imaginary[8] = {-s.wave, s.waveX, s.wave, s.wave, -s.waveX, -s.waveX, -s.wave, -s.wave};
    for (int k = 0; k < (second ? 8 : 4); ++k) {
        store(list.real[k] + i, real[k]);
        store(list.imaginary[k] + i, imaginary[k]);
    }
}

inline void evaluate(const GreenLists list) {
    if (list.real[4])
        for (std::int64_t i = 0; i < list.n; i += width) deep_water<true>(list, i);
    else
        for (std::int64_t i = 0; i < list.n; i += width) deep_water<false>(list, i);
}

}  // namespace
}  // namespace core
