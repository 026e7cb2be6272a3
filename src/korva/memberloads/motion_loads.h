// What the motions of the body do to one part of a member. Each routine is for some types of members and gives 0 for
// all others.
//
// Loads are in store form, see morison/part_loads.h. Motions are amplitudes with rotations times L.
#pragma once

#include "base/fixed.h"
#include "base/status.h"
#include "korva/morison/part_loads.h"

namespace korva {

/// The body as a part sees it.
struct MovingBody {
    LoadScale scale;
    Vec6c motion;      ///< 0 without motions
    double omega = 0;  ///< over sqrt(g/L)
};

/// Inertia of mass and added mass.
Vec6c FORMAS(const MovingBody& body, const MemberPart& part, const Mat6& mass);
/// Drag of the body's velocity.
Vec6c FORVEL(const MovingBody& body, const MemberPart& part, const Mat6& damping);
/// Change of the hydrostatic load: of a tube that cuts the surface, and of the pressure on a wet pressure area.
Vec6c FORHYD(const MovingBody& body, const MemberPart& part);
/// Weight and buoyancy as seen from the axes that turn with the body. Panels may bring the turning of the buoyancy.
Vec6c FORBUO(const MovingBody& body, const MemberPart& part, bool with_buoyancy);

/// Stiffness of a mooring line or tension leg in store form, from the records of its restoring.
Status line_stiffness(const LoadScale& scale, const MemberPart& part, Mat6& stiffness);

/// A mooring line pulls at the fairlead (part 1) and runs on to the winch (part 2).
Vec6c FORANC(const MovingBody& body, const MemberPart& part, const Mat6& stiffness);

/// Load of a tension leg at a wave (from 0), at its top: what its stiffness holds, and its pull at rest, which keeps
/// its direction while the body turns.
Status FORTLP(const MovingBody& body, const MemberPart& part, const Mat6& stiffness, int wave, Vec6c& load);

}  // namespace korva
