/*
 * Works out the matrices, wave loads and loads at rest of a single part. MORAMM and MORVDM build 6
 * by 6 matrices about the body's origin and scale them to store form. part_inertia() is run once
 * per part, and inertia_force() then applies its result to the acceleration at each wave, with
 * CFRDEP correcting for large tubes. Part types that a load doesn't concern give zero rather than
 * an error, while a scale that isn't positive is refused.
 */
#include "korva/morison/part_loads.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "frame/messages.h"
#include "korva/store/angles.h"
#include "numerics/cylinder_functions.h"
#include "numerics/rigid_body.h"

namespace korva {

namespace {

Status no_scale(std::string_view matrix) {
    return frame::refused({"ERROR FROM COMPUTING " + std::string(matrix) + " MATRIX"});
}

// Written as "greater than 0" so that a NaN fails too.
bool usable(const LoadScale& s) { return s.density > 0 && s.volume > 0 && s.length > 0; }

}  // namespace

Status MORAMM(const LoadScale& scale, const MemberPart& part, real volume, const Vec3& coefficients, Mat6& mass) {
    mass = {};
    // Comes before the check of the scale: a part without mass gives a zero matrix whatever the
    // scale is.
    if (!can_have_mass(part.type)) return {};
    if (!usable(scale)) return no_scale("ADDED MASS");
    const real L = scale.length;
    // The density cancels between the mass and its scale, so only the ratio of volumes is left.
    mass = numerics::ELMAT6(volume / scale.volume, coefficients, part.centre, part.axes);
    // Terms that couple forces with rotations carry one arm, those of moments with rotations two,
    // so they are divided by L and L squared.
    numerics::SCLBLK(mass, 1, 1 / L, 1 / (L * L));
    return {};
}

Status MORVDM(const LoadScale& scale, const MemberPart& part, real c, Mat6& damping) {
    damping = {};
    if (part.type != MemberType::volume && part.type != MemberType::tube) return {};
    if (!usable(scale) || !(scale.gravity > 0)) return no_scale("VISCOUS DAMPING");
    const real L = scale.length, frequency = std::sqrt(scale.gravity / L);
    // Damping is made non-dimensional by rho VOL sqrt(g/L), and rho cancels. Area 2, c = 3, volume
    // 1000 and frequency 1 give 0.5 * 2 * 3 / 1000 = 0.003.
    damping =
        numerics::ELMAT6(0.5f * part.drag_area * c / (scale.volume * frequency), part.drag, part.centre, part.axes);
    numerics::SCLBLK(damping, 1, 1 / L, 1 / (L * L));
    return {};
}

Vec6c EXFPRS(const MemberPart& part, cplx pressure, const LoadScale& scale) {
    if (part.type != MemberType::pressure_area) return {};
    // The pressure comes from MORKIN over the density and times L/g, so the area over VOL is all
    // that store form still needs.
    const cplx push = quarter_pi * part.diameter * part.diameter / scale.volume * pressure;
    return at_arm(along(part.axis(), push), part.centre, scale.length);
}

// At rest -------------------------------------------------------------------------------------------------------------

real buoyant_volume(const MemberPart& part) {
    // All or nothing by the centre: one exactly at the surface still counts as under water.
    if (part.centre[2] > 0) return 0;
    return part.type == MemberType::volume ? part.buoyancy_volume : part.type == MemberType::tube ? part.volume : 0;
}

Vec3 weight(const MemberPart& part, const LoadScale& scale) {
    if (!can_have_mass(part.type)) return {};
    return {{0, 0, -scale.gravity * part.mass * part.length}};  // 3-D elements and point masses have the length 1
}

Vec3 buoyancy(const MemberPart& part, const LoadScale& scale) {
    const real water = scale.density * scale.gravity;
    if (part.type == MemberType::pressure_area)
        return -water * (part.drag_area * std::min(part.centre[2], 0.0f)) * part.axis();
    const Vec3 up{{0, 0, 1}};
    // An upright tube gets nothing here and a level one its full buoyancy.
    return water * buoyant_volume(part) * (part.type == MemberType::tube ? across(up, part.axis()) : up);
}

Status pull_at_rest(const MemberPart& line, Vec3& force) {
    if (line.type == MemberType::mooring) {
        force = line.pretension * LineDirections(line).pull(line);
        return {};
    }
    Vec6 stored;  // its moment is about another point
    if (Status s = PGHYD(Get::record, Record::line_data, {1, line.line}, stored.values()); !s.done()) return s;
    force = {{stored[0], stored[1], stored[2]}};
    return {};
}

Vec6 waterplane_lift(const MemberPart& part, const LoadScale& scale) {
    // A metre of water over the area, in store form: area 50, L = 100 and VOL = 10000 give 0.5. An
    // upright tube has no part of it across its axis.
    const Vec3 up{{0, 0, part.waterplane_area * scale.length / scale.volume}};
    return at_arm(across(up, part.axis()), part.waterplane, scale.length);
}

// Large tubes ---------------------------------------------------------------------------------------------------------

Status CFRDEP(int table, real k, real diameter, TubeInertia& inertia) {
    if (table != 1 && table != 2)
        return frame::refused({"ERROR IN SUBROUTINE CFRDEP", "COEFFICIENT TABLE NUMBER $$$$ IS NOT DEFINED"}, {table});
    // The limit for a slender tube, kept when x isn't above 0: Froude-Krylov and added mass bring
    // 1 each.
    inertia = {.coefficient = 2, .phase = 1};
    const double x = 0.5 * double(k) * double(diameter);
    if (!(x > 0)) return {};
    std::array<cplxd, 2> H;
    numerics::HANKRN(x, H);
    // The derivative of the Hankel function of order 1, from orders 0 and 1. The division by x is
    // why x = 0 has to leave earlier.
    const cplxd slope = H[0] - H[1] / x;  // of order 1
    inertia.coefficient = real(4 / (std::numbers::pi * x * x * std::abs(slope)));
    if (table == 1) inertia.phase = cplx(cplxd(0, 1) * slope / std::abs(slope));
    return {};
}

// Inertia -------------------------------------------------------------------------------------------------------------

Status part_inertia(const LoadScale& scale, const MemberPart& part, PartInertia& inertia) {
    inertia = {};
    // The negative added mass is a table number here and must not enter a matrix. A coefficient of
    // 1 across the tube stands in until inertia_force() multiplies by the one for the wave.
    if (part.coefficient_table()) return MORAMM(scale, part, part.volume, {{1, 0, 1}}, inertia.in_waves);
    if (Status s = MORAMM(scale, part, part.volume, part.added_mass, inertia.added_mass); !s.done()) return s;
    if (Status s = MORAMM(scale, part, part.volume, part.froude_krylov, inertia.in_waves); !s.done()) return s;
    // With an added mass of 1 across a tube this gives 1 + 1 = 2.
    inertia.in_waves += inertia.added_mass;
    return {};
}

Status inertia_force(const MemberWave& wave, const MemberPart& part, const PartInertia& inertia,
                     const Vec3c& acceleration, Vec3c& force) {
    // Uses the force rows for translations alone, which the scaling by L left unchanged.
    force = water_force(inertia.in_waves, acceleration);
    const std::optional<int> table = part.coefficient_table();
    if (!table) return {};
    TubeInertia tube;
    if (Status s = CFRDEP(*table, real(wave.plane.k), part.diameter, tube); !s.done()) return s;
    force *= tube.coefficient * std::conj(tube.phase);
    return {};
}

}  // namespace korva
