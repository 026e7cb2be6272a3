/*
 * Computes the waves of one period on the free surface and integrates their products with a
 * forcing. FSPOT1 sums the components of the incident wave into a column for each heading and
 * symmetry part, copies them into the total, and has the influence evaluate what the source
 * strengths on the hull make there. FSQSUM takes such columns, matches those of flow and forcing
 * by the type of their part, and sums weighted products over the points. The sums run in single
 * precision within a block and in double precision across blocks.
 */
#include "vizuv/secondorder/surface_waves.h"

#include <algorithm>

#include "core/incident_wave.h"
#include "numerics/lapack.h"

namespace vizuv {
namespace {

core::SurfaceFlow incident_waves(const core::PotentialRun& model, const core::SurfaceGrid& surface,
                                 const core::Wave& wave) {
    const auto headings = std::int64_t(model.headings.size());
    core::SurfaceFlow flow(surface.size(), model.heading_columns() * std::int64_t(model.plan.parts.size()));
    if (!model.diffraction()) return flow;
    for (std::int64_t i = 0; i < surface.size(); ++i)
        for (std::int64_t h = 0; h < headings; ++h) {
            const core::SurfacePoint& p = surface.points[i];
            const core::IncidentWave at = core::INCWAV(wave, model.headings[h], {{p.x, p.y, 0}});
            for (std::size_t part = 0; part < model.plan.parts.size(); ++part)
                for (const int component : model.plan.parts[part].components) {
                    // Components count from 1, the arrays of INCWAV from 0. A part can have
                    // several components, so their values add up in one column.
                    const auto c = std::size_t(component - 1);
                    // With 3 headings, heading 1 of part 1 goes to column 1 + 1 * 3 = 4.
                    const std::int64_t column = h + std::int64_t(part) * headings;
                    flow.value(i, column) += at.phi[c];
                    flow.x(i, column) += at.gradient[c][0];
                    flow.y(i, column) += at.gradient[c][1];
                }
        }
    return flow;
}

}  // namespace

SurfaceWaves FSPOT1(const core::PotentialRun& model, const core::SurfaceGrid& surface,
                    const core::SurfaceInfluence& influence, const core::Wave& wave, const core::GreenDepth& depth,
                    MatrixView<const cplx> strengths) {
    SurfaceWaves waves;
    waves.incident = incident_waves(model, surface, wave);
    // The copy has to come before `evaluate`, which gets `waves.total` through `hull`.
    waves.total = waves.incident;
    const std::vector<core::PartColumns> parts = core::heading_columns(model.plan, model.heading_columns());
    const core::FromHull hull{strengths, parts, waves.total};
    influence.evaluate(wave, depth, &hull, nullptr);
    return waves;
}

Matrix<cplx> FSQSUM(const core::SurfaceGrid& surface, const SurfaceColumns& flow, const SurfaceColumns& forcing) {
    constexpr std::int64_t block = 512;  // so few products keep single precision
    std::int64_t pairs = 0;
    for (const core::PartColumns& part : forcing.parts) pairs = std::max(pairs, part.count);
    // Sized for the part with the most heading pairs. Flow columns whose part has no forcing get
    // nothing added.
    Matrix<cplxd> sums(flow.at.value.cols(), pairs);
    Matrix<cplx> weighted;
    for (const core::PartColumns& f : flow.parts) {
        const auto part = std::ranges::find(forcing.parts, f.type, &core::PartColumns::type);
        if (part == forcing.parts.end()) continue;
        for (std::int64_t first = 0; first < surface.size(); first += block) {
            const std::int64_t rows = std::min(block, surface.size() - first);
            Matrix<cplx> sum(f.count, part->count);
            // The areas come first among the points. With 700 areas, the block at 512 uses 188
            // rows for slopes, and the block at 1024 uses none, as -324 is clamped to 0.
            for (const auto& values : {&core::SurfaceFlow::value, &core::SurfaceFlow::x, &core::SurfaceFlow::y}) {
                // Lines have no slopes.
                const std::int64_t used = values == &core::SurfaceFlow::value
                                              ? rows
                                              : std::clamp<std::int64_t>(surface.areas - first, 0, rows);
                weighted.resize(used, f.count);
                for (std::int64_t c = 0; c < f.count; ++c)
                    for (std::int64_t i = 0; i < used; ++i)
                        weighted(i, c) = surface.points[first + i].weight * (flow.at.*values)(first + i, f.first + c);
                // A plain transpose: neither factor is conjugated here.
                numerics::add_product(1, CblasTrans, weighted,
                                      (forcing.at.*values).view().block(first, part->first, used, part->count), sum);
            }
            for (std::int64_t b = 0; b < part->count; ++b)
                for (std::int64_t c = 0; c < f.count; ++c) sums(f.first + c, b) += cplxd(sum(c, b));
        }
    }
    Matrix<cplx> result(sums.rows(), sums.cols());
    std::ranges::transform(sums.values(), result.values().begin(), [](cplxd v) { return cplx(v); });
    return result;
}

}  // namespace vizuv
