/*
 * Gathers for each body the waterline, the panel centres, the waterplane integrals and the volume
 * that later products of motions need. WLPREP walks through the bodies with two running offsets,
 * into the run's panels and into its modes, and waterplane_from reads the integrals back from the
 * body's 6 by 6 block of restoring coefficients.
 */
#include "vizuv/drift/hull_geometry.h"

#include "base/modes.h"
#include "core/hull/hydrostatics.h"
#include "core/hull/panels.h"

namespace vizuv {
namespace {

/// The restoring coefficients hold the integrals. Those of roll and pitch have a share of the volume in common.
Waterplane waterplane_from(MatrixView<const real> C) {
    using namespace modes;
    return {.area = C(heave, heave),
            .x = -C(heave, pitch),
            .y = C(heave, roll),
            .xy = -C(roll, pitch),
            .difference = C(pitch, pitch) - C(roll, roll)};
}

}  // namespace

std::vector<HullGeometry> WLPREP(const core::PotentialRun& model, std::span<const BodyMass> masses) {
    std::vector<HullGeometry> hulls;
    int panel = 0, mode = 0;
    for (const core::Body& body : model.bodies) {
        HullGeometry hull;
        hull.first_panel = panel;
        const core::Heading axes(body.rotation);
        const auto in_body = [&](const Vec3& p) { return to_body(axes, p - body.position); };
        for (const core::WaterlineSide& side : body.waterline) {
            const int owner = panel + side.panel;
            const core::Panel& p = model.panels[owner];
            const auto [from, to] = core::side_ends(p, side.side);
            Vec3 middle = in_body(0.5f * (from + to));
            // Puts the midpoint exactly at height 0 of the run's frame, whatever the panel ends
            // hold. A body origin at -0.2 gives 0.2.
            middle[2] = -body.position[2];
            const Vec3 normal{
                {model.normals(mode, owner), model.normals(mode + 1, owner), model.normals(mode + 2, owner)}};
            hull.waterline.push_back({.panel = owner,
                                      .length = p.side[side.side],
                                      .x = middle[0],
                                      .y = middle[1],
                                      .arm = cross(middle, normal)});
        }
        for (int k = 0; k < body.panels; ++k) hull.centroids.push_back(in_body(model.panels[panel + k].centre));
        hull.waterplane = waterplane_from(model.restoring.view().block(mode, mode, 6, 6));
        hull.volume = core::displaced_volume(body.volume);
        hull.volume_moment = hull.volume * body.buoyancy;
        // The current body is not in the list yet, so its size is the index of this body. Bodies
        // without an entry in `masses` keep a centre of 0.
        if (hulls.size() < masses.size())
            hull.gravity_centre = masses[hulls.size()].gravity_centre * (1 / model.bodies[0].length);
        hulls.push_back(std::move(hull));
        // Both offsets move on last, since everything above reads the current body through them.
        panel += body.panels;
        mode += body.modes();
    }
    return hulls;
}

}  // namespace vizuv
