// Tanks of body 1 whose liquid moves with the waves. The input step fills the table; every later step reads it. Panels
// and corners are over L, all else is in units of the input; points are in the hydrodynamic axes of body 1.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "core/hull/panels.h"

namespace korva {

/// The element of the structural model that a panel comes from.
struct PanelSource {
    int superelement = 0, occurrence = 0, element = 0;
};

struct Tank {
    int load_case = 0;   ///< of the model: it marks the shells of the tank
    bool empty = false;  ///< switched off everywhere
    bool full = false;   ///< up to its roof: no free surface
    real density = 0;
    /// z of the surface; of a full tank 0.01 L above the point that the user gave, or above its highest corner
    real level = 0;
    bool symmetric_x = false, symmetric_y = false;  ///< the panels show one side of x = 0, of y = 0
    bool cut_x = false, cut_y = false;              ///< that plane cuts the tank; else another tank lies behind it

    std::vector<core::Panel> panels;           ///< normals point out of the liquid
    std::vector<PanelSource> sources;          ///< of each panel
    std::vector<core::PanelVertices> corners;  ///< for `gadro`: z from the level, x and y from the origin of body 1
    /// Of a full tank, from 1: those nearest to the middle of its roof. Pressure is counted from their mean.
    std::vector<int> reference_panels;

    // Of the liquid.
    real volume = 0;
    Vec3 centre;
    real mass = 0;
    /// For water, in store form from DIMGMA on; times density over that of water it is the liquid's. C33 < 0.
    Mat6 restoring;

    /// Behind a plane of symmetry that doesn't cut the tank lies another one, with a surface of its own. The centre of
    /// each, and what their surfaces have of the restoring: the sum of c c' / C33, where c is a tank's against heave.
    std::vector<Vec3> centres;
    Mat6 surfaces;
};

/// Restoring of the liquid in store form. `water`: density of the water that the body floats in.
inline Mat6 restoring_of(const Tank& tank, real water) { return tank.density / water * tank.restoring; }
inline Mat6 surfaces_of(const Tank& tank, real water) { return tank.density / water * tank.surfaces; }

/// Empty when the run has no tanks with panels.
inline std::vector<Tank> tanks;

}  // namespace korva
