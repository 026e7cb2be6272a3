// The 6x6 mass matrix of a rigid body: translations along x, y, z, then rotations about them.
//
// For a mass m with its centre of gravity at c, seen from the reference point,
//
//     M = [ m I     -m S(c) ]      S(c) v = c x v
//         [ m S(c)   I(c)   ]
//
// so M15 = m cz, M26 = m cx, M34 = m cy.
#pragma once

#include "base/fixed.h"

namespace korva {

/// Moves the reference point of a mass matrix. Its upper triangle counts; the lower one is made equal.
void MASTRF(Mat6& m, const Vec3& from, const Vec3& to);

}  // namespace korva
