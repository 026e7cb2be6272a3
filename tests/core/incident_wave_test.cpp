/*
 * Checks the incident wave, which comes as four parts that are each even or odd in x and in y. The
 * sum of the parts is held against the closed formula, while gradients and derivatives by heading
 * and wave number are held against central differences of the functions' own values. The flow
 * equations give a further check that needs no reference values. Each test runs over the same
 * depths, where a negative one stands for infinitely deep water, and builds its waves from the
 * wave number, from which K follows.
 */
#include "core/incident_wave.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>

namespace core {
namespace {

// Goes from k0 to K, which needs no iteration: K = k0 tanh(k0 h), so k0 = 1.7 at depth 1.5 gives K
// = 1.679, and in deep water K = k0.
Wave wave_of(real k0, real depth) {
    Wave w;
    w.k0 = k0, w.depth = depth, w.K = DEPFAC(k0, depth).K;
    return w;
}

cplx sum(const std::array<cplx, 4>& parts) { return parts[0] + parts[1] + parts[2] + parts[3]; }

// Lies off both mirror planes, where odd parts would vanish, and above the sea bed of the
// shallowest case.
const Vec3 point{{0.8f, -1.3f, -0.6f}};
// At depth 40 k h is 68, so the results must agree with deep water although they take the
// finite-depth path.
const real depths[] = {-1, 1.5f, 40};

TEST(IncidentWave, PartsMakeOneWaveThatTravelsTowardsItsHeading) {
    for (real h : depths) {
        const Heading heading(130);
        const IncidentWave w = INCWAV(wave_of(1.7f, h), heading, point);
        const double k = 1.7, z = point[2];
        const double factor = h > 0 ? std::cosh(k * (z + h)) / std::cosh(k * h) : std::exp(k * z);
        // The phase falls along the heading. In deep water the point has size exp(-1.02) = 0.361
        // and phase 2.567.
        const auto whole = std::polar(factor, -k * (point[0] * heading.cosine + point[1] * heading.sine));
        EXPECT_NEAR(sum(w.phi).real(), whole.real(), 1e-6) << h;
        EXPECT_NEAR(sum(w.phi).imag(), whole.imag(), 1e-6) << h;
        for (std::size_t j = 0; j < 4; ++j) {
            const Vec3 mirrored_x{{-point[0], point[1], point[2]}}, mirrored_y{{point[0], -point[1], point[2]}};
            // Part 0 is even in both coordinates, 1 odd in x, 2 odd in both and 3 odd in y.
            // Equality is exact because a mirror may change nothing but signs.
            const real sign_x = j == 1 || j == 2 ? -1 : 1, sign_y = j > 1 ? -1 : 1;
            EXPECT_EQ(INCWAV(wave_of(1.7f, h), heading, mirrored_x).phi[j], sign_x * w.phi[j]);
            EXPECT_EQ(INCWAV(wave_of(1.7f, h), heading, mirrored_y).phi[j], sign_y * w.phi[j]);
        }
    }
}

// Potential flow, free surface and sea bed, part by part.
TEST(IncidentWave, GradientObeysTheFlow) {
    const real step = 0.02f;
    for (real h : depths) {
        const Wave wave = wave_of(1.7f, h);
        const Heading heading(130);
        const auto at = [&](const Vec3& p) { return INCWAV(wave, heading, p); };
        for (std::size_t j = 0; j < 4; ++j) {
            cplx laplace = 0;
            for (int i = 0; i < 3; ++i) {
                Vec3 d;
                d[i] = step;
                const IncidentWave above = at(point + d), below = at(point - d);
                // The error of a central difference grows with the square of the step, that of
                // rounding with its inverse; 0.02 keeps both below the tolerances in single
                // precision.
                const cplx slope = (above.phi[j] - below.phi[j]) / (2 * step);
                EXPECT_LT(std::abs(slope - at(point).gradient[j][i]), 5e-4) << h << ' ' << j << ' ' << i;
                laplace += (above.gradient[j][i] - below.gradient[j][i]) / (2 * step);
            }
            EXPECT_LT(std::abs(laplace), 2e-3) << h << ' ' << j;
            const IncidentWave surface = at({{point[0], point[1], 0}});
            // The surface condition takes K, not k0; at depth 1.5 they differ, 1.679 against 1.7.
            EXPECT_LT(std::abs(surface.gradient[j][2] - wave.K * surface.phi[j]), 1e-5) << h << ' ' << j;
            if (h > 0) {
                EXPECT_LT(std::abs(at({{point[0], point[1], -h}}).gradient[j][2]), 1e-6) << h << " " << j;
            }
        }
    }
}

TEST(IncidentWave, NormalVelocityAndItsChangeWithTheHeading) {
    const Vec3 n{{0.48f, 0.6f, -0.64f}};
    // The heading is stepped in degrees but the derivatives are per radian, so the difference of
    // two degrees is divided by 0.0349.
    const real step = 1, radians = step * 3.14159265f / 180;
    for (real h : depths) {
        const Wave wave = wave_of(1.7f, h);
        const IncidentWave w = INCWAV(wave, Heading(130), point);
        const IncidentVelocity v = INCVEL(wave, Heading(130), point, n);
        const IncidentVelocity left = INCVEL(wave, Heading(130 + step), point, n);
        const IncidentVelocity right = INCVEL(wave, Heading(130 - step), point, n);
        for (std::size_t j = 0; j < 4; ++j) {
            const cplx normal = n[0] * w.gradient[j][0] + n[1] * w.gradient[j][1] + n[2] * w.gradient[j][2];
            EXPECT_LT(std::abs(v.phi[j] - w.phi[j]), 1e-7);
            EXPECT_LT(std::abs(v.normal[j] - normal), 1e-6);
            EXPECT_LT(std::abs(v.phi_heading[j] - (left.phi[j] - right.phi[j]) / (2 * radians)), 1e-3);
            EXPECT_LT(std::abs(v.normal_heading[j] - (left.normal[j] - right.normal[j]) / (2 * radians)), 2e-3);
        }
    }
}

TEST(IncidentWave, ChangesWithTheWaveNumberAsItSays) {
    const real k = 0.9f, d = 0.01f;
    const auto at = [](real number, real depth) { return INCDER(wave_of(number, depth), Heading(130), point); };
    for (real h : depths) {
        const Dispersion f = DEPFAC(k, h), above = DEPFAC(k + d, h), below = DEPFAC(k - d, h);
        EXPECT_NEAR(f.first, (above.K - below.K) / (2 * d), 1e-4) << h;
        EXPECT_NEAR(f.second, (above.first - below.first) / (2 * d), 1e-3) << h;
        const DepthFactors g = INCWV2(-0.6f, h, k), more = INCWV2(-0.6f, h, k + d), less = INCWV2(-0.6f, h, k - d);
        EXPECT_NEAR(g.dc, (more.c - less.c) / (2 * d), 1e-4) << h;
        EXPECT_NEAR(g.ds, (more.s - less.s) / (2 * d), 1e-4) << h;
        const IncidentDerivatives w = at(k, h), shorter = at(k + d, h), longer = at(k - d, h);
        // phi_K is a derivative by K while the steps are in k, so the divisor is the change of K:
        // 0.02 in deep water, about 0.0239 at depth 1.5.
        const real step = above.K - below.K;
        for (std::size_t j = 0; j < 4; ++j) {
            EXPECT_LT(std::abs(w.phi_K[j] - (shorter.phi[j] - longer.phi[j]) / step), 1e-4) << h;
            EXPECT_LT(std::abs(w.phi_heading_K[j] - (shorter.phi_heading[j] - longer.phi_heading[j]) / step), 1e-4)
                << h;
        }
    }
}

}  // namespace
}  // namespace core
