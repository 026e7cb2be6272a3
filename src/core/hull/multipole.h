// Source panel seen from a distance: the expansion of its potential in the area moments that a Panel holds with their
// factors.
#pragma once

#include <algorithm>
#include <cmath>

#include "core/types.h"

namespace core {

/// Beyond this squared distance from the centroid the expansion takes the place of the exact integral. It is then good
/// to 1e-6 of the panel's length. What counts is how far the panel reaches; size2 can be the area, which doesn't tell
/// it of a narrow one.
inline double far_field(const Panel& panel) {
    real reach2 = 0;
    for (std::size_t k = 0; k < 4; ++k)
        reach2 = std::max(reach2, panel.xv[k] * panel.xv[k] + panel.yv[k] * panel.yv[k]);
    return 40 * double(reach2);
}

/// Potential of unit source density and its gradient.
struct Multipole {
    double source, gx, gy, gz;
};

/// The field point in the panel's axes, about its centroid. To the fourth power of panel size over distance.
template <class T>
inline Multipole multipole(const T* moment, double x, double y, double z) {
    const double A = moment[0], S = moment[1], U = moment[2], R = moment[3];
    const double T1 = moment[4], T2 = moment[5], T3 = moment[6], T4 = moment[7];
    const double Q1 = moment[8], Q2 = moment[9], Q3 = moment[10], Q4 = moment[11], Q5 = moment[12];
    const double xx = x * x, yy = y * y, xy = x * y;
    const double q = 1 / (xx + yy + z * z), r1 = std::sqrt(q);

    // source = (A + (n3 + (n5 + (n7 + n9 q) q) q) q) / r, each n a polynomial in x and y
    const double n3 = -(S + R) / 3;
    const double n5 = yy * R + xx * S + xy * U - x * (T1 + T3) - y * (T2 + T4) + 0.1 * (Q1 + 2 * Q3 + Q5);
    const double n7 = 5. / 3 * (xx * x * T1 + yy * y * T4 + 3 * xy * (y * T3 + x * T2)) - xy * (Q2 + Q4) -
                      yy * (Q5 + Q3) - xx * (Q3 + Q1);
    const double n9 = 7. / 3 * xy * (yy * Q4 + xx * Q2) + 7 * xx * yy * Q3 + 7. / 6 * (yy * yy * Q5 + xx * xx * Q1);
    const double n5x = 2 * x * S + y * U - T1 - T3, n5y = 2 * y * R + x * U - T2 - T4;
    const double n7x = 5 * (xx * T1 + 2 * xy * T2 + yy * T3) - y * (Q2 + Q4) - 2 * x * (Q3 + Q1);
    const double n7y = 5 * (yy * T4 + 2 * xy * T3 + xx * T2) - x * (Q2 + Q4) - 2 * y * (Q5 + Q3);
    const double n9x = 7. / 3 * y * (yy * Q4 + 3 * xx * Q2) + 14 * x * yy * Q3 + 14. / 3 * xx * x * Q1;
    const double n9y = 7. / 3 * x * (3 * yy * Q4 + xx * Q2) + 14 * xx * y * Q3 + 14. / 3 * yy * y * Q5;

    const double q2 = q * q;
    const double radial = r1 * q * (A + (3 * n3 + (5 * n5 + (7 * n7 + 9 * n9 * q) * q) * q) * q);
    return {r1 * (A + (n3 + (n5 + (n7 + n9 * q) * q) * q) * q), r1 * q2 * (n5x + (n7x + n9x * q) * q) - x * radial,
            r1 * q2 * (n5y + (n7y + n9y * q) * q) - y * radial, -z * radial};
}

}  // namespace core
