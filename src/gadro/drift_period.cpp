/*
 * Solves one wave period for the potentials, the source strengths and the velocities, and then for
 * the changes of the potentials that wave-drift damping needs. The incident wave gives right-hand
 * sides first, then the left-hand sides are made and the potentials and sources solved. Velocities
 * follow from the sources, and the sums for the changes from all of these. The changes are solved
 * last, with the left-hand side that the first solution kept. One status runs through the steps,
 * and after a failure no further system is solved.
 */
#include "gadro/drift_period.h"

#include "core/hull/symmetry.h"

namespace gadro {

namespace {

/// The incident wave as right-hand sides of potentials and sources, and its velocities.
void INCRHW(const core::PotentialRun& model, const core::Wave& wave, core::PeriodSolutions& solutions) {
    using core::four_pi;
    core::DriftSolutions& drift = solutions.drift;
    for (std::size_t j = 0; j < model.panels.size(); ++j)
        for (std::size_t h = 0; h < model.headings.size(); ++h) {
            // The potentials below carry a factor of 4 pi, while velocities and sources go without
            // it.
            const core::IncidentDerivatives at = core::INCDER(wave, model.headings[h], model.panels[j].centre);
            const Vec3 normal = model.panels[j].normal();
            for (std::size_t k = 0; k < model.plan.parts.size(); ++k) {
                // Headings run fastest within a symmetry part. With 3 headings, heading 1 of part
                // 2, both from 0, has column 1 + 2 * 3 = 7, and its velocity takes columns 21 to
                // 23.
                const auto i = std::int64_t(j), c = std::int64_t(h + k * model.headings.size());
                // Adds up the components that belong to this part. They are numbered from 1, hence
                // the - 1. The same sum serves numbers and vectors, so a default T has to be zero.
                const auto sum = [&]<class T>(const std::array<T, 4>& values) {
                    T total;
                    for (const int component : model.plan.parts[k].components) total += values[component - 1];
                    return total;
                };
                solutions.diffraction.potential(i, c) = four_pi * sum(at.phi);
                drift.turned.potential(i, c) = four_pi * sum(at.phi_heading);
                drift.diffraction.K(i, c) = four_pi * sum(at.phi_K);
                drift.turned_K(i, c) = four_pi * sum(at.phi_heading_K);
                // Cleared because the loop over x subtracts from them; it leaves minus the normal
                // velocity of the incident wave.
                solutions.diffraction.source(i, c) = drift.turned.source(i, c) = 0;
                const Vec3c v = sum(at.gradient), turned = sum(at.gradient_heading);
                for (int x = 0; x < 3; ++x) {
                    solutions.diffraction.velocity(i, 3 * c + x) = v[x];
                    drift.turned.velocity(i, 3 * c + x) = turned[x];
                    solutions.diffraction.source(i, c) -= normal[x] * v[x];
                    drift.turned.source(i, c) -= normal[x] * turned[x];
                }
            }
        }
}

/// Velocities of the radiation sources, and those of both diffraction problems added to the incident wave's.
Status BVELWD(const core::PotentialRun& model, core::VelocityRows& rows, core::PeriodSolutions& solutions) {
    // The empty places in the braces stand for the diffraction problem, which the loop below does
    // by itself for the given heading and for its change.
    Status status = core::BVEL(model.plan, rows, {solutions.radiation.source, {}}, {solutions.radiation.velocity, {}});
    for (core::Solutions* problem : {&solutions.diffraction, &solutions.drift.turned}) {
        if (!model.diffraction() || !status.done()) return status;
        // The velocities here hold the incident wave from INCRHW already, so what the sources add
        // is worked out in a matrix of its own and then added.
        Matrix<cplx> flow(problem->velocity.rows(), problem->velocity.cols());
        status = core::BVEL(model.plan, rows, {{}, problem->source}, {{}, flow});
        core::CXADD(problem->velocity, flow);
    }
    return status;
}

}  // namespace

Status solve_drift_period(const EquationStores& stores, const core::DriftPoints& centres, const core::Wave& wave,
                          const core::GreenDepth& depth, core::PeriodSolutions& solutions,
                          DriftIterations& iterations) {
    const core::PotentialRun& model = centres.model();
    core::DriftSolutions& drift = solutions.drift;
    const core::InfluenceModel influence{model.panels,        model.plan,  model.normals,
                                         model.surface_flags, model.depth, model.formulation()};
    // INCRHW assigns its values instead of adding them, so it has to come before any step that
    // adds to these matrices or solves them.
    if (model.diffraction()) INCRHW(model, wave, solutions);
    Status status = core::WAVEGR(influence, stores.rankine, wave, depth,
                                 {.potential = stores.potential,
                                  .source = &stores.source,
                                  .velocity = &stores.velocity,
                                  .values = {solutions.radiation.potential, solutions.diffraction.potential}});

    const core::SolveOptions once{.radiation = model.radiation(), .diffraction = model.diffraction()};
    // The potentials' left-hand side is needed twice: `first` keeps it and `again` takes it up for
    // the changes. The sources' one serves a single call.
    core::SolveOptions first = once, again = once;
    first.keep = again.again = true;
    // Does nothing once a step has failed, so that calls can follow each other without a test and
    // the first failure is what the caller gets.
    const auto solve = [&](core::LeftHandSides& lhs, const core::SolveOptions& how,
                           const std::vector<core::PanelProblem>& problems, core::Iterations& most) {
        if (status.done()) status = core::SOLVE(lhs, how, problems, most);
    };
    // The matrices hold right-hand sides before the call and solutions after it. The change with
    // the heading has no radiation part, so that place stays empty.
    solve(stores.potential, first,
          {{model.plan, {solutions.radiation.potential, solutions.diffraction.potential}},
           {model.plan, {{}, drift.turned.potential}}},
          iterations.potentials);
    // Only the radiation needs this: INCRHW has set the right-hand sides of the diffraction
    // sources.
    if (model.radiation()) core::RHSSET(model.plan, model.normals, model.surface_flags, {}, solutions.radiation.source);
    solve(stores.source, once,
          {{model.plan, {solutions.radiation.source, solutions.diffraction.source}},
           {model.plan, {{}, drift.turned.source}}},
          iterations.sources);
    // Needs the solved sources; before that the same matrices still hold right-hand sides.
    if (status.done()) status = BVELWD(model, stores.velocity, solutions);
    if (status.done()) status = core::WDDFSP(model, wave, depth, solutions);
    if (!status.done()) return status;

    // WDDBDP: the incident wave stands in the changes with the wave number already.
    std::ranges::fill(drift.radiation.K.values(), cplx());
    // INCRHW puts nothing into the changes with the slow velocity, so both problems start from
    // zero here, or values of an earlier period could stay in the sums.
    for (core::PotentialChanges* changes : {&drift.radiation, &drift.diffraction})
        for (Matrix<cplx>& values : changes->moving) std::ranges::fill(values.values(), cplx());
    status = centres.add_sums(wave, depth, solutions, drift);

    const core::DriftPartners partners = core::WDDSYM(model.plan);
    std::vector<core::PanelProblem> changes{{model.plan, {drift.radiation.K, drift.diffraction.K}},
                                            {model.plan, {{}, drift.turned_K}}};
    // The changes with the slow velocity are solved with the partner plans instead of the model's
    // own. Index v goes along with the list: 0 for x, 1 for y, 2 for xy. With the two problems
    // above, five are solved in one call.
    for (std::size_t v = 0; const core::PartnerParts* partner : {&partners.x, &partners.y, &partners.xy}) {
        changes.push_back({partner->plan, {drift.radiation.moving[v], drift.diffraction.moving[v]}});
        ++v;
    }
    solve(stores.potential, again, changes, iterations.potentials);
    return status;
}

}  // namespace gadro
