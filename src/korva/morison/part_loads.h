// Matrices and wave loads of one part of a Morison member, in store form: forces over rho g VOL / L and moments about
// the origin of the body over rho g VOL, for a unit wave amplitude; frequencies over sqrt(g/L).
#pragma once

#include "base/fixed.h"
#include "base/status.h"
#include "korva/morison/members.h"

namespace korva {

/// What makes loads and matrices non-dimensional.
struct LoadScale {
    real density = 0, gravity = 0, length = 0, volume = 0;  ///< rho, g, L, VOL
};
inline LoadScale load_scale(const Environment& e, const MorisonBody& body) {
    return {.density = e.density, .gravity = e.gravity, .length = body.length, .volume = body.volume};
}

/// Drag in a harmonic motion is linearised with c = 8 / (3 pi) times the velocity amplitude.
inline constexpr real harmonic_drag = 0.84882635f;

/// Matrix of a part with the mass density * volume * coefficient along each of its axes. 0 for moorings, pressure areas
/// and tension legs.
Status MORAMM(const LoadScale& scale, const MemberPart& part, real volume, const Vec3& coefficients, Mat6& mass);

/// Linear damping 1/2 rho AREA c CD of 3-D elements and tubes; c is a velocity.
Status MORVDM(const LoadScale& scale, const MemberPart& part, real c, Mat6& damping);

/// Load of the dynamic pressure on a pressure area.
Vec6c EXFPRS(const MemberPart& part, cplx pressure, const LoadScale& scale);

/// A force that acts at `arm`, with its moment over the length L.
inline Vec6c at_arm(const Vec3c& force, const Vec3& arm, real length) {
    const real x = arm[0] / length, y = arm[1] / length, z = arm[2] / length;
    return {{force[0], force[1], force[2], y * force[2] - z * force[1], z * force[0] - x * force[2],
             x * force[1] - y * force[0]}};
}

/// The same at rest.
inline Vec6 at_arm(const Vec3& force, const Vec3& arm, real length) {
    const Vec3 moment = (1 / length) * cross(arm, force);
    return {{force[0], force[1], force[2], moment[0], moment[1], moment[2]}};
}

/// The force of a complex push along a direction.
inline Vec3c along(const Vec3& direction, cplx push) {
    return {{push * direction[0], push * direction[1], push * direction[2]}};
}

/// What of a force acts across the axis `n`.
template <class T>
Fixed<T, 3, 1> across(const Fixed<T, 3, 1>& force, const Vec3& n) {
    T along{};
    for (int i = 0; i < 3; ++i) along += force[i] * n[i];
    Fixed<T, 3, 1> result = force;
    for (int i = 0; i < 3; ++i) result[i] -= along * n[i];
    return result;
}

/// Displaced volume at rest; none when its centre is above the water.
real buoyant_volume(const MemberPart& part);

/// Loads on a part at rest, with the dimensions of the input. They act at its point acts_at().
Vec3 weight(const MemberPart& part, const LoadScale& scale);
/// Buoyancy, or the pressure on an area. A tube only has what acts across its axis: its ends bring the rest.
Vec3 buoyancy(const MemberPart& part, const LoadScale& scale);
/// What a mooring line or tension leg pulls at the body.
Status pull_at_rest(const MemberPart& line, Vec3& force);

/// Load on a tube that leans through the surface where the water stands a metre higher: its pressure lifts the
/// waterplane. What of that acts along the tube is the business of its end.
Vec6 waterplane_lift(const MemberPart& part, const LoadScale& scale);

/// Force from an added mass and the water's acceleration, or a damping and its velocity.
inline Vec3c water_force(const Mat6& matrix, const Vec3c& water) {
    Vec3c force;
    for (int i = 0; i < 3; ++i) force[i] = matrix(i, 0) * water[0] + matrix(i, 1) * water[1] + matrix(i, 2) * water[2];
    return force;
}
/// The same with its moment.
inline Vec6c EXFAMA(const Mat6& matrix, const Vec3c& water, const Vec3& arm, real length) {
    return at_arm(water_force(matrix, water), arm, length);
}

/// Inertia force of a circular tube that is not slender: its coefficient C from the diffraction solution for a vertical
/// cylinder, which the Froude-Krylov part belongs to, and its phase. The force follows that of the water's acceleration
/// by the phase angle: F = rho V C a conj(phase). With x = k D / 2 and H the Hankel function of order 1,
/// C = 4 / (pi x^2 |H'(x)|), and the phase is that of Y'(x) + i J'(x).
struct TubeInertia {
    real coefficient = 0;
    cplx phase = 1;
};
/// `table` 1 gives both, 2 the coefficient alone; k is the wave number.
Status CFRDEP(int table, real k, real diameter, TubeInertia& inertia);

/// Inertia of a part in store form, the same at all waves.
struct PartInertia {
    Mat6 added_mass;  ///< none with a coefficient table, which only fixed structures have
    Mat6 in_waves;    ///< with the Froude-Krylov part; with a table for a coefficient of 1
};
Status part_inertia(const LoadScale& scale, const MemberPart& part, PartInertia& inertia);

/// Force of the water's acceleration on a part.
Status inertia_force(const MemberWave& wave, const MemberPart& part, const PartInertia& inertia,
                     const Vec3c& acceleration, Vec3c& force);

}  // namespace korva
