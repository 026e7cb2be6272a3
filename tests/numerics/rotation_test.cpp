#include "numerics/rotation.h"

#include <gtest/gtest.h>

using namespace numerics;

namespace {

/// The product of rotations by x, y and z degrees in the order of `sequence`.
Mat3 product(int sequence, real x, real y, real z) {
    const Mat3 rx = ROTMAX(Axis::x, x), ry = ROTMAX(Axis::y, y), rz = ROTMAX(Axis::z, z);
    switch (sequence) {
        case 1:
            return rz * ry * rx;
        case 2:
            return ry * rx * rz;
        case 3:
            return rx * rz * ry;
        case 4:
            return ry * rz * rx;
        case 5:
            return rz * rx * ry;
        default:
            return rx * ry * rz;
    }
}

}  // namespace

TEST(Rotation, AnglesComeBackForEverySequence) {
    const real sets[][3] = {{10, 20, 30}, {-70, 80, -85}, {5, -60, 45}};
    for (int sequence = 1; sequence <= 6; ++sequence)
        for (const auto& a : sets) {
            const RotationAngles r = ROTANG(product(sequence, a[0], a[1], a[2]), sequence, 1e-3f, 0.01f);
            EXPECT_TRUE(r.status.done());
            EXPECT_NEAR(r.x, a[0], 0.01) << sequence;
            EXPECT_NEAR(r.y, a[1], 0.01) << sequence;
            EXPECT_NEAR(r.z, a[2], 0.01) << sequence;
            EXPECT_FALSE(r.reflection);
        }
}

TEST(Rotation, MiddleAngleOfNinetyGivesTheWholeTurnToTheFirst) {
    const int middle[] = {1, 0, 2, 2, 0, 1}, last[] = {2, 1, 0, 1, 2, 0};
    for (int sequence = 1; sequence <= 6; ++sequence)
        for (real quarter : {90.0f, -90.0f}) {
            real a[3] = {20, 20, 20};
            a[middle[sequence - 1]] = quarter;
            const Mat3 t = product(sequence, a[0], a[1], a[2]);
            const RotationAngles r = ROTANG(t, sequence, 1e-3f, 0.01f);
            EXPECT_EQ((std::array{r.x, r.y, r.z})[last[sequence - 1]], 0);
            const Mat3 difference = product(sequence, r.x, r.y, r.z) - t;
            for (real d : difference.values()) EXPECT_NEAR(d, 0, 1e-5) << sequence << " " << quarter;
        }
}

TEST(Rotation, ReflectionsAndErrors) {
    const Mat3 t = product(1, 10, 20, 30);
    const RotationAngles r = ROTANG(t * REFLMX(Axis::z), 1, 1e-3f, 0.01f);
    EXPECT_TRUE(r.reflection);
    EXPECT_NEAR(r.determinant, -1, 1e-5);
    EXPECT_NEAR(r.z, 30, 0.01);

    EXPECT_EQ(ROTANG(t * 1.01f, 1, 1e-3f, 0.01f).status.code, -3);
    EXPECT_EQ(ROTANG(t, 7, 1e-3f, 0.01f).status.code, -4);
    // Half a turn about z counts as 180, never as -180.
    for (int sequence : {1, 2, 5, 6})
        EXPECT_EQ(ROTANG({{-1, 0, 0, 0, -1, 0, 0, 0, 1}}, sequence, 1e-3f, 0.01f).z, 180) << sequence;
}
