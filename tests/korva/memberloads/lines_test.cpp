// Mooring lines and tension legs on a body.
#include "korva/memberloads/motion_loads.h"
#include "support/morison_model.h"

namespace korva {
namespace {

// Side 1 and side -1 give two lines half a turn about the z axis apart: the winch at (5, 2, -5)
// goes to (-5, -2, -5). Angles are in degrees here, but in radians in a MemberPart.
MorisonModel::Line line(real side) {
    return {.fairlead = {{12 * side, 0, -10}},
            .winch = {{5 * side, 2 * side, -5}},
            .pretension = 100,
            .inner_angle = 30,
            .direction = side > 0 ? 0.0f : 180.0f,
            .horizontal_stiffness = 300,
            .vertical_stiffness = 200,
            .number = side > 0 ? 1 : 2};
}

MovingBody body() {
    return {.scale = {.density = 1.025f, .gravity = 9.81f, .length = 10, .volume = 166.272f}, .motion = {}, .omega = 1};
}

TEST(MooringLine, GoesOnToTheWinch) {
    RunStore run;
    set_waves({});
    MorisonModel m;
    m.mooring(line(1));
    MemberPart winch;
    ASSERT_TRUE(MDSLEM(1, 2, winch).done());
    MovingBody b = body();
    Vec3 still;
    ASSERT_TRUE(pull_at_rest(winch, still).done());
    // The pretension along the way from the winch to the fairlead: 100 (12 - 5, 0 - 2, -10 + 5) /
    // sqrt(78).
    const Vec3 expected{{79.26f, -22.65f, -56.62f}};
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(still[i], expected[i], 0.1f);

    Mat6 stiffness;  // of the spring alone
    stiffness(0, 0) = 300 * 10 / (1.025f * 9.81f * 166.272f);
    b.motion[0] = 1;
    const Vec6c moving = FORANC(b, winch, stiffness);
    // The spring pulls the fairlead back by 1.794 along x. The share of that along the line, 1.794
    // cos 30 = 1.554, is the loss of tension, so the winch gets -1.554 (7, -2, -5) / sqrt(78).
    const Vec3 change{{-1.2317f, 0.3519f, 0.8798f}};
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(moving[i].real(), change[i], 1.3e-3f);
}

TEST(TensionLeg, HoldsABodyLikeALine) {
    RunStore run;
    set_waves({});
    MorisonModel m;
    m.tension_leg({{7, 4, -15}}, 3);
    MemberPart leg, line;
    ASSERT_TRUE(MDSLEM(1, 1, leg).done());
    line.type = MemberType::mooring;
    line.part = 1;
    line.pretension = 100;
    line.inner_angle = pi / 3;
    line.line_direction = pi / 6;
    // Both ends lie at the centre of the leg, so that the lever arms, and with them the moments,
    // are the same.
    line.centre = line.winch = leg.centre;
    const Vec3 pull{{43.3013f, 25, -86.6025f}};  // 100 (cos 60 cos 30, cos 60 sin 30, -sin 60)
    put_record(Record::line_data, {1, 3}, at_arm(pull, leg.centre, 1));
    MovingBody b = body();
    b.motion = {{1, 0.2f, cplx(0, 0.3f), 0.4f, cplx(0.5f, -1), 0.6f}};
    Mat6 stiffness;
    // This matrix is unsymmetric: entries 1 and 6, which mirror each other, are 0.01 and 0.06.
    // Rows taken for columns would show.
    for (int i = 0; i < 36; ++i) stiffness.a[i] = 0.01f * real(i % 7);
    Vec6c load;
    ASSERT_TRUE(FORTLP(b, leg, stiffness, 0, load).done());
    expect_close(load, FORANC(b, line, stiffness), 1.0e-5f);
    Vec3 of_leg, of_line;
    ASSERT_TRUE(pull_at_rest(leg, of_leg).done() && pull_at_rest(line, of_line).done());
    EXPECT_EQ(of_leg, pull);
    EXPECT_LT(norm(of_leg - of_line), 1.0e-3f);
}

/// The matrix file may give damping, too.
TEST(TensionLeg, TakesItsMatricesFromTheFile) {
    RunStore run;
    set_waves({});
    MorisonModel m;
    m.tension_leg({{0, 0, -20}}, 3);
    m.change(part::leg_mode, 1);
    MemberPart leg;
    ASSERT_TRUE(MDSLEM(1, 1, leg).done());
    MovingBody b = body();
    b.motion[0] = 1;
    // With no pull at rest, and no stiffness handed to FORTLP below, the load has to come from the
    // matrices in the store.
    put_record(Record::line_data, {1, 3}, Vec6{});
    std::vector<real> words(36);
    words[0] = 50;
    put_record(Record::leg_matrices, {1, 3, 1}, words);
    words.resize(72);
    words[36] = 20;
    put_record(Record::leg_matrices, {1, 3, 2}, words);
    const real spring = 50 * 10 / (1.025f * 9.81f * 166.272f);
    // Here 0.981 is g / L. With omega = 1 the damper comes to 0.118, beside 0.299 for the spring.
    const real damper = 20 / (1.025f * 166.272f * std::sqrt(0.981f));
    // Wave 1 has to find the damping, words 36 to 71 of the longer record; for wave 0 just the
    // spring may count.
    for (int wave : {0, 1}) {
        Vec6c load;
        ASSERT_TRUE(FORTLP(b, leg, {}, wave, load).done());
        EXPECT_LT(std::abs(load[0] + cplx(spring, wave * damper)), 1.0e-5f);
    }
}

}  // namespace
}  // namespace korva
