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

/// The level of the potential in a filled tank, which the equations leave free unless the potential is odd about a
/// plane of symmetry that cuts the tank.
struct TankLevel {
    int panel = -1;                       ///< whose potential is set to 0; -1: there is no tank
    std::array<bool, 2> cut{true, true};  ///< by the planes x = 0 and y = 0

    /// For a part by its type.
    bool free(int part) const {
        const auto settled = [&](std::size_t plane, int image) { return cut[plane] && image_sign(part, image) < 0; };
        return panel >= 0 && !settled(0, 2) && !settled(1, 4);
    }
};

/// What one call of SOLVE does.
struct SolveOptions {
    bool radiation = true, diffraction = true;
    real tolerance = 1e-6f;  ///< of the iterative solvers
    bool keep = false;       ///< the left-hand sides will be used again; not with block iteration
    bool again = false;      ///< an earlier call has kept them
    TankLevel tank = {};     ///< direct solution only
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
