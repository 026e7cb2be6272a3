/*
 * Checks the wave Green function and its derivatives for deep water, finite depth and the two
 * limits with a wall or an open surface. The kernels are compared with independent double
 * precision results: an integral in deep water, a sum of modes in finite depth, and short tables
 * of known values. Those references give the complete function, so Exact::leave_out first removes
 * the terms that a pair's code tells the kernel to omit. Other tests compare derivatives with
 * differences and look for steps where one formula takes over from another. HGRN98 must prepare a
 * GreenDepth before finite depth is used, while a default one means deep water.
 */
#include "core/green/wave_green.h"
#include "core/green_pairs.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>
#include <string>
#include <vector>

#include "core/green/wave_green_lists.h"
#include "core/green/wave_integral.h"
#include "support/any_number.h"
#include "support/worst.h"

namespace core {
namespace {

constexpr double pi = 3.14159265358979;

using Complex = std::complex<double>;

/// G, dX, dY1 and dY2 of a pair.
struct Exact {
    Complex value[4];

    /// d grows by s1 with Y1 and by s2 with Y2.
    void add_source(double strength, double X, double d, double s1, double s2) {
        // The term is strength / r. Its slopes follow from the chain rule, where s1 and s2 are the
        // derivatives of d. A strength of -1 takes a source away again. X and d must not both be
        // zero.
        const double r = std::hypot(X, d), r3 = r * r * r;
        value[0] += strength / r, value[1] -= strength * X / r3;
        value[2] -= strength * s1 * d / r3, value[3] -= strength * s2 * d / r3;
    }
    /// Takes from a complete pair what its code leaves out.
    void leave_out(int code, double X, double Y1, double Y2) {
        const int mode = code & green::mode_mask;
        // The modes build on each other: each one but the complete leaves out the source itself,
        // at the distance Y1 - Y2, and from wave_part on also its image in the surface, at Y1 +
        // Y2.
        if (mode != green::complete) add_source(-1, X, Y1 - Y2, 1, -1);
        if (mode >= green::wave_part) add_source(-1, X, Y1 + Y2, 1, 1);
        if (mode != green::no_logarithm) return;
        const double Y = Y1 + Y2, rho = std::hypot(X, Y);
        // Near the source the wave part behaves as -2 log(Y + rho), so adding the logarithm leaves
        // a finite rest. Its slope is the same for Y1 and Y2, as only their sum enters.
        value[0] += 2 * std::log(Y + rho), value[1] += 2 * X / (rho * (Y + rho));
        value[2] += 2 / rho, value[3] += 2 / rho;
    }
};

// The real part is twice the principal value of the integral of exp(-k Y) J0(k X) / (k - 1) over k from 0 on.
TEST(WaveGreen, DeepWaterHasTheKnownValues) {
    const double known[][4] = {{0.02, 0.01, 6.977618, -56.58838},
                               {1, 1, -1.840022, -0.591170},
                               {5, 0.5, 0.783704, 0.639253},
                               {2, 5, -0.483049, 0.055060},
                               {10, 10, -0.148763, 0.008363}};
    for (const auto& [X, Y, value, slope] : known) {
        // In deep water the wave part depends on Y1 + Y2 alone, so any split will do, here one
        // quarter and three quarters.
        const GreenPoint g = GRNVEC(GreenDepth{}, real(X), real(Y / 4), real(Y * 3 / 4), green::wave_part);
        EXPECT_NEAR(g.G.real(), value, 1e-5 * std::max(1.0, std::abs(value))) << X << ' ' << Y;
        EXPECT_NEAR(g.dX.real(), slope, 1e-5 * std::max(1.0, std::abs(slope))) << X << ' ' << Y;
        // The imaginary part has a closed form. Its slope changes sign because the derivative of
        // J0 is -J1.
        EXPECT_NEAR(g.G.imag(), -2 * pi * std::exp(-Y) * j0(X), 1e-5) << X << ' ' << Y;
        EXPECT_NEAR(g.dX.imag(), 2 * pi * std::exp(-Y) * j1(X), 1e-5) << X << ' ' << Y;
    }
}

// Random pairs over the whole range, thickest at the borders between the formulas, against the integral.
TEST(WaveGreen, DeepWaterAgreesWithTheIntegralEverywhere) {
    std::minstd_rand random(7);
    Pairs pairs;
    for (int i = 0; i < 40003; ++i) {
        // A factor within 5e-6 of 1 puts points on both sides of a border: X near 4, or Y near 16,
        // 2 or 4. The others are spread evenly in the logarithm, X from 0.001 to about 200 and Y
        // from 0.001 to 100.
        const double border = 1 + 1e-5 * (any_share(random) - 0.5);
        const double X = i % 8 == 0 ? 4 * border : std::pow(10, -3 + 5.3 * any_share(random));
        const double Y = i % 8 == 1   ? 16 * border
                         : i % 8 == 2 ? 4 * border * (i % 3) / 2.0
                         : i % 8 == 3 ? 0
                                      : std::pow(10, -3 + 5 * any_share(random));
        const double share = any_share(random);
        pairs.add(X, Y * share, Y * (1 - share), std::uint8_t(i % 4));
    }
    GreenValues values(std::int64_t(pairs.size()));
    GRNVEC(GreenDepth{}, pairs.list(), values);
    double worst[4] = {};
    for (std::size_t i = 0; i < pairs.size(); ++i) {
        const double X = pairs.X[i], Y1 = pairs.Y1[i], Y2 = pairs.Y2[i], Y = Y1 + Y2, rho = std::hypot(X, Y);
        const WaveValue F = wave_integral(X, Y);
        // In the integral a slope in Y brings down a factor -k, and k / (k - 1) = 1 + 1 / (k - 1).
        // The 1 integrates to 1 / rho, which gives -F - 2 / rho for Y1 and Y2 alike.
        Exact exact{{F.value, F.dX, -F.value - 2 / rho, -F.value - 2 / rho}};
        // The integral is the wave part only. The image and the source make it complete, which
        // leave_out expects.
        exact.add_source(1, X, Y, 1, 1);
        exact.add_source(1, X, Y1 - Y2, 1, -1);
        exact.leave_out(pairs.code[i], X, Y1, Y2);
        const std::int64_t k = std::int64_t(i);
        const real got[4] = {values.G.re[k], values.dX.re[k], values.dY1.re[k], values.dY2.re[k]};
        for (int v = 0; v < 4; ++v) {
            const double wanted = exact.value[v].real();
            // Errors count as absolute below 1 and as relative above.
            keep_worst(worst[v], std::abs(got[v] - wanted) / std::max(1.0, std::abs(wanted)));
        }
    }
    for (int v = 0; v < 4; ++v) EXPECT_LE(worst[v], 1e-5) << "value " << v;
}

TEST(WaveGreen, WithoutItsLogarithmTheSurfaceIsSmoothAtTheSource) {
    const GreenPoint g = GRNVEC(GreenDepth{}, 0, 0, 0, green::no_logarithm);
    // For small distances the wave part tends to -2 (log((Y + rho) / 2) + gamma). With 2 log(Y +
    // rho) added, 2 (ln 2 - gamma) = 0.2319 remains.
    const double value = 2 * (std::numbers::ln2 - std::numbers::egamma);
    EXPECT_NEAR(g.G.real(), value, 1e-6);
    EXPECT_EQ(g.dX.real(), 0);
    EXPECT_NEAR(g.dY1.real(), -value, 1e-6);
}

// The kernel is compiled for several machines; this one may run more than it would choose. Other random numbers can
// fail here: where the terms of a value nearly cancel, their rounding shows.
TEST(WaveGreen, EveryMachineGetsTheSameValues) {
    constexpr int n = 4096;
    std::minstd_rand random(6);
    for (real V : {-1.f, 3.f, 0.09f}) {
        GreenDepth depth;
        // A negative V stands for deep water: HGRN98 does not report done, yet depth can be used.
        ASSERT_EQ(HGRN98(V, depth).done(), V > 0);
        // In shallow water lengths are measured by the depth, and floor grows with the inverse
        // square of that unit. For a unit of 0.09 it is about 123, so small values are judged by
        // the size of the large ones.
        const real unit = depth.shallow ? V : 1, bed = V > 0 ? V : 3, floor = 1 / (unit * unit);
        Pairs pairs;
        for (int i = 0; i < n; ++i) {
            const real X = unit * (0.1f + 9 * any_share(random)), Y1 = bed * any_share(random),
                       Y2 = bed * any_share(random);
            pairs.add(X, Y1, Y2, std::uint8_t(i % 8));
        }
        const auto run = [&](GreenKernel kernel) {
            std::vector<real> values(16 * n);
            GreenLists list{n, pairs.X.data(), pairs.Y1.data(), pairs.Y2.data(), pairs.code.data(), {}, {}};
            // Eight real and eight imaginary results lie one after the other, n numbers each. In a
            // failure message i / n therefore tells the result and i % n the pair.
            for (int k = 0; k < 8; ++k) list.real[k] = &values[k * n], list.imaginary[k] = &values[(8 + k) * n];
            kernel(list, depth);
            return values;
        };
        const std::vector<real> plain = run(green_plain);
        for (const GreenKernel kernel : green_kernels()) {
            const std::vector<real> other = run(kernel);
            for (std::size_t i = 0; i < plain.size(); ++i)
                ASSERT_NEAR(plain[i], other[i], 1e-5f * std::max(floor, std::abs(plain[i]))) << i / n << ' ' << i % n;
        }
    }
}

TEST(WaveGreen, SecondDerivativesAreThoseOfTheFirst) {
    for (real V : {-1.f, 1.2f, 3.f, 0.08f}) {
        GreenDepth depth;
        ASSERT_EQ(HGRN98(V, depth).done(), V > 0);
        // The step is one percent of the unit length, so that differences stay equally good when
        // the depth is small.
        const real unit = depth.shallow ? V : 1, d = 0.01f * unit;
        for (real X : {0.9f * unit, 3 * unit, 7 * unit})
            for (int code = 0; code < 8; ++code) {
                // Both points and their shifted neighbours stay between the surface and the bed,
                // as 0.8 units plus the step is less than the depth in each case.
                const real Y1 = 0.25f * unit, Y2 = 0.8f * unit;
                const auto at = [&](real y1, real y2) { return GRNVEC(depth, X, y1, y2, std::uint8_t(code)); };
                const GreenPoint g = at(Y1, Y2), up = at(Y1 + d, Y2), down = at(Y1 - d, Y2);
                const GreenPoint right = at(Y1, Y2 + d), left = at(Y1, Y2 - d);
                const auto near = [&](cplx value, cplx above, cplx below) {
                    // Second derivatives grow with the inverse square of the length. At a unit of
                    // 0.08 the least scale is about 156.
                    const real least = 1 / (unit * unit);
                    return std::abs(value - (above - below) / (2 * d)) < 2e-3f * std::max(least, std::abs(value));
                };
                EXPECT_PRED3(near, g.dXdY1, up.dX, down.dX) << V << ' ' << X << ' ' << code;
                EXPECT_PRED3(near, g.dXdY2, right.dX, left.dX) << V << ' ' << X << ' ' << code;
                EXPECT_PRED3(near, g.dY1dY1, up.dY1, down.dY1) << V << ' ' << X << ' ' << code;
                // The mixed derivative needs the change of dY1 with Y2, hence the points moved in
                // Y2 and not in Y1.
                EXPECT_PRED3(near, g.dY1dY2, right.dY1, left.dY1) << V << ' ' << X << ' ' << code;
            }
    }
}

// The values are sums over the eigenfunctions of the depth.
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
                    // The form changes at R = H. Between 3 and 3.00003 the function itself hardly
                    // moves, so a difference above the tolerance would be a step between the
                    // forms.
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
                    // Central differences have an error of the order d * d = 0.0004. The radii
                    // stay at 1.1 or more, away from the source, where the higher derivatives
                    // would spoil them.
                    const auto at = [&](real r, real y1, real y2) {
                        return RNKSLT(r, y1, y2, H, green::complete, surface);
                    };
                    const LimitGreen g = at(R, Y1, 0.9f);
                    EXPECT_NEAR(g.dR, (at(R + d, Y1, 0.9f).G - at(R - d, Y1, 0.9f).G) / (2 * d), 1e-3);
                    EXPECT_NEAR(g.dY1, (at(R, Y1 + d, 0.9f).G - at(R, Y1 - d, 0.9f).G) / (2 * d), 1e-3);
                    EXPECT_NEAR(g.dY2, (at(R, Y1, 0.9f + d).G - at(R, Y1, 0.9f - d).G) / (2 * d), 1e-3);
                }
}

