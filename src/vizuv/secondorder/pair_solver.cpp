#include "vizuv/secondorder/pair_solver.h"

#include "core/run_log.h"

namespace vizuv {
namespace {

core::SolverSettings with_rows(core::SolverSettings settings, int rows) {
    settings.rows = rows;
    return settings;
}

}  // namespace

PairSolver::PairSolver(const core::PotentialRun& model, const core::SymmetryPlan& plan, int max_rows)
    : model_(model),
      plan_(plan),
      settings_(with_rows(model.solver, max_rows)),
      formulation_(model.formulation()),
      potential_({std::int64_t(model.panels.size()), int(plan.parts.size()), 64}, settings_, memory_),
      source_({std::int64_t(model.panels.size()), int(plan.parts.size()), 72}, settings_, memory_,
              core::LeftHandSides::FirstPart::on_file) {
    formulation_.radiation = true;
    formulation_.diffraction = false;
}

Status PairSolver::RNKMAT() {
    const auto panels = std::int64_t(model_.panels.size());
    radiation_.potential.resize(panels, plan_.solutions());
    radiation_.source.resize(panels, plan_.solutions());
    radiation_.velocity.resize(panels, 3 * std::int64_t(plan_.solutions()));
    const std::int64_t rows = core::rows_in_memory(panels, settings_);
    memory_.resize(rows * rows);
    return core::RANKIN(influence(), rankine_);
}

Status PairSolver::solve(const core::Wave& wave, const core::GreenDepth& depth) {
    const core::PanelValues values{radiation_.potential, {}};
    Status status =
        core::WAVEGR(influence(), rankine_, wave, depth,
                     {.potential = potential_, .source = &source_, .velocity = &velocity_, .values = values});
    if (status.done()) status = core::SOLVE(plan_, potential_, {.diffraction = false}, values, iterations_);
    if (!status.done()) return status;
    if (model_.irr > 0) core::ZROPAN(values, model_.lid);
    return solve_sources(wave);
}

Status PairSolver::solve_sources(const core::Wave& wave) {
    const std::vector<core::LidPanel> lid = core::lid_panels(model_);
    core::RHSSET(plan_, model_.normals, model_.lid, {lid, wave.K, radiation_.potential}, radiation_.source);
    const core::PanelValues sources{radiation_.source, {}}, velocities{radiation_.velocity, {}};
    const core::SolveOptions how{.diffraction = false, .tolerance = model_.irr != 0 ? 1e-4f : 1e-6f};
    Status status = core::SOLVE(plan_, source_, how, sources, iterations_);
    if (status.done()) status = core::BVEL(plan_, velocity_, sources, velocities);
    if (status.done() && model_.irr > 0) core::ZROPN3(velocities, model_.lid);
    return status;
}

}  // namespace vizuv
