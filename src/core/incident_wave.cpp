// Every part is a product of three factors: Z over the depth, a cosine or -i sine of A1 = k x cos b, and one of
// A2 = k y sin b. Derivatives replace single factors, so all results are sums of such products.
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
Depth depth_factor(real z, real h, real k) {
    const real down = decay(-k * z);
    if (h <= 0) return {down, down};
    const real bottom = decay(k * h), up = decay(k * (z + h)) * bottom, sum = 1 + bottom * bottom;
    return {(down + up) / sum, (down - up) / sum};
}

/// exp(-i A) split by parity, 0 even, 1 odd, and the same differentiated with respect to A once and twice.
struct Phase {
    cplx value[2], first[2], second[2];

    explicit Phase(real a) {
        const real c = std::cos(a), s = std::sin(a);
        value[0] = c, value[1] = {0, -s};
        first[0] = -s, first[1] = {0, -c};
        second[0] = -c, second[1] = {0, s};
    }
};

constexpr int odd_x[4] = {0, 1, 1, 0}, odd_y[4] = {0, 0, 1, 1};

}  // namespace

IncidentWave INCWAV(const Wave& wave, const Heading& heading, const Vec3& p) {
    const real k = wave.k0, kx = k * heading.cosine, ky = k * heading.sine;
    const Depth z = depth_factor(p[2], wave.depth, k);
    const Phase x(kx * p[0]), y(ky * p[1]);
    IncidentWave w;
    for (std::size_t j = 0; j < 4; ++j) {
        const int a = odd_x[j], b = odd_y[j];
        w.phi[j] = z.c * x.value[a] * y.value[b];
        w.gradient[j][0] = kx * z.c * x.first[a] * y.value[b];
        w.gradient[j][1] = ky * z.c * x.value[a] * y.first[b];
        w.gradient[j][2] = k * z.s * x.value[a] * y.value[b];
    }
    return w;
}

IncidentVelocity INCVEL(const Wave& wave, const Heading& heading, const Vec3& p, const Vec3& n) {
    const real k = wave.k0, kx = k * heading.cosine, ky = k * heading.sine;
    const Depth z = depth_factor(p[2], wave.depth, k);
    const Phase x(kx * p[0]), y(ky * p[1]);
    // With the heading kx grows by -ky and ky by kx, the phases by these times x and y.
    const real turn_x = -ky * p[0], turn_y = kx * p[1];
    IncidentVelocity w;
    for (std::size_t j = 0; j < 4; ++j) {
        const int a = odd_x[j], b = odd_y[j];
        const cplx xy = x.value[a] * y.value[b], dx = x.first[a] * y.value[b], dy = x.value[a] * y.first[b];
        const cplx xy_turn = turn_x * dx + turn_y * dy;
        const cplx dx_turn = turn_x * x.second[a] * y.value[b] + turn_y * x.first[a] * y.first[b];
        const cplx dy_turn = turn_x * x.first[a] * y.first[b] + turn_y * x.value[a] * y.second[b];
        w.phi[j] = z.c * xy;
        w.phi_heading[j] = z.c * xy_turn;
        w.normal[j] = z.c * (n[0] * kx * dx + n[1] * ky * dy) + n[2] * k * z.s * xy;
        w.normal_heading[j] =
            z.c * (n[0] * (kx * dx_turn - ky * dx) + n[1] * (ky * dy_turn + kx * dy)) + n[2] * k * z.s * xy_turn;
    }
    return w;
}

Dispersion DEPFAC(real k, real depth) {
    if (depth <= 0) return {k, 1, 0};
    const real kh = k * depth, t = std::tanh(kh), e = decay(kh), sech = 2 * e / (1 + e * e), s2 = sech * sech;
    return {k * t, t + kh * s2, 2 * depth * (1 - kh * t) * s2};
}

DepthFactors INCWV2(real z, real depth, real k) {
    const Depth f = depth_factor(z, depth, k);
    if (depth <= 0) return {f.c, f.s, z * f.c, z * f.s};
    const real up = z + depth, t = depth * std::tanh(k * depth);
    return {f.c, f.s, up * f.s - t * f.c, up * f.c - t * f.s};
}

}  // namespace core
