// What a Morison element adds to the restoring of the body: buoyancy and waterplane of members, pretension and
// stiffness of anchor lines and tension legs. All in the units of the input.
#pragma once

#include <span>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/store/options.h"

namespace korva {

/// Displaced volume and waterplane of a part of a member.
struct MemberBuoyancy {
    real volume = 0;
    Vec3 moment;      ///< volume times its centre
    Vec6 waterplane;  ///< area A, first moments S1, S2, second moments S11, S22, S12
};

// Elements and their parts count from 1. With `all` false, parts that are tied to panels add nothing: the panels do.

/// Of a 3-D element.
Status RES3DM(int element, int part, bool all, MemberBuoyancy& found);
/// Of a 2-D element.
Status RES2DM(int element, int part, bool all, MemberBuoyancy& found);

/// Force and moment on the body at rest, and the stiffness K: a motion x changes them by -K x, the moment being that
/// about the origin as it moves with the body.
struct LineForce {
    Vec6 force;
    Mat6 stiffness;
};

/// The stiffness that a line gives the body. It pulls with `force` at a point, to which `lever` leads from the
/// origin, and a motion of that point alone changes the pull by -at_point times it.
Mat6 body_stiffness(const Mat3& at_point, const Vec3& lever, const Vec3& force);

/// Of an anchor line. Its stiffness is also stored, for the forces in the line.
Status RESANC(int element, int part, bool all, LineForce& found);
/// Of a tension leg. Its stiffness, unless that comes from the matrix file, and its force are also stored.
Status RESTLP(int element, int part, LineForce& found);

/// What holds body 1.
inline bool has_mooring() { return INTCOM(Integer::mooring_elements) > 0; }
inline bool has_legs() { return INTCOM(Integer::tension_legs) > 0; }
inline bool has_lines() { return has_mooring() || has_legs(); }

/// The pretension of a tension leg as a force on the body, from the words of its part.
Vec3 pull_of_leg(std::span<const real> words);

/// What a matrix file gives tension legs at a wave.
struct LegMatrices {
    Mat6 stiffness, damping;
};
/// Of one leg; legs and waves count from 1. -11: it has no matrix there.
Status read_leg(int leg, int wave, LegMatrices& matrices);
/// Their sum over all legs.
Status add_up_legs(int wave, LegMatrices& sum);

/// An anchor line as it leaves the body.
struct AnchorLine {
    Vec3 fairlead;
    real pretension = 0;                       ///< F0
    real slope = 0, direction = 0;             ///< ANGIN below the water plane, ANGX from the x axis; radians
    real horizontal_spring = 0, vertical = 0;  ///< HSC, VSC
};
LineForce ANCSTF(const AnchorLine& line);

/// Stiffness of a tendon from the seabed to the platform with the axial stiffness `axial`, a force for each unit of
/// length. -1: it has no length.
Status TLPSTF(real pretension, real axial, const Vec3& seabed, const Vec3& platform, Mat6& stiffness);

}  // namespace korva
