/*
 * Checks two solvers for A z = w B z. RSG takes a symmetric pair, and its vectors are tested by
 * forming z^T A z and z^T B z. EIGDGG takes general matrices and keeps only positive values, in
 * ascending order behind zeros. Both tests reuse their matrices from call to call, altering single
 * entries to provoke each outcome.
 */
#include "numerics/eigen.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace numerics;

TEST(Eigen, SymmetricPairIsDiagonalised) {
    const int n = 6;
    Matrix<double> a(n, n), b(n, n), z(n, n);
    for (int j = 0; j < n; ++j)
        for (int i = 0; i <= j; ++i) {  // the lower triangles hold nonsense that must not be read
            a(i, j) = std::cos(3 * i + 5 * j);
            b(i, j) = 1.0 / (1 + i + j) + (i == j ? 2 : 0);
            if (i != j) a(j, i) = b(j, i) = std::nan("");
        }
    std::vector<double> w(n);
    ASSERT_EQ(RSG(a, b, w, z), 0);
    // Takes each entry from the upper triangle, since the lower one holds NaN. It reads a and b
    // after the solver ran, so RSG must leave these entries as they were.
    const auto form = [&](const Matrix<double>& m, int p, int q) {
        double sum = 0;
        for (int j = 0; j < n; ++j)
            for (int i = 0; i < n; ++i) sum += z(i, p) * m(std::min(i, j), std::max(i, j)) * z(j, q);
        return sum;
    };
    for (int p = 0; p < n; ++p)
        for (int q = 0; q < n; ++q) {
            EXPECT_NEAR(form(b, p, q), p == q ? 1 : 0, 1e-10);
            EXPECT_NEAR(form(a, p, q), p == q ? w[p] : 0, 1e-10);
        }
    for (int p = 1; p < n; ++p) EXPECT_LE(w[p - 1], w[p]);

    std::vector<double> alone(n);
    EXPECT_EQ(RSG(a, b, alone), 0);
    EXPECT_NEAR(alone[3], w[3], 1e-10);

    EXPECT_EQ(RSG(a, b, std::span(w).first(5), z), 60);
    // Each of these diagonal entries keeps b from being a valid positive definite matrix.
    for (double wrong : {-1.0, std::nan(""), double(INFINITY)}) {
        b(2, 2) = wrong;
        EXPECT_EQ(RSG(a, b, w, z), 43) << wrong;
    }
    // Makes b usable again, so that the next code comes from a alone.
    b(2, 2) = 2;
    a(5, 5) = INFINITY;
    EXPECT_EQ(RSG(a, b, w, z), 1);
}

TEST(Eigen, GeneralPairKeepsPositiveRealValues) {
    // A rotation in the first two coordinates (complex pair), then 3, -1 and 2.
    Matrix<double> a(5, 5), b(5, 5), z(5, 5);
    a(1, 0) = 1;
    a(0, 1) = -1;
    a(2, 2) = 3;
    a(3, 3) = -1;
    a(4, 4) = 4;
    for (int i = 0; i < 5; ++i) b(i, i) = i == 4 ? 2 : 1;
    std::vector<double> w(5);
    ASSERT_TRUE(EIGDGG(a, b, w, z).done());
    // The pair +-i and the value -1 are dropped and leave zeros in front; 4 / 2 = 2 and 3 / 1 = 3
    // follow.
    const std::vector<double> expected = {0, 0, 0, 2, 3};
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(w[i], expected[i], 1e-12);
    EXPECT_NE(z(4, 3), 0);
    EXPECT_NE(z(2, 4), 0);
    for (double x : z.col(0)) EXPECT_EQ(x, 0);

    // The pair is a double value now, split by what it lacks of symmetry; without inertia there is no value.
    a(0, 0) = a(1, 1) = 1;
    // The values are now 1 +- 0.1 i and count as 1 twice.
    a(1, 0) = 0.1;
    a(0, 1) = -0.1;
    b(4, 4) = 0;
    ASSERT_TRUE(EIGDGG(a, b, w, z).done());
    const std::vector<double> with_double = {0, 0, 1, 1, 3};
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(w[i], with_double[i], 1e-12);
    // A determinant away from zero shows that the two vectors of the double value are independent.
    EXPECT_GT(std::abs(z(0, 2) * z(1, 3) - z(1, 2) * z(0, 3)), 0.1);

    b(1, 1) = std::nan("");
    EXPECT_EQ(EIGDGG(a, b, w, z).code, -1);
    // w[4] held 3 after the previous call, so a failure must clear the results.
    EXPECT_EQ(w[4], 0);
}
