/*
 * Adds up the weight, pull and water push on each part of the Morison members at rest, and gives
 * them as loads about one common point. STLOAD first gathers the body, its parts and the panels
 * tied to them, since the scale and the choice between panel pressure and plain buoyancy depend on
 * these. Each part then fills its own place in the result, which is printed only when tracing is
 * on.
 */
#include "korva/structloads/static_member_loads.h"

#include "korva/morison/part_loads.h"
#include "korva/sections/dual_members.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

void print(const std::vector<StaticLoad>& loads) {
    Vec6 sum;
    for (const StaticLoad& l : loads) sum += l.load;
    empty_lines(2);
    title("   TOTAL STATIC LOADS ON STRUCTURE:");
    empty_lines(1);
    records::File& file = print_file();
    file.write("(3(A,1P,E12.4))", "    SUM(F1)=", sum[0], "    SUM(F2)=", sum[1], "    SUM(F3)=", sum[2]);
    file.write("(3(A,1P,E12.4))", "    SUM(F4)=", sum[3], "    SUM(F5)=", sum[4], "    SUM(F6)=", sum[5]);
    empty_lines(3);
    title("   CG-COORDINATES AND STATIC RESULTANT LOADS FOR EACH SUBELEMENT");
    title("   ISUBNO = CONSEQUTIVE SUBELEMENT NUMBERING, FOR ALL ALL ELEMENTS IN CONSEQUTIVE ORDER");
    title(
        "   ISUBNO      XG          YG          ZG          F1          F2          F3          F4          "
        "F5          F6");
    for (std::size_t i = 0; i < loads.size(); ++i)
        file.write("(3X,I3,5X,1P,9E12.4)", int(i) + 1, loads[i].point.values(), loads[i].load.values());
}

}  // namespace

Status STLOAD(std::vector<StaticLoad>& loads) {
    const Trace trace("STLOAD");
    MorisonBody body;
    if (Status s = MDBODY(body); !s.done()) return s;
    std::vector<MemberPart> parts;
    if (Status s = all_parts("STLOAD: Error from ", parts); !s.done()) return s;
    DualMembers dual;
    if (Status s = dual.prepare(parts); !s.done()) return s;
    const LoadScale scale{REACOM(Real::density), REACOM(Real::gravity), body.length, body.volume};
    Vec3 reference = AR3COM(Vector::gravity);
    reference[2] = 0;

    loads.assign(body.parts, {});
    for (const MemberPart& part : parts) {
        Vec3 f = weight(part, scale), moment;
        if (part.is_line())
            if (Status s = pull_at_rest(part, f); !s.done()) return s;
        if (dual.panels_have_water(part)) {
            // The factor is that of moments. Forces have one length less, so the push is divided
            // by it below.
            const Vec6 load = scale.density * scale.gravity * scale.volume * still_water_load(dual, scale, part);
            const Vec3 push = (1 / scale.length) * Vec3{{load[0], load[1], load[2]}};
            // Moves the moment from the origin to the centre of the part. A push of 10 along z at
            // x = 2 has a moment of -20 about y, and the cross product takes just that away.
            moment = Vec3{{load[3], load[4], load[5]}} - cross(part.centre, push);
            f += push;
        } else {
            f += buoyancy(part, scale);
        }
        const Vec6 turn{{0, 0, 0, moment[0], moment[1], moment[2]}};
        // Running numbers must lie from 1 to body.parts. All arms start at the same reference, so
        // print() may add the moments of different parts.
        loads[part.running_number - 1] = {part.acts_at(), at_arm(f, part.acts_at() - reference, 1) + turn, moment};
    }
    if (LOGCOM(Option::trace_all)) print(loads);
    return {};
}

}  // namespace korva
