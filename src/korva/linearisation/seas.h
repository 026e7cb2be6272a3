// The sea in which drag is linearised, for each heading: regular waves of given heights, or a wave spectrum.
//
// Motions and velocities are known at the waves of the run. In between their moduli are taken as linear: phases turn
// from wave to wave, the faster the farther from the axes. On a grid of 201 frequencies the variance of such a response
// is then a fixed form in its values x at the waves, sorted by frequency:
//
//     var = sum_i own_i |x_i|^2 + next_i |x_i| |x_(i+1)|
#pragma once

#include <complex>
#include <span>
#include <string_view>
#include <vector>

#include "base/status.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "numerics/spectra.h"

namespace korva {

struct RegularWave {
    real period = 0, height = 0;
};

/// Of a record without a period, or of no known kind: WAVESP refuses it, for it would be a calm sea without drag.
inline constexpr numerics::SpectrumType no_spectrum{};

struct HeadingSea {
    Sea kind{};
    real weight = 0;                         ///< of the heading in a short-crested sea; 1 for a long-crested one
    std::vector<RegularWave> regular_waves;  ///< by period
    numerics::WaveSpectrum spectrum{.type = no_spectrum};  ///< of all other seas
};
/// Headings count from 0. The store reports a record that it hasn't.
Status read_sea(int heading, HeadingSea& sea);

/// Height of the regular wave with a period: linear between those given, proportional to the period below the first and
/// none above the last.
real linearising_height(std::span<const RegularWave> given, real period);

/// Places of the frequencies in ascending order; equal ones keep theirs.
std::vector<int> by_frequency(std::span<const real> frequencies);

inline constexpr int spectral_points = 201;

struct SpectralWeights {
    std::vector<double> own, next;
    double m0 = 0;  ///< variance of the surface

    /// Variance of a response that is given as real and imaginary parts in steps of one.
    double variance(std::span<const real> re, std::span<const real> im) const;
    void scale(double factor);
};
/// `frequencies` ascend, and are two at least.
Status spectral_weights(const HeadingSea& sea, std::span<const real> frequencies, SpectralWeights& weights);

/// "`caller`: Stochastic linearisation needs two wave frequencies" when there are not two different ones.
Status need_two_frequencies(std::string_view caller, std::span<const real> frequencies);

/// Warns when much of a sea lies beyond the waves of the run. That part is lost; a Torsethaugen sea keeps its height,
/// in the waves that there are.
void warn_of_cut_seas(const Environment& environment);

}  // namespace korva
