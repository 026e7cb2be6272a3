/*
 * Checks Gauss rules by summing weights times powers of the nodes and comparing with exact
 * integrals. A rule of n points is exact up to degree 2 n - 1, and each fixed node costs one
 * degree. The powers stay within these limits.
 */
#include "numerics/quadrature.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace numerics;

namespace {

double integral(const GaussRule& rule, int power) {
    double sum = 0;
    for (std::size_t i = 0; i < rule.nodes.size(); ++i) sum += rule.weights[i] * std::pow(rule.nodes[i], power);
    return sum;
}

}  // namespace

// The limit for 60 points is 119; 118 is the highest even power below it, as odd ones vanish by
// symmetry.
TEST(Quadrature, SixtyPointsIntegrateDegree118) {
    const GaussRule rule = GAUSSQ(GaussKind::legendre, 60);
    EXPECT_NEAR(integral(rule, 118), 2.0 / 119, 1e-12);
    EXPECT_NEAR(integral(rule, 0), 2, 1e-13);
    EXPECT_EQ(GAUSSQ(GaussKind::legendre, 1).weights[0], 2);
    // Kind number 7 must give the Legendre nodes +-1 / sqrt(3).
    EXPECT_NEAR(GAUSSQ(GaussKind(7), 2).nodes[1], 1 / std::sqrt(3.0), 1e-15);
}

TEST(Quadrature, EveryWeightFunction) {
    const double pi = std::numbers::pi;
    const struct {
        GaussKind kind;
        double alpha, beta;
        int power;
        double value;
    } cases[] = {
        {GaussKind::chebyshev1, 0, 0, 6, pi * 5 / 16},         {GaussKind::chebyshev2, 0, 0, 6, pi * 5 / 128},
        {GaussKind::hermite, 0, 0, 6, std::sqrt(pi) * 15 / 8}, {GaussKind::jacobi, 1, 0, 3, -0.4},  // (1 - x) x^3
        {GaussKind::jacobi, -0.5, -0.5, 6, pi * 5 / 16},                                            // Chebyshev again
        {GaussKind::laguerre, 0.5, 0, 3, std::tgamma(4.5)},
    };
    // Four points are exact to degree 7, enough for the powers 6 and 3 used here.
    for (const auto& c : cases)
        EXPECT_NEAR(integral(GAUSSQ(c.kind, 4, c.alpha, c.beta), c.power) / c.value, 1, 1e-12) << int(c.kind);
}

TEST(Quadrature, FixedNodes) {
    const GaussRule lobatto = GAUSSQ(GaussKind::legendre, 4, 0, 0, std::array{-1.0, 1.0});
    EXPECT_NEAR(lobatto.nodes[0], -1, 1e-14);
    EXPECT_NEAR(lobatto.nodes[3], 1, 1e-14);
    EXPECT_NEAR(integral(lobatto, 4), 0.4, 1e-13);
    // Three points with one fixed reach degree 2 * 3 - 2 = 4, just the power tested below.
    const GaussRule radau = GAUSSQ(GaussKind::legendre, 3, 0, 0, std::array{-1.0});
    EXPECT_NEAR(radau.nodes[0], -1, 1e-14);
    EXPECT_NEAR(integral(radau, 4), 0.4, 1e-13);
}
