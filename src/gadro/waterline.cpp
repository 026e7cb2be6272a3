#include "gadro/waterline.h"

#include <algorithm>

namespace gadro {

namespace {

PlanPoint in_plan(const Vec3& p) { return {{p[0], p[1]}}; }

/// How far the way turns to the left from one side to the next, in radians.
double bend(const PlanSide& from, const PlanSide& to) {
    const PlanPoint a = from.end - from.start, b = to.end - to.start;
    return std::atan2(a[0] * b[1] - a[1] * b[0], dot(a, b));
}

/// Finds for each side the one before and behind it, or -1. Where contours touch in a point the way turns sharply to
/// the right, so that each stays by itself.
struct Links {
    std::vector<int> previous, next;

    Links(const std::vector<PlanSide>& sides, double tolerance) : previous(sides.size(), -1), next(sides.size(), -1) {
        for (std::size_t s = 0; s < sides.size(); ++s) {
            for (std::size_t u = 0; u < sides.size(); ++u) {
                if (u == s || previous[u] >= 0 || !(norm(sides[u].start - sides[s].end) < tolerance)) continue;
                if (next[s] < 0 || bend(sides[s], sides[u]) < bend(sides[s], sides[next[s]])) next[s] = int(u);
            }
            if (next[s] >= 0) previous[next[s]] = int(s);
        }
    }

    /// Where the contour of side `s` begins: `s` itself when it is closed.
    int first(int s) const {
        int at = s;
        while (previous[at] >= 0) {
            at = previous[at];
            if (at == s) break;
        }
        return at;
    }
};

}  // namespace

Status WLSORT(std::span<const core::PanelVertices> panels, std::span<const core::WaterlineSide> sides, int isx, int isy,
              Waterplane& found) {
    std::vector<PlanSide> ways;
    double sum = 0;
    int counted = 0;
    for (const core::WaterlineSide& s : sides) {
        const core::PanelVertices& panel = panels[s.panel];
        ways.push_back({in_plan(panel[s.side]), in_plan(panel[std::size_t(s.side + 1) % 4])});
        sum += ways.back().length();
        if (ways.back().length() >= 1e-6) ++counted;
    }
    found.mean_side = sum / std::max(1, counted);
    found.tolerance = 0.001 * found.mean_side;
    std::erase_if(ways, [&](const PlanSide& s) { return s.length() < found.tolerance; });

    const auto plane = [&](const PlanPoint& p) {
        if (isx == core::MirrorPlane::symmetry && std::abs(p[0]) < found.tolerance) return 0;
        return isy == core::MirrorPlane::symmetry && std::abs(p[1]) < found.tolerance ? 1 : -1;
    };
    const Links links(ways, found.tolerance);
    std::vector<bool> taken(ways.size());
    for (std::size_t s = 0; s < ways.size(); ++s) {
        if (taken[s]) continue;
        Contour& contour = found.contours.emplace_back();
        const int first = links.first(int(s));
        for (int at = first; at >= 0 && !taken[at]; at = links.next[at]) {
            taken[at] = true;
            contour.sides.push_back(ways[at]);
        }
        if (links.previous[first] >= 0) continue;
        contour.first_plane = plane(contour.sides.front().start);
        contour.last_plane = plane(contour.sides.back().end);
        if (contour.first_plane < 0 || contour.last_plane < 0) return {-1};
    }
    return {};
}

std::vector<PlanPoint> FSPOLY(const Contour& contour, double spacing) {
    std::vector<PlanPoint> polygon;
    for (const PlanSide& side : contour.sides) polygon.push_back(side.end);
    if (contour.closed()) return polygon;
    // Along the plane x = 0 it is y that varies. From one plane to the other the way leads through the origin.
    if (contour.first_plane != contour.last_plane) SYMFIL(polygon, 1 - contour.last_plane, 0, spacing);
    const int axis = 1 - contour.first_plane;
    SYMFIL(polygon, axis, contour.sides.front().start[axis], spacing);
    return polygon;
}

void SYMFIL(std::vector<PlanPoint>& polygon, int axis, double target, double spacing) {
    const double start = polygon.back()[axis];
    const int points = std::max(1, int(std::abs(target - start) / spacing));
    for (int i = 1; i <= points; ++i) {
        PlanPoint& point = polygon.emplace_back();
        point[axis] = start + (target - start) * i / points;
    }
}

}  // namespace gadro
