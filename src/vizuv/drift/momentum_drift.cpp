// With T(t) the Kochin function of all that a body in waves of one heading sends towards t, pairs of headings i and j
// have the mean drift
//
//     force    C1 mean of T_i conj(T_j) (cos t, sin t)  +  what the sent waves take from the incident ones
//     moment  -i B0 mean of conj(T_j) T_i' - T_i conj(T_j')  +  the same
//
// The second terms depend on the waves that go back to where the incident ones come from. Means are taken over all
// directions, by a trapezoidal rule whose step is halved until they no longer change.
#include "vizuv/drift/momentum_drift.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/run_log.h"
#include "vizuv/farfield/kochin.h"
#include "vizuv/run.h"

namespace vizuv {
namespace {

constexpr cplxd imaginary{0, 1};
constexpr int first_test = 3, last_level = 12;  // 8 and 4096 directions
constexpr double tolerance = 1e-4;

struct Constants {
    double A0, B0, C1, D0;

    explicit Constants(const core::Wave& wave) {
        const double k = wave.k0, K = wave.K, h = wave.depth;
        A0 = wave.deep() ? 0.25 : 0.25 * k / K;
        // A0 / 2 times dk/dK = k / (K + h (k^2 - K^2)), which is 1 in deep water.
        B0 = wave.deep() ? 0.125 : 0.5 * A0 * k * h / (k * k * h * h + K * h - K * h * K * h);
        C1 = 2 * k * B0;
        D0 = A0 / k;
    }
};

/// Kochin function of diffraction and motions together: a row for each heading, a column for each direction.
struct Disturbance {
    Matrix<cplx> value, slope;
};

Disturbance disturbance(const WaveSources& sources, real K, const Matrix<cplx>& motions,
                        std::span<const core::Heading> directions) {
    KochinFunctions f = sources.DRFKOC(directions);
    const auto add_motions = [&](Matrix<cplx>& total, const Matrix<cplx>& radiation) {
        for (std::int64_t d = 0; d < total.cols(); ++d)
            for (std::int64_t h = 0; h < total.rows(); ++h)
                for (std::int64_t s = 0; s < radiation.rows(); ++s) total(h, d) += K * motions(s, h) * radiation(s, d);
    };
    add_motions(f.diffraction, f.radiation);
    add_motions(f.diffraction_slope, f.radiation_slope);
    return {std::move(f.diffraction), std::move(f.diffraction_slope)};
}

/// The new directions of a level, between those of the levels before.
std::vector<core::Heading> level_directions(int level) {
    if (level == 0) return {core::Heading(0)};
    const int count = 1 << (level - 1);
    std::vector<core::Heading> directions;
    for (int k = 0; k < count; ++k) directions.emplace_back(real((k + 0.5) * 360 / count));
    return directions;
}

/// What a pair of headings sums over all directions: the products times cosine and sine, and the turning one. `size`
/// has the absolute values of what is multiplied, which don't cancel each other.
struct Products {
    Vec3cd sum;
    Vec3d size;
};

struct Means {
    Vec3cd mean;
    Vec3d size;

    void refine(const Products& products, double weight) {
        before_ = mean;
        mean = 0.5 * mean + weight * products.sum;
        size = 0.5 * size + weight * products.size;
    }
    /// Whether the last level changed mean `i` by more than the tolerance.
    bool moved(int i) const { return std::abs(mean[i] - before_[i]) > tolerance * size[i]; }
    bool converged() const { return !moved(0) && !moved(1) && !moved(2); }

private:
    Vec3cd before_;
};

Products products(const Disturbance& t, std::span<const core::Heading> directions, HeadingPair pair) {
    Products all;
    for (std::size_t k = 0; k < directions.size(); ++k) {
        const auto d = std::int64_t(k);
        const cplxd a = t.value(pair.first, d), c = std::conj(cplxd(t.value(pair.second, d)));
        const cplxd da = t.slope(pair.first, d), dc = std::conj(cplxd(t.slope(pair.second, d)));
        all.sum += {{a * c * double(directions[k].cosine), a * c * double(directions[k].sine), c * da - a * dc}};
        all.size += {{std::abs(a * c), std::abs(a * c), std::abs(c * da) + std::abs(a * dc)}};
    }
    return all;
}

void report(HeadingPair pair, const Means& means) {
    for (int i = 0; i < 3; ++i) {
        if (!means.moved(i)) continue;
        core::ERRMSG(std::string(core::doubt::momentum[i].text) + " for headings I=", pair.first + 1);
        core::ERRMSG(std::string(51, ' ') + "and J=", pair.second + 1);
    }
}

}  // namespace

DriftForces DRFMOM(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions,
                   const Matrix<cplx>& motions, int option) {
    const std::vector<core::Heading> headings = result_columns(model.headings);
    const std::vector<HeadingPair> pairs = heading_pairs(option, int(headings.size()));
    const WaveSources sources(model, wave, solutions);
    std::vector<Means> means(pairs.size());
    // Behind these only rounding is left. In long waves, which a hull hardly disturbs, it is above the tolerance.
    const double enough = std::max(256., directions_needed(model, wave.k0));
    bool converged = false;
    for (int level = 0; level <= last_level && !converged; ++level) {
        const std::vector<core::Heading> directions = level_directions(level);
        const Disturbance t = disturbance(sources, wave.K, motions, directions);
        for (std::size_t p = 0; p < pairs.size(); ++p)
            means[p].refine(products(t, directions, pairs[p]), std::ldexp(1., -level));
        converged =
            std::ldexp(1., level) >= enough || (level >= first_test && std::ranges::all_of(means, &Means::converged));
    }
    if (!converged)
        for (std::size_t p = 0; p < pairs.size(); ++p) report(pairs[p], means[p]);

    const Constants c(wave);
    Disturbance back;  // the column of a heading is where it comes from
    if (model.diffraction()) {
        std::vector<core::Heading> directions = headings;
        for (core::Heading& d : directions) d.sine = -d.sine, d.cosine = -d.cosine;
        back = disturbance(sources, wave.K, motions, directions);
    }
    DriftForces result;
    result.force.resize(3, std::int64_t(pairs.size()));
    for (std::size_t p = 0; p < pairs.size(); ++p) {
        const auto [i, j] = pairs[p];
        const Vec3cd& mean = means[p].mean;
        Vec3cd force{{c.C1 * mean[0], c.C1 * mean[1], -imaginary * c.B0 * mean[2]}};
        if (model.diffraction()) {
            const core::Heading &a = headings[i], &b = headings[j];
            const cplxd from_a = -imaginary * c.A0 * std::conj(cplxd(back.value(j, i))),
                        from_b = imaginary * c.A0 * cplxd(back.value(i, j));
            force[0] += from_a * double(a.cosine) + from_b * double(b.cosine);
            force[1] += from_a * double(a.sine) + from_b * double(b.sine);
            force[2] -= c.D0 * (std::conj(cplxd(back.slope(j, i))) + cplxd(back.slope(i, j)));
        }
        for (int r = 0; r < 3; ++r) result.force(r, std::int64_t(p)) = cplx(force[r]);
    }
    return result;
}

}  // namespace vizuv
