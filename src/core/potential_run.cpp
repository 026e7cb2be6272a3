/*
 * Sizes the tables of a run from its switches and counts, and turns the strip list into lid
 * panels. The panel list has to be allocated before the solutions of a period, which take their
 * rows from it, and the drift tables also need the surface points. An allocation stops at its
 * first failure and returns false; tables before that one may already have their new size, so the
 * set is not complete.
 */
#include "core/potential_run.h"

#include <algorithm>

namespace core {

int PotentialRun::modes() const { return first_mode(bodies.size()); }

// Modes are numbered body after body: with 0 and 2 extra modes, the second body begins at 6, and
// modes() gives 6 + 8 = 14.
int PotentialRun::first_mode(std::size_t body) const {
    int mode = 0;
    for (std::size_t b = 0; b < body; ++b) mode += bodies[b].modes();
    return mode;
}

Formulation PotentialRun::formulation() const {
    return {.radiation = radiation(),
            .diffraction = diffraction(),
            .source = isor == 1,
            .quadrature = iquad == 1,
            .logarithm = ilog == 1,
            .scattering = iscatt == 1,
            .tank = false};
}

bool allocate(PotentialRun& model, std::int64_t panels, std::int64_t modes) {
    // The lists of panels are ordinary containers, which could only end the run. Asking for their memory at once and
    // giving it back leaves a failure that can be reported.
    const std::int64_t panel_bytes = sizeof(Panel) + (model.iquad == 1 ? sizeof(std::array<Vec3, 4>) : 0);
    if (!Array<char>().try_resize(panels * panel_bytes)) return false;
    model.panels.assign(std::size_t(panels), {});
    model.arms.assign(model.iquad == 1 ? std::size_t(panels) : 0, {});
    return model.normals.try_resize(modes, panels) && model.restoring.try_resize(modes, modes);
}

bool DriftFlow::allocate(std::int64_t panels) {
    // The surface points must be in place by now. Velocity tables are three times as wide as those
    // of potentials: 9 to 3 on panels, 6 to 2 at points.
    const auto points = std::int64_t(surface.size());
    return waterline_potential.try_resize(panels, 3) && source.try_resize(panels, 3) &&
           hull_velocity.try_resize(panels, 9) && potential.try_resize(points, 2) && velocity.try_resize(points, 6) &&
           curvature.try_resize(points, 3);
}

namespace {

bool allocate(DriftSolutions& drift, std::int64_t panels, std::int64_t points, std::int64_t radiation,
              std::int64_t diffraction) {
    const auto changes = [&](PotentialChanges& c, std::int64_t columns) {
        return c.K.try_resize(panels, columns) &&
               std::ranges::all_of(c.moving, [&](auto& m) { return m.try_resize(panels, columns); });
    };
    const auto on_surface = [&](SurfaceSolutions& s, std::int64_t columns) {
        return s.from_potentials.try_resize(points, columns) && s.potential.try_resize(points, columns) &&
               s.curvature.try_resize(points, columns);
    };
    SurfaceSolutions& waves = drift.diffraction_surface;
    return changes(drift.radiation, radiation) && changes(drift.diffraction, diffraction) &&
           drift.turned.potential.try_resize(panels, diffraction) &&
           drift.turned.source.try_resize(panels, diffraction) &&
           drift.turned.velocity.try_resize(panels, 3 * diffraction) &&
           drift.turned_K.try_resize(panels, diffraction) && on_surface(drift.radiation_surface, radiation) &&
           on_surface(waves, diffraction) && waves.turned.try_resize(points, diffraction) &&
           waves.turned_curvature.try_resize(points, diffraction);
}

}  // namespace

bool allocate(PeriodSolutions& solutions, const PotentialRun& model) {
    const auto panels = std::int64_t(model.panels.size());
    auto make_room = [&](Solutions& problem, std::int64_t columns) {
        if (!problem.potential.try_resize(panels, columns)) return false;
        return model.isor != 1 ||
               (problem.source.try_resize(panels, columns) && problem.velocity.try_resize(panels, 3 * columns));
    };
    // A problem that is not solved gets no columns. Two parts and five headings make 10 columns of
    // diffraction potentials and, with ISOR = 1, 30 of velocities.
    const std::int64_t radiation = model.radiation() ? model.plan.solutions() : 0,
                       diffraction =
                           model.diffraction() ? model.heading_columns() * std::int64_t(model.plan.parts.size()) : 0;
    return make_room(solutions.radiation, radiation) && make_room(solutions.diffraction, diffraction) &&
           (model.iwadd != 1 ||
            allocate(solutions.drift, panels, std::int64_t(model.drift.surface.size()), radiation, diffraction));
}

std::vector<LidPanel> lid_panels(const PotentialRun& model) {
    std::vector<LidPanel> panels;
    // gadro has made the strips, or the reader of the file has tried them.
    (void)follow_strips(model, panels);
    return panels;
}

// For each waterline side the list has a count and that many panel numbers. With one body, sides
// at panels 3 and 5, and the list 2, 7, 8, 0, the result is {6, 3} and {7, 3}. Panels found before
// a failure stay in `panels`.
bool follow_strips(const PotentialRun& model, std::vector<LidPanel>& panels) {
    if (model.strip.empty()) return true;
    auto at = model.strip.begin();
    int first = 0;
    for (const Body& body : model.bodies) {
        for (const WaterlineSide& side : body.waterline) {
            // The count is itself one of the entries left, so it must be below their number: in 2,
            // 7, 8 three are left, and 2 just fits. The inner loop then cannot run past the end.
            if (at == model.strip.end() || *at < 0 || *at >= model.strip.end() - at) return false;
            for (int left = *at++; left > 0; --left) {
                const int number = *at++;
                if (number < 1 || number > int(model.panels.size())) return false;
                panels.push_back({number - 1, first + side.panel});
            }
        }
        // Waterline panels are numbered within their body; this shifts those of the next one to
        // their place in the whole run.
        first += body.panels;
    }
    return true;
}

}  // namespace core
