#include "korva/femass/mass_matrix.h"

#include <gtest/gtest.h>

#include "numerics/rigid_body.h"

namespace korva {
namespace {

void expect_near(const Mat6& a, const Mat6& b, real tolerance) {
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) EXPECT_NEAR(a(i, j), b(i, j), tolerance) << i + 1 << "," << j + 1;
}

TEST(MassMatrix, MovesItsReferencePoint) {
    const Vec3 at{{1, 2, 3}}, from{{4, -5, 6}}, to{{-3, 0.5f, 2}};
    const auto point_mass = [&at](const Vec3& reference) {
        return numerics::ELMAT6(10, {{1, 1, 1}}, at - reference, Mat3::identity());
    };
    Mat6 m = point_mass(from);
    for (int j = 0; j < 6; ++j)
        for (int i = j + 1; i < 6; ++i) m(i, j) = 99;  // does not count
    MASTRF(m, from, to);
    expect_near(m, point_mass(to), 1e-3f);
    MASTRF(m, to, from);
    expect_near(m, point_mass(from), 1e-3f);
}

}  // namespace
}  // namespace korva
