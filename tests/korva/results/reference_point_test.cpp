// The matrices of the result reference point are those that the input step makes for (10, 0, 0) with L = 20.
#include "korva/results/reference_point.h"

#include <numbers>

#include "base/modes.h"
#include "numerics/rigid_body.h"
#include "support/run_store.h"

namespace korva {
namespace {

using namespace modes;

// Fills the shared reference as the input step would, and needs a live RunStore. Motions and
// forces use the same skew-symmetric block, once at the upper right and once at the lower left;
// this keeps the work of a force unchanged. In stored form the lever is divided by the length: 10
// / 20 = 0.5.
void give_point(const Vec3& point, real length) {
    ResultReference& reference = RUNCOM.reference;
    reference.point = point;
    reference.motions = reference.stored_motions = numerics::TRAN6A(Mat3::identity(), point);
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            reference.forces(i + 3, j) = reference.motions(i, j + 3);
            reference.stored_motions(i, j + 3) /= length;
            reference.stored_forces(i + 3, j) = reference.stored_motions(i, j + 3);
        }
}

TEST(ReferencePoint, WorkAndEnergyStayTheSame) {
    const RunStore run;
    give_point({{10, 0, 0}}, 20);
    const Vec6c force{{1, 2, cplx(3, 1), 4, 5, 6}}, motion{{1, 0, 2, 0, cplx(0, 1), 0}};
    EXPECT_EQ(force_at_reference(Form::stored, force), force) << "no point was asked for";

    set(Option::reference_point);
    for (Form form : {Form::stored, Form::dimensional}) {
        const real lever = form == Form::stored ? 0.5f : 10;
        const Vec6c f = force_at_reference(form, force), x = motion_at_reference(form, motion);
        EXPECT_EQ(f[pitch], force[pitch] + lever * force[heave]) << "a force at the origin pitches the bow down";
        EXPECT_EQ(x[heave], motion[heave] - lever * motion[pitch]);
        EXPECT_NEAR(std::abs(dot(f, x) - dot(force, motion)), 0, 1e-5);
    }

    // With a heave stiffness of 1 alone, the lever enters once for pitch with heave, giving 10,
    // and twice for pitch with pitch, giving 0.5 * 0.5 = 0.25.
    Mat6 restoring;
    restoring(heave, heave) = 1;
    EXPECT_EQ(TRMXPR(Form::stored, restoring)(pitch, pitch), 0.25f);
    EXPECT_EQ(TRMXPR(Form::dimensional, restoring)(pitch, heave), 10);
}

TEST(ReferencePoint, DriftByMomentumKeepsItsMomentWhenBodyAndWavesMoveTogether) {
    constexpr real quarter = std::numbers::pi_v<real> / 2;
    // Both cases are the same body and drift. In the second, the body lies at (1, 3) over L, so
    // the moment about its origin is 9 - 3 * 2 = 3, and the quarter turn makes the force -2 in x a
    // sway of 2. The reference point then leaves 3 - 0.5 * 2 = 2.
    for (const auto& [axes, momentum] : {std::pair{Mat4::identity(), Vec3{{0, 2, 3}}},
                                         {numerics::TRFANG({{20, 60, 0}}, quarter, 0, 0), {{-2, 0, 9}}}}) {
        const RunStore run;
        ASSERT_TRUE(INREAC(Real::length, 20).done());
        put_record(Record::body_placements, {1}, placed_by(axes));
        put_record(Record::momentum_drift, {1, 1}, momentum);
        give_point({{10, 0, 0}}, 20);
        set(Option::reference_point);
        Vec6 drift;
        ASSERT_TRUE(read_momentum_drift(1, 1, drift).done());
        EXPECT_NEAR(drift[yaw], 2, 1e-5);
    }
}

}  // namespace
}  // namespace korva
