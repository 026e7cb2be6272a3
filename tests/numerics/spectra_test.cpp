#include "numerics/spectra.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

using namespace numerics;

namespace {

constexpr real two_pi = 2 * std::numbers::pi_v<real>;

std::vector<real> grid(int n, real from, real to) {
    std::vector<real> x(n);
    EQGRID(to, from, x);
    return x;
}

double height(const WaveSpectrum& spectrum, const std::vector<real>& omega) {
    std::vector<real> s(omega.size());
    EXPECT_TRUE(WAVESP(spectrum, omega, s).status.done());
    return SPMOMS(omega, omega, s).hs;
}

}  // namespace

TEST(Spectra, EnergyBelongsToTheSignificantHeight) {
    const std::vector<real> omega = grid(8001, 0.01f, 16);
    const struct {
        SpectrumType type;
        real t, tolerance;
    } cases[] = {
        {SpectrumType::pierson_moskowitz, 8, 2e-3f}, {SpectrumType::jonswap, 8, 2e-3f},
        {SpectrumType::mean_period, 8, 2e-3f},       {SpectrumType::jonswap_peak_period, 10, 2e-3f},
        {SpectrumType::torsethaugen, 0, 1e-4f},      {SpectrumType::torsethaugen_simple, 0, 2e-2f},
        {SpectrumType::torsethaugen_even, 0, 2e-2f},
    };
    for (const auto& c : cases)
        for (real hs : {2.0f, 4.0f, 9.0f})
            for (real tp : {7.0f, 11.0f, 16.0f}) {  // wind sea and swell
                WaveSpectrum spectrum{.type = c.type, .hs = hs, .t = c.t, .omega_p = two_pi / tp, .gamma = 3.3f};
                EXPECT_NEAR(height(spectrum, omega) / hs, 1, c.tolerance) << int(c.type) << " " << hs << " " << tp;
            }
}

TEST(Spectra, AreTheSameInMillimetres) {
    const std::vector<real> omega = grid(200, 0.2f, 3);
    std::vector<real> metres(200), millimetres(200);
    for (const auto type : {SpectrumType::pierson_moskowitz, SpectrumType::jonswap, SpectrumType::torsethaugen,
                            SpectrumType::torsethaugen_simple, SpectrumType::torsethaugen_even}) {
        WaveSpectrum sea{.type = type, .hs = 4, .t = 8, .omega_p = two_pi / 12, .gamma = 3.3f};
        ASSERT_TRUE(WAVESP(sea, omega, metres).status.done());
        sea.hs *= 1000;
        sea.g *= 1000;
        ASSERT_TRUE(WAVESP(sea, omega, millimetres).status.done());
        for (int i = 0; i < 200; ++i) EXPECT_NEAR(millimetres[i] / 1e6f, metres[i], 1e-4) << int(type) << " " << i;
    }
}

TEST(Spectra, PeakFrequencyOfJonswap) {
    const struct {
        // Peak frequency times zero-upcrossing period, as 60 Gauss points give it; exact are 4.4634, 4.8845 and 5.0598.
        real gamma, peak;
    } cases[] = {{1, 4.4633f}, {3.3f, 4.8839f}, {5, 5.0588f}};
    const std::vector<real> omega = grid(200, 0.1f, 4);
    std::vector<real> s(200), again(200);
    for (const auto& c : cases) {
        const SpectrumMeasures m = WAVESP({.type = SpectrumType::jonswap, .hs = 4, .t = 8, .gamma = c.gamma}, omega, s);
        EXPECT_NEAR(m.omega_p * 8, c.peak, 2e-4);

        // The same sea from its constant and peak frequency, and from its peak period.
        const SpectrumMeasures back =
            WAVESP({.type = SpectrumType::jonswap_alpha, .alpha = m.alpha, .omega_p = m.omega_p, .gamma = c.gamma},
                   omega, again);
        EXPECT_NEAR(back.hs, 4, 1e-4);
        EXPECT_NEAR(back.t, 8, 1e-4);
        for (int i = 0; i < 200; ++i) EXPECT_NEAR(again[i], s[i], 1e-4);
        const SpectrumMeasures peak =
            WAVESP({.type = SpectrumType::jonswap_peak_period, .hs = 4, .t = two_pi / m.omega_p, .gamma = c.gamma},
                   omega, again);
        EXPECT_NEAR(peak.t, 8, 1e-4);
        EXPECT_NEAR(peak.alpha / m.alpha, 1, 1e-4);
    }
}

