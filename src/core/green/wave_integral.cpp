// L = 2 int_0^inf exp(-t) / sqrt(X^2 + (Y - t)^2) dt. With t = Y + X sinh v the root cancels:
//     L = 2 int exp(-Y - X sinh v) dv   from v = -asinh(Y / X),
// and what remains is smooth for every X.
#include "core/green/wave_integral.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace core {
namespace {

// Gauss-Legendre rule of ten points on -1 ... 1.
constexpr double node[5] = {0.14887433898163121, 0.43339539412924719, 0.67940956829902441, 0.86506336668898451,
                            0.97390652851717172};
constexpr double weight[5] = {0.29552422471475287, 0.26926671930999636, 0.21908636251598204, 0.14945134915058059,
                              0.06667134430868814};

}  // namespace

WaveValue local_integral(double X, double Y) {
    constexpr double longest = 42;  // exp(-42) is below the last digit
    const double begin = -std::asinh(Y / X), end = std::asinh((longest - Y) / X);
    // The exponent falls steepest at the lower limit, by the distance rho a unit of v.
    const int intervals = int((end - begin) * std::max(1.5, std::hypot(X, Y) / 4)) + 2;
    const double half = (end - begin) / (2 * intervals);
    double sum = 0, slope = 0;
    for (int i = 0; i < intervals; ++i)
        for (int j = 0; j < 10; ++j) {
            const double s = std::sinh(begin + half * (2 * i + 1 + (j < 5 ? node[j] : -node[j - 5])));
            const double e = weight[j % 5] * std::exp(-Y - X * s);
            sum += e;
            slope -= e * s;
        }
    // The lower limit moves with X.
    return {2 * half * sum, 2 * half * slope - 2 * Y / (X * std::hypot(X, Y))};
}

WaveValue wave_integral(double X, double Y) {
    const WaveValue local = local_integral(X, Y);
    const double wave = 2 * std::numbers::pi * std::exp(-Y);
    return {-wave * ::y0(X) - local.value, wave * ::y1(X) - local.dX};
}

}  // namespace core
