// How a ship floats with the liquid in its tanks free to move.
#pragma once

#include <span>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/store/tanks.h"

namespace korva {

/// In store form: a body below the surface has no more in heave.
inline constexpr real no_stiffness = 1e-5f;

/// Stiffness against heel and trim, in store form, of a body that is free to rise and sink, with the liquid in its
/// tanks. Unlike C44 and C55 it is the same wherever the axes stand. Times L it is the metacentric height.
struct Stability {
    real heel = 0, trim = 0;

    bool upright() const { return heel > 0 && trim > 0; }
};

/// `body`: restoring of the body alone, or with its lines.
Stability stability_of(const Mat6& body, std::span<const Tank> liquids);

/// A body, and those that given stiffness ties to it, directly or by others.
std::vector<int> tied_bodies(int body);

/// Whether a body stays upright with those that hold it. On a hinge all may fall over together, though each one stands
/// as long as the others do.
Status stay_upright_together(int body, bool& upright);

/// Centre of gravity of a structure together with the liquid. Tanks have dimensions, and so has `mass`.
Vec3 loaded_centre(real mass, const Vec3& centre, std::span<const Tank> liquids);

}  // namespace korva
