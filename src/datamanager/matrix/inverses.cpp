#include "datamanager/matrix/inverses.h"

#include <cmath>
#include <span>
#include <vector>

#include "datamanager/storage/reports.h"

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

// Symmetric matrices: A = L L' -------------------------------------------------------------------------------------

/// Puts L into the lower triangle. The result is 0, or the order of the first leading block that is not positive
/// definite. A NaN fails, like every number that is not above 0.
int factor(Matrix<double>& a) {
    const int n = int(a.rows());
    for (int j = 0; j < n; ++j)
        for (int i = j; i < n; ++i) {
            double sum = a(i, j);
            for (int k = 0; k < j; ++k) sum -= a(i, k) * a(j, k);
            if (i > j)
                a(i, j) = sum / a(j, j);
            else if (sum > 0 && std::isfinite(sum))
                a(j, j) = std::sqrt(sum);
            else
                return j + 1;
        }
    return 0;
}

double sum_of_magnitudes(const Vector& z) {
    double sum = 0;
    for (double x : z) sum += std::abs(x);
    return sum;
}

double scale(Vector& z, double s) {
    for (double& x : z) x *= s;
    return s;
}

/// Before z[k] is divided by a small pivot: scales the vector so that the quotient is at most 1. Returns the scale.
double damp(Vector& z, int k, double pivot) { return std::abs(z[k]) > pivot ? scale(z, pivot / std::abs(z[k])) : 1; }

/// Solves L' z = z up to a factor, which is returned.
double solve_upper(const Matrix<double>& l, Vector& z) {
    double factor = 1;
    for (int k = int(z.size()) - 1; k >= 0; --k) {
        factor *= damp(z, k, l(k, k));
        z[k] /= l(k, k);
        for (int i = 0; i < k; ++i) z[i] -= z[k] * l(k, i);
    }
    return factor;
}

double solve_lower(const Matrix<double>& l, Vector& z) {
    double factor = 1;
    for (int j = 0; j < int(z.size()); ++j) {
        for (int k = 0; k < j; ++k) z[j] -= l(j, k) * z[k];
        factor *= damp(z, j, l(j, j));
        z[j] /= l(j, j);
    }
    return factor;
}

/// Solves L w = e, with the signs of the right side e = (+-1, ...) chosen so that w grows as much as it can.
Vector growing_solution(const Matrix<double>& l) {
    const int n = int(l.rows());
    Vector z(n);
    double e = 1;
    for (int k = 0; k < n; ++k) {
        if (z[k] != 0) e = std::copysign(e, -z[k]);
        if (std::abs(e - z[k]) > l(k, k)) e *= scale(z, l(k, k) / std::abs(e - z[k]));
        double plus = e - z[k], minus = -e - z[k];
        double growth = std::abs(plus), other = std::abs(minus);
        plus /= l(k, k);
        minus /= l(k, k);
        for (int j = k + 1; j < n; ++j) {
            other += std::abs(z[j] + minus * l(j, k));
            growth += std::abs(z[j] + plus * l(j, k));
        }
        z[k] = growth < other ? minus : plus;
        for (int j = k + 1; j < n; ++j) z[j] += z[k] * l(j, k);
    }
    return z;
}

/// Estimates the reciprocal condition number of A = L L' by the method of LINPACK: two solutions with a right side that
/// makes them grow. `z` becomes a vector of magnitude 1 that A nearly turns into zero.
double reciprocal_condition(const Matrix<double>& l, double norm, Vector& z) {
    const auto normalise = [&] { return scale(z, 1 / sum_of_magnitudes(z)); };
    z = growing_solution(l);
    normalise();
    solve_upper(l, z);
    normalise();
    double size = solve_lower(l, z);
    size *= normalise();
    size *= solve_upper(l, z);
    size *= normalise();
    return norm != 0 ? size / norm : 0;
}

