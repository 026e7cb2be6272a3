#include "numerics/dense.h"

#include <cmath>
#include <numeric>
#include <vector>

namespace numerics {

void IDENTM(MatrixView<real> a) {
    for (std::int64_t j = 0; j < a.cols; ++j)
        for (std::int64_t i = 0; i < a.rows; ++i) a(i, j) = i == j ? 1.0f : 0.0f;
}

void TRNSPM(MatrixView<real> a) {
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
    const int n = int(a.rows);
    if (n < 1) return {-1};
    std::iota(order.begin(), order.begin() + n, 0);
    for (int k = 0; k < n; ++k) {
        int largest = k;
        for (int i = k + 1; i < n; ++i)
            if (std::abs(a(order[i], k)) > std::abs(a(order[largest], k))) largest = i;
        std::swap(order[k], order[largest]);

        const int pivot = order[k];
        if (a(pivot, k) == 0) return {-2};
        for (int i = k + 1; i < n; ++i) {
            const int r = order[i];
            const real m = a(r, k) /= a(pivot, k);
            for (int j = k + 1; j < n; ++j) a(r, j) -= m * a(pivot, j);
        }
    }
    return {};
}

Status LUSOLV(MatrixView<const real> lu, std::span<const int> order, std::span<real> x, std::span<const real> b) {
    const int n = int(lu.rows);
    if (n < 1) return {-1};
    for (int i = 0; i < n; ++i) {
        const int r = order[i];
        real s = b[r];
        for (int j = 0; j < i; ++j) s -= lu(r, j) * x[order[j]];
        x[r] = s;
    }
    for (int i = n - 1; i >= 0; --i) {
        const int r = order[i];
        real s = x[r];
        for (int j = i + 1; j < n; ++j) s -= lu(r, j) * x[order[j]];
        if (lu(r, i) == 0) return {-2};
        x[r] = s / lu(r, i);
    }
    return {};
}

Status MATINV(MatrixView<const real> a, MatrixView<real> inverse) {
    const int n = int(a.rows);
    Matrix<real> lu = copy_of(a);
    std::vector<int> order(n);
    if (Status s = LUDEC(lu, order); !s.done()) return s;

    std::vector<real> x(n);
    for (int i = 0; i < n; ++i) {
        std::vector<real> unit(n);
        unit[i] = 1;
        if (Status s = LUSOLV(lu, order, x, unit); !s.done()) return s;
        for (int j = 0; j < n; ++j) inverse(j, i) = x[order[j]];
    }
    return {};
}

real DETLU(MatrixView<const real> a) {
    const int n = int(a.rows);
    Matrix<real> lu = copy_of(a);
    std::vector<int> order(n);
    if (!LUDEC(lu, order).done()) return 0;

    real product = 1;
    for (int k = 0; k < n; ++k) product *= lu(order[k], k);
    for (int k = 0; k < n; ++k)  // every exchange that sorts the pivot rows changes the sign
        while (order[k] != k) {
            std::swap(order[k], order[order[k]]);
            product = -product;
        }
    return product;
}

real DOTPRD(std::span<const real> x, std::span<const real> y) {
    return std::inner_product(x.begin(), x.end(), y.begin(), 0.0f);
}

void SSCAL(real factor, std::span<real> x) {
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
