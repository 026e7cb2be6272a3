// Geometry of one flat panel, and the Gauss-Legendre rule on an interval.
#pragma once

#include <span>
#include <string_view>

#include "core/types.h"

namespace core {

/// Four vertices in their order around the panel, clockwise seen from the tip of the normal. A triangle repeats its
/// third vertex.
using PanelVertices = std::array<Vec3, 4>;

/// What PANGEO found on a panel. The caller has the panel's number and writes the message.
struct PanelCheck {
    bool no_area = false;   ///< area below 1e-10: an error
    bool reflex = false;    ///< one corner points inwards: a warning
    bool crossing = false;  ///< two sides intersect: an error

    bool rejected() const { return no_area || crossing; }
};

/// Tells what is wrong with panel `number`, counted from 1, by ERRMSG or what a program has in its place.
void report(const PanelCheck& check, int number, void (*tell)(std::string_view text, int value));

/// What a panel's `length` and `size2` are.
enum class PanelSize {
    diagonal,  ///< IDIAG = 1: area / d and d^2, d the largest distance of two vertices
    area,      ///< else: 1 and the area
};

/// Finds frame, centroid, sides, moments and Gauss rule of a panel. All of `panel` is filled, also when it is rejected.
PanelCheck PANGEO(const PanelVertices& vertices, PanelSize size, Panel& panel);

/// The ends of side `side`, which begins at the vertex of that number. Of a warped panel they lie beside the vertices
/// that were given, but the middle of a side is its true middle.
std::array<Vec3, 2> side_ends(const Panel& panel, int side);

/// Abscissas, in ascending order, and weights of the Gauss-Legendre rule on [x1, x2] with as many points as `x` holds.
void FSPANG(real x1, real x2, std::span<real> x, std::span<real> weight);

/// Points of a panel where the wave part of an integral is evaluated.
struct PanelPoints {
    int n = 0;
    std::array<Vec3, 4> point{};
    std::array<real, 4> weight{};
};

/// The centroid with the area as its weight or, with `quadrature`, the four Gauss points.
PanelPoints SYMIMG(const Panel& panel, bool quadrature);

}  // namespace core
