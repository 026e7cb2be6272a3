// Products of long columns, block by block: rounding errors stay those of a block.
#pragma once

#include "numerics/lapack.h"

namespace numerics {

/// Transposed `a` times neighbouring columns of `b`. One block of rows after the other stands in `b`; the products are
/// summed in double precision.
class BlockProduct {
public:
    BlockProduct(const Matrix<real>& a, const Matrix<real>& b, std::int64_t first_column, std::int64_t columns)
        : a_(a), b_(b), first_column_(first_column), block_(a.cols(), columns), sum_(a.cols(), columns) {}

    /// Adds rows `first` and following of `a` times the first rows of `b`.
    void add(std::int64_t first, int rows) {
        if (block_.values().empty()) return;
        cblas_sgemm(CblasColMajor, CblasTrans, CblasNoTrans, int(block_.rows()), int(block_.cols()), rows, 1,
                    a_.data() + first, int(a_.rows()), &b_(0, first_column_), int(b_.rows()), 0, block_.data(),
                    int(block_.rows()));
        const std::span<const real> block = block_.values();
        const std::span<double> sum = sum_.values();
        for (std::size_t i = 0; i < sum.size(); ++i) sum[i] += double(block[i]);
    }
    double operator()(std::int64_t i, std::int64_t j) const { return sum_(i, j); }

private:
    const Matrix<real>&a_, &b_;
    std::int64_t first_column_;
    Matrix<real> block_;
    Matrix<double> sum_;
};

}  // namespace numerics
