#include "core/equations/iterative_solver.h"

#include <algorithm>
#include <cmath>

#include "core/run_log.h"
#include "numerics/lapack.h"

namespace core {

namespace {

constexpr std::int64_t strip = 64;  // borders of the matrix in memory that are taken at once

/// Borders as a sweep takes them, from the matrix in memory or from a batch on file.
struct Strip {
    CBLAS_TRANSPOSE op;            ///< how `left` and `lower` are stored
    MatrixView<const cplx> left;   ///< before the diagonal square
    MatrixView<const cplx> lower;  ///< the square with the diagonal and what lies below it
    MatrixView<const cplx> above;  ///< above the square
    MatrixView<const cplx> upper;  ///< the square with what lies above the diagonal
};

void sweep_strip(const Strip& s, std::int64_t first, MatrixView<cplx> r, MatrixView<cplx> y) {
    const std::int64_t count = s.lower.cols;
    const cplx one = 1, minus_one = -1;
    const MatrixView<cplx> here = y.block(first, 0, count, y.cols);
    const MatrixView<cplx> rest = r.block(first, 0, count, r.cols);
    for (std::int64_t c = 0; c < y.cols; ++c) std::copy_n(rest.col(c).data(), count, here.col(c).data());
    numerics::add_product(-1, s.op, s.left, y.block(0, 0, first, y.cols), here);
    cblas_ctrsm(CblasColMajor, CblasLeft, s.op == CblasTrans ? CblasUpper : CblasLower, s.op, CblasNonUnit, int(count),
                int(y.cols), &one, s.lower.data, int(s.lower.ld), here.data, int(here.ld));

    numerics::add_product(-1, CblasNoTrans, s.above, here, r.block(0, 0, first, r.cols));
    // What lies above the diagonal is an upper triangle that begins one column to the right.
    for (std::int64_t c = 0; c < y.cols; ++c) {
        std::copy_n(here.col(c).data() + 1, count - 1, rest.col(c).data());
        rest(count - 1, c) = 0;
    }
    if (count > 1)
        cblas_ctrmm(CblasColMajor, CblasLeft, CblasUpper, CblasNoTrans, CblasNonUnit, int(count - 1), int(y.cols),
                    &minus_one, s.upper.data + s.upper.ld, int(s.upper.ld), rest.data, int(rest.ld));
}

}  // namespace

Status Sweeps::prepare(bool keep, bool again) {
    const auto no_memory = [] { return failure(" RAM too small. Allocation error in SOLVE "); };
    const auto no_file = [] { return failure(" Error reading LHS scratch file in SOLVE "); };
    if (!buffer_.try_resize(lhs_.buffer_size())) return no_memory();
    if (lhs_.settings().method == SolverMethod::iterative) {
        if (again) return lhs_.RDSLHS(part_, {});
        if (!lhs_.load(part_, buffer_)) return no_file();
        return keep ? lhs_.WRSLHS(part_, {}) : Status{};
    }

    const std::int64_t n = lhs_.size().unknowns, size = lhs_.memory().rows;
    if (!pivots_.try_resize(n)) return no_memory();
    factors_ = ScratchFile(lhs_.size().unit + lhs_.size().parts + 3);
    if (Status status = factors_.SCROPN(); !status.done()) return status;
    bool singular = false;
    for (std::int64_t block = 0; block < n; block += size) {
        const std::int64_t count = std::min(size, n - block);
        const MatrixView<cplx> a = lhs_.memory().block(0, 0, count, count);
        if (!lhs_.load(part_, buffer_, block)) return no_file();
        singular |= numerics::lu_factor(a, {pivots_.data() + block, std::size_t(count)}) != 0;
        if (!factors_.write(a)) return failure("Error writing scratch LHS file, UNIT=", factors_.unit());
    }
    return singular ? failure(" Error in block iteration: left-hand-side is singular ", part_ + 1) : Status{};
}

bool Sweeps::operator()(MatrixView<cplx> r, MatrixView<cplx> y) {
    return lhs_.settings().method == SolverMethod::iterative ? point_sweep(r, y) : block_sweep(r, y);
}

bool Sweeps::point_sweep(MatrixView<cplx> r, MatrixView<cplx> y) {
    const MatrixView<const cplx> a = lhs_.memory();
    for (std::int64_t first = 0; first < a.rows; first += strip) {
        const std::int64_t count = std::min(strip, a.rows - first);
        const MatrixView<const cplx> square = a.block(first, first, count, count);
        sweep_strip({CblasNoTrans, a.block(first, 0, count, first), square, a.block(0, first, first, count), square},
                    first, r, y);
    }
    for (const LeftHandSides::Batch& batch : lhs_.batches(part_)) {
        if (batch.end <= a.rows) continue;  // stands in memory
        Borders<cplx> b;
        if (!lhs_.read(part_, batch, buffer_, b)) return false;
        const std::int64_t first = b.first, count = b.count();
        sweep_strip({CblasTrans, b.row.block(0, 0, first, count), b.row.block(first, 0, count, count),
                     b.column.block(0, 0, first, count), b.column.block(first, 0, count, count)},
                    first, r, y);
    }
    return true;
}

bool Sweeps::block_sweep(MatrixView<cplx> r, MatrixView<cplx> y) {
    const std::int64_t n = r.rows, size = lhs_.memory().rows;
    const std::vector<LeftHandSides::Batch>& batches = lhs_.batches(part_);
    LeftHandSides::Outside outside;
    factors_.rewind();
    auto batch = batches.begin();
    for (std::int64_t block = 0; block < n; block += size) {
        const std::int64_t count = std::min(size, n - block);
        const MatrixView<cplx> here = y.block(block, 0, count, y.cols);
        for (std::int64_t c = 0; c < y.cols; ++c) {
            std::copy_n(r.col(c).data() + block, count, here.col(c).data());
            std::fill_n(r.col(c).data() + block, count, cplx());
        }
        const auto begin = batch;
        for (; batch != batches.end() && batch->block == block; ++batch) {
            if (block == 0) continue;
            if (!lhs_.read(part_, *batch, buffer_, outside)) return false;
            numerics::add_product(-1, CblasTrans, outside.left, y.block(0, 0, block, y.cols),
                                  y.block(batch->first, 0, batch->count(), y.cols));
        }
        const MatrixView<cplx> factors = lhs_.memory().block(0, 0, count, count);
        if (!factors_.read(factors)) return false;
        numerics::lu_solve<cplx>(factors, {pivots_.data() + block, std::size_t(count)}, here);
        for (auto b = begin; block > 0 && b != batch; ++b) {
            if (!lhs_.read(part_, *b, buffer_, outside)) return false;
            numerics::add_product(-1, CblasNoTrans, outside.above, y.block(b->first, 0, b->count(), y.cols),
                                  r.block(0, 0, block, r.cols));
        }
    }
    return true;
}

namespace {

/// What is kept of all right-hand sides while they are solved. `image` is A times `direction`, and the images of one
/// right-hand side are orthonormal.
struct Search {
    std::int64_t n = 0, columns = 0;
    Array<cplx> direction, image;

