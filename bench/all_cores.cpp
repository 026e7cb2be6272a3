// How much faster gadro solves 16 periods on all cores than on one. Nothing else should run meanwhile.
#include <cstdio>
#include <cstdlib>
#include <optional>

#include "../tests/core/hemisphere.h"
#include "../tests/support/one_core.h"
#include "core/hull/hydrostatics.h"
#include "core/hull/symmetry.h"
#include "gadro/period_loop.h"
#include "platform/resources.h"
#include "timing.h"

namespace {

/// A floating hemisphere without planes of symmetry.
gadro::Run hemisphere(int rings, int sectors) {
    gadro::Run run;
    core::PotentialRun& model = run.model;
    const std::vector<core::PanelVertices> vertices = core::test::hemisphere(rings, sectors, false);
    model.irad = model.idiff = 1;
    model.bodies.resize(1);
    if (!core::allocate(model, std::int64_t(vertices.size()), 6)) std::exit(1);
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        core::PANGEO(vertices[i], core::PanelSize::diagonal, model.panels[i]);
        const Vec6 normal = core::rigid_normals(model.panels[i].centre, model.panels[i].normal());
        std::ranges::copy(normal.values(), model.normals.col(std::int64_t(i)).begin());
    }
    model.solver.method = 1;
    model.solver.rows = int(vertices.size());
    model.plan = core::SYMSET(0, 0, std::array{1, 2, 3, 4, 5, 6}, true);
    for (int i = 0; i < 12; ++i) model.headings.emplace_back(real(30 * i));
    for (int i = 0; i < 16; ++i) {
        const real K = 0.25f * real(i + 1);
        model.waves.push_back({.period = 1, .K = K, .k0 = K});
    }
    return run;
}

double solve(const gadro::Run& run, bool one_core) {
    std::optional<OneCore> only;
    if (one_core) only.emplace();
    return fastest(3, [&] {
        gadro::Run fresh = run;
        records::File periods;
        if (!gadro::solve_periods(fresh, periods).done()) std::exit(1);
    });
}

}  // namespace

int main() {
    const int cores = platform::usable_cores();
    if (!records::unit(core::screen_unit).open("/dev/null", records::Open::unknown)) return 1;
    std::printf("%d cores\n\n%8s %9s %9s %7s\n", cores, "unknowns", "one", "all", "faster");
    const struct {
        int rings, sectors;
        double limit;
    } hulls[] = {{20, 100, 0.5}, {40, 100, 0.6}};
    for (const auto& hull : hulls) {
        const gadro::Run run = hemisphere(hull.rings, hull.sectors);
        const double one = solve(run, true), all = solve(run, false);
        std::printf("%8d %8.2fs %8.2fs %7.2f   (above %.1f)\n", hull.rings * hull.sectors, one, all, one / all,
                    hull.limit * cores);
        std::fflush(stdout);
    }
}
