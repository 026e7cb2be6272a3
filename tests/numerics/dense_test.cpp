/*
 * Checks small dense matrices: inverse, determinant, factorisation with row exchanges, block
 * insertion and scaled vector sums, then unit conversion. Matrix initialisers run down the
 * columns. Failures are told by status codes, which the tests compare along with the results.
 */
#include "numerics/dense.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "numerics/constants.h"

using namespace numerics;

TEST(Dense, InverseAndDeterminant) {
    const Mat4 a{{0, 2, 1, 0, 3, 1, -1, 2, 1, 0, 4, 1, 2, 2, 0, 5}};
    Mat4 inverse, one;
    ASSERT_TRUE(MATINV(view(a), view(inverse)).done());
    MXMULT(view(a), view(inverse), view(one));
    for (int i = 0; i < 16; ++i) EXPECT_NEAR(one[i], Mat4::identity()[i], 1e-6);
    EXPECT_NEAR(DETLU(view(a)) * DETLU(view(inverse)), 1, 1e-5);

    // The zero diagonal forces one row exchange: the pivots 2 and 3 give 6, and the exchange turns
    // the sign.
    EXPECT_FLOAT_EQ(DETLU(view(Fixed<real, 2, 2>{{0, 2, 3, 0}})), -6);
    EXPECT_FLOAT_EQ(DETLU(view(Fixed<real, 3, 3>{{0, 1, 0, 0, 0, 1, 1, 0, 0}})), 1);  // a cycle of three rows
    Mat3 singular{{1, 2, 3, 2, 4, 6, 0, 0, 1}}, unused;
    EXPECT_EQ(DETLU(view(singular)), 0);
    EXPECT_EQ(MATINV(view(singular), view(unused)).code, -2);
}

TEST(Dense, SolutionStandsWherePivotRowsSay) {
    Mat3 a{{1, 4, 2, 2, 5, 1, 3, 6, 1}};
    const Vec3 x{{1, -2, 3}}, b = a * x;
    std::array<int, 3> order;
    Vec3 solution;
    ASSERT_TRUE(LUDEC(view(a), order).done());
    // The first column is 1, 4, 2, so row 1 is the first pivot and x[0] ends up in solution[1].
    EXPECT_EQ(order[0], 1);
    ASSERT_TRUE(LUSOLV(view(a), order, solution.values(), b.values()).done());
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(solution[order[i]], x[i], 1e-5);
}

TEST(Dense, BlockMustFit) {
    const Mat3 one = Mat3::identity();
    Mat6 big;
    EXPECT_TRUE(INSSUB(view(one), view(big), 3, 3).done());
    EXPECT_EQ(big(5, 5), 1);
    // Columns 4 to 6 would pass the last index 5, so the block is refused and nothing is written.
    EXPECT_EQ(INSSUB(view(one), view(big), 0, 4).code, -1);
    EXPECT_EQ(big(0, 4), 0);
}

TEST(Dense, FactorOfZeroDropsNaN) {
    const real nan = std::numeric_limits<real>::quiet_NaN();
    std::array<real, 2> x = {nan, 3};
    // Plain multiplication would keep the NaN, as 0 * NaN is NaN.
    SSCAL(0, x);
    EXPECT_EQ(x[0], 0);
    std::array<cplx, 1> y = {cplx(1, 2)};
    CAXPY(0, std::array{cplx(nan, 0)}, y);
    EXPECT_EQ(y[0], cplx(1, 2));
}

TEST(Constants, UnitsAndPeriods) {
    EXPECT_EQ(TWOPIX(1e-8f), 0);
    EXPECT_FLOAT_EQ(TWOPIX(6.2831855f), 1);
    EXPECT_FLOAT_EQ(ANGCNV("R2D ", 1), 57.295776f);
    EXPECT_EQ(ANGCNV("r2d", 1), 0);
}
