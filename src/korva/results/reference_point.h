// Results about the result reference point, when the user has given one; else they stay as they are. Motions, forces
// and matrices in store form have lengths over L and rotations times L.
#pragma once

#include "base/fixed.h"
#include "korva/store/body_axes.h"

namespace korva {

/// A 6 x 6 matrix of a body (mass, damping, restoring) about the point.
Mat6 TRMXPR(Form form, const Mat6& m);

/// Force and moment, or the six motions, about the point. Drift forces go as any force.
Vec6c force_at_reference(Form form, const Vec6c& force);
Vec6 force_at_reference(Form form, const Vec6& force);
Vec6c motion_at_reference(Form form, const Vec6c& motion);

}  // namespace korva
