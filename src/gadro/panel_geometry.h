// The bodies of a run, from their panel files: one describes a body, or a global one lists several. ULEN of the first
// body scales all lengths of the run.
#pragma once

#include "core/files/potential_control.h"
#include "gadro/configuration.h"
#include "gadro/run.h"

namespace gadro {

/// Reads the panels of all bodies, in the water and at the place that `control` tells, and completes them: with their
/// mirror images where a plane of symmetry doesn't hold for the whole, and with a lid for IRR = 2. Finds the waterline.
Status RDGDF(const Configuration& config, const core::PotentialControl& control, Run& run);

/// Twice the area in plan, above 0 when the vertices run counter-clockwise seen from above: the panel then has water
/// above it, or is a lid in the surface.
double twice_plan_area(const core::PanelVertices& panel);

/// Closes the waterplane of the last body for IRR = 2: every panel with water below it gets a copy in the free surface,
/// which stands at z = `level`.
Status FSPIRR(std::vector<core::PanelVertices>& vertices, std::size_t first, real level);

}  // namespace gadro
