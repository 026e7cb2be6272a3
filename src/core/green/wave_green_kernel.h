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
//
// Vertical slopes are differences: those of a source and its images may nearly cancel. Functions with the parameter
// Slope sum them in that type, which is Wide for groups with close pairs and in shallow water, else Lanes.
#pragma once

#include <algorithm>
#include <type_traits>

#include "core/green/pair_codes.h"
#include "core/green/wave_green_lists.h"
#include "core/green/wide_lanes.h"

namespace core {
namespace {

using namespace wave_tables;

constexpr float pi = 3.14159265f;
constexpr float near_X = 4, near_Y = 16;
constexpr float closest = 0.03f;    // below this squared distance slopes of sources take more digits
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

template <class Slope>
constexpr bool wide = std::is_same_v<Slope, Wide>;

/// The eight values of GRNVEC in the order of GreenLists, real or imaginary parts.
template <class Slope>
struct Values {
    Lanes G, dX;
    Slope dY1, dY2;
    Lanes dXdY1, dXdY2, dY1dY1, dY1dY2;
};

/// `inverse` is 1 / rho.
template <class Slope>
inline Values<Slope> surface_values(const Place& p, const Surface& s, Ints no_log, Slope inverse) {
    const Lanes pole = keep(~no_log, 2.f * p.inverse), pole3 = pole * p.inverse * p.inverse;
    const Lanes dXdY = p.X * pole3 - s.dX, dYdY = s.F + 2.f * p.inverse + p.Y * pole3;
    const Slope dY = -to<Slope>(s.F) - keep(~no_log, 2 * inverse);
    return {no_log ? s.smooth : s.F, no_log ? s.smoothX : s.dX, dY, dY, dXdY, dXdY, dYdY, dYdY};
}

/// Adds a source 1/r with r^2 = X^2 + d^2, times its strength 1, 0 or -1; d grows by `s1` with Y1 and by `s2` with Y2.
template <class Slope>
inline void add_source(Values<Slope>& v, Lanes X, Slope distance, Slope inverse_r, float s1, float s2) {
    const Slope steep = distance * (inverse_r * inverse_r * inverse_r);
    const Lanes d = narrow(distance), inverse = narrow(inverse_r), r2 = inverse * inverse, r3 = r2 * inverse;
    const Lanes mixed = 3.f * X * narrow(steep) * r2, second = (3.f * d * d * r2 - 1.f) * r3;
    v.G += inverse;
    v.dX -= X * r3;
    v.dY1 -= s1 * steep;
    v.dY2 -= s2 * steep;
    v.dXdY1 += s1 * mixed;
    v.dXdY2 += s2 * mixed;
    v.dY1dY1 += second;
    v.dY1dY2 += s1 * s2 * second;
}
template <class Slope>
inline Slope inverse_distance(Lanes X, Slope d) {
    const Slope x = to<Slope>(X);
    return inverse_root(x * x + d * d + smallest);
}

/// A function of the depth that solves f'' = square * f.
struct Vertical {
    Lanes f, slope;
};
/// Adds A(X) f(Y1) f(Y2).
template <class Slope>
inline void add_mode(Values<Slope>& v, Lanes A, Lanes dA, const Vertical& one, const Vertical& two, float square) {
    const Lanes f = one.f * two.f, f1 = one.slope * two.f, f2 = one.f * two.slope;
    v.G += A * f;
    v.dX += dA * f;
    v.dY1 += to<Slope>(A * f1);
    v.dY2 += to<Slope>(A * f2);
    v.dXdY1 += dA * f1;
    v.dXdY2 += dA * f2;
    v.dY1dY1 += square * A * f;
    v.dY1dY2 += A * one.slope * two.slope;
}

template <int count, class Slope>
inline void store_values(float* const (&list)[8], std::int64_t i, const Values<Slope>& v) {
    const Lanes all_values[8] = {v.G, v.dX, narrow(v.dY1), narrow(v.dY2), v.dXdY1, v.dXdY2, v.dY1dY1, v.dY1dY2};
    for (int k = 0; k < count; ++k) store(list[k] + i, all_values[k]);
}

/// Pairs to evaluate.
struct Group {
    Lanes X, Y1, Y2;
    Ints code, mode;

