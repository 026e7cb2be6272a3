// What liquid presses on in body 1: the hull, and the tanks. All stands in the axes of the body, lengths over L.
//
// The records of the run data store go by position of the mirror image, see subprograms/hull_panels.h; the pressures of
// a tank by the order of `gadro`. A surface lists its images in the order of its own pressures, so nobody else needs to
// know either.
#pragma once

#include <vector>

#include "base/status.h"
#include "core/hull/symmetry.h"
#include "core/types.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/hull_panels.h"

namespace korva {

/// How the panel model of body 1 goes on beyond its planes of symmetry.
struct PanelSymmetry {
    HullPlanes planes;
    std::vector<core::Mirror> images;  ///< by position in the store
};
Status GETSYM(PanelSymmetry& symmetry);

struct WettedSurface {
    std::vector<core::Panel> panels;   ///< normals point out of the liquid
    std::vector<core::Mirror> images;  ///< the panels stand in each of them
    int tank = -1;                     ///< place in `tanks`; -1 is the hull
    real density = 1;                  ///< of the liquid over that of the water
    real level = 0;                    ///< z where the pressure at rest is 0
    std::vector<Vec3> reference;       ///< of a full tank, in each image: where its pressure is counted from

    bool full() const { return !reference.empty(); }
    /// Panels that close the waterplane are no part of the hull.
    bool carries_load(const core::Panel& panel) const;
};

/// The hull first, then each tank that isn't switched off.
Status read_surfaces(std::vector<WettedSurface>& surfaces);

/// Complex pressures on a surface in metres of water for a wave of unit amplitude: image by image, panel by panel.
using SurfacePressures = std::vector<cplx>;

/// The pressures that a wave causes, of the whole flow or of one of its parts. `first` and `second` count from 1. Tanks
/// have no parts.
Status read_hull_pressures(const WettedSurface& hull, Record type, int first, int second, SurfacePressures& pressures);
SurfacePressures tank_pressures(const WettedSurface& tank, int wave, int heading);

}  // namespace korva
