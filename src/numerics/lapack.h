// The BLAS and LAPACK routines that this project calls. BLAS comes with cblas.h; LAPACK has only the Fortran
// symbols, declared here once. Matrices are column by column, dimensions are 32-bit, pivots count from 1.
//
// INFO is 0 when all went well, below 0 for a wrong argument, above 0 as each routine says.
#pragma once

#include <cblas.h>

#include <cmath>
#include <numeric>
#include <span>
#include <vector>

#include "base/fixed.h"
#include "base/matrix.h"

extern "C" {
// The last arguments are the lengths of the texts before them, which Fortran passes unseen.
void sgetrf_(const int* m, const int* n, real* a, const int* lda, int* ipiv, int* info);
void dgetrf_(const int* m, const int* n, double* a, const int* lda, int* ipiv, int* info);
void cgetrf_(const int* m, const int* n, cplx* a, const int* lda, int* ipiv, int* info);
void zgetrf_(const int* m, const int* n, std::complex<double>* a, const int* lda, int* ipiv, int* info);
void sgetrs_(const char* trans, const int* n, const int* nrhs, const real* a, const int* lda, const int* ipiv, real* b,
             const int* ldb, int* info, std::size_t = 1);
void dgetrs_(const char* trans, const int* n, const int* nrhs, const double* a, const int* lda, const int* ipiv,
             double* b, const int* ldb, int* info, std::size_t = 1);
void cgetrs_(const char* trans, const int* n, const int* nrhs, const cplx* a, const int* lda, const int* ipiv, cplx* b,
             const int* ldb, int* info, std::size_t = 1);
void zgetrs_(const char* trans, const int* n, const int* nrhs, const std::complex<double>* a, const int* lda,
             const int* ipiv, std::complex<double>* b, const int* ldb, int* info, std::size_t = 1);
void dpotrf_(const char* uplo, const int* n, double* a, const int* lda, int* info, std::size_t = 1);
void dpotri_(const char* uplo, const int* n, double* a, const int* lda, int* info, std::size_t = 1);
void dgels_(const char* trans, const int* m, const int* n, const int* nrhs, double* a, const int* lda, double* b,
            const int* ldb, double* work, const int* lwork, int* info, std::size_t = 1);
void dsygv_(const int* itype, const char* jobz, const char* uplo, const int* n, double* a, const int* lda, double* b,
            const int* ldb, double* w, double* work, const int* lwork, int* info, std::size_t = 1, std::size_t = 1);
void dstev_(const char* jobz, const int* n, double* d, double* e, double* z, const int* ldz, double* work, int* info,
            std::size_t = 1);
void dggev_(const char* jobvl, const char* jobvr, const int* n, double* a, const int* lda, double* b, const int* ldb,
            double* alphar, double* alphai, double* beta, double* vl, const int* ldvl, double* vr, const int* ldvr,
            double* work, const int* lwork, int* info, std::size_t = 1, std::size_t = 1);
}

