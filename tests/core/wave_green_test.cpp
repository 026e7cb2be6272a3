#include "core/wave_green.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

#include "core/wave_integral.h"

namespace core {
namespace {

constexpr double pi = 3.14159265358979;

struct Pairs {
    std::vector<real> X, Y1, Y2;
    std::vector<std::uint8_t> code;

    void add(double x, double y1, double y2, std::uint8_t c) {
        X.push_back(real(x)), Y1.push_back(real(y1)), Y2.push_back(real(y2)), code.push_back(c);
    }
    std::size_t size() const { return X.size(); }
    GreenPairs list() const { return {X, Y1, Y2, code}; }
};

TEST(WaveGreen, DeepWaterHasTheKnownValues) {
    const double known[][4] = {{0.02, 0.01, 6.977618, -56.58838},
                               {1, 1, -1.840022, -0.591170},
                               {5, 0.5, 0.783704, 0.639253},
                               {2, 5, -0.483049, 0.055060},
                               {10, 10, -0.148763, 0.008363}};
    for (const auto& [X, Y, value, slope] : known) {
        const GreenPoint g = GRNVEC(GreenDepth{}, real(X), real(Y / 4), real(Y * 3 / 4), green::wave_part);
        EXPECT_NEAR(g.G.real(), value, 1e-5 * std::max(1.0, std::abs(value))) << X << ' ' << Y;
        EXPECT_NEAR(g.dX.real(), slope, 1e-5 * std::max(1.0, std::abs(slope))) << X << ' ' << Y;
        EXPECT_NEAR(g.G.imag(), -2 * pi * std::exp(-Y) * j0(X), 1e-5) << X << ' ' << Y;
        EXPECT_NEAR(g.dX.imag(), 2 * pi * std::exp(-Y) * j1(X), 1e-5) << X << ' ' << Y;
    }
}

// Random pairs over the whole range, thickest at the borders between the formulas, against the integral.
TEST(WaveGreen, DeepWaterAgreesWithTheIntegralEverywhere) {
    std::mt19937 random(7);
    std::uniform_real_distribution<double> u;
    Pairs pairs;
    for (int i = 0; i < 40003; ++i) {
        const double border = 1 + 1e-5 * (u(random) - 0.5);
        const double X = i % 8 == 0 ? 4 * border : std::pow(10, -3 + 5.3 * u(random));
        const double Y = i % 8 == 1   ? 16 * border
                         : i % 8 == 2 ? 4 * border * (i % 3) / 2.0
                         : i % 8 == 3 ? 0
                                      : std::pow(10, -3 + 5 * u(random));
        const double share = u(random);
        // Pairs closer than this are never complete: panels integrate 1/r, which would drown the rest in rounding.
        const std::uint8_t code = std::uint8_t(i % 4);
        pairs.add(X, Y * share, Y * (1 - share), X < 0.1 ? std::max(code, green::no_direct) : code);
    }
    GreenValues values(std::int64_t(pairs.size()));
    GRNVEC(GreenDepth{}, pairs.list(), values);
    double worst[4] = {};
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        const double X = pairs.X[i], Y1 = pairs.Y1[i], Y2 = pairs.Y2[i], Y = Y1 + Y2, rho = std::hypot(X, Y);
        const WaveValue F = wave_integral(X, Y);
        double expected[4] = {F.value, F.dX, -F.value - 2 / rho, -F.value - 2 / rho};
        const auto add_source = [&](double d, double sign) {
            const double r = std::hypot(X, d), r3 = r * r * r;
            expected[0] += 1 / r, expected[1] -= X / r3, expected[2] -= d / r3, expected[3] -= sign * d / r3;
        };
        if (pairs.code[i] == green::no_logarithm) {
            expected[0] += 2 * std::log(Y + rho);
            expected[1] += 2 * X / (rho * (Y + rho));
            expected[2] += 2 / rho, expected[3] += 2 / rho;
        }
        if (pairs.code[i] <= green::no_direct) add_source(Y, 1);
        if (pairs.code[i] == green::complete) add_source(Y1 - Y2, -1);
        const std::int64_t k = std::int64_t(i);
        const real got[4] = {values.G.re[k], values.dX.re[k], values.dY1.re[k], values.dY2.re[k]};
        for (int v = 0; v < 4; ++v) {
            const double error = std::abs(got[v] - expected[v]) / std::max(1.0, std::abs(expected[v]));
            if (!(error <= worst[v])) worst[v] = error;
        }
    }
    for (int v = 0; v < 4; ++v) EXPECT_LE(worst[v], 1e-5) << "value " << v;
}

TEST(LimitGreen, HasTheKnownValuesAndNoStepBetweenItsForms) {
    EXPECT_NEAR(RNKSLT(0.5, 0.2f, 0.3f, 1, green::complete, FreeSurface::wall).G, 1.754438, 2e-6);
    EXPECT_NEAR(RNKSLT(0.5, 0.2f, 0.3f, 1, green::complete, FreeSurface::open).G, 0.593707, 2e-6);
    EXPECT_NEAR(RNKSLT(2, 0.2f, 0.3f, 1, green::complete, FreeSurface::wall).G, -1.384551, 2e-6);
    EXPECT_NEAR(RNKSLT(2, 0.2f, 0.3f, 1, green::complete, FreeSurface::open).G, 0.016663, 2e-6);
    const real H = 3;
    for (FreeSurface surface : {FreeSurface::wall, FreeSurface::open})
        for (int code = 0; code < 8; ++code)
            for (real Y1 : {0.f, 1.2f, 1.7f, 3.f})
                for (real Y2 : {0.f, 0.4f, 2.6f}) {
                    const auto at = [&](real R) { return RNKSLT(R, Y1, Y2, H, std::uint8_t(code), surface); };
                    const LimitGreen near = at(H), far = at(H * 1.00001f);
                    EXPECT_NEAR(near.G, far.G, 1e-5);
                    EXPECT_NEAR(near.dR, far.dR, 1e-5);
                    EXPECT_NEAR(near.dY1, far.dY1, 1e-5);
                    EXPECT_NEAR(near.dY2, far.dY2, 1e-5);
                }
}

TEST(LimitGreen, SlopesAreThoseOfTheValue) {
    const real d = 0.02f;
    for (FreeSurface surface : {FreeSurface::wall, FreeSurface::open})
        for (real H : {-1.f, 2.f})
            for (real R : {1.1f, 1.8f, 4.f})
                for (real Y1 : {0.3f, 1.6f}) {
                    const auto at = [&](real r, real y1, real y2) {
                        return RNKSLT(r, y1, y2, H, green::complete, surface);
                    };
                    const LimitGreen g = at(R, Y1, 0.9f);
                    EXPECT_NEAR(g.dR, (at(R + d, Y1, 0.9f).G - at(R - d, Y1, 0.9f).G) / (2 * d), 1e-3);
                    EXPECT_NEAR(g.dY1, (at(R, Y1 + d, 0.9f).G - at(R, Y1 - d, 0.9f).G) / (2 * d), 1e-3);
                    EXPECT_NEAR(g.dY2, (at(R, Y1, 0.9f + d).G - at(R, Y1, 0.9f - d).G) / (2 * d), 1e-3);
                }
}

}  // namespace
}  // namespace core
