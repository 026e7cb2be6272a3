// With s along the line from the foot of the field point, a and Z its distances from the line, sideways and up, and
// r^2 = s^2 + a^2 + Z^2, the indefinite integrals are
//
//     1/r          ln(s + r)
//     ln(r + Z)    s ln(r + Z) - s + Z ln(s + r) + a (atan(s / a) - atan(Z s / (a r)))
#include "core/hull/line_integrals.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace core {

LineIntegrals LINSRC(const SurfaceLine& line, const Vec3d& p) {
    const Vec3d from = as<double>(line.from), along = as<double>(line.to) - from, rho = p - from;
    const double length2 = along[0] * along[0] + along[1] * along[1], length = std::sqrt(length2);
    if (!(length2 > 0)) return {.valid = false};
    const double foot = (rho[0] * along[0] + rho[1] * along[1]) / length, Z = std::abs(p[2]),
                 a = std::abs(rho[0] * along[1] - rho[1] * along[0]) / length, off2 = a * a + Z * Z;
    const double s1 = -foot, s2 = length - foot, r1 = std::hypot(s1, std::sqrt(off2)),
                 r2 = std::hypot(s2, std::sqrt(off2));

    // (s2 + r2) / (s1 + r1) as a quotient of sums: s + r = off2 / (r - s) where s is below 0.
    double above = s2 + r2, below = s1 + r1;
    if (s2 <= 0)
        above = r1 - s1, below = r2 - s2;
    else if (s1 <= 0)
        above *= r1 - s1, below = off2;
    if (std::min(above, below) <= 1e-12 * std::max(above, below)) return {.valid = false};
    const double source = std::log(above / below);

    const auto sum = [&](double s, double r) {
        const double angle = a > 0 ? std::atan(s / a) - std::atan(Z * s / (a * r)) : 0;
        return s * (std::log(r + Z) - 1) + a * angle;
    };
    return {source, sum(s2, r2) - sum(s1, r1) + Z * source};
}

}  // namespace core
