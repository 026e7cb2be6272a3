// Linear waves on water of constant depth: dispersion relation w^2 = g k tanh(k h) and particle motion.
//
// A wave of unit amplitude that travels towards `beta` (radians from x towards y) has the elevation exp(-i theta) with
// theta = k (x cos beta + y sin beta), times exp(+i w t). z is 0 at the still water surface and negative below. A depth
// not above 0 means deep water throughout.
#pragma once

#include "base/fixed.h"

namespace numerics {

struct WaveNumber {
    real k = 0;
    int steps = 0;  // Newton steps: 0 for deep water, 1000 when there is no wave
};

/// Wave number of the angular frequency `omega` in the depth `h`, to the relative tolerance `tolerance` (1E-5 at best).
WaveNumber WAVNUM(real omega, real g, real h, real tolerance);

enum class WaveMeasure { length = 0, period = 1, frequency = 2, number = 3 };

struct WaveMeasures {
    real length = 0, period = 0, omega = 0, k = 0;
    int steps = 0;  // of WAVNUM
};

/// All measures of a wave from one of them; all 0 when `x` is not above `tolerance` or no wave has it. With a length or
/// wave number given, depths up to `tolerance` count as deep water.
WaveMeasures WAVCNV(real x, WaveMeasure given, real h, real g, real tolerance);

/// What WAVKIN needs of a wave, worked out once for all points.
struct PlaneWave {
    PlaneWave(real h, real g, real beta, real k);

    double k, depth;  // a depth of 0 is deep water
    double omega, cos_beta, sin_beta;
    double pressure;  // g tanh(k h)
    double scale;     // 1 / (1 - exp(-2 k h))
};

struct WaveKinematics {
    Vec3c velocity, acceleration;
    cplx pressure;  // dynamic, divided by the density
};

/// Motion of the water at `p` in a wave of unit amplitude.
WaveKinematics WAVKIN(const PlaneWave& wave, const Vec3& p);

/// Its elevation above or below `p`.
cplx SURELV(const PlaneWave& wave, const Vec3& p);

}  // namespace numerics
