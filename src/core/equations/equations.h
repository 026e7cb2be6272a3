// Solves the panel equations of a period: every radiation mode and every heading of every symmetry part.
#pragma once

#include <span>

#include "base/matrix.h"
#include "base/status.h"
#include "core/equations/left_hand_sides.h"
#include "core/equations/panel_values.h"
#include "core/hull/symmetry.h"
#include "core/types.h"

namespace core {

/// What one call of SOLVE does.
struct SolveOptions {
    bool radiation = true, diffraction = true;
    real tolerance = 1e-6f;  ///< of the iterative solvers
    bool keep = false;       ///< the left-hand sides will be used again; not with block iteration
    bool again = false;      ///< an earlier call has kept them
    int tank = -1;           ///< panel of a filled tank whose potential is set to 0; -1: none. Direct solution only
};

/// Largest number of sweeps that a solution took; -1 after a direct one.
struct Iterations {
    int radiation = 0, diffraction = 0;
};

/// Right-hand sides that become solutions. The plan tells which part has which mode.
struct PanelProblem {
    const SymmetryPlan& plan;
    PanelValues values;
};

/// Solves the equations that `lhs` holds, for all problems at once; calls with `again` add to the iteration counts.
/// Reports what fails; after a failure no solution is of any use.
Status SOLVE(LeftHandSides& lhs, const SolveOptions& options, std::span<const PanelProblem> problems,
             Iterations& iterations);
Status SOLVE(const SymmetryPlan& plan, LeftHandSides& lhs, const SolveOptions& options, const PanelValues& values,
             Iterations& iterations);

/// LU factors in the place of a matrix; status 1 when it is singular.
Status CLUFAC(MatrixView<cplx> a, std::span<int> pivots);
/// Solves for all columns of `b` with these factors.
void CLUSOL(MatrixView<const cplx> factors, std::span<const int> pivots, MatrixView<cplx> b);

/// The same for a filled tank, whose equations settle the potential only up to a constant: the equation of panel `tank`
/// is replaced by "its potential is 0".
Status TNKFAC(MatrixView<cplx> a, std::span<int> pivots, int tank);
void TNKSOL(MatrixView<const cplx> factors, std::span<const int> pivots, int tank, MatrixView<cplx> b);

}  // namespace core