// The values are those of ModeSum below.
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
        // ratio is the root a of a tanh(a V) = 1, the wave number compared with that of deep
        // water. For V = 0.5, 1.543405 * tanh(0.7717) = 1, and by V = 10 it has come down to 1.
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
    // A refused depth leaves the last accepted one in place, so V is still 1e5 after two failures.
    EXPECT_EQ(depth.V, 1e5f);
}

/// The complete Green function of finite depth as the sum of its modes.
class ModeSum {
public:
    // Since tanh(x) is less than both 1 and x, the root of a tanh(a V) = 1 lies above both 1 and 1
    // / sqrt(V). The larger of them starts the Newton steps: for V = 0.5 from 1.414 to 1.543.
    explicit ModeSum(double V) : V_(V), a_(std::max(1.0, 1 / std::sqrt(V))) {
        for (int i = 0; i < 60; ++i) {
            const double t = std::tanh(a_ * V);
            a_ -= (a_ * t - 1) / (t + a_ * V * (1 - t * t));
        }
        // The other modes solve mu tan(mu V) = -1. With mu V = n pi - w this becomes w = atan(V /
        // (n pi - w)), where w lies between 0 and pi / 2, so there is one root for each n and they
        // come in rising order. Half steps settle the iteration.
        for (int n = 1; n < 400; ++n) {
            double w = std::atan(V / (n * pi));
            for (int i = 0; i < 50; ++i) w += (std::atan(V / (n * pi - w)) - w) / 2;
            mu_.push_back((n * pi - w) / V);
        }
    }
    Exact operator()(double X, double Y1, double Y2) const {
        // This is cosh(a (V - Y)) times 2 exp(-a V). Written with falling exponentials, it cannot
        // overflow in deep water.
        const auto wave = [&](double Y) { return std::exp(-a_ * Y) + std::exp(-a_ * (2 * V_ - Y)); };
        const auto slope = [&](double Y) { return a_ * (std::exp(-a_ * (2 * V_ - Y)) - std::exp(-a_ * Y)); };
        const double e = std::exp(-2 * a_ * V_), C = 2 * pi / (4 * V_ * e + (1 - e) * (1 - e));
        // Y0 and J0 together make the outgoing wave, and dA is the derivative of A by X. When V
        // grows, C tends to 2 pi and the imaginary part to that of deep water.
        const Complex A(-C * ::y0(a_ * X), -C * ::j0(a_ * X)), dA(a_ * C * ::y1(a_ * X), a_ * C * ::j1(a_ * X));
        Exact sum{
            {A * wave(Y1) * wave(Y2), dA * wave(Y1) * wave(Y2), A * slope(Y1) * wave(Y2), A * wave(Y1) * slope(Y2)}};
        for (double mu : mu_) {
            // K0 falls about as exp(-mu X), so beyond 40 terms are near 1e-18 and later ones
            // smaller still. At X = 0.04 V the last mu gives about 50, so the sum ends here before
            // the list runs out. X must be positive, as K0 has no finite value at zero.
            if (mu * X > 40) break;
            const double K0 = std::cyl_bessel_k(0, mu * X), K1 = std::cyl_bessel_k(1, mu * X);
            const double c1 = std::cos(mu * (V_ - Y1)), c2 = std::cos(mu * (V_ - Y2));
            const double B = 4 * (1 + mu * mu) / (V_ * (1 + mu * mu) - 1);
            sum.value[0] += B * K0 * c1 * c2;
            sum.value[1] -= B * mu * K1 * c1 * c2;
            // The derivative of cos(mu (V - Y1)) by Y1 is +mu sin(mu (V - Y1)), so unlike the
            // slope in X this one is added.
            sum.value[2] += B * mu * K0 * std::sin(mu * (V_ - Y1)) * c2;
            sum.value[3] += B * mu * K0 * c1 * std::sin(mu * (V_ - Y2));
        }
        return sum;
    }

private:
    double V_, a_;
    std::vector<double> mu_;
};

