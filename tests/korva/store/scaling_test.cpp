/*
 * Checks the factors that RWDIMF gives between three systems of units, and the numbers of pairs of
 * waves. RWDIMI has to come first, since it sets the dimensions that the factors rest on. Each
 * quantity goes the long way by dimensions, the straight way and back, and all must agree with the
 * factors written out here.
 */
#include "korva/store/scaling.h"

#include <gtest/gtest.h>

#include <cmath>

#include "korva/store/pair_numbers.h"

namespace korva {
namespace {

TEST(Scaling, TakesEachQuantityFromVizuvToTheStoreByWayOfItsDimensions) {
    constexpr real rho = 1025, L = 10, g = 9.81f, V = 5000, w = 0.5f;
    RWDIMI({.density = rho, .length = L, .amplitude = 1, .gravity = g, .volume = V});
    const real unit_frequency = std::sqrt(g / L);
    const struct {
        Quantity quantity;
        // A moment or a rotation brings in another length, hence three factors for each quantity:
        // rho * L^3 = 1.025e6 for added mass, then ten times as much, twice. L^3 / V = 1000 / 5000
        // gives the 0.2 of the store.
        Factors to_dimensions, to_store;
    } cases[] = {
        {Quantity::added_mass, {{1.025e6f, 1.025e7f, 1.025e8f}}, {{0.2f, 0.2f, 0.2f}}},
        {Quantity::damping, {{5.125e5f, 5.125e6f, 5.125e7f}}, Factors{{1, 1, 1}} * (0.2f * w / unit_frequency)},
        {Quantity::restoring, {{1005525, 10055250, 1.005525e8f}}, {{0.2f, 0.2f, 0.2f}}},
        {Quantity::force, {{1005525, 10055250, 1.005525e8f}}, {{0.2f, 0.2f, 0.2f}}},
        {Quantity::motion, {{1, 0.1f, 0.01f}}, {{1, 1, 1}}},
        {Quantity::drift, {{100552.5f, 1005525, 10055250}}, {{1, 1, 1}}},
        {Quantity::second_motion, {{0.1f, 0.01f, 0.001f}}, {{1, 1, 1}}},
        {Quantity::pressure, Factors{{1, 1, 1}} * (rho * g), {{1, 1, 1}}},
        {Quantity::velocity, Factors{{1, 1, 1}} * (g / (L * w)), Factors{{1, 1, 1}} * (unit_frequency / w)},
        {Quantity::second_pressure, Factors{{1, 1, 1}} * (rho * g / L), {{1, 1, 1}}},
    };
    for (const auto& c : cases) {
        // Between dimensions and store the frequency drops out, so the way back does without it:
        // for damping, w stands in both expected factors.
        const Factors dimensional = RWDIMF(Units::holta, Units::dimensional, c.quantity, w),
                      on_from_there = RWDIMF(Units::dimensional, Units::store, c.quantity, w),
                      back = RWDIMF(Units::store, Units::dimensional, c.quantity),
                      straight = RWDIMF(Units::holta, Units::store, c.quantity, w);
        for (int i = 0; i < 3; ++i) {
            EXPECT_FLOAT_EQ(dimensional[i], c.to_dimensions[i]) << int(c.quantity);
            EXPECT_FLOAT_EQ(dimensional[i] * on_from_there[i], c.to_store[i]) << int(c.quantity);
            EXPECT_FLOAT_EQ(straight[i], c.to_store[i]) << int(c.quantity);
            EXPECT_FLOAT_EQ(back[i] * on_from_there[i], 1) << int(c.quantity);
        }
    }
}

TEST(PairNumbers, FollowThoseOfTheSingleWaves) {
    // Two headings and three waves take the numbers 1 to 6, and the pairs go on from 7 to 6 + 36 =
    // 42. Waves run faster than headings: the nine pairs of waves for headings 1 and 1 end at 15,
    // and 16 follows.
    static_assert(PAIRIX(1, 1, 1, 1, 2, 3) == 2 * 3 + 1);
    static_assert(PAIRIX(2, 2, 3, 3, 2, 3) == 2 * 3 + 2 * 2 * 3 * 3);
    static_assert(PAIRIX(1, 2, 1, 1, 2, 3) == PAIRIX(1, 1, 3, 3, 2, 3) + 1);
}

}  // namespace
}  // namespace korva
