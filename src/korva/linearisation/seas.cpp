/*
 * Turns the stored sea of a heading into numbers with which drag can be linearised. read_sea fills
 * a HeadingSea with either regular waves, sorted by period as linearising_height needs them, or
 * the description of a spectrum. spectral_weights spreads the energy of that spectrum over the
 * waves of the run, and SpectralWeights::variance then gives the variance of a response without
 * going back to the grid. The remaining functions sort frequencies, ask for two different ones,
 * and warn when the run's waves miss much of the sea.
 */
#include "korva/linearisation/seas.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <string>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/store/angles.h"
#include "korva/store/limits.h"

namespace korva {

namespace {

Status read_regular_waves(std::span<const real> words, std::vector<RegularWave>& waves) {
    const int count = datamanager::whole(words[sea::regular_waves]);
    if (count < 1) return frame::refused({"MSLAD2: No wave heights found"});
    // Tested before the loop, for the count sets how far into `words` it reads.
    if (count > most_regular_waves) return frame::refused({"MSLAD2: Too many wave heights, NPAIR = $$$$"}, {count});
    for (int i = 0; i < count; ++i) {
        const int at = sea::first_regular_wave + 2 * i;
        waves.push_back({.period = words[at], .height = words[at + 1]});
    }
    std::ranges::stable_sort(waves, {}, &RegularWave::period);
    return {};
}

numerics::SpectrumType type_of(Sea kind) {
    using enum numerics::SpectrumType;
    switch (kind) {
        case Sea::two_peaks:
            return torsethaugen;
        case Sea::pierson_moskowitz:
            return pierson_moskowitz;
        case Sea::jonswap:
            return jonswap;
        case Sea::regular:
            break;
    }
    // Reached by regular seas and by a stored kind that matches no case.
    return no_spectrum;
}

numerics::WaveSpectrum spectrum(Sea kind, std::span<const real> words) {
    numerics::WaveSpectrum s;
    s.type = words[sea::period] > 0 ? type_of(kind) : no_spectrum;
    s.hs = words[sea::height];
    // This type takes its peak as an angular frequency: 10 s give 0.628 rad/s. The others take the
    // period itself.
    if (kind == Sea::two_peaks)
        s.omega_p = two_pi / words[sea::period];
    else
        s.t = words[sea::period];
    s.gamma = words[sea::gamma];
    s.sigma_a = words[sea::sigma_a];
    s.sigma_b = words[sea::sigma_b];
    s.g = REACOM(Real::gravity);
    return s;
}

}  // namespace

Status read_sea(int heading, HeadingSea& found) {
    std::array<real, sea::words> words{};
    if (Status s = PGHYD(Get::record, Record::seas, {heading + 1}, words); !s.done()) return s;
    // Cleared only after a good read: no waves of an earlier heading stay, and a failed read
    // leaves `found` as it was.
    found = {};
    found.kind = Sea(datamanager::whole(words[sea::kind]));
    found.weight = words[sea::weight];
    if (found.kind == Sea::regular) return read_regular_waves(words, found.regular_waves);
    found.spectrum = spectrum(found.kind, words);
    return {};
}

real linearising_height(std::span<const RegularWave> given, real period) {
    constexpr real rounding = 1.0e-5f;
    const RegularWave &first = given.front(), &last = given.back();
    // A first wave of 8 s and 4 m gives 3 m at 6 s.
    if (period < first.period) return first.height * period / first.period;
    // Rounding may put a period just past the last one given. For a last period of 12 s, up to
    // 12.00012 s still gets its height.
    if (period >= last.period) return period <= last.period * (1 + rounding) ? last.height : 0;
    // The first period beyond the wanted one, so b.period > a.period even where given periods
    // repeat. The two tests above make sure that both neighbours exist.
    const auto above = std::ranges::upper_bound(given, period, {}, &RegularWave::period);
    const RegularWave &a = above[-1], &b = *above;
    return a.height + (period - a.period) * (b.height - a.height) / (b.period - a.period);
}

std::vector<int> by_frequency(std::span<const real> frequencies) {
    std::vector<int> order(frequencies.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](int i) { return frequencies[i]; });
    return order;
}

