#include "core/wave_green.h"
#include "core/green_pairs.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <random>
#include <string>
#include <vector>

#include "core/wave_green_lists.h"
#include "core/wave_integral.h"

namespace core {
namespace {

constexpr double pi = 3.14159265358979;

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

TEST(WaveGreen, WithoutItsLogarithmTheSurfaceIsSmoothAtTheSource) {
    const GreenPoint g = GRNVEC(GreenDepth{}, 0, 0, 0, green::no_logarithm);
    EXPECT_NEAR(g.G.real(), 0.2318625, 1e-6);
    EXPECT_EQ(g.dX.real(), 0);
    EXPECT_NEAR(g.dY1.real(), -0.2318625, 1e-6);
}

// The kernel is compiled for several machines; this one may run more than it would choose.
TEST(WaveGreen, EveryMachineGetsTheSameValues) {
    constexpr int n = 4096;
    std::mt19937 random(5);
    std::uniform_real_distribution<real> u;
    Pairs pairs;
    for (int i = 0; i < n; ++i) pairs.add(0.1f + 9 * u(random), 3 * u(random), 3 * u(random), std::uint8_t(i % 8));
    GreenDepth finite;
    ASSERT_TRUE(HGRN98(3, finite).done());
    for (const GreenDepth& depth : {GreenDepth{}, finite}) {
        const auto run = [&](void (*kernel)(const GreenLists&, const GreenDepth&)) {
            std::vector<real> values(16 * n);
            GreenLists list{n, pairs.X.data(), pairs.Y1.data(), pairs.Y2.data(), pairs.code.data(), {}, {}};
            for (int k = 0; k < 8; ++k) list.real[k] = &values[k * n], list.imaginary[k] = &values[(8 + k) * n];
            kernel(list, depth);
            return values;
        };
        const std::vector<real> plain = run(green_plain);
        const auto compare = [&](const std::vector<real>& other) {
            for (std::size_t i = 0; i < plain.size(); ++i)
                ASSERT_NEAR(plain[i], other[i], 1e-5f * std::max(1.f, std::abs(plain[i]))) << i / n << ' ' << i % n;
        };
        if (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma")) compare(run(green_avx2));
        if (__builtin_cpu_supports("avx512dq")) compare(run(green_avx512));
    }
}

TEST(WaveGreen, OnlyTheTravellingWaveGoesFar) {
    for (double V : {0.001, 0.01, 0.1, 0.3, 2.0, 6.0}) {
        GreenDepth depth;
        ASSERT_TRUE(HGRN98(real(V), depth).done());
        V = real(V);
        double k = std::max(1.0, 1 / std::sqrt(V));
        for (int i = 0; i < 60; ++i) {
            const double t = std::tanh(k * V);
            k -= (k * t - 1) / (t + k * V * (1 - t * t));
        }
        const double strength = 2 * pi * (k * k - 1) / ((k * k - 1) * V + 1);
        const double Y1 = real(0.2 * V), Y2 = real(0.7 * V);
        const double factor = strength * std::cosh(k * (V - Y1)) * std::cosh(k * (V - Y2));
        // In shallow water the distance is thousands of waves.
        for (real X = 60; X < 200; X += 0.37f) {
            const GreenPoint g = GRNVEC(depth, X, real(Y1), real(Y2), green::complete);
            const double bound = 1e-5 * std::max({1.0, k * factor * ::hypot(::j1(k * X), ::y1(k * X)), 1 / V});
            EXPECT_NEAR(g.G.real(), -factor * ::y0(k * X), bound) << V << ' ' << X;
            EXPECT_NEAR(g.G.imag(), -factor * ::j0(k * X), bound) << V << ' ' << X;
            EXPECT_NEAR(g.dX.real(), k * factor * ::y1(k * X), bound) << V << ' ' << X;
            EXPECT_NEAR(g.dX.imag(), k * factor * ::j1(k * X), bound) << V << ' ' << X;
        }
    }
}

TEST(WaveGreen, SecondDerivativesAreThoseOfTheFirst) {
    const real d = 0.01f;
    for (real V : {-1.f, 1.2f, 3.f}) {
        GreenDepth depth;
        ASSERT_EQ(HGRN98(V, depth).done(), V > 0);
        for (real X : {0.9f, 3.f, 7.f})
            for (int code = 0; code < 8; ++code) {
                const real Y1 = 0.25f, Y2 = 0.8f;
                const auto at = [&](real y1, real y2) { return GRNVEC(depth, X, y1, y2, std::uint8_t(code)); };
                const GreenPoint g = at(Y1, Y2), up = at(Y1 + d, Y2), down = at(Y1 - d, Y2);
                const GreenPoint right = at(Y1, Y2 + d), left = at(Y1, Y2 - d);
                const auto near = [&](cplx value, cplx above, cplx below) {
                    return std::abs(value - (above - below) / (2 * d)) < 2e-3f * std::max(1.f, std::abs(value));
                };
                EXPECT_PRED3(near, g.dXdY1, up.dX, down.dX) << V << ' ' << X << ' ' << code;
                EXPECT_PRED3(near, g.dXdY2, right.dX, left.dX) << V << ' ' << X << ' ' << code;
                EXPECT_PRED3(near, g.dY1dY1, up.dY1, down.dY1) << V << ' ' << X << ' ' << code;
                EXPECT_PRED3(near, g.dY1dY2, right.dY1, left.dY1) << V << ' ' << X << ' ' << code;
            }
    }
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

TEST(WaveGreen, FiniteDepthHasTheKnownValues) {
    const struct {
        real V, X, Y1, Y2;
        double ratio;
        cplx G, dX, dY1, dY2;
    } known[] = {{0.5,
                  0.2f,
                  0.1f,
                  0.3f,
                  1.543405,
                  {4.20212f, -6.28796f},
                  {-14.06325f, 1.51598f},
                  {2.95638f, 5.33077f},
                  {-12.21644f, 2.90405f}},
                 {2,
                  1,
                  0.2f,
                  0.5f,
                  1.032669,
                  {-0.22907f, -2.23457f},
                  {-2.46143f, 1.38487f},
                  {0.22489f, 2.19812f},
                  {-0.36837f, 2.10824f}},
                 {2,
                  1,
                  1.5f,
                  1.2f,
                  1.032669,
                  {0.28290f, -0.42761f},
                  {-1.03312f, 0.26501f},
                  {0.13410f, 0.20969f},
                  {0.72737f, 0.29956f}},
                 {2,
                  5,
                  0.2f,
                  0.5f,
                  1.032669,
                  {0.97718f, 0.36567f},
                  {0.28188f, -1.04941f},
                  {-0.96152f, -0.35971f},
                  {-0.92341f, -0.34500f}},
                 {10,
                  12,
                  0.5f,
                  1,
                  1.000000,
                  {0.31576f, -0.06686f},
                  {-0.08005f, -0.31327f},
                  {-0.31575f, 0.06686f},
                  {-0.31650f, 0.06686f}}};
    for (const auto& k : known) {
        GreenDepth depth;
        ASSERT_TRUE(HGRN98(k.V, depth).done());
        EXPECT_NEAR(depth.ratio, k.ratio, 1e-6);
        const GreenPoint g = GRNVEC(depth, k.X, k.Y1, k.Y2, green::complete);
        const auto near = [](cplx a, cplx b) { return std::abs(a - b) < 1e-5f * std::max(2.f, std::abs(b)); };
        EXPECT_PRED2(near, g.G, k.G);
        EXPECT_PRED2(near, g.dX, k.dX);
        EXPECT_PRED2(near, g.dY1, k.dY1);
        EXPECT_PRED2(near, g.dY2, k.dY2);
    }
}

TEST(WaveGreen, OnlyADepthOutOfRangeIsRefused) {
    GreenDepth depth;
    EXPECT_TRUE(HGRN98(1e-5f, depth).done());
    EXPECT_TRUE(HGRN98(1e5f, depth).done());
    EXPECT_TRUE(HGRN98(9.9e-6f, depth).failed());
    EXPECT_TRUE(HGRN98(1.0001e5f, depth).failed());
    EXPECT_EQ(depth.V, 1e5f);
}

using Complex = std::complex<double>;

struct Exact {
    Complex G, dX, dY1, dY2;
};

/// What finite depth adds to deep water, by its integral over the wave number, for X up to some 2 V. The path passes
/// the poles above: waves travel outwards.
Exact depth_integral(double V, double X, double Y1, double Y2) {
    const double S = Y1 + Y2, d = Y1 - Y2, end = 40 / V;
    const int steps = 120;
    static const double node[4] = {0.1834346424956498, 0.5255324099163290, 0.7966664774136267, 0.9602898564975363};
    static const double weight[4] = {0.3626837833783620, 0.3137066458778873, 0.2223810344533745, 0.1012285362903763};
    Exact sum{};
    for (int step = 0; step < steps * 8; ++step) {
        // Steps grow from the start, where the poles are, to the end.
        const int j = step % 8;
        const double x = (step / 8 + 0.5 + 0.5 * (j < 4 ? node[j] : -node[j - 4])) / steps;
        const Complex path(1, 0.15), k = path * end * x * x * x, kX = k * X;
        const int n = 16 + int(1.2 * std::abs(kX));
        Complex J0, J1;
        for (int i = 0; i < n; ++i) {
            const double a = pi * (2 * i + 1) / (2 * n);
            J0 += std::cos(kX * std::sin(a)) / double(n);
            J1 += std::cos(a - kX * std::sin(a)) / double(n);
        }
        const Complex dk = path * end * 1.5 * x * x * weight[j % 4] / double(steps);
        const Complex factor = dk * (k + 1.0) / ((k - 1.0) - (k + 1.0) * std::exp(-2.0 * k * V));
        const Complex up = std::exp(-k * S) * (factor - dk * (k + 1.0) / (k - 1.0));
        const Complex down = factor * std::exp(-k * (4 * V - S));
        const Complex left = factor * std::exp(-k * (2 * V - d)), right = factor * std::exp(-k * (2 * V + d));
        sum.G += (up + down + left + right) * J0;
        sum.dX -= (up + down + left + right) * k * J1;
        sum.dY1 += (down - up + left - right) * k * J0;
        sum.dY2 += (down - up - left + right) * k * J0;
    }
    return sum;
}

TEST(WaveGreen, FiniteDepthAgreesWithTheIntegral) {
    std::mt19937 random(3);
    std::uniform_real_distribution<double> u;
    for (real V : {0.05f, 0.4f, 1.f, 0.499f, 0.501f, 5.f, 14.f, 60.f}) {
        GreenDepth depth;
        ASSERT_TRUE(HGRN98(V, depth).done());
        for (int i = 0; i < 40; ++i) {
            const double border = 1 + 1e-5 * (u(random) - 0.5);
            const real X = real(i % 3 == 0 ? 1.5 * V * border : V * 1.8 * u(random));
            const real Y1 = real(i % 5 == 1 ? 0 : V * u(random)), Y2 = real(i % 7 == 1 ? V : V * u(random));
            const std::uint8_t code = std::uint8_t(i % 8);
            const double S = double(Y1) + Y2, rho = std::hypot(X, S), wave = 2 * pi * std::exp(-S);
            Exact exact = depth_integral(V, X, Y1, Y2);
            const WaveValue F = wave_integral(X, S);
            const Complex G(F.value, -wave * ::j0(X)), vertical = -G - 2 / rho;
            exact.G += G, exact.dX += Complex(F.dX, wave * ::j1(X)), exact.dY1 += vertical, exact.dY2 += vertical;
            const auto add_source = [&](double d, double s1, double s2) {
                const double r = std::hypot(X, d), r3 = r * r * r;
                exact.G += 1 / r, exact.dX -= X / r3, exact.dY1 -= s1 * d / r3, exact.dY2 -= s2 * d / r3;
            };
            if (code % 4 == green::no_logarithm) {
                exact.G += 2 * std::log(S + rho), exact.dX += 2 * X / (rho * (S + rho));
                exact.dY1 += 2 / rho, exact.dY2 += 2 / rho;
            }
            if (code % 4 <= green::no_direct) add_source(S, 1, 1);
            if (code % 4 == green::complete) add_source(double(Y1) - Y2, 1, -1);
            if (code < green::no_bottom_image) add_source(2 * V - S, -1, -1);
            const GreenPoint g = GRNVEC(depth, X, Y1, Y2, code);
            const auto error = [&](cplx got, Complex wanted) {
                return std::abs(Complex(got) - wanted) / std::max({1.0, std::abs(wanted), 1.0 / V});
            };
            const std::string pair = "V " + std::to_string(V) + " X " + std::to_string(X) + " Y " + std::to_string(Y1) +
                                     ' ' + std::to_string(Y2) + " code " + std::to_string(code);
            EXPECT_LT(error(g.G, exact.G), 1e-5) << pair;
            EXPECT_LT(error(g.dX, exact.dX), 1e-5) << pair;
            EXPECT_LT(error(g.dY1, exact.dY1), 1e-5) << pair;
            EXPECT_LT(error(g.dY2, exact.dY2), 1e-5) << pair;
        }
    }
}

}  // namespace
}  // namespace core
