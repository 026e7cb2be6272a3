/*
 * Gathers mass, damping and stiffness of the bodies from the stores and gives them dimensions, as
 * blocks of 6 by 6 in matrices over the modes of all bodies. collect_matrices takes the masses
 * first, as the centres of gravity come from them. It then hands a single body's matrices over in
 * memory, or writes those of several bodies to work files. equations_for_vizuv is apart from this:
 * it converts a copy of the solved equations, which MOTION must have filled before.
 */
#include "korva/subprograms/body_matrices.h"

#include <string_view>

#include "base/modes.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "korva/store/solved_equations.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/work_file_names.h"
#include "korva/subprograms/work_files.h"
#include "numerics/rigid_body.h"

namespace korva {

using namespace modes;

namespace {

/// Puts a matrix of the store in its place, with dimensions. Bodies count from 0.
void put(const Mat6& a, Quantity quantity, int row_body, int column_body, Matrix<real>& all) {
    const Mat6 dimensional = scaled(a, RWDIMF(Units::store, Units::dimensional, quantity));
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) all(6 * row_body + i, 6 * column_body + j) = dimensional(i, j);
}

/// What has weight, as the store has it: a body and, in its tanks, points as heavy as their liquid. Zero for bodies
/// that don't move freely.
Mat6 mass_of(int body) {
    // A record of another length counts as missing, and so does one that can't be read: the body
    // then has no mass at all, not even that of its tanks.
    Mat6 mass;
    const bool given = LOGCOM(Option::solve_motions) && stored_length(Record::mass_matrices, {body, body}) == 36;
    if (!given || PGHYD(Get::record, Record::mass_matrices, {body, body}, mass.values()).failed()) return {};
    // The tanks belong to the first body, so others are done here.
    if (body > 1) return mass;
    const Factors to_store = RWDIMF(Units::dimensional, Units::store, Quantity::added_mass);
    // The liquid of a tank is shared evenly among its centres: 300 t over 3 centres makes points
    // of 100 t. Each is scaled to store units before it is added, as `mass` is in those.
    for (const Tank& tank : tanks)
        for (const Vec3& centre : tank.centres)
            mass +=
                scaled(numerics::ELMAT6(tank.mass / real(tank.centres.size()), {{1, 1, 1}}, centre, Mat3::identity()),
                       to_store);
    return mass;
}

/// In metres. A body without mass has none; nothing uses the value then.
Vec3 gravity_centre(const Mat6& mass) {
    const real m = mass(surge, surge), length = REACOM(Real::length);
    if (!(m > 0)) return {{1, 1, 1}};
    // A rigid body's mass matrix has m times x in sway-yaw, m times y in heave-roll and m times z
    // in surge-pitch. With m = 2, a surge-pitch term of 1 and a length of 100 m, z is 50 m.
    return Vec3{{mass(sway, yaw), mass(heave, roll), mass(surge, pitch)}} * (length / m);
}

/// A single body has the damping of the Morison model with it. The added mass of that has no weight and stays out.
Status single_body(BodyMatrices& all) {
    Mat6 damping = MATCOM(Matrix66::damping_given), drag;
    Status status;
    if (LOGCOM(Option::morison_model) && LOGCOM(Option::solve_motions))
        status = PGHYD(Get::record, Record::morison_damping, {1}, drag.values());
    damping += drag;
    put(damping, Quantity::damping, 0, 0, all.damping);
    // Takes the restoring of the water off, so that only what comes from elsewhere is handed on.
    put(MATCOM(Matrix66::restoring) - MATCOM(Matrix66::hydrostatic_restoring), Quantity::restoring, 0, 0,
        all.stiffness);
    return status;
}

/// Takes all matrices that couple two bodies, and a body with itself. True when there is one.
bool take_couplings(Record type, Quantity quantity, int bodies, Matrix<real>& all) {
    bool any = false;
    for (int a = 1; a <= bodies; ++a)
        for (int b = 1; b <= bodies; ++b) {
            Mat6 coupling;
            if (stored_length(type, {a, b}) != 36 || !PGHYD(Get::record, type, {a, b}, coupling.values()).done())
                continue;
            // The second number of the record picks the rows and the first the columns: record {1,
            // 2} goes to rows 6 to 11 and columns 0 to 5, counted from 0.
            put(coupling, quantity, b - 1, a - 1, all);
            any = true;
        }
    return any;
}

Status write_matrix(std::string_view extension, const std::string& title, const Matrix<real>& matrix,
                    core::ForceControl::External& external) {
    // Keeps the address of the matrix, not a copy. It is set before the file is written, so it
    // stands even when writing fails.
    external = {.matrix = &matrix, .file = work_file(extension)};
    if (Status s = delete_work_file(external.file); !s.done()) return s;
    return write_work_file(external.file, {-1}, [&](records::File& file) {
        core::write_matrix_file(file, title, matrix);
        return Status{};
    });
}

}  // namespace

Status collect_matrices(core::ForceControl& control, BodyMatrices& matrices) {
    const int bodies = int(control.bodies.size());
    for (Matrix<real>* matrix : {&matrices.mass, &matrices.damping, &matrices.stiffness})
        matrix->resize(6 * bodies, 6 * bodies);
    for (int b = 0; b < bodies; ++b) {
        const Mat6 mass = mass_of(b + 1);
        control.bodies[b].gravity_centre = gravity_centre(mass);
        put(mass, Quantity::added_mass, b, b, matrices.mass);
    }
    // One body needs no files: `control` points straight at the matrices, which single_body fills
    // afterwards.
    if (bodies == 1) {
        control.mass.matrix = &matrices.mass;
        control.damping.matrix = &matrices.damping;
        control.stiffness.matrix = &matrices.stiffness;
        return single_body(matrices);
    }
    Status status = write_matrix(".MASMAT", control.title, matrices.mass, control.mass);
    // Without any coupling no file is written, and control.damping stays as the caller had it.
    // After a failure the steps that follow are skipped.
    if (status.done() && take_couplings(Record::coupling_damping, Quantity::damping, bodies, matrices.damping))
        status = write_matrix(".DMPMAT", control.title, matrices.damping, control.damping);
    if (status.done() && take_couplings(Record::coupling_restoring, Quantity::restoring, bodies, matrices.stiffness))
        status = write_matrix(".STFMAT", control.title, matrices.stiffness, control.stiffness);
    return status;
}

core::EquationsOfMotion equations_for_vizuv() {
    // Works on a copy, so that the solved equations stay in store units for others.
    core::EquationsOfMotion equations = solved_equations;
    equations.modes = 6 * INTCOM(Integer::bodies);
    const auto convert = [](Matrix<double>& matrix, Quantity quantity) {
        constexpr real per_second = 1;
        const Factors factors = RWDIMF(Units::store, Units::holta, quantity, per_second);
        // The factor depends on how many of the two modes are rotations, 0, 1 or 2, whichever
        // bodies they belong to. Row 7 is sway of the second body and column 4 is pitch of the
        // first: 0 + 1 picks factors[1].
        for (std::int64_t j = 0; j < matrix.cols(); ++j)
            for (std::int64_t i = 0; i < matrix.rows(); ++i) matrix(i, j) *= factors[i % 6 / 3 + j % 6 / 3];
    };
    for (core::EquationsOfMotion::Case& c : equations.cases) {
        convert(c.matrices.mass, Quantity::added_mass);
        convert(c.matrices.damping, Quantity::damping);
        convert(c.matrices.stiffness, Quantity::restoring);
    }
    return equations;
}

}  // namespace korva
