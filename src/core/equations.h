// The panel equations of a period: the store that takes their left-hand sides from the influence stage, and the solver.
//
//     Array<cplx> memory;                                    // one for the run
//     if (!memory.try_resize(n * n)) ...                     // n = rows_in_memory(panels, settings)
//     LeftHandSides lhs({panels, parts, 64}, settings, memory);
//     ... each period:   lhs.begin();   lhs.WRTLHS(part, borders) until every part is complete;   SOLVE(...)
//
// The first part is built where it will be solved; the others wait in scratch files, since only one left-hand side,
// or as much of it as the settings allow, is in memory at a time.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "base/matrix.h"
#include "base/status.h"
#include "core/panel_values.h"
#include "core/scratch.h"
#include "core/types.h"

namespace core {

/// Size of the square matrix that the settings keep in memory.
std::int64_t rows_in_memory(std::int64_t unknowns, const SolverSettings& settings);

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

private:
    Size size_;
    SolverSettings settings_;
    Array<cplx>* memory_;
    FirstPart first_;
};

/// The influence of source strengths on the velocities, x, y and z, in every symmetry part.
class VelocityRows {
public:
    VelocityRows(std::int64_t unknowns, int parts, int unit = 62);

    /// Before the first border of a period.
    Status begin();

    /// Takes the next borders of a part, one matrix for each component.
    Status VWRITE(int part, const std::array<Borders<const cplx>, 3>& borders);

private:
    std::int64_t unknowns_;
    int parts_;
    ScratchFile file_;
};

/// What one call of SOLVE does.
struct SolveOptions {
    bool radiation = true, diffraction = true;
    real tolerance = 1e-6f;  ///< of the iterative solvers
    bool keep = false;       ///< the left-hand sides will be used again
    bool again = false;      ///< an earlier call has kept them
    int tank = -1;           ///< panel whose potential is set to 0 in a filled tank; direct solution only
};

/// Largest number of sweeps that a solution took; -1 after a direct one.
struct Iterations {
    int radiation = 0, diffraction = 0;
};

/// Solves the equations of every symmetry part for its radiation modes and all headings. Right-hand sides in `values`
/// become solutions. Reports what fails.
Status SOLVE(const SymmetryPlan& plan, LeftHandSides& lhs, const SolveOptions& options, PanelValues& values,
             Iterations& iterations);

/// Velocities on the panels from the source strengths that SOLVE found.
Status BVEL(const SymmetryPlan& plan, VelocityRows& rows, const PanelValues& sources, PanelVelocities& velocities);

}  // namespace core
