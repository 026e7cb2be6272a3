#include "vizuv/secondorder/surface_forcing.h"

#include <algorithm>
#include <cmath>

#include "core/hull/symmetry.h"

namespace vizuv {
namespace {

/// A first-order wave along the waterline: its potential there and how it changes along the horizontal normal of the
/// hull.
struct WaterlineWave {
    Matrix<cplx> potential, slope;  ///< a row for each segment, columns as in SurfaceWaves
};

/// The hull moves with the water, and at the surface the vertical velocity is K times the potential: what is left of
/// the normal velocity is horizontal.
WaterlineWave waterline_wave(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, real K,
                             const FirstOrderFields& fields) {
    const core::SymmetryPlan& plan = model.plan;
    const std::vector<int>& codes = core::quadrants(plan);
    const int headings = fields.flow.headings;
    std::int64_t segments = 0;
    for (const HullGeometry& hull : hulls) segments += std::int64_t(hull.waterline.size());
    const std::int64_t columns = headings * std::int64_t(plan.parts.size());
    WaterlineWave wave{Matrix<cplx>(segments, columns), Matrix<cplx>(segments, columns)};

    std::int64_t row = 0;
    for (std::size_t b = 0; b < hulls.size(); ++b)
        for (const WaterlineSegment& segment : hulls[b].waterline) {
            const real nz = model.normals(model.first_mode(b) + 2, segment.panel);
            const real horizontal = std::sqrt(std::max(1 - nz * nz, real(0)));
            for (std::size_t p = 0; p < plan.parts.size(); ++p)
                for (int h = 0; h < headings; ++h) {
                    const std::int64_t column = h + std::int64_t(p) * headings;
                    cplx potential = 0, normal = 0;
                    for (std::size_t q = 0; q < codes.size(); ++q)
                        potential += core::image_sign(plan.parts[p].type, codes[q]) / real(codes.size()) *
                                     fields.flow.pressure(segment.panel, fields.flow.column(h, int(q)));
                    for (const int mode : plan.parts[p].modes)
                        if (model.radiation())
                            normal += model.normals(mode, segment.panel) * fields.motions(plan.solution[mode], h);
                    wave.potential(row, column) = potential;
                    // A panel that lies flat in the surface has no horizontal normal.
                    if (horizontal > 0) wave.slope(row, column) = K * (normal - nz * potential) / horizontal;
                }
            ++row;
        }
    return wave;
}

/// How the frequencies of a pair weigh its products.
struct Weights {
    real first, second;  ///< of the first wave times slopes of the second one, and the other way round
    real slopes, values;

    Weights(const core::PotentialRun& model, const WavePair& pair) {
        const core::Wave &a = model.waves[pair.first], &b = model.waves[pair.second];
        const double ratio = double(b.period) / a.period, Ka = a.K, Kb = b.K;
        const bool sum = pair.kind == PairKind::sum;
        // p = (wb + wa) / wb and q = (wa + wb) / wa, with minus for a difference.
        const double p = sum ? 1 + ratio : 1 - ratio, q = sum ? 1 + 1 / ratio : 1 - 1 / ratio;
        first = real(p), second = real(q), slopes = real(p + q);
        values = real(p * Kb * Kb + 2 * (p + q) * Ka * Kb + q * Ka * Ka);
    }
};

/// One column of a wave.
struct Column {
    const cplx *value, *x, *y;

    Column(const core::SurfaceFlow& flow, std::int64_t column)
        : value(&flow.value(0, column)), x(&flow.x(0, column)), y(&flow.y(0, column)) {}
    cplx along(std::int64_t i, real nx, real ny) const { return nx * x[i] + ny * y[i]; }
};

/// Where the products of two waves go. `sign` is 1 for the whole waves, -1 for the incident ones.
struct Target {
    cplx *value, *x, *y;
    real sign;
};

void add_areas(std::int64_t points, const Weights& w, const Column& a, const Column& b, const Target& to) {
    for (std::int64_t i = 0; i < points; ++i) {
        to.value[i] += to.sign * (w.values * a.value[i] * b.value[i] + w.slopes * (a.x[i] * b.x[i] + a.y[i] * b.y[i]));
        to.x[i] -= to.sign * (w.first * a.value[i] * b.x[i] + w.second * a.x[i] * b.value[i]);
        to.y[i] -= to.sign * (w.first * a.value[i] * b.y[i] + w.second * a.y[i] * b.value[i]);
    }
}

class SurfaceProducts {
public:
    SurfaceProducts(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls,
                    const core::SurfaceGrid& surface, const WavePair& pair, const FirstOrderFields& first,
                    const FirstOrderFields& second)
        : surface_(surface),
          first_(first.surface),
          second_(second.surface),
          weights_(model, pair),
          waterline_first_(waterline_wave(model, hulls, model.waves[pair.first].K, first)),
          waterline_second_(waterline_wave(model, hulls, model.waves[pair.second].K, second)) {
        for (const HullGeometry& hull : hulls)
            for (const WaterlineSegment& segment : hull.waterline) {
                const Vec3 n = model.panels[segment.panel].normal();
                const real horizontal = std::hypot(n[0], n[1]);
                normals_.push_back(horizontal > 0 ? 1 / horizontal * n : Vec3{});
            }
    }

