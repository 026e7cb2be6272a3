/*
 * Checks the modulus, phase and whole degrees of complex values, and the real value such a value
 * takes at a given phase.
 */
#include "numerics/complex_amplitudes.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace numerics;

TEST(ComplexAmplitudes, ModulusAndPhase) {
    // The square of 3.0e30 overflows a float, yet the modulus 5.0e30 must come out finite; zero
    // must give phase 90.
    const struct {
        cplx value;
        real modulus, phase;
        int degrees;
    } cases[] = {
        {{0, 0}, 0, 90, 90},          {{-1, 0}, 1, 180, 180},      {{1.0e-13f, -2}, 2, -90, -90},
        {{0, -0.5f}, 0.5f, -90, -90}, {{3, 4}, 5, 53.130102f, 53}, {{3.0e30f, -4.0e30f}, 5.0e30f, -53.130102f, -53},
    };
    for (const auto& c : cases) {
        const Amplitude a = CAMPPH(c.value);
        EXPECT_FLOAT_EQ(a.modulus, c.modulus) << c.value;
        EXPECT_FLOAT_EQ(a.phase, c.phase) << c.value;
        EXPECT_EQ(a.degrees, c.degrees) << c.value;
    }
}

TEST(ComplexAmplitudes, PhaseOfAVanishingValueIsZero) {
    EXPECT_EQ(PHSANG(5.0e-8f, -5.0e-8f), 0);
    EXPECT_FLOAT_EQ(PHSANG(0, -1), std::numbers::pi_v<real>);
    EXPECT_FLOAT_EQ(PHSANG(1, 0), std::numbers::pi_v<real> / 2);
}

TEST(ComplexAmplitudes, RealValueAtAPhase) {
    const real phases[] = {0, std::numbers::pi_v<real> / 2};
    real values[2];
    // The result is Re(z exp(i phase)) = 1 cos - 2 sin, hence 1 at phase 0 and -2 at pi / 2.
    CXREAL({1, 2}, phases, values);
    EXPECT_FLOAT_EQ(values[0], 1);
    EXPECT_FLOAT_EQ(values[1], -2);
}
