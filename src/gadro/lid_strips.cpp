#include "gadro/lid_strips.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "core/hull/hydrostatics.h"
#include "core/run_log.h"

namespace gadro {

namespace {

core::SurfaceFlag::Value flag_of(const core::Panel& panel) {
    if (!core::lies_in_waterplane(panel, 0)) return core::SurfaceFlag::none;
    return core::closes_waterplane(panel, 0) ? core::SurfaceFlag::lid : core::SurfaceFlag::wetted;
}

/// A side of a panel as seen in plan.
struct Side {
    Vec3 from, to;
};

Side side_of(const core::PanelVertices& panel, std::size_t k) { return {panel[k % 4], panel[(k + 1) % 4]}; }

real distance2(const Vec3& a, const Vec3& b) { return (a[0] - b[0]) * (a[0] - b[0]) + (a[1] - b[1]) * (a[1] - b[1]); }

constexpr real coincide = 1e-8f;  ///< a squared distance in plan

/// The side of a panel that runs along `side` the other way.
std::optional<std::size_t> shared_side(const core::PanelVertices& panel, const Side& side) {
    for (std::size_t k = 0; k < 4; ++k) {
        const Side other = side_of(panel, k);
        if (distance2(other.to, side.from) < coincide && distance2(other.from, side.to) < coincide) return k;
    }
    return {};
}

/// A triangle has no side opposite to the others.
bool has_opposite_sides(const core::PanelVertices& panel) {
    real shortest = INFINITY, sum = 0;
    for (std::size_t k = 0; k < 4; ++k) {
        const real length = std::sqrt(distance2(panel[k], panel[(k + 1) % 4]));
        shortest = std::min(shortest, length);
        sum += length;
    }
    return sum >= 1e-30f && shortest >= 0.01f * sum;
}

/// Appends the strips of one body to `list`: for each side of its waterline a count and so many panels, which count
/// from 1 through all bodies.
void IFSSTR(const Run& run, std::size_t body, std::vector<int>& list) {
    const core::Body& hull = run.model.bodies[body];
    const std::size_t first = run.first_panel(body);
    std::vector<std::size_t> pool;  // lid panels that are in no strip yet
    for (std::size_t i = first + std::size_t(hull.panels); i-- > first;)
        if (core::is_lid(run.model.surface_flags, i)) pool.push_back(i);

    for (const core::WaterlineSide& start : hull.waterline) {
        const std::size_t count = list.size();
        list.push_back(0);
        Side side = side_of(run.vertices[first + std::size_t(start.panel)], std::size_t(start.side));
        while (distance2(side.from, side.to) >= coincide) {
            std::optional<std::size_t> entry;
            const auto next = std::ranges::find_if(
                pool, [&](std::size_t i) { return bool(entry = shared_side(run.vertices[i], side)); });
            if (next == pool.end()) break;
            const core::PanelVertices& panel = run.vertices[*next];
            list.push_back(int(*next) + 1);
            ++list[count];
            pool.erase(next);
            if (!has_opposite_sides(panel)) break;
            side = side_of(panel, *entry + 2);
        }
    }
}

}  // namespace

Status IFSPAN(Run& run) {
    core::PotentialRun& model = run.model;
    model.surface_flags.assign(model.panels.size(), core::SurfaceFlag::none);
    bool found = false;
    std::size_t i = 0;
    for (core::Body& body : model.bodies) {
        body.hull_panels = body.panels;
        for (const std::size_t end = i + std::size_t(body.panels); i < end; ++i) {
            core::Panel& panel = model.panels[i];
            model.surface_flags[i] = flag_of(panel);
            if (model.surface_flags[i] != core::SurfaceFlag::lid) continue;
            if (panel.centre[2] > 1e-6f)
                return core::failure(" Interior free surface panel is above free surface: Index =", int(i) + 1);
            panel.centre[2] = 0;  // off the surface its equations are those of the hull
            --body.hull_panels;
            found = true;
        }
    }
    if (model.irr == 0)
        return found ? core::failure("Interior free-surface panels are specified with IRR=0") : Status{};

    model.strip.clear();
    for (std::size_t b = 0; b < model.bodies.size(); ++b) IFSSTR(run, b, model.strip);
    model.strip.resize(model.panels.size());  // a side of the waterline takes the place of its hull panel
    return {};
}

}  // namespace gadro
