// The geometry files (GDF). One describes a body by its panels, or a global one lists several such files:
//
//     title                            title
//     ULEN, GRAV                       0, GRAV
//     ISX, ISY                         number of bodies
//     number of panels                 for each: its file
//     four vertices a panel                      x, y, z, rotation
//                                                IRAD, IDIFF
//                                                six mode indices
//
// ULEN of the first body scales all lengths of the run. Vertices run counter-clockwise seen from the water; z is 0 in
// the free surface when the body stands at height 0.
#pragma once

#include "gadro/configuration.h"
#include "gadro/run.h"

namespace gadro {

/// Reads the panels of all bodies, and completes them: with their mirror images where a plane of symmetry doesn't hold
/// for the whole, and with a lid for IRR = 2. Finds the waterline.
Status RDGDF(const Configuration& config, Run& run);

/// Twice the area in plan, above 0 when the vertices run counter-clockwise seen from above: the panel then has water
/// above it, or is a lid in the surface.
double twice_plan_area(const core::PanelVertices& panel);

/// Closes the waterplane of the last body for IRR = 2: every panel with water below it gets a copy in the free surface,
/// which stands at z = `level`.
Status FSPIRR(std::vector<core::PanelVertices>& vertices, std::size_t first, real level);

}  // namespace gadro
