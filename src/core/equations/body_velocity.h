// Fluid velocities on the body from source strengths: three influence matrices, x, y and z, for each symmetry part.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "base/status.h"
#include "core/equations/panel_values.h"
#include "core/equations/scratch.h"
#include "core/types.h"

namespace core {

/// The velocity influence of a period on its way from the influence stage to BVEL.
class VelocityRows {
public:
    explicit VelocityRows(int unit = 62) : file_(unit) {}

    /// Before the first border of a period.
    Status begin();

    /// Takes the next borders of a part, one matrix for each component.
    Status VWRITE(int part, const std::array<Borders<const cplx>, 3>& borders);

private:
    friend Status BVEL(const SymmetryPlan&, VelocityRows&, const PanelValues&, const PanelValues&);
    struct Batch {
        int part = 0;
        std::int64_t first = 0, end = 0, position = 0;
    };

    ScratchFile file_;
    std::vector<Batch> batches_;
};

/// Velocities of all solutions from their source strengths, which SOLVE found.
Status BVEL(const SymmetryPlan& plan, VelocityRows& rows, const PanelValues& sources, const PanelValues& velocities);

}  // namespace core
