// The store that takes the left-hand sides of a period from the influence stage and gives them to the solver.
//
//     Array<cplx> memory;                                          // one for the run
//     const auto rows = rows_in_memory(panels, settings);
//     if (!memory.try_resize(rows * rows)) ...
//     LeftHandSides lhs({panels, parts, 64}, settings, memory);
//     each period:  lhs.begin();  lhs.WRTLHS(part, borders) until every part is complete;  SOLVE(...)
//
// Memory holds one square matrix: the whole left-hand side of the part that is being solved (direct solution), as many
// of its first borders as the settings allow (point iteration), or one diagonal block (block iteration). The first part
// is built there. All else waits in scratch files.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "base/matrix.h"
#include "base/status.h"
#include "core/equations/scratch.h"
#include "core/types.h"

namespace core {

/// Size of the square matrix in memory.
std::int64_t rows_in_memory(std::int64_t unknowns, const SolverSettings& settings);

/// Puts borders into a matrix.
void CBORDR(MatrixView<cplx> a, const Borders<const cplx>& borders);

/// The left-hand sides of all symmetry parts of one formulation.
class LeftHandSides {
public:
    struct Size {
        std::int64_t unknowns = 0;
        int parts = 1;
        int unit = 64;  ///< number of the first scratch file, for the messages
    };
    enum class FirstPart {
        in_memory,  ///< built in `memory`, which nobody else may use until SOLVE has returned
        on_file,    ///< as the others: for a second formulation that shares the memory
    };

    LeftHandSides(Size size, const SolverSettings& settings, Array<cplx>& memory,
                  FirstPart first = FirstPart::in_memory);

    /// Before the first border of a period.
    Status begin();

    /// Takes the next borders of a part. They come in order, in batches of any number; diagonals are plain values.
    Status WRTLHS(int part, const Borders<const cplx>& borders);

    // The rest serves the solver.

    const Size& size() const { return size_; }
    const SolverSettings& settings() const { return settings_; }
    MatrixView<cplx> memory() { return {memory_->data(), rows_, rows_}; }

    /// A batch on file. With block iteration it lies in one block, which begins at `block`: what stands left of the
    /// block and above it comes first in the file, then the borders of the block itself. Else `block` is 0.
    struct Batch {
        std::int64_t first = 0, end = 0, block = 0;
        std::int64_t position = 0;

        std::int64_t count() const { return end - first; }
    };
    const std::vector<Batch>& batches(int part) const { return parts_[part].batches; }

    /// The parts of a batch, in `buffer`: false when they can't be read.
    struct Outside {
        MatrixView<cplx> left, above;  ///< left(j, r) = A(first + r, j), above(j, r) = A(j, first + r), j < block
    };
    bool read(int part, const Batch& batch, Array<cplx>& buffer, Outside& outside);
    bool read(int part, const Batch& batch, Array<cplx>& buffer, Borders<cplx>& inside);  ///< counted from the block
    /// Values that the buffer must hold for any batch.
    std::int64_t buffer_size() const { return buffer_size_; }

    /// Brings into memory what belongs there of a part, or the diagonal block that begins at `block`.
    bool load(int part, Array<cplx>& buffer, std::int64_t block = 0);

    /// Saves the matrix in memory and its pivots for a later call, and brings them back.
    Status WRSLHS(int part, std::span<int> pivots);
    Status RDSLHS(int part, std::span<int> pivots);

private:
    struct Part {
        ScratchFile file, kept;
        std::vector<Batch> batches;
        std::int64_t done = 0;  ///< borders that have come
    };

    bool in_memory(int part) const;
    std::int64_t next_cut(std::int64_t border) const;
    bool write(Part& part, const Borders<const cplx>& borders);

    Size size_;
    SolverSettings settings_;
    std::int64_t rows_ = 0, buffer_size_ = 0;
    Array<cplx>* memory_;
    FirstPart first_;
    std::vector<Part> parts_;
};

}  // namespace core
