/*
 * Checks rigid transformations of points, mass matrices, loads and motions. Most tests compute one
 * result in two ways, for example by a 6x6 matrix and by separate rotations and cross products.
 * Six-component values hold the translation or force first, then the rotation or moment. Angles
 * are in radians, except for ROTMAX, which takes degrees.
 */
#include "numerics/rigid_body.h"

#include <gtest/gtest.h>

#include <numbers>

#include "numerics/rotation.h"

using namespace numerics;

namespace {

constexpr real quarter = std::numbers::pi_v<real> / 2;

// Uses expectations that do not stop the test, so a mismatch reports every differing entry with
// its row and column.
template <int R, int C>
void expect_near(const Fixed<real, R, C>& a, const Fixed<real, R, C>& b, real tolerance) {
    for (int j = 0; j < C; ++j)
        for (int i = 0; i < R; ++i) EXPECT_NEAR(a(i, j), b(i, j), tolerance) << i << "," << j;
}

}  // namespace

TEST(RigidBody, PointsGoThereAndBack) {
    // A quarter turn about z takes (1, 0, 0) to (0, 1, 0), and the shift by (4, 5, 6) then gives
    // (4, 6, 6).
    expect_near(transform(TRFANG({{4, 5, 6}}, quarter, 0, 0), Vec3{{1, 0, 0}}), Vec3{{4, 6, 6}}, 1e-6f);

    const Mat4 m = TRFANG({{4, -5, 6}}, 0.3f, -0.7f, 1.1f);
    // Division by quarter and the factor 90 convert to degrees. The product shows the order of the
    // angles: the turn about x acts first, then y, then z.
    const Mat3 r = ROTMAX(Axis::z, 0.3f / quarter * 90) * ROTMAX(Axis::y, -0.7f / quarter * 90) *
                   ROTMAX(Axis::x, 1.1f / quarter * 90);
    expect_near(rotation_part(m), r, 1e-6f);

    const Vec3 p{{1, 2, 3}};
    expect_near(transform_back(m, transform(m, p)), p, 1e-5f);
    // turn_back undoes the rotation only, so a direction is not shifted.
    expect_near(turn_back(m, r * p), p, 1e-5f);
}

TEST(RigidBody, MassAtAPoint) {
    const Mat6 m = ELMAT6(10, {{1, 1, 1}}, {{1, 2, 3}}, Mat3::identity());
    // With mass 10 at (1, 2, 3) the coupling terms are 10 * 3, 10 * 1 and 10 * 2, and the inertia
    // about x is 10 * (2^2 + 3^2) = 130.
    EXPECT_FLOAT_EQ(m(0, 4), 30);
    EXPECT_FLOAT_EQ(m(1, 5), 10);
    EXPECT_FLOAT_EQ(m(2, 3), 20);
    EXPECT_FLOAT_EQ(m(3, 3), 130);

    Mat6 about_itself;
    for (int i = 0; i < 3; ++i) about_itself(i, i) = 10;
    expect_near(IDTRAN_MAT(Mat3::identity(), {{1, 2, 3}}, about_itself), m, 1e-4f);

    // Local coefficients along axes of its own: as many in the turned matrix as in the local one moved and turned.
    const Mat3 r = ROTMAX(Axis::z, 30) * ROTMAX(Axis::x, -50);
    // The diagonal 2, 4, 6 equals the mass 2 times the coefficients 1, 2, 3 given to ELMAT6 below.
    for (int i = 0; i < 3; ++i) about_itself(i, i) = 2 * real(i + 1);
    expect_near(IDTRAN_MAT(r, {{1, 2, 3}}, about_itself), ELMAT6(2, {{1, 2, 3}}, {{1, 2, 3}}, transpose(r)), 1e-4f);
}

