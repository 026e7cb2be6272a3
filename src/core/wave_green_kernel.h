// The kernel of GRNVEC: a group of pairs at a time, straight down the list. Nothing is sorted. Where the pairs of a
// group need different formulas each formula runs for the whole group and every lane takes its own.
//
// Deep water, with rho^2 = X^2 + Y^2: the wave part is F - 2 pi i exp(-Y) J0(X), and
//     dF/dY = -F - 2 / rho
// gives every vertical derivative. F comes from the tables of wave_tables.h:
//     near the source          F = rho T - exp(-Y) (s0 + 2 J0 ln(Y + rho)),  T a polynomial,
//     X > 4 or Y >= 16         F = -2 pi exp(-Y) Y0(X) - sum w / sqrt(X^2 + (Y - t)^2)
// where the sum is over five sources above the water.
//
// Finite depth: the imaginary part is the one wave that travels. Far from the source the real part is that wave and the
// evanescent modes, each a function of X times one of Y1 times one of Y2. Near it, it is the real part of deep water,
// the images of the source and a smooth rest that HGRN98 has put into tables (see GreenDepth).
#pragma once

#include "core/lanes.h"
#include "core/wave_green_lists.h"

namespace core {
namespace {

using namespace wave_tables;

constexpr float pi = 3.14159265f;
constexpr float near_X = 4, near_Y = 16;
constexpr float smallest = 1e-24f;  // in place of a squared distance of 0: its inverse root stays finite

constexpr Table near_table(near_T);

/// 2 pi times the Bessel functions.
struct Bessel {
    Lanes J0, J1, Y0, Y1;
};

/// For x >= 4; `more` has further digits of x.
inline Bessel far_bessel(Lanes x, Lanes more = Lanes{}) {
    const Lanes root = inverse_root(x + more), u = near_X * root * root, u2 = u * u;
    const Angle a = angle(x, pi / 4, more);
    const Lanes c = root * a.cosine, s = root * a.sine;
    const Lanes P0 = polynomial(far_P0, u2), Q0 = u * polynomial(far_Q0, u2);
    const Lanes P1 = polynomial(far_P1, u2), Q1 = u * polynomial(far_Q1, u2);
    return {P0 * c - Q0 * s, P1 * s + Q1 * c, P0 * s + Q0 * c, Q1 * s - P1 * c};
}

/// For x <= 4, in the form that deep water takes: Y0 and Y1 without their logarithms.
struct NearBessel {
    Lanes lack, J1;  ///< 2 - 2 J0 and 2 J1
    Lanes s0, s1;    ///< pi Y0 - 2 J0 ln x and its derivative without logarithm and pole
};
inline NearBessel near_bessel(Lanes x) {
    const Lanes D = x * x * (1 / (near_X * near_X)), E = x * (1 / near_X);
    return {D * polynomial(near_J0, D), E * polynomial(near_J1, D), polynomial(near_Y0, D), E * polynomial(near_Y1, D)};
}

/// A distance in radians of the travelling wave: the product of ratio and X, whose parts are exact.
struct Phase {
    Lanes x, more;
};
inline Phase phase(const GreenDepth& depth, Lanes X) {
    const Lanes high = Lanes(Ints(X) & -4096), low = X - high;
    return {depth.ratio_high * high, depth.ratio_high * low + depth.ratio_low * X};
}

/// For any distance; Y0 and Y1 only when wanted.
inline Bessel bessel(const Phase& distance, bool second_kind) {
    const Lanes x = distance.x + distance.more;
    const Ints near = x <= near_X;
    if (!any(near)) return far_bessel(distance.x, distance.more);
    const NearBessel b = near_bessel(x);
    const Lanes J0 = 2.f - b.lack;
    Bessel s{pi * J0, pi * b.J1, all(0), all(0)};
    if (second_kind) {
        const Lanes log = logarithm(larger(x, all(smallest))), pole = J0 / larger(x, all(smallest));
        s.Y0 = 2.f * (b.s0 + J0 * log);
        s.Y1 = 2.f * (b.J1 * log - pole - b.s1);
    }
    if (!any(~near)) return s;
    const Bessel f = far_bessel(near ? all(near_X) : distance.x, keep(~near, distance.more));
    return {near ? s.J0 : f.J0, near ? s.J1 : f.J1, near ? s.Y0 : f.Y0, near ? s.Y1 : f.Y1};
}

/// What the free surface adds in deep water, without 1/r and 1/r'.
struct Surface {
    Lanes F, dX;            ///< real part
    Lanes smooth, smoothX;  ///< real part plus 2 ln(Y + rho)
    Lanes wave, waveX;      ///< 2 pi exp(-Y) J0 and J1
};

/// A pair as the free surface sees it. `inverse` is 1 / rho.
struct Place {
    Lanes X, Y, X2, inverse, rho;

