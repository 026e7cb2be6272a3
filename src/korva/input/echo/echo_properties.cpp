// Section 2.7: geometry, mass and hydrostatics of each body.
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <span>
#include <vector>

#include "base/modes.h"
#include "core/hull/panel_list.h"
#include "korva/input/check_report.h"
#include "korva/input/echo/echo.h"
#include "korva/input/echo/echo_equilibrium.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/hull_panels.h"
#include "korva/subprograms/solved_problems.h"

namespace korva {

namespace {

using namespace modes;

// Prints section 2.7 and checks the model as it goes: geometry, members, panels, mass, water,
// restoring and tanks of each body. print_properties writes the units and then calls print_body,
// which carries one BodyData through the steps. Earlier steps fill what later ones read: mass and
// buoyancy come before restoring, and equilibrium comes last. Stored values are pure numbers and
// get their size from InputUnits just before printing. Doubts about the input go into Findings,
// while a failed read returns its Status and ends the section.
constexpr real rounding = 1e-5f;  ///< of lengths over L and other pure numbers that symmetry makes 0

/// In the axes in which the input gives the points of a body.
Vec3 printed(int body, const Vec3& p) { return TRFINC(body, Model::panels, p); }

// The axis letter goes in front of the name, so "G" gives XG, YG and ZG. The label stands on the
// first line alone.
void point_lines(std::string_view label, std::string_view name, const Vec3& p) {
    constexpr std::string_view axes = "XYZ";
    for (int i = 0; i < 3; ++i) value_line(i == 0 ? label : "", axes[i] + std::string(name), p[i], "L");
}

// Geometry ----------------------------------------------------------------------------------------------------------

void print_geometry(const InputUnits& u, int body) {
    block_heading("GEOMETRY DATA:");
    if (u.bodies > 1) title("    FOR STRUCTURE NUMBER     ***" + number(body, 3) + " ***");
    value_line("CHARACTERISTIC LENGTH", "L", u.L, "L");
    if (u.bodies > 1) point_lines("ORIGIN IN THE GLOBAL COORDINATE SYSTEM", "ORG", TRFGLB(body, {}));
    // Still water is at height 0 in the global axes. The global origin, taken to the body and then
    // to the input axes, therefore has the height of the water line there.
    const Vec3 still_water = printed(body, TRFGBO(body, {}));
    value_line("VERTICAL COORDINATE OF STILL WATER LINE", "-ZLOC", still_water[2], "L");
}

Status print_member_counts(Findings& found) {
    std::array<real, morison_summary::words> summary;
    if (Status s = PGHYD(Get::record, Record::morison_summary, {1}, summary); !s.done()) return s;
    // The counts by type stand in a row in the record, in the order of MemberType. A change in
    // that order would shift them all.
    const auto of = [&](MemberType type) { return int(summary[morison_summary::of_type + int(type)]); };
    count_line("NUMBER OF NODES IN THE MORISON MODEL", "NMNOD", int(summary[morison_summary::nodes]));
    count_line("NUMBER OF MORISON ELEMENTS", "NMELM", int(summary[morison_summary::members]));
    const struct {
        MemberType type;
        std::string_view name;
    } kinds[] = {{MemberType::tube, " 2-D ELEMENTS"},
                 {MemberType::volume, " 3-D ELEMENTS"},
                 {MemberType::dry, " DRY ELEMENTS"},
                 {MemberType::mooring, " MOORING ELEMENTS"},
                 {MemberType::tension_leg, " TLP-MOORING ELEMENTS"},
                 {MemberType::pressure_area, " PRESSURE AREA ELEMENTS"},
                 {MemberType::point_mass, " POINT MASSES"}};
    for (const auto& kind : kinds) {
        if (of(kind.type) == 0) continue;
        std::string line(kind.type == MemberType::tube ? "     OF WHICH" : "");
        // Filling up to 64 columns keeps the counts under each other, with or without the label.
        line.resize(64, ' ');
        print_file().write("(A,I5,A)", line, of(kind.type), kind.name);
    }
    const int no_steps =
        of(MemberType::mooring) + of(MemberType::volume) + of(MemberType::pressure_area) + of(MemberType::point_mass);
    if (!LOGCOM(Option::complex_results) && no_steps > 0)
        print_warning(found, "ONLY 2-D, AND DRY MORISON ELEMENTS ARE IMPLEMENTED FOR OUTPUT IN \"TIME STEP\" FORMAT.");
    count_line("NUMBER OF MORISON SUBELEMENTS", "NMSEL", int(summary[morison_summary::parts]));
    return {};
}

/// How close lengths over L are to be the same.
constexpr real close = 1e-4f;

/// What stands on the sea bed has no panels there.
bool is_on_bed(real z) { return LOGCOM(Option::sea_bed) && z < close - REACOM(Real::depth) / REACOM(Real::length); }
bool reaches_bed(std::span<const core::PanelVertices> panels) {
    return std::ranges::any_of(panels, [](const core::PanelVertices& panel) {
        return std::ranges::any_of(panel, [](const Vec3& corner) { return is_on_bed(corner[2]); });
    });
}

/// A floor close above the sea bed nearly cancels out with its mirror image there: little is left of its equations. One
/// on the bed feels nothing, as it should.
bool hangs_over_bed(const core::PanelVertices& panel) {
    const real depth = solved_depth() / REACOM(Real::length),
               gap = depth + (panel[0] + panel[1] + panel[2] + panel[3])[2] / 4,
               floor = -cross(panel[2] - panel[0], panel[3] - panel[1])[2] / 2;
    return depth > 0 && gap > 1e-6f * depth && floor > 0 && 50 * gap < std::sqrt(floor);
}

/// The volume under water as an integral over each of the three coordinates. Bent panels leave gaps when they are laid
/// flat, so this one goes from corner to corner; and what gaps there are count from the middle of the hull, wherever
/// the origin is.
Vec3d enclosed_volumes(HullPlanes planes, std::span<const core::PanelVertices> panels) {
    Vec3d volumes, open, middle;
    for (const core::PanelVertices& v : panels) {
        // A panel is cut into the triangles 0-1-2 and 0-2-3. Neighbours share their corners, so a
        // bent panel leaves no gap here as a flattened one would.
        for (int k = 1; k < 3; ++k) {
            const Vec3d a = as<double>(v[0]), b = as<double>(v[k]), c = as<double>(v[k + 1]);
            const Vec3d area = 0.5 * cross(b - a, c - a), centre = 1. / 3 * (a + b + c);
            for (int i = 0; i < 3; ++i) volumes[i] += area[i] * centre[i];
            open += area;
            // Two triangles a panel, with half a share each, make this the mean of the triangle
            // centres.
            middle += 0.5 / double(panels.size()) * centre;
        }
    }
    // An open area of 0.01 on a hull whose middle is at x = 30 would add or take 0.3 of false
    // volume, and this takes it out. With a symmetry plane the half hull is open at x = 0, where
    // the opening adds nothing, so the correction must stay away. The same holds for z: the hull
    // is open at the water line, where z is 0.
    if (!planes.x) volumes[0] -= open[0] * middle[0];
    if (!planes.y) volumes[1] -= open[1] * middle[1];
    return volumes;
}

/// Whether parts of the hull have other corners where they meet along a bend, as round columns and the pontoons under
/// them. They leave slivers open, which do no harm.
bool has_slivers(HullPlanes planes, std::span<const core::PanelVertices> panels) {
    struct Corner {
        int sides = 0;
        Vec3d open;  ///< sum of their directions: what panels share falls out
    };
    std::map<std::array<long, 3>, Corner> corners;
    for (const core::PanelVertices& panel : panels)
        for (std::size_t k = 0; k < 4; ++k) {
            const Vec3 &from = panel[k], &to = panel[(k + 1) % 4];
            const Vec3d side = as<double>(to - from);
            // A triangle repeats a corner, and its side of no length would give a division by zero
            // below.
            if (norm(side) == 0) continue;  // a triangle
            for (const Vec3& end : {from, to}) {
                // Corners are matched on a grid of 1e-4, so 0.12344 and 0.12341 both become 1234
                // and count as one place.
                const auto place = [&end](int axis) { return std::lround(end[axis] / close); };
                Corner& corner = corners[{place(0), place(1), place(2)}];
                ++corner.sides;
                corner.open += 1 / norm(side) * side;
            }
        }
    const auto is_loose = [&](const auto& entry) {
        const auto& [at, corner] = entry;
        // Edges at the water line, on the bed and in a symmetry plane are open by nature and say
        // nothing about slivers. Heights are rounded first, so a corner at -0.00004 is at the
        // surface.
        const bool at_the_rim =
            at[2] >= 0 || is_on_bed(real(at[2]) * close) || (planes.x && at[0] == 0) || (planes.y && at[1] == 0);
        const double open = norm(corner.open);  // 2 on a straight line
        return !at_the_rim && corner.sides == 4 && open > 0.001 && open < 1.999;
    };
    // Loose corners are counted for the whole hull. Two on a quarter of a hull with two symmetry
    // planes make 8, which is over the limit.
    return positions(planes) * std::ranges::count_if(corners, is_loose) > 4;  // a missing panel leaves fewer
}

/// On a closed hull, seen from the water, the three volumes are one. That over z lacks what stands on the sea bed.
void check_hull(HullPlanes planes, std::span<const core::PanelVertices> panels, bool on_bed, Findings& found) {
    const Vec3d volumes = enclosed_volumes(planes, panels);
    // What stands on the bed has no panels at its foot, so the volume over z is left out there and
    // the other two are compared.
    const auto [least, most] = std::ranges::minmax(std::span(volumes.a).first(on_bed ? 2 : 3));
    constexpr double most_apart = 0.05;
    // The tolerance is the share of one panel in the whole hull, kept between 0.4 and 5 percent.
    // With 100 panels it is 1 percent, with 1000 it is 0.4. A hull with slivers gets the full 5,
    // or its harmless gaps would be reported.
    const double one_panel = 1. / (positions(planes) * double(panels.size())),
                 apart = has_slivers(planes, panels) ? most_apart : std::clamp(one_panel, 0.004, most_apart);
    if (most < 0)
        echo_error(found, "THE NORMALS OF THE PANELS POINT INTO THE FLUID. TURN THE PANELS.");
    else if (most - least > apart * most)
        print_warning(found,
                      "THE THREE VOLUMES DIFFER. THE HULL HAS A HOLE, OR PANELS THAT ARE TURNED OR GIVEN TWICE.");
}

/// With three panels a wave forces are off by a third, with less they can be anything. Only sides in the surface count:
/// short waves don't reach what lies deep.
void check_panel_size(const InputUnits& u, std::span<const core::PanelVertices> panels, Findings& found) {
    // Without solved periods there may be no wave lengths, and the minimum of an empty range is
    // undefined.
    if (INTCOM(Integer::solved_periods) == 0) return;
    const real wave = std::ranges::min(ARRCOM(RealRow::wave_lengths));  // of a dual model the long ones aren't solved
    real longest = 0;
    for (const auto& [panel, side] : core::FSVERT(panels, 0).sides)
        longest = std::max(longest, u.L * norm(panels[panel][(side + 1) % 4] - panels[panel][side]));
    // The limit is three panels a wave, but the advice is eight. For a wave of 24 the warning
    // comes for sides over 8, and the text asks for 3 or less.
    if (3 * longest <= wave) return;
    print_warning(found, "PANELS ARE TOO LARGE FOR THE SHORTEST WAVES, WHOSE RESULTS CAN BE WRONG BY FACTORS.");
    print_file().write("(5X,A,F10.3,A,F10.3,A)", "THE LONGEST SIDE IN STILL WATER IS", longest,
                       ". THE SHORTEST WAVE NEEDS", wave / 8, " OR LESS.");
}

// Leaves on_bed in the BodyData and hands the outlines to the checks. The volumes printed are the
// stored ones, not those that check_hull works out.
Status print_panel_counts(const InputUnits& u, int body, BodyData& b, Findings& found) {
    std::array<real, hydrostatics::words> record;
    if (Status s = PGHYD(Get::record, Record::panel_hydrostatics, {body}, record); !s.done()) return s;
    HullPlanes planes;
    if (Status s = read_planes(body, planes); !s.done()) return s;
    const int panels = IARCOM(IntegerRow::body_panels)[body - 1];
    count_line("NUMBER OF BASIC PANELS", "", panels);
    print_file().write("(5X,A)", "NUMBER OF SYMMETRY PLANES IN");
    count_line("THE PANEL MODEL", "", planes.x + planes.y);
    count_line("TOTAL NUMBER OF PANELS", "", panels * positions(planes));
    const real L3 = u.L * u.L * u.L;
    constexpr std::string_view names[] = {"VOL 1", "VOL 2", "VOL 3"};
    for (int i = 0; i < 3; ++i)
        value_line(i == 0 ? "DISPLACED VOLUMES OF THE PANEL MODEL" : "", names[i],
                   record[hydrostatics::volumes + i] * L3, i == 0 ? "L**3" : "");
    std::vector<core::PanelVertices> outlines;
    if (Status s = read_body_panels(body, outlines); !s.done()) return s;
    // The checks for bed and surface need global heights, so z is replaced before they run. x and
    // y stay in the axes of the body, where the symmetry planes are x = 0 and y = 0.
    for (core::PanelVertices& panel : outlines)
        for (Vec3& corner : panel) corner[2] = TRFGLB(body, u.L * corner)[2] / u.L;
    b.on_bed = reaches_bed(outlines);
    check_hull(planes, outlines, b.on_bed, found);
    if (std::ranges::any_of(outlines, hangs_over_bed))
        print_warning(found,
                      "PANELS LIE TOO CLOSE ABOVE THE SEA BED: FORCES ON THEM COME OUT WRONG. LEAVE A GAP OF A TENTH "
                      "OF THEIR SIZE.");
    check_panel_size(u, outlines, found);
    return {};
}

// Mass --------------------------------------------------------------------------------------------------------------

struct Gyration {
    Vec3 radius;                  ///< XRAD, YRAD, ZRAD
    real xy = 0, xz = 0, yz = 0;  ///< centrifugal moments over the mass
};

// The mass must not be zero, as everything is divided by it. The moments off the diagonal stand in
// the matrix with a minus sign, which is turned here. With L of 100 and a roll term of 0.04 times
// the mass the radius is 100 * 0.2 = 20.
Gyration gyration_of(const InputUnits& u, const Mat6& m) {
    const real total = m(surge, surge), L2 = u.L * u.L;
    // A negative moment gives a radius of 0 and not the root of a negative number.
    const auto radius = [&](Mode mode) { return u.L * std::sqrt(std::max(m(mode, mode) / total, real(0))); };
    return {{{radius(roll), radius(pitch), radius(yaw)}},
            -L2 * m(roll, pitch) / total,
            -L2 * m(roll, yaw) / total,
            -L2 * m(pitch, yaw) / total};
}

void check_mass_symmetry(const InputUnits& u, const Vec3& centre, const Gyration& r, Findings& found) {
    // Lengths over L and moments over L squared are pure numbers and can be added; absolute values
    // keep them from cancelling. With L of 100 a YG of 0.002 gives 2e-5, which is over the
    // rounding of 1e-5.
    const auto together = [&](real length, real a, real b) {
        return std::abs(length) / u.L + (std::abs(a) + std::abs(b)) / (u.L * u.L);
    };
    if (LOGCOM(Option::symmetric_y) && rounding < together(centre[1], r.xy, r.yz))
        print_warning(found, "YG, XYRAD AND YZRAD SHOULD BE ZERO DUE TO SYMMETRY ABOUT XZ-PLANE.");
    if (LOGCOM(Option::symmetric_x) && rounding < together(centre[0], r.xy, r.xz))
        print_warning(found, "XG, XYRAD AND XZRAD SHOULD BE ZERO DUE TO SYMMETRY ABOUT YZ-PLANE.");
}

/// About the centre of gravity no moment of inertia is negative. One is when the radii of gyration were given about
/// that point, and not about the origin.
bool has_real_inertia(const Mat6& m) {
    const real total = m(surge, surge);
    // The centre of gravity is read back from the coupling terms of the matrix itself, so it is
    // over L like the moments beside it.
    const Vec3 c{{m(sway, yaw) / total, m(heave, roll) / total, m(surge, pitch) / total}};
    for (int i = 0; i < 3; ++i) {
        // Moving the axis from the centre of gravity to the origin adds the squared distance
        // between them. With the centre 0.2 above the origin the roll term must reach 0.04, so a
        // radius of 0.15, or 0.0225, fails. The factor 0.999 leaves room for rounding.
        const real about_origin = m(roll + i, roll + i) / total, shift = dot(c, c) - c[i] * c[i];
        if (about_origin < real(0.999) * shift) return false;
    }
    return true;
}

/// About any point each moment of inertia is at most the sum of the other two. Estimated radii may miss that by a
/// little.
bool fits_a_body(const Vec3& radius) {
    // In the lambda sum - r * r is what the other two radii give. For 10, 10 and 16 that is 256
    // against 1.25 * 200 = 250, and the test fails; with 15 it passes. Three zeros pass too, so a
    // body without mass gets no second message.
    const real sum = dot(radius, radius);
    return std::ranges::none_of(radius.a, [sum](real r) { return r * r > real(1.25) * (sum - r * r); });
}

// Sets mass, matrix and centre of gravity in the BodyData. print_body skips restoring and
// equilibrium when the mass stays zero.
Status print_mass(const InputUnits& u, int body, BodyData& b, Findings& found) {
    std::array<real, 4> centre;
    if (Status s = PGHYD(Get::record, Record::mass_matrices, {body, body}, b.matrix.values()); !s.done()) return s;
    if (Status s = PGHYD(Get::record, Record::body_mass, {body}, centre); !s.done()) return s;
    b.gravity = {{centre[1], centre[2], centre[3]}};
    b.mass = u.mass * b.matrix(surge, surge);
    // Masses count in that of the displaced water: without it none is known, and the error is another one.
    if (!(b.mass > 0) && (!(u.mass > 0) || !LOGCOM(Option::solve_motions))) return {};

    block_heading("MASS PROPERTIES AND STRUCTURAL DATA:");
    value_line("MASS OF THE STRUCTURE", "M", b.mass, "M");
    value_line("WEIGHT OF THE STRUCTURE", "M*G", b.mass * u.g, "M*L/T**2");
    point_lines("CENTRE OF GRAVITY", "G", printed(body, b.gravity));
    // Without mass there is nothing to divide by, so the radii and moments are printed as zeros.
    const Gyration r = b.mass > 0 ? gyration_of(u, b.matrix) : Gyration{};
    value_line("ROLL  RADIUS OF GYRATION", "XRAD", r.radius[0], "L");
    value_line("PITCH RADIUS OF GYRATION", "YRAD", r.radius[1], "L");
    value_line("YAW   RADIUS OF GYRATION", "ZRAD", r.radius[2], "L");
    value_line("ROLL-PITCH CENTRIFUGAL MOMENT", "XYRAD", r.xy, "L**2");
    value_line("ROLL-YAW   CENTRIFUGAL MOMENT", "XZRAD", r.xz, "L**2");
    value_line("PITCH-YAW  CENTRIFUGAL MOMENT", "YZRAD", r.yz, "L**2");
    if (LOGCOM(Option::solve_motions) && !(b.mass > 0))
        echo_error(found, "TOTAL MASS IS ZERO. THE EQUATION OF MOTION CANNOT BE SOLVED.");
    if (b.mass > 0 && !has_real_inertia(b.matrix))
        print_warning(found,
                      "A RADIUS OF GYRATION IS TOO SMALL FOR THIS CENTRE OF GRAVITY. THE RADII ARE ABOUT THE ORIGIN.");
    if (!fits_a_body(r.radius))
        print_warning(found, "NO BODY HAS THESE RADII OF GYRATION. ONE IS TOO LARGE FOR THE OTHER TWO.");
    check_mass_symmetry(u, b.gravity, r, found);
    new_page();
    return {};
}

// Water -------------------------------------------------------------------------------------------------------------

Status print_hydrostatics(const InputUnits& u, int body, BodyData& b) {
    std::array<real, 5> record;
    if (Status s = PGHYD(Get::record, Record::body_buoyancy, {body}, record); !s.done()) return s;
    if (Status s = PGHYD(Get::record, Record::restoring, {body, body}, b.water.values()); !s.done()) return s;
    b.volume = record[0];
    b.buoyancy = {{record[1], record[2], record[3]}};
    b.waterplane = record[4];

    block_heading("HYDROSTATIC DATA:");
    value_line("DISPLACED VOLUME", "VOL", b.volume, "L**3");
    value_line("MASS OF DISPLACED VOLUME", "RHO*VOL", u.rho * b.volume, "M");
    const std::span<const real> pretension = ARRCOM(RealRow::mooring_pretension);
    // The third component is the vertical one. Its sign is turned, so a pull downwards prints as a
    // positive force.
    const real down = pretension.size() > 2 ? -pretension[2] : 0;
    const std::string holding = has_mooring() && has_legs() ? "MOORING AND TLP" : has_mooring() ? "MOORING" : "TLP";
    if (has_lines()) value_line("VERTICAL PRETENSION OF " + holding + " ELEMENTS", "", down, "M*L/T**2");

    value_line("WATER PLANE AREA", "WPLA", b.waterplane, "L**2");
    const Vec3 centre = printed(body, b.buoyancy);
    const bool incomplete = LOGCOM(Option::panels_given) && !LOGCOM(Option::solve_motions);
    if (incomplete) title("    (PROJECTION OF WETTED BODY SURFACE ON TO THE WATER SURFACE.)");
    value_line("CENTRE OF BUOYANCY", "XCB", centre[0], "L");
    // The remark on the z-coordinate is spread over the label columns of YCB and ZCB.
    value_line(incomplete ? "(THE Z-COORDINATE IS NOT CORRECT IF THE" : "", "YCB", centre[1], "L");
    value_line(incomplete ? " WETTED SURFACE IS INCOMPLETE.)" : "", "ZCB", centre[2], "L");
    return {};
}

// Heave with heave takes the plain unit of stiffness, heave with a rotation L times that, and two
// rotations L squared times. With L of 100 the factor for C44 is 10000 times that for C33.
void restoring_lines(const InputUnits& u, const Mat6& C) {
    const real H = u.stiffness, LH = u.L * H, L2H = u.L * LH;
    value_line("HEAVE-HEAVE RESTORING COEFFICIENT", "C33", C(heave, heave) * H, "M/T**2");
    value_line("HEAVE-ROLL  RESTORING COEFFICIENT", "C34", C(heave, roll) * LH, "M*L/T**2");
    value_line("HEAVE-PITCH RESTORING COEFFICIENT", "C35", C(heave, pitch) * LH, "M*L/T**2");
    value_line("ROLL-ROLL   RESTORING COEFFICIENT", "C44", C(roll, roll) * L2H, "M*L**2/T**2");
    value_line("PITCH-PITCH RESTORING COEFFICIENT", "C55", C(pitch, pitch) * L2H, "M*L**2/T**2");
    value_line("ROLL-PITCH  RESTORING COEFFICIENT", "C45", C(roll, pitch) * L2H, "M*L**2/T**2");
    value_line("ROLL-YAW  RESTORING COEFFICIENT", "C46", C(roll, yaw) * L2H, "M*L**2/T**2");
    value_line("PITCH-YAW  RESTORING COEFFICIENT", "C56", C(pitch, yaw) * L2H, "M*L**2/T**2");
}

/// Coefficients are made with the volume of the first body; a metacentric height goes by the body's own.
real to_own_volume(int body) {
    const std::span<const real> volumes = ARRCOM(RealRow::displacements);
    return volumes.empty() || volumes[body - 1] == 0 ? 1 : volumes[0] / volumes[body - 1];
}

Status print_restoring(const InputUnits& u, int body, BodyData& b, Findings& found) {
    const bool single = u.bodies == 1;
    const real own = to_own_volume(body);
    const Record type = single ? Record::restoring_given : Record::coupling_restoring;
    const Keys keys{body, single ? 1 : body};  // for the first wave; there may be others only
    Mat6 given;
    // Having no such record is no error: nothing is then added from it.
    if (stored_length(type, keys) > 0)
        if (Status s = PGHYD(Get::record, type, keys, given.values()); !s.done()) return s;
    given += MATCOM(Matrix66::restoring_given);
    b.held = given + MATCOM(Matrix66::line_restoring);
    // With one body the printed matrix includes what lines and input add. With several it is that
    // of the water alone, while the judgement on stability below still uses the total.
    const Mat6 total = b.water + b.held, &shown = single ? total : b.water;
    const bool has_liquid = !std::ranges::all_of(b.tanks, &Tank::empty);
    const auto heights = [&](std::string transverse, std::string longitudinal, const Stability& stability) {
        for (std::string* label : {&transverse, &longitudinal}) *label += has_liquid ? " (WITH LIQUID)" : "";
        value_line(transverse, "GM4", u.L * stability.heel * own, "L");
        value_line(longitudinal, "GM5", u.L * stability.trim * own, "L");
    };
    // Without displaced volume there is no metacentric height, and a default Stability stands in
    // for it.
    const auto stability = [&](const Mat6& C) { return b.volume > 0 ? stability_of(C, b.tanks) : Stability{}; };
    const Stability printed = stability(shown);
    b.stability = stability(total);
    b.upright = b.stability.upright();
    // A body that is upright only by what holds it, or that is tied to others, is tested again
    // together with them. One that already fails alone needs no such test.
    if (b.upright && (!printed.upright() || tied_bodies(body).size() > 1))
        if (Status s = stay_upright_together(body, b.upright); !s.done()) return s;
    heights("TRANSVERSE   METACENTRIC HEIGHT", "LONGITUDINAL METACENTRIC HEIGHT", printed);
    if (single && has_lines()) {
        LegMatrices legs;  // those of a matrix file stand among the given ones
        if (Status s = add_up_legs(1, legs); !s.done()) return s;
        // Leaves out the line restoring and takes the stiffness of the legs from the given matrix,
        // after ADIM66 has brought it to the same units.
        heights("MOORING ELEMENTS NOT INCLUDED", "MOORING ELEMENTS NOT INCLUDED",
                stability(b.water + (given - ADIM66(legs.stiffness, u.stiffness, u.L))));
    }
    restoring_lines(u, shown);

    // Lines, legs and what is given needn't be as symmetric as the panels.
    const Mat6& C = b.water;
    const auto together = [&](real x, real y, real length) {
        return std::abs(x) + std::abs(y) + std::abs(length) / u.L;
    };
    if (LOGCOM(Option::symmetric_y) && rounding < together(C(heave, roll), C(roll, pitch), b.buoyancy[1]))
        print_warning(found, "YCB, C34 AND C45 SHOULD BE ZERO DUE TO SYMMETRY ABOUT THE XZ-PLANE.");
    if (LOGCOM(Option::symmetric_x) && rounding < together(C(heave, pitch), C(roll, pitch), b.buoyancy[0]))
        print_warning(found, "XCB, C35 AND C45 SHOULD BE ZERO DUE TO SYMMETRY ABOUT THE YZ-PLANE.");
    return {};
}

/// The liquid takes from the stability of its body: C33 is negative.
void print_tanks(const InputUnits& u, int body, const BodyData& b) {
    block_heading("HYDROSTATIC DATA FOR THE TANKS:");
    // Empty tanks are skipped but keep their number: if the first is empty, the list starts with
    // TANK 2.
    for (std::size_t t = 0; t < b.tanks.size(); ++t) {
        const Tank& tank = b.tanks[t];
        if (tank.empty) continue;
        block_heading("TANK" + number(int(t) + 1) + ":");
        value_line("VOLUME OF TANK FLUID", "VOL", tank.volume, "L**3");
        value_line("MASS OF TANK FLUID", "RHO*VOL", tank.mass, "M");
        const Mat6 restoring = restoring_of(tank, u.rho);
        // The stiffness in heave is density times gravity times area, so the area follows by
        // division, with the density of the liquid in the tank and not that of the water. A C33 of
        // -784800 with density 800 and g of 9.81 gives 784800 / 7848 = 100.
        value_line("WATER PLANE AREA", "WPLA", std::abs(restoring(heave, heave) * u.stiffness / (tank.density * u.g)),
                   "L**2");
        point_lines("CENTRE OF BUOYANCY", "CB", printed(body, tank.centre));
        restoring_lines(u, restoring);
    }
}

// All of it ----------------------------------------------------------------------------------------------------------

Status print_body(const InputUnits& u, int body, Findings& found) {
    BodyData b;
    // The tanks belong to the first body; for the others the list stays empty and their part is
    // left out.
    if (body == 1) b.tanks = tanks;
    print_geometry(u, body);
    if (LOGCOM(Option::members_given))
        if (Status s = print_member_counts(found); !s.done()) return s;
    if (LOGCOM(Option::panels_given))
        if (Status s = print_panel_counts(u, body, b, found); !s.done()) return s;
    if (LOGCOM(Option::mass_known))
        if (Status s = print_mass(u, body, b, found); !s.done()) return s;
    if (Status s = print_hydrostatics(u, body, b); !s.done()) return s;
    // Restoring and equilibrium are left out without mass, but the water data above are printed
    // either way.
    if (b.mass > 0)
        if (Status s = print_restoring(u, body, b, found); !s.done()) return s;
    if (!b.tanks.empty()) print_tanks(u, body, b);
    if (!(b.volume > 0)) echo_error(found, "DISPLACED VOLUME IS ZERO.");
    if (b.mass > 0) print_equilibrium(u, b, found);
    new_page();
    return {};
}

}  // namespace

Status print_properties(Findings& found) {
    const InputUnits u;
    empty_lines(3);
    title("2.7 SUMMARY OF MODEL PROPERTIES", '-');
    empty_lines(1);
    title("    ALL COORDINATES ARE GIVEN IN THE INPUT COORDINATE SYSTEM");
    if (LOGCOM(Option::mass_known)) {
        title("    THE RADII OF GYRATION AND CENTRIFUGAL MOMENTS OF THE MASS MATRIX");
        title("    AND THE RESTORING COEFFICIENTS ARE GIVEN RELATIVE TO THE ORIGIN OF THE BODY,");
        title("    IN STILL WATER.");
    }
    block_heading("UNITS DATA:");
    value_line("ACCELERATION OF GRAVITY", "G", u.g, "L/T**2");
    value_line("WATER DENSITY", "RHO", u.rho, "M/L**3");
    for (int body = 1; body <= u.bodies; ++body)
        if (Status s = print_body(u, body, found); !s.done()) return s;
    return {};
}

}  // namespace korva
