/*
 * Builds the transform between body 1 and the axes of its structural model, and carries loads,
 * motions and accelerations across. InputAxes::of_run and of_members choose the model whose axes
 * count; axes_of_input then derives the motion matrix and gravity vector from its placement. Loads
 * leaving the body turn with the transpose of R; those entering it turn with R and then move to
 * its origin.
 */
#include "korva/structloads/input_axes.h"

#include "korva/morison/part_loads.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "numerics/rotation.h"

namespace korva {

namespace {

using numerics::rotation_part;

Vec3c first(const Vec6c& v) { return {{v[0], v[1], v[2]}}; }
Vec3c last(const Vec6c& v) { return {{v[3], v[4], v[5]}}; }

bool members_are_structure() { return INTCOM(Integer::structural_model) == INTCOM(Integer::morison_model); }

/// Beams that are the Morison elements themselves have the axes of these.
Model axes_of_structure() {
    const Model own = axes_of(Model::structure);
    // Morison axes come in only when the lookup gives back the structure itself.
    return own != Model::structure && members_are_structure() ? axes_of(Model::morison) : own;
}

InputAxes axes_of_input(Model model) {
    InputAxes axes;
    const Mat4& m = axes.to_body = input_to_body(1, model);
    axes.motions = numerics::TRAN6A(transpose(rotation_part(m)), {{m(0, 3), m(1, 3), m(2, 3)}});
    // Reads `to_body`, which therefore has to be set first.
    axes.gravity = axes.direction_from_body({{0, 0, -REACOM(Real::gravity)}});
    return axes;
}

}  // namespace

InputAxes InputAxes::of_run() { return axes_of_input(axes_of_structure()); }

InputAxes InputAxes::of_members() {
    return members_are_structure() ? of_run() : axes_of_input(axes_of(Model::morison));
}

Vec3c InputAxes::force_from_body(const Vec6c& load) const {
    return ROTPTS(transpose(rotation_part(to_body)), first(load));
}
Vec3c InputAxes::moment_from_body(const Vec6c& load) const {
    return ROTPTS(transpose(rotation_part(to_body)), last(load));
}

Vec6c InputAxes::load_to_body(const Vec6c& load) const {
    const Mat3 r = rotation_part(to_body);
    const Vec3c force = ROTPTS(r, first(load)), moment = ROTPTS(r, last(load));
    const Vec3 arm{{to_body(0, 3), to_body(1, 3), to_body(2, 3)}};
    return numerics::COFF33({{force[0], force[1], force[2], moment[0], moment[1], moment[2]}}, arm, {});
}

Vec6c InputAxes::pressure_load(const Vec3& centre, const Vec3& normal, real area) const {
    // The normal points into the liquid, so pressure pushes against it: hence the minus.
    return load_to_body(as<cplx>(at_arm(-area * normal, centre, 1)));
}

Vec3c ROTPTS(const Mat3& r, const Vec3c& v) { return as<cplx>(r) * v; }

Vec3c PNTACC(const Vec6c& motion, const Vec3& r, real omega, const Vec3& gravity) {
    const Vec3c displacement = first(motion) + numerics::CRCROS(last(motion), r);
    // A rotation of 0.1 about y under G = (0, 0, -9.81) adds -0.981 along x.
    return cplx(-omega * omega) * displacement + numerics::CRCROS(last(motion), gravity);
}

cplx VERMOT(const Vec6c& motion, const Vec3& r, const Vec3& gravity) {
    const Vec3c displacement = first(motion) + numerics::CRCROS(last(motion), r);
    // Divides by the length of `gravity`, which must not be zero.
    const Vec3 up = (-1 / norm(gravity)) * gravity;
    return displacement[0] * up[0] + displacement[1] * up[1] + displacement[2] * up[2];
}

}  // namespace korva
