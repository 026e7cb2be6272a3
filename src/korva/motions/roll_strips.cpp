/*
 * Computes the viscous roll damping of a hull cut into strips, for each heading and frequency, and
 * prints what went into it. VROLLD runs the steps in order: it shares the bilge keel out among the
 * strips, derives the sections from the panels, warns and dumps, and then lets compute() add up
 * friction, eddies and keel. The hull is the state that they share, and each step fills fields of
 * its strips that later ones read. Results go both to the store and to BVISC.
 */
#include "korva/motions/roll_strips.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "frame/messages.h"
#include "korva/store/angles.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

void line(std::string_view text) { print_file().write("(A)", text); }
void rule(int length) { line(std::string(length, '-')); }
void value(const std::string& label, real number) { print_file().write(label, number); }

// Prints both numbers and gives -1. VROLLD calls it before the strips are touched.
Status too_many_strips(int strips) {
    print_file().write("(15X,A,/,15X,A,/,5X,A,I3,2X,A,I3)", "*** ERROR IN VROLLD ***", "TOO MANY SECTIONS",
                       "NUMBER OF SECTIONS IN INPUT =", strips, "MAXIMUM NUMBER OF SECTIONS =", most_strips);
    return {-1};
}

/// Gives each strip its share of the bilge keel.
void spread_keel(RollingHull& hull) {
    const BilgeKeel& keel = hull.keel;
    // Where x grows aft, the aft end lies at a larger x than the front, otherwise at a smaller
    // one. A front at 20 and a length of 40 put it at 60 or at -20.
    const real back = hull.x_aft ? keel.front + keel.length : keel.front - keel.length;
    print_file().write(std::string(" Bilge keel extension: XFWD= "), keel.front, std::string(" XAFT="), back);
    const auto [low, high] = std::minmax(keel.front, back);
    for (Strip& strip : hull.strips) {
        // The overlap of keel and strip. For a keel from -20 to 20, a strip at x = -18 of length
        // 10 spans -23 to -13 and gets 7. A strip clear of the keel would give a negative length,
        // which becomes 0, and BKDAMP then skips it.
        const real from = std::max(low, strip.x - strip.length / 2), to = std::min(high, strip.x + strip.length / 2);
        strip.DELTAD = std::max(to - from, real(0));
    }
}

/// The formula for bilge keels holds where their roots lie on the bilge. Higher on the side or further in on the bottom
/// it gives several times too much.
void warn_of_keel(const RollingHull& hull) {
    // Offsets are over half the ship length while the root of the keel is in units of the input,
    // hence the factor H below.
    const real H = hull.half_length();
    const auto stands_off = [&](const Strip& strip) {
        if (strip.DELTAD == 0 || strip.RKD == 0) return false;
        // The bilge is taken as the point furthest out and down at 45 degrees. Of (16, 0), (16,
        // -9) and (0, -9) the values y - z are 16, 25 and 9, so the corner (16, -9) wins.
        const SectionPoint bilge =
            *std::ranges::max_element(strip.offsets, {}, [](const auto& p) { return p.y - p.z; });
        // The root may lie off that point by the bilge radius plus the breadth of the keel before
        // the strip is counted.
        return std::hypot(H * bilge.y - strip.keel.y, H * bilge.z - strip.keel.z) > strip.bilge_radius + hull.keel.beam;
    };
    const int strips = int(std::ranges::count_if(hull.strips, stands_off));
    if (strips > 0)
        frame::warn(
            {"THE BILGE KEEL STANDS OFF THE BILGE. NUMBER OF STRIPS: $$", "ITS DAMPING MAY BE SEVERAL TIMES TOO HIGH."},
            {strips});
}

// Dump of the input ---------------------------------------------------------------------------------------------------

