/*
 * Checks inversion, products and block copies of small dense matrices against results worked out
 * by hand or by multiplying back. Helpers build the inputs from values listed column by column and
 * compare what the routines return. Hand-made results are compared exactly, since their values
 * have no rounding, while inverses of larger matrices are multiplied by the original and compared
 * with the identity. Refused input is checked through the returned code and, for some cases,
 * through the text that the routine prints.
 */
#include <cmath>
#include <limits>

#include "datamanager/matrix/inverses.h"
#include "datamanager/matrix/products.h"
#include "layer_fixture.h"

namespace datamanager {
namespace {

using Matrices = LayerTest;

// The values go down the first column, then down the next: {1, 3, 2, 4} for 2 by 2 gives the rows
// 1 2 and 3 4. The copy takes its length from the list, so the list must hold exactly rows * cols
// values.
Matrix<real> matrix(int rows, int cols, std::initializer_list<real> by_columns) {
    Matrix<real> m(rows, cols);
    std::ranges::copy(by_columns, m.data());
    return m;
}

/// Positive definite and well conditioned when symmetric.
Matrix<real> regular(int n, bool symmetric) {
    Matrix<real> a(n, n);
    // The symmetric argument i * j + i + j stays the same when i and j change places: (1, 2) and
    // (2, 1) both give 5. The general one gives 31 and 13. Sines stay within 1, so the 10 on the
    // diagonal stands out.
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < n; ++i)
            a(i, j) = std::sin(real(symmetric ? i * j + i + j : 3 * i + 7 * j * j)) + (i == j ? 10.0f : 0.0f);
    return a;
}

// Multiplies in one order, a times inverse, and takes the size from a, so the inverse must have
// the same order.
void expect_inverse(const Matrix<real>& a, const Matrix<real>& inverse) {
    const int n = int(a.rows());
    Matrix<real> product(n, n);
    MPRD10(a, inverse, product);
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < n; ++i) EXPECT_NEAR(product(i, j), i == j ? 1 : 0, 1e-4) << i << "," << j;
}

// Compares without a tolerance, so it suits results that are exact in floating point, such as
// small whole numbers.
void expect_values(const Matrix<real>& m, std::initializer_list<real> by_columns) {
    EXPECT_TRUE(std::ranges::equal(m.values(), by_columns)) << testing::PrintToString(m.values());
}

}  // namespace

TEST_F(Matrices, InverseTimesMatrixIsOne) {
    const Matrix<real> general = regular(24, false), symmetric = regular(24, true);
    Matrix<real> inverse(24, 24);
    EXPECT_EQ(INVM12(general, inverse, 1e-4f).code, 0);
    expect_inverse(general, inverse);
    for (real tolerance : {0.0f, 1e-6f}) {
        // SINV12 works in place, so each round begins with a fresh copy. Multiplying back
        // afterwards uses the whole square, which shows that the part above the diagonal has been
        // filled in as well.
        inverse = symmetric;
        for (int i = 0; i < 23; ++i) inverse(i, 23) = 1e9f;  // above the diagonal nothing is read
        EXPECT_EQ(SINV12(inverse, tolerance).code, 0);
        expect_inverse(symmetric, inverse);
    }
    // Rows must change places here.
    EXPECT_EQ(INVM12(matrix(3, 3, {0, 1, 0, 0, 0, 2, 4, 0, 0}), inverse, 1e-4f).code, 0);
    // The matrix takes unit vector 0 to 1, 1 to twice 2, and 2 to four times 0. Its inverse
    // therefore holds 1, 1/2 and 1/4 at the mirrored places, exact as powers of two.
    EXPECT_EQ(inverse(0, 1), 1);
    EXPECT_EQ(inverse(1, 2), 0.5f);
    EXPECT_EQ(inverse(2, 0), 0.25f);
}

TEST_F(Matrices, SingularOnesAreRefused) {
    const real nan = std::numeric_limits<real>::quiet_NaN(), inf = std::numeric_limits<real>::infinity();
    const struct {
        Matrix<real> a;
        int symmetric, general;
    } cases[] = {
        {matrix(2, 2, {1, 1, 1, 1}), -2, -2}, {matrix(2, 2, {1, nan, nan, 4}), -2, -2},
        {matrix(1, 1, {nan}), -1, -2},        {matrix(2, 2, {1, inf, inf, 4}), -2, -2},
        {matrix(1, 1, {0}), -1, -2},          {Matrix<real>(), -1001, -1},
    };
    // Tolerance 0 matters for the NaN cases: a comparison with NaN is false, so a plain test for a
    // pivot that is too small would let it through.
    for (const auto& c : cases)
        for (real tolerance : {0.0f, 1e-6f}) {
            Matrix<real> a = c.a, inverse = c.a;
            EXPECT_EQ(SINV12(a, tolerance).code, c.symmetric);
            EXPECT_EQ(INVM12(c.a, inverse, tolerance).code, c.general);
        }
    EXPECT_NE(printed().find(" *** ERROR RETURN FROM TRIM12 ***\n\n     ERROR FLAG = -2\n"), std::string::npos);
    EXPECT_NE(printed().find("     OF ORDER    2 IS NOT POSITIVE DEFINITE.\n"), std::string::npos);
    // Order 301 gets the same code as the empty matrix above.
    Matrix<real> large(301, 301);
    EXPECT_EQ(SINV12(large, 0).code, -1001);
}

