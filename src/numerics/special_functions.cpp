#include "numerics/special_functions.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>

#include "numerics/constants.h"
#include "numerics/errors.h"

namespace numerics {
namespace {

double undefined(std::string_view message, int number) {
    SETERR(message, number);
    return std::numeric_limits<double>::quiet_NaN();
}

/// Gamma leaves the range of double precision beyond these arguments.
constexpr double gamma_from = -170.56749727266123, gamma_to = 171.61447887182298;

/// Whether so few digits of a negative `x` tell it from the next integer that half the precision is lost.
bool near_negative_integer(double x) {
    return x < -0.5 && std::abs((x - std::trunc(x - 0.5)) / x) < std::sqrt(D1MACH(4));
}

}  // namespace

double DGAMMA(double x) {
    if (x == 0) return undefined("DGAMMA  X IS 0", 4);
    if (x > gamma_to) return undefined("DGAMMA  X SO BIG GAMMA OVERFLOWS", 3);
    if (x < gamma_from) {
        SETERR("DGAMMA  X SO SMALL GAMMA UNDERFLOWS", 2);
        return 0;
    }
    if (x < 0 && x == std::trunc(x)) return undefined("DGAMMA  X IS A NEGATIVE INTEGER", 4);
    if (near_negative_integer(x))
        SETERR(x >= -10 ? "DGAMMA  ANSWER LT HALF PRECISION BECAUSE X TOO NEAR NEGATIVE INTEGER"
                        : "DGAMMA  ANSWER LT HALF PRECISION, X TOO NEAR NEGATIVE INTEGER",
               1);
    return std::tgamma(x);
}

double DLNGAM(double x) {
    if (std::abs(x) <= 10) return std::log(std::abs(DGAMMA(x)));
    if (std::abs(x) > D1MACH(2) / std::log(D1MACH(2))) return undefined("DLNGAM  DABS(X) SO BIG DLNGAM OVERFLOWS", 2);
    if (x < 0 && x == std::trunc(x)) return undefined("DLNGAM  X IS A NEGATIVE INTEGER", 3);
    if (near_negative_integer(x)) SETERR("DLNGAM  ANSWER LT HALF PRECISION BECAUSE X TOO NEAR NEGATIVE INTEGER", 1);
    return std::lgamma(x);
}

LogGamma DLGAMS(double x) {
    const bool negative = x <= 0 && std::fmod(-std::trunc(x), 2) == 0;
    return {DLNGAM(x), negative ? -1.0 : 1.0};
}

// Incomplete gamma function ----------------------------------------------------------------------------------------

namespace {

/// exp(-x) x^a, in extended precision because the exponent may be large.
double leading_factor(double a, double x) { return double(std::exp(a * std::log((long double)x) - x)); }

/// Gamma(a, x) / (exp(-x) x^a) by Lentz's method for the continued fraction
///   1/(x+1-a - 1(1-a)/(x+3-a - 2(2-a)/(x+5-a - ...))).  For x of 0.5 and more, and a not much above x.
double continued_fraction(double a, double x) {
    double b = x + 1 - a, d = 1 / b, c = std::numeric_limits<double>::infinity(), value = d;
    for (int n = 1; n <= 300; ++n) {
        const double term = -n * (n - a);
        b += 2;
        d = 1 / (b + term * d);
        c = b + term / c;
        value *= c * d;
        if (std::abs(c * d - 1) < D1MACH(3)) return value;
    }
    SETERR("D9LGIC  NO CONVERGENCE IN 300 TERMS OF CONTINUED FRACTION", 1);
    return value;
}

/// Gamma(a) less the integral from 0 to x, whose series is exp(-x) x^a (1/a + x/(a(a+1)) + ...). For a above 0.5 and
/// not much below x.
double from_below(double a, double x) {
    double term = 1 / a, sum = term;
    for (double n = a + 1; term > sum * D1MACH(3); ++n) sum += term *= x / n;
    return std::tgamma(a) - leading_factor(a, x) * sum;
}

/// (gamma(1 + a) - 1) / a for abs(a) up to 0.5, by ln gamma(1 + a) = a(1 - C) - ln(1 + a) + sum (zeta(k)-1) (-a)^k / k.
double gamma_slope(double a) {
    if (a == 0) return -std::numbers::egamma;
    static const auto coefficients = [] {
        std::array<double, 30> c{};
        for (int k = 2; k < 30; ++k) c[k] = (std::riemann_zeta(double(k)) - 1) / k;
        return c;
    }();
    double series = 0;
    for (int k = 29; k >= 2; --k) series = -a * (series + coefficients[k]);
    series *= -a;
    return std::expm1(a * (1 - std::numbers::egamma) - std::log1p(a) + series) / a;
}

/// Gamma(a, x) for abs(a) up to 0.5 and x below 1: smooth through the pole of gamma(a) at 0, since
/// (gamma(1+a) - x^a) / a stays finite.
double near_pole(double a, double x) {
    const double ln_x = std::log(x), power_slope = a == 0 ? ln_x : std::expm1(a * ln_x) / a;
    double term = 1, sum = 0;
    for (int n = 1; n < 30; ++n) sum += (term *= -x / n) / (a + n);
    return gamma_slope(a) - power_slope - std::pow(x, a) * sum;
}

/// Gamma(a, x) for a up to 0.5 and x below 0.5: down from the value next to the pole by
/// a Gamma(a, x) = Gamma(a + 1, x) - exp(-x) x^a, all divided by the leading factor so that nothing overflows.
double down_from_pole(double a, double x) {
    const double steps = std::round(-a), top = a + steps;
    if (steps <= 0) return near_pole(a, x);
    const double factor = leading_factor(a, x);
    if (std::isinf(factor)) return factor;
    double value = near_pole(top, x) / leading_factor(top, x);
    for (double k = 1; k <= steps; ++k) value = (x * value - 1) / (top - k);
    return value * factor;
}

}  // namespace

double DGAMIC(double a, double x) {
    if (x < 0) return undefined("DGAMIC  X IS NEGATIVE", 2);
    if (x == 0 && a <= 0) return undefined("DGAMIC  X = 0 AND A LE 0 SO DGAMIC IS UNDEFINED", 3);
    if (x == 0) return std::tgamma(a);
    if (x >= 0.5 && a <= std::max(x, 0.5)) return continued_fraction(a, x) * leading_factor(a, x);
    return a > 0.5 ? from_below(a, x) : down_from_pole(a, x);
}

}  // namespace numerics