    Place(Lanes x, Lanes y) : X(x), Y(y), X2(x * x) {
        const Lanes rho2 = larger(X2 + Y * Y, all(smallest));
        inverse = inverse_root(rho2);
        rho = rho2 * inverse;
    }
};

inline Surface near_surface(const Place& p, const Decay& depth, Lanes log, Lanes logX) {
    // The place on the scale of the bands: 0 at the surface, 8 at near_Y.
    const Lanes v = smaller(10.f * p.Y / (p.Y + 4.f), all(7.999999f));
    const Ints band = __builtin_convertvector(v, Ints);
    const Patch T = patch<5, 4, 4, 3, 2, 1, 0>(near_table.row, band, v - __builtin_convertvector(band, Lanes),
                                               p.X2 * (1 / (near_X * near_X)));
    const NearBessel b = near_bessel(p.X);
    // 2 - 2 exp(-Y) J0, right also where it vanishes and the logarithm grows.
    const Lanes rest = 2.f * depth.rest + depth.e * b.lack;
    Surface s;
    s.smooth = p.rho * T.value - depth.e * b.s0 + rest * log;
    s.smoothX = p.X * (p.inverse * T.value + 0.125f * p.rho * T.du) - depth.e * (b.s1 - b.J1 * log) + rest * logX;
    s.F = s.smooth - 2.f * log;
    s.dX = s.smoothX - 2.f * logX;
    s.wave = pi * depth.e * (2.f - b.lack);
    s.waveX = pi * depth.e * b.J1;
    return s;
}

inline Surface far_surface(const Place& p, const Decay& depth, Lanes log, Lanes logX) {
    // Nearer than this only pairs so deep come here that their waves are gone.
    const Bessel b = far_bessel(larger(p.X, all(near_X)));
    Lanes F = -depth.e * b.Y0, slope = all(0);
    for (int i = 0; i < 5; ++i) {
        const Lanes dY = p.Y - source_height[i];
        const Lanes r = inverse_root(p.X2 + dY * dY), potential = source_strength[i] * r;
        F -= potential;
        slope += potential * r * r;
    }
    const Lanes dX = p.X * slope + depth.e * b.Y1;
    return {F, dX, F + 2.f * log, dX + 2.f * logX, depth.e * b.J0, depth.e * b.J1};
}

inline Surface surface_part(const Place& p, Ints no_log) {
    const Decay depth = decay(p.Y);
    const Ints near = (p.X <= near_X) & (p.Y < near_Y);
    Lanes log = all(0), logX = all(0);
    if (any(near | no_log)) {
        const Lanes sum = p.Y + p.rho;
        log = keep(p.X + p.Y > 0.f, logarithm(sum));  // a point on its own image: what the logarithm leaves
        logX = p.X * p.inverse / sum;
    }
    if (!any(near)) return far_surface(p, depth, log, logX);
    const Surface s = near_surface(p, depth, log, logX);
    if (!any(~near)) return s;
    const Surface f = far_surface(p, depth, log, logX);
    return {near ? s.F : f.F,       near ? s.dX : f.dX,      near ? s.smooth : f.smooth, near ? s.smoothX : f.smoothX,
            near ? s.wave : f.wave, near ? s.waveX : f.waveX};
}

/// The eight values of GRNVEC in the order of GreenLists, real or imaginary parts.
struct Values {
    Lanes G, dX, dY1, dY2, dXdY1, dXdY2, dY1dY1, dY1dY2;
};

inline Values surface_values(const Place& p, const Surface& s, Ints no_log) {
    const Lanes pole = keep(~no_log, 2.f * p.inverse), pole3 = pole * p.inverse * p.inverse;
    const Lanes dY = -s.F - pole, dXdY = p.X * pole3 - s.dX, dYdY = s.F + 2.f * p.inverse + p.Y * pole3;
    return {no_log ? s.smooth : s.F, no_log ? s.smoothX : s.dX, dY, dY, dXdY, dXdY, dYdY, dYdY};
}

/// Adds a source 1/r with r^2 = X^2 + d^2, times its strength 1, 0 or -1; d grows by `s1` with Y1 and by `s2` with Y2.
inline void add_source(Values& v, Lanes X, Lanes d, Lanes inverse, float s1, float s2) {
    const Lanes r2 = inverse * inverse, r3 = r2 * inverse;
    const Lanes vertical = d * r3, mixed = 3.f * X * vertical * r2, second = (3.f * d * d * r2 - 1.f) * r3;
    v.G += inverse;
    v.dX -= X * r3;
    v.dY1 -= s1 * vertical;
    v.dY2 -= s2 * vertical;
    v.dXdY1 += s1 * mixed;
    v.dXdY2 += s2 * mixed;
    v.dY1dY1 += second;
    v.dY1dY2 += s1 * s2 * second;
}
inline Lanes inverse_distance(Lanes X2, Lanes d) { return inverse_root(larger(X2 + d * d, all(smallest))); }

/// A function of the depth that solves f'' = square * f.
struct Vertical {
    Lanes f, slope;
};
/// Adds A(X) f(Y1) f(Y2).
inline void add_mode(Values& v, Lanes A, Lanes dA, const Vertical& one, const Vertical& two, float square) {
    const Lanes f = one.f * two.f, f1 = one.slope * two.f, f2 = one.f * two.slope;
    v.G += A * f;
    v.dX += dA * f;
    v.dY1 += A * f1;
    v.dY2 += A * f2;
    v.dXdY1 += dA * f1;
    v.dXdY2 += dA * f2;
    v.dY1dY1 += square * A * f;
    v.dY1dY2 += A * one.slope * two.slope;
}

template <int count>
inline void store_values(float* const (&to)[8], std::int64_t i, const Values& v) {
    const Lanes all_values[8] = {v.G, v.dX, v.dY1, v.dY2, v.dXdY1, v.dXdY2, v.dY1dY1, v.dY1dY2};
    for (int k = 0; k < count; ++k) store(to[k] + i, all_values[k]);
}

// Flattened, so that what a pair doesn't ask for is never computed: `count` is 4 without second derivatives, else 8.
template <int count>
[[gnu::flatten]] inline void deep_water(const GreenLists& list, std::int64_t i) {
    const Lanes X = load(list.X + i), Y1 = load(list.Y1 + i), Y2 = load(list.Y2 + i);
    const Ints mode = load(list.code + i) & 3, no_log = mode == 3;
    const Place p(X, Y1 + Y2);
    const Surface s = surface_part(p, no_log);
    Values v = surface_values(p, s, no_log);
    add_source(v, X, p.Y, keep(mode <= 1, p.inverse), 1, 1);
    add_source(v, X, Y1 - Y2, keep(mode == 0, inverse_distance(p.X2, Y1 - Y2)), 1, -1);
    store_values<count>(list.real, i, v);
    store_values<count>(list.imaginary, i, {-s.wave, s.waveX, s.wave, s.wave, -s.waveX, -s.waveX, -s.wave, -s.wave});
}

/// The wave that travels, over the depth: exp(-a Y) + exp(-a (2 V - Y)).
inline Vertical travelling(const GreenDepth& depth, Lanes Y) {
    const Lanes down = decay(depth.ratio * Y).e, up = depth.bottom / down;
    return {down + up, -depth.ratio * (down - up)};
}

/// The tables of GreenDepth.
struct Rest {
    Table<37> difference;
    Table<39> sum;
};
/// The rest of the real part near the source.
inline void add_rest(Values& v, const GreenDepth& depth, const Rest& rest, Lanes X, Lanes Y1, Lanes Y2) {
    const float h = 1 / depth.V;
    const Lanes place = smaller(X * depth.bands, all(7.999999f));
    const Ints band = __builtin_convertvector(place, Ints);
    const Lanes b = place - __builtin_convertvector(band, Lanes);
    const Lanes d = (Y1 - Y2) * h, s = (Y1 + Y2) * h - 1.f;
    const Patch P = patch<5, 5, 5, 4, 4, 3, 2, 1>(rest.difference.row, band, b, d * d);
    const Patch Q = patch<4, 4, 4, 4, 3, 3, 2, 2, 1, 1, 0>(rest.sum.row, band, b, s);
    const Lanes Pd = 2.f * d * P.du, Pdd = 2.f * P.du + 4.f * d * d * P.dudu, Pdb = 2.f * d * P.dudb;
    const float h2 = h * h, h3 = h2 * h, b1 = h * depth.bands, b2 = h2 * depth.bands;
    v.G += h * (P.value + Q.value);
    v.dX += b1 * (P.db + Q.db);
    v.dY1 += h2 * (Q.du + Pd);
    v.dY2 += h2 * (Q.du - Pd);
    v.dXdY1 += b2 * (Q.dudb + Pdb);
    v.dXdY2 += b2 * (Q.dudb - Pdb);
    v.dY1dY1 += h3 * (Q.dudu + Pdd);
    v.dY1dY2 += h3 * (Q.dudu - Pdd);
}

/// The real part beyond GreenDepth::near: the travelling wave and the evanescent modes.
inline Values far_depth(const GreenDepth& depth, Lanes X, Lanes Y1, Lanes Y2, const Bessel& wave, const Vertical& one,
                        const Vertical& two) {
    Values v{};
    const float a = depth.ratio;
    add_mode(v, -depth.wave * wave.Y0, a * depth.wave * wave.Y1, one, two, a * a);
    // Lanes that are near take the limit: their result is dropped.
    const Lanes x = larger(X, all(depth.near)), root = inverse_root(x);
    for (const auto& mode : depth.evanescent) {
        const Lanes m = mode.mu * x, u = 2.2f / m, e = mode.strength * decay(m).e * root;
        const Angle t1 = angle(larger(mode.mu * (depth.V - Y1), all(0)), 0);
        const Angle t2 = angle(larger(mode.mu * (depth.V - Y2), all(0)), 0);
        add_mode(v, e * polynomial(far_K0, u), -mode.mu * e * polynomial(far_K1, u), {t1.cosine, mode.mu * t1.sine},
                 {t2.cosine, mode.mu * t2.sine}, -mode.mu * mode.mu);
    }
    return v;
}

inline Values select(Ints mask, const Values& a, const Values& b) {
    return {mask ? a.G : b.G,         mask ? a.dX : b.dX,       mask ? a.dY1 : b.dY1,       mask ? a.dY2 : b.dY2,
            mask ? a.dXdY1 : b.dXdY1, mask ? a.dXdY2 : b.dXdY2, mask ? a.dY1dY1 : b.dY1dY1, mask ? a.dY1dY2 : b.dY1dY2};
}

template <int count>
[[gnu::flatten]] inline void finite_depth(const GreenLists& list, const GreenDepth& depth, const Rest& rest,
                                          std::int64_t i) {
    const Lanes X = load(list.X + i), Y1 = load(list.Y1 + i), Y2 = load(list.Y2 + i);
    const Ints code = load(list.code + i), mode = code & 3, no_log = mode == 3;
    const Place p(X, Y1 + Y2);
    const float a = depth.ratio, bed = 2 * depth.V;

    const Ints near = X <= depth.near;
    const Bessel wave = bessel(phase(depth, X), any(~near));
    const Vertical one = travelling(depth, Y1), two = travelling(depth, Y2);
    Values imaginary{};
    add_mode(imaginary, -depth.wave * wave.J0, a * depth.wave * wave.J1, one, two, a * a);
    store_values<count>(list.imaginary, i, imaginary);

    Values v;
    if (any(near)) {
        v = surface_values(p, surface_part(p, no_log), no_log);
        add_rest(v, depth, rest, X, Y1, Y2);
        if (depth.images)
            for (float side = -1; side <= 1; side += 2) {
                const Lanes d = bed + side * (Y1 - Y2), s = 1.5f * bed + side * (p.Y - 0.5f * bed);
                add_source(v, X, d, inverse_distance(p.X2, d), side, -side);
                add_source(v, X, s, inverse_distance(p.X2, s), side, side);
            }
    }
    if (any(~near)) {
        Values f = far_depth(depth, X, Y1, Y2, wave, one, two);
        if (any(no_log & ~near)) {
            const Lanes sum = p.Y + p.rho, pole = keep(no_log, 2.f * p.inverse), pole3 = pole * p.inverse * p.inverse;
            f.G += keep(no_log, 2.f * logarithm(sum));
            f.dX += X * pole / sum;
            f.dY1 += pole, f.dY2 += pole;
            f.dXdY1 -= X * pole3, f.dXdY2 -= X * pole3;
            f.dY1dY1 -= p.Y * pole3, f.dY1dY2 -= p.Y * pole3;
        }
        v = any(near) ? select(near, v, f) : f;
    }
    // The near form lacks the three first sources, the far form has them.
    const auto missing = [&](Ints wanted, Lanes inverse) {
        return keep(near & wanted, inverse) - keep(~near & ~wanted, inverse);
    };
    const Lanes down = bed - p.Y;
    add_source(v, X, p.Y, missing(mode <= 1, p.inverse), 1, 1);
    add_source(v, X, Y1 - Y2, missing(mode == 0, inverse_distance(p.X2, Y1 - Y2)), 1, -1);
    add_source(v, X, down, missing(code < 4, inverse_distance(p.X2, down)), -1, -1);
    store_values<count>(list.real, i, v);
}

template <int count>
inline void evaluate(const GreenLists& list, const GreenDepth& depth) {
    if (depth.V > 0) {
        const Rest rest{Table(depth.difference), Table(depth.sum)};
        for (std::int64_t i = 0; i < list.n; i += width) finite_depth<count>(list, depth, rest, i);
    } else
        for (std::int64_t i = 0; i < list.n; i += width) deep_water<count>(list, i);
}

inline void evaluate_lists(const GreenLists list, const GreenDepth& depth) {
    if (list.real[4])
        evaluate<8>(list, depth);
    else
        evaluate<4>(list, depth);
}

}  // namespace
}  // namespace core
