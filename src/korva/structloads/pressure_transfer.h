// Pressures on the panels of body 1 and of its tanks, as the faces of the structural model need them: in input axes and
// metres, with a panel for each mirror image, and all waves of a panel side by side.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "base/status.h"
#include "core/hull/symmetry.h"
#include "korva/structloads/accelerations.h"
#include "korva/structloads/input_axes.h"
#include "korva/structloads/load_sums.h"
#include "korva/structloads/panel_search.h"

namespace korva {

struct PressureField {
    std::vector<LoadPanel> panels;  ///< image by image
    std::vector<core::Mirror> images;
    PanelSearch search, at_surface;  ///< of all panels, and of those that reach up to the surface
    int waves = 0;
    std::vector<cplx> values;  ///< metres of water for a unit amplitude; see at()
    real area = 0;             ///< of the panels, without those in the waterplane
    real level = 0;            ///< of the surface, over still water
    bool full = false;         ///< a tank up to its roof

    int basic() const { return images.empty() ? 0 : int(panels.size() / images.size()); }
    cplx at(int panel, const WaveCase& w) const {
        return values[values.size() / panels.size() * panel + std::size_t(w.heading) * waves + w.wave];
    }
    /// The same panel in the image with these signs, which the field has.
    int in_image(int panel, bool turn_x, bool turn_y) const;
};

struct PressureTransfer {
    InputAxes axes;
    real origin = 0;          ///< height of the origin of the body over still water
    BodyMotions motions;      ///< what the pressures belong to
    BodyMotions accelerated;  ///< the same, or what inertia relief has made of them
    PressureField sea;
    std::vector<PressureField> tanks;  ///< one for each tank of the run, without panels when it is switched off

    /// Whether a field is that of the sea, not of a tank.
    bool is_sea(const PressureField& field) const { return &field == &sea; }
    real height(const Vec3& p) const { return axes.point_to_body(p)[2] + origin; }
    /// The point over or under `p` at a height over still water.
    Vec3 at_height(const Vec3& p, real height) const {
        Vec3 in_body = axes.point_to_body(p);
        in_body[2] = height - origin;
        return axes.point_from_body(in_body);
    }
};

/// Reads them. The second of two passes keeps all but the accelerated motions.
Status TRFKVE(LoadPass pass, PressureTransfer& transfer);

/// Sums of the pressures on the hull, and prints them.
LoadSums SUMPAN(const PressureTransfer& transfer);

}  // namespace korva