    bool allocate(std::int64_t unknowns, std::int64_t count, int vectors) {
        n = unknowns;
        columns = count;
        // Zeroed memory costs nothing until it is touched, and few runs need all vectors.
        return direction.try_resize(n * columns * vectors) && image.try_resize(n * columns * vectors);
    }
    /// Takes a correction `y` that changes the residual by -`change`, as vector number `k`, orthogonal to the earlier
    /// ones. False when it depends on them.
    bool add(std::int64_t column, std::int64_t k, std::span<const cplx> y, std::span<const cplx> change);

    /// Moves `x` to where the residual is smallest. It goes along all `count` directions, not only the last one, since
    /// rounding leaves something to do along the earlier ones.
    void step(std::int64_t column, std::int64_t count, std::span<cplx> x, std::span<cplx> residual);

private:
    /// The vectors of a right-hand side, a column each.
    MatrixView<cplx> of(Array<cplx>& store, std::int64_t column, std::int64_t vectors) {
        return {store.data() + column * n, n, vectors, columns * n};
    }
};

/// y += factor op(a) x. With CblasNoTrans the library may look at one value behind the end of x, which must exist.
void add_product(CBLAS_TRANSPOSE op, cplx factor, MatrixView<const cplx> a, const cplx* x, cplx* y) {
    const cplx one = 1;
    if (a.cols > 0)
        cblas_cgemv(CblasColMajor, op, int(a.rows), int(a.cols), &factor, a.data, int(a.ld), x, 1, &one, y, 1);
}

bool Search::add(std::int64_t column, std::int64_t k, std::span<const cplx> y, std::span<const cplx> change) {
    const MatrixView<cplx> p = of(direction, column, k), q = of(image, column, k);
    cplx* const new_p = p.data + k * p.ld;
    cplx* const new_q = q.data + k * q.ld;
    std::ranges::copy(y, new_p);
    std::ranges::copy(change, new_q);
    const real size = cblas_scnrm2(int(n), new_q, 1);
    for (int pass = 0; pass < 2; ++pass) {  // the second one removes what rounding left
        std::vector<cplx> overlap(std::size_t(k) + 1);
        add_product(CblasConjTrans, 1, q, new_q, overlap.data());
        add_product(CblasNoTrans, -1, q, overlap.data(), new_q);
        add_product(CblasNoTrans, -1, p, overlap.data(), new_p);
    }
    const real rest = cblas_scnrm2(int(n), new_q, 1);
    if (!(rest > 1e-6f * size) || !std::isfinite(rest)) return false;
    cblas_csscal(int(n), 1 / rest, new_q, 1);
    cblas_csscal(int(n), 1 / rest, new_p, 1);
    return true;
}

void Search::step(std::int64_t column, std::int64_t count, std::span<cplx> x, std::span<cplx> residual) {
    std::vector<cplx> length(std::size_t(count) + 1);
    add_product(CblasConjTrans, 1, of(image, column, count), residual.data(), length.data());
    add_product(CblasNoTrans, -1, of(image, column, count), length.data(), residual.data());
    add_product(CblasNoTrans, 1, of(direction, column, count), length.data(), x.data());
}

real largest(std::span<const cplx> values) {
    double most2 = 0;  // squares of single precision fit into double
    for (const cplx value : values) most2 = std::max(most2, std::norm(cplxd(value)));
    return real(std::sqrt(most2));
}

}  // namespace

Status ITRCC(Sweeps& sweeps, int max_sweeps, real tolerance, MatrixView<cplx> b, std::span<SolutionReport> reports) {
    const std::int64_t n = b.rows;
    Search search;
    Matrix<cplx> residual, r, y;
    if (!search.allocate(n, b.cols, max_sweeps) || !residual.try_resize(n, b.cols) || !r.try_resize(n, b.cols) ||
        !y.try_resize(n, b.cols))
        return failure(" RAM too small. Allocation error in SOLVE ");

    std::vector<std::int64_t> open;  // columns that go on
    std::vector<real> size(std::size_t(b.cols));
    for (std::int64_t c = 0; c < b.cols; ++c) {
        reports[c].sweeps = 1;
        if (std::ranges::all_of(b.col(c), [](cplx value) { return value == cplx(); })) continue;
        open.push_back(c);
        size[c] = largest(b.col(c));
        std::copy_n(b.col(c).data(), n, residual.col(c).data());
        std::ranges::fill(b.col(c), cplx());
    }

    for (int k = 0; !open.empty(); ++k) {
        const auto count = std::int64_t(open.size());
        for (std::int64_t i = 0; i < count; ++i) std::copy_n(residual.col(open[i]).data(), n, r.col(i).data());
        if (!sweeps(r.view().block(0, 0, n, count), y.view().block(0, 0, n, count))) {
            ERRMSG(" Error reading LHS scratch file in ITRCC ");
            for (std::int64_t c : open) reports[c] = {k + 1, true};
            return {};
        }
        std::vector<std::int64_t> going_on;
        for (std::int64_t i = 0; i < count; ++i) {
            const std::int64_t c = open[i];
            SolutionReport& report = reports[c];
            report.sweeps = k + 1;
            // The sweep changed the residual by -A y.
            const std::span<cplx> rest = residual.col(c), change = r.col(i);
            for (std::size_t j = 0; j < rest.size(); ++j) change[j] = rest[j] - change[j];
            if (!search.add(c, k, y.col(i), change)) {
                ERRMSG(" Error in iterative solver: residual matrix is singular ");
                report.failed = true;
                continue;
            }
            search.step(c, k + 1, b.col(c), rest);
            if (largest(rest) < tolerance * size[c]) continue;
            if (k + 1 == max_sweeps)
                ERRMSG(doubt::iteration.text);
            else
                going_on.push_back(c);
        }
        open = std::move(going_on);
    }
    return {};
}

}  // namespace core
