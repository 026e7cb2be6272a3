// Wave spectra S(w) over angular frequency, spectral moments, and response spectra.
//
// Pierson-Moskowitz and JONSWAP shapes are functions of f = w / w_p; the JONSWAP ones are normalised by the integrals
// of the shape. The Torsethaugen spectra have two peaks, one for wind sea and one for swell. Periods in s, frequencies
// in rad/s. WAVESP takes heights in the unit of length that `g` has, and gives ordinates in its square times s; the
// parts of the Torsethaugen spectra take metres.
#pragma once

#include <array>
#include <span>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace numerics {

/// Spectrum codes, with the fields of WaveSpectrum that each one reads besides `g`.
enum class SpectrumType {
    pierson_moskowitz = 1,     // hs, t (zero-upcrossing)
    jonswap = 2,               // hs, t (zero-upcrossing), gamma, sigmas
    torsethaugen = 3,          // hs, omega_p; each peak scaled to its own height on the frequencies given
    mean_period = 4,           // hs, t (mean)
    torsethaugen_simple = 5,   // hs, omega_p; analytic amplitude
    torsethaugen_even = 6,     // as 5, on equal steps from the first frequency to the last
    wind_speed = 11,           // wind
    jonswap_alpha = 12,        // alpha, omega_p, gamma, sigmas
    jonswap_peak_period = 22,  // hs, t (peak), gamma, sigmas
};

struct WaveSpectrum {
    SpectrumType type = SpectrumType::pierson_moskowitz;
    real hs = 0;                            // significant wave height
    real t = 0;                             // period, which one depends on the type
    real alpha = 0;                         // JONSWAP constant
    real omega_p = 0;                       // peak frequency
    real wind = 0;                          // wind speed in m/s
    real gamma = 1;                         // peak enhancement
    real sigma_a = 0.07f, sigma_b = 0.09f;  // peak width below and above the peak
    real g = 9.81f;
};

/// What the type does not take as given comes back computed; the rest is as in the input. `t` is the zero-upcrossing
/// period except for mean_period and wind_speed.
struct SpectrumMeasures {
    Status status;  // -1 for an unknown type
    real hs = 0, t = 0, alpha = 0, omega_p = 0;
};

/// Ordinates of a spectrum at the frequencies `omega`.
SpectrumMeasures WAVESP(const WaveSpectrum& spectrum, std::span<const real> omega, std::span<real> s);

/// n equal steps from `lower` to `upper`, both included.
void EQGRID(real upper, real lower, std::span<real> x);

struct SpectralMoments {
    double m0 = 0, m1 = 0, m2 = 0, m4 = 0;
    double hs = 0;   // 4 sqrt(m0)
    double tz = 0;   // 2 pi sqrt(m0 / m2)
    double eps = 0;  // spectral width, sqrt(1 - m2^2 / (m0 m4))
};

/// Moments by the trapezoid rule over `x`, weighted with the frequencies `w`.
SpectralMoments SPMOMS(std::span<const real> x, std::span<const real> w, std::span<const real> s);

/// Scales a spectrum with the peak period `tp` to the height `hs`, and returns its zero-upcrossing period.
real SPSCAL(std::span<const real> omega, real hs, real tp, std::span<real> s);

/// One peak of the general spectral shape f^-n exp(-(n/m) f^-m) with peak enhancement.
struct SpectralPeak {
    double hs = 0, tp = 0, gamma = 1, n = 4, m = 4, g0 = 0;  // g0 normalises the shape
};
using TwoPeaks = std::array<SpectralPeak, 2>;  // the peak with the given period, and the secondary one

/// Torsethaugen's parameters, general and simplified, from the significant height and the peak period.
TwoPeaks TWOPR3(double hs, double tp, double g);
TwoPeaks TWOPR5(double hs, double tp, double g);

/// Adds a peak to `s`, with its analytic amplitude or as the bare shape.
void PEAKSP(const SpectralPeak& peak, bool analytic_amplitude, std::span<const real> omega, std::span<real> s);

enum class FrequencyUnit { hertz = 0, rad_per_second = 1 };

/// The simplified two-peak spectrum with its analytic amplitude at the frequencies first, first + step, ...
void TWOPKS(FrequencyUnit unit, real g, real hs, real tp, real first, real step, std::span<real> s);

/// How TFMODS forms its values.
enum class Modulus { magnitude, squared, real_part };

/// Moduli of the transfer function re + i im, last one first if `reversed`.
void TFMODS(std::span<const real> re, std::span<const real> im, std::span<real> modulus,
            Modulus kind = Modulus::magnitude, bool reversed = false);

/// Linear interpolation of y(x), such as a column of a transfer function, onto an equally spaced grid; 0 outside the
/// range of `x`.
void INTPEQ(std::span<const real> x, std::span<const real> y, std::span<const real> grid, std::span<real> on_grid);

/// Response spectrum: `wave` on an equally spaced grid times the square of the transfer function h(x).
void SPINTP(std::span<const real> x, std::span<const real> h, std::span<const real> grid, std::span<const real> wave,
            std::span<real> response);

}  // namespace numerics