void dump_strips(const RollingHull& hull) {
    const real H = hull.half_length();
    empty_lines(1);
    line("                          SECTIONAL PARAMETERS:");
    line("     From input:           |    | Calculated from panel model:");
    line("STR. XSTRIP    BST    BILGR SECT     BS      D     BOG    SCOF    SWET ");
    rule(71);
    int number = 0;
    // Lengths over half the ship length are turned back into units of the input. The half beam at
    // the waterline times the full length is the whole beam: 2 * half_waterline * H. An area such
    // as SWET takes H twice.
    for (const Strip& s : hull.strips)
        print_file().write("(I4,3F8.2,I3,A,4F8.4,F8.2)", ++number, s.x, s.length, s.bilge_radius, s.SECT,
                           s.computed_type ? "*" : " ", s.half_waterline * hull.length, s.draught * H, s.BOG, s.SCOF,
                           s.SWET * H * H);
    empty_lines(1);
    for (const char* legend :
         {"BST, BILGR and SECT = input from HALBIN.", "XSTRIP = the x-position of each strip.",
          "BS     = beam at water line", "D      = draught of strip", "BOG    = distance from keel to VCG",
          "SCOF   = sectional area coefficient", "SWET   = wetted surface of strip",
          "SECT   = Section type parameter (Tanaka):", "SECT   = 1:  Bow section", "SECT   = 2:  Midship section",
          "SECT   = 3:  Stern section", "SECT   = 4:  Other type (eddy-making damping = 0)",
          "*      = SECT defined by program, not on input"})
        line(legend);
    empty_lines(1);
}

void dump_keel(const RollingHull& hull) {
    line("                         BILGE KEEL PARAMETERS:");
    line("     From input (dim.):     |             Calc. from geometry model:");
    line("STR.   Yi      Zi      PHI     DELTAD     SD     RKD   COSPHD  PHID");
    rule(67);
    int number = 0;
    // SD stays over half the ship length, while DELTAD and RKD are in units of the input already.
    // Angles are kept in radians and printed in degrees.
    for (const Strip& s : hull.strips)
        print_file().write("(I4,2F8.3,E11.3,F8.3,F8.4,F8.3,2F8.4)", ++number, s.keel.y, s.keel.z, s.keel_angle / degree,
                           s.DELTAD, s.SD, s.RKD, s.COSPHD, s.PHID / degree);
    empty_lines(1);
    for (const char* legend :
         {"Yi,Zi are sectional coordinates of bilge keel/hull intersection point.",
          "PHI is the angle between the bilge keel web and the line from (Yi,Zi) ",
          "to the intersection centerline/waterline.", "DELTAD is the length of bilge keel within strip.",
          "SD is the nondimensionalized length along the girth from the water line to the",
          "bilge keel intersection point.", "RKD is the distance from C.O.G. to the bilge keel intersection point.",
          "COSPHD = COS(PHID+PHI) where PHID is the angle between the line RKD from COG to (Yi,Zi) and a line from",
          " COG to the waterline at B/2 "})
        line(legend);
}

void dump(const RollingHull& hull) {
    const std::string stars(49, '*');
    empty_lines(1);
    line(stars);
    line("*  Dump of input/output in roll damping module  *");
    line(stars);
    empty_lines(1);
    line("     Input parameters :");
    rule(49);
    print_file().write(std::string("Number of strips              :"), int(hull.strips.size()));
    if (LOGCOM(Option::section_types_computed)) {
        line("SOME SECTION SHAPE FACTORS (SECT) NOT GIVEN AS");
        line("INPUT, BUT CALCULATED IN ROUTINE BILITS");
    } else {
        line("ALL SECTION SHAPE FACTORS (SECT) GIVEN AS INPUT");
    }
    value("Reference ship length         :", hull.length);
    value("Vertical centre of gravity    :", hull.zg);
    value("Kinematic viscosity of water  :", hull.viscosity);
    value("Acceleration of gravity       :", hull.gravity);
    print_file().write("(2A)", " Flow type                     : ", hull.laminar ? "LAMINAR  " : "TURBULENT");
    value("X-pos of intersection bow/W.L.:", hull.bow);
    line("(Calculated from panel model)  ");
    // The volume is kept over the cube of the length: 0.02 at a length of 100 prints as 20000.
    value("Displaced volume              :", hull.volume * hull.length * hull.length * hull.length);
    if (hull.keel.given) {
        line("BILGE KEEL INCLUDED");
        value("X-coordinate of front part    :", hull.keel.front);
        value("Beam of bilge keel            :", hull.keel.beam);
        value("Length of bilge keel          :", hull.keel.length);
    } else {
        line("NO BILGE KEEL INCLUDED");
    }
    dump_strips(hull);
    if (hull.keel.given) dump_keel(hull);
}

