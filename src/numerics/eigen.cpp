/*
 * Solves A x = lambda B x through LAPACK on copies, since its routines overwrite their matrices.
 * RSG takes the symmetric case and passes the eigenvalues on in LAPACK's order; EIGDGG takes
 * general matrices, filters the eigenvalues and sorts them itself. Both turn NaN and infinity away
 * before LAPACK sees them.
 */
#include "numerics/eigen.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "numerics/dense.h"
#include "numerics/lapack.h"

namespace numerics {
namespace {

// LAPACK may turn a NaN or infinity into plausible eigenvalues and report success.
bool finite(std::span<const double> values) {
    return std::ranges::all_of(values, [](double x) { return std::isfinite(x); });
}
bool finite_upper_triangle(MatrixView<const double> m) {
    for (std::int64_t j = 0; j < m.cols; ++j)
        if (!finite(m.col(j).first(std::size_t(j + 1)))) return false;
    return true;
}

}  // namespace

int RSG(MatrixView<const double> a, MatrixView<const double> b, std::span<double> values, MatrixView<double> vectors) {
    const int n = int(a.rows);
    const bool with_vectors = vectors.data != nullptr;
    if (n > int(values.size()) || (with_vectors && (vectors.rows < n || vectors.cols < n))) return 10 * n;
    if (n < 1) return 0;
    // The upper triangle is enough, as dsygv with "U" reads no more. B goes first, so its code
    // wins when both are bad.
    if (!finite_upper_triangle(b)) return 7 * n + 1;
    if (!finite_upper_triangle(a)) return 1;

    Matrix<double> z = copy_of(a), factor = copy_of(b);
    std::vector<double> work(34 * n);
    const int itype = 1, lwork = int(work.size());
    int info = 0;
    dsygv_(&itype, with_vectors ? "V" : "N", "U", &n, z.data(), &n, factor.data(), &n, values.data(), work.data(),
           &lwork, &info);
    // dsygv reports n + i when the leading block of order i in B is not positive definite. These
    // become one code: for n = 3, 5 turns into 22.
    if (info > n) return 7 * n + 1;
    if (info == 0 && with_vectors)
        for (int j = 0; j < n; ++j) std::ranges::copy(z.col(j), vectors.col(j).begin());
    return info;
}

Status EIGDGG(MatrixView<const double> a, MatrixView<const double> b, std::span<double> values,
              MatrixView<double> vectors) {
    const int n = int(a.rows);
    // Cleared first, so that the early returns and the dropped eigenvalues leave zeros.
    std::ranges::fill(values, 0.0);
    for (std::int64_t j = 0; j < vectors.cols; ++j) std::ranges::fill(vectors.col(j), 0.0);
    if (n < 1) return {};

    Matrix<double> a1 = copy_of(a), b1 = copy_of(b), right(n, n);
    if (!finite(a1.values()) || !finite(b1.values())) return {-1};
    std::vector<double> re(n), im(n), beta(n), work(8 * n + 16);
    const int lwork = int(work.size()), one = 1;
    int info = 0;
    dggev_("N", "V", &n, a1.data(), &n, b1.data(), &n, re.data(), im.data(), beta.data(), nullptr, &one, right.data(),
           &n, work.data(), &lwork, &info);
    if (info != 0) return {-1};

    struct Pair {
        double value = 0;
        int column = -1;  // none for an eigenvalue that is not kept
    };
    std::vector<Pair> pairs(n);
    for (int i = 0; i < n; ++i) {
        // The columns of a complex pair are the real and the imaginary part of a vector: two for the same value.
        const bool swings = std::abs(im[i]) <= re[i];
        // A product instead of a quotient, because beta is 0 for an infinite eigenvalue.
        const bool is_finite = beta[i] > std::numeric_limits<double>::epsilon() * re[i];
        if (re[i] > 0 && swings && is_finite) pairs[i] = {re[i] / beta[i], i};
    }
    // Dropped pairs keep the value 0 and so come before the kept, positive ones: 3, dropped, 1
    // becomes 0, 1, 3.
    std::ranges::stable_sort(pairs, {}, &Pair::value);
    for (int i = 0; i < n; ++i) {
        values[i] = pairs[i].value;
        if (pairs[i].column >= 0) std::ranges::copy(right.col(pairs[i].column), vectors.col(i).begin());
    }
    return {};
}

}  // namespace numerics