// From very shallow to deep water, close pairs and pairs thousands of waves apart, thickest at the borders between the
// formulas.
TEST(WaveGreen, FiniteDepthAgreesWithItsModes) {
    std::minstd_rand random(3);
    // The depths include pairs close to 0.1 and 0.5, one on each side.
    for (real V : {1e-5f, 1e-3f, 0.02f, 0.0999f, 0.1001f, 0.4f, 0.499f, 0.501f, 1.f, 5.f, 14.f, 60.f}) {
        GreenDepth depth;
        ASSERT_TRUE(HGRN98(V, depth).done());
        const ModeSum modes(V);
        for (int i = 0; i < 300; ++i) {
            const double border = 1 + 1e-5 * (any_share(random) - 0.5), closest = 0.04 * V;
            // A quarter of the points lies around X = 1.5 V and another around 2 V. The rest runs
            // from 0.04 V, below which the modes would not suffice, up to 200.
            const real X = real(i % 4 == 0   ? 1.5 * V * border
                                : i % 4 == 1 ? 2 * V * border
                                             : closest * std::pow(std::max(200 / closest, 1.0), any_share(random)));
            // Some points lie exactly in the surface and some exactly on the bed.
            const real Y1 = real(i % 5 == 1 ? 0 : V * any_share(random)),
                       Y2 = real(i % 7 == 1 ? V : V * any_share(random));
            const std::uint8_t code = std::uint8_t(i % 8);
            Exact exact = modes(X, Y1, Y2);
            exact.leave_out(code, X, Y1, Y2);
            // These codes also leave out the image in the bed. Its distance 2 V - Y1 - Y2 shrinks
            // when either point goes down, hence the two signs of -1.
            if (code >= green::no_bottom_image) exact.add_source(-1, X, 2.0 * V - Y1 - Y2, -1, -1);
            const GreenPoint g = GRNVEC(depth, X, Y1, Y2, code);
            const cplx got[4] = {g.G, g.dX, g.dY1, g.dY2};
            // The tolerance follows 1 / V because the values grow in shallow water: at V = 0.001
            // an error of 0.01 is allowed.
            for (int v = 0; v < 4; ++v)
                EXPECT_LT(std::abs(Complex(got[v]) - exact.value[v]),
                          1e-5 * std::max({1.0, std::abs(exact.value[v]), 1.0 / V}))
                    << "value " << v << " V " << V << " X " << X << " Y " << Y1 << ' ' << Y2 << " code " << int(code);
        }
    }
}

}  // namespace
}  // namespace core
