// Rotation matrices: built from angles, and taken apart into angles. Right-handed rotations about fixed axes that
// act on column vectors; the first one applied is the rightmost factor.
#pragma once

#include "base/fixed.h"
#include "base/status.h"

namespace numerics {

enum class Axis { x, y, z };

/// Rotation about `axis` by an angle in degrees.
Mat3 ROTMAX(Axis axis, real degrees);

/// Reflection that reverses `axis`.
Mat3 REFLMX(Axis axis);

/// Whether the columns of `m` have unit length and are perpendicular, within `tolerance`.
bool ORTCHK(const Mat3& m, real tolerance);

/// The 3x3 rotation in a 4x4 transformation.
Mat3 rotation_part(const Mat4& m);

/// Angles in degrees about the fixed x, y and z axis whose rotations make up a matrix.
struct RotationAngles {
    Status status;  // -3 columns not orthonormal, -4 unknown sequence
    real x = 0, y = 0, z = 0;
    real determinant = 0;
    bool reflection = false;  // the determinant is negative; the angles are those with the third column reversed
};

/// Takes `t` apart into rotations that are applied in the order of `sequence`: 1 x y z, 2 z x y, 3 y z x, 4 x z y,
/// 5 y x z, 6 z y x. The middle angle lies within -90 to 90 degrees; when it is closer than `angle_tolerance`
/// degrees to either end, the last angle is 0 and the first one carries the whole turn.
RotationAngles ROTANG(const Mat3& t, int sequence, real tolerance, real angle_tolerance);

}  // namespace numerics
