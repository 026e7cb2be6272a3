// What the Morison elements add to the mass and to the restoring of body 1.
#include "frame/messages.h"
#include "korva/femass/mass_matrix.h"
#include "korva/input/mass_input.h"
#include "korva/input/restoring_input.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

/// Calls `sum(type, element, part)` for all parts of all members. Those with an error in the input have none.
template <class Sum>
Status for_all_parts(Sum sum) {
    for (int element = 1; element <= INTCOM(Integer::members); ++element) {
        std::array<real, member::words> record;
        if (Status s = PGHYD(Get::record, Record::members, {element}, record); !s.done()) return s;
        for (int part = 1; part <= int(record[member::parts]); ++part)
            if (Status s = sum(MemberType{int(record[member::type])}, element, part); !s.done()) return s;
    }
    return {};
}

}  // namespace

Status MASMOR(MassProperties& mass) {
    const Trace trace("MASMOR");
    MassMoments sums;
    const Status status = for_all_parts([&](MemberType type, int element, int number) -> Status {
        const bool by_length = type == MemberType::tube || type == MemberType::dry;
        if (!by_length && type != MemberType::volume && type != MemberType::point_mass) return {};
        std::array<real, part::words> words;
        if (Status s = PGHYD(Get::record, Record::member_parts, {element, number}, words); !s.done()) return s;
        const std::span<const real> at(&words[part::centre], 3);
        sums.add(double(words[part::mass]) * (by_length ? words[part::length] : 1), {{at[0], at[1], at[2]}});
        return {};
    });
    if (!status.done()) return frame::called_from("MASMOR", status);
    mass = {};
    const Mat6 matrix = as<real>(sums.matrix());
    if (matrix(0, 0) == 0 || matrix(0, 0) < REACOM(Real::tolerance)) return {};
    mass.matrix = matrix;
    mass.centre = centre_of_gravity(matrix);
    return {};
}

namespace {

Status add_part(MemberType type, int element, int part, bool alone, HydrostaticData& data) {
    const Vec3 origin;
    MemberBuoyancy buoyancy;
    LineForce line;
    Status status;
    if (type == MemberType::volume) status = RES3DM(element, part, alone, buoyancy);
    if (type == MemberType::tube) status = RES2DM(element, part, origin, alone, buoyancy);
    if (type == MemberType::mooring && part == 1) status = RESANC(element, part, origin, alone, line);
    if (type == MemberType::tension_leg) status = RESTLP(element, part, origin, line);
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
    const Status status = for_all_parts(
        [&](MemberType type, int element, int part) { return add_part(type, element, part, alone, data); });
    return status.done() ? status : frame::called_from("RESMOR", status);
}

}  // namespace korva
