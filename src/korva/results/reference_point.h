// Results about the result reference point, when the user has given one; else they stay as they are. Motions, forces
// and matrices in store form have lengths over L and rotations times L.
#pragma once

#include "base/fixed.h"
#include "korva/store/body_axes.h"

namespace korva {

/// A 6 x 6 matrix of a body (mass, damping, restoring) about the point.
Mat6 TRMXPR(Form form, const Mat6& m);

/// Force and moment, or the six motions, about the point. Drift by pressures goes as any force.
Vec6c force_at_reference(Form form, const Vec6c& force);
Vec6 force_at_reference(Form form, const Vec6& force);
Vec6c motion_at_reference(Form form, const Vec6c& motion);

/// Drift by momentum in store form, with its yaw moment about the point. It is along the common axes, and about their
/// origin when no point is given; with several bodies the point is that of body 1.
Status read_momentum_drift(int wave, int heading, Vec6& drift);

}  // namespace korva
