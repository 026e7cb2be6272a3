#include "korva/structloads/static_member_loads.h"

#include "korva/morison/part_loads.h"
#include "korva/sections/dual_members.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

struct Water {
    real density = 0, gravity = 0;
    /// There is no buoyancy on a part with its middle above the surface.
    real lift(const MemberPart& part, real volume) const { return part.centre[2] > 0 ? 0 : density * gravity * volume; }
};

Vec3 force(const MemberPart& part, const Water& water) {
    const Vec3 up{{0, 0, 1}};
    const real weight = water.gravity * part.mass * part.length;  // the length of what is no tube is 1
    switch (part.type) {
        case MemberType::volume:
            return (water.lift(part, part.buoyancy_volume) - weight) * up;
        case MemberType::tube: {
            // The pressure acts on the wall alone: what it does along the axis is the business of the ends.
            const Vec3 eta = part.axis();
            return water.lift(part, part.volume) * (up - eta[2] * eta) - weight * up;
        }
        case MemberType::dry:
        case MemberType::point_mass:
            return -weight * up;
        case MemberType::pressure_area:
            return -water.lift(part, part.drag_area * part.centre[2]) * part.axis();
        case MemberType::mooring:
        case MemberType::tension_leg:
            break;
    }
    return {};
}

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

Status STLOAD(std::vector<StaticLoad>& loads) {
    const Trace trace("STLOAD");
    MorisonBody body;
    if (Status s = MDBODY(body); !s.done()) return s;
    std::vector<MemberPart> parts;
    if (Status s = all_parts("STLOAD: Error from ", parts); !s.done()) return s;
    DualMembers dual;
    if (Status s = dual.prepare(parts); !s.done()) return s;
    const LoadScale scale{REACOM(Real::density), REACOM(Real::gravity), body.length, body.volume};
    const Water water{scale.density, scale.gravity}, none{0, scale.gravity};
    Vec3 reference = AR3COM(Vector::gravity);
    reference[2] = 0;

    loads.assign(body.parts, {});
    for (const MemberPart& part : parts) {
        const bool by_panels = dual.panels_have_water(part);
        Vec3 f = force(part, by_panels ? none : water), moment;
        if (part.is_line())
            if (Status s = pull_at_rest(part, f); !s.done()) return s;
        if (by_panels) {
            const Vec6 load = scale.density * scale.gravity * scale.volume * still_water_load(dual, scale, part);
            const Vec3 push = (1 / scale.length) * Vec3{{load[0], load[1], load[2]}};
            moment = Vec3{{load[3], load[4], load[5]}} - cross(part.centre, push);
            f += push;
        }
        const Vec6 turn{{0, 0, 0, moment[0], moment[1], moment[2]}};
        loads[part.running_number - 1] = {part.acts_at(), at_arm(f, part.acts_at() - reference, 1) + turn, moment};
    }
    if (LOGCOM(Option::trace_all)) print(loads);
    return {};
}

}  // namespace korva
