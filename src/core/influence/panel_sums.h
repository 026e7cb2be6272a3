// Sums over many panels, of several influences each of which has strengths of its own:
//
//     sum(point, column) = sum over influences k, images and panels j of influence_k(point, j) strength_k(j, column)
//
// The images of a panel are taken as images of the point. A column belongs to a symmetry class, which has the signs.
#pragma once

#include <functional>
#include <span>
#include <utility>
#include <vector>

#include "base/matrix.h"
#include "base/status.h"
#include "core/influence/influence_loops.h"

namespace core {

/// Matrices whose columns stand side by side in the sums.
class SumColumns {
public:
    /// Tells where the columns of `matrix` begin.
    std::int64_t add(Matrix<cplx>& matrix) {
        all_.push_back({&matrix, columns_});
        return std::exchange(columns_, columns_ + matrix.cols());
    }
    std::int64_t columns() const { return columns_; }
    /// Adds the sums to their matrices.
    void take(const Matrix<cplx>& sums) const;

private:
    std::vector<std::pair<Matrix<cplx>*, std::int64_t>> all_;
    std::int64_t columns_ = 0;
};

class PanelSums {
public:
    /// Most panels that are evaluated together.
    static constexpr int max_run = 256;

    PanelSums(int influences, std::int64_t panels, const std::vector<int>& images, std::int64_t columns);

    /// Calls `give` for each panel, to add its strengths. The first one comes twice: only what it has strengths for
    /// gets room, and that is the same for all panels.
    void fill(const std::function<void(std::int64_t panel)>& give);
    /// Adds to a strength, for `give` alone. `type` is the class of the column.
    void add(int influence, std::int64_t panel, std::int64_t column, int type, cplx strength);

    /// Fills a plane for each influence with those of `count` panels from `first` on, at `p`.
    using Evaluate = std::function<Status(const Vec3& p, std::int64_t first, int count, std::span<const Plane> to)>;

    /// Adds the sums at all points (rows).
    Status sum(std::span<const Vec3> points, const Evaluate& evaluate, MatrixView<cplx> to) const;

private:
    /// Neighbouring columns of a class that an influence has strengths for.
    struct Block {
        int type = 1, influence = 0;
        std::int64_t first = 0, end = 0;
    };
    std::vector<Block> blocks() const;
    /// Where the strengths of a run of panels stand for a column.
    std::int64_t place(std::int64_t run, int influence, std::int64_t column) const {
        return 2 * (run * used_ + place_(column, influence));
    }

    int influences_;
    std::int64_t panels_, runs_;
    const std::vector<int> images_;
    Matrix<std::uint8_t> type_;   ///< of each column (row) for each influence; 0 where it has no strengths
    Matrix<std::int64_t> place_;  ///< of those with strengths, an influence after the other
    std::int64_t used_ = 0;       ///< how many there are of these
    Matrix<real> strengths_;  ///< run after run, two columns for each one; real parts of a run, then its imaginary ones
};

}  // namespace core