    Group(const GreenLists& list, std::int64_t i)
        : X(load(list.X + i)),
          Y1(load(list.Y1 + i)),
          Y2(load(list.Y2 + i)),
          code(load(list.code + i)),
          mode(code & green::mode_mask) {}
};

// Flattened, so that what a pair doesn't ask for is never computed: `count` is 4 without second derivatives, else 8.
template <int count, class Slope>
[[gnu::flatten]] inline void deep_water(const GreenLists& list, std::int64_t i, const Group& g) {
    const Ints no_log = g.mode == green::no_logarithm;
    const Place p(g.X, g.Y1 + g.Y2);
    const Surface s = surface_part(p, no_log);
    const Slope Y1 = to<Slope>(g.Y1), Y2 = to<Slope>(g.Y2), inverse = inverse_distance(g.X, Y1 + Y2);
    Values<Slope> v = surface_values(p, s, no_log, inverse);
    add_source(v, g.X, Y1 + Y2, keep(g.mode < green::wave_part, inverse), 1, 1);
    add_source(v, g.X, Y1 - Y2, keep(g.mode == green::complete, inverse_distance(g.X, Y1 - Y2)), 1, -1);
    store_values<count>(list.real, i, v);
    store_values<count>(list.imaginary, i,
                        Values<Lanes>{-s.wave, s.waveX, s.wave, s.wave, -s.waveX, -s.waveX, -s.wave, -s.wave});
}

/// The wave that travels, over the depth: exp(-a Y) + exp(-a (2 V - Y)).
inline Vertical travelling(const GreenDepth& depth, Lanes Y) {
    const Lanes down = decay(depth.ratio * Y).e, lack = decay(2 * depth.ratio * larger(depth.V - Y, all(0))).rest;
    return {down * (2.f - lack), -depth.ratio * down * lack};
}

/// The tables of GreenDepth.
struct Rest {
    Table<37> difference;
    Table<39> sum;
};
/// The rest of the real part near the source.
template <class Slope>
inline void add_tables(Values<Slope>& v, const GreenDepth& depth, const Rest& rest, const Group& g) {
    const float h = 1 / depth.V;
    const Lanes place = smaller(g.X * depth.bands, all(7.999999f));
    const Ints band = __builtin_convertvector(place, Ints);
    const Lanes b = place - __builtin_convertvector(band, Lanes);
    const Lanes d = (g.Y1 - g.Y2) * h, s = (g.Y1 + g.Y2) * h - 1.f;
    const Patch P = patch<5, 5, 5, 4, 4, 3, 2, 1>(rest.difference.row, band, b, d * d);
    const Patch Q = patch<4, 4, 4, 4, 3, 3, 2, 2, 1, 1, 0>(rest.sum.row, band, b, s);
    const Lanes Pd = 2.f * d * P.du, Pdd = 2.f * P.du + 4.f * d * d * P.dudu, Pdb = 2.f * d * P.dudb;
    const float h2 = h * h, h3 = h2 * h, b1 = h * depth.bands, b2 = h2 * depth.bands;
    v.G += h * (P.value + Q.value);
    v.dX += b1 * (P.db + Q.db);
    v.dY1 += to<Slope>(h2 * (Q.du + Pd));
    v.dY2 += to<Slope>(h2 * (Q.du - Pd));
    v.dXdY1 += b2 * (Q.dudb + Pdb);
    v.dXdY2 += b2 * (Q.dudb - Pdb);
    v.dY1dY1 += h3 * (Q.dudu + Pdd);
    v.dY1dY2 += h3 * (Q.dudu - Pdd);
}

/// A function of r and w and its derivatives; those by r are times r.
struct Smooth {
    Wide value, dr, dw, drdw, dwdw;
};
/// sum c[n] rho^n P_n(w / rho), rho^2 = r^2 + w^2.
template <int N>
inline Smooth harmonics(const double (&c)[N], Wide r2, Wide w) {
    const Wide rho2 = r2 + w * w;
    Smooth sum{};
    // The sum of n c[n] rho^n P_n and its derivative by w.
    Wide grade{}, grade_dw{};
    Wide h{}, h1{}, h2{};  // a harmonic and the two before it
    h = h + 1;
    for (int n = 0; n < N; ++n) {
        const Wide term = c[n] * h, slope = n * c[n] * h1;
        sum.value += term;
        sum.dw += slope;
        sum.dwdw += (n - 1) * n * c[n] * h2;
        grade += n * term;
        grade_dw += n * slope;
        const Wide next = (2 * n + 1.0) / (n + 1) * (w * h) - n / (n + 1.0) * (rho2 * h1);
        h2 = h1, h1 = h, h = next;
    }
    // r df/dr + w df/dw = n f for a harmonic of degree n.
    sum.dr = grade - w * sum.dw;
    sum.drdw = grade_dw - sum.dw - w * sum.dwdw;
    return sum;
}
/// The rest in shallow water.
inline void add_harmonics(Values<Wide>& v, const GreenDepth& depth, const Group& g) {
    const double h = 1 / double(depth.V);
    const Wide X = h * to<Wide>(g.X), Y1 = h * to<Wide>(g.Y1), Y2 = h * to<Wide>(g.Y2);
    const Smooth P = harmonics(depth.difference_harmonics, X * X, Y1 - Y2);
    const Smooth Q = harmonics(depth.sum_harmonics, X * X, Y1 + Y2 + -1);
    const double h2 = h * h, h3 = h2 * h;
    const Lanes inverse = 1.f / larger(g.X, all(1e-8f * depth.V));
    v.G += narrow(h * (P.value + Q.value));
    v.dX += narrow(h * (P.dr + Q.dr)) * inverse;
    v.dY1 += h2 * (Q.dw + P.dw);
    v.dY2 += h2 * (Q.dw - P.dw);
    v.dXdY1 += narrow(h2 * (Q.drdw + P.drdw)) * inverse;
    v.dXdY2 += narrow(h2 * (Q.drdw - P.drdw)) * inverse;
    v.dY1dY1 += narrow(h3 * (Q.dwdw + P.dwdw));
    v.dY1dY2 += narrow(h3 * (Q.dwdw - P.dwdw));
}

/// cos and sin of a mode at a height above the sea bed.
inline Angle mode_angle(const GreenDepth::Mode& mode, Lanes height) { return angle(float(mode.mu) * height, 0); }
inline Angle mode_angle(const GreenDepth::Mode& mode, Wide height) { return angle(mode.mu * height); }

/// The evanescent modes that a Slope can tell from nothing beyond GreenDepth::near.
template <class Slope>
constexpr int modes = wide<Slope> ? std::extent_v<decltype(GreenDepth::evanescent)> : 3;

/// The real part beyond GreenDepth::near: the travelling wave and the evanescent modes.
template <class Slope>
inline Values<Slope> far_depth(const GreenDepth& depth, const Group& g, const Bessel& wave, const Vertical& one,
                               const Vertical& two) {
    Values<Slope> v{};
    const float a = depth.ratio;
    add_mode(v, -depth.wave * wave.Y0, a * depth.wave * wave.Y1, one, two, a * a);
    // Lanes that are near take the limit: their result is dropped.
    const Lanes x = larger(g.X, all(depth.near)), root = inverse_root(x);
    const Slope V = to<Slope>(all(depth.V)), up1 = V - to<Slope>(g.Y1), up2 = V - to<Slope>(g.Y2);
    for (int n = 0; n < modes<Slope>; ++n) {
        const GreenDepth::Mode& mode = depth.evanescent[n];
        const float mu = float(mode.mu);
        const Lanes m = mu * x, u = 2.2f / m, e = mode.strength * decay(m).e * root;
        const Angle t1 = mode_angle(mode, up1), t2 = mode_angle(mode, up2);
        add_mode(v, e * polynomial(far_K0, u), -mu * e * polynomial(far_K1, u), {t1.cosine, mu * t1.sine},
                 {t2.cosine, mu * t2.sine}, -mu * mu);
    }
    return v;
}

template <class Slope>
inline Values<Slope> select(Ints mask, const Values<Slope>& a, const Values<Slope>& b) {
    return {mask ? a.G : b.G,
            mask ? a.dX : b.dX,
            keep(mask, a.dY1) + keep(~mask, b.dY1),
            keep(mask, a.dY2) + keep(~mask, b.dY2),
            mask ? a.dXdY1 : b.dXdY1,
            mask ? a.dXdY2 : b.dXdY2,
            mask ? a.dY1dY1 : b.dY1dY1,
            mask ? a.dY1dY2 : b.dY1dY2};
}

template <int count, class Slope>
[[gnu::flatten]] inline void finite_depth(const GreenLists& list, const GreenDepth& depth, const Rest& rest,
                                          std::int64_t i, const Group& g) {
    const Ints no_log = g.mode == green::no_logarithm;
    const Place p(g.X, g.Y1 + g.Y2);
    const float a = depth.ratio;

    const Ints near = g.X <= depth.near;
    const Bessel wave = bessel(phase(depth, g.X), any(~near));
    const Vertical one = travelling(depth, g.Y1), two = travelling(depth, g.Y2);
    Values<Lanes> imaginary{};
    add_mode(imaginary, -depth.wave * wave.J0, a * depth.wave * wave.J1, one, two, a * a);
    store_values<count>(list.imaginary, i, imaginary);

    // Both points' distances from the sea bed are exact where it is close.
    const Slope V = to<Slope>(all(depth.V)), Y1 = to<Slope>(g.Y1), Y2 = to<Slope>(g.Y2);
    const Slope sum = Y1 + Y2, difference = Y1 - Y2, down = (V - Y1) + (V - Y2), inverse = inverse_distance(g.X, sum);
    Values<Slope> v;
    if (any(near)) {
        v = surface_values(p, surface_part(p, no_log), no_log, inverse);
        if constexpr (wide<Slope>)
            if (depth.shallow) add_harmonics(v, depth, g);
        if (!wide<Slope> || !depth.shallow) add_tables(v, depth, rest, g);
        if (depth.images)
            for (float side = -1; side <= 1; side += 2) {
                const Slope d = 2 * V + side * difference, s = 3 * V + side * (sum - V);
                add_source(v, g.X, d, inverse_distance(g.X, d), side, -side);
                add_source(v, g.X, s, inverse_distance(g.X, s), side, side);
            }
    }
    if (any(~near)) {
        Values<Slope> f = far_depth<Slope>(depth, g, wave, one, two);
        if (any(no_log & ~near)) {
            const Lanes whole = p.Y + p.rho, pole = keep(no_log, 2.f * p.inverse), pole3 = pole * p.inverse * p.inverse;
            f.G += keep(no_log, 2.f * logarithm(whole));
            f.dX += p.X * pole / whole;
            f.dY1 += to<Slope>(pole), f.dY2 += to<Slope>(pole);
            f.dXdY1 -= p.X * pole3, f.dXdY2 -= p.X * pole3;
            f.dY1dY1 -= p.Y * pole3, f.dY1dY2 -= p.Y * pole3;
        }
        v = any(near) ? select(near, v, f) : f;
    }
    // The near form lacks the three first sources, the far form has them.
    const auto missing = [&](Ints wanted, Slope source) {
        return keep(near & wanted, source) - keep(~near & ~wanted, source);
    };
    add_source(v, g.X, sum, missing(g.mode < green::wave_part, inverse), 1, 1);
    add_source(v, g.X, difference, missing(g.mode == green::complete, inverse_distance(g.X, difference)), 1, -1);
    add_source(v, g.X, down, missing(g.code < green::no_bottom_image, inverse_distance(g.X, down)), -1, -1);
    store_values<count>(list.real, i, v);
}

/// Whether a source and an image of it may be so close that their slopes cancel in single precision.
inline bool close(const Group& g, const GreenDepth& depth) {
    const float limit = depth.V > 0 ? closest * std::min(depth.V, 1.f) : closest;
    const Lanes X2 = g.X * g.X, d = g.Y1 - g.Y2;
    Ints found = (g.mode == green::complete) & (X2 + d * d < limit);
    if (depth.V > 0) {
        const Lanes down = (depth.V - g.Y1) + (depth.V - g.Y2);
        found |= (g.code < green::no_bottom_image) & (X2 + down * down < limit);
    }
    return any(found);
}

template <int count>
inline void evaluate(const GreenLists& list, const GreenDepth& depth) {
    const auto each_group = [&](auto narrow_form, auto wide_form) {
        for (std::int64_t i = 0; i < list.n; i += width) {
            const Group g(list, i);
            depth.shallow || close(g, depth) ? wide_form(i, g) : narrow_form(i, g);
        }
    };
    if (depth.V > 0) {
        const Rest rest{Table(depth.difference), Table(depth.sum)};
        each_group([&](auto i, const Group& g) { finite_depth<count, Lanes>(list, depth, rest, i, g); },
                   [&](auto i, const Group& g) { finite_depth<count, Wide>(list, depth, rest, i, g); });
    } else
        each_group([&](auto i, const Group& g) { deep_water<count, Lanes>(list, i, g); },
                   [&](auto i, const Group& g) { deep_water<count, Wide>(list, i, g); });
}

inline void evaluate_lists(const GreenLists list, const GreenDepth& depth) {
    if (list.real[4])
        evaluate<8>(list, depth);
    else
        evaluate<4>(list, depth);
}

}  // namespace
}  // namespace core
