// The flow of still water around a slowly moving hull at any point, from its source strengths.
#pragma once

#include "base/status.h"
#include "core/potential_run.h"

namespace core {

/// Velocity of the hull itself at `p` in a drift mode.
Vec3 rigid_velocity(int mode, const Vec3& p);

/// What the sources of each drift mode give at a point.
struct SteadyPoint {
    std::array<double, 3> potential{};
    std::array<Vec3d, 3> velocity{};
};

struct SteadySources {
    const PotentialRun& model;
    const SymmetryPlan plan;  ///< that of WDDMOD

    Status at(const Vec3& p, SteadyPoint& flow) const;
};

}  // namespace core