double SpectralWeights::variance(std::span<const real> re, std::span<const real> im) const {
    const auto modulus = [&](std::size_t i) { return std::sqrt(re[i] * re[i] + im[i] * im[i]); };
    const std::size_t last = own.size() - 1;
    double sum = 0;
    real here = modulus(0);
    for (std::size_t i = 0; i < last; ++i) {
        const real there = modulus(i + 1);
        sum += here * (own[i] * here + next[i] * there);
        here = there;
    }
    return sum + own[last] * here * here;
}

void SpectralWeights::scale(double factor) {
    for (std::vector<double>* weights : {&own, &next})
        for (double& w : *weights) w *= factor;
    // Weights and m0 are proportional to energy, so a factor on the wave height has to come in
    // squared.
    m0 *= factor;
}

Status spectral_weights(const HeadingSea& sea, std::span<const real> frequencies, SpectralWeights& weights) {
    std::array<real, spectral_points> grid{}, density{};
    numerics::EQGRID(frequencies.back(), frequencies.front(), grid);
    if (const Status s = numerics::WAVESP(sea.spectrum, grid, density).status; s.failed()) return s;

    weights = {};
    weights.own.resize(frequencies.size());
    weights.next.resize(frequencies.size());
    const double step = (double(grid.back()) - grid.front()) / (spectral_points - 1);
    std::size_t i = 0;  // the grid point lies between the waves i and i + 1
    for (int j = 0; j < spectral_points; ++j) {
        while (i + 2 < frequencies.size() && grid[j] >= frequencies[i + 1]) ++i;
        const double width = double(frequencies[i + 1]) - frequencies[i];
        // Clamped, for rounding can put the ends of the grid just outside the waves.
        const double t = width > 0 ? std::clamp((grid[j] - frequencies[i]) / width, 0.0, 1.0) : 0;
        const double energy = density[j] * step;
        // The square of (1 - t)|a| + t|b|, term by term. Energy 1 halfway between two waves gives
        // 0.25 to each `own` and 0.5 to `next`; moduli 2 and 4 then make 1 + 4 + 4 = 9, the square
        // of 3.
        weights.own[i] += energy * (1 - t) * (1 - t);
        weights.own[i + 1] += energy * t * t;
        weights.next[i] += 2 * energy * t * (1 - t);
        weights.m0 += energy;
    }
    return {};
}

Status need_two_frequencies(std::string_view caller, std::span<const real> frequencies) {
    // An empty list has no maximum, so emptiness is tested first.
    if (!frequencies.empty() && std::ranges::max(frequencies) > std::ranges::min(frequencies)) return {};
    return frame::refused({std::string(caller) + ": Stochastic linearisation needs two wave frequencies"});
}

void warn_of_cut_seas(const Environment& environment) {
    // Height goes with the root of energy: sqrt(0.8) = 0.89.
    constexpr real enough = 0.8f;               // then heights are right within 10 %
    std::array<real, 2000> whole{}, density{};  // all waves that a wind raises
    numerics::EQGRID(10, 0.05f, whole);
    const auto [low, high] = std::ranges::minmax(environment.frequencies);
    real least = 1;
    for (int heading = 0; heading < int(environment.headings.size()); ++heading) {
        HeadingSea sea;
        // The step that needs the sea tells of failures.
        if (!read_sea(heading, sea).done() || numerics::WAVESP(sea.spectrum, whole, density).status.failed()) return;
        double sum = 0, within = 0;
        for (std::size_t i = 0; i < whole.size(); ++i) {
            sum += density[i];
            if (whole[i] >= low && whole[i] <= high) within += density[i];
        }
        // The equal steps cancel in the ratio. A calm sea is left out, and the worst heading
        // decides.
        if (sum > 0) least = std::min(least, real(within / sum));
    }
    if (least < enough)
        frame::warn({"THE RUN'S WAVES OF $$$.$$ TO $$$.$$ S HAVE ONLY $$$ PERCENT OF THE SEA.",
                     "DAMPING LINEARISED IN THEM IS THAT OF ANOTHER SEA."},
                    {two_pi / high, two_pi / low, int(std::lround(100 * least))});
}

}  // namespace korva