namespace numerics {

/// Gives the BLAS its work memory; false when there isn't any. OpenBLAS takes 128 MB at its first product and keeps
/// them, but tries for ever when it can't have them. For programs that may run short, before their first product.
[[nodiscard]] inline bool room_for_products() {
    if (!Array<char>().try_resize(130 << 20)) return false;
    const cplx one = 1;
    cplx any = 1;
    cblas_ctrsm(CblasColMajor, CblasLeft, CblasLower, CblasNoTrans, CblasNonUnit, 1, 1, &one, &one, 1, &any, 1);
    return true;
}

namespace detail {
inline void getrf(int n, real* a, int lda, int* p, int* info) { sgetrf_(&n, &n, a, &lda, p, info); }
inline void getrf(int n, double* a, int lda, int* p, int* info) { dgetrf_(&n, &n, a, &lda, p, info); }
inline void getrf(int n, cplx* a, int lda, int* p, int* info) { cgetrf_(&n, &n, a, &lda, p, info); }
inline void getrf(int n, std::complex<double>* a, int lda, int* p, int* info) { zgetrf_(&n, &n, a, &lda, p, info); }
inline void getrs(int n, int m, const real* a, int lda, const int* p, real* b, int ldb, int* info) {
    sgetrs_("N", &n, &m, a, &lda, p, b, &ldb, info);
}
inline void getrs(int n, int m, const double* a, int lda, const int* p, double* b, int ldb, int* info) {
    dgetrs_("N", &n, &m, a, &lda, p, b, &ldb, info);
}
inline void getrs(int n, int m, const cplx* a, int lda, const int* p, cplx* b, int ldb, int* info) {
    cgetrs_("N", &n, &m, a, &lda, p, b, &ldb, info);
}
inline void getrs(int n, int m, const std::complex<double>* a, int lda, const int* p, std::complex<double>* b, int ldb,
                  int* info) {
    zgetrs_("N", &n, &m, a, &lda, p, b, &ldb, info);
}
}  // namespace detail

/// Replaces the square matrix `a` by its LU factors. INFO above 0 is the column whose pivot is exactly zero.
/// T is real or complex, in single or double precision.
template <class T>
[[nodiscard]] int lu_factor(MatrixView<T> a, std::span<int> pivots) {
    int info = 0;
    if (a.rows > 0) detail::getrf(int(a.rows), a.data, int(a.ld), pivots.data(), &info);
    return info;
}

/// Which row of the matrix has become the pivot row of each column; they count from 0.
inline std::vector<int> pivot_rows(std::span<const int> pivots) {
    std::vector<int> rows(pivots.size());
    std::iota(rows.begin(), rows.end(), 0);
    for (std::size_t k = 0; k < rows.size(); ++k) std::swap(rows[k], rows[pivots[k] - 1]);
    return rows;
}

/// Solves A X = B with the factors that `lu_factor` left; X replaces B, which may have several columns.
template <class T>
void lu_solve(MatrixView<const std::type_identity_t<T>> lu, std::span<const int> pivots, MatrixView<T> b) {
    int info = 0;
    if (lu.rows > 0 && b.cols > 0)
        detail::getrs(int(lu.rows), int(b.cols), lu.data, int(lu.ld), pivots.data(), b.data, int(b.ld), &info);
}

/// Replaces the lower triangle of the symmetric positive definite matrix `a` by that of its inverse; the upper one is
/// left alone. INFO above 0 is the order of the first leading block that isn't positive definite.
[[nodiscard]] inline int invert_symmetric(MatrixView<double> a) {
    const int n = int(a.rows), lda = int(a.ld);
    int info = 0;
    dpotrf_("L", &n, a.data, &lda, &info);
    for (int k = 0; k < n && info == 0; ++k)  // LAPACK may let a NaN pass
        if (!std::isfinite(a(k, k))) info = k + 1;
    if (info == 0) dpotri_("L", &n, a.data, &lda, &info);
    return info;
}

/// Least squares: the first a.cols rows of `b` become the X that fits A X = B best, column by column. `a` has at least
/// as many rows as columns, is of full rank and is used up.
inline void least_squares(MatrixView<double> a, MatrixView<double> b) {
    const int m = int(a.rows), n = int(a.cols), k = int(b.cols), lda = int(a.ld), ldb = int(b.ld);
    const int room = 64 * (n + k) + m;
    Array<double> work(room);
    int info = 0;
    dgels_("N", &m, &n, &k, a.data, &lda, b.data, &ldb, work.data(), &room, &info);
}

/// c += factor op(a) b, with `op` CblasNoTrans, CblasTrans or CblasConjTrans.
inline void add_product(cplx factor, CBLAS_TRANSPOSE op, MatrixView<const cplx> a, MatrixView<const cplx> b,
                        MatrixView<cplx> c) {
    const cplx one = 1;
    if (c.rows > 0 && c.cols > 0 && b.rows > 0)
        cblas_cgemm(CblasColMajor, op, CblasNoTrans, int(c.rows), int(c.cols), int(b.rows), &factor, a.data, int(a.ld),
                    b.data, int(b.ld), &one, c.data, int(c.ld));
}

}  // namespace numerics