TEST(RigidBody, WorkDoesNotDependOnTheReferencePoint) {
    const Vec3 from{{1, -2, 3}}, to{{-4, 5, 0.5f}};
    const Vec6c load{{cplx(1, 2), cplx(-3, 0.5f), cplx(2, 2), cplx(5, -1), cplx(0, 4), cplx(-6, 1)}};
    const Vec6c motion{
        {cplx(0.5f, 1), cplx(2, -1), cplx(-1, 3), cplx(0.1f, 0.2f), cplx(-0.3f, 0.1f), cplx(0.2f, -0.4f)}};
    // The two calls take their points in opposite order. The moment loses d x F while the
    // translation gains w x d, with d = to - from, and these changes cancel in the product.
    const cplx work = dot(COFF33(load, from, to), LOCMOT(to, from, motion));
    EXPECT_LT(std::abs(work - dot(load, motion)), 1e-5f * std::abs(work));

    EXPECT_LT(std::abs(vertical_motion(to, from, motion) - LOCMOT(to, from, motion)[2]), 1e-6f);
    // The real 6x6 transformation says the same.
    const Mat6 t = TRAN6A(Mat3::identity(), to - from);
    for (int i = 0; i < 6; ++i)
        EXPECT_LT(std::abs(CMUL33(transpose(t), motion)[i] - LOCMOT(to, from, motion)[i]), 1e-5f);
}

TEST(RigidBody, SixBySixTransformation) {
    const Mat6 about_y = TRAN6A(Vec6{{0, 0, 0, 0, quarter, 0}});
    EXPECT_NEAR(about_y(0, 2), -1, 1e-6);
    EXPECT_NEAR(about_y(2, 0), 1, 1e-6);
    EXPECT_NEAR(about_y(3, 5), -1, 1e-6);
    // TRAN6Y must ignore the angles 0.4 and 0.8 and turn about y only.
    expect_near(TRAN6Y({{1, 2, 3, 0.4f, 0.6f, 0.8f}}), TRAN6A(Vec6{{1, 2, 3, 0, 0.6f, 0}}), 1e-6f);
    // The angles describe the turned axes, so the matrix is the transpose of the rotation.
    const Mat6 t = TRAN6A(Vec6{{0, 0, 0, 0.3f, 0.5f, 0.7f}});
    // TRFANG takes the angles as z, y, x, the reverse of the order in the vector.
    const Mat4 m = TRFANG({}, 0.7f, 0.5f, 0.3f);
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(t(i, j), m(j, i), 1e-6);

    // Rotations are axial vectors, so a reflection gives their block the extra factor -1 of its
    // determinant.
    EXPECT_EQ(TRAN6A(REFLMX(Axis::y), {})(3, 3), -1);
    EXPECT_EQ(TRAN6A(Mat3{}, {{1, 2, 3}}), Mat6{});

    Mat6 b;
    // Without an offset t is a pure turn and gets its inverse; the offset (1, 1, 1) below is
    // refused with -1.
    EXPECT_EQ(TRAN66(t, b).code, 0);
    expect_near(t * b, Mat6::identity(), 1e-6f);
    EXPECT_EQ(TRAN66(TRAN6A(Mat3::identity(), {{1, 1, 1}}), b).code, -1);
}

TEST(RigidBody, LoadColumnsMoveLikeLoads) {
    Mat6 a;
    for (int i = 0; i < 36; ++i) a[i] = real((i * 7) % 11);
    const Vec6 position{{1, -2, 3, 0, 0.6f, 0}};
    // The negative angle expresses vectors in the axes turned by 0.6 about y.
    const Mat3 r = ROTMAX(Axis::y, -0.6f / quarter * 90);
    const Mat6 moved = BODTR6(position, a);
    for (int j = 0; j < 6; ++j) {
        const Vec3 force{{a(0, j), a(1, j), a(2, j)}}, moment{{a(3, j), a(4, j), a(5, j)}};
        // The moment is first taken to the new point by subtracting p x F, and only then turned.
        const Vec3 f = r * force, m = r * (moment - cross(Vec3{{1, -2, 3}}, force));
        for (int i = 0; i < 3; ++i) {
            EXPECT_NEAR(moved(i, j), f[i], 1e-4);
            EXPECT_NEAR(moved(i + 3, j), m[i], 1e-4);
        }
    }
}

TEST(RigidBody, BlocksAreScaled) {
    Fixed<real, 7, 7> a;
    a.a.fill(1);
    // The blocks meet between index 2 and 3: factor 2 before it, 4 after it, and 3 for the
    // coupling on both sides.
    SCLBLK(a, 2, 3, 4);
    EXPECT_EQ(a(2, 2), 2);
    EXPECT_EQ(a(2, 3), 3);
    EXPECT_EQ(a(3, 2), 3);
    EXPECT_EQ(a(3, 3), 4);
}
