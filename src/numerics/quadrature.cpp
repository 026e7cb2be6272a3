/*
 * Builds Gauss quadrature rules from the eigenvalues of a tridiagonal matrix. GQCLAS fills the
 * matrix and the integral of the weight function, fix_nodes alters its end when nodes are
 * prescribed, and GAUSSQ hands it to LAPACK. The eigenvalues are the nodes, and the first
 * components of the eigenvectors give the weights. Nodes must be fixed before dstev, which
 * overwrites the matrix.
 */
#include "numerics/quadrature.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "numerics/lapack.h"
#include "numerics/special_functions.h"

namespace numerics {
namespace {

/// Recurrence of the orthogonal polynomials as a tridiagonal matrix.
struct Recurrence {
    // beside[i] couples rows i and i + 1, so the last of its n entries is not used.
    std::vector<double> diagonal, beside;
    double weight;  // integral of the weight function
};

void jacobi(double alpha, double beta, Recurrence& r) {
    const double ab = alpha + beta, difference = beta * beta - alpha * alpha;
    r.weight = std::pow(2, ab + 1) * DGAMMA(alpha + 1) * DGAMMA(beta + 1) / DGAMMA(ab + 2);
    for (std::size_t k = 0; k < r.diagonal.size(); ++k) {
        const double i = double(k + 1), s = 2 * i + ab;
        // In the first terms a factor that may vanish is cancelled.
        r.diagonal[k] = k == 0 ? (beta - alpha) / s : difference / ((s - 2) * s);
        // At k = 0 the factor 1 + ab cancels against s - 1, both zero for alpha + beta = -1. With
        // alpha = beta = -0.5 this gives sqrt(0.5), as for chebyshev1.
        r.beside[k] = k == 0 ? std::sqrt(4 * (1 + alpha) * (1 + beta) / ((s + 1) * s * s))
                             : std::sqrt(4 * i * (i + alpha) * (i + beta) * (i + ab) / ((s * s - 1) * s * s));
    }
}

Recurrence GQCLAS(GaussKind kind, int n, double alpha, double beta) {
    constexpr double pi = std::numbers::pi;
    Recurrence r{std::vector<double>(n), std::vector<double>(n), 0};
    // Leaves the diagonal at zero, as suits a weight function symmetric about 0; laguerre sets its
    // own afterwards.
    const auto fill = [&](double weight, auto off_diagonal) {
        r.weight = weight;
        for (int i = 1; i <= n; ++i) r.beside[i - 1] = off_diagonal(double(i));
    };
    switch (kind) {
        case GaussKind::chebyshev1:
            fill(pi, [](double i) { return i == 1 ? std::sqrt(0.5) : 0.5; });
            break;
        case GaussKind::chebyshev2:
            fill(pi / 2, [](double) { return 0.5; });
            break;
        case GaussKind::hermite:
            fill(std::sqrt(pi), [](double i) { return std::sqrt(i / 2); });
            break;
        case GaussKind::jacobi:
            jacobi(alpha, beta, r);
            break;
        case GaussKind::laguerre:
            fill(DGAMMA(alpha + 1), [&](double i) { return std::sqrt(i * (i + alpha)); });
            for (int i = 1; i <= n; ++i) r.diagonal[i - 1] = 2 * i - 1 + alpha;
            break;
        default:
            fill(2, [](double i) { return i / std::sqrt(4 * i * i - 1); });
    }
    return r;
}

/// Last component of the solution of (J - shift) x = e(n), with J the recurrence without its last row and column.
double GBSLVE(double shift, const Recurrence& r) {
    // Elimination from the top: only the last entry of e(n) is nonzero, so the last component is
    // one over the last pivot.
    double a = r.diagonal[0] - shift;
    for (std::size_t i = 1; i + 1 < r.diagonal.size(); ++i)
        a = r.diagonal[i] - shift - r.beside[i - 1] * r.beside[i - 1] / a;
    return 1 / a;
}

/// Changes the end of the recurrence so that the given numbers become nodes.
void fix_nodes(std::span<const double> fixed, Recurrence& r) {
    const std::size_t n = r.diagonal.size();
    if (fixed.empty()) return;
    if (n == 1) {
        r.diagonal[0] = fixed[0];
    } else if (fixed.size() == 1) {
        // Makes the last pivot of J - fixed[0] vanish. For the default kind, n = 2 and node -1
        // this is 1/3 - 1 = -2/3, and the nodes become -1 and 1/3.
        r.diagonal[n - 1] = GBSLVE(fixed[0], r) * r.beside[n - 2] * r.beside[n - 2] + fixed[0];
    } else {
        // Two conditions settle both the last diagonal entry and its coupling. For the default
        // kind, n = 2 and nodes -1 and 1, gamma and t are 1 and the diagonal is 0. The two nodes
        // must differ, or t is 0 / 0.
        const double gamma = GBSLVE(fixed[0], r), t = (fixed[0] - fixed[1]) / (GBSLVE(fixed[1], r) - gamma);
        r.beside[n - 2] = std::sqrt(t);
        r.diagonal[n - 1] = fixed[0] + gamma * t;
    }
}

}  // namespace

GaussRule GAUSSQ(GaussKind kind, int n, double alpha, double beta, std::span<const double> fixed_nodes) {
    if (n < 1) return {};
    Recurrence r = GQCLAS(kind, n, alpha, beta);
    fix_nodes(fixed_nodes, r);

    GaussRule rule{std::move(r.diagonal), std::vector<double>(n)};
    Matrix<double> vectors(n, n);
    std::vector<double> work(2 * n);
    int info = 0;
    dstev_("V", &n, rule.nodes.data(), r.beside.data(), vectors.data(), &n, work.data(), &info);
    // The eigenvectors have unit length, so the weights add up to r.weight.
    for (int i = 0; i < n; ++i) rule.weights[i] = r.weight * vectors(0, i) * vectors(0, i);
    // The rule has no status, so NaN weights carry a failed iteration into the sums made with
    // them.
    if (info != 0) std::ranges::fill(rule.weights, std::numeric_limits<double>::quiet_NaN());
    return rule;
}

}  // namespace numerics
