// Mooring lines and tension legs on a body.
#include "korva/memberloads/motion_loads.h"
#include "korva/motions/line_restoring.h"
#include "support/morison_model.h"

namespace korva {
namespace {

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
    return {.scale = {.density = 1.025f, .gravity = 9.81f, .length = 10, .volume = 166.272f},
            .reference = {},
            .motion = {},
            .omega = 1};
}

TEST(MooringLine, ForceAtTheWinch) {
    RunStore run;
    set_waves({});
    MorisonModel m;
    m.mooring(line(1));
    MemberPart winch;
    ASSERT_TRUE(MDSLEM(1, 2, winch).done());
    MovingBody b = body();
    const Vec6 still = line_at_rest(b, winch);
    const Vec3 expected{{0.4741f, -0.1354f, -0.3386f}};
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(still[i], expected[i], 5.0e-4f);

    Mat6 stiffness;  // of the spring alone
    stiffness(0, 0) = 300 * 10 / (1.025f * 9.81f * 166.272f);
    b.motion[0] = 1;
    const Vec6c moving = FORANC(b, winch, stiffness);
    const Vec3 change{{-1.2317f, 0.3519f, 0.8798f}};
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(moving[i].real(), change[i], 1.3e-3f);
}

// Seen from the body, which turns, all of a leg's load is a force at its upper end.
TEST(TensionLeg, PullsAtItsUpperEnd) {
    RunStore run;
    const Vec3 platform{{30, 20, -25}}, seabed{{33, 16, -125}};
    const real pretension = 900;
    Mat6 stiffness;
    ASSERT_TRUE(TLPSTF(pretension, 400, seabed, platform, stiffness).done());
    const Vec3 pull = pretension / norm(seabed - platform) * (seabed - platform);
    const std::vector<real> at_rest{pull[0], pull[1], pull[2], 0, 0, 0};
    ASSERT_TRUE(PGHYD(Put::create, Record::line_data, {1, 1}, at_rest).done());
    ASSERT_TRUE(PGHYD(Put::create, Record::line_stiffness, {1, 1}, stiffness.values()).done());
    MemberPart leg;
    leg.type = MemberType::tension_leg;
    leg.line = 1;
    leg.centre = platform;
    MovingBody b = body();
    b.motion = {{0.3f, cplx(0, 0.2f), 0.1f, 0.4f, cplx(0.5f, -0.2f), 0.7f}};
    Mat6 stored;
    Vec6c load;
    ASSERT_TRUE(line_stiffness(b, leg, stored).done());
    ASSERT_TRUE(FORTLP(b, leg, stored, 0, load).done());
    const Vec6c expected = at_arm({{load[0], load[1], load[2]}}, platform, 10);
    for (int i = 0; i < 6; ++i) EXPECT_LT(std::abs(load[i] - expected[i]), 1e-4f) << i;
}

/// The matrix file may give damping, too.
TEST(TensionLeg, MatricesOnFile) {
    RunStore run;
    set_waves({});
    MemberPart leg;
    leg.type = MemberType::tension_leg;
    leg.line = 3;
    leg.matrices_on_file = true;
    MovingBody b = body();
    b.motion[0] = 1;
    std::vector<real> words(36);
    words[0] = 50;
    ASSERT_TRUE(PGHYD(Put::create, Record::line_data, {1, 3}, Vec6{}.values()).done());
    ASSERT_TRUE(PGHYD(Put::create, Record::leg_matrices, {1, 3, 1}, words).done());
    words.resize(72);
    words[36] = 20;
    ASSERT_TRUE(PGHYD(Put::create, Record::leg_matrices, {1, 3, 2}, words).done());
    const real spring = 50 * 10 / (1.025f * 9.81f * 166.272f);
    const real damper = 20 / (1.025f * 166.272f * std::sqrt(0.981f));
    for (int wave : {0, 1}) {
        Vec6c load;
        ASSERT_TRUE(FORTLP(b, leg, {}, wave, load).done());
        EXPECT_LT(std::abs(load[0] + cplx(spring, wave * damper)), 1.0e-5f);
    }
}

}  // namespace
}  // namespace korva
