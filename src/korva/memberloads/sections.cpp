// A part counts by its centre: whole on the side that the section's normal points to, half when it lies on the cut. Its
// moment counts as it is: the waterplane of a sloping leg isn't above its centre.
//
// A body without panels can have more than its members carry: its mass, and damping and stiffness that are given for
// the whole of it. These are told as for a cut through panels.
#include "korva/memberloads/sections.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/morison/part_loads.h"
#include "korva/sections/section_cuts.h"
#include "korva/store/angles.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/report.h"
#include "numerics/rigid_body.h"

namespace korva {

namespace {

constexpr std::string_view caller = "MORSEC: Error from subroutine ";

/// A part that counts for a section.
struct SectionPart {
    // Points into the vector of parts in MORSEC, which must outlive the sections and not be
    // resized while they are in use.
    const MemberPart* part;
    real weight;
    Vec3 arm;  ///< from the section's point, over L
};

struct CutMembers {
    SectionCut cut;  ///< through no panels: it has what stands beside the members
    std::vector<SectionPart> parts;

    int number() const { return cut.section.number; }
    /// Loads about the point of the section.
    Vec6c about_point(const Vec6c& sum) const { return numerics::COFF33(sum, {}, cut.section.point()); }
};

// Leaves the section with a normal of length 1, and with a mass of its own only if motions are
// wanted, there are no panels and the members don't have the mass.
Status find_section(int place, Section& found) {
    if (Status s = read_section(place, found); !s.done())
        return frame::refused({"MORSEC: Error from retreiving sectional data", "        IERR = $$$$"}, {s.code});
    // Members may have the mass themselves. With panels it stands among the loads of these.
    if (!LOGCOM(Option::motions_wanted) || LOGCOM(Option::panels_given) || LOGCOM(Option::mass_on_members))
        found.mass = {};
    Vec3& normal = found.planes[0].normal;
    // A normal (0, 3, 4) has size 5 and becomes (0, 0.6, 0.8). One of size 0 can't be scaled, so
    // the y axis takes its place with a warning and the run goes on.
    if (const real size = norm(normal); size > 0) {
        normal *= 1 / size;
        return {};
    }
    frame::issue({"Warning from subroutine SECTLO", "Default IPLANE=3 for section number $$"}, {found.number});
    normal = {{0, 1, 0}};
    return {};
}

/// Adds the area that drag acts on, as that of a ball: a lone column can be turned about its axis.
void add_area(const MemberPart& p, real weight, real length, MassMoments& areas) {
    // Six points share the area, two on each axis at half a diameter from the centre, so the total
    // and the centre stay as they are. An area of 12 with diameter 4 and L 100 gives points of 2
    // at 0.02 from the centre. All in one point, the area of a lone column would have no second
    // moment about its axis.
    const Vec3d centre = as<double>((1 / length) * p.centre);
    for (int axis = 0; axis < 3; ++axis)
        for (double side : {-0.5, 0.5}) {
            Vec3d at = centre;
            at[axis] += side * p.diameter / length;
            areas.add(weight * p.drag_area / 6, at);
        }
}

void find_parts(const std::vector<MemberPart>& parts, const MorisonBody& body, CutMembers& s) {
    // `kept` takes the areas by weight and `all` takes them whole, so the loop has to add the
    // parts of the other side too, although these get no entry in `s.parts`.
    MassMoments kept, all;
    for (const MemberPart& p : parts) {
        const Vec3 place = (1 / body.length) * p.acts_at();
        const real weight = s.cut.section.share(place);
        add_area(p, weight, body.length, kept);
        add_area(p, 1, body.length, all);
        if (weight > 0) s.parts.push_back({.part = &p, .weight = weight, .arm = place - s.cut.section.point()});
    }
    if (!LOGCOM(Option::panels_given)) s.cut.unplaced_share = share_of_springs(kept, all);
}

Vec6c load_of(const SectionPart& p, const std::vector<cplx>& loads) {
    Vec6c load;
    // Running numbers start at 1 and each part has six values in a row: part 3 is at 12 to 17.
    std::copy_n(loads.begin() + 6 * (p.part->running_number - 1), 6, load.a.begin());
    return load;
}

// Prints --------------------------------------------------------------------------------------------------------------

const std::string three_values = "$$$$$$E$$$ $$$$$$E$$$ $$$$$$E$$$", six_values = three_values + " " + three_values;

/// One wave and heading, as reports name it.
struct Case {
    int wave, heading;  ///< from 1
    real direction, omega;
    BodyWave motion;
};

void print_part(const CutMembers& s, const Case& c, const SectionPart& p, const Vec6c& load) {
    if (!LOGCOM(Option::trace)) return;
    // Shows the force as stored, before the factor. The moments of the load aren't printed.
    const Vec3c force{{load[0], load[1], load[2]}};
    frame::issue({"Section $$$$, heading angle  : $$$$$G$$$ wave frequency : $$$$$G$$$",
                  "Morison element   : $$$$         subelement: $$$$", " Re:  " + three_values, " Im:  " + three_values,
                  "Subelement moment vector:  " + three_values, "Factor: $$$$$$E$$$"},
                 {s.number(), c.direction, c.omega, p.part->member, p.part->part, real_part(force).values(),
                  imaginary_part(force).values(), p.arm.values(), p.weight},
                 2);
}

void print_at_rest(const CutMembers& s, const Vec6& buoyancy, const Vec6& gravity) {
    if (!LOGCOM(Option::trace)) return;
    frame::issue({"STATIC  SECTIONAL LOADS FOR SECTION $$$$", "Buoyancy + mooring loads:", "      " + six_values,
                  "Gravity loads:", "      " + six_values},
                 {s.number(), buoyancy.values(), gravity.values()}, 2);
}

void print_in_wave(const CutMembers& s, const Case& c, const Vec6c& load) {
    if (!LOGCOM(Option::trace)) return;
    // The period is 2 pi over omega: 0.5 gives 12.57.
    frame::issue({"DYNAMIC SECTIONAL LOADS FOR SECTION $$$$", "Heading angle  : $$$$$G$$$ Wave period  : $$$$$G$$$",
                  " Re:  " + six_values, " Im:  " + six_values},
                 {s.number(), c.direction, two_pi / c.omega, real_part(load).values(), imaginary_part(load).values()},
                 2);
}

// Sums ----------------------------------------------------------------------------------------------------------------

/// Sum of the loads at rest of a kind, see load_at_rest.
Status sum_at_rest(const CutMembers& s, int kind, Vec6& sum) {
    // Adds to what `sum` holds, so it must come in as 0. The loads are summed about the origin and
    // moved to the section's point once at the end. After a failure `sum` is incomplete and not
    // yet moved.
    for (const SectionPart& p : s.parts) {
        Vec6 load;
        if (Status status =
                PGHYD(Get::record, Record::static_member_loads, {p.part->running_number, kind}, load.values());
            !status.done())
            return status;
        sum += p.weight * load;
    }
    sum = real_part(s.about_point(as<cplx>(sum)));
    return {};
}

Status section_at_rest(int place, const CutMembers& s) {
    Vec6 gravity, buoyancy;
    // A failure with the weight skips the buoyancy. The caller gets -1 and not the code of the
    // read that failed.
    if (!sum_at_rest(s, load_at_rest::weight, gravity).done() ||
        !sum_at_rest(s, load_at_rest::buoyancy, buoyancy).done())
        return {-1};
    // Has to follow sum_at_rest, which would otherwise move this load as well.
    gravity += real_part(still_loads(s.cut).inertia);
    // Each load gets a record of its own, keyed by the section's place from 1. The section's
    // number serves the messages only.
    for (const auto& [kind, load] :
         {std::pair{section_load::buoyancy, &buoyancy}, std::pair{section_load::gravity, &gravity}})
        if (Status status = PGHYD(Put::create, Record::static_morison_sections, {place, kind}, load->values());
            !status.done())
            return frame::refused({"MORSEC: Error from writing SW sectional loads",
                                   "        Section number         : $$$$", "        Error status from PGHYD: $$$$"},
                                  {s.number(), status.code});
    print_at_rest(s, buoyancy, gravity);
    return {};
}

Status section_in_wave(int place, const CutMembers& s, const Case& c, const std::vector<cplx>& loads) {
    Vec6c sum;
    for (const SectionPart& p : s.parts) {
        const Vec6c load = load_of(p, loads);
        // A part on the cut gives half of its force and half of its moments: a load of 8 adds 4.
        sum += cplx(p.weight) * load;
        print_part(s, c, p, load);
    }
    // Only the sum of the parts is moved from the origin to the section's point. What the cut
    // itself brings is added afterwards, without a move.
    sum = s.about_point(sum) + SECPAN(s.cut, c.motion).inertia;
    if (Status status = PGHYD(Put::create, Record::morison_section_loads, {c.wave, c.heading, place, section_load::all},
                              reals(sum));
        !status.done())
        return frame::refused({"MORSEC: Error from storing sectional loads", "        Section number         : $$$$",
                               "        Heading number         : $$$$", "        Frequency number       : $$$$",
                               "        Error status from PGHYD: $$$$"},
                              {s.number(), c.heading, c.wave, status.code});
    print_in_wave(s, c, sum);
    return {};
}

}  // namespace

// Prepares each section and stores its loads at rest, then goes through the waves. Motions and
// member loads are only read here, so they must be in the store before. The first failure ends the
// run, and records written up to then stay.
Status MORSEC() {
    const Trace trace("MORSEC");
    Environment environment;
    MorisonBody body;
    std::vector<MemberPart> parts;
    if (Status s = read_members(caller, environment, body, parts); !s.done()) return s;

    std::vector<CutMembers> sections;
    for (int place = 1; place <= INTCOM(Integer::sections); ++place) {
        Section section;
        if (Status s = find_section(place, section); !s.done()) return s;
        sections.push_back({SectionCut(section, {}), {}});
        find_parts(parts, body, sections.back());
        if (Status s = section_at_rest(place, sections.back()); !s.done()) return s;
    }
    // Without sections neither motions nor member loads are read.
    if (sections.empty()) return {};
    // One buffer serves all waves, with six values for each running number up to body.parts.
    std::vector<cplx> loads(std::size_t(6) * body.parts);
    for (int heading = 0; heading < int(environment.headings.size()); ++heading)
        for (int wave = 0; wave < int(environment.frequencies.size()); ++wave) {
            // Records count waves and headings from 1, the loops from 0. A heading of 90 degrees
            // goes on as 1.571.
            Case c{wave + 1,
                   heading + 1,
                   environment.headings[heading] * degrees_in_radian,
                   environment.frequencies[wave],
                   {}};
            if (Status s = read_motion(c.wave, c.heading, c.motion); !s.done())
                return frame::refused({"MORSEC: Error from retreiving motions", "        IERR = $$$$"}, {s.code});
            if (Status s = PGHYD(Get::record, Record::member_loads, {c.wave, c.heading}, reals(std::span(loads)));
                !s.done())
                return frame::refused({"MORSEC: Error from retreiving subelement loads", "        IERR = $$$$"},
                                      {s.code});
            // The loads are read once for a wave and heading, and all sections draw on them.
            for (int i = 0; i < int(sections.size()); ++i)
                if (Status s = section_in_wave(i + 1, sections[i], c, loads); !s.done()) return s;
        }
    return {};
}

}  // namespace korva
