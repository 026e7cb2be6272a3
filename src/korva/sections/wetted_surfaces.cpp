/*
 * Collects the surfaces that liquid presses on and fetches the wave pressures on them in a
 * matching layout. read_surfaces puts the hull first and then the tanks in use. Both pressure
 * readers place the value of a panel at image * panels + panel, with the images in the order of
 * the surface itself. That order goes by store position for the hull and by mirror code for a
 * tank, so pressures fit only the surface they were read for.
 */
#include "korva/sections/wetted_surfaces.h"

#include <algorithm>

#include "core/hull/hydrostatics.h"
#include "core/hull/panels.h"
#include "datamanager/results/results.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/tank_results.h"

namespace korva {

namespace {

// The codes go round the quadrants: 1 for neither side negative, 2 for negative x, 3 for both, 4
// for negative y.
core::Mirror mirror(Side side) {
    if (side.negative_x) return core::Mirror(side.negative_y ? 3 : 2);
    return core::Mirror(side.negative_y ? 4 : 1);
}

// Density and tank keep their defaults of 1 and -1, which stand for the hull.
Status read_hull(WettedSurface& hull) {
    PanelSymmetry symmetry;
    if (Status s = GETSYM(symmetry); !s.done()) return s;
    hull.images = symmetry.images;

    std::vector<core::PanelVertices> panels;
    std::vector<BodyOrigin> origins;
    if (Status s = read_body_panels(1, panels); !s.done()) return s;
    if (Status s = read_origins(origins); !s.done()) return s;
    hull.level = origins[0].water_level();
    hull.panels.resize(panels.size());
    for (std::size_t i = 0; i < panels.size(); ++i)  // the input step has refused bad panels
        (void)core::PANGEO(panels[i], core::PanelSize::area, hull.panels[i]);
    return {};
}

WettedSurface surface_of(int index) {
    const Tank& tank = tanks[index];
    WettedSurface surface;
    surface.panels = tank.panels;
    surface.tank = index;
    // Relative to the water outside: a liquid of 820 in water of 1025 gets 0.8. tank_pressures
    // multiplies by it to get metres of water.
    surface.density = tank.density / REACOM(Real::density);
    surface.level = tank.level / REACOM(Real::length);
    for (int code = 1; code <= 4; ++code) {  // the order of the solver
        const core::Mirror image(code);
        // An image stays only if the tank is symmetric about each plane it is mirrored in. A tank
        // with symmetric_y alone gets the codes 1 and 4.
        if ((image.x > 0 || tank.symmetric_x) && (image.y > 0 || tank.symmetric_y)) surface.images.push_back(image);
    }
    if (tank.full) {
        surface.level -= 0.01f;  // see Tank::level
        Vec3 middle;
        for (int panel : tank.reference_panels)
            middle += 1 / real(tank.reference_panels.size()) * tank.panels[panel - 1].centre;
        // In a direction where the tank is cut, its images get the same coordinate 0 and so share
        // a reference point. Where it isn't cut, the mirrored points differ, and count_from_middle
        // takes the images for separate tanks.
        for (const core::Mirror& image : surface.images)  // a plane that cuts the tank goes through its middle
            surface.reference.push_back(
                {{tank.cut_x ? 0 : image.x * middle[0], tank.cut_y ? 0 : image.y * middle[1], middle[2]}});
    }
    return surface;
}

}  // namespace

Status GETSYM(PanelSymmetry& symmetry) {
    symmetry = {};
    const Status status = read_planes(1, symmetry.planes);
    for (int position = 1; position <= positions(symmetry.planes); ++position)
        symmetry.images.push_back(mirror(side_of(position, symmetry.planes)));
    return status;
}

// A full tank has no free surface, so all its panels count and the waterplane isn't looked at.
bool WettedSurface::carries_load(const core::Panel& panel) const {
    return full() || !core::closes_waterplane(panel, -level);
}

Status read_surfaces(std::vector<WettedSurface>& surfaces) {
    surfaces.assign(1, {});
    if (Status s = read_hull(surfaces[0]); !s.done()) return s;
    // Tanks left out make places shift: if tanks[0] is empty, tanks[1] becomes surfaces[1]. Use
    // WettedSurface::tank to get back to the tank.
    for (int t = 0; t < int(tanks.size()); ++t)
        if (!tanks[t].empty && !tanks[t].panels.empty()) surfaces.push_back(surface_of(t));
    return {};
}

Status read_hull_pressures(const WettedSurface& hull, Record type, int first, int second, SurfacePressures& pressures) {
    const std::size_t panels = hull.panels.size();
    pressures.resize(panels * hull.images.size());
    for (std::size_t image = 0; image < hull.images.size(); ++image) {
        // Each image has a record of its own, read straight into its part of the result. With 100
        // panels the second image fills 100 to 199.
        const std::span<cplx> values = std::span(pressures).subspan(image * panels, panels);
        if (Status s = PGHYD(Get::record, type, {first, second, int(image) + 1, 1}, reals(values)); !s.done()) return s;
    }
    return {};
}

namespace {

/// The solver counts the pressure of a full tank from one panel, which may lie beside the middle of the roof.
void count_from_middle(const WettedSurface& tank, SurfacePressures& pressures) {
    const std::size_t panels = tank.panels.size();
    // The copy is needed because images of one tank share a mean, and the loop changes `pressures`
    // while later images still need the values as given. If the reference panels of two such
    // images have 2 and 4, both lose 3.
    const SurfacePressures given = pressures;
    for (std::size_t image = 0; image < tank.images.size(); ++image) {
        cplx sum;
        real count = 0;
        for (std::size_t side = 0; side < tank.images.size(); ++side) {
            if (tank.reference[side] != tank.reference[image]) continue;  // another tank
            for (int panel : tanks[tank.tank].reference_panels) sum += given[side * panels + panel - 1], ++count;
        }
        for (std::size_t p = 0; p < panels; ++p) pressures[image * panels + p] -= sum / count;
    }
}

}  // namespace

SurfacePressures tank_pressures(const WettedSurface& tank, int wave, int heading) {
    const std::size_t panels = tank.panels.size();
    SurfacePressures pressures(panels * tank.images.size());
    if (tank_results.TPRDYN.empty()) return pressures;
    for (std::size_t image = 0; image < tank.images.size(); ++image) {
        const std::vector<cplx>& values = tank_results.pressures(int(image), tank.tank, wave - 1, heading - 1);
        // Panels beyond the values of the solver keep a pressure of 0, as do all panels when there
        // are no tank results.
        for (std::size_t p = 0; p < std::min(panels, values.size()); ++p)
            pressures[image * panels + p] = tank.density * values[p];
    }
    if (tank.full()) count_from_middle(tank, pressures);
    return pressures;
}

}  // namespace korva
