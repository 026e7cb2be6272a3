// The linear incident wave: potential and velocity at a point, and its factors over the depth.
//
// The spatial factor is Z(z) exp(-i k (x cos b + y sin b)), Z = cosh k(z + h) / cosh kh; with exp(+i w t) the wave
// travels towards b. It comes split into four parts by parity, whose sum is the whole:
//     0 even in x and y, 1 odd in x, 2 odd in both, 3 odd in y.
// k is the wave number at this depth (Wave::k0), not w^2 / g.
#pragma once

#include <array>

#include "base/fixed.h"
#include "core/types.h"

namespace core {

struct IncidentWave {
    std::array<cplx, 4> phi;
    std::array<Vec3c, 4> gradient;
};

/// Incident potential of unit amplitude factor at `p` and its gradient, by part.
IncidentWave INCWAV(const Wave& wave, const Heading& heading, const Vec3& p);

struct IncidentVelocity {
    std::array<cplx, 4> phi, normal;                  ///< potential, and its derivative along the normal
    std::array<cplx, 4> phi_heading, normal_heading;  ///< both differentiated with respect to the heading (radians)
};

/// Incident potential and normal velocity at `p` on a surface with unit normal `n`, and how they change with the
/// heading.
IncidentVelocity INCVEL(const Wave& wave, const Heading& heading, const Vec3& p, const Vec3& n);

/// nu = k tanh kh, the deep-water wave number that belongs to k, with its derivatives with respect to k.
struct Dispersion {
    real nu, first, second;
};
Dispersion DEPFAC(real k, real depth);

/// cosh k(z + h) / cosh kh, sinh k(z + h) / cosh kh, and their derivatives with respect to k.
struct DepthFactors {
    real c, s, dc, ds;
};
DepthFactors INCWV2(real z, real depth, real k);

}  // namespace core
