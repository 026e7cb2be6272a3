/*
 * Moves mass matrices to another reference point with MASTRF and into a body's placement with
 * TRMI2B. Point masses serve as the measure, because ELMAT6 can give their matrix directly at the
 * new place.
 */
#include "korva/femass/mass_matrix.h"

#include "numerics/rigid_body.h"
#include "support/run_store.h"
#include "weighed_model.h"

namespace korva {
namespace {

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

TEST(MassMatrix, FollowsItsBody) {
    RunStore run;
    const Vec3 at{{1, 2, 3}}, shift{{4, -5, 6}};
    const Mat6 given = numerics::ELMAT6(10, {{1, 1, 1}}, at, Mat3::identity());
    const auto turned = [](const Mat4& to_body, Mat6d m) {
        // TRMI2B finds the placement in the stored records, so it has to be put there before the
        // call.
        put_record(Record::model_placements, {1, 1}, placed_by(to_body));
        TRMI2B(1, Model::panels, m);
        return as<real>(m);
    };
    Mat6 moved = given;
    // Moving the body by shift is the same as moving the reference point by -shift.
    MASTRF(moved, {}, -shift);
    expect_near(turned(numerics::TRFANG(shift, 0, 0, 0), as<double>(given)), moved, 1e-3f);
    const Mat4 placed = numerics::TRFANG(shift, 0.3f, -0.7f, 1.1f);
    expect_near(turned(placed, as<double>(given)),
                numerics::ELMAT6(10, {{1, 1, 1}}, numerics::transform(placed, at), Mat3::identity()), 1e-3f);

    // Drawn 20 km away, where the inertia about the origin is 4E8 times its own.
    MassMoments dumbbell;
    for (const double y : {-1, 1}) dumbbell.add(5, {{20000, y, 0}});
    // Two masses of 5 kg, 1 m off the axis, leave 10. Single precision would lose that beside 4E9.
    EXPECT_NEAR(turned(numerics::TRFANG({{-20000, 0, 0}}, 0, 0, 0), dumbbell.matrix())(5, 5), 10, 1e-3);

    Mat6d left = as<double>(given);
    // No placement was put for 2, so the matrix stays as it was and a message is printed.
    TRMI2B(2, Model::panels, left);
    EXPECT_EQ(left, as<double>(given));
    EXPECT_NE(run.printed().find("CALLED FROM SUBROUTINE TRMI2B"), std::string::npos);
}

}  // namespace
}  // namespace korva
