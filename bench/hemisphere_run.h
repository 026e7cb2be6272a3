// The hull that the benchmarks of gadro solve for.
#pragma once

#include "../tests/core/hemisphere.h"
#include "core/hull/hydrostatics.h"
#include "core/hull/symmetry.h"
#include "gadro/run.h"
#include "timing.h"

/// A floating hemisphere without planes of symmetry, in waves from 12 directions.
inline gadro::Run hemisphere_run(int rings, int sectors, int periods) {
    gadro::Run run;
    core::PotentialRun& model = run.model;
    const std::vector<core::PanelVertices> vertices = core::test::hemisphere(rings, sectors, false);
    model.irad = model.idiff = 1;
    model.bodies.resize(1);
    // Has to come before the loop, which fills panels and columns of normals by index and does not
    // append.
    check(core::allocate(model, std::int64_t(vertices.size()), 6));
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        core::PANGEO(vertices[i], core::PanelSize::diagonal, model.panels[i]);
        const Vec6 normal = core::rigid_normals(model.panels[i].centre, model.panels[i].normal());
        std::ranges::copy(normal.values(), model.normals.col(std::int64_t(i)).begin());
    }
    model.solver.method = core::SolverMethod::direct;
    // One unknown for each panel, as there are no planes of symmetry.
    model.solver.rows = int(vertices.size());
    model.plan = core::SYMSET(0, 0, std::array{1, 2, 3, 4, 5, 6}, true);
    for (int i = 0; i < 12; ++i) model.headings.emplace_back(real(30 * i));
    for (int i = 0; i < periods; ++i) {
        // K runs 0.25, 0.5, 0.75 and so on, to 4 for 16 periods. It does not depend on the number
        // of periods, so a longer run begins with the waves of a shorter one; drift_damping.cpp
        // subtracts two such runs.
        const real K = 0.25f * real(i + 1);
        // The period is 1 throughout, and the waves differ only in K and k0. The depth is left for
        // the caller to change.
        model.waves.push_back({.period = 1, .K = K, .k0 = K});
    }
    return run;
}
