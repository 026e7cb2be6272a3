// Gauss quadrature by the method of Golub and Welsch: the nodes are the eigenvalues of the symmetric tridiagonal matrix
// of the recurrence of the orthogonal polynomials, the weights come from the first components of its eigenvectors.
#pragma once

#include <span>
#include <vector>

namespace numerics {

/// Weight functions. Any other value counts as `legendre`.
enum class GaussKind {
    legendre = 1,    // 1 on (-1, 1)
    chebyshev1 = 2,  // 1 / sqrt(1 - x^2) on (-1, 1)
    chebyshev2 = 3,  // sqrt(1 - x^2) on (-1, 1)
    hermite = 4,     // exp(-x^2)
    jacobi = 5,      // (1 - x)^alpha (1 + x)^beta on (-1, 1)
    laguerre = 6,    // x^alpha exp(-x) on (0, inf)
};

struct GaussRule {
    std::vector<double> nodes, weights;  // nodes ascending
};

/// The rule of `n` points. One fixed node gives a Gauss-Radau rule, two a Gauss-Lobatto rule.
GaussRule GAUSSQ(GaussKind kind, int n, double alpha = 0, double beta = 0, std::span<const double> fixed_nodes = {});

}  // namespace numerics
