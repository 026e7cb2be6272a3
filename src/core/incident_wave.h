// The linear incident wave: potential and velocity at a point, and its factors over the depth.
//
// The spatial factor is Z(z) exp(-i k (x cos b + y sin b)), Z = cosh k(z + h) / cosh kh; with exp(+i w t) the wave
// travels towards b. The potential of a wave of amplitude A is i g A / w times it. It comes split into four parts by
// parity, whose sum is the whole:
//     0 even in x and y, 1 odd in x, 2 odd in both, 3 odd in y.
// k is the wave number at this depth (Wave::k0), not w^2 / g.
#pragma once

#include <array>
#include <cmath>

#include "base/fixed.h"
#include "core/types.h"

namespace core {

/// The four parts as real numbers; the odd ones in x alone and in y alone stand before i.
struct WaveParts {
    real even = 0, odd_x = 0, odd_xy = 0, odd_y = 0;

    std::array<cplx, 4> values() const { return {{{even, 0}, {0, odd_x}, {odd_xy, 0}, {0, odd_y}}}; }
    friend WaveParts operator+(const WaveParts& a, const WaveParts& b) {
        return {a.even + b.even, a.odd_x + b.odd_x, a.odd_xy + b.odd_xy, a.odd_y + b.odd_y};
    }
};

/// The parts of Z exp(-i (x + y)), from sine and cosine of both phases.
inline WaveParts wave_parts(real Z, real sin_x, real cos_x, real sin_y, real cos_y) {
    return {Z * cos_x * cos_y, -Z * sin_x * cos_y, -Z * sin_x * sin_y, -Z * cos_x * sin_y};
}
inline WaveParts wave_parts(real Z, real x, real y) {
    return wave_parts(Z, std::sin(x), std::cos(x), std::sin(y), std::cos(y));
}

/// How the parts change when x, y and ln Z do. Differentiating a phase turns each part into its neighbour.
inline WaveParts change(const WaveParts& w, real x, real y, real lnZ) {
    return {lnZ * w.even + x * w.odd_x + y * w.odd_y, lnZ * w.odd_x - x * w.even - y * w.odd_xy,
            lnZ * w.odd_xy + x * w.odd_y + y * w.odd_x, lnZ * w.odd_y - x * w.odd_xy - y * w.even};
}

struct IncidentWave {
    std::array<cplx, 4> phi;
    std::array<Vec3c, 4> gradient;
};

/// The spatial factor at `p` and its gradient, by part.
IncidentWave INCWAV(const Wave& wave, const Heading& heading, const Vec3& p);

struct IncidentVelocity {
    std::array<cplx, 4> phi, normal;                  ///< spatial factor, and its derivative along the normal
    std::array<cplx, 4> phi_heading, normal_heading;  ///< both differentiated with respect to the heading (radians)
};

/// The spatial factor and its normal derivative at `p` on a surface with unit normal `n`, and how they change with the
/// heading.
IncidentVelocity INCVEL(const Wave& wave, const Heading& heading, const Vec3& p, const Vec3& n);

/// The incident wave with its derivatives, each by part. K is the wave number of deep water, at a fixed depth.
struct IncidentDerivatives {
    std::array<cplx, 4> phi, phi_heading, phi_K, phi_heading_K;
    std::array<Vec3c, 4> gradient, gradient_heading;
};
IncidentDerivatives INCDER(const Wave& wave, const Heading& heading, const Vec3& p);

/// What INCVEL needs of a point on a surface, whatever the heading: lengths and normal times k, and the factor over the
/// depth. Loops over many points keep these.
struct SurfaceWave {
    real x = 0, y = 0, Z = 0;
    real nx = 0, ny = 0, nz = 0;  ///< nz with the relative slope of Z

    SurfaceWave() = default;
    SurfaceWave(const Wave& wave, const Vec3& p, const Vec3& n);

    /// Derivative along the normal of `w`, the wave towards a direction.
    WaveParts normal(const WaveParts& w, real cosine, real sine) const { return change(w, nx * cosine, ny * sine, nz); }
    /// Both differentiated with respect to the direction.
    WaveParts turned(const WaveParts& w, real cosine, real sine) const { return change(w, -x * sine, y * cosine, 0); }
    WaveParts normal_turned(const WaveParts& w, real cosine, real sine) const {
        return normal(turned(w, cosine, sine), cosine, sine) + change(w, -nx * sine, ny * cosine, 0);
    }
};

/// K = k tanh kh, the deep-water wave number that belongs to k, with its derivatives with respect to k.
struct Dispersion {
    real K, first, second;
};
Dispersion DEPFAC(real k, real depth);

/// kh of a free wave, from V = K h: u tanh u = V.
real EXPFN2(real V);

/// cosh k(z + h) / cosh kh, sinh k(z + h) / cosh kh, and their derivatives with respect to k.
struct DepthFactors {
    real c, s, dc, ds;
};
DepthFactors INCWV2(real z, real depth, real k);

}  // namespace core
