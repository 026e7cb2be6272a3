// The body that the benchmarks of vizuv compute with.
#pragma once

#include <random>

#include "core/hull/panels.h"
#include "core/hull/symmetry.h"
#include "core/potential_run.h"
#include "timing.h"

/// A barge twice as long as wide whose 100 x 50 panels are the whole of it or, with planes of symmetry, a quarter. Its
/// normals, solutions and motions are any.
struct Barge {
    static constexpr int along = 100, across = 50, headings = 12;
    core::PotentialRun model;
    core::PeriodSolutions solutions;
    Matrix<cplx> motions{6, headings};

    explicit Barge(bool planes) {
        model.irad = model.idiff = model.isor = 1;
        const int codes[] = {1, 2, 3, 4, 5, 6};
        model.plan = core::SYMSET(planes, planes, codes, true);
        model.bodies.resize(1);
        for (int h = 0; h < headings; ++h) model.headings.emplace_back(real(30 * h));
        const real length = planes ? 1 : 2, x0 = planes ? 0 : 1;
        for (int i = 0; i < along; ++i)
            for (int j = 0; j < across; ++j) {
                const auto vertex = [&](int a, int b) {
                    return Vec3{{length * real(a) / along - x0, length / 2 * real(b) / across - x0 / 2, -0.02f}};
                };
                core::PANGEO({vertex(i, j), vertex(i, j + 1), vertex(i + 1, j + 1), vertex(i + 1, j)},
                             core::PanelSize::diagonal, model.panels.emplace_back());
            }

        std::mt19937 random(1);
        std::normal_distribution<real> value;
        const auto fill = [&](Matrix<cplx>& m) {
            for (cplx& x : m.values()) x = {value(random), value(random)};
        };
        model.normals.resize(6, std::int64_t(model.panels.size()));
        for (real& x : model.normals.values()) x = value(random);
        check(allocate(solutions, model));
        for (core::Solutions* s : {&solutions.radiation, &solutions.diffraction}) fill(s->potential), fill(s->source);
        fill(motions);
    }
};
