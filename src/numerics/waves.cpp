#include "numerics/waves.h"

#include <algorithm>
#include <cmath>
#include <complex>

namespace numerics {
namespace {

constexpr real two_pi = 6.2831855f;

}  // namespace

// Newton's method on k0/k - tanh(k h) from the deep-water value k0 = w^2/g. The function is convex, so the steps climb
// towards the root and the sign of a step needs no test.
WaveNumber WAVNUM(real omega, real g, real h, real tolerance) {
    if (omega == 0 || !(g > 0)) return {0, 1000};
    const double k0 = double(omega) * omega / g;
    if (!(h > 0) || k0 * h >= 20) return {real(k0), 0};

    double k = k0;
    for (int step = 1;; ++step) {
        const double t = std::tanh(k * h), m = k0 / k;
        const double dk = (m - t) / ((1 - t * t) * h + m * m / k0);
        k += dk;
        if (!(dk / k > std::max(tolerance, 1.0e-5f)) || step == 200) return {real(k), step};
    }
}

WaveMeasures WAVCNV(real x, WaveMeasure given, real h, real g, real tolerance) {
    if (!(x > tolerance)) return {};
    WaveMeasures w;
    switch (given) {
        case WaveMeasure::length:
        case WaveMeasure::number:
            w.length = given == WaveMeasure::length ? x : two_pi / x;
            w.k = given == WaveMeasure::number ? x : two_pi / x;
            w.omega = std::sqrt(g * w.k * (h > tolerance ? std::tanh(w.k * h) : 1.0f));
            w.period = two_pi / w.omega;
            break;
        case WaveMeasure::period:
        case WaveMeasure::frequency: {
            w.period = given == WaveMeasure::period ? x : two_pi / x;
            w.omega = given == WaveMeasure::frequency ? x : two_pi / x;
            // Not to `tolerance`: callers set it by the size of `x`, which is no measure for the error of k.
            const WaveNumber number = WAVNUM(w.omega, g, h, 0);
            if (number.steps >= 1000) return {.steps = number.steps};
            w.k = number.k;
            w.steps = number.steps;
            w.length = two_pi / w.k;
            break;
        }
    }
    return w;
}

PlaneWave::PlaneWave(real h, real g, real beta, real wave_number)
    : k(wave_number),
      depth(h > 0 ? h : 0),
      cos_beta(std::cos(double(beta))),
      sin_beta(std::sin(double(beta))),
      pressure(depth > 0 ? g * std::tanh(k * depth) : g),
      scale(depth > 0 ? 1 / -std::expm1(-2 * k * depth) : 1) {
    omega = std::sqrt(k * pressure);
}

WaveKinematics WAVKIN(const PlaneWave& wave, const Vec3& p) {
    // cosh(k(z + h)) / sinh(k h) and sinh(k(z + h)) / sinh(k h), from exponentials that only decay with the depth
    const double up = std::exp(wave.k * p[2]);
    const double down = wave.depth > 0 ? std::exp(-wave.k * (p[2] + 2 * wave.depth)) : 0;
    const double ch = (up + down) * wave.scale, sh = (up - down) * wave.scale;

    const double theta = wave.k * (p[0] * wave.cos_beta + p[1] * wave.sin_beta);
    const double re = std::cos(theta), im = -std::sin(theta);  // exp(-i theta)
    // Written out: complex products would look for infinities each time.
    const double x = wave.omega * ch * wave.cos_beta, y = wave.omega * ch * wave.sin_beta, z = wave.omega * sh;
    const double velocity[][2] = {{x * re, x * im}, {y * re, y * im}, {-z * im, z * re}};
    WaveKinematics w;
    for (int i = 0; i < 3; ++i) {
        w.velocity[i] = {real(velocity[i][0]), real(velocity[i][1])};
        w.acceleration[i] = {real(-wave.omega * velocity[i][1]), real(wave.omega * velocity[i][0])};
    }
    const double pressure = wave.pressure * ch;
    w.pressure = {real(pressure * re), real(pressure * im)};
    return w;
}

cplx SURELV(const PlaneWave& wave, const Vec3& p) {
    return std::polar(1.0f, real(-wave.k * (p[0] * wave.cos_beta + p[1] * wave.sin_beta)));
}

}  // namespace numerics
