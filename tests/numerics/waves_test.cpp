#include "numerics/waves.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace numerics;

TEST(Waves, WaveNumberSolvesTheDispersionRelation) {
    const struct { real omega, h; } cases[] = {{1, 10}, {0.5f, 50}, {0.3f, 20}, {1.2f, 5}};
    for (const auto& c : cases) {
        const WaveNumber w = WAVNUM(c.omega, 9.81f, c.h, 0);
        EXPECT_NEAR(9.81 * w.k * std::tanh(w.k * c.h) / (c.omega * c.omega), 1, 2e-5) << c.omega;
        EXPECT_GT(w.steps, 0);
        EXPECT_LT(w.steps, 10);
    }
    for (real h : {0.0f, -5.0f, 1000.0f}) {  // deep water
        EXPECT_FLOAT_EQ(WAVNUM(1, 9.81f, h, 0).k, 1 / 9.81f);
        EXPECT_EQ(WAVNUM(1, 9.81f, h, 0).steps, 0);
    }
    EXPECT_EQ(WAVNUM(0, 9.81f, 10, 0).steps, 1000);
    EXPECT_EQ(WAVNUM(1, 0, 10, 0).k, 0);
}

TEST(Waves, EveryMeasureLeadsToTheSameWave) {
    const WaveMeasures w = WAVCNV(9, WaveMeasure::period, 15, 9.81f, 1e-5f);
    EXPECT_NEAR(w.omega * w.omega, 9.81 * w.k * std::tanh(w.k * 15), 1e-5);
    const struct {
        real x;
        WaveMeasure given;
    } cases[] = {{w.length, WaveMeasure::length}, {w.omega, WaveMeasure::frequency}, {w.k, WaveMeasure::number}};
    for (const auto& c : cases) {
        const WaveMeasures v = WAVCNV(c.x, c.given, 15, 9.81f, 1e-5f);
        EXPECT_NEAR(v.length / w.length, 1, 2e-5);
        EXPECT_NEAR(v.period / w.period, 1, 2e-5);
        EXPECT_NEAR(v.omega / w.omega, 1, 2e-5);
        EXPECT_NEAR(v.k / w.k, 1, 2e-5);
    }
    EXPECT_EQ(WAVCNV(1e-5f, WaveMeasure::period, 15, 9.81f, 1e-5f).k, 0);

    // A generous bound for the smallest period doesn't blur the wave number.
    const WaveMeasures swell = WAVCNV(60, WaveMeasure::period, 1400, 9.81f, 0.06f);
    EXPECT_NEAR(9.81 * swell.k * std::tanh(swell.k * 1400) / (swell.omega * swell.omega), 1, 2e-5);
}

TEST(Waves, WaterIsNeitherCompressedNorSpun) {
    for (real h : {12.0f, 0.0f}) {
        const real k = 0.12f, step = 0.01f / k;
        const PlaneWave wave(h, 9.81f, 0.7f, k);
        const Vec3 p{{3, -4, -2}};
        const real speed = std::sqrt(std::norm(WAVKIN(wave, p).velocity[0]) + std::norm(WAVKIN(wave, p).velocity[1]) +
                                     std::norm(WAVKIN(wave, p).velocity[2]));
        Fixed<cplx, 3, 3> slope;  // (i, j): velocity i along axis j
        for (int j = 0; j < 3; ++j) {
            Vec3 before = p, after = p;
            before[j] -= step;
            after[j] += step;
            for (int i = 0; i < 3; ++i)
                slope(i, j) = (WAVKIN(wave, after).velocity[i] - WAVKIN(wave, before).velocity[i]) / (2 * step);
        }
        const real bound = 5e-4f * k * speed;
        EXPECT_LT(std::abs(slope(0, 0) + slope(1, 1) + slope(2, 2)), bound);
        EXPECT_LT(std::abs(slope(2, 1) - slope(1, 2)), bound);
        EXPECT_LT(std::abs(slope(0, 2) - slope(2, 0)), bound);
        EXPECT_LT(std::abs(slope(1, 0) - slope(0, 1)), bound);
    }
}

TEST(Waves, MotionAtBottomAndSurface) {
    const real g = 9.81f, k = 0.12f, h = 12;
    const WaveKinematics bottom = WAVKIN(PlaneWave(h, g, 0.7f, k), {{3, -4, -h}});
    EXPECT_LT(std::abs(bottom.velocity[2]), 1e-6f * std::abs(bottom.velocity[0]));

    // At the surface the pressure carries the elevation, and the vertical speed is that of the elevation.
    const WaveKinematics top = WAVKIN(PlaneWave(h, g, 0.7f, k), {{3, -4, 0}});
    const real omega = std::sqrt(g * k * std::tanh(k * h));
    const cplx elevation = std::polar(1.0f, -k * (3 * std::cos(0.7f) - 4 * std::sin(0.7f)));
    EXPECT_LT(std::abs(top.pressure - g * elevation), 1e-5f * g);
    EXPECT_LT(std::abs(top.velocity[2] - cplx(0, omega) * elevation), 1e-5f);
    EXPECT_LT(std::abs(top.acceleration[2] + omega * omega * elevation), 1e-5f);

    for (real z : {0.0f, -3.0f, -900.0f}) {  // the second wave is so short that exp(k h) overflows
        for (real wave_number : {0.5f, 8.0f}) {
            const WaveKinematics deep = WAVKIN(PlaneWave(0, g, 0.7f, wave_number), {{3, -4, z}});
            const WaveKinematics finite = WAVKIN(PlaneWave(1000, g, 0.7f, wave_number), {{3, -4, z}});
            for (int i = 0; i < 3; ++i)
                EXPECT_LE(std::abs(deep.velocity[i] - finite.velocity[i]), 1e-5f * std::abs(deep.velocity[i]));
            EXPECT_LE(std::abs(deep.pressure - finite.pressure), 1e-5f * std::abs(deep.pressure));
        }
    }
}
