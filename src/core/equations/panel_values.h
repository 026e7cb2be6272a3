// Values on the panels as the solver and its neighbours pass them, and the small operations on them around a solve.
#pragma once

#include <span>

#include "base/matrix.h"
#include "core/types.h"

namespace core {

/// Complex values on the panels (rows): right-hand sides that turn into potentials or source strengths. Radiation has a
/// column for each radiation solution, diffraction one for each heading of each solved part: heading + part * headings.
/// Velocities have three columns, x, y and z, in the place of each one.
struct PanelValues {
    MatrixView<cplx> radiation, diffraction;
};

/// Sets the values of the lid's panels to 0; `flags` has a SurfaceFlag for each panel, or none. A problem that is not
/// solved has an empty matrix.
void ZROPAN(const PanelValues& values, std::span<const int> flags);
/// The same for velocities.
inline void ZROPN3(const PanelValues& velocities, std::span<const int> flags) { ZROPAN(velocities, flags); }

/// Whether all values are finite numbers. Others would go through sums and into files unnoticed.
bool all_finite(std::span<const cplx> values);

/// target += source.
void CXADD(MatrixView<cplx> target, MatrixView<const cplx> source);

/// A panel of the lid inside the waterline, and the waterline panel whose strip it belongs to.
struct LidPanel {
    int panel = 0, waterline = 0;
};

/// On a lid panel the source equations take -K times the potential at its waterline panel as their right-hand side.
struct LidCondition {
    std::span<const LidPanel> panels;
    real K = 0;
    MatrixView<const cplx> potential;
};
/// `rhs` may be the matrix of the potentials itself.
void set_lid(const LidCondition& lid, MatrixView<cplx> rhs);

/// Right-hand sides of the source equations for all radiation solutions: the lid condition, and on all other panels the
/// normal of the solution's mode, a row of `normals`.
void RHSSET(const SymmetryPlan& plan, MatrixView<const real> normals, std::span<const int> flags,
            const LidCondition& lid, MatrixView<cplx> rhs);

}  // namespace core
