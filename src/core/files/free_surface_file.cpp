/*
 * Reads and writes the free-surface panel file, and makes of it the weighted points over which the
 * second-order integrals run. For a run with a hull, RDFDF checks the head and the memory, reads
 * the panels, and then appends to one array the areas, the rim and the waterlines. That order is
 * binding, because the counts of areas and rim serve as offsets into the array. The head is read
 * in two steps, so that the RDFDF for panels alone can do without the details of the annuli.
 */
#include "core/files/free_surface_file.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <ranges>

#include "core/run_log.h"

namespace core {
namespace {

Status no_file() { return failure("Unable to open FDF file"); }
Status bad_counts() { return failure("Unable to read NPF and NTCL "); }

Status bad_annuli() { return failure("Error in reading the parmameter NAL,DELR,NCIRE,NGSP"); }

/// Reads up to the number of annuli.
Status read_head(records::File& in, SurfaceHead& head) {
    if (!in.line(head.title)) return failure("Unable to read header of FDF");
    head.title.resize(72, ' ');
    if (!in.read(head.radius)) return failure("Unable to read partition radius");
    if (!in.read(head.panels, head.segments) || head.panels < 0 || head.segments < 0) return bad_counts();
    return in.read(head.annuli.count) && head.annuli.count >= 0 ? Status{} : bad_annuli();
}

/// Reads the rest of the annuli's line, whose first number has been read, and checks that the surface is whole.
Status complete_head(records::File& in, SurfaceHead& head) {
    auto& [count, width, halvings, radial_points] = head.annuli;
    if (count > 0) {
        // The first read took the count alone, since a lone 0 is a full line. Going back one line
        // lets all four numbers be read from it.
        if (!in.backspace() || !in.read(count, width, halvings, radial_points)) return bad_annuli();
        // The limit of 20 halvings keeps 1 << halvings within an int: at most 1048576 steps.
        if (width < 0 || halvings < 0 || halvings > 20 || radial_points < 1) return bad_annuli();
    }
    // Must come before the test of the radius, as a file of zeros has radius 0 and is valid.
    if (head.empty()) return {};
    if (head.radius <= 0) return failure("Unable to read partition radius");
    // Panels alone leave out what the rim of their surface gives.
    return head.segments == 0 && count == 0 ? bad_counts() : Status{};
}

/// As in a panel file a coordinate that is left out is an error.
Status read_vertices(records::File& in, int number, PanelVertices& vertices) {
    std::array<real, 8> xy;
    // A number that the read leaves untouched stays NaN, which tells a missing coordinate from a
    // real 0.
    xy.fill(std::numeric_limits<real>::quiet_NaN());
    if (!in.read(xy) || std::ranges::any_of(xy, [](real value) { return std::isnan(value); }))
        return failure("Unable to read free-surface panel I=", number);
    // The four x stand before the four y: the second corner is xy[1], xy[5].
    for (std::size_t k = 0; k < 4; ++k) vertices[k] = {{xy[k], xy[k + 4], 0}};
    return {};
}

Status read_panels(records::File& in, int count, real scale, PanelSize size, std::vector<Panel>& panels) {
    panels.clear();
    for (int i = 1; i <= count; ++i) {
        PanelVertices vertices;
        if (Status s = read_vertices(in, i, vertices); !s.done()) return s;
        for (Vec3& vertex : vertices) vertex *= scale;
        // The panel joins the list before the check is known, so after a failure the list may end
        // with a rejected one.
        const PanelCheck check = PANGEO(vertices, size, panels.emplace_back());
        report(check, i, ERRMSG);
        if (check.rejected()) return Status{-1};
    }
    real surplus;
    const IoStatus end = in.read(surplus);
    return end.code == records::io::bad_free_form ? failure("Extra data at the end of f-s data file") : Status{};
}

/// The angles that a model covers: all, or the half or quarter that its planes of symmetry leave.
struct Sector {
    bool is_whole;
    double first, span;

