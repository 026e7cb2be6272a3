/*
 * Checks the complex LU solver by building right sides from a known solution and recovering it.
 * The product must be formed before lu_factor, which puts the factors in place of a; lu_solve then
 * overwrites b with the solution.
 */
#include "numerics/lapack.h"

#include <gtest/gtest.h>

namespace {

TEST(Lapack, ComplexSystemIsSolvedForSeveralRightSides) {
    const int n = 5;
    Matrix<cplx> a(n, n), x(n, 2), b(n, 2);
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < n; ++i) a(i, j) = cplx(1.0f / float(1 + i + j), i == j ? 0.0f : 0.3f * float(i - 2 * j));
    for (int j = 0; j < 2; ++j)
        for (int i = 0; i < n; ++i) x(i, j) = cplx(float(i + 1), float(j - i));
    for (int j = 0; j < 2; ++j)
        for (int i = 0; i < n; ++i)
            for (int k = 0; k < n; ++k) b(i, j) += a(i, k) * x(k, j);

    std::vector<int> pivots(n);
    ASSERT_EQ(numerics::lu_factor(a.view(), pivots), 0);
    numerics::lu_solve(a.view(), pivots, b.view());
    for (int j = 0; j < 2; ++j)
        for (int i = 0; i < n; ++i) EXPECT_LT(std::abs(b(i, j) - x(i, j)), 1e-4f) << i << j;

    Matrix<real> singular(2, 2);
    singular(0, 0) = singular(1, 0) = 1;
    // The second column is zero, so the second pivot fails and its number, counted from 1, is
    // returned.
    EXPECT_EQ(numerics::lu_factor(singular.view(), pivots), 2);
}

}  // namespace
