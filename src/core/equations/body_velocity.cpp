/*
 * Keeps the velocity influence of a period in a scratch file and multiplies it with source
 * strengths, so that no influence matrix has to be in memory as a whole. VWRITE appends batches of
 * borders and notes in `batches_` where they lie; BVEL follows that list part by part, reads one
 * component at a time and lets add_borders sum its share. begin() comes first in a period, and
 * BVEL after the last border.
 */
#include "core/equations/body_velocity.h"

#include <algorithm>

#include "core/run_log.h"
#include "numerics/lapack.h"

namespace core {

Status VelocityRows::begin() {
    batches_.clear();
    return file_.open() ? Status{} : failure("Error opening scratch file, subroutine WAVEGR, UNIT=", file_.unit());
}

Status VelocityRows::VWRITE(int part, const std::array<Borders<const cplx>, 3>& borders) {
    const std::int64_t end = borders[0].end(), count = borders[0].count();
    // The position is taken before writing, so it marks the x row block. Extents come from the x
    // borders, so y and z must have the same.
    batches_.push_back({part, borders[0].first, end, file_.position()});
    for (const Borders<const cplx>& b : borders) {
        if (file_.write(b.row.block(0, 0, end, count)) && file_.write(b.column.block(0, 0, end, count))) continue;
        ERRMSG(" Error writing scratch file from WAVEGR and VWRITE, UNIT=", file_.unit());
        return failure(" Check disk space and maximum number of files opened");
    }
    return {};
}

namespace {

/// Adds the share of some borders to the product of their matrix with `source`.
void add_borders(const Borders<cplx>& b, MatrixView<const cplx> source, MatrixView<cplx> product) {
    const std::int64_t count = b.count(), cols = source.cols;
    for (std::int64_t r = 0; r < count; ++r) {
        // Row border r reaches up to and including the diagonal, column border r stops above it.
        // Clearing the rest keeps elements from counting twice: with first = 4 and two borders, r
        // = 0 keeps row values 0 to 4 and column values 0 to 3.
        std::fill(b.row.col(r).begin() + b.first + r + 1, b.row.col(r).end(), cplx());
        std::fill(b.column.col(r).begin() + b.first + r, b.column.col(r).end(), cplx());
    }
    numerics::add_product(1, CblasTrans, b.row, source.block(0, 0, b.end(), cols),
                          product.block(b.first, 0, count, cols));
    // This adds to the rows of earlier batches too, so the product is complete only after the last
    // batch.
    numerics::add_product(1, CblasNoTrans, b.column, source.block(b.first, 0, count, cols),
                          product.block(0, 0, b.end(), cols));
}

/// One solution: its source strengths and the three columns of its velocities.
struct Solution {
    std::span<const cplx> source;
    MatrixView<cplx> velocity;
};

std::vector<Solution> solutions_of(const SymmetryPlan& plan, std::size_t part, const PanelValues& sources,
                                   const PanelValues& velocities) {
    std::vector<Solution> solutions;
    const auto add = [&](MatrixView<cplx> source, MatrixView<cplx> velocity, std::int64_t c) {
        solutions.push_back({source.col(c), velocity.block(0, 3 * c, velocity.rows, 3)});
    };
    if (sources.radiation.cols > 0)
        for (int mode : plan.parts[part].modes) add(sources.radiation, velocities.radiation, plan.solution[mode]);
    // Headings lie part after part: 6 columns in 2 parts make 3 headings, and part 1 has columns 3
    // to 5.
    const auto headings = sources.diffraction.cols / std::int64_t(plan.parts.size());
    for (std::int64_t h = 0; h < headings; ++h)
        add(sources.diffraction, velocities.diffraction, std::int64_t(part) * headings + h);
    return solutions;
}

}  // namespace

Status BVEL(const SymmetryPlan& plan, VelocityRows& rows, const PanelValues& sources, const PanelValues& velocities) {
    const auto unreadable = [&] {
        return failure(" Error reading scratch file for Rankine velocity, UNIT=", rows.file_.unit());
    };
    std::int64_t largest = 0;
    for (const VelocityRows::Batch& batch : rows.batches_)
        largest = std::max(largest, 2 * batch.end * (batch.end - batch.first));
    Array<cplx> buffer;
    bool room = buffer.try_resize(largest);

    for (std::size_t part = 0; part < plan.parts.size(); ++part) {
        const std::vector<Solution> solutions = solutions_of(plan, part, sources, velocities);
        if (solutions.empty()) continue;
        const auto n = std::int64_t(solutions[0].source.size()), count = std::int64_t(solutions.size());
        Matrix<cplx> source, velocity;  // of all x components, then y, then z
        // try_resize also zeroes `velocity`, to which add_borders only adds.
        room = room && source.try_resize(n, count) && velocity.try_resize(n, 3 * count);
        if (!room) return failure(" RAM too small to allocate BVEL arrays ");
        for (std::int64_t c = 0; c < count; ++c) std::ranges::copy(solutions[c].source, source.col(c).begin());

        std::int64_t done = 0;
        for (const VelocityRows::Batch& batch : rows.batches_) {
            if (batch.part != int(part)) continue;
            const std::int64_t width = batch.end - batch.first, size = batch.end * width;
            // Batches of different parts may alternate in the file. After the seek, x, y and z
            // follow each other as VWRITE put them down.
            rows.file_.seek(batch.position);
            for (int k = 0; k < 3; ++k) {
                if (!rows.file_.read(MatrixView<cplx>(buffer.data(), 2 * size, 1))) return unreadable();
                add_borders({batch.first, {buffer.data(), batch.end, width}, {buffer.data() + size, batch.end, width}},
                            source, velocity.view().block(0, k * count, n, count));
            }
            done = batch.end;
        }
        // Borders that stop short of n would leave shares out of the sums.
        if (done < n) return unreadable();
        // From columns by component to three for each solution: of 4 solutions, number 1 collects
        // columns 1, 5 and 9.
        for (std::int64_t c = 0; c < count; ++c)
            for (int k = 0; k < 3; ++k)
                std::ranges::copy(velocity.col(k * count + c), solutions[c].velocity.col(k).begin());
    }
    return {};
}

}  // namespace core
