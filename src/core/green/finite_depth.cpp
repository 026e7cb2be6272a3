// HGRN98 splits the Green function of finite depth into parts that the kernel evaluates fast.
//
// With lengths over the depth h, r the horizontal distance, d and s the difference and the sum of both points' depths,
// the real part of h G is g(r, d) + g(r, 2 - s). g is a sum over the modes of the depth:
//     g(r, w) = -4 pi C0 V exp(-2 k0) Y0(k0 r) cosh(k0 w) + sum 2 V (1 + mu^2) / (V (1 + mu^2) - 1) K0(m r) cos(m w),
// k0 tanh k0 = V, m tan m = -V, mu = m / V, and C0 is the strength of the travelling wave,
//     C0 = (k0^2 - V^2) exp(2 k0) / (4 V (k0^2 - V^2 + V)) = 1 / (4 V e + (1 - e)^2),  e = exp(-2 k0),
// 1 in deep water, where the first form loses all its digits. The sum converges fast unless r is small. There g has
// singularities: the source at w = 0, and at w = 2 its image in the surface with the wave of deep water. What remains
// without them,
//     P = g(r, d) - 1/r    and    Q = g(r, 2 - s) - 1/r2 - 1/r' - V F,
// is smooth and satisfies Laplace's equation. So zonal harmonics that fit it at some distance hold down to r = 0.
//
// In shallow water the surface acts almost as a wall. The next images leave P and Q too, and what remains stays in
// harmonics: tables in single precision would drown the wave.
#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <vector>

#include "core/green/wave_green.h"
#include "core/green/wave_integral.h"
#include "numerics/lapack.h"

namespace core {
namespace {

using std::numbers::pi;
using Points = std::vector<double>;

constexpr double reach = 1.5, shallow_reach = 2;  // up to these distances tables and harmonics hold
constexpr double inner = 0.5;                     // below this one the modes converge too slowly for the tables
constexpr double begin = 0.2;                     // from here on harmonics are fitted
constexpr double gone = 36;                       // exp(-gone) is nothing
constexpr int bands = 8;

/// Wave numbers times the depth.
struct Modes {
    double V, travelling, strength;  ///< strength: C0
    Points evanescent;
};

Modes find_modes(double V) {
    Modes modes{V, std::max(V, std::sqrt(V)), 1, {}};
    double& y = modes.travelling;
    for (int i = 0; i < 50; ++i) {
        const double t = std::tanh(y), step = (y * t - V) / (t + y * (1 - t * t));
        y -= step;
        if (std::abs(step) < 1e-15 * y) break;
    }
    const double e = std::exp(-2 * y);
    modes.strength = 1 / (4 * V * e + (1 - e) * (1 - e));
    for (int n = 1; n * pi * begin < gone; ++n) {
        // w = n pi - m lies between 0 and pi/2, where atan(V / m) - w falls.
        double w = std::atan(V / (n * pi));
        for (int i = 0; i < 50; ++i) {
            const double m = n * pi - w, step = (std::atan(V / m) - w) / (V / (m * m + V * V) - 1);
            w -= step;
            if (std::abs(step) < 1e-15) break;
        }
        modes.evanescent.push_back(n * pi - w);
    }
    return modes;
}

/// Factor of K0(m r) cos(m w).
double evanescent_strength(double V, double m) {
    const double square = 1 + m * m / (V * V);
    return 2 * V * square / (V * square - 1);
}

/// g at every r (rows) and w (columns).
Matrix<double> sum_modes(const Modes& modes, const Points& r, const Points& w) {
    Matrix<double> g(std::int64_t(r.size()), std::int64_t(w.size()));
    const auto add = [&](auto radial, auto vertical) {
        for (std::int64_t j = 0; j < g.cols(); ++j) {
            const double f = vertical(w[j]);
            for (std::int64_t i = 0; i < g.rows(); ++i) g(i, j) += radial[i] * f;
        }
    };
    const double k = modes.travelling;
    Points radial(r.size());
    std::transform(r.begin(), r.end(), radial.begin(),
                   [&](double x) { return -2 * pi * modes.strength * modes.V * ::y0(k * x); });
    add(radial, [&](double x) { return std::exp(k * (x - 2)) + std::exp(-k * (x + 2)); });
    const double nearest = *std::min_element(r.begin(), r.end());
    for (double m : modes.evanescent) {
        if (m * nearest > gone) break;
        std::transform(r.begin(), r.end(), radial.begin(), [&](double x) {
            return m * x > gone ? 0 : evanescent_strength(modes.V, m) * std::cyl_bessel_k(0.0, m * x);
        });
        add(radial, [&](double x) { return std::cos(m * x); });
    }
    return g;
}

Points chebyshev(double a, double b, int n) {
    Points x;
    for (int i = 0; i < n; ++i) x.push_back((a + b) / 2 - (b - a) / 2 * std::cos(pi * (i + 0.5) / n));
    return x;
}

/// Zonal harmonics rho^n P_n about the middle of a range of w: all, or the even ones.
class Harmonics {
public:
    Harmonics(int order, bool even, double scale) : order_(order), step_(even ? 2 : 1), scale_(scale) {}