/// Largest column sum of the symmetric matrix whose lower triangle `a` holds.
double largest_column(const Matrix<double>& a) {
    const int n = int(a.rows());
    double largest = 0;
    for (int j = 0; j < n; ++j) {
        double sum = 0;
        for (int i = 0; i < n; ++i) sum += std::abs(i < j ? a(j, i) : a(i, j));
        largest = std::max(largest, sum);
    }
    return largest;
}

void cholesky_error(Status status) {
    print("(/,' *** ERROR RETURN FROM DORIAX ROUTINE CHOL12 ***',/,5X,'ERROR FLAG IERR=',I5,/)", status.code);
}

/// Puts L into the lower triangle of `a`, or reports why the matrix is refused. The condition is that of the matrix
/// scaled to a unit diagonal.
Status factor_and_check(Matrix<double>& a, real tolerance) {
    const int n = int(a.rows());
    Vector root(n);
    int minor = 0;
    if (tolerance != 0) {
        for (int k = n - 1; k >= 0; --k) {
            root[k] = std::sqrt(a(k, k));
            if (!(a(k, k) > 0)) minor = k + 1;
        }
        for (int j = 0; j < n; ++j)
            for (int i = j; i < n; ++i) a(i, j) /= root[i] * root[j];
    }
    const double norm = largest_column(a);
    if (minor == 0) minor = factor(a);
    if (minor > 0) {
        cholesky_error({-minor});
        print(
            "(5X,'THE MATRIX A IS NOT POSITIVE DEFINITE.',/,5X,'MORE PRECISELY, THE LEADING PRINCIPAL MINOR',/,"
            "5X,'OF ORDER ',I4,' IS NOT POSITIVE DEFINITE.')",
            minor);
        return {-minor};
    }
    if (tolerance == 0) return {};

    Vector z;
    const double condition = reciprocal_condition(a, norm, z);
    if (!(condition > tolerance)) {
        cholesky_error({-1003});
        print("(5X,'THE RECIPROCAL CONDITION NUMBER OF A IS',E14.4)", condition);
        print("(5X,'AN APPROXIMATE ZERO-VECTOR OF A IS:',/)");
        print("(1X,E12.3,2X,E12.3,2X,E12.3,2X,E12.3,2X,E12.3,2X)", z);
        return {-1003};
    }
    for (int j = 0; j < n; ++j)
        for (int i = j; i < n; ++i) a(i, j) *= root[i];
    return {};
}

Status CHOL12(Matrix<double>& a, real tolerance) {
    const std::int64_t n = a.rows();
    if (tracing()) print("(/,' ENTERING DORIAX ROUTINE CHOL12 WITH MA = ',I5,/)", n);
    Status status{-1001};
    if (n >= 1 && n <= 300) {
        status = factor_and_check(a, tolerance);
    } else {
        cholesky_error(status);
        print("(5X,'INPUT ERROR , MA =  ',I6)", n);
    }
    if (tracing()) print("(/,' LEAVING DORIAX ROUTINE CHOL12',/)");
    return status;
}

// General matrices: rows of A in the order of the pivots = L U, U with a unit diagonal ------------------------------

void exchange_rows(Matrix<double>& a, int i, int j) {
    for (std::int64_t k = 0; k < a.cols(); ++k) std::swap(a(i, k), a(j, k));
}

