/*
 * Works on column-major views, with plain loops for products and vector operations, and BLAS or
 * LAPACK where a matrix is factored or solved. LUDEC must run before LUSOLV, which needs both its
 * factors and its `order`. MATINV and DETLU factor a copy, so their argument stays as it was.
 */
#include "numerics/dense.h"

#include <cmath>
#include <numeric>
#include <vector>

#include "numerics/lapack.h"

namespace numerics {

void IDENTM(MatrixView<real> a) {
    for (std::int64_t j = 0; j < a.cols; ++j)
        for (std::int64_t i = 0; i < a.rows; ++i) a(i, j) = i == j ? 1.0f : 0.0f;
}

void TRNSPM(MatrixView<real> a) {
    // Visits only the pairs above the diagonal; a pass over the whole matrix would swap each pair
    // twice and undo itself.
    for (std::int64_t j = 1; j < a.cols; ++j)
        for (std::int64_t i = 0; i < j; ++i) std::swap(a(i, j), a(j, i));
}

void MXMULT(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c) {
    for (std::int64_t j = 0; j < c.cols; ++j) {
        const std::span<real> sum = c.col(j);
        std::ranges::fill(sum, 0.0f);
        for (std::int64_t k = 0; k < a.cols; ++k) {
            const std::span<const real> column = a.col(k);
            for (std::size_t i = 0; i < sum.size(); ++i) sum[i] += column[i] * b(k, j);
        }
    }
}

Status INSSUB(MatrixView<const real> a, MatrixView<real> b, int row, int col) {
    if (b.rows < row + a.rows || b.cols < col + a.cols) return {-1};
    for (std::int64_t j = 0; j < a.cols; ++j) std::ranges::copy(a.col(j), b.block(row, col + j, a.rows, 1).data);
    return {};
}

Status LUDEC(MatrixView<real> a, std::span<int> order) {
    if (a.rows < 1) return {-1};
    std::vector<int> pivots(a.rows);
    if (lu_factor(a, pivots) != 0) return {-2};
    // LAPACK gives successive swaps, LUSOLV needs the final permutation: pivots 3, 3, 3 become
    // order 2, 0, 1. After -2 `order` is not written, though `a` is already overwritten.
    std::ranges::copy(pivot_rows(pivots), order.begin());
    return {};
}

Status LUSOLV(MatrixView<const real> lu, std::span<const int> order, std::span<real> x, std::span<const real> b) {
    const int n = int(lu.rows), ld = int(lu.ld);
    if (n < 1) return {-1};
    // strsv has no test for a singular matrix and would divide by the zero.
    for (int i = 0; i < n; ++i)
        if (lu(i, i) == 0) return {-2};
    // Solving in a vector of its own lets `x` and `b` share storage.
    std::vector<real> solution(n);
    for (int i = 0; i < n; ++i) solution[i] = b[order[i]];
    cblas_strsv(CblasColMajor, CblasLower, CblasNoTrans, CblasUnit, n, lu.data, ld, solution.data(), 1);
    cblas_strsv(CblasColMajor, CblasUpper, CblasNoTrans, CblasNonUnit, n, lu.data, ld, solution.data(), 1);
    // With order 2, 0, 1, component 0 goes to x[2], 1 to x[0] and 2 to x[1].
    for (int i = 0; i < n; ++i) x[order[i]] = solution[i];
    return {};
}

Status MATINV(MatrixView<const real> a, MatrixView<real> inverse) {
    if (a.rows < 1) return {-1};
    Matrix<real> lu = copy_of(a);
    std::vector<int> pivots(a.rows);
    if (lu_factor(lu.view(), pivots) != 0) return {-2};
    IDENTM(inverse);
    lu_solve(lu.view(), pivots, inverse);
    return {};
}

real DETLU(MatrixView<const real> a) {
    Matrix<real> lu = copy_of(a);
    std::vector<int> pivots(a.rows);
    if (a.rows < 1 || lu_factor(lu.view(), pivots) != 0) return 0;
    real product = 1;
    // A pivot other than k + 1 is a row swap, which flips the sign: rows (0, 1) and (1, 0) give
    // pivots 2, 2 and the product -1.
    for (int k = 0; k < int(a.rows); ++k) product *= pivots[k] == k + 1 ? lu(k, k) : -lu(k, k);
    return product;
}

real DOTPRD(std::span<const real> x, std::span<const real> y) {
    return std::inner_product(x.begin(), x.end(), y.begin(), 0.0f);
}

void SSCAL(real factor, std::span<real> x) {
    // Multiplying by 0 would leave NaN where `x` held NaN or infinity.
    if (factor == 0)
        std::ranges::fill(x, 0.0f);
    else
        for (real& v : x) v *= factor;
}

void CSCAL(cplx factor, std::span<cplx> x) {
    for (cplx& v : x) v *= factor;
}

real SASUM(std::span<const real> x) {
    real sum = 0;
    for (real v : x) sum += std::abs(v);
    return sum;
}

void CAXPY(cplx factor, std::span<const cplx> x, std::span<cplx> y) {
    if (factor == cplx()) return;
    for (std::size_t i = 0; i < x.size(); ++i) y[i] += factor * x[i];
}

}  // namespace numerics
