/*
 * Sends each border of a part either into the shared square matrix or to the part's scratch file,
 * cut into batches that the solver can read back. The batch list, filled while writing, holds the
 * file positions that the reading functions go by. begin() comes first in a period, because it
 * drops that list and rewinds the files it needs; borders then arrive in order, and load() refuses
 * a part that is incomplete. The parts share one matrix, so loading one from its file overwrites
 * what stood there.
 */
#include "core/equations/left_hand_sides.h"

#include <algorithm>

#include "core/run_log.h"

namespace core {

std::int64_t rows_in_memory(std::int64_t unknowns, const SolverSettings& settings) {
    if (settings.method == SolverMethod::direct) return unknowns;
    // A setting larger than the matrix is cut down to it: 500 rows for 300 unknowns give 300.
    return std::min<std::int64_t>(unknowns,
                                  settings.method == SolverMethod::iterative ? settings.rows : settings.block);
}

// The column part stops above the diagonal and the row part includes it, so each diagonal entry is
// written once, from `row`. With first = 4, column j = 5 starts at r = 1, which is a(5, 5).
void CBORDR(MatrixView<cplx> a, const Borders<const cplx>& borders) {
    const std::int64_t first = borders.first, count = borders.count();
    for (std::int64_t r = 0; r < count; ++r)
        std::copy_n(borders.column.col(r).data(), first + r, a.col(first + r).data());
    // Column by column, so that the entries of a batch fill whole cache lines.
    for (std::int64_t j = 0; j < borders.end(); ++j)
        for (std::int64_t r = std::max<std::int64_t>(0, j - first); r < count; ++r) a(first + r, j) = borders.row(j, r);
}

// Keeps only a pointer to `memory`: the caller owns it, and it must hold rows_ * rows_ values
// before the first border arrives.
LeftHandSides::LeftHandSides(Size size, const SolverSettings& settings, Array<cplx>& memory, FirstPart first)
    : size_(size),
      settings_(settings),
      rows_(rows_in_memory(size.unknowns, settings)),
      memory_(&memory),
      first_(first) {
    for (int p = 0; p < size.parts; ++p) {
        Part& part = parts_.emplace_back();
        part.file = ScratchFile(size.unit + p);
        part.kept = ScratchFile(size.unit + p);
    }
}

/// Whether the first borders of a part are built in memory.
bool LeftHandSides::in_memory(int part) const {
    return part == 0 && first_ == FirstPart::in_memory && settings_.method != SolverMethod::in_blocks;
}

/// The border after `border` where a batch must end: at the last one in memory, at the end of a block.
std::int64_t LeftHandSides::next_cut(std::int64_t border) const {
    // With rows_ = 100, border 250 gives 300. In the last block this may lie beyond the matrix;
    // WRTLHS takes the minimum with the end of the borders.
    if (settings_.method == SolverMethod::in_blocks) return (border / rows_ + 1) * rows_;
    return border < rows_ ? rows_ : size_.unknowns;
}

Status LeftHandSides::begin() {
    buffer_size_ = 0;
    for (int p = 0; p < size_.parts; ++p) {
        Part& part = parts_[p];
        part.batches.clear();
        part.done = 0;
        // Only a part built in memory that fits there whole does without a file.
        const bool needs_file = !in_memory(p) || rows_ < size_.unknowns;
        if (needs_file)
            if (Status status = part.file.SCROPN(); !status.done()) return status;
    }
    return {};
}

Status LeftHandSides::WRTLHS(int p, const Borders<const cplx>& borders) {
    Part& part = parts_[p];
    // Borders 90 to 109 with a cut at 100 go as two batches of 10. Without the cut, a batch could
    // belong half to memory and half to the file, or to two blocks.
    while (part.done < borders.end()) {
        const std::int64_t begin = part.done - borders.first;
        const std::int64_t count = std::min(borders.end(), next_cut(part.done)) - part.done;
        const Borders<const cplx> batch{part.done, borders.row.block(0, begin, part.done + count, count),
                                        borders.column.block(0, begin, part.done + count, count)};
        if (in_memory(p) && part.done < rows_)
            CBORDR(memory(), batch);
        else if (!write(part, batch))
            return failure("Unable to write in scratch LHS file, UNIT=", part.file.unit());
        part.done += count;
    }
    return {};
}

bool LeftHandSides::write(Part& part, const Borders<const cplx>& borders) {
    // Rounds down to the start of the block: border 250 with rows_ = 100 gives 200.
    const std::int64_t block = settings_.method == SolverMethod::in_blocks ? borders.first / rows_ * rows_ : 0;
    const std::int64_t inside = borders.end() - block;
    // The position must be taken before the writes below move it.
    part.batches.push_back({borders.first, borders.end(), block, part.file.position()});
    // The outside and the inside of a batch are read separately, so the buffer needs room for the
    // larger pair only.
    buffer_size_ = std::max(buffer_size_, 2 * std::max(block, inside) * borders.count());
    return part.file.write(borders.row.block(0, 0, block, borders.count())) &&
           part.file.write(borders.column.block(0, 0, block, borders.count())) &&
           part.file.write(borders.row.block(block, 0, inside, borders.count())) &&
           part.file.write(borders.column.block(block, 0, inside, borders.count()));
}

bool LeftHandSides::read(int part, const Batch& batch, Array<cplx>& buffer, Outside& outside) {
    ScratchFile& file = parts_[part].file;
    file.seek(batch.position);
    const std::int64_t size = batch.block * batch.count();
    outside.left = {buffer.data(), batch.block, batch.count()};
    outside.above = {buffer.data() + size, batch.block, batch.count()};
    return file.read(MatrixView<cplx>(buffer.data(), 2 * size, 1));
}

bool LeftHandSides::read(int part, const Batch& batch, Array<cplx>& buffer, Borders<cplx>& inside) {
    ScratchFile& file = parts_[part].file;
    // Skips the two outside matrices, at two words for each complex value: block = 200 and 16
    // borders make 12800 words.
    file.seek(batch.position + 2 * 2 * batch.block * batch.count());
    const std::int64_t rows = batch.end - batch.block, size = rows * batch.count();
    inside = {
        batch.first - batch.block, {buffer.data(), rows, batch.count()}, {buffer.data() + size, rows, batch.count()}};
    return file.read(MatrixView<cplx>(buffer.data(), 2 * size, 1));
}

bool LeftHandSides::load(int p, Array<cplx>& buffer, std::int64_t block) {
    if (parts_[p].done < size_.unknowns) return false;
    if (in_memory(p)) return true;
    for (const Batch& batch : batches(p)) {
        // Passes over other blocks and, in point iteration, the batches after the first rows_
        // borders, which would not fit into the matrix.
        if (batch.block != block || batch.end - block > rows_) continue;
        Borders<cplx> borders;
        if (!read(p, batch, buffer, borders)) return false;
        CBORDR(memory(), borders);
    }
    return true;
}

Status LeftHandSides::WRSLHS(int part, std::span<int> pivots) {
    ScratchFile& file = parts_[part].kept;
    // Opening also goes back to the start, so a new save replaces the last one.
    if (Status status = file.SCROPN(); !status.done()) return status;
    if (file.write(memory()) && file.write(MatrixView<int>(pivots.data(), std::int64_t(pivots.size()), 1))) return {};
    return failure("Unable to write scratch LHS file, UNIT=", file.unit());
}

Status LeftHandSides::RDSLHS(int part, std::span<int> pivots) {
    ScratchFile& file = parts_[part].kept;
    file.rewind();
    // Same order and sizes as in WRSLHS, since the file holds no marks of its own.
    if (file.read(memory()) && file.read(MatrixView<int>(pivots.data(), std::int64_t(pivots.size()), 1))) return {};
    return failure("Unable to read scratch LHS file, UNIT=", file.unit());
}

}  // namespace core
