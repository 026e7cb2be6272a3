/*
 * Finds the wave that the quadratic terms of the free-surface condition force for two incident
 * waves, and puts it on the hull. forced_wave adds or subtracts the wave number vectors and
 * divides the forcing by how far the pair's K is from that of a free wave of the same length.
 * INCPT2 takes this wave for each heading pair and splits its values on the panels among the
 * symmetry parts.
 */
#include "vizuv/secondorder/forced_wave.h"

#include <cmath>

namespace vizuv {

ForcedWave forced_wave(const core::PotentialRun& model, const WavePair& pair, const HeadingPair& headings) {
    const core::Wave &first = model.waves[pair.first], &second = model.waves[pair.second];
    const core::Heading &heading1 = model.headings[headings.first], &heading2 = model.headings[headings.second];
    const double sign = pair.kind == PairKind::sum ? 1 : -1;
    const double k1 = first.k0, k2 = second.k0, K1 = first.K, K2 = second.K;
    const double kx = k1 * heading1.cosine + sign * k2 * heading2.cosine,
                 ky = k1 * heading1.sine + sign * k2 * heading2.sine;
    const double k = std::hypot(kx, ky);

    ForcedWave forced{.wave = pair.wave};
    // Only k0 is replaced; K stays that of the pair's frequency, so the two do not obey the
    // dispersion relation.
    forced.wave.k0 = real(k);
    // Two equal waves against each other make the water heave everywhere at once: their sum runs nowhere.
    if (k > 0) forced.heading.cosine = real(kx / k), forced.heading.sine = real(ky / k);

    // Frequencies without 2 pi: the factor before the bracket has degree -1 in them and the
    // bracket degree 1, so the scale cancels.
    const double w1 = 1 / double(first.period), w2 = 1 / double(second.period), w = w1 + sign * w2;
    const double along = k1 * k2 * (double(heading1.cosine) * heading2.cosine + double(heading1.sine) * heading2.sine);
    const double forcing =
        w / (w1 * w2) *
        (w1 * (k2 * k2 - K2 * K2) + sign * w2 * (k1 * k1 - K1 * K1) + 2 * sign * w * (along - sign * K1 * K2));
    // K of a free wave of this length.
    const double free = pair.wave.deep() ? k : k * std::tanh(k * pair.wave.depth);
    // Two opposite waves in deep water with k and K of 1 and equal periods give a forcing of -16
    // for the sum; with a free K of 0 and a pair K of 4 the amplitude is -1.
    forced.amplitude = real(-sign / 4 * forcing / (free - pair.wave.K));
    return forced;
}

core::IncidentValues INCPT2(const core::PotentialRun& model, const core::SymmetryPlan& plan, const WavePair& pair) {
    const auto panels = std::int64_t(model.panels.size()), pairs = std::int64_t(pair.headings.size()),
               columns = pairs * std::int64_t(plan.parts.size());
    core::IncidentValues values{Matrix<cplx>(panels, columns), Matrix<cplx>(panels, columns)};
    for (std::int64_t n = 0; n < pairs; ++n) {
        const ForcedWave forced = forced_wave(model, pair, pair.headings[n]);
        // Happens for the sum of deep-water waves along one axis direction, where `along` equals
        // K1 * K2.
        if (forced.amplitude == 0) continue;
        for (std::int64_t i = 0; i < panels; ++i) {
            if (core::is_lid(model.surface_flags, i)) continue;
            const core::Panel& panel = model.panels[i];
            const core::IncidentVelocity wave = core::INCVEL(forced.wave, forced.heading, panel.centre, panel.normal());
            for (std::size_t p = 0; p < plan.parts.size(); ++p)
                for (const int component : plan.parts[p].components) {
                    const std::int64_t column = n + std::int64_t(p) * pairs;
                    values.potential(i, column) += forced.amplitude * wave.phi[component - 1];
                    values.normal_velocity(i, column) -= forced.amplitude * wave.normal[component - 1];
                }
        }
    }
    return values;
}

}  // namespace vizuv
