/*
 * Forms and solves the panel equations at one frequency after another: radiation potentials, then
 * on request their source strengths and hull velocities, and the second-order potential. RNKMAT
 * comes first and sizes what the later calls fill; then WAVGR2 and solve follow for each
 * frequency. Right-hand sides and solutions share the same matrices, so whatever is to be added to
 * `potential` must be added between these two calls.
 */
#include "vizuv/secondorder/pair_solver.h"

#include "core/run_log.h"

namespace vizuv {
namespace {

core::SolverSettings with_rows(core::SolverSettings settings, int rows) {
    settings.rows = rows;
    return settings;
}

}  // namespace

// Both sets of left-hand sides are given the same memory_, which stays empty until RNKMAT sizes
// it. The members declared before them, settings_ and memory_, must stay ahead of them in the
// class.
PairSolver::PairSolver(const core::PotentialRun& model, const core::SymmetryPlan& plan, int max_rows,
                       PairProblems problems)
    : model_(model),
      plan_(plan),
      settings_(with_rows(model.solver, max_rows)),
      formulation_(model.formulation()),
      potentials_({std::int64_t(model.panels.size()), int(plan.parts.size()), 64}, settings_, memory_),
      sources_({std::int64_t(model.panels.size()), int(plan.parts.size()), 72}, settings_, memory_,
               core::LeftHandSides::FirstPart::on_file) {
    formulation_.radiation = problems.radiation;
    formulation_.source = problems.sources;
    // The diffraction switches stand for the second-order potential here. Its vector forcing needs
    // radiation too, since HullCondition has no vector columns without it.
    formulation_.diffraction = formulation_.scattering = problems.direct;
    formulation_.vector_forcing = problems.direct && model.radiation();
}

Status PairSolver::RNKMAT() {
    const auto panels = std::int64_t(model_.panels.size());
    radiation_.potential.resize(panels, plan_.solutions());
    if (formulation_.source) {
        radiation_.source.resize(panels, plan_.solutions());
        radiation_.velocity.resize(panels, 3 * std::int64_t(plan_.solutions()));
    }
    const std::int64_t rows = core::rows_in_memory(panels, settings_);
    memory_.resize(rows * rows);
    return core::RANKIN(influence(), rankine_);
}

Status PairSolver::WAVGR2(const core::Wave& wave, const core::GreenDepth& depth, const HullCondition& condition) {
    // Without the direct method the matrix keeps its rows but has no columns.
    potential.resize(std::int64_t(model_.panels.size()),
                     formulation_.diffraction ? condition.normal_velocity.cols() : 0);
    return core::WAVEGR(influence(), rankine_, wave, depth,
                        {.potential = potentials_,
                         .source = &sources_,
                         .velocity = &velocity_,
                         .values = {radiation_.potential, potential},
                         .normal_velocity = &condition.normal_velocity,
                         .vector_forcing = &condition.vector});
}

Status PairSolver::solve(const core::Wave& wave) {
    const core::PanelValues values{radiation_.potential, potential};
    const core::SolveOptions how{.radiation = formulation_.radiation, .diffraction = formulation_.diffraction};
    if (const Status status = core::SOLVE(plan_, potentials_, how, values, iterations_); !status.done()) return status;
    // This precedes the sources, whose right-hand sides are formed from these radiation
    // potentials.
    if (model_.irr > 0) core::ZROPAN(values, model_.surface_flags);
    return formulation_.source ? solve_sources(wave) : Status{};
}

Status PairSolver::solve_sources(const core::Wave& wave) {
    const std::vector<core::LidPanel> lid = core::lid_panels(model_);
    core::RHSSET(plan_, model_.normals, model_.surface_flags, {lid, wave.K, radiation_.potential}, radiation_.source);
    const core::PanelValues strengths{radiation_.source, {}}, velocities{radiation_.velocity, {}};
    // Only radiation has sources, so the second half of each pair of values is empty. The looser
    // tolerance holds for any nonzero irr, while ZROPN3 below asks for a positive one.
    const core::SolveOptions how{.diffraction = false, .tolerance = model_.irr != 0 ? 1e-4f : 1e-6f};
    Status status = core::SOLVE(plan_, sources_, how, strengths, iterations_);
    if (status.done()) status = core::BVEL(plan_, velocity_, strengths, velocities);
    if (status.done() && model_.irr > 0) core::ZROPN3(velocities, model_.surface_flags);
    return status;
}

}  // namespace vizuv