/// Crout's method; pivots are compared as if every row had length 1. False for a singular matrix.
bool decompose(Matrix<double>& a, std::span<int> pivots, double tolerance) {
    const int n = int(a.rows());
    Vector size(n);  // 1 / length of the row
    for (int i = 0; i < n; ++i) {
        double squares = 0;
        for (int k = 0; k < n; ++k) squares += a(i, k) * a(i, k);
        if (!(squares > 0) || !std::isfinite(squares)) return false;
        size[i] = 1 / std::sqrt(squares);
    }
    for (int c = 0; c < n; ++c) {
        Vector column(n);
        int pivot = c;
        for (int i = c; i < n; ++i) {
            column[i] = a(i, c);
            for (int k = 0; k < c; ++k) column[i] -= a(i, k) * a(k, c);
            if (std::abs(column[i]) * size[i] > std::abs(column[pivot]) * size[pivot]) pivot = i;
        }
        // The first column has lost nothing yet and is only tested against 0.
        if (!(std::abs(column[pivot]) > (c == 0 ? 0 : tolerance * std::abs(a(pivot, c))))) return false;

        for (int i = c; i < n; ++i) a(i, c) = column[i];
        pivots[c] = pivot;
        if (pivot != c) {
            std::swap(size[c], size[pivot]);
            exchange_rows(a, c, pivot);
        }
        for (int j = c + 1; j < n; ++j) {
            for (int k = 0; k < c; ++k) a(c, j) -= a(c, k) * a(k, j);
            a(c, j) /= a(c, c);
        }
    }
    return true;
}

Status TRIM12(Matrix<double>& a, std::span<int> pivots, real tolerance) {
    const std::int64_t n = a.rows();
    if (tracing()) print("(/,/,/,' ENTERING TRIM12 :   MA =',I4)", n);
    const bool order = n >= 1 && n <= 100;
    if (order && decompose(a, pivots, tolerance)) return {};

    const Status status{order ? -2 : -1};
    print("(/,/,/,' *** ERROR RETURN FROM TRIM12 ***',/,/,5X,'ERROR FLAG =',I3)", status.code);
    if (!order) print("(/,5X,'INPUT PARAMETER MA =',I4)", n);
    return status;
}

}  // namespace

Status SINV12(MatrixView<real> a, real tolerance) {
    const int n = int(a.rows);
    if (tracing()) print("(/,/,/,' ENTERING SINV12 :   MA =',I4)", n);
    Matrix<double> l = in_double(a);
    const Status status = CHOL12(l, tolerance);
    if (status.done()) {
        for (int c = 0; c < n; ++c) {  // the lower part of column c solves L L' x = e(c)
            Vector x(n);
            x[c] = 1;
            for (int i = c; i < n; ++i) {
                for (int k = c; k < i; ++k) x[i] -= l(i, k) * x[k];
                x[i] /= l(i, i);
            }
            for (int i = n - 1; i >= c; --i) {
                for (int k = i + 1; k < n; ++k) x[i] -= l(k, i) * x[k];
                x[i] /= l(i, i);
                a(i, c) = a(c, i) = real(x[i]);
            }
        }
    } else {
        print("(/,/,/,' *** ERROR RETURN FROM SINV12 ***')");
    }
    if (tracing()) print("(/,' LEAVING SINV12')");
    return status;
}

Status INVM12(MatrixView<const real> a, MatrixView<real> inverse, real tolerance) {
    const int n = int(a.rows);
    if (tracing()) print("(/,/,/,' ENTERING INVM12 :   MA =',I4)", n);
    Matrix<double> lu = in_double(a);
    std::vector<int> pivots(n);
    const Status status = TRIM12(lu, pivots, tolerance);
    if (status.done()) {
        for (int c = 0; c < n; ++c) {
            Vector x(n);
            x[c] = 1;
            for (int i = 0; i < n; ++i) std::swap(x[i], x[pivots[i]]);
            for (int i = 0; i < n; ++i) {
                for (int k = 0; k < i; ++k) x[i] -= lu(i, k) * x[k];
                x[i] /= lu(i, i);
            }
            for (int i = n - 1; i >= 0; --i) {
                for (int k = i + 1; k < n; ++k) x[i] -= lu(i, k) * x[k];
                inverse(i, c) = real(x[i]);
            }
        }
    } else {
        print("(/,/,/,' *** ERROR RETURN FROM INVM12 ***')");
    }
    if (tracing()) print("(/,' LEAVING INVM12')");
    return status;
}

}  // namespace datamanager
