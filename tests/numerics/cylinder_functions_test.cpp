// Bessel and Hankel functions against values of arbitrary precision.
#include "numerics/cylinder_functions.h"

#include <gtest/gtest.h>

#include <vector>

namespace {


TEST(CylinderFunctions, OfRealArguments) {
    struct Case {
        double x;
        int n;
        double J;
    };
    // For small x, J_2 is close to x^2 / 8, here 1e-16 / 8 = 1.25e-17. The rows with order 61 at
    // 7.5 and at 62 lie on either side of x = n, where J changes from tiny to oscillating.
    const Case cases[] = {{1e-8, 2, 1.25e-17},
                          {0.5, 8, 3.75822315479761e-10},
                          {7.5, 61, 1.6282466439932356e-49},
                          {62, 61, 0.13887330182712088},
                          {300, 5, -0.033193628349427063}};
    for (const Case& c : cases) {
        std::vector<double> J(std::size_t(c.n) + 1);
        numerics::BESJN(c.x, J);
        // A quotient is compared because the values go down to 1e-49, where an absolute tolerance
        // of 1e-12 would accept zero.
        EXPECT_NEAR(J[c.n] / c.J, 1, 1e-12) << c.x;
        if (c.n < 2) continue;
        // J_(n+1) Y_n - J_n Y_(n+1) = 2 / (pi x), H = J - i Y
        std::vector<cplxd> H(J.size());
        numerics::HANKRN(c.x, H);
        const cplxd a = H[c.n], b = H[std::size_t(c.n) - 1];
        // With n - 1 in place of n the identity reads J_n Y_(n-1) - J_(n-1) Y_n = 2 / (pi x). The
        // imaginary parts are -Y, which gives the order of the two products, and the factor pi x /
        // 2 brings the result to 1.
        EXPECT_NEAR((b.real() * a.imag() - a.real() * b.imag()) * 1.5707963267948966 * c.x, 1, 1e-11) << c.x;
    }
}

TEST(CylinderFunctions, OfComplexArguments) {
    struct Case {
        cplxd z;
        int n;
        // The factors take out the exponential growth: at z = 200 + 3000 i, H2 and J grow like
        // exp(3000), beyond the range of a double, while the scaled values stay finite.
        cplxd H1, H2, J;  // times exp(-i z), exp(i z) and exp(i z)
    };
    // In the row for z = 3 the scaled H1 and H2 are conjugates, as on the whole real axis. J is
    // about 1e-73 there against 1e70 for them, so half the sum H1 + H2 would leave nothing but
    // rounding error.
    const Case cases[] = {
        {{1, 2},
         0,
         {0.108147813649752, -0.499161715087164},
         {0.541445261384194, 0.152169563302468},
         {0.274467089912058, 0.0788876522351431}},
        {{2.9, 0.1},
         5,
         {-0.310846528882654, 2.33985005242481},
         {-0.73206441852635, -1.80823380226057},
         {-0.0336935272293309, 0.00320169141123013}},
        {{3, 0},
         61,
         {-7.03619699534001e+69, 4.9360698923955e+70},
         {-7.03619699534001e+69, -4.9360698923955e+70},
         {-1.03735831243765e-73, 1.47871841367354e-74}},
        {{0.5, 12},
         9,
         {-5.15866777397019, -0.718142335878969},
         {0.0009078387343103, 0.00809426806263788},
         {0.000453919325950611, 0.00404713394205809}},
        {{200, 3000},
         61,
         {-0.0269008463371579, -0.00200579934103216},
         {6.18707740630756e-5, 0.00784736752296381},
         {3.09353870315378e-5, 0.0039236837614819}},
        {{5000, 1},
         40,
         {0.00914772811609041, -0.00660721153561474},
         {0.00914846402170682, 0.00660495906921329},
         {0.00384820440968427, 0.00353900599672468}},
        {{0.01, 0.5},
         61,
         {-8.09133026538446e+117, -2.14368004908216e+118},
         {2.81832610036184e+117, 7.94410971836506e+117},
         {2.13059621265291e-121, 8.04197797898447e-122}},
        {{6.2, 0.01},
         62,
         {-1.06917852576276e+51, -6.55675759863598e+52},
         {1.16767931209757e+52, 6.32082862065005e+52},
         {7.86749925083947e-56, 1.28419724556588e-57}},
    };
    for (const Case& c : cases) {
        std::vector<cplxd> H1(std::size_t(c.n) + 1), H2(H1.size()), J(H1.size());
        numerics::HANKZN(c.z, H1);
        numerics::HANKZ2(c.z, H2);
        numerics::BESJZN(c.z, J);
        EXPECT_LT(std::abs(H1.back() / c.H1 - 1.0), 1e-11) << c.z;
        EXPECT_LT(std::abs(H2.back() / c.H2 - 1.0), 1e-11) << c.z;
        EXPECT_LT(std::abs(J.back() / c.J - 1.0), 1e-11) << c.z;
    }
}

}  // namespace
