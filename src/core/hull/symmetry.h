// Mirror images of a hull, and how mirror planes and walls split the problem into independent parts.
//
// An image is named by a code: 1 the hull itself, 2 mirrored in the plane x = 0, 3 in both planes, 4 in y = 0. The
// classes of solutions bear the same numbers: 1 is even in x and y, 2 odd in x, 3 odd in both, 4 odd in y.
#pragma once

#include <span>

#include "core/types.h"

namespace core {

inline constexpr int hull_itself = 1;  ///< code of the image that isn't mirrored

/// An image as signs: those of x and y, and what follows from them.
struct Mirror {
    real x, y;

    explicit constexpr Mirror(int code) : x(code == 2 || code == 3 ? -1 : 1), y(code == 3 || code == 4 ? -1 : 1) {}

    /// The sign along an axis: 0 x, 1 y, 2 z.
    constexpr real operator[](std::int64_t axis) const { return axis == 0 ? x : axis == 1 ? y : 1; }
    /// The image of a point, a velocity or a normal.
    template <class T>
    constexpr Fixed<T, 3, 1> operator()(const Fixed<T, 3, 1>& p) const {
        return {{x < 0 ? -p[0] : p[0], y < 0 ? -p[1] : p[1], p[2]}};
    }
    /// The sign of each component of a force, a motion or a generalised normal: surge to yaw.
    constexpr std::array<real, 6> modes() const { return {x, y, 1, y, x, x * y}; }
};

/// Sign that a solution of class `part` has on image `code`.
constexpr real image_sign(int part, int code) {
    const Mirror image(code);
    return (part == 2 || part == 3 ? image.x : 1) * (part == 3 || part == 4 ? image.y : 1);
}

/// Whether the equations of a filled tank leave the level of this class free: it is odd in none of the plan's images.
inline bool leaves_constant(const SymmetryPlan& plan, int part) {
    return std::ranges::none_of(plan.images, [part](int code) { return image_sign(part, code) < 0; });
}

/// Codes of the images that make up the whole body: itself and what its planes of symmetry add; walls add none. A plane
/// that adds the mirrored image also adds the parts that are odd in it, so the classes of all parts are these codes.
/// The quadrants of the results are numbered in this order.
inline const std::vector<int>& quadrants(const SymmetryPlan& plan) { return plan.row_types; }

/// The plan for a hull whose planes x = 0 and y = 0 are `isx` and `isy`, a MirrorPlane each. `mode_code` holds for each
/// mode the number 1 to 6 of the rigid mode that it behaves like, or 0 where it isn't solved. `all_parts` keeps parts
/// without a solved mode, which diffraction needs.
SymmetryPlan SYMSET(int isx, int isy, std::span<const int> mode_code, bool all_parts);

/// Differentiating a solution with respect to x changes its parity there, so the derivative lies in another part.
struct PartnerParts {
    std::vector<int> part;  ///< for each part, by its place in the plan, the place of the one with its derivatives
    SymmetryPlan plan;      ///< each radiation solution in the part of its derivative
};
struct DriftPartners {
    PartnerParts x, y, xy;  ///< the last for what turns about the vertical

    /// The partners of the parts for surge, sway and yaw.
    std::array<std::vector<int>, 3> parts() const { return {x.part, y.part, xy.part}; }
};

/// The partners of all parts of a plan without walls that SYMSET made with `all_parts`.
DriftPartners WDDSYM(const SymmetryPlan& plan);

/// The same parts with the modes in which a hull drifts: surge, sway and yaw, solutions 0 to 2.
SymmetryPlan WDDMOD(const SymmetryPlan& plan);

}  // namespace core
