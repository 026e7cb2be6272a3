// What the panels of a body say of it at rest: displaced volume, centre of buoyancy and hydrostatic stiffness; and how
// a body is moved from its own axes into the frame of the run.
#pragma once

#include <span>

#include "core/types.h"

namespace core {

/// Where the body axes stand in the frame of the run, whose plane z = 0 is the free surface.
struct Placement {
    int isx = 0, isy = 0;  ///< what x = 0 and y = 0 are: a MirrorPlane
    Vec3 position{};
    real rotation = 0;  ///< about the vertical, degrees
};

/// Moves panels from body axes into the frame of the run.
void place(std::span<Panel> panels, const Placement& placement);

/// Generalised normals of the six rigid modes at `p`: n and p x n.
Vec6 rigid_normals(const Vec3& p, const Vec3& n);

/// Whether a panel lies in the free surface, either way round. `height` is that of the panel's frame over it. No panel
/// stands above the water.
bool lies_in_waterplane(const Panel& panel, real height);

/// Whether a panel closes the waterplane from above the water: it lies there and faces down. Such a panel is no part of
/// the hull.
bool closes_waterplane(const Panel& panel, real height);

/// Displacement of a hull: the median of the three values that the components of the normal give.
real displaced_volume(const Vec3& estimates);

/// Whether the panels of a tank are open across an axis (0 x, 1 y, 2 z): where a plane of symmetry cuts it, and at the
/// surface of its liquid.
bool is_open(std::span<const Panel> panels, int axis);

/// How the three estimates of the volume make one.
struct VolumeRule {
    bool sides_only = false;  ///< the mean of those from x and y, for the walls of a tank; else the median
    real least = 1e-30f;      ///< a hull of less has no centre of buoyancy
};

struct Hydrostatics {
    Vec3 estimates;     ///< of the volume, from the x, y and z components of the normal
    real volume = 0;    ///< the one that counts
    Vec3 buoyancy;      ///< centre, in body axes
    Mat6 restoring;     ///< over density and gravity, without weight; none in surge, sway and yaw
    bool sound = true;  ///< false: hardly any volume
};

/// Integrates over the hull, whose panels are given in body axes.
Hydrostatics integrate_hydrostatics(std::span<const Panel> panels, const Placement& placement, VolumeRule rule = {});

}  // namespace core
