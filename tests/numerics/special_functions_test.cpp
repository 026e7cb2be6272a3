#include "numerics/special_functions.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "numerics/constants.h"
#include "numerics/errors.h"

using namespace numerics;

namespace {

std::string reported;

struct SpecialFunctions : testing::Test {
    SpecialFunctions() {
        reported.clear();
        set_error_handler([](std::string_view text) { reported = text; });
    }
    ~SpecialFunctions() override { set_error_handler(nullptr); }
};

}  // namespace

TEST_F(SpecialFunctions, Gamma) {
    const double root = std::sqrt(std::numbers::pi);
    EXPECT_NEAR(DGAMMA(5), 24, 1e-13);
    EXPECT_NEAR(DGAMMA(0.5), root, 1e-14);
    EXPECT_NEAR(DGAMMA(-1.5), 4 * root / 3, 1e-14);
    EXPECT_EQ(DLGAMS(-2.5).sign, -1);
    EXPECT_EQ(DLGAMS(-3.5).sign, 1);
    EXPECT_NEAR(DLGAMS(30).value, 71.257038967168009, 1e-12);
}

// The figures are those of mpmath's gammainc(a, x).
TEST_F(SpecialFunctions, IncompleteGamma) {
    const struct {
        double a, x, value;
    } cases[] = {
        {0.5, 1, 0.27880558528066198},
        {-1.5, 0.7, 0.33333434409661186},
        {-2, 0.3, 3.3337980729334931},
        {0, 0.5, 0.55977359477616081},
        {1, 3, std::exp(-3.0)},
        {3, 1, 5 * std::exp(-1.0)},
        {2.5, 0, std::tgamma(2.5)},
        // across the changes of method, and next to the poles of gamma(a)
        {-3.0000001, 0.4, 2.95523704902098427},
        {0.499999, 0.49999, 0.562426766506140723},
    };
    for (const auto& c : cases) EXPECT_NEAR(DGAMIC(c.a, c.x) / c.value, 1, 1e-12) << c.a << " " << c.x;
    EXPECT_EQ(reported, "");
}

TEST_F(SpecialFunctions, ErrorsGoToTheHandler) {
    EXPECT_TRUE(std::isnan(DGAMMA(0)));
    EXPECT_EQ(reported, " ERROR    4 IN \n+" + std::string(14, ' ') + "DGAMMA  X IS 0" + std::string(58, ' ') + "\n");

    const struct {
        double (*call)();
        const char* message;
    } cases[] = {
        {[] { return DGAMMA(-3); }, "DGAMMA  X IS A NEGATIVE INTEGER"},
        {[] { return DGAMMA(172); }, "DGAMMA  X SO BIG GAMMA OVERFLOWS"},
        {[] { return DGAMMA(-3 + 1e-12); }, "ANSWER LT HALF PRECISION BECAUSE X TOO NEAR"},
        {[] { return DLNGAM(-12); }, "DLNGAM  X IS A NEGATIVE INTEGER"},
        {[] { return DGAMIC(1, -1); }, "DGAMIC  X IS NEGATIVE"},
        {[] { return DGAMIC(-0.5, 0); }, "DGAMIC  X = 0 AND A LE 0 SO DGAMIC IS UNDEFINED"},
    };
    for (const auto& c : cases) {
        reported.clear();
        c.call();
        EXPECT_NE(reported.find(c.message), std::string::npos) << c.message << " / " << reported;
    }

    EXPECT_EQ(I1MACH(4), 6);
    EXPECT_EQ(I1MACH(0), 0);
    EXPECT_EQ(reported, "1ERROR    1 IN I1MACH - I OUT OF BOUNDS\n");
}