// [[1, 1-e], [1-e, 1]] has the condition number (2-e)/e in the norm of column sums, and nearly takes (1, -1) to 0.
TEST_F(Matrices, ConditionIsChecked) {
    // With e = 1/1024 this is 1/2047, about 0.0004885, the number looked for in the print below.
    // Tolerances 1% to either side of it separate acceptance from refusal.
    const real e = 1.0f / 1024, condition = e / (2 - e);
    const Matrix<real> a = matrix(2, 2, {1, 1 - e, 1 - e, 1});
    Matrix<real> inverse = a;
    EXPECT_EQ(SINV12(inverse, 0.99f * condition).code, 0);
    expect_inverse(a, inverse);
    inverse = a;
    EXPECT_EQ(SINV12(inverse, 1.01f * condition).code, -1003);
    EXPECT_NE(printed().find("THE RECIPROCAL CONDITION NUMBER OF A IS    0.4885E-03\n"), std::string::npos)
        << printed();
    // The printed vector is (1, -1) scaled so that its absolute values add up to 1.
    EXPECT_NE(printed().find("  0.500E+00    -0.500E+00\n"), std::string::npos) << printed();
}

TEST_F(Matrices, Products) {
    const Matrix<real> a = matrix(2, 2, {1, 3, 2, 4}), b = matrix(2, 2, {5, 7, 6, 8});
    // The last digit picks the factors: 1 is AB, 2 has A transposed, 3 has B transposed, 4 has
    // both. Tens digit 1 adds to the old content, 2 computes the lower triangle and mirrors it, 3
    // does both; a minus sign subtracts. So -32 gives 100 - 26 = 74 and 100 - 38 = 62, the latter
    // on both sides of the diagonal.
    const struct {
        int option;
        std::initializer_list<real> result;  // by columns, on a matrix full of 100
    } cases[] = {
        {1, {19, 43, 22, 50}},   {2, {26, 38, 30, 44}},      {3, {17, 39, 23, 53}},
        {4, {23, 34, 31, 46}},   {-1, {-19, -43, -22, -50}}, {11, {119, 143, 122, 150}},
        {-13, {83, 61, 77, 47}}, {21, {19, 43, 43, 50}},     {-32, {74, 62, 62, 56}},
    };
    for (const auto& c : cases) {
        Matrix<real> result = matrix(2, 2, {100, 100, 100, 100});
        EXPECT_EQ(MULT10(a, b, result, c.option).code, 0) << c.option;
        expect_values(result, c.result);
    }
    Matrix<real> wide(2, 3), result(2, 3);
    EXPECT_EQ(MULT10(a, wide, result, 1).code, 0);
    // Mirroring needs a square result, so option 21 refuses the 2 by 3 shape that option 1
    // accepts.
    EXPECT_EQ(MULT10(a, wide, result, 21).code, -1);
    EXPECT_EQ(MULT10(a, b, wide, 20).code, -1);
    EXPECT_NE(printed().find("\n *** ERROR RETURN FROM  DORIAX ROUTINE MULT10 ***\n\n     ERROR FLAG IERR =   -1\n"),
              std::string::npos);
    EXPECT_NE(printed().find("\n ENTERING DORIAX ROUTINE MULT10 WITH L,MC,NC,IOP=    2    2    3   21\n"),
              std::string::npos);

    // Here -20 subtracts in the lower triangle and doesn't mirror: 100 - 43 = 57 below the
    // diagonal, while the 100 above it stays. Option 3 then changes nothing.
    Matrix<real> lower = matrix(2, 2, {100, 100, 100, 100});
    MPRD10(a, b, lower, -20);
    expect_values(lower, {81, 57, 100, 50});
    MPRD10(a, b, lower, 3);
    expect_values(lower, {81, 57, 100, 50});

    // The result is t transposed, times symmetric, times t. For the last corner, symmetric takes
    // (0, 2) to (2, 6), and its product with (0, 2) is 12.
    const Matrix<real> symmetric = matrix(2, 2, {2, 1, 1, 3}), t = matrix(2, 3, {1, 0, 1, 1, 0, 2});
    Matrix<real> c(3, 3);
    EXPECT_EQ(MCON11(t, symmetric, c).code, 0);
    expect_values(c, {2, 3, 2, 3, 7, 8, 2, 8, 12});
    EXPECT_EQ(MCON11(Matrix<real>(301, 1), Matrix<real>(301, 301), c).code, -1);
}

TEST_F(Matrices, Blocks) {
    const Matrix<real> a = matrix(3, 3, {1, 2, 3, 4, 5, 6, 7, 8, 9});
    Matrix<real> block(2, 2), whole = a;
    EXPECT_EQ(EXTM11(a, block, 1, 1).code, 0);
    expect_values(block, {5, 6, 8, 9});
    // Rows 2 and 3 would be needed but the last one is 2, so the call is refused and the block
    // keeps its values. Calls count from 0 while the print counts from 1, hence "3 2" for (2, 1).
    EXPECT_EQ(EXTM11(a, block, 2, 1).code, -1);
    expect_values(block, {5, 6, 8, 9});
    EXPECT_NE(
        printed().find("\n ENTERING DORIAX ROUTINE EXTM11 WITH MA,NA,MB,NB,IA,JA=    3    3    2    2    3    2\n"),
        std::string::npos);

    EXPECT_EQ(INSM11(block, whole, 0, 1, Insert::subtract).code, 0);
    expect_values(whole, {1, 2, 3, -1, -1, 6, -1, -1, 9});
    // Adding the block undoes the subtraction; the 7 and 8 in the last column of the next result
    // show it.
    EXPECT_EQ(INSM11(block, whole, 0, 1, Insert::add).code, 0);
    EXPECT_EQ(INSM11(block, whole, 0, 0).code, 0);
    expect_values(whole, {5, 6, 3, 8, 9, 6, 7, 8, 9});
    EXPECT_EQ(INSM11(block, whole, 0, 2).code, -1);
}

}  // namespace datamanager
