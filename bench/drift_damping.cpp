// What a period costs gadro when it also solves for a slowly moving hull, against an ordinary one with source
// strengths. Times are those of the processor: on one core this process does all of the work itself.
#include <cmath>
#include <cstdio>
#include <ctime>
#include <numbers>

#include "../tests/support/one_core.h"
#include "gadro/period_loop.h"
#include "hemisphere_run.h"
#include "timing.h"

namespace {

/// Panels in the free surface, from the waterline of radius 1 out to 6.
std::vector<core::Panel> surface(int rows, int sectors) {
    std::vector<core::Panel> panels;
    const auto point = [&](int row, int sector) {
        const double share = double(row) / rows, radius = 1 + 5 * share * (2 + share) / 3;
        const double angle = 2 * std::numbers::pi * sector / sectors;
        return Vec3{{real(radius * std::cos(angle)), real(radius * std::sin(angle)), 0}};
    };
    for (int r = 0; r < rows; ++r)
        for (int s = 0; s < sectors; ++s)
            core::PANGEO({point(r, s), point(r, s + 1), point(r + 1, s + 1), point(r + 1, s)},
                         core::PanelSize::diagonal, panels.emplace_back());
    return panels;
}

struct Cost {
    double once, period;
};

/// Seconds on one core for what all periods share, and for each.
Cost cost(bool drift, real depth) {
    constexpr int rings = 20, sectors = 100, few = 1, many = 4;
    const auto solve = [&](int periods) {
        gadro::Run run = hemisphere_run(rings, sectors, periods);
        core::PotentialRun& model = run.model;
        model.isor = model.ilog = 1;
        model.iwadd = drift;
        model.depth = depth;
        for (core::Wave& wave : model.waves) wave.depth = depth;
        if (drift) model.drift.surface = surface(rings, sectors);
        check(!drift || model.drift.allocate(rings * sectors));
        const std::clock_t start = std::clock();
        records::File solutions;
        check(gadro::solve_periods(run, solutions).done());
        return double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    const double first = solve(few), all = solve(many), period = (all - first) / (many - few);
    return {first - few * period, period};
}

}  // namespace

int main() {
    const OneCore only;
    check(bool(records::unit(core::screen_unit).open("/dev/null", records::Open::unknown)));
    std::printf("2000 panels on the hull, 2000 in the free surface, seconds on one core\n\n");
    std::printf("%-12s %18s %20s %7s\n", "", "ordinary", "slowly moving hull", "");
    std::printf("%-12s %9s %8s %11s %8s %7s\n", "", "once", "period", "once", "period", "ratio");
    for (const real depth : {-1.f, 2.f}) {
        const Cost plain = cost(false, depth), drift = cost(true, depth);
        std::printf("%-12s %9.2f %8.2f %11.2f %8.2f %7.2f   (below 4)\n", depth > 0 ? "shallow" : "deep water",
                    plain.once, plain.period, drift.once, drift.period, drift.period / plain.period);
        std::fflush(stdout);
    }
}
