/*
 * Turns complex amplitudes into modulus and phase, or into real values at given phase angles.
 */
#include "numerics/complex_amplitudes.h"

#include <cmath>

namespace numerics {

Amplitude CAMPPH(cplx value) {
    const real re = value.real(), im = value.imag();
    Amplitude a;
    // Squared in double precision: the square of 1E-30 would vanish in single.
    a.modulus = real(std::sqrt(double(re) * re + double(im) * im));
    // The limit is absolute, so 1E-12 + 0i gets 90 degrees, not 0.
    if (std::abs(re) < 5.0e-12f)
        a.phase = im < 0 ? -90.0f : 90.0f;
    else
        a.phase = std::atan2(im, re) * 57.29578f;
    a.degrees = int(std::lround(a.phase));
    return a;
}

real PHSANG(real im, real re) {
    if (std::abs(im) <= 1.0e-7f && std::abs(re) <= 1.0e-7f) return 0;
    return std::atan2(im, re);
}

void CXREAL(cplx a, std::span<const real> phases, std::span<real> values) {
    for (std::size_t i = 0; i < phases.size(); ++i)
        values[i] = a.real() * std::cos(phases[i]) - a.imag() * std::sin(phases[i]);
}

}  // namespace numerics
