/*
 * Evaluates the spatial factor of a linear incident wave at a point, with its derivatives along
 * the axes or a normal and with respect to heading and K. The wave functions get the depth factor
 * first, split the wave into parity parts with wave_parts, then differentiate by giving change the
 * rates of both phases and of ln Z. A depth of zero or less means deep water.
 */
#include "core/incident_wave.h"

#include <algorithm>
#include <cmath>

namespace core {
namespace {

/// exp(-u) for u >= 0, never below exp(-30).
real decay(real u) { return std::exp(-std::min(u, real(30))); }

/// cosh k(z + h) / cosh kh and sinh k(z + h) / cosh kh; both exp(kz) in deep water.
struct Depth {
    real c, s;
};
// Dividing both hyperbolic terms by exp(kh) leaves decaying exponentials below the surface, so
// large kh can't overflow. For kh = 1 and z = 0, up is 0.135 and sum 1.135, which gives c = 1 and
// s = 0.762 = tanh 1. The floor in decay keeps c above zero, since callers divide by it.
Depth depth_factor(real z, real h, real k) {
    const real down = decay(-k * z);
    if (h <= 0) return {down, down};
    const real bottom = decay(k * h), up = decay(k * (z + h)) * bottom, sum = 1 + bottom * bottom;
    return {(down + up) / sum, (down - up) / sum};
}

/// The gradient of each part, from the slopes along the axes.
std::array<Vec3c, 4> by_part(const WaveParts& x, const WaveParts& y, const WaveParts& z) {
    const std::array<cplx, 4> slope[] = {x.values(), y.values(), z.values()};
    std::array<Vec3c, 4> gradient;
    for (std::size_t part = 0; part < 4; ++part) gradient[part] = {{slope[0][part], slope[1][part], slope[2][part]}};
    return gradient;
}

}  // namespace

IncidentWave INCWAV(const Wave& wave, const Heading& heading, const Vec3& p) {
    const real k = wave.k0, kx = k * heading.cosine, ky = k * heading.sine;
    const Depth z = depth_factor(p[2], wave.depth, k);
    const WaveParts value = wave_parts(z.c, kx * p[0], ky * p[1]);
    // Z changes by k s per unit of z, so the rate of ln Z is k s / c.
    return {value.values(),
            by_part(change(value, kx, 0, 0), change(value, 0, ky, 0), change(value, 0, 0, k * z.s / z.c))};
}

SurfaceWave::SurfaceWave(const Wave& wave, const Vec3& p, const Vec3& n) {
    const real k = wave.k0;
    const Depth depth = depth_factor(p[2], wave.depth, k);
    x = k * p[0], y = k * p[1], Z = depth.c;
    nx = k * n[0], ny = k * n[1], nz = k * n[2] * depth.s / depth.c;
}

IncidentVelocity INCVEL(const Wave& wave, const Heading& heading, const Vec3& p, const Vec3& n) {
    const real c = heading.cosine, s = heading.sine;
    const SurfaceWave at(wave, p, n);
    const WaveParts w = wave_parts(at.Z, at.x * c, at.y * s);
    return {w.values(), at.normal(w, c, s).values(), at.turned(w, c, s).values(), at.normal_turned(w, c, s).values()};
}

IncidentDerivatives INCDER(const Wave& wave, const Heading& heading, const Vec3& p) {
    const real k = wave.k0, c = heading.cosine, s = heading.sine, x = p[0], y = p[1];
    const DepthFactors z = INCWV2(p[2], wave.depth, k);
    // Rates with respect to k become rates with respect to K through dk/dK, the inverse of
    // DEPFAC's first derivative.
    const real up = k * z.s / z.c, per_K = 1 / DEPFAC(k, wave.depth).first;
    const WaveParts w = wave_parts(z.c, k * x * c, k * y * s), turned = change(w, -k * x * s, k * y * c, 0);
    const auto with_K = [&](const WaveParts& v) { return change(v, per_K * x * c, per_K * y * s, per_K * z.dc / z.c); };
    // Product rule: the heading rates of the phases are themselves proportional to k, hence the
    // second term.
    const WaveParts turned_K =
        change(with_K(w), -k * x * s, k * y * c, 0) + change(w, -per_K * x * s, per_K * y * c, 0);
    return {w.values(),
            turned.values(),
            with_K(w).values(),
            turned_K.values(),
            by_part(change(w, k * c, 0, 0), change(w, 0, k * s, 0), change(w, 0, 0, up)),
            by_part(change(turned, k * c, 0, 0) + change(w, -k * s, 0, 0),
                    change(turned, 0, k * s, 0) + change(w, 0, k * c, 0), change(turned, 0, 0, up))};
}

Dispersion DEPFAC(real k, real depth) {
    if (depth <= 0) return {k, 1, 0};
    // Building sech from decay avoids a cosh that would overflow at large kh.
    const real kh = k * depth, t = std::tanh(kh), e = decay(kh), sech = 2 * e / (1 + e * e), s2 = sech * sech;
    return {k * t, t + kh * s2, 2 * depth * (1 - kh * t) * s2};
}

real EXPFN2(real V) {
    // Newton's method from u = V, which short waves have, or u^2 = V, which long ones have.
    double u = std::max<double>(V, std::sqrt(std::max(V, real(0))));
    // The first step only lets the loop start; V <= 0 gives u = 0 and skips it, avoiding 0 / 0.
    // For V = 1, u goes from 1 to 1.202, near the root 1.200.
    for (double step = u; u > 0 && std::abs(step) > 1e-9 * u;) {
        const double t = std::tanh(u);
        step = (u * t - V) / (t + u * (1 - t * t));
        u -= step;
    }
    return real(u);
}

DepthFactors INCWV2(real z, real depth, real k) {
    const Depth f = depth_factor(z, depth, k);
    if (depth <= 0) return {f.c, f.s, z * f.c, z * f.s};
    const real up = z + depth, t = depth * std::tanh(k * depth);
    // Quotient rule; at z = 0 the two terms of dc cancel, as c is 1 there for any k.
    return {f.c, f.s, up * f.s - t * f.c, up * f.c - t * f.s};
}

}  // namespace core
