/*
 * Finds the steady flow of three drift modes in three steps that all write into model.drift. The
 * hull comes first: its panel equations give the source strengths and the velocities on it. From
 * these sources the flow is then evaluated at the waterline and at the panels of the free surface.
 * The surface panels must be loaded and the matrices of model.drift allocated beforehand, as
 * WDDFDF does. Each step returns at its first failure and leaves the later ones undone.
 */
#include "gadro/steady_flow.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "core/hull/symmetry.h"
#include "core/influence/steady_sources.h"
#include "core/run_log.h"
#include "core/side_by_side.h"

namespace gadro {

namespace {

/// STFBOD: source strengths, and velocities on the hull relative to it.
Status find_hull_flow(const EquationStores& stores, const core::SymmetryPlan& drift, core::PotentialRun& model) {
    core::Formulation formulation = model.formulation();
    // Changes a copy only; the model keeps its own radiation and diffraction for the waves.
    formulation.radiation = formulation.diffraction = false;
    const core::InfluenceModel influence{model.panels,        model.plan,  model.normals,
                                         model.surface_flags, model.depth, formulation};
    const core::Wave still{.period = -1, .K = -1, .k0 = -1, .depth = model.depth};
    Status status = core::WAVEGR(
        influence, stores.rankine, still, {},
        {.potential = stores.potential, .source = &stores.source, .velocity = &stores.velocity, .values = {}});
    if (!status.done()) return status;

    const auto panels = std::int64_t(model.panels.size());
    Matrix<cplx> sources(panels, 3), velocities(panels, 9);
    // `sources` holds the right-hand sides first, then SOLVE puts the strengths in their place,
    // and BVEL and the loop below read those. The three calls can't change order.
    core::RHSSET(drift, model.normals, model.surface_flags, {}, sources);
    core::Iterations iterations;
    status = core::SOLVE(drift, stores.source, {.radiation = true, .diffraction = false}, {sources, {}}, iterations);
    if (status.done()) status = core::BVEL(drift, stores.velocity, {sources, {}}, {velocities, {}});
    if (!status.done()) return status;

    for (std::int64_t j = 0; j < panels; ++j)
        for (int c = 0; c < 3; ++c) {
            // Taking off the hull's own motion leaves the velocity of the water relative to it.
            // Each mode has three neighbouring columns, so the y component of mode 1 is in column
            // 3 * 1 + 1 = 4.
            const Vec3 own = core::rigid_velocity(c, model.panels[j].centre);
            model.drift.source(j, c) = sources(j, c).real();
            for (int x = 0; x < 3; ++x)
                model.drift.hull_velocity(j, 3 * c + x) = velocities(j, 3 * c + x).real() - own[x];
        }
    return {};
}

/// STFWLN: potentials at the panels that carry the sides of the waterline.
Status find_waterline_flow(const core::SteadySources& sources, core::PotentialRun& model) {
    // Rows are counted by side, not by panel: a panel with two sides in the waterline fills two
    // rows. Only the first body is looked at.
    for (std::int64_t s = 0; const core::WaterlineSide& side : model.bodies[0].waterline) {
        const Vec3& p = model.panels[side.panel].centre;
        core::SteadyPoint flow;
        if (const Status status = sources.at(p, flow); !status.done()) return status;
        // The potential of a uniform flow of unit speed along axis c is the coordinate itself, so
        // this difference belongs to the flow relative to the hull.
        for (int c = 0; c < 2; ++c) model.drift.waterline_potential(s, c) = real(flow.potential[c] - p[c]);
        ++s;
    }
    return {};
}

/// FSDELZ: how far below the surface the flow is taken for its slope.
real depth_step(const std::vector<core::Panel>& panels) {
    double area = 0;
    for (const core::Panel& panel : panels) area += panel.area();
    // An eighth of the side of a square with the mean panel area: 100 panels of 4 in all have a
    // mean of 0.04, a side of 0.2 and a step of 0.025. The list must not be empty, since its size
    // is the divisor.
    return real(0.125 * std::sqrt(area / double(panels.size())));
}

/// Fills in the flow at panel `k` of the surface. Nothing flows through the surface, so the vertical velocity just
/// below it, at a depth of `step`, tells its slope.
Status find_flow(const core::SteadySources& sources, real step, std::int64_t k, core::DriftFlow& drift) {
    const Vec3& p = drift.surface[k].centre;
    core::SteadyPoint flow, below;
    Status status = sources.at({{p[0], p[1], 0}}, flow);
    // Is asked for only when the point on the surface succeeded. The columns below are filled
    // either way, so the caller has to go by the status.
    if (status.done()) status = sources.at({{p[0], p[1], -step}}, below);
    for (int c = 0; c < 3; ++c) {
        const auto mode = std::size_t(c);
        if (c < 2) drift.potential(k, c) = real(flow.potential[mode] - p[c]);
        for (int x = 0; x < 2; ++x) drift.velocity(k, 2 * c + x) = real(flow.velocity[mode][x]);
        // The difference quotient (w(0) - w(-step)) / step with w(0) = 0. With a step of 0.025 and
        // w = -0.05 below, the slope is 2.
        drift.curvature(k, c) = real(-below.velocity[mode][2] / step);
    }
    return status;
}

/// STFFSP, with some panels in each round.
Status find_surface_flow(const core::SteadySources& sources, core::PotentialRun& model) {
    core::DriftFlow& drift = model.drift;
    const real step = depth_step(model.panels);
    const auto panels = std::int64_t(drift.surface.size());
    constexpr std::int64_t share = 50;
    // Gives views into the columns of model.drift for the panels of one round, without copying.
    // `work` writes them out and `take` reads them back, so both use this one list: its order is
    // the layout of the file.
    const auto columns = [&](int round) {
        std::vector<std::span<real>> pieces;
        // The last round may be shorter: 120 panels make (120 + 49) / 50 = 3 rounds of 50, 50 and
        // 20. Without panels there are no rounds.
        const std::int64_t first = round * share, count = std::min(share, panels - first);
        for (Matrix<real>* flow : {&drift.potential, &drift.velocity, &drift.curvature})
            for (std::int64_t c = 0; c < flow->cols(); ++c)
                pieces.push_back(flow->col(c).subspan(std::size_t(first), std::size_t(count)));
        return pieces;
    };
    return core::side_by_side({.rounds = int((panels + share - 1) / share),
                               .work = [&](int round, records::File& result) -> Status {
                                   for (std::int64_t k = round * share; k < std::min(panels, (round + 1) * share); ++k)
                                       if (const Status status = find_flow(sources, step, k, drift); !status.done())
                                           return status;
                                   for (const std::span<real> piece : columns(round)) result.write(piece);
                                   return {};
                               },
                               .take = [&](int round, records::File& result) -> Status {
                                   // Puts the values where find_flow stores them; a short file
                                   // fails here instead of leaving part of the surface unfilled.
                                   for (const std::span<real> piece : columns(round))
                                       if (!result.read(piece))
                                           return core::failure(" Error reading scratch file of results");
                                   return {};
                               }});
}

}  // namespace

Status solve_steady_flow(const EquationStores& stores, core::PotentialRun& model) {
    // One plan serves the right-hand sides, the solution, the velocities and the evaluation of the
    // sources, so that all of them order the modes by symmetry alike.
    const core::SymmetryPlan drift = core::WDDMOD(model.plan);
    if (const Status status = find_hull_flow(stores, drift, model); !status.done()) return status;
    // Is built only now because the source strengths reach the model in find_hull_flow.
    const core::SteadySources sources{model, drift};
    if (const Status status = find_waterline_flow(sources, model); !status.done()) return status;
    return find_surface_flow(sources, model);
}

}  // namespace gadro
