#include "numerics/spectra.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "numerics/constants.h"
#include "numerics/quadrature.h"
#include "numerics/special_functions.h"

namespace numerics {
namespace {

constexpr double pi = std::numbers::pi;

double squared(double x) { return x * x; }

/// exp(-(f - 1)^2 / (2 sigma^2)): 1 at the peak, fading to both sides.
double peak_share(double f, double sigma) { return std::exp(-0.5 * squared((f - 1) / sigma)); }

// Single-peak spectra ----------------------------------------------------------------------------------------------

/// amplitude f^-5 exp(-decay f^-4) with f = w / w0; 0 for f below 0.1.
void pierson_moskowitz(double amplitude, double decay, double w0, std::span<const real> omega, std::span<real> s) {
    for (std::size_t i = 0; i < omega.size(); ++i) {
        const double f = omega[i] / w0;
        s[i] = f < 0.1 ? 0 : real(amplitude * std::exp(-decay / std::pow(f, 4)) / std::pow(f, 5));
    }
}

/// Moments 0 and 2 over f of the JONSWAP shape f^-5 exp(-1.25 f^-4) gamma^q.
struct JonswapIntegrals {
    double gamma = 0, sigma_a = 0, sigma_b = 0;
    double i1 = 0, i2 = 0;
};

/// Gauss points from f = 0.6 to 4, and the Pierson-Moskowitz tail beyond in closed form. The integrals of the last
/// shape are kept: the drag linearisation asks for the same spectrum over and over.
const JonswapIntegrals& jonswap_integrals(double gamma, double sigma_a, double sigma_b) {
    thread_local JonswapIntegrals last;
    const auto near = [](double x, double y) { return std::abs(x - y) < 1.0e-5; };
    if (last.i1 > 0 && near(gamma, last.gamma) && near(sigma_a, last.sigma_a) && near(sigma_b, last.sigma_b))
        return last;

    static const GaussRule rule = GAUSSQ(GaussKind::legendre, 60);
    last = {gamma, sigma_a, sigma_b, 0.2 * -std::expm1(-0.0048828125), 0.031199211875597637};
    for (std::size_t k = 0; k < rule.nodes.size(); ++k) {
        const double f = 1.7 * rule.nodes[k] + 2.3;
        const double q = peak_share(f, f < 1 ? sigma_a : sigma_b);
        const double shape = 1.7 * rule.weights[k] * std::exp(std::log(gamma) * q - 1.25 / std::pow(f, 4));
        last.i1 += shape / std::pow(f, 5);
        last.i2 += shape / std::pow(f, 3);
    }
    return last;
}

void jonswap(const WaveSpectrum& in, SpectrumMeasures& out, std::span<const real> omega, std::span<real> s) {
    const auto& [gamma, sigma_a, sigma_b, i1, i2] = jonswap_integrals(in.gamma, in.sigma_a, in.sigma_b);
    const double g = in.g;
    double alpha = in.alpha, w_p = in.omega_p, t = in.t;
    if (in.type == SpectrumType::jonswap_alpha) {
        out.hs = real(4 * g * std::sqrt(alpha * i1) / squared(w_p));
        out.t = real(2 * pi * std::sqrt(i1 / i2) / w_p);
    } else {
        if (in.type == SpectrumType::jonswap_peak_period) {
            w_p = 2 * pi / t;
            t = 2 * pi / w_p * std::sqrt(i1 / i2);
        } else {
            w_p = 2 * pi / t * std::sqrt(i1 / i2);
        }
        alpha = squared(squared(pi) * in.hs / (g * squared(t))) * i1 / squared(i2);
        out.omega_p = real(w_p);
        out.t = real(t);
        out.alpha = real(alpha);
    }

    for (std::size_t i = 0; i < omega.size(); ++i) {
        const double f = omega[i] / w_p;
        const double q = peak_share(f, f < 1 ? in.sigma_a : in.sigma_b);
        s[i] = f < 0.1 ? 0
                       : real(squared(g) * alpha * std::exp(std::log(in.gamma) * q - 1.25 / std::pow(f, 4)) /
                              std::pow(omega[i], 5));
    }
}

// Two-peak spectra -------------------------------------------------------------------------------------------------

/// A sea against the fully developed one of the same height, whose peak period is `tpf`.
struct SeaState {
    double tpf;
    bool swell;    // longer than fully developed: swell carries the main peak
    double eps;    // distance from fully developed, as a share of the way to the longest or shortest period
    double share;  // of the significant height in the main peak
};

constexpr double longest_period = 25;
double shortest_period(double hs) { return 2 * std::sqrt(hs); }

/// Beyond the limits of the period `eps` goes on growing, or stays at 1 if `limited`.
SeaState sea_state(double hs, double tp, bool limited) {
    SeaState sea;
    sea.tpf = 6.6 * std::cbrt(hs);
    sea.swell = tp > sea.tpf;
    const double limit = sea.swell ? longest_period : shortest_period(hs);
    const double way = std::abs(limit - sea.tpf);
    const bool beyond = sea.swell ? tp >= limit : tp <= limit;
    // A sea so high that its own period passes the limit counts as being there.
    const bool no_way = way == 0 || (sea.swell ? sea.tpf > limit : sea.tpf < limit);
    sea.eps = no_way || (limited && beyond) ? 1 : std::abs(tp - sea.tpf) / way;
    sea.share =
        sea.swell ? 0.6 + 0.4 * std::exp(-squared(sea.eps / 0.3)) : 0.7 + 0.3 * std::exp(-squared(sea.eps / 0.5));
    return sea;
}

/// Heights, periods and enhancement that the general and the simplified set have in common; the secondary period of
/// swell is left open.
TwoPeaks common_peaks(const SeaState& sea, double hs, double tp, double g, double gamma_f, double exponent) {
    TwoPeaks peaks;
    auto& [main, second] = peaks;
    main.hs = sea.share * hs;
    main.tp = tp;
    main.gamma = sea.swell ? gamma_f * std::pow(2 * pi * hs / (g * squared(sea.tpf)), exponent) * (1 + 6 * sea.eps)
                           : gamma_f * std::pow(2 * pi * main.hs / (g * squared(tp)), exponent);
    second.hs = std::sqrt(1 - squared(sea.share)) * hs;
    second.tp = sea.tpf + 2;
    return peaks;
}

TwoPeaks simplified_peaks(double hs, double tp, double g, double exponent, bool limited) {
    const SeaState sea = sea_state(hs, tp, limited);
    TwoPeaks peaks = common_peaks(sea, hs, tp, g, 35, exponent);
    peaks[0].g0 = peaks[1].g0 = 3.26;
    if (sea.swell) peaks[1].tp = 6.6 * std::cbrt(peaks[1].hs);
    return peaks;
}

/// Factor that gives f^-n exp(-(n/m) f^-m) the integral 1.
double shape_factor(double n, double m) { return m * std::pow(n / m, (n - 1) / m) / DGAMMA((n - 1) / m); }

bool empty(const SpectralPeak& peak) { return !(peak.hs > 0) || peak.tp < 1.0e-12; }

/// Its formulas hold for metres alone.
real torsethaugen(const WaveSpectrum& in, std::span<const real> omega, std::span<real> s) {
    std::ranges::fill(s, 0.0f);
    if (!(in.hs > 0) || !(in.omega_p > 0)) return 0;

    const real tp = real(2 * pi / in.omega_p);
    std::vector<real> part(s.size());
    if (in.type == SpectrumType::torsethaugen) {
        for (const SpectralPeak& peak : TWOPR3(in.hs, tp, in.g)) {
            if (empty(peak)) continue;
            std::ranges::fill(part, 0.0f);
            PEAKSP(peak, false, omega, part);
            (void)SPSCAL(omega, real(peak.hs), real(peak.tp), part);
            for (std::size_t i = 0; i < s.size(); ++i) s[i] += part[i];
        }
        return SPSCAL(omega, in.hs, tp, s);
    }
    if (in.type == SpectrumType::torsethaugen_simple) {
        for (const SpectralPeak& peak : TWOPR5(in.hs, tp, in.g)) PEAKSP(peak, true, omega, s);
    } else if (!s.empty()) {
        const real step = s.size() > 1 ? (omega.back() - omega.front()) / real(s.size() - 1) : 0;
        TWOPKS(FrequencyUnit::rad_per_second, in.g, in.hs, tp, omega.front(), step, s);
    }
    std::ranges::copy(s, part.begin());  // the amplitude of `s` stands; only the period is asked for
    return SPSCAL(omega, in.hs, tp, part);
}

}  // namespace

SpectrumMeasures WAVESP(const WaveSpectrum& in, std::span<const real> omega, std::span<real> s) {
    SpectrumMeasures out{{}, in.hs, in.t, in.alpha, in.omega_p};
    switch (in.type) {
        case SpectrumType::pierson_moskowitz:
            out.omega_p = 4.4610615f / in.t;  // the peak period is the zero-upcrossing one over 0.71
            pierson_moskowitz(0.3125 * squared(in.hs) / out.omega_p, 1.25, out.omega_p, omega, s);
            break;
        case SpectrumType::mean_period: {
            // The mean frequency is w1 when the decay is B = gamma(3/4)^-4; then the amplitude is B hs^2 / (4 w1), and
            // the peak stands at (4 B / 5)^(1/4) w1.
            const double w1 = 2 * pi / in.t;
            out.omega_p = real(0.77177143 * w1);
            pierson_moskowitz(0.11086766 * squared(in.hs) / w1, 0.44347063, w1, omega, s);
            break;
        }
        case SpectrumType::wind_speed:  // 0.0081 g^2 w^-5 exp(-0.74 (g / (wind w))^4)
            out.omega_p = 0.87716323f * in.g / in.wind;
            out.hs = 2 * 0.10462288f * in.wind * in.wind / in.g;
            out.alpha = 0.0081f;
            pierson_moskowitz(0.0081 * squared(in.g) / std::pow(double(out.omega_p), 5), 1.25, out.omega_p, omega, s);
            break;
        case SpectrumType::jonswap:
        case SpectrumType::jonswap_alpha:
        case SpectrumType::jonswap_peak_period:
            jonswap(in, out, omega, s);
            break;
        case SpectrumType::torsethaugen:
        case SpectrumType::torsethaugen_simple:
        case SpectrumType::torsethaugen_even: {
            const real metre = units_per_metre(in.g);
            WaveSpectrum metric = in;
            metric.hs /= metre;
            metric.g /= metre;
            out.t = torsethaugen(metric, omega, s);
            for (real& y : s) y *= metre * metre;
            break;
        }
        default:
            out.status = {-1};
    }
    return out;
}

void EQGRID(real upper, real lower, std::span<real> x) {
    const double intervals = x.size() > 1 ? double(x.size() - 1) : 1;
    for (std::size_t i = 0; i < x.size(); ++i) x[i] = real(lower + double(i) / intervals * (double(upper) - lower));
}

SpectralMoments SPMOMS(std::span<const real> x, std::span<const real> w, std::span<const real> s) {
    SpectralMoments m;
    for (std::size_t i = 0; i + 1 < x.size(); ++i) {
        const double half = 0.5 * std::abs(double(x[i + 1]) - x[i]);
        for (std::size_t k : {i, i + 1}) {
            const double area = half * s[k], w2 = squared(w[k]);
            m.m0 += area;
            m.m1 += area * std::abs(double(w[k]));
            m.m2 += area * w2;
            m.m4 += area * squared(w2);
        }
    }
    if (m.m2 < 1.0e-15 && m.m4 < 1.0e-15) return m;
    const auto root = [](double y) { return y > 0 ? std::sqrt(y) : 0; };
    m.hs = 4 * root(m.m0);
    m.tz = 2 * pi * root(m.m0 / m.m2);
    m.eps = root(1 - squared(m.m2) / (m.m0 * m.m4));
    return m;
}

real SPSCAL(std::span<const real> omega, real hs, real tp, std::span<real> s) {
    const double w_p = 2 * pi / tp;
    std::vector<real> f(omega.begin(), omega.end());
    for (real& x : f) x = real(x / w_p);

    const SpectralMoments shape = SPMOMS(f, f, s);
    const double factor = squared(hs / (shape.hs > 0 ? shape.hs : 1)) / w_p;
    for (real& y : s) y = real(y * factor);
    return real(tp * std::sqrt(shape.m0 / (shape.m2 > 0 ? shape.m2 : 1.0e-6)));
}

TwoPeaks TWOPR3(double hs, double tp, double g) {
    const SeaState sea = sea_state(hs, tp, false);
    TwoPeaks peaks = common_peaks(sea, hs, tp, g, 35 * (1 + 3.5 * std::exp(-hs)), 0.857);
    auto& [main, second] = peaks;
    const double growth = -std::expm1(-hs / 3);
    main.n = second.n = 0.5 * std::sqrt(hs) + 3.2;
    if (sea.swell) second.m = 4 * (0.3 + 0.7 * growth);
    for (SpectralPeak& peak : peaks) peak.g0 = shape_factor(peak.n, peak.m);
    if (sea.swell)
        second.tp = std::pow(16 * 0.08 * growth * std::pow(0.4, second.n) / (second.g0 * squared(second.hs)),
                             -1 / (second.n - 1));
    return peaks;
}

TwoPeaks TWOPR5(double hs, double tp, double g) { return simplified_peaks(hs, tp, g, 0.857, false); }

void PEAKSP(const SpectralPeak& peak, bool analytic_amplitude, std::span<const real> omega, std::span<real> s) {
    if (empty(peak)) return;
    const double ln_gamma = std::log(peak.gamma);
    double amplitude = peak.g0;
    if (analytic_amplitude) {
        const double a_gamma = (1 + (ln_gamma > 0 ? 1.1 * std::pow(ln_gamma, 1.19) : 0)) / peak.gamma;
        amplitude *= a_gamma * squared(peak.hs) / 16 * peak.tp / (2 * pi);
    }
    for (std::size_t i = 0; i < omega.size(); ++i) {
        const double f = omega[i] * peak.tp / (2 * pi);
        if (!(f > 0)) continue;
        const double q = peak_share(f, f < 1 ? 0.07 : 0.09);
        // One exponent for all factors, so that a small f gives 0 and not infinity times 0.
        s[i] +=
            real(amplitude * std::exp(-peak.n * std::log(f) - peak.n / peak.m * std::pow(f, -peak.m) + q * ln_gamma));
    }
}

void TWOPKS(FrequencyUnit unit, real g, real hs, real tp, real first, real step, std::span<real> s) {
    std::ranges::fill(s, 0.0f);
    if (!(hs > 0)) return;
    const real to_radians = unit == FrequencyUnit::rad_per_second ? 1 : real(2 * pi);
    std::vector<real> omega(s.size());
    for (std::size_t i = 0; i < s.size(); ++i) omega[i] = (first + real(i) * step) * to_radians;
    for (const SpectralPeak& peak : simplified_peaks(hs, tp, g, 0.85714287, true)) PEAKSP(peak, true, omega, s);
    for (real& y : s) y *= to_radians;
}

// Transfer functions -----------------------------------------------------------------------------------------------

void TFMODS(std::span<const real> re, std::span<const real> im, std::span<real> modulus, Modulus kind, bool reversed) {
    for (std::size_t i = 0; i < re.size(); ++i) {
        const double square = squared(re[i]) + (kind == Modulus::real_part ? 0 : squared(im[i]));
        modulus[reversed ? re.size() - 1 - i : i] = kind == Modulus::real_part ? re[i]
                                                    : kind == Modulus::squared ? real(square)
                                                                               : real(std::sqrt(square));
    }
}

void INTPEQ(std::span<const real> x, std::span<const real> y, std::span<const real> grid, std::span<real> on_grid) {
    std::ranges::fill(on_grid, 0.0f);
    if (x.empty() || grid.empty()) return;

    // The end points of grid and table may differ by rounding; `slack` is what passes as equal.
    const double d = grid.size() > 1 ? (double(grid.back()) - grid.front()) / double(grid.size() - 1) : 0;
    const double slack = d == 0 ? 0 : R1MACH(4) / std::abs(d), sense = x.back() < x.front() ? -1 : 1;
    const auto beyond = [&](double a, double b) { return sense * (a - b) > slack; };  // a lies after b

    std::size_t j = 0;  // the interval from x[j] to x[j + 1]
    for (std::size_t k = 0; k < grid.size(); ++k) {
        if (beyond(x.front(), grid[k]) || beyond(grid[k], x.back())) continue;
        while (j + 2 < x.size() && beyond(grid[k], x[j + 1])) ++j;
        if (sense * (grid[k] - x[j]) <= 0 || x.size() == 1)
            on_grid[k] = y[j];
        else
            on_grid[k] = y[j] + (y[j + 1] - y[j]) * (grid[k] - x[j]) / (x[j + 1] - x[j]);
    }
}

void SPINTP(std::span<const real> x, std::span<const real> h, std::span<const real> grid, std::span<const real> wave,
            std::span<real> response) {
    INTPEQ(x, h, grid, response);
    for (std::size_t k = 0; k < response.size(); ++k) response[k] *= response[k] * wave[k];
}

}  // namespace numerics
