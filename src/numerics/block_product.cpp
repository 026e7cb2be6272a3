// The sums of a tile of columns stay in registers, as many as the machine has. src/CMakeLists.txt has the compiler
// options that let the sums vectorise.
#include "numerics/block_product.h"

namespace numerics {
namespace {

/// Products of `m` columns from `i` on with `n` columns from `j` on.
template <int m, int n>
[[gnu::always_inline]] inline void add_tile(const MatrixView<const real>& a, std::int64_t i,
                                            const MatrixView<const real>& b, std::int64_t j,
                                            const MatrixView<double>& sum) {
    const real* __restrict x = a.data + i * a.ld;
    const real* __restrict y = b.data + j * b.ld;
    const std::int64_t rows = a.rows, x_ld = a.ld, y_ld = b.ld;
    real tile[m][n] = {};
    for (std::int64_t row = 0; row < rows; ++row)
        for (int p = 0; p < m; ++p)
            for (int q = 0; q < n; ++q) tile[p][q] += x[row + p * x_ld] * y[row + q * y_ld];
    for (int p = 0; p < m; ++p)
        for (int q = 0; q < n; ++q) sum(i + p, j + q) += double(tile[p][q]);
}

template <int m, int n>
[[gnu::always_inline]] inline void add_columns(const MatrixView<const real>& a, const MatrixView<const real>& b,
                                               std::int64_t j, const MatrixView<double>& sum) {
    std::int64_t i = 0;
    for (; i + m <= a.cols; i += m) add_tile<m, n>(a, i, b, j, sum);
    for (; i < a.cols; ++i) add_tile<1, n>(a, i, b, j, sum);
}

template <int m, int n>
[[gnu::always_inline]] inline void add_all(const MatrixView<const real>& a, const MatrixView<const real>& b,
                                           const MatrixView<double>& sum) {
    std::int64_t j = 0;
    for (; j + n <= b.cols; j += n) add_columns<m, n>(a, b, j, sum);
    for (; j < b.cols; ++j) add_columns<m, 1>(a, b, j, sum);
}

// The program takes the one that fits the machine. Compilers that can't have it choose, and other processors than x86,
// have the last one alone.
using In = MatrixView<const real>;
using Out = MatrixView<double>;
#if defined __x86_64__ && !defined __clang__
[[gnu::target("arch=x86-64-v4")]] void add_on_machine(const In& a, const In& b, const Out& sum) {
    add_all<6, 4>(a, b, sum);
}
[[gnu::target("arch=x86-64-v3")]] void add_on_machine(const In& a, const In& b, const Out& sum) {
    add_all<4, 3>(a, b, sum);
}
[[gnu::target("default")]]
#endif
void add_on_machine(const In& a, const In& b, const Out& sum) {
    add_all<4, 3>(a, b, sum);
}

}  // namespace

void add_product(MatrixView<const real> a, MatrixView<const real> b, MatrixView<double> sum) {
    add_on_machine(a, b, sum);
}

}  // namespace numerics
