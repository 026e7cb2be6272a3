#include "gadro/surface_panels.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <numbers>

#include "core/files/free_surface_file.h"
#include "gadro/waterline.h"

namespace gadro {

namespace {

/// WLORDR: the points of a contour the other way round: counter-clockwise seen from above. A closed one begins and ends
/// where its first side ends.
std::vector<PlanPoint> points_of(const Contour& contour) {
    std::vector<PlanPoint> points;
    if (contour.closed()) points.push_back(contour.sides.front().end);
    for (const PlanSide& side : contour.sides) points.push_back(side.start);
    if (!contour.closed()) points.push_back(contour.sides.back().end);
    std::reverse(points.begin() + (contour.closed() ? 2 : 0), points.end());
    return points;
}

/// WLCENT: the mean of the middles of all sides.
PlanPoint middle_of(const std::vector<PlanPoint>& points) {
    PlanPoint sum;
    for (std::size_t i = 1; i < points.size(); ++i) sum += 0.5 * (points[i - 1] + points[i]);
    return (1. / double(points.size() - 1)) * sum;
}

/// Where the outer points lie: at equal angles on a circle, but not beyond a plane of symmetry.
struct OuterCircle {
    PlanPoint centre;
    double radius = 0, first = 0, span = 2 * std::numbers::pi;
    std::array<bool, 2> trimmed{};  ///< at x = 0 and y = 0

    PlanPoint at(double share) const {
        const double angle = first + share * span;
        const PlanPoint towards{{std::cos(angle), std::sin(angle)}};
        double r = radius;
        for (int axis = 0; axis < 2; ++axis)
            if (trimmed[axis] && (r * towards[axis] + centre[axis]) * centre[axis] < 0)
                r = -centre[axis] / towards[axis];
        return centre + r * towards;
    }
};

OuterCircle circle_around(const Contour& contour, const std::vector<PlanPoint>& points, int isx, int isy) {
    OuterCircle circle{.centre = middle_of(points),
                       .trimmed = {isx == core::MirrorPlane::symmetry, isy == core::MirrorPlane::symmetry}};
    const bool quarter = contour.first_plane != contour.last_plane;
    if (!contour.closed()) {
        circle.span /= quarter ? 4 : 2;
        circle.centre[contour.first_plane == 0 ? 0 : 1] = 0;
        if (quarter) circle.centre = {};
    }
    double least = INFINITY, most = 0;
    for (std::size_t i = 0; i < points.size(); i += quarter ? points.size() - 1 : 1) {  // of a quarter its two ends
        least = std::min(least, norm(points[i] - circle.centre));
        most = std::max(most, norm(points[i] - circle.centre));
    }
    circle.radius = 5 * least + most;
    const auto angle_of = [&](const PlanPoint& point) {
        return std::atan2(point[1] - circle.centre[1], point[0] - circle.centre[0]);
    };
    circle.first = angle_of(points.front());
    if (!contour.closed()) return circle;
    // Whichever point comes first, the outer points keep as close to theirs on the waterline as they can.
    const std::size_t sides = points.size() - 1;
    const double step = circle.span / double(sides);
    double ahead = 0, sum = 0;  // of a point before its outer one
    for (std::size_t i = 1; i < sides; ++i) {
        ahead += std::remainder(angle_of(points[i]) - angle_of(points[i - 1]), circle.span) - step;
        sum += ahead;
    }
    circle.first += sum / double(sides);
    return circle;
}

/// Panels of a sector between two neighbouring points of the waterline and of the circle. The outermost is twice as
/// long as the innermost.
void add_sector(PlanPoint a, PlanPoint b, const PlanPoint& out_a, const PlanPoint& out_b, int rows,
                std::vector<core::PanelVertices>& panels) {
    const auto vertex = [](const PlanPoint& p) { return Vec3{{real(p[0]), real(p[1]), 0}}; };
    const PlanPoint step_a = (2. / 3 / rows) * (out_a - a), step_b = (2. / 3 / rows) * (out_b - b);
    for (int row = 0; row < rows; ++row) {
        const double longer = 1 + double(row) / (rows - 1);
        const PlanPoint next_a = a + longer * step_a, next_b = b + longer * step_b;
        panels.push_back({vertex(a), vertex(b), vertex(next_b), vertex(next_a)});
        a = next_a, b = next_b;
    }
}

}  // namespace

Status FDFGEN(const std::string& path, const Run& run) {
    const core::PotentialRun& model = run.model;
    const core::Body& body = model.bodies[0];
    const auto no_file = [] { return core::failure("Unable to open or create FDF file"); };
    if (body.waterline.empty()) return core::failure("Drift damping needs a hull that reaches through the surface");
    if (model.walls()) return no_file();
    Waterplane waterplane;
    if (!WLSORT(run.vertices, body.waterline, model.isx, model.isy, waterplane).done() ||
        waterplane.contours.size() != 1)
        return core::failure("More than one intersection with free surface, Unable to create FDF file");

    const Contour& contour = waterplane.contours[0];
    const std::vector<PlanPoint> points = points_of(contour);
    const OuterCircle circle = circle_around(contour, points, model.isx, model.isy);
    // As many rows as half the waterline of the whole hull has sides.
    const int sides = int(points.size()) - 1;
    const int rows = std::max(2, int(sides * std::numbers::pi / circle.span + 1e-9));
    std::vector<core::PanelVertices> panels;
    for (int k = 0; k < sides; ++k)
        add_sector(points[k], points[std::size_t(k) + 1], circle.at(double(k) / sides),
                   circle.at(double(k + 1) / sides), rows, panels);
    for (core::PanelVertices& panel : panels)
        for (Vec3& vertex : panel) vertex *= body.length;

    records::File file;
    if (!file.open(path, records::Open::fresh)) return no_file();
    std::string title = path;
    title.resize(std::max<std::size_t>(title.size(), 20), ' ');
    core::SurfaceHead head;
    head.title = std::string(52, ' ') + title;
    head.radius = real(circle.radius) * body.length;
    head.segments = int(panels.size());
    core::write_free_surface(file, head, panels);
    if (file.close()) return {};
    std::error_code ignored;
    std::filesystem::remove(path, ignored);  // the next run would take it for the whole surface
    return no_file();
}

Status WDDFDF(Run& run) {
    core::PotentialRun& model = run.model;
    const core::Body& body = model.bodies[0];
    if (body.position != Vec3{} || body.rotation != 0) return core::failure("XBODY must be 0.0 when IWADD=1");
    std::error_code none_there;
    if (!std::filesystem::exists(run.surface, none_there)) {
        core::ERRMSG("Creates the free surface data file FDF");
        if (const Status status = FDFGEN(run.surface, run); !status.done()) return status;
    }
    const auto size = model.idiag >= 1 ? core::PanelSize::diagonal : core::PanelSize::area;
    std::string title;
    const Status status = core::RDFDF(run.surface, 1 / body.length, size, title, model.drift.surface);
    if (!status.done()) return status;
    return model.drift.allocate(std::int64_t(model.panels.size())) ? Status{} : core::failure(" RAM too small ");
}

}  // namespace gadro
