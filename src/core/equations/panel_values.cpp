/*
 * Loops over panels and columns that prepare right-hand sides and tidy results around a solve. Lid
 * panels are told apart by their flags: they get zero or the lid condition, the others the
 * normals.
 */
#include "core/equations/panel_values.h"

#include <algorithm>
#include <cmath>

namespace core {

namespace {

void clear_lid(MatrixView<cplx> values, std::span<const int> flags) {
    for (std::int64_t c = 0; c < values.cols; ++c)
        for (std::int64_t j = 0; j < values.rows; ++j)
            if (is_lid(flags, j)) values(j, c) = 0;
}

}  // namespace

void ZROPAN(const PanelValues& values, std::span<const int> flags) {
    clear_lid(values.radiation, flags);
    clear_lid(values.diffraction, flags);
}

bool all_finite(std::span<const cplx> values) {
    return std::ranges::all_of(values, [](cplx v) { return std::isfinite(v.real()) && std::isfinite(v.imag()); });
}

void CXADD(MatrixView<cplx> target, MatrixView<const cplx> source) {
    for (std::int64_t c = 0; c < target.cols; ++c)
        for (std::int64_t j = 0; j < target.rows; ++j) target(j, c) += source(j, c);
}

// When `rhs` is also the potential, this works in place only as long as no waterline panel is
// itself a lid panel set earlier in the loop.
void set_lid(const LidCondition& lid, MatrixView<cplx> rhs) {
    for (std::int64_t c = 0; c < rhs.cols; ++c)
        for (const LidPanel& p : lid.panels) rhs(p.panel, c) = -lid.K * lid.potential(p.waterline, c);
}

void RHSSET(const SymmetryPlan& plan, MatrixView<const real> normals, std::span<const int> flags,
            const LidCondition& lid, MatrixView<cplx> rhs) {
    // Leaves zero on flagged panels that the lid's list does not name.
    clear_lid(rhs, flags);
    set_lid(lid, rhs);  // before the normals take the place of the potentials that it reads
    for (int c = 0; c < plan.solutions(); ++c)
        for (std::int64_t j = 0; j < rhs.rows; ++j)
            if (!is_lid(flags, j)) rhs(j, c) = normals(plan.mode[c], j);
}

}  // namespace core
