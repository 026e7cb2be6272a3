#include "core/potential_run.h"

namespace core {

int PotentialRun::modes() const {
    int sum = 0;
    for (const Body& body : bodies) sum += body.modes();
    return sum;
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

bool allocate(PotentialRun& run, std::int64_t panels, std::int64_t modes) {
    // The lists of panels are ordinary containers, which could only end the run. Asking for their memory at once and
    // giving it back leaves a failure that can be reported.
    const std::int64_t panel_bytes = sizeof(Panel) + (run.iquad == 1 ? sizeof(std::array<Vec3, 4>) : 0);
    if (!Array<char>().try_resize(panels * panel_bytes)) return false;
    run.panels.assign(std::size_t(panels), {});
    run.arms.assign(run.iquad == 1 ? std::size_t(panels) : 0, {});
    return run.normals.try_resize(modes, panels) && run.restoring.try_resize(modes, modes);
}

bool allocate(PeriodSolutions& period, const PotentialRun& run) {
    const auto panels = std::int64_t(run.panels.size());
    auto make_room = [&](Solutions& solutions, std::int64_t columns) {
        if (!solutions.potential.try_resize(panels, columns)) return false;
        return run.isor != 1 ||
               (solutions.source.try_resize(panels, columns) && solutions.velocity.try_resize(panels, 3 * columns));
    };
    return make_room(period.radiation, run.radiation() ? run.plan.solutions() : 0) &&
           make_room(period.diffraction,
                     run.diffraction() ? run.heading_columns() * std::int64_t(run.plan.parts.size()) : 0);
}

std::vector<LidPanel> lid_panels(const PotentialRun& run) {
    std::vector<LidPanel> panels;
    // gadro has made the strips, or the reader of the file has tried them.
    (void)follow_strips(run, panels);
    return panels;
}

bool follow_strips(const PotentialRun& run, std::vector<LidPanel>& panels) {
    if (run.strip.empty()) return true;
    auto at = run.strip.begin();
    int first = 0;
    for (const Body& body : run.bodies) {
        for (const WaterlineSide& side : body.waterline) {
            if (at == run.strip.end() || *at < 0 || *at >= run.strip.end() - at) return false;
            for (int left = *at++; left > 0; --left) {
                const int number = *at++;
                if (number < 1 || number > int(run.panels.size())) return false;
                panels.push_back({number - 1, first + side.panel});
            }
        }
        first += body.panels;
    }
    return true;
}

}  // namespace core
