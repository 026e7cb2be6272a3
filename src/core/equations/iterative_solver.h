// The iterative solver of the panel equations. With A = L + U, L the lower triangle or the lower block triangle, a
// sweep turns the residual r into the correction y = L^-1 r and the new residual -U y. After each sweep the solution
// moves along the correction, made orthogonal to all earlier ones, to where the residual is smallest: no other mix of
// all corrections has a smaller one. Few sweeps are enough: the diagonal (2 pi) dominates its row.
//
// All right-hand sides go through each sweep together: the matrix, which a sweep reads from end to end, costs far more
// than they do.
#pragma once

#include <span>

#include "base/matrix.h"
#include "base/status.h"
#include "core/equations/left_hand_sides.h"

namespace core {

/// How the solution of one right-hand side went.
struct SolutionReport {
    int sweeps = 0;  ///< -1 after a direct solution
    bool failed = false;
};

/// Makes a part ready for sweeps: the borders that fit into memory, or the factors of the diagonal blocks.
class Sweeps {
public:
    Sweeps(LeftHandSides& lhs, int part) : lhs_(lhs), part_(part) {}

    /// Reports a failure. The borders in memory can be kept for a later call, which then uses them `again`.
    Status prepare(bool keep, bool again);

    /// One sweep on the columns of `r`, which become the new residuals; `y` gets the corrections. False when a scratch
    /// file can't be read.
    bool operator()(MatrixView<cplx> r, MatrixView<cplx> y);

private:
    bool point_sweep(MatrixView<cplx> r, MatrixView<cplx> y);
    bool block_sweep(MatrixView<cplx> r, MatrixView<cplx> y);

    LeftHandSides& lhs_;
    int part_;
    Array<cplx> buffer_;
    ScratchFile factors_;
    Array<int> pivots_;
};

/// Solves for all columns of `b`, which become the solutions, in up to `max_sweeps` sweeps, until no residual is above
/// `tolerance` times the largest value of its right-hand side, whatever units that has. Status -1: no memory;
/// what else fails is in the reports. A solution that is not within the tolerance by then is kept, with a message.
Status ITRCC(Sweeps& sweeps, int max_sweeps, real tolerance, MatrixView<cplx> b, std::span<SolutionReport> reports);

}  // namespace core