TEST(Spectra, PiersonMoskowitzFromWindAndFromHeightAgree) {
    const std::vector<real> omega = grid(200, 0.1f, 3);
    std::vector<real> wind(200), sea(200);
    const SpectrumMeasures m = WAVESP({.type = SpectrumType::wind_speed, .wind = 20}, omega, wind);
    const real tz = 4.4610615f / m.omega_p;
    EXPECT_FLOAT_EQ(WAVESP({.hs = m.hs, .t = tz}, omega, sea).omega_p, m.omega_p);
    for (int i = 0; i < 200; ++i) EXPECT_NEAR(wind[i], sea[i], 2e-4f * m.hs * m.hs);
    EXPECT_EQ(WAVESP({.hs = 4, .t = 8}, std::array{0.0557f}, sea).omega_p, 4.4610615f / 8);
    EXPECT_EQ(sea[0], 0);  // below a tenth of the peak frequency
}

// The second peak shrinks to nothing where swell turns into wind sea, and heights beyond any sea reverse the limits.
TEST(Spectra, TwoPeaksStayFiniteForAnyHeightAndPeriod) {
    const std::vector<real> omega = grid(60, 0.0f, 3);
    std::vector<real> s(60);
    std::vector<real> heights = {0, 1e-30f, 1e-6f, 54.35f, 1291.5f};
    for (real hs = 0.05f; hs < 70; hs *= 1.07f) heights.push_back(hs);
    for (real hs : heights) {
        const real developed = 6.6f * std::cbrt(hs);
        std::vector<real> periods = {developed, std::nextafter(developed, 99.0f), developed * 1.00001f, 25, 1e-3f};
        for (real tp = 0.5f; tp < 40; tp *= 1.03f) periods.push_back(tp);
        for (real tp : periods)
            for (SpectrumType type :
                 {SpectrumType::torsethaugen, SpectrumType::torsethaugen_simple, SpectrumType::torsethaugen_even}) {
                const SpectrumMeasures m = WAVESP({.type = type, .hs = hs, .omega_p = two_pi / tp}, omega, s);
                bool sound = std::isfinite(m.t);
                for (real x : s) sound = sound && std::isfinite(x) && x >= 0 && (hs > 0 || x == 0);
                ASSERT_TRUE(sound) << int(type) << " " << hs << " " << tp;
            }
    }
}

TEST(Spectra, UnknownTypeLeavesTheOrdinates) {
    std::vector<real> s = {7, 7};
    EXPECT_EQ(WAVESP({.type = SpectrumType(7), .hs = 4, .t = 8}, s, s).status.code, -1);
    EXPECT_EQ(s[0], 7);
}

TEST(Spectra, MomentsOfAnEvenBand) {
    const std::vector<real> omega = grid(1001, 1, 2), one(1001, 1.0f);
    const SpectralMoments m = SPMOMS(omega, omega, one);
    EXPECT_NEAR(m.m0, 1, 1e-6);
    EXPECT_NEAR(m.m1, 1.5, 1e-6);
    EXPECT_NEAR(m.m2, 7.0 / 3, 1e-5);
    EXPECT_NEAR(m.m4, 31.0 / 5, 1e-5);
    EXPECT_NEAR(m.tz, 2 * std::numbers::pi * std::sqrt(3.0 / 7), 1e-5);
    EXPECT_NEAR(m.eps, std::sqrt(1 - 49.0 / 9 * 5 / 31), 1e-5);
    EXPECT_EQ(SPMOMS(std::span(omega).first(1), omega, one).hs, 0);
}

TEST(Spectra, ResponseIsInterpolatedOnTheGrid) {
    const std::vector<real> x = {1, 2, 4}, h = {3, 5, 1}, at = grid(9, 0.5f, 4.5f);
    std::vector<real> on_grid(9), response(9);
    INTPEQ(x, h, at, on_grid);
    EXPECT_EQ(on_grid, (std::vector<real>{0, 3, 4, 5, 4, 3, 2, 1, 0}));
    SPINTP(x, h, at, std::vector<real>(9, 2.0f), response);
    EXPECT_EQ(response, (std::vector<real>{0, 18, 32, 50, 32, 18, 8, 2, 0}));

    std::vector<real> modulus(2);
    TFMODS(std::array{3.0f, 6.0f}, std::array{4.0f, 8.0f}, modulus);
    EXPECT_EQ(modulus, (std::vector<real>{5, 10}));
    TFMODS(std::array{3.0f, 6.0f}, std::array{4.0f, 8.0f}, modulus, Modulus::squared, true);
    EXPECT_EQ(modulus, (std::vector<real>{100, 25}));
}
