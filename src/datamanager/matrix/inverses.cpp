/*
 * Inverts small matrices by two routes, one for symmetric positive definite matrices and one by LU
 * factors for general ones. Both entry points copy their argument to double precision, scale and
 * factor the copy, and write the result back only when the status is good, so a refused matrix
 * leaves the caller's storage untouched. The tolerance guards against near singularity, through
 * the condition number in the symmetric route and pivot by pivot in the general one. The order is
 * checked before any factoring, and a failure is printed by the inner routine first, then by the
 * entry point.
 */
#include "datamanager/matrix/inverses.h"

#include <cmath>
#include <vector>

#include "datamanager/storage/reports.h"
#include "numerics/lapack.h"

namespace datamanager {
namespace {

using Vector = std::vector<double>;

bool tracing() { return QDMPAR.IPSW[1] > 0; }

Matrix<double> in_double(MatrixView<const real> a) {
    Matrix<double> d(a.rows, a.cols);
    for (std::int64_t j = 0; j < a.cols; ++j)
        for (std::int64_t i = 0; i < a.rows; ++i) d(i, j) = a(i, j);
    return d;
}

// Symmetric matrices, of which the lower triangle is kept ------------------------------------------------------------

double sum_of_magnitudes(const Vector& z) { return cblas_dasum(int(z.size()), z.data(), 1); }

/// The column with the largest sum of magnitudes, which is the norm of the matrix.
Vector largest_column(const Matrix<double>& a) {
    const int n = int(a.rows());
    Vector largest(n), column(n);
    for (int j = 0; j < n; ++j) {
        // Above the diagonal the entry comes from its mirror place, so whatever stands in the
        // upper triangle has no influence. For the lower triangle 2, -3, 1 the columns are (2, -3)
        // and (-3, 1) with sums 5 and 4, and the first is returned.
        for (int i = 0; i < n; ++i) column[i] = i < j ? a(j, i) : a(i, j);
        if (sum_of_magnitudes(column) > sum_of_magnitudes(largest)) largest = column;
    }
    return largest;
}

void cholesky_error(Status status) {
    print("(/,' *** ERROR RETURN FROM DORIAX ROUTINE CHOL12 ***',/,5X,'ERROR FLAG IERR=',I5,/)", status.code);
}

/// Replaces `a` by its inverse, or reports why it is refused. The condition is that of the matrix scaled to a unit
/// diagonal.
Status invert_and_check(Matrix<double>& a, real tolerance) {
    const int n = int(a.rows());
    Vector scale(n, 1);
    int minor = 0;
    // Counting down leaves in `minor` the smallest order whose last diagonal entry isn't positive,
    // because a lower k overwrites a higher one. The scale of such an entry isn't finite, but the
    // matrix is then refused before the inversion. With tolerance 0 the scales stay 1 and the
    // inversion alone judges the matrix.
    for (int k = n - 1; k >= 0 && tolerance != 0; --k) {
        scale[k] = 1 / std::sqrt(a(k, k));
        if (!(a(k, k) > 0)) minor = k + 1;
    }
    const auto apply_scale = [&] {
        for (int j = 0; j < n; ++j)
            for (int i = j; i < n; ++i) a(i, j) *= scale[i] * scale[j];
    };
    apply_scale();
    // The norm has to be taken now, because the inversion overwrites `a`.
    const double norm = sum_of_magnitudes(largest_column(a));
    if (minor == 0) minor = numerics::invert_symmetric(a);
    if (minor > 0) {
        cholesky_error({-minor});
        print(
            "(5X,'THE MATRIX A IS NOT POSITIVE DEFINITE.',/,5X,'MORE PRECISELY, THE LEADING PRINCIPAL MINOR',/,"
            "5X,'OF ORDER ',I4,' IS NOT POSITIVE DEFINITE.')",
            minor);
        return {-minor};
    }
    if (tolerance == 0) return {};

    Vector z = largest_column(a);  // the matrix turns it into a unit vector
    const double magnitude = sum_of_magnitudes(z), condition = 1 / (norm * magnitude);
    // The negated comparison refuses a NaN condition as well. Divided by its magnitude, z has norm
    // 1 while the scaled matrix shrinks it to norm 1 / magnitude, which is why it serves as the
    // approximate zero-vector.
    if (!(condition > tolerance)) {
        for (double& x : z) x /= magnitude;
        cholesky_error({-1003});
        print("(5X,'THE RECIPROCAL CONDITION NUMBER OF A IS',E14.4)", condition);
        print("(5X,'AN APPROXIMATE ZERO-VECTOR OF A IS:',/)");
        print("(1X,E12.3,2X,E12.3,2X,E12.3,2X,E12.3,2X,E12.3,2X)", z);
        return {-1003};
    }
    // The inverse of S A S is 1/S times the inverse of A times 1/S, so the same scaling applied
    // once more gives the inverse of A. For the diagonal 4, 9 the scales are 1/2, 1/3, the scaled
    // matrix and its inverse are the unit matrix, and this step yields 1/4, 1/9.
    apply_scale();
    return {};
}

Status CHOL12(Matrix<double>& a, real tolerance) {
    const std::int64_t n = a.rows();
    if (tracing()) print("(/,' ENTERING DORIAX ROUTINE CHOL12 WITH MA = ',I5,/)", n);
    Status status{-1001};
    if (n >= 1 && n <= 300) {
        status = invert_and_check(a, tolerance);
    } else {
        cholesky_error(status);
        print("(5X,'INPUT ERROR , MA =  ',I6)", n);
    }
    if (tracing()) print("(/,' LEAVING DORIAX ROUTINE CHOL12',/)");
    return status;
}

// General matrices ---------------------------------------------------------------------------------------------------

/// Gives every row of `a` the length 1, so that pivots compare, and puts the LU factors in its place. False for a
/// singular matrix.
bool decompose(Matrix<double>& a, Vector& scale, std::span<int> pivots, double tolerance) {
    const int n = int(a.rows());
    for (int i = 0; i < n; ++i) {
        double squares = 0;
        for (int k = 0; k < n; ++k) squares += a(i, k) * a(i, k);
        // Refuses a row of zeros, and one whose squares overflow or hold a NaN, before its length
        // is inverted.
        if (!(squares > 0) || !std::isfinite(squares)) return false;
        scale[i] = 1 / std::sqrt(squares);
        for (int k = 0; k < n; ++k) a(i, k) *= scale[i];
    }
    // The factors overwrite `a`, so the scaled entries are kept for comparison with the pivots.
    const Matrix<double> whole = a;
    if (numerics::lu_factor(a.view(), pivots) != 0) return false;
    const std::vector<int> rows = numerics::pivot_rows(pivots);
    // A pivot is held against the entry that stood in its place before elimination. Rows (3, 4)
    // and (6, 8) both scale to (0.6, 0.8), so the second pivot is 0.8 - 0.8, about 0, against 0.8,
    // and a tolerance of 1e-6 finds the matrix singular.
    for (int c = 1; c < n; ++c)  // the first column has lost nothing
        if (!(std::abs(a(c, c)) > tolerance * std::abs(whole(rows[c], c)))) return false;
    return true;
}

// The order is judged before `decompose` runs, so -2 means a matrix of valid order that failed
// there. The caller needs `scale` along with the factors to undo the row scaling.
Status TRIM12(Matrix<double>& a, Vector& scale, std::span<int> pivots, real tolerance) {
    const std::int64_t n = a.rows();
    if (tracing()) print("(/,/,/,' ENTERING TRIM12 :   MA =',I4)", n);
    const bool order = n >= 1 && n <= 100;
    if (order && decompose(a, scale, pivots, tolerance)) return {};

    const Status status{order ? -2 : -1};
    print("(/,/,/,' *** ERROR RETURN FROM TRIM12 ***',/,/,5X,'ERROR FLAG =',I3)", status.code);
    if (!order) print("(/,5X,'INPUT PARAMETER MA =',I4)", n);
    return status;
}

}  // namespace

Status SINV12(MatrixView<real> a, real tolerance) {
    const std::int64_t n = a.rows;
    if (tracing()) print("(/,/,/,' ENTERING SINV12 :   MA =',I4)", n);
    Matrix<double> inverse = in_double(a);
    const Status status = CHOL12(inverse, tolerance);
    if (status.done()) {
        // Only the lower triangle of `inverse` has been scaled back, so it supplies both halves of
        // `a`.
        for (std::int64_t j = 0; j < n; ++j)
            for (std::int64_t i = j; i < n; ++i) a(i, j) = a(j, i) = real(inverse(i, j));
    } else {
        print("(/,/,/,' *** ERROR RETURN FROM SINV12 ***')");
    }
    if (tracing()) print("(/,' LEAVING SINV12')");
    return status;
}

Status INVM12(MatrixView<const real> a, MatrixView<real> inverse, real tolerance) {
    const std::int64_t n = a.rows;
    if (tracing()) print("(/,/,/,' ENTERING INVM12 :   MA =',I4)", n);
    // `a` is read only for this copy, so `inverse` may share its storage.
    Matrix<double> lu = in_double(a);
    Vector scale(n);
    std::vector<int> pivots(n);
    const Status status = TRIM12(lu, scale, pivots, tolerance);
    if (status.done()) {
        Matrix<double> x(n, n);
        // The factors belong to D A, with D the diagonal matrix of row scales, so solving D A X =
        // D makes X the inverse of A. For the 1 by 1 matrix 4, D is 1/4, the factored entry is 1
        // and X is 1/4.
        for (std::int64_t i = 0; i < n; ++i) x(i, i) = scale[i];
        numerics::lu_solve(lu.view(), pivots, x.view());
        for (std::int64_t j = 0; j < n; ++j)
            for (std::int64_t i = 0; i < n; ++i) inverse(i, j) = real(x(i, j));
    } else {
        print("(/,/,/,' *** ERROR RETURN FROM INVM12 ***')");
    }
    if (tracing()) print("(/,' LEAVING INVM12')");
    return status;
}

}  // namespace datamanager
