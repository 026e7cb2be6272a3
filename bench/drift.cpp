// Mean drift by momentum against one complex matrix product of the same size: the potentials of all modes and headings
// times as many directions as the drift needs.
#include <cblas.h>
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <random>
#include <vector>

#include "core/symmetry.h"
#include "timing.h"
#include "vizuv/drift/momentum_drift.h"

namespace {

/// A barge of 100 x 50 panels, twice as long as wide, with any potentials. The waves are so short that the drift needs
/// all 256 directions and comes to rest with them.
struct Barge {
    static constexpr int along = 100, across = 50, headings = 12;
    core::PotentialRun model;
    core::PeriodSolutions period;
    Matrix<cplx> motions;
    core::Wave wave{.period = 1, .K = 42, .k0 = 42, .depth = -1};

    Barge() {
        model.irad = model.idiff = 1;
        const int codes[] = {1, 2, 3, 4, 5, 6};
        model.plan = core::SYMSET(0, 0, codes, true);
        model.bodies.resize(1);
        for (int h = 0; h < headings; ++h) model.headings.emplace_back(real(30 * h));
        for (int i = 0; i < along; ++i)
            for (int j = 0; j < across; ++j) {
                const auto vertex = [&](int a, int b) {
                    return Vec3{{2 * real(a) / along - 1, real(b) / across - 0.5f, -0.02f}};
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
        if (!allocate(period, model)) std::abort();
        fill(period.radiation.potential), fill(period.diffraction.potential);
        motions.resize(6, headings);
        fill(motions);
    }
};

}  // namespace

int main() {
    const Barge barge;
    const int directions = 256, panels = int(barge.model.panels.size()), columns = 6 + Barge::headings;
    Matrix<cplx> potentials(panels, columns), waves(panels, directions), product(columns, directions);
    std::ranges::fill(potentials.values(), cplx(1, 2));
    std::ranges::fill(waves.values(), cplx(2, 1));
    const cplx one = 1, zero = 0;
    const double bare = median(41, [&] {
        cblas_cgemm(CblasColMajor, CblasTrans, CblasNoTrans, columns, directions, panels, &one, potentials.data(),
                    panels, waves.data(), panels, &zero, product.data(), columns);
    });
    const double drift = median(41, [&] { vizuv::DRFMOM(barge.model, barge.wave, barge.period, barge.motions, 2); });
    std::printf("%d panels, %d modes and headings: matrix product %.2f ms, DRFMOM %.2f ms, ratio %.2f\n", panels,
                columns, 1e3 * bare, 1e3 * drift, drift / bare);
}
