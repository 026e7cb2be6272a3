// Each panel that a strip's plane crosses gives a piece of its section. The pieces are joined from the centreline up to
// the water.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>

#include "korva/motions/hull_strips.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

// Joined end to end, the pieces give one point more than their number, so a section has at most 50
// points.
constexpr std::size_t most_pieces = 49;

struct Piece {
    SectionPoint a, b;
};

real distance(const SectionPoint& a, const SectionPoint& b) { return std::hypot(a.y - b.y, a.z - b.z); }
bool is_before(const SectionPoint& a, const SectionPoint& b) { return a.y != b.y ? a.y < b.y : a.z < b.z; }

/// The points where the sides of a panel cross the plane at `x`; points nearer than `joint` are one.
std::vector<SectionPoint> cut_sides(const HullPanel& panel, real x, real joint) {
    std::vector<SectionPoint> points;
    for (std::size_t i = 0; i < panel.size(); ++i) {
        const Vec3 &a = panel[i], &b = panel[(i + 1) % panel.size()], side = b - a;
        const bool crosses = x >= std::min(a[0], b[0]) && x <= std::max(a[0], b[0]);
        // A side whose extent in x is below about 3e-5 of its length lies almost in the plane, and
        // dividing by that extent would throw the point far off. Its ends are left to the
        // neighbouring sides. A side without length drops out too.
        if (!crosses || side[0] * side[0] <= 1e-9f * dot(side, side)) continue;
        const real t = (x - a[0]) / side[0];
        const SectionPoint point{a[1] + t * side[1], a[2] + t * side[2]};
        // A plane through a corner meets both sides that share it. Without this test the point
        // would count twice, and cut_hull could take a sound panel for an illegal one.
        const bool known = std::ranges::any_of(points, [&](const auto& p) { return distance(p, point) < joint; });
        if (!known) points.push_back(point);
    }
    return points;
}

/// The part at y >= 0; none when nothing longer than `joint` is left.
std::optional<Piece> one_side(Piece piece, real joint) {
    if (piece.a.y > piece.b.y) std::swap(piece.a, piece.b);
    if (piece.b.y < 0) return {};
    if (piece.a.y < 0) {
        // Slides the end at negative y along the piece to y = 0: from (-1, -4) to (3, -2), z
        // becomes -4 + 2 * 1 / 4 = -3.5. This needs the old y, so z is set first.
        piece.a.z += (piece.b.z - piece.a.z) * -piece.a.y / (piece.b.y - piece.a.y);
        piece.a.y = 0;
    }
    return distance(piece.a, piece.b) < joint ? std::nullopt : std::optional(piece);
}

StripFault cut_hull(const std::vector<HullPanel>& panels, real x, real joint, std::vector<Piece>& pieces) {
    for (const HullPanel& panel : panels) {
        const auto [low, high] = std::minmax({panel[0][0], panel[1][0], panel[2][0], panel[3][0]});
        // The upper bound is excluded, so a plane through an edge between a fore and an aft panel
        // cuts only one of them and the piece doesn't come twice. A panel lying in the plane has
        // low equal to high and gives nothing.
        if (x < low || x >= high) continue;
        const std::vector<SectionPoint> points = cut_sides(panel, x, joint);
        if (points.size() > 2) return StripFault::illegal;
        // The plane only touches a corner, or the cut is shorter than `joint`.
        if (points.size() < 2) continue;
        if (const auto piece = one_side({points[0], points[1]}, joint)) pieces.push_back(*piece);
    }
    if (pieces.empty()) return StripFault::no_panel;
    if (pieces.size() == 1) return StripFault::one_panel;
    return pieces.size() > most_pieces ? StripFault::too_many : StripFault::none;
}

/// Joins the pieces, the lowest one at the centreline first.
StripFault join(std::vector<Piece> pieces, real joint, std::vector<SectionPoint>& section) {
    const auto start =
        std::ranges::min_element(pieces, is_before, [](const Piece& p) { return is_before(p.a, p.b) ? p.a : p.b; });
    if (is_before(start->b, start->a)) std::swap(start->a, start->b);
    section = {start->a, start->b};
    pieces.erase(start);
    while (!pieces.empty()) {
        const SectionPoint end = section.back();
        const auto next = std::ranges::find_if(
            pieces, [&](const Piece& p) { return distance(p.a, end) < joint || distance(p.b, end) < joint; });
        if (next == pieces.end()) return StripFault::apart;
        // The far end is added and the near one dropped, so gaps below `joint` vanish. Either end
        // may be the near one, for the pieces come in the order of the panels.
        section.push_back(distance(next->a, end) < joint ? next->b : next->a);
        pieces.erase(next);
    }
    return StripFault::none;
}

/// Along the section from the centreline to the root of the bilge keel. Where a point lies on the way tells y + z,
/// which grows on the bottom and on the side: y alone is the same all the way up a vertical side.
real girth_to_keel(const std::vector<SectionPoint>& section, const SectionPoint& keel, real joint) {
    real girth = 0;
    for (std::size_t p = 0; p + 1 < section.size(); ++p) {
        const SectionPoint& next = section[p + 1];
        // With the section (0, -5), (8, -5), (10, -3), (10, 0) and the keel at (9, -4), the keel's
        // sum is 5. The point with 3 lies before it and that with 7 beyond, so the girth is 8 plus
        // the 1.41 from (8, -5) to the keel.
        if (next.y + next.z > keel.y + keel.z - joint) return girth + distance(section[p], keel);
        girth += distance(section[p], next);
    }
    return girth;
}

