// Algebra of small dense matrices and vectors in single precision: products, blocks, LU decomposition, inverse,
// determinant. Matrices are column by column; indices count from 0.
//
// Operations on sizes known at compile time stand with the types in base/fixed.h: cross (CROSS, and CCROSS for complex
// vectors), dot, transpose, identity and the product. `view` hands such a matrix to the routines here.
#pragma once

#include <span>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace numerics {

template <class T, int R, int C>
MatrixView<T> view(Fixed<T, R, C>& m) {
    return {m.a.data(), R, C};
}
template <class T, int R, int C>
MatrixView<const T> view(const Fixed<T, R, C>& m) {
    return {m.a.data(), R, C};
}

/// The same values in a matrix of its own.
template <class T>
Matrix<std::remove_const_t<T>> copy_of(MatrixView<T> a) {
    Matrix<std::remove_const_t<T>> copy(a.rows, a.cols);
    for (std::int64_t j = 0; j < a.cols; ++j) std::ranges::copy(a.col(j), copy.col(j).begin());
    return copy;
}

/// Sets `a` to zero with ones on its diagonal; it need not be square.
void IDENTM(MatrixView<real> a);

/// Transposes the square matrix `a` in place.
void TRNSPM(MatrixView<real> a);

/// c = a b. The result may not share storage with a factor.
void MXMULT(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c);

/// Copies `a` into `b` with its first element at (row, col). -1, and `b` unchanged, when it does not fit.
Status INSSUB(MatrixView<const real> a, MatrixView<real> b, int row, int col);

/// LU decomposition with partial pivoting in place; row `order[k]` of the matrix is the k-th pivot row. -1 for an empty
/// matrix, -2 for a pivot of exactly zero.
Status LUDEC(MatrixView<real> a, std::span<int> order);

/// Solves A x = b with the factors of LUDEC. Component i of the solution stands in `x[order[i]]`.
/// -1 for an empty matrix, -2 for a zero on the diagonal.
Status LUSOLV(MatrixView<const real> lu, std::span<const int> order, std::span<real> x, std::span<const real> b);

/// Inverse of the square matrix `a`; the status is that of LUDEC.
Status MATINV(MatrixView<const real> a, MatrixView<real> inverse);

/// Determinant of the square matrix `a`; 0 when a pivot is exactly zero.
real DETLU(MatrixView<const real> a);

/// Sum of x[i] y[i].
real DOTPRD(std::span<const real> x, std::span<const real> y);

/// x = factor x. A factor of 0 stores zeros, whatever stood there.
void SSCAL(real factor, std::span<real> x);
void CSCAL(cplx factor, std::span<cplx> x);

/// Sum of the absolute values.
real SASUM(std::span<const real> x);

/// y = y + factor x. With a factor of 0 `x` isn't read.
void CAXPY(cplx factor, std::span<const cplx> x, std::span<cplx> y);

}  // namespace numerics
