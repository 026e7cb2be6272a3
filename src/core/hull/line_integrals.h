// Integrals along a straight line in the free surface.
#pragma once

#include "base/fixed.h"

namespace core {

/// A straight line in the free surface; one without length stands for a point.
struct SurfaceLine {
    Vec3 from, to;

    real length() const { return norm(to - from); }
};

/// Integrals over a line of unit density. r is the distance of the field point, Z how far it is from the surface.
struct LineIntegrals {
    double source = 0;  ///< of 1/r
    double log = 0;     ///< of ln(r + Z)
    bool valid = true;  ///< false where the field point lies on the line, or nothing is left of the line; then all is 0
};
LineIntegrals LINSRC(const SurfaceLine& line, const Vec3d& p);

}  // namespace core
