/*
 * Gives the loads that the body's motion amplitudes bring on one part, with forces over density *
 * g * volume / L. The load routines check the part's type first and return 0 for types they don't
 * serve. Forces found at a point go through at_arm, which adds their moments, while inertia and
 * drag come straight from 6 by 6 matrices. For lines and legs line_stiffness has to come first, as
 * FORANC and FORTLP take its matrix.
 */
#include "korva/memberloads/motion_loads.h"

#include <algorithm>
#include <cmath>
#include <complex>

#include "base/modes.h"
#include "frame/messages.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/body_axes.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "numerics/rigid_body.h"

namespace korva {

using namespace modes;

namespace {

/// Vertical motion of a point, metres for each metre of wave amplitude.
cplx heave_at(const MovingBody& body, const Vec3& point) {
    // Rotations come times L, so the point goes in over L: with L = 100 a pitch of 0.01 is held as
    // 1, and an arm of 50 / 100 gives the same 0.5 as 50 * 0.01.
    const real L = body.scale.length;
    return numerics::vertical_motion((1 / L) * point, {}, body.motion);
}

}  // namespace

Vec6c FORMAS(const MovingBody& body, const MemberPart& p, const Mat6& mass) {
    if (!can_have_mass(p.type)) return {};
    // Acceleration is minus omega squared times the motion and inertia acts against it, so the two
    // signs cancel.
    return cplx(real(body.omega * body.omega)) * times(mass, body.motion);
}

Vec6c FORVEL(const MovingBody& body, const MemberPart& p, const Mat6& damping) {
    if (p.type != MemberType::volume && p.type != MemberType::tube) return {};
    // Velocity is i omega times the motion, and drag acts against it.
    return cplx(0, -real(body.omega)) * times(damping, body.motion);
}

Vec6c FORHYD(const MovingBody& body, const MemberPart& p) {
    const LoadScale& s = body.scale;
    if (p.type == MemberType::tube) return -heave_at(body, p.waterplane) * as<cplx>(waterplane_lift(p, s));
    if (p.type != MemberType::pressure_area || p.centre[2] >= -REACOM(Real::tolerance)) return {};
    // Pressure falls by density * g * heave, and over the force unit only area * L / volume is
    // left of it. Heave 0.5, area 2, L 100 and volume 1000 give -0.1.
    const cplx push = -heave_at(body, p.centre) * p.drag_area * s.length / s.volume;
    return at_arm(along(p.axis(), push), p.centre, s.length);
}

Vec6c FORBUO(const MovingBody& body, const MemberPart& p, bool with_buoyancy) {
    if (!can_have_mass(p.type)) return {};
    const LoadScale& s = body.scale;
    const cplx about_x = body.motion[roll], about_y = body.motion[pitch];
    const real up = with_buoyancy ? buoyant_volume(p) / s.volume : 0, down = p.length * p.mass / (s.volume * s.density);
    Vec3c force{{-up * about_y, up * about_x, 0}};
    // Only the buoyancy is cut down to its part across a tube's axis, so this has to stand before
    // the weight is added.
    if (p.type == MemberType::tube) force = across(force, p.axis());
    force += Vec3c{{down * about_y, -down * about_x, 0}};
    return at_arm(force, p.centre, s.length);
}

// Lines ---------------------------------------------------------------------------------------------------------------

namespace {

/// What a pull at rest adds when the body turns: it keeps its direction while the body's axes turn.
Vec3c turned(const MovingBody& body, const Vec3& pull) {
    const LoadScale& s = body.scale;
    return -numerics::CRCROS({{body.motion[roll], body.motion[pitch], body.motion[yaw]}},
                             1 / (s.density * s.gravity * s.volume) * pull);
}

}  // namespace

Status line_stiffness(const LoadScale& scale, const MemberPart& p, Mat6& stiffness) {
    if (Status s = PGHYD(Get::record, Record::line_stiffness, {1, p.line}, stiffness.values()); !s.done()) return s;
    stiffness = ADIM66(stiffness, scale.density * scale.gravity * scale.volume / scale.length, scale.length);
    return {};
}

Vec6c FORANC(const MovingBody& body, const MemberPart& p, const Mat6& stiffness) {
    if (p.type != MemberType::mooring) return {};
    const LoadScale& s = body.scale;
    const LineDirections d(p);
    const Vec6c all = times(stiffness, body.motion);
    // The moments of the product are dropped: at_arm makes them anew from the point where each
    // force acts.
    const Vec3c outside{{-all[0], -all[1], -all[2]}};
    cplx tension = 0;  // its change, which goes on through the fairlead
    for (int i = 0; i < 3; ++i) tension += outside[i] * d.outwards[i];
    const Vec3c inside = along(d.inboard, tension);
    if (p.at_winch()) return at_arm(inside, p.winch, s.length);

    // The winch's force is taken off here, so both parts together get just the outside load. With
    // outside (-2, 0, 0), outwards along x and inboard along z, the winch has (0, 0, -2) and the
    // fairlead (-2, 0, 2), before the turning term.
    return at_arm(outside - inside + turned(body, p.pretension * d.outwards), p.centre, s.length);
}

namespace {

/// Load of the stiffness that the matrix file has for a leg at a wave, and of the damping.
Status load_from_file(const MovingBody& body, const MemberPart& p, int wave, Vec6c& load) {
    LegMatrices leg;
    if (Status s = read_leg(p.line, wave + 1, leg); !s.done()) return s;
    const LoadScale& s = body.scale;
    // Omega is over sqrt(g / L), so the unit of damping is that of stiffness over this root.
    const real force = s.density * s.gravity * s.volume / s.length,
               damping = s.density * s.volume * std::sqrt(s.gravity / s.length);
    load = -times(ADIM66(leg.stiffness, force, s.length), body.motion);
    load += cplx(0, -real(body.omega)) * times(ADIM66(leg.damping, damping, s.length), body.motion);
    return {};
}

}  // namespace

Status FORTLP(const MovingBody& body, const MemberPart& p, const Mat6& stiffness, int wave, Vec6c& load) {
    load = {};
    if (p.type != MemberType::tension_leg) return {};
    Vec6c held = -times(stiffness, body.motion);
    // Matrices on file replace `held`, they don't add to it.
    if (p.matrices_on_file)
        if (Status s = load_from_file(body, p, wave, held); !s.done()) return frame::called_from("FORTLP", s);
    Vec3 pull;
    if (Status s = pull_at_rest(p, pull); !s.done()) return frame::called_from("FORTLP", s);
    // The moments of the stiffness have a part of the turning pull, so they don't count.
    const Vec3c force = Vec3c{{held[0], held[1], held[2]}} + turned(body, pull);
    load = at_arm(force, p.centre, body.scale.length);
    return {};
}

}  // namespace korva
