// The hull panels of the model, where their bodies stand, and which of them a line of a file means.
//
// The files count the panels of `gadro`: those of each body one after the other, its lid behind them. A quadrant tells
// which mirror image of the hull is meant. A hull that stands off its plane of symmetry, or is turned, can't use it:
// then `gadro` has made panels of the images, those in x = 0 first, then those of all in y = 0.
//
// The run data store goes by position: 1 is the side x > 0, y > 0 in the axes of the body, 2 (+,-), 3 (-,-), 4 (-,+);
// with the plane x = 0 alone, 2 is (-,+).
#pragma once

#include <optional>
#include <vector>

#include "base/status.h"
#include "core/hull/panels.h"
#include "core/types.h"

namespace korva {

/// The panels of a body, from 1, in its own axes and over L.
Status read_body_panels(int body, std::vector<core::PanelVertices>& panels);

struct BodyOrigin {
    Vec3 position;     ///< metres; z = 0 is still water
    real heading = 0;  ///< degrees

    /// Where the body has the still water in its own axes, over L.
    real water_level() const;
};
/// Of all bodies there may be, in their order. They stand in the origin when the store has no record.
Status read_origins(std::vector<BodyOrigin>& origins);

struct PanelPlace {
    int position = 1;         ///< from 1
    int body = 0, panel = 0;  ///< from 0, the panel within its body
};

/// Planes of symmetry of the panel model of a body, in its own axes: the panels show one side of x = 0, of y = 0.
struct HullPlanes {
    bool x = false, y = false;
};
Status read_planes(int body, HullPlanes& planes);

/// The signs of x and y at a position, in the axes of the body.
struct Side {
    bool negative_x = false, negative_y = false;

    /// Takes a point, or a normal, of the panel model to this side.
    Vec3 operator()(Vec3 v) const {
        if (negative_x) v[0] = -v[0];
        if (negative_y) v[1] = -v[1];
        return v;
    }
};

/// Positions that a body with these planes of symmetry has, and back.
int positions(HullPlanes planes);
Side side_of(int position, HullPlanes planes);
int position_of(Side side, HullPlanes planes);

class PanelMap {
public:
    /// Reads from the potential file how `gadro` has counted. -1: it can't be read.
    Status read();

    /// None for panels of a lid and those that don't belong to the hull. Numbers count from 1.
    std::optional<PanelPlace> find(int quadrant, int number) const;
    int positions_of(int body) const { return positions(bodies_[body].planes); }
    int panels_of(int body) const { return bodies_[body].panels; }
    int bodies() const { return int(bodies_.size()); }

private:
    struct Body {
        int first = 0, all = 0;  ///< in the numbers of `gadro`
        int panels = 0;          ///< of the model
        int block = 0;           ///< of the panel file, which may have some that are no part of the hull
        HullPlanes planes{};     ///< of the model
        HullPlanes mirrored{};   ///< those in which `gadro` has made panels of the images
    };
    std::vector<Body> bodies_;
    std::vector<int> images_;  ///< code of each quadrant
};

}  // namespace korva
