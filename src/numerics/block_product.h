// Products of long columns, block by block: rounding errors stay those of a block.
#pragma once

#include "base/fixed.h"
#include "base/matrix.h"

namespace numerics {

/// sum = sum + transposed `a` times `b`, for few and long columns. They are read where they stand, which BLAS would
/// copy first. A thousand rows at a time keep single precision.
void add_product(MatrixView<const real> a, MatrixView<const real> b, MatrixView<double> sum);

/// Transposed `a` times neighbouring columns of `b`, where one block of rows after the other stands in `b`.
class BlockProduct {
public:
    BlockProduct(const Matrix<real>& a, const Matrix<real>& b, std::int64_t first_column, std::int64_t columns)
        : a_(a), b_(b.view().block(0, first_column, b.rows(), columns)), sum_(a.cols(), columns) {}

    /// Adds rows `first` and following of `a` times the first rows of `b`.
    void add(std::int64_t first, int rows) {
        if (sum_.values().empty()) return;
        add_product(a_.block(first, 0, rows, a_.cols), b_.block(0, 0, rows, b_.cols), sum_);
    }
    double operator()(std::int64_t i, std::int64_t j) const { return sum_(i, j); }

private:
    MatrixView<const real> a_, b_;
    Matrix<double> sum_;
};

}  // namespace numerics
