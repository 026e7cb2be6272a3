// Mean drift by momentum against one complex matrix product of the same size: the potentials of all modes and headings
// times as many directions as the drift needs.
#include <cblas.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>
#include <vector>

#include "barge.h"
#include "timing.h"
#include "vizuv/drift/momentum_drift.h"

int main() {
    const Barge barge(false);
    // So short that the drift needs 256 directions and comes to rest with them.
    const core::Wave wave{.period = 1, .K = 42, .k0 = 42, .depth = -1};
    const int directions = 256, panels = int(barge.model.panels.size()), columns = 6 + Barge::headings;
    Matrix<cplx> potentials(panels, columns), waves(panels, directions), product(columns, directions);
    std::ranges::fill(potentials.values(), cplx(1, 2));
    std::ranges::fill(waves.values(), cplx(2, 1));
    const cplx one = 1, zero = 0;
    const double bare = median(41, [&] {
        cblas_cgemm(CblasColMajor, CblasTrans, CblasNoTrans, columns, directions, panels, &one, potentials.data(),
                    panels, waves.data(), panels, &zero, product.data(), columns);
    });
    const double drift = median(41, [&] { vizuv::DRFMOM(barge.model, wave, barge.solutions, barge.motions, 2); });
    std::printf("%d panels, %d modes and headings: matrix product %.2f ms, DRFMOM %.2f ms, ratio %.2f\n", panels,
                columns, 1e3 * bare, 1e3 * drift, drift / bare);
}
