/*
 * Checks how points and directions pass between the axes of the input, the body and the globe, and
 * what the rise of a point does to the water pressure. The placements are records of the store,
 * which a test may change between two calls.
 */
#include "korva/store/body_axes.h"

#include <numbers>

#include "numerics/rigid_body.h"
#include "support/run_store.h"

namespace korva {
namespace {

TEST(BodyAxes, LeadThereAndBack) {
    RunStore run;
    constexpr real quarter = std::numbers::pi_v<real> / 2;
    put_record(Record::body_placements, {2}, placed_by(numerics::TRFANG({{10, 0, 0}}, quarter, 0, 0)));
    put_record(Record::model_placements, {1, 1}, placed_by(numerics::TRFANG({{0, 0, -5}}, 0, 0, 0)));
    const Vec3 p{{1, 2, 3}}, global{{8, 1, 3}};
    // A quarter turn about z takes (1, 2, 3) to (-2, 1, 3), and the shift by 10 in x makes it (8,
    // 1, 3).
    EXPECT_LT(norm(TRFGLB(2, p) - global), 1e-5f);
    EXPECT_LT(norm(TRFGBO(2, global) - p), 1e-5f);
    EXPECT_EQ(TRFBD1(p), (Vec3{{1, 2, -2}}));
    EXPECT_EQ(TRFIN1(TRFBD1(p)), p);
    put_record(Record::body_placements, {2}, placed_by(Mat4::identity()));  // a changed record counts from then on
    EXPECT_EQ(TRFGLB(2, p), p);
    EXPECT_EQ(TRFGLB(3, p), p);
    EXPECT_NE(run.printed().find("CALLED FROM SUBROUTINE TRFGLB"), std::string::npos);
}

TEST(BodyAxes, KeepTheLengthOfDirectionsInAModelOfMillimetres) {
    RunStore run;
    constexpr real quarter = std::numbers::pi_v<real> / 2;
    Mat4 drawn = numerics::TRFANG({{10, 0, 0}}, quarter, 0, 0);
    // The turning part alone is scaled, as for a drawing in millimetres; directions must still
    // come out with length 1 and not 0.001.
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row) drawn(row, column) *= 1e-3f;
    put_record(Record::model_placements, {1, 1}, placed_by(drawn));
    const Vec3 x{{1, 0, 0}}, y{{0, 1, 0}};
    EXPECT_LT(norm(turn_to_body(Model::panels, x) - y), 1e-6f);
    EXPECT_LT(norm(turn_to_input(Model::panels, y) - x), 1e-6f);
    // A direction of zero has no length to divide by and has to stay zero.
    EXPECT_EQ(turn_to_body(Model::panels, {}), Vec3());
}

TEST(BodyAxes, HydrostaticPressureFallsWhereThePointRises) {
    RunStore run;
    Vec6c roll;
    roll[3] = cplx(0, 0.1f);
    EXPECT_EQ(FHPRES({{0, 5, 0}}, roll, 10), cplx(0));
    set(Option::hydrostatic_pressure_change);
    // The point rises by 5 * 0.1i; times 10 that is 5i, and the pressure falls by as much.
    EXPECT_NEAR(FHPRES({{0, 5, 0}}, roll, 10).imag(), -5, 1e-5);
}

}  // namespace
}  // namespace korva
