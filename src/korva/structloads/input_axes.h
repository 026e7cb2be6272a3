// Between the axes of body 1 and those in which its structural model is given, the input axes. Load files, pressures
// and faces stand in input axes; sections, members and sums of loads in those of the body.
//
//     p_body = R p_input + t        the same for directions without t
#pragma once

#include "base/fixed.h"
#include "numerics/rigid_body.h"

namespace korva {

struct InputAxes {
    Mat4 to_body = Mat4::identity();
    Mat6 motions = Mat6::identity();  ///< takes motions of the body to those about the zero of the input axes
    Vec3 gravity;                     ///< vector G, m/s2

    /// Those of the run's structural model.
    static InputAxes of_run();
    /// Those of its members, which may be a part of the structure, or a model beside that of the shells.
    static InputAxes of_members();

    Vec3 point_to_body(const Vec3& p) const { return numerics::transform(to_body, p); }
    Vec3 point_from_body(const Vec3& p) const { return numerics::transform_back(to_body, p); }
    Vec3 direction_from_body(const Vec3& v) const { return numerics::turn_back(to_body, v); }
    Vec3c force_from_body(const Vec6c& load) const;
    Vec3c moment_from_body(const Vec6c& load) const;
    /// Force and moment about the zero of the input axes, taken to the origin of the body.
    Vec6c load_to_body(const Vec6c& load) const;
    /// Load on the body of a unit pressure on a face, whose normal points into the liquid.
    Vec6c pressure_load(const Vec3& centre, const Vec3& normal, real area) const;
};

/// R v.
Vec3c ROTPTS(const Mat3& r, const Vec3c& v);

/// Acceleration of the point `r` of a body that moves with `omega`, rotations in radians; with gravity G the body's
/// axes feel a share of it when they turn: -omega^2 (u + theta x r) + theta x G.
Vec3c PNTACC(const Vec6c& motion, const Vec3& r, real omega, const Vec3& gravity);

/// How far the point `r` rises: its displacement against gravity.
cplx VERMOT(const Vec6c& motion, const Vec3& r, const Vec3& gravity);

}  // namespace korva
