// Solutions on the panels, and the small operations on them around a solve.
#pragma once

#include <cstdint>
#include <span>

#include "base/matrix.h"
#include "core/types.h"

namespace core {

/// One complex value a panel for every radiation solution, and for every heading in every solved symmetry part:
/// right-hand sides that turn into potentials or source strengths.
struct PanelValues {
    Matrix<cplx> radiation;    ///< panels x radiation solutions
    Matrix<cplx> diffraction;  ///< panels x headings, part after part
    int headings = 0;

    /// All headings of a part.
    MatrixView<cplx> part(int p) {
        return diffraction.view().block(0, std::int64_t(p) * headings, diffraction.rows(), headings);
    }
    MatrixView<const cplx> part(int p) const {
        return diffraction.view().block(0, std::int64_t(p) * headings, diffraction.rows(), headings);
    }
};

/// The same for velocities: three columns x, y, z for each column of PanelValues.
struct PanelVelocities {
    Matrix<cplx> radiation, diffraction;
};

}  // namespace core
