// The two input stages, and what they work out for the run.
#include <algorithm>
#include <utility>

#include "core/files/work_files.h"
#include "vizuv/input/input.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

/// Results stand by mode number, unless the user wants them as the potential file has them: by symmetry part.
std::vector<int> result_order(const core::SymmetryPlan& plan, bool file_order) {
    std::vector<int> order(plan.mode.size());
    for (std::size_t s = 0; s < order.size(); ++s) order[s] = int(s);
    if (!file_order) std::ranges::stable_sort(order, {}, [&](int solution) { return plan.mode[solution]; });
    return order;
}

/// Headings of the control file take the place of those of the potential file. There are no diffraction solutions for
/// them, so the options that need these are switched off; 1, 2 and 4 stay.
void replace_headings(Run& run) {
    run.headings = run.control.headings;
    for (int i = 3; i <= 16; ++i)
        if (i != 4 && std::exchange(run.control.options[Option(i)], 0) != 0)
            core::ERRMSG(" WARNING -- put headings in the .POT file: those in .FRC switch off option I=", i);
}

/// Tells when the free surface is too coarse for a sum frequency, and the worst pair.
void check_resolution(const Run& run) {
    const std::vector<core::Wave>& waves = run.model.waves;
    const auto wave_numbers = [&waves](const WavePair& pair) {
        return std::array{waves[pair.first].k0, waves[pair.second].k0, pair.wave.k0};
    };
    const WavePair* worst = nullptr;
    real largest = 0, largest_given = 0;
    for (const WavePair& pair : run.second_order.pairs) {
        if (pair.kind != PairKind::sum) continue;
        const std::array k = wave_numbers(pair);
        largest_given = std::max({largest_given, k[0], k[1]});
        if (k[0] + k[1] + k[2] <= largest) continue;
        largest = k[0] + k[1] + k[2];
        worst = &pair;
    }
    if (largest_given * run.surface.step_around > core::most_turn_around)
        core::ERRMSG(" WARNING -- too few points on the outermost circle of the free surface for sum frequencies");
    if (!worst || core::resolves(run.surface.step, wave_numbers(*worst))) return;
    core::ERRMSG(" WARNING -- free surface too coarse for sum frequencies, worst pair: period I=", worst->first + 1);
    core::ERRMSG(std::string(66, ' ') + "and J=", worst->second + 1);
}

/// The pairs of waves and, where their potential is solved, the free surface around the hull.
Status read_second_order(Run& run) {
    const Options& options = run.control.options;
    const int level = options.second_order();
    if (level == 0) return {};
    Status status = RDPT2N("fnames.zeb", run.names.pairs);
    if (status.done()) status = RDPT2(run.names.pairs, run.model, level, run.second_order);
    if (status.done()) status = second_order_possible(run.model, options);
    if (level == 1 || !status.done()) return status;
    status = core::GETFDF("fnames.zeb", run.names.surface);
    if (status.done()) status = core::RDFDF(run.names.surface, run.model, run.surface);
    if (status.done() && options.second_potential()) check_resolution(run);
    return status;
}

}  // namespace

Status FINPT1(Run& run) {
    run.settings = RDCONF("config.zeb");
    Status status = RDFNAM("fnames.zeb", run);
    if (run.control_file.is_open()) remove_old_results(run, wanted_results(run.control_file));
    if (status.done()) status = run.potentials.GETIF(run.model);
    run.settings.max_rows = std::min(run.settings.max_rows, int(run.model.panels.size()));
    return status;
}

Status INSTG2(Run& run) {
    Status status = run.potentials.RETIP2(run.model);
    if (status.done()) status = RDFRC(run.control_file, run.model, run.control, run.motion);
    if (!status.done()) return status;
    if (run.model.iwadd == 1) {  // these two values are its own
        Options& options = run.control.options;
        run.control.raw_body_changes = options[Option::body_flow] == 4;
        run.control.raw_field_changes = options[Option::field_pressure] == 3;
        if (run.control.raw_body_changes) options[Option::body_flow] = 3;
        if (run.control.raw_field_changes) options[Option::field_pressure] = 1;
    }
    run.order = result_order(run.model.plan, run.settings.file_order);

    status = read_second_order(run);
    if (!status.done()) return status;

    run.headings = run.model.headings;
    if (!run.control.headings.empty()) replace_headings(run);
    return status;
}

}  // namespace vizuv
