// All orders follow from two by the recurrence C_(n+1) = (2n / x) C_n - C_(n-1). Upwards it is stable for functions
// that grow with the order, Y and H1. J fades beyond the order |x| and is recurred downwards, from an order so high
// that what it begins with doesn't matter; a sum that is known gives it its size.
#include "numerics/cylinder_functions.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <tuple>
#include <utility>
#include <vector>

namespace numerics {
namespace {

constexpr double pi = std::numbers::pi;
constexpr cplxd i{0, 1};

template <class T>
void recur_up(T x, std::span<T> C) {
    for (std::size_t n = 1; n + 1 < C.size(); ++n) C[n + 1] = double(2 * n) / x * C[n] - C[n - 1];
}

/// A multiple of J_n(x) in all orders; `add` takes the value of each order into sums of its own, and `shrink` scales
/// these when all values become too large.
template <class T, class Add, class Shrink>
void recur_down(T x, std::span<T> J, const Add& add, const Shrink& shrink) {
    const int last = int(J.size()) - 1, first = std::max(last + 40, int(1.4 * std::abs(x)) + 40);
    T above = 0, value = 1e-200;
    for (int n = first; n >= 0; --n) {
        if (n <= last) J[n] = value;
        add(n, value);
        const T below = double(2 * n) / x * value - above;
        above = value;
        value = below;
        if (std::abs(value) > 1e200) {
            constexpr double factor = 1e-200;
            for (int k = std::max(n, 0); k <= last; ++k) J[k] *= factor;
            above *= factor, value *= factor;
            shrink(factor);
        }
    }
}

/// exp(x) K_0(x) and exp(x) K_1(x) by Temme's sum over Steed's continued fraction, for |x| >= 2 and Re x >= 0.
std::pair<cplxd, cplxd> modified_bessel(cplxd x) {
    cplxd b = 2.0 * (1.0 + x), d = 1.0 / b, delta = d, h = d, q1 = 0, q2 = 1, q = 0.25, sum = 1.0 + q * delta;
    double a = -0.25, c = 0.25;
    for (int n = 2; n < 1000; ++n) {
        a -= 2 * (n - 1);
        c *= -a / n;
        const cplxd next = (q1 - b * q2) / a;
        q1 = q2, q2 = next;
        q += c * next;
        b += 2.0;
        d = 1.0 / (b + a * d);
        delta *= b * d - 1.0;
        h += delta;
        sum += q * delta;
        if (std::abs(q * delta) < 1e-16 * std::abs(sum)) break;
    }
    const cplxd K0 = std::sqrt(pi / (2.0 * x)) / sum;
    return {K0, K0 * (x + 0.5 - 0.25 * h) / x};
}

/// H1_0(z) and H1_1(z) by their power series.
std::pair<cplxd, cplxd> small_hankel(cplxd z) {
    const cplxd t = -0.25 * z * z, logarithm = 2 / pi * (std::log(0.5 * z) + std::numbers::egamma);
    cplxd J0, J1, Y0, Y1 = -2.0 / (pi * z), term = 1;
    double harmonic = 0;
    for (int k = 0; k < 30; ++k) {
        const cplxd next = 0.5 * z * term / double(k + 1);
        J0 += term, Y0 -= 2 / pi * harmonic * term;
        J1 += next, Y1 -= 1 / pi * (2 * harmonic + 1.0 / (k + 1)) * next;
        harmonic += 1.0 / (k + 1);
        term *= t / double((k + 1) * (k + 1));
    }
    return {J0 + i * (Y0 + logarithm * J0), J1 + i * (Y1 + logarithm * J1)};
}

/// exp(i z) H2_n(z), n = 0 or 1, far out.
cplxd far_hankel2(int n, cplxd z) {
    cplxd term = 1, sum = 1;
    for (int k = 1; k < 30 && std::abs(term) > 1e-17; ++k) {
        term *= -i * double(4 * n * n - (2 * k - 1) * (2 * k - 1)) / (8.0 * k * z);
        sum += term;
    }
    return std::sqrt(2.0 / (pi * z)) * std::polar(1.0, pi * (0.5 * n + 0.25)) * sum;
}

}  // namespace

void BESJN(double x, std::span<double> J) {
    const int last = int(J.size()) - 1;
    if (x < 1) {  // the recurrence would leave the range of numbers
        double leading = 1;
        for (int n = 0; n <= last; ++n) {
            double term = leading, sum = 0;
            for (int k = 1; k < 12; ++k) sum += term, term *= -0.25 * x * x / (k * (n + k));
            J[n] = sum;
            leading *= 0.5 * x / (n + 1);
        }
    } else if (x > last) {
        J[0] = ::j0(x);
        if (last > 0) J[1] = ::j1(x);
        recur_up(x, J);
    } else {
        double one = 0;  // J_0 + 2 (J_2 + J_4 + ...)
        recur_down(
            x, J, [&](int n, double value) { one += n == 0       ? value
                                                    : n % 2 == 0 ? 2 * value
                                                                 : 0; },
            [&](double factor) { one *= factor; });
        for (double& value : J) value /= one;
    }
}

void HANKRN(double x, std::span<cplxd> H) {
    std::array<double, 2> Y{::y0(x), ::y1(x)};
    std::vector<double> J(H.size());
    BESJN(x, J);
    for (std::size_t n = 0; n < H.size(); ++n) {
        H[n] = {J[n], -Y[0]};
        Y = {Y[1], 2 * double(n + 1) / x * Y[1] - Y[0]};
    }
}

void HANKZN(cplxd z, std::span<cplxd> H) {
    cplxd H0, H1;
    if (std::abs(z) < 3) {
        std::tie(H0, H1) = small_hankel(z);
        const cplxd scale = std::exp(-i * z);
        H0 *= scale, H1 *= scale;
    } else {
        const auto [K0, K1] = modified_bessel(-i * z);
        H0 = -2 / pi * i * K0, H1 = -2 / pi * K1;
    }
    H[0] = H0;
    if (H.size() > 1) H[1] = H1;
    recur_up(z, H);
}

void BESJZN(cplxd z, std::span<cplxd> J) {
    cplxd cosine, sine;  // of z: J_0 - 2 J_2 + 2 J_4 - ..., 2 J_1 - 2 J_3 + ...
    recur_down(
        z, J,
        [&](int n, cplxd value) {
            const double sign = n % 4 < 2 ? 2 : -2;
            (n % 2 == 0 ? cosine : sine) += n == 0 ? value : sign * value;
        },
        [&](double factor) { cosine *= factor, sine *= factor; });
    // The larger one tells the size; E = exp(2 i z) is what both have beside exp(-i z).
    const cplxd E = std::exp(2.0 * i * z), c = 0.5 * (1.0 + E), s = 0.5 * i * (1.0 - E);
    const cplxd factor = std::abs(s) > std::abs(c) ? s / sine : c / cosine;
    for (cplxd& value : J) value *= factor;
}

void HANKZ2(cplxd z, std::span<cplxd> H) {
    // Where the order can't matter any more H2 may be recurred upwards, too.
    if (std::abs(z) > std::max(40.0, double(H.size() * H.size()))) {
        H[0] = far_hankel2(0, z);
        if (H.size() > 1) H[1] = far_hankel2(1, z);
        recur_up(z, H);
        return;
    }
    std::vector<cplxd> first(H.size());
    HANKZN(z, first);
    BESJZN(z, H);
    const cplxd E = std::exp(2.0 * i * z);
    for (std::size_t n = 0; n < H.size(); ++n) H[n] = 2.0 * H[n] - E * first[n];
}

}  // namespace numerics
