// Waves outside the hull as Fourier series in the polar angle about the vertical axis. A source of unit strength at
// (r, theta, z) gives at a larger radius R, by the addition theorem,
//
//     -4 pi i c0 Z(z) [ J_0(k r) H_0(k R) / 2 + sum over n > 0 of J_n(k r) H_n(k R) cos n(angle - theta) ]
//
// H the Hankel functions of the second kind, c0 = k dk/dK, where dk/dK is k / (K + h (k^2 - K^2)), 1 in deep water.
// Coefficients fall as the Hankel functions grow, both beyond the range of single precision.
#pragma once

#include <complex>
#include <span>
#include <vector>

#include "core/incident_wave.h"

namespace vizuv {

/// The sum of cosine[n] cos n theta + sine[n] sin n theta, n from 0 on.
template <class T>
struct FourierSeries {
    std::vector<T> cosine, sine;

    explicit FourierSeries(std::size_t terms = 0) : cosine(terms), sine(terms) {}
    std::size_t terms() const { return cosine.size(); }
};
using ComplexSeries = FourierSeries<cplxd>;

/// What a unit source at `p` has in each order: J_n(k r) Z(z) times cos n theta and sin n theta.
FourierSeries<double> FBEXP(const core::Wave& wave, const Vec3& p, std::size_t terms);

/// The Green function of a source at `p`: its series goes with H_n(k R).
ComplexSeries BESSUM(const core::Wave& wave, const Vec3& p, std::size_t terms);

/// The sum of the products of equal terms; with `part` only of those that have the parity of one of its components.
cplxd product(const ComplexSeries& a, const ComplexSeries& b, const core::SymmetryPart* part = nullptr);

/// The panels of a hull and how its mirror images split what stands on them.
struct HullParts {
    const std::vector<core::Panel>& panels;
    const core::SymmetryPlan& plan;
};

/// A first-order wave: the scattered series goes with H_n(k R), the incident one with J_n(k R).
struct FarWave {
    ComplexSeries scattered, incident;
};

/// The waves of all headings, from their source strengths: a column for each heading of each part, heading + part *
/// headings.
std::vector<FarWave> FFCOEF(const HullParts& hull, const core::Wave& wave, std::span<const core::Heading> headings,
                            MatrixView<const cplx> strengths, std::size_t terms);

/// The potentials of the radiation solutions, from a column of source strengths for each.
std::vector<ComplexSeries> FBCOEF(const HullParts& hull, const core::Wave& wave, MatrixView<const cplx> strengths,
                                  std::size_t terms);

}  // namespace vizuv
