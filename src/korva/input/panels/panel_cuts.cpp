#include "korva/input/panels/panel_cuts.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace korva {

namespace {

using core::PanelVertices;

bool coincide(const Vec3& p, const Vec3& q, real tolerance) {
    const Vec3 d = p - q;
    return std::abs(d[0]) <= tolerance && std::abs(d[1]) <= tolerance && std::abs(d[2]) <= tolerance;
}

/// Where the side from p to q crosses z = level; its ends lie on either side.
Vec3 crossing(const Vec3& p, const Vec3& q, real level) {
    const real t = (level - p[2]) / (q[2] - p[2]);
    Vec3 x = p + t * (q - p);
    x[2] = level;
    return x;
}

PanelVertices panel_of(const Vec3& a, const Vec3& b, const Vec3& c) { return {a, b, c, c}; }

/// Two panels for a pentagon, along the shortest of four diagonals.
CutPanel split(const std::vector<Vec3>& p) {
    const real lengths[] = {norm(p[0] - p[2]), norm(p[0] - p[3]), norm(p[1] - p[3]), norm(p[1] - p[4])};
    switch (std::ranges::min_element(lengths) - lengths) {
        case 0:
            return {Cut::split, {p[0], p[2], p[3], p[4]}, panel_of(p[0], p[1], p[2])};
        case 1:
            return {Cut::split, {p[0], p[1], p[2], p[3]}, panel_of(p[0], p[3], p[4])};
        case 2:
            return {Cut::split, {p[0], p[1], p[3], p[4]}, panel_of(p[1], p[2], p[3])};
        default:
            return {Cut::split, {p[1], p[2], p[3], p[4]}, panel_of(p[0], p[1], p[4])};
    }
}

/// What is kept of a panel at a corner whose neighbours lie on the other side of the plane.
PanelVertices corner(const PanelVertices& panel, int i, real level) {
    const Vec3 &before = panel[(i + 3) % 4], &after = panel[(i + 1) % 4];
    return panel_of(crossing(before, panel[i], level), panel[i], crossing(panel[i], after, level));
}

/// Keeps the side of the plane to which `side` points: 1 below, -1 above. `above` and `below` are meant for the first.
CutPanel cut(PanelVertices panel, real level, real tolerance, int side) {
    for (Vec3& vertex : panel)
        if (std::abs(vertex[2] - level) <= tolerance) vertex[2] = level;
    const auto above = [level, side](const Vec3& p) { return side * (p[2] - level) > 0; };
    const auto below = [level, side](const Vec3& p) { return side * (p[2] - level) < 0; };
    if (std::ranges::none_of(panel, below))
        return {std::ranges::any_of(panel, above) ? Cut::gone : Cut::in_plane, panel};
    if (std::ranges::none_of(panel, above)) return {Cut::kept, panel};
    // A panel with a corner that points inwards may leave two corners in the water.
    if (above(panel[0]) == above(panel[2]) && above(panel[1]) == above(panel[3]) &&
        below(panel[0]) == below(panel[2]) && below(panel[1]) == below(panel[3])) {
        const int wet = below(panel[0]) ? 0 : 1;
        return {Cut::split, corner(panel, wet, level), corner(panel, wet + 2, level)};
    }

    std::vector<Vec3> kept;
    const auto keep = [&kept, tolerance](const Vec3& p) {
        if (kept.empty() || !coincide(p, kept.back(), tolerance)) kept.push_back(p);
    };
    for (int i = 0; i < 4; ++i) {
        const Vec3 &p = panel[i], &next = panel[(i + 1) % 4];
        if (!above(p)) keep(p);
        if ((above(p) && below(next)) || (below(p) && above(next))) keep(crossing(p, next, level));
    }
    while (kept.size() > 1 && coincide(kept.front(), kept.back(), tolerance)) kept.pop_back();
    if (kept.size() < 3) return {Cut::gone, panel};
    if (kept.size() == 3) return {Cut::trimmed, panel_of(kept[0], kept[1], kept[2])};
    if (kept.size() == 4) return {Cut::trimmed, {kept[0], kept[1], kept[2], kept[3]}};
    return split(kept);
}

}  // namespace

CutPanel CUTPAN(PanelVertices panel, real level, real tolerance) { return cut(panel, level, tolerance, 1); }
CutPanel SBDPAN(PanelVertices panel, real level, real tolerance) { return cut(panel, level, tolerance, -1); }

}  // namespace korva