    /// Adds the products of a column of each wave to a column of the forcing.
    void add(std::int64_t a, std::int64_t b, std::int64_t to, core::SurfaceFlow& forcing) const {
        const Target whole{&forcing.value(0, to), &forcing.x(0, to), &forcing.y(0, to), 1};
        Target incident = whole;
        incident.sign = -1;
        const Column total_a(first_.total, a), total_b(second_.total, b), incident_a(first_.incident, a),
            incident_b(second_.incident, b);
        add_areas(surface_.areas, weights_, total_a, total_b, whole);
        add_areas(surface_.areas, weights_, incident_a, incident_b, incident);
        for (std::int64_t i = surface_.areas; i < surface_.first_waterline(); ++i) {
            const core::SurfacePoint& p = surface_.points[i];
            whole.value[i] += across(i, total_a, total_b, p.nx, p.ny) - across(i, incident_a, incident_b, p.nx, p.ny);
        }
        for (std::size_t s = 0; s < normals_.size(); ++s) {
            const std::int64_t row = std::int64_t(s), i = surface_.first_waterline() + row;
            whole.value[i] += weights_.first * waterline_first_.potential(row, a) * waterline_second_.slope(row, b) +
                              weights_.second * waterline_first_.slope(row, a) * waterline_second_.potential(row, b) -
                              across(i, incident_a, incident_b, normals_[s][0], normals_[s][1]);
        }
    }

private:
    cplx across(std::int64_t i, const Column& a, const Column& b, real nx, real ny) const {
        return weights_.first * a.value[i] * b.along(i, nx, ny) + weights_.second * a.along(i, nx, ny) * b.value[i];
    }

    const core::SurfaceGrid& surface_;
    const SurfaceWaves &first_, &second_;
    const Weights weights_;
    const WaterlineWave waterline_first_, waterline_second_;
    std::vector<Vec3> normals_;  ///< horizontal ones of the waterline segments, out of the water
};

}  // namespace

core::SurfaceFlow FSFOR2(const core::PotentialRun& model, const core::SymmetryPlan& plan,
                         const std::vector<HullGeometry>& hulls, const core::SurfaceGrid& surface, const WavePair& pair,
                         const FirstOrderFields& first, const FirstOrderFields& second) {
    const auto pairs = std::int64_t(pair.headings.size()), headings = std::int64_t(first.flow.headings);
    core::SurfaceFlow forcing(surface.size(), pairs * std::int64_t(plan.parts.size()));
    if (surface.size() == 0) return forcing;
    const SurfaceProducts products(model, hulls, surface, pair, first, second);
    const std::vector<core::SymmetryPart>& parts = model.plan.parts;
    for (std::size_t c = 0; c < plan.parts.size(); ++c)
        for (std::size_t u = 0; u < parts.size(); ++u) {
            // Odd times odd is even: the classes of two factors give that of their product.
            const int partner = ((parts[u].type - 1) ^ (plan.parts[c].type - 1)) + 1;
            const auto v = std::ranges::find(parts, partner, &core::SymmetryPart::type);
            if (v == parts.end()) continue;
            for (std::int64_t n = 0; n < pairs; ++n)
                products.add(pair.headings[n].first + std::int64_t(u) * headings,
                             pair.headings[n].second + (v - parts.begin()) * headings, n + std::int64_t(c) * pairs,
                             forcing);
        }
    return forcing;
}

}  // namespace vizuv
