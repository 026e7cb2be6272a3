// A part counts by its centre: whole on the side that the section's normal points to, half when it lies on the cut.
#include "korva/memberloads/sections.h"

#include <cmath>
#include <vector>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/morison/part_loads.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/report.h"
#include "numerics/planes.h"

namespace korva {

namespace {

constexpr std::string_view caller = "MORSEC: Error from subroutine ";

/// A part that counts for a section.
struct SectionPart {
    const MemberPart* part;
    real weight;
    Vec3 arm;  ///< from the section's point, over L
};

struct Section {
    int number = 0;
    numerics::SymmetryPlane plane;  ///< over L
    std::vector<SectionPart> parts;
};

/// Reports a failed transfer: lines, then the status.
Status failed(std::initializer_list<std::string_view> lines, std::initializer_list<int> values) {
    for (std::string_view line : lines) frame::MSGPUT(line);
    for (int value : values) frame::MSGIFL(value);
    frame::MSGUSE(-1);
    return {-1};
}

Status read_section(int place, real length, Section& found) {
    std::array<real, section::words> words{};
    if (Status s = PGHYD(Get::record, Record::sections, {place}, words); !s.done())
        return failed({"MORSEC: Error from retreiving sectional data", "        IERR = $$$$"}, {s.code});
    found.number = datamanager::whole(words[section::number]);
    for (int i = 0; i < 3; ++i) {
        found.plane.normal[i] = words[section::normal + i];
        found.plane.point[i] = words[section::point + i] / length;
    }
    if (const real size = norm(found.plane.normal); size > 0) {
        found.plane.normal *= 1 / size;
        return {};
    }
    frame::MSGPUT("Warning from subroutine SECTLO");
    frame::MSGPUT("Default IPLANE=3 for section number $$");
    frame::MSGIFL(found.number);
    frame::MSGUSE(-1);
    found.plane.normal = {{0, 1, 0}};
    return {};
}

void find_parts(const std::vector<MemberPart>& parts, real length, Section& s) {
    constexpr real tolerance = 1e-5f;
    for (const MemberPart& p : parts) {
        const Vec3 place = (1 / length) * p.acts_at();
        const real weight = numerics::SYMWGT(place, {&s.plane, 1}, tolerance).weight;
        if (weight > 0) s.parts.push_back({.part = &p, .weight = weight, .arm = place - s.plane.point});
    }
}

Vec3c force_of(const SectionPart& p, const std::vector<cplx>& loads) {
    const std::size_t first = std::size_t(6) * (p.part->running_number - 1);
    return {{loads[first], loads[first + 1], loads[first + 2]}};
}

// Prints --------------------------------------------------------------------------------------------------------------

constexpr real degrees = 57.295776f, two_pi = 6.2831855f;
constexpr std::string_view three_values = "$$$$$$E$$$ $$$$$$E$$$ $$$$$$E$$$";

void fill(const auto& values) {
    for (real value : values.a) frame::MSGRFL(value);
}

/// One wave and heading, as reports name it.
struct Case {
    int wave, heading;  ///< from 1
    real direction, omega;
};

void print_part(const Section& s, const Case& c, const SectionPart& p, const Vec3c& force) {
    if (!LOGCOM(Option::trace)) return;
    frame::MSGPUT("Section $$$$, heading angle  : $$$$$G$$$ wave frequency : $$$$$G$$$");
    frame::MSGIFL(s.number);
    frame::MSGRFL(c.direction);
    frame::MSGRFL(c.omega);
    frame::MSGPUT("Morison element   : $$$$         subelement: $$$$");
    frame::MSGIFL(p.part->member);
    frame::MSGIFL(p.part->part);
    frame::MSGPUT(" Re:  " + std::string(three_values));
    fill(real_part(force));
    frame::MSGPUT(" Im:  " + std::string(three_values));
    fill(imaginary_part(force));
    frame::MSGPUT("Subelement moment vector:  " + std::string(three_values));
    fill(p.arm);
    frame::MSGPUT("Factor: $$$$$$E$$$");
    frame::MSGRFL(p.weight);
    frame::MSGUSE(2);
}

void put_six(std::string_view begin, const Vec6& values) {
    frame::MSGPUT(std::string(begin) + std::string(three_values) + " " + std::string(three_values));
    fill(values);
}

void print_at_rest(const Section& s, const Vec6& buoyancy, const Vec6& gravity) {
    if (!LOGCOM(Option::trace)) return;
    frame::MSGPUT("STATIC  SECTIONAL LOADS FOR SECTION $$$$");
    frame::MSGIFL(s.number);
    frame::MSGPUT("Buoyancy + mooring loads:");
    put_six("      ", buoyancy);
    frame::MSGPUT("Gravity loads:");
    put_six("      ", gravity);
    frame::MSGUSE(2);
}

void print_in_wave(const Section& s, const Case& c, const Vec6c& load) {
    if (!LOGCOM(Option::trace)) return;
    frame::MSGPUT("DYNAMIC SECTIONAL LOADS FOR SECTION $$$$");
    frame::MSGIFL(s.number);
    frame::MSGPUT("Heading angle  : $$$$$G$$$ Wave period  : $$$$$G$$$");
    frame::MSGRFL(c.direction);
    frame::MSGRFL(two_pi / c.omega);
    put_six(" Re:  ", real_part(load));
    put_six(" Im:  ", imaginary_part(load));
    frame::MSGUSE(2);
}

// Sums ----------------------------------------------------------------------------------------------------------------

/// Sum of the loads at rest of a kind, see load_at_rest.
Status sum_at_rest(const Section& s, int kind, Vec6& sum) {
    for (const SectionPart& p : s.parts) {
        Vec6 load;
        if (Status status =
                PGHYD(Get::record, Record::static_member_loads, {p.part->running_number, kind}, load.values());
            !status.done())
            return status;
        sum += at_arm(p.weight * Vec3{{load[0], load[1], load[2]}}, p.arm, 1);
    }
    return {};
}

Status section_at_rest(int place, const Section& s) {
    Vec6 gravity, buoyancy;
    if (!sum_at_rest(s, load_at_rest::weight, gravity).done() ||
        !sum_at_rest(s, load_at_rest::buoyancy, buoyancy).done())
        return {-1};
    for (const auto& [kind, load] :
         {std::pair{section_load::buoyancy, &buoyancy}, std::pair{section_load::gravity, &gravity}})
        if (Status status = PGHYD(Put::create, Record::static_morison_sections, {place, kind}, load->values());
            !status.done())
            return failed({"MORSEC: Error from writing SW sectional loads", "        Section number         : $$$$",
                           "        Error status from PGHYD: $$$$"},
                          {s.number, status.code});
    print_at_rest(s, buoyancy, gravity);
    return {};
}

Status section_in_wave(int place, const Section& s, const Case& c, const std::vector<cplx>& loads) {
    Vec6c sum;
    for (const SectionPart& p : s.parts) {
        const Vec3c force = force_of(p, loads);
        sum += cplx(p.weight) * at_arm(force, p.arm, 1);
        print_part(s, c, p, force);
    }
    if (Status status = PGHYD(Put::create, Record::morison_section_loads, {c.wave, c.heading, place, section_load::all},
                              reals(sum));
        !status.done())
        return failed({"MORSEC: Error from storing sectional loads", "        Section number         : $$$$",
                       "        Heading number         : $$$$", "        Frequency number       : $$$$",
                       "        Error status from PGHYD: $$$$"},
                      {s.number, c.heading, c.wave, status.code});
    print_in_wave(s, c, sum);
    return {};
}

}  // namespace

Status MORSEC() {
    const Trace trace("MORSEC");
    Environment environment;
    MorisonBody body;
    std::vector<MemberPart> parts;
    if (Status s = read_members(caller, environment, body, parts); !s.done()) return s;

    std::vector<Section> sections(INTCOM(Integer::sections));
    for (int i = 0; i < int(sections.size()); ++i) {
        if (Status s = read_section(i + 1, body.length, sections[i]); !s.done()) return s;
        find_parts(parts, body.length, sections[i]);
        if (Status s = section_at_rest(i + 1, sections[i]); !s.done()) return s;
    }
    if (sections.empty()) return {};
    std::vector<cplx> loads(std::size_t(6) * body.parts);
    for (int heading = 0; heading < int(environment.headings.size()); ++heading)
        for (int wave = 0; wave < int(environment.frequencies.size()); ++wave) {
            const Case c{wave + 1, heading + 1, environment.headings[heading] * degrees, environment.frequencies[wave]};
            if (Status s = PGHYD(Get::record, Record::member_loads, {c.wave, c.heading}, reals(std::span(loads)));
                !s.done())
                return failed({"MORSEC: Error from retreiving subelement loads", "        IERR = $$$$"}, {s.code});
            for (int i = 0; i < int(sections.size()); ++i)
                if (Status s = section_in_wave(i + 1, sections[i], c, loads); !s.done()) return s;
        }
    return {};
}

}  // namespace korva