/// What the equations take from a section, its lengths over H.
void measure(const RollingHull& hull, std::vector<SectionPoint> section, real joint, Strip& strip) {
    const real H = hull.half_length();
    real widest = 0, deepest = 0, girth = 0, area = 0;
    for (const SectionPoint& p : section) {
        widest = std::max(widest, p.y);
        deepest = std::max(deepest, std::abs(p.z));
    }
    for (std::size_t p = 0; p + 1 < section.size(); ++p) {
        const SectionPoint &a = section[p], &b = section[p + 1];
        girth += distance(a, b);
        // Trapezoids between section and centreline, summed over z. A flat bottom adds nothing:
        // (0, -5), (10, -5), (10, 0) gives 0 + 10 * 5 = 50, which strip.area doubles for both
        // sides.
        area += (a.y + b.y) / 2 * (b.z - a.z);
    }
    strip.beam = 2 * widest / H;
    strip.draught = deepest / H;
    strip.half_waterline = section.back().y / H;
    strip.area = 2 * area / (H * H);
    strip.SWET = 2 * strip.length * girth / (H * H);
    const bool has_keel = hull.keel.given && std::abs(strip.keel.y) >= std::numeric_limits<real>::epsilon();
    strip.SD = has_keel ? (girth - girth_to_keel(section, strip.keel, joint)) / H : 0;
    // Scaled last, because girth_to_keel compares the points with strip.keel and `joint`, which
    // are in units of the input.
    for (SectionPoint& p : section) p = {p.y / H, p.z / H};
    strip.offsets = std::move(section);
}

void warn(const Strip& strip, int number) {
    records::File& print = print_file();
    print.write("(A,I2,A)", " ** WARNING FROM GEOGEN FOR STRIP NO. ", number, " **");
    switch (strip.fault) {
        case StripFault::no_panel:
            print.write("(A,I2)", " ** No intersecting panels found for strip no.", number);
            break;
        case StripFault::one_panel:
            print.write("(A,I2)", " ** Only one intersecting panel found for strip no.", number);
            break;
        case StripFault::too_many:
            print.write("(A,I2,2A,I2)", " ** Maximum number of line segments = ", int(most_pieces), " exceeded",
                        " for strip no.", number);
            break;
        case StripFault::illegal:
            print.write("(A)", " ** Illegal element type found **");
            break;
        case StripFault::apart:
            print.write("(A)", " ** Panels are not connected **");
            break;
        case StripFault::none:
            break;
    }
}

void print_section(const Strip& strip, const std::vector<SectionPoint>& section, int number) {
    std::vector<real> y, z;
    for (const SectionPoint& p : section) {
        y.push_back(p.y);
        z.push_back(p.z);
    }
    print_file().write("(/,' Strip no. ',I2,'  X= ',F8.3,', Offset points=',I2,':')", number, strip.x, int(y.size()));
    print_file().write("(' Y = ',8F8.3)", y);
    print_file().write("(' Z = ',8F8.3)", z);
}

real find_bow(const std::vector<HullPanel>& panels, const RollingHull& hull) {
    // Starting from 0 takes the origin of x to lie aft of the bow. The bow stays at 0 if no corner
    // is within 1e-4 L of still water.
    real bow = 0;
    for (const HullPanel& panel : panels)
        for (const Vec3& corner : panel)
            if (std::abs(corner[2]) < 1e-4f * hull.length)
                bow = hull.x_aft ? std::min(bow, corner[0]) : std::max(bow, corner[0]);
    return bow;
}

}  // namespace

Status GEOGEN(const std::vector<HullPanel>& panels, RollingHull& hull) {
    const Trace trace("GEOGEN");
    // Gravity tells the unit of length: in feet it is about 32.19, which makes `joint` 0.00328 ft.
    const real joint = 0.001f * REACOM(Real::gravity) / 9.81f;  // 1 mm in the unit of length
    const bool printed = LOGCOM(Option::trace) && hull.pass < 2;
    if (printed) print_file().write("(A)", " PRINT OF OFFSET POINTS (ROUTINE GEOGEN):");
    Status status;
    int number = 0;
    for (Strip& strip : hull.strips) {
        ++number;
        std::vector<Piece> pieces;
        std::vector<SectionPoint> section;
        strip.fault = cut_hull(panels, strip.x, joint, pieces);
        if (strip.fault == StripFault::none) strip.fault = join(std::move(pieces), joint, section);
        // A strip without a section doesn't stop the others: each such strip gets its warning, and
        // -1 is returned after the last strip.
        if (!strip.has_section()) {
            warn(strip, number);
            status = {-1};
            continue;
        }
        // Must come before measure, which takes the points over and scales them by H; the print
        // shows units of the input.
        if (printed) print_section(strip, section, number);
        measure(hull, std::move(section), joint, strip);
    }
    hull.bow = find_bow(panels, hull);
    return status;
}

}  // namespace korva