// Belongs right after TANAKA for the same heading, since EDDY and RGB are printed as the strips
// hold them at that moment. The heading comes in radians, the amplitude in degrees.
void dump_eddies(const RollingHull& hull, real heading, real amplitude) {
    std::vector<real> eddies, radii;
    for (const Strip& strip : hull.strips) {
        eddies.push_back(strip.EDDY);
        radii.push_back(strip.RGB);
    }
    empty_lines(1);
    print_file().write("(A,F6.1,A,F5.1)", " Heading=", heading / degree, " THMDEG=", amplitude);
    rule(67);
    line("        Eddy-making coefficient, EDDY(I):");
    rule(67);
    print_file().write("(5F10.4)", eddies);
    empty_lines(1);
    line("    Radii used in Tanaka`s formula, RGB(I):");
    rule(67);
    print_file().write("(5F10.4)", radii);
    empty_lines(1);
}

// Damping -------------------------------------------------------------------------------------------------------------

Status store(int wave, int heading, const RollDamping& damping) {
    // The total goes first, then its parts. Wave and heading count from 1 here, and rewriting lets
    // a later pass replace the record of an earlier one.
    const real record[] = {damping.total(), damping.friction, damping.eddies, damping.keel};
    const Status s = PGHYD(Put::rewrite, Record::roll_damping, {wave, heading}, record);
    if (!s.done()) line(" *** ERROR RETURN TO ROUTINE VROLLD FROM ROUTINE PGHYD ***");
    // Whatever the store reports, the caller sees -1.
    return s.done() ? s : Status{-1};
}

Status compute(const RollCases& cases, RollingHull& hull, std::vector<real>& BVISC) {
    if (LOGCOM(Option::trace)) {
        empty_lines(1);
        line("             Heading-dependent results:");
        rule(67);
    }
    BVISC.clear();
    // Frequencies times this are over sqrt(g / L), the form that FRCEDD and BKDAMP expect. With L
    // / g = 10, a frequency of 0.5 becomes 1.58.
    const real unit = std::sqrt(hull.length / hull.gravity);
    // Headings must stay the outer loop, because ViscousRoll::damping() looks up heading * waves +
    // wave. With 10 waves, heading 2 and wave 3, both from 0, are at 23. THMD needs an entry for
    // each heading.
    for (std::size_t i = 0; i < cases.headings.size(); ++i) {
        const real amplitude = cases.THMD[i] * degree;
        // Depends on the amplitude but not on the frequency, so once per heading is enough. It has
        // to come before FRCEDD, which reads EDDY and RGB from the strips.
        TANAKA(amplitude, hull);
        if (LOGCOM(Option::print_distributions)) dump_eddies(hull, cases.headings[i], cases.THMD[i]);
        for (std::size_t j = 0; j < cases.frequencies.size(); ++j) {
            const real omega = cases.frequencies[j] * unit;
            RollDamping damping = FRCEDD(hull, amplitude, omega);
            if (hull.keel.given) damping.keel = BKDAMP(hull, amplitude, omega);
            // A failure leaves BVISC with only the values found so far, so it can't be used unless
            // the status is done.
            if (Status s = store(int(j) + 1, int(i) + 1, damping); !s.done()) return s;
            BVISC.push_back(damping.total());
        }
    }
    return {};
}

}  // namespace

// Changes the hull that it is given, and refills BVISC from empty. Too many strips or a failed
// store end it; trouble in GEOGEN is only printed and the computation goes on.
Status VROLLD(const std::vector<HullPanel>& panels, const RollCases& cases, RollingHull& hull,
              std::vector<real>& BVISC) {
    const Trace trace("VROLLD");
    if (int(hull.strips.size()) > most_strips) return too_many_strips(int(hull.strips.size()));
    if (hull.pass > 0) print_file().write(std::string(" Roll motion iteration number = "), hull.pass, std::string(":"));
    // Has to come before warn_of_keel and compute(), which pass over strips whose DELTAD is 0.
    if (hull.keel.given) spread_keel(hull);
    if (GEOGEN(panels, hull).failed()) line(" *** WARNING RETURN TO ROUTINE VROLLD FROM ROUTINE GEOGEN ***");
    BILITS(hull);
    // The iteration changes amplitudes, not the shape of the hull, so warning and dump come only
    // without iteration (pass 0) or in its first pass.
    if (hull.pass < 2) warn_of_keel(hull);
    if (hull.pass < 2 && LOGCOM(Option::print_distributions)) dump(hull);
    return compute(cases, hull, BVISC);
}

}  // namespace korva