    void fit(const Points& r, const Points& w, const Matrix<double>& value) {
        const std::int64_t points = value.rows() * value.cols(), terms = order_ / step_ + 1;
        Matrix<double> a(points, terms);
        coefficients_.resize(points, 1);
        std::int64_t row = 0;
        for (std::int64_t j = 0; j < value.cols(); ++j)
            for (std::int64_t i = 0; i < value.rows(); ++i, ++row) {
                each(r[i], w[j], [&](int k, double h) { a(row, k) = h; });
                coefficients_(row, 0) = value(i, j);
            }
        numerics::least_squares(a.view(), coefficients_.view());
    }
    /// Factors of rho^n P_n, n = 0, 1, 2 ...
    template <std::size_t N>
    void copy_to(double (&factor)[N]) const {
        double size = 1;
        for (int n = 0; n <= order_; ++n, size /= scale_)
            factor[n] = n % step_ == 0 ? size * coefficients_(n / step_, 0) : 0;
    }
    double operator()(double r, double w) const {
        double sum = 0;
        each(r, w, [&](int k, double h) { sum += coefficients_(k, 0) * h; });
        return sum;
    }

private:
    template <class Use>
    void each(double r, double w, Use use) const {
        const double x = w / scale_, rho2 = (r * r + w * w) / (scale_ * scale_);
        double last = 0, h = 1;
        for (int n = 0; n <= order_; ++n) {
            if (n % step_ == 0) use(n / step_, h);
            const double next = ((2 * n + 1) * x * h - n * rho2 * last) / (n + 1);
            last = h, h = next;
        }
    }

