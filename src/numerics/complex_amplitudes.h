// Complex amplitudes as modulus and phase, and their values at given phases. The time factor is exp(+i w t): an
// amplitude A stands for Re(A exp(i w t)), so a positive phase leads the wave.
#pragma once

#include <span>

#include "base/fixed.h"

namespace numerics {

struct Amplitude {
    real modulus = 0;
    real phase = 0;   // degrees, -180 to 180
    int degrees = 0;  // the phase to the nearest whole degree
};

/// Modulus and phase of a complex value, as the result tables print them. The phase of a value without real part
/// is -90 when the imaginary part is negative and +90 otherwise, so also for zero.
Amplitude CAMPPH(cplx value);

/// Phase in radians of the value with imaginary part `im` and real part `re`; 0 when both are at most 1E-7.
real PHSANG(real im, real re);

/// Real values of the amplitude at the phase angles `phases` in radians: Re(a exp(i x)).
void CXREAL(cplx a, std::span<const real> phases, std::span<real> values);

}  // namespace numerics
