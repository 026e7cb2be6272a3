// What the Morison elements add to the mass and to the restoring of body 1.
#include "frame/messages.h"
#include "korva/femass/mass_matrix.h"
#include "korva/input/mass_input.h"
#include "korva/input/restoring_input.h"
#include "korva/morison/members.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

Status MASMOR(MassProperties& mass) {
    const Trace trace("MASMOR");
    std::vector<MemberPart> parts;
    if (Status s = all_parts("MASMOR: Error from ", parts); !s.done()) return frame::called_from("MASMOR", s);
    MassMoments sums;
    // Mass per length times length, put at the middle of the part: 250 over a length of 4 counts
    // as 1000 there. Summed in double, so that many small parts don't lose digits.
    for (const MemberPart& part : parts) sums.add(double(part.mass) * part.length, as<double>(part.centre));
    mass = {};
    const Mat6 matrix = as<real>(sums.matrix());
    // A centre can't be derived without mass. The result then stays cleared and the status is
    // still good; computed_mass warns of it.
    if (!(matrix(0, 0) > 0)) return {};
    mass.matrix = matrix;
    mass.centre = centre_of_gravity(matrix);
    return {};
}

namespace {

Status add_part(const MemberPart& p, bool alone, HydrostaticData& data) {
    MemberBuoyancy buoyancy;
    LineForce line;
    Status status;
    if (p.type == MemberType::volume) status = RES3DM(p.member, p.part, alone, buoyancy);
    if (p.type == MemberType::tube) status = RES2DM(p.member, p.part, alone, buoyancy);
    // A mooring line counts at its first part only, so that its force and stiffness are not added
    // again for further parts.
    if (p.type == MemberType::mooring && p.part == 1) status = RESANC(p.member, p.part, alone, line);
    if (p.type == MemberType::tension_leg) status = RESTLP(p.member, p.part, line);
    // What the type of the part doesn't compute is still at its initial value, so everything can
    // be added without asking for the type again.
    data.volume += buoyancy.volume;
    data.volume_moment += buoyancy.moment;
    for (int i = 0; i < 6; ++i) data.waterplane[i] += buoyancy.waterplane[i];
    data.pretension += line.force;
    data.line_restoring += line.stiffness;
    return status;
}

}  // namespace

Status RESMOR(bool alone, HydrostaticData& data) {
    const Trace trace("RESMOR");
    data = {};
    std::vector<MemberPart> parts;
    Status status = all_parts("RESMOR: Error from ", parts);
    // Stops at the first part that fails; the sums then hold only what came before and that part's
    // own contribution.
    for (std::size_t i = 0; i < parts.size() && status.done(); ++i) status = add_part(parts[i], alone, data);
    return status.done() ? status : frame::called_from("RESMOR", status);
}

}  // namespace korva