    explicit Sector(const PotentialRun& model) {
        const bool x = model.isx == MirrorPlane::symmetry, y = model.isy == MirrorPlane::symmetry;
        is_whole = !x && !y;
        // Symmetry in x alone leaves the half from -90 to 90 degrees, where x is positive; in y
        // alone 0 to 180 degrees; in both 0 to 90.
        first = x && !y ? -std::numbers::pi / 2 : 0;
        span = 2 * std::numbers::pi / ((x ? 2 : 1) * (y ? 2 : 1));
    }
};

Vec3 on_circle(double radius, double angle) {
    return {{real(radius * std::cos(angle)), real(radius * std::sin(angle)), 0}};
}

// Adds to both lists at once, so that line i belongs to point areas + i. Points of areas must all
// be there before the first call.
void add_line(SurfaceGrid& surface, const SurfaceLine& line, const SurfacePoint& point) {
    surface.lines.push_back(line);
    surface.points.push_back(point);
}

void add_circle(const Sector& sector, SurfaceGrid& surface) {
    const double step = sector.span / surface.head.segments, radius = surface.radius;
    // The weight is the chord, though the point lies on the circle: four segments of a whole
    // circle of radius 1 give 1.414 each.
    const real length = real(2 * radius * std::sin(step / 2));
    for (int k = 0; k < surface.head.segments; ++k) {
        const double from = sector.first + k * step;
        const Vec3 out = on_circle(1, from + step / 2);
        add_line(surface, {on_circle(radius, from), on_circle(radius, from + step)},
                 {surface.radius * out[0], surface.radius * out[1], length, out[0], out[1]});
    }
}

/// The quadrature points of the annuli and the outermost circle. Around the sector the trapezoidal rule holds: half a
/// step belongs to each of its ends. The ends of a whole circle are one place, which has a whole step.
void add_annuli(const Sector& sector, real scale, SurfaceGrid& surface) {
    const Annuli& annuli = surface.head.annuli;
    // Three halvings make 8 steps: 8 stations on a whole circle, 9 on a half, whose two ends weigh
    // half a step. The angles add up to the span either way.
    const int steps = annuli.steps(), stations = sector.is_whole ? steps : steps + 1;
    std::vector<Vec3> station;
    std::vector<double> angle;
    for (int k = 0; k < stations; ++k) {
        const bool at_end = !sector.is_whole && (k == 0 || k == steps);
        station.push_back(on_circle(1, sector.first + sector.span * k / steps));
        angle.push_back(sector.span / steps * (at_end ? 0.5 : 1));
    }
    std::vector<real> r(std::size_t(annuli.radial_points)), weight(r.size());
    const real inner = surface.radius, width = scale * annuli.width;
    for (int ring = 0; ring < annuli.count; ++ring) {
        // The weight across the ring times r times the angle of the station makes the area of each
        // point.
        FSPANG(inner + real(ring) * width, inner + real(ring + 1) * width, r, weight);
        for (std::size_t k = 0; k < station.size(); ++k)
            for (std::size_t g = 0; g < r.size(); ++g)
                surface.points.push_back(
                    {r[g] * station[k][0], r[g] * station[k][1], real(r[g] * weight[g] * angle[k])});
    }
    // Replaces the count that RDFDF set after the panels, and must be taken before the rim's
    // points join the same array.
    surface.areas = surface.size();
    // From here on the radius is that of the outermost circle; the rim below is built on it.
    surface.radius = inner + real(annuli.count) * width;
    for (std::size_t k = 0; k < station.size(); ++k) {
        const Vec3& out = station[k];
        const Vec3 at = surface.radius * out;
        // The line has the point itself for both ends; the length of arc stands in the weight.
        add_line(surface, {at, at}, {at[0], at[1], real(surface.radius * angle[k]), out[0], out[1]});
    }
}

void add_waterlines(const PotentialRun& model, SurfaceGrid& surface) {
    int panel = 0;
    for (const Body& body : model.bodies) {
        for (const WaterlineSide& side : body.waterline) {
            // A waterline side counts panels within its own body, so those of the bodies before
            // are added: after a body of 100 panels, panel 5 is model.panels[105].
            const Panel& owner = model.panels[panel + side.panel];
            const auto [from, to] = side_ends(owner, side.side);
            const Vec3 middle = 0.5f * (from + to);
            add_line(surface, {{{from[0], from[1], 0}}, {{to[0], to[1], 0}}},
                     {middle[0], middle[1], owner.side[side.side]});
        }
        panel += body.panels;
    }
}

/// Whether there is memory for the points that the head asks for.
bool room_for(const SurfaceHead& head) {
    const Annuli& a = head.annuli;
    // Counted in double, as the product could overflow an int. The first 1 is for the extra
    // station of a half or quarter, the second for the rim point of each station: 8 steps and 2
    // annuli of 4 points give 9 * 9 = 81.
    const double points = double(a.steps() + 1) * (double(a.count) * a.radial_points + 1) + head.segments;
    const double bytes = points * double(sizeof(SurfacePoint) + sizeof(SurfaceLine));
    // The size is bounded before the cast to an integer. The trial array is released at once; it
    // only shows whether that much can be had.
    return bytes < 1e15 && Array<char>().try_resize(std::int64_t(bytes));
}

}  // namespace

real SurfaceHead::step_around(double span) const {
    const int steps = annuli.count > 0 ? annuli.steps() : segments;
    // For a whole circle of radius 10 with 2 annuli of width 5 and 5 halvings this is 2 pi * 20 /
    // 32, about 3.93. Without steps it is 0.
    return steps > 0 ? real(span) * (radius + real(annuli.count) * annuli.width) / real(steps) : 0;
}

real radial_extent(const PanelVertices& panel) {
    const auto distance = [](const Vec3& p) { return std::hypot(p[0], p[1]); };
    const auto [nearest, farthest] = std::ranges::minmax(panel | std::views::transform(distance));
    return farthest - nearest;
}

void write_free_surface(records::File& file, SurfaceHead head, const std::vector<PanelVertices>& panels) {
    head.title.resize(72, ' ');
    file.write("(A)", head.title);
    file.write(head.radius);
    file.write(int(panels.size()), head.segments);
    const Annuli& a = head.annuli;
    // Without annuli the other three numbers are left out, which read_head and complete_head
    // accept.
    if (a.count == 0)
        file.write(a.count);
    else
        file.write(a.count, a.width, a.halvings, a.radial_points);
    for (const PanelVertices& p : panels)
        for (int c = 0; c < 2; ++c) file.write(p[0][c], p[1][c], p[2][c], p[3][c]);
}

// Coordinates stay in the unit of the file and the panels' shape isn't checked, unlike in RDFDF.
Status read_free_surface(const std::string& path, SurfaceHead& head, std::vector<PanelVertices>& panels) {
    records::File in;
    if (!in.open(path, records::Open::read)) return no_file();
    if (Status s = read_head(in, head); !s.done()) return s;
    if (Status s = complete_head(in, head); !s.done()) return s;
    panels.clear();
    for (int i = 1; i <= head.panels; ++i)
        if (Status s = read_vertices(in, i, panels.emplace_back()); !s.done()) return s;
    return {};
}

Status RDFDF(const std::string& path, const PotentialRun& model, SurfaceGrid& surface) {
    surface = {};
    records::File in;
    if (!in.open(path, records::Open::read)) return no_file();
    if (const Status status = read_head(in, surface.head); !status.done()) return status;
    if (const Status status = complete_head(in, surface.head); !status.done()) return status;
    if (!room_for(surface.head)) return failure("Insufficient memory to allocate arrays in RDFDF");
    // The length of the first body scales the surface for all bodies.
    const real scale = 1 / model.bodies[0].length;
    const PanelSize size = model.idiag >= 1 ? PanelSize::diagonal : PanelSize::area;
    if (const Status status = read_panels(in, surface.head.panels, scale, size, surface.panels); !status.done())
        return status;

    const Sector sector(model);
    surface.radius = scale * surface.head.radius;
    surface.step = scale * surface.head.annuli.radial_step();
    surface.step_around = scale * surface.head.step_around(sector.span);
    for (const Panel& panel : surface.panels) {
        surface.points.push_back({panel.centre[0], panel.centre[1], panel.area()});
        PanelVertices corners;
        for (int side = 0; side < 4; ++side) corners[side] = side_ends(panel, side)[0];
        // Ends as the coarsest spacing outwards, be it of annuli or panels: with 0.1 between
        // annulus points and a panel that reaches 0.25, it is 0.25.
        surface.step = std::max(surface.step, radial_extent(corners));
    }
    surface.areas = surface.size();
    // An empty head comes to add_circle with 0 segments, which adds nothing.
    if (surface.head.annuli.count > 0)
        add_annuli(sector, scale, surface);
    else
        add_circle(sector, surface);
    // Whatever follows the areas now is rim, so this has to be taken before the waterlines are
    // added.
    surface.rim = surface.size() - surface.areas;
    add_waterlines(model, surface);
    return {};
}

Status RDFDF(const std::string& path, real scale, PanelSize size, std::string& title, std::vector<Panel>& panels) {
    records::File in;
    if (!in.open(path, records::Open::read)) return no_file();
    SurfaceHead head;
    if (const Status status = read_head(in, head); !status.done()) return status;
    title = head.title;
    // Circle and annuli aren't checked for being whole here, since only the panels are used.
    return head.panels > 0 ? read_panels(in, head.panels, scale, size, panels) : bad_counts();
}

}  // namespace core