    int order_, step_;
    double scale_;
    Matrix<double> coefficients_;
};

double source(double r, double d) { return 1 / std::hypot(r, d); }

Matrix<double> smooth_difference(const Modes& modes, const Points& r, const Points& d) {
    Matrix<double> P = sum_modes(modes, r, d);
    for (std::int64_t j = 0; j < P.cols(); ++j)
        for (std::int64_t i = 0; i < P.rows(); ++i) P(i, j) -= source(r[i], d[j]);
    return P;
}

Matrix<double> smooth_sum(const Modes& modes, const Points& r, const Points& s) {
    Points w;
    for (double x : s) w.push_back(2 - x);
    Matrix<double> Q = sum_modes(modes, r, w);
    for (std::int64_t j = 0; j < Q.cols(); ++j)
        for (std::int64_t i = 0; i < Q.rows(); ++i) {
            const double x = r[i], y = s[j], V = modes.V;
            Q(i, j) -= source(x, 2 - y) + source(x, y) + V * wave_integral(V * x, V * y).value;
        }
    return Q;
}

/// Fits sum u^m b^k, k up to degree[m], in all eight bands of r at once; b is the place in the band. `value` has the
/// bands' points one after the other in its rows, those of `u` in its columns. The degrees must be those in the
/// kernel's add_tables.
template <std::size_t powers, std::size_t terms>
void fit_bands(const int (&degree)[powers], const Points& b, const Points& u, const Matrix<double>& value,
               float (&table)[terms][bands]) {
    const std::int64_t nb = std::int64_t(b.size()), nu = std::int64_t(u.size());
    Matrix<double> a(nb * nu, std::int64_t(terms)), x(nb * nu, bands);
    for (std::int64_t j = 0; j < nu; ++j)
        for (std::int64_t i = 0; i < nb; ++i) {
            const std::int64_t row = i + j * nb;
            std::int64_t column = 0;
            for (int m = 0; m < int(powers); ++m)
                for (int k = 0; k <= degree[m]; ++k) a(row, column++) = std::pow(u[j], m) * std::pow(b[i], k);
            for (int band = 0; band < bands; ++band) x(row, band) = value(i + band * nb, j);
        }
    numerics::least_squares(a.view(), x.view());
    for (std::size_t k = 0; k < terms; ++k)
        for (int band = 0; band < bands; ++band) table[k][band] = float(x(std::int64_t(k), band));
}

/// Takes the sources at both heights `distance` above and below the middle of w out of a smooth part.
void subtract_images(Matrix<double>& value, const Points& r, const Points& w, double distance) {
    for (std::int64_t j = 0; j < value.cols(); ++j)
        for (std::int64_t i = 0; i < value.rows(); ++i) {
            const double x = r[i], y = w[j];
            value(i, j) -= source(x, distance - y) + source(x, distance + y);
        }
}

void make_harmonics(const Modes& modes, GreenDepth& depth) {
    const Points r = chebyshev(begin, shallow_reach, 20), d = chebyshev(0, 1, 14), s = chebyshev(0, 2, 28);
    Points u;
    for (double x : s) u.push_back(x - 1);
    Matrix<double> P = smooth_difference(modes, r, d), Q = smooth_sum(modes, r, s);
    subtract_images(P, r, d, 2);
    subtract_images(Q, r, u, 3);
    Harmonics difference(40, true, 2.2), sum(40, false, 2.2);
    difference.fit(r, d, P);
    sum.fit(r, u, Q);
    difference.copy_to(depth.difference_harmonics);
    sum.copy_to(depth.sum_harmonics);
}

void make_tables(const Modes& modes, GreenDepth& depth) {
    const Points b = chebyshev(0, 1, 7);
    Points r;
    for (int band = 0; band < bands; ++band)
        for (double x : b) r.push_back((band + x) * reach / bands);
    const auto outer = std::find_if(r.begin(), r.end(), [](double x) { return x >= inner; });
    const std::int64_t inside = outer - r.begin(), all = std::int64_t(r.size());

    {
        const Points d = chebyshev(0, 1, 14), fit_r = chebyshev(begin, 1, 9), fit_d = chebyshev(0, 1, 9);
        Harmonics harmonics(40, true, 1);
        harmonics.fit(fit_r, fit_d, smooth_difference(modes, fit_r, fit_d));
        const Matrix<double> P = smooth_difference(modes, Points(outer, r.end()), d);
        Matrix<double> rest(all, std::int64_t(d.size()));
        for (std::int64_t j = 0; j < rest.cols(); ++j)
            for (std::int64_t i = 0; i < all; ++i) {
                const double x = r[i], y = d[j];
                rest(i, j) = i < inside ? harmonics(x, y) : P(i - inside, j);
            }
        if (depth.images) subtract_images(rest, r, d, 2);
        Points u;
        for (double x : d) u.push_back(x * x);
        fit_bands({5, 5, 5, 4, 4, 3, 2, 1}, b, u, rest, depth.difference);
    }
    {
        const Points u = chebyshev(-1, 1, 14), fit_r = chebyshev(begin, reach, 10), fit_s = chebyshev(0, 2, 12);
        Points fit_u;
        for (double s : fit_s) fit_u.push_back(s - 1);
        Harmonics harmonics(28, false, 1.85);
        harmonics.fit(fit_r, fit_u, smooth_sum(modes, fit_r, fit_s));
        Matrix<double> rest(all, std::int64_t(u.size()));
        for (std::int64_t j = 0; j < rest.cols(); ++j)
            for (std::int64_t i = 0; i < all; ++i) {
                const double x = r[i], y = u[j];
                rest(i, j) = harmonics(x, y);
            }
        if (depth.images) subtract_images(rest, r, u, 3);
        fit_bands({4, 4, 4, 4, 3, 3, 2, 2, 1, 1, 0}, b, u, rest, depth.sum);
    }
}

}  // namespace

Status HGRN98(real V, GreenDepth& depth) {
    if (!(V >= 1e-5f && V <= 1e5f)) return {-1};
    const Modes modes = find_modes(V);
    depth.V = V;
    const double ratio = modes.travelling / V;
    depth.ratio = real(ratio);
    depth.ratio_high = std::bit_cast<real>(std::bit_cast<std::uint32_t>(depth.ratio) & 0xfffff000);
    depth.ratio_low = real(ratio - depth.ratio_high);
    depth.wave = real(modes.strength);
    depth.bands = real(bands / (reach * V));
    for (std::size_t n = 0; n < std::size(depth.evanescent); ++n) {
        const double m = modes.evanescent[n], mu = m / V;
        depth.evanescent[n] = {mu, real(2 * evanescent_strength(V, m) / (V * std::sqrt(mu)))};
    }
    depth.images = V < 0.5f;
    depth.shallow = V < 0.1f;
    depth.near = real((depth.shallow ? shallow_reach : reach) * V);
    if (depth.shallow)
        make_harmonics(modes, depth);
    else
        make_tables(modes, depth);
    return {};
}

}  // namespace core
