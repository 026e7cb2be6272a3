// How much faster gadro solves 16 periods on all cores than on one. Nothing else should run meanwhile.
#include <cstdio>
#include <optional>

#include "../tests/support/one_core.h"
#include "gadro/period_loop.h"
#include "hemisphere_run.h"
#include "platform/resources.h"
#include "timing.h"

namespace {

// The optional keeps OneCore alive until solve returns, so it covers all three runs and is gone
// before the next call. Without one_core it stays empty.
double solve(const gadro::Run& run, bool one_core) {
    std::optional<OneCore> only;
    if (one_core) only.emplace();
    return fastest(3, [&] {
        // The run is const, so every repetition solves a copy of its own. The copying is timed
        // too, in both cases alike.
        gadro::Run fresh = run;
        records::File periods;
        check(gadro::solve_periods(fresh, periods).done());
    });
}

}  // namespace

int main() {
    const int cores = platform::usable_cores();
    check(bool(records::unit(core::screen_unit).open("/dev/null", records::Open::unknown)));
    std::printf("%d cores\n\n%8s %9s %9s %7s\n", cores, "unknowns", "one", "all", "faster");
    const struct {
        int rings, sectors;
        double limit;
    } hulls[] = {{20, 100, 0.5}, {40, 100, 0.6}};
    for (const auto& hull : hulls) {
        const gadro::Run run = hemisphere_run(hull.rings, hull.sectors, 16);
        const double one = solve(run, true), all = solve(run, false);
        // The limit grows with the machine: 4000 unknowns on 8 cores ask for 0.6 * 8 = 4.8.
        std::printf("%8d %8.2fs %8.2fs %7.2f   (above %.1f)\n", hull.rings * hull.sectors, one, all, one / all,
                    hull.limit * cores);
        std::fflush(stdout);
    }
}
