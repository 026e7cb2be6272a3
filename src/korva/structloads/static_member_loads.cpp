#include "korva/structloads/static_member_loads.h"

#include <cmath>

#include "korva/morison/members.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

struct Water {
    real density = 0, gravity = 0;
    /// There is no buoyancy on a part with its middle above the surface.
    real lift(const MemberPart& part, real volume) const { return part.centre[2] > 0 ? 0 : density * gravity * volume; }
};

Vec3 axis(const MemberPart& part) { return {{part.axes(1, 0), part.axes(1, 1), part.axes(1, 2)}}; }

/// Pull of a mooring line on its fairlead, and of the winch on the body when the line runs on to it.
Vec3 mooring_force(const MemberPart& part) {
    const Vec3 inside = part.centre - part.winch;
    const real length = norm(inside);
    const Vec3 along = length < 1e-5f ? Vec3{} : (1 / length) * inside;
    if (part.part > 1) return part.pretension * along;
    const real down = part.inner_angle, x = part.line_direction;
    const Vec3 line{{std::cos(down) * std::cos(x), std::cos(down) * std::sin(x), -std::sin(down)}};
    return part.pretension * (line - along);
}

Vec3 force(const MemberPart& part, const Water& water) {
    const Vec3 up{{0, 0, 1}};
    const real weight = water.gravity * part.mass * part.length;  // the length of what is no tube is 1
    switch (part.type) {
        case MemberType::volume:
            return (water.lift(part, part.buoyancy_volume) - weight) * up;
        case MemberType::tube: {
            // The pressure acts on the wall alone: what it does along the axis is the business of the ends.
            const Vec3 eta = axis(part);
            return water.lift(part, part.volume) * (up - eta[2] * eta) - weight * up;
        }
        case MemberType::dry:
        case MemberType::point_mass:
            return -weight * up;
        case MemberType::mooring:
            return mooring_force(part);
        case MemberType::pressure_area:
            return -water.lift(part, part.drag_area * part.centre[2]) * axis(part);
        case MemberType::tension_leg:
            break;
    }
    return {};
}

Status leg_force(const MemberPart& part, Vec3& force) {
    Vec6 stored;  // its moment is about another point
    if (Status s = PGHYD(Get::record, Record::line_data, {1, part.line}, stored.values()); !s.done()) return s;
    force = {{stored[0], stored[1], stored[2]}};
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

Status STLOAD(std::vector<StaticLoad>& loads) {
    const Trace trace("STLOAD");
    MorisonBody body;
    if (Status s = MDBODY(body); !s.done()) return s;
    std::vector<MemberPart> parts;
    if (Status s = all_parts("STLOAD: Error from ", parts); !s.done()) return s;
    const Water water{REACOM(Real::density), REACOM(Real::gravity)};
    Vec3 reference = AR3COM(Vector::gravity);
    reference[2] = 0;

    loads.assign(body.parts, {});
    for (const MemberPart& part : parts) {
        Vec3 f = force(part, water);
        if (part.type == MemberType::tension_leg)
            if (Status s = leg_force(part, f); !s.done()) return s;
        const Vec3 point = part.type == MemberType::mooring && part.part > 1 ? part.winch : part.centre;
        const Vec3 moment = cross(point - reference, f);
        loads[part.running_number - 1] = {point, {{f[0], f[1], f[2], moment[0], moment[1], moment[2]}}};
    }
    if (LOGCOM(Option::trace_all)) print(loads);
    return {};
}

}  // namespace korva
