#include "korva/femass/mass_matrix.h"

#include "numerics/rigid_body.h"

namespace korva {

void MASTRF(Mat6& m, const Vec3& from, const Vec3& to) {
    const real mass = m(0, 0);
    const Vec3 d = to - from, moment{{m(1, 5), m(2, 3), m(0, 4)}};
    const Vec3 about_centre = mass > 0 ? moment : Vec3{};

    const real shift = mass * dot(d, d) - 2 * dot(about_centre, d);
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i <= j; ++i)
            m(3 + i, 3 + j) +=
                (i == j ? shift : 0) + about_centre[i] * d[j] + about_centre[j] * d[i] - mass * d[i] * d[j];

    const Mat3 lever = numerics::SKEWMX(moment - mass * d);
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i)
            if (i != j) m(i, 3 + j) = -lever(i, j);
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < j; ++i) m(j, i) = m(i, j);
}

}  // namespace korva
