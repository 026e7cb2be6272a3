// Motions of one period: solved here from the first-order forces, or taken from the file of a program that knows more
// of the structure.
#pragma once

#include <span>
#include <vector>

#include "base/status.h"
#include "core/files/motion_file.h"
#include "vizuv/results.h"
#include "vizuv/run.h"

namespace vizuv {

/// What resists the motions of the hull besides the water around its panels.
struct HullEquations {
    core::EquationMatrices matrices;
    double panel_damping = 1;  ///< s, how much of the panels' damping counts
};

/// The equations at a period, in waves of two headings (degrees): as korva has solved them, linear between the
/// frequencies of its waves, those of the nearest beyond them, and the mean of both headings. Else as the control file
/// has them.
HullEquations equations_at(const MotionMatrices& body, real period, real heading, real other_heading);

/// Takes what korva has solved from the equations file. Without the file the control file holds.
Status read_solved_equations(Run& run);

/// Solves the equations of motion for all headings:
///
///     (C - K (M + A) + i K (B T / 2 pi + s b)) x = F        A and b of the panels
///
/// in double precision, since stiff connections between bodies are so much larger than the other terms. Fails when the
/// equations are singular; the caller knows the number of the period and reports it.
Status MOTSOL(const HullEquations& hull, const core::SymmetryPlan& plan, const core::Wave& wave, const AddedMass& added,
              const Matrix<cplx>& forces, Matrix<cplx>& motions);

/// The motion file HOLTA_5S.RAO, whose lines each name a period, a heading and a radiation solution.
class MotionFile {
public:
    /// Motions of this period, a row for each of `solutions` and a column for each heading. Reads the file at the first
    /// call. A period, heading or solution without a line is an error.
    Status RAOKVD(const core::Wave& wave, std::span<const core::Heading> headings, int solutions, int modes,
                  Matrix<cplx>& motions);

private:
    Status read(int modes);

    std::vector<core::Motion> lines_;
    bool read_ = false;
};

}  // namespace vizuv
