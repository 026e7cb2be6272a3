/*
 * Checks the force and stiffness that tension legs, anchor lines and members under water give to a
 * body. A test fills the flat array of a member part, using the part:: offsets, and puts it into
 * the store under an element number. RESTLP, RESANC or RES2DM then finds it by that number, so the
 * record has to be there before the call. The stiffness of a leg is compared with differences of
 * an exact spring force, the others with products worked out by hand.
 */
#include "korva/motions/line_restoring.h"

#include <cmath>

#include "korva/store/angles.h"
#include "numerics/rigid_body.h"
#include "support/run_store.h"

namespace korva {
namespace {

using Part = std::array<real, part::words>;

void put_part(int element, const Part& data) { put_record(Record::member_parts, {element, 1}, data); }

void set_point(Part& data, const Vec3& at) { std::ranges::copy(at.a, data.begin() + part::centre); }

/// A point of the body after a small motion, its turn being a true rotation.
Vec3d moved(const Vec3d& p, const std::array<double, 6>& x) {
    const Vec3d turn{{x[3], x[4], x[5]}};
    const double angle = norm(turn);
    // A pure translation has no axis of rotation, and 1 / angle would divide by zero.
    if (angle == 0) return p + Vec3d{{x[0], x[1], x[2]}};
    const Vec3d axis = (1 / angle) * turn;
    // Rodrigues' formula for a turn about the origin, with the translation added afterwards.
    return std::cos(angle) * p + std::sin(angle) * cross(axis, p) + (1 - std::cos(angle)) * dot(axis, p) * axis +
           Vec3d{{x[0], x[1], x[2]}};
}

TEST(LineRestoring, OfATensionLegIsTheChangeOfItsForce) {
    RunStore run;
    Part data{};
    data[part::tendon_length] = 300;
    data[part::leg_pretension] = 1000;
    data[part::leg_stiffness] = 500;
    data[part::leg_line] = 1;
    data[part::leg_x] = 30;
    data[part::leg_y] = 100;
    set_point(data, {{20, -15, -25}});
    put_part(1, data);
    LineForce leg;
    ASSERT_TRUE(RESTLP(1, 1, leg).done()) << run.printed();

    // The tendon reaches sqrt(300^2 - 30^2 - 100^2) = 281.25 down, so a tension of 1000 pulls with
    // 1000 / 300 * (-30, -100, -281.25). The moments are the cross product of the attachment point
    // with that force.
    const double expected[] = {-100, -333.33, -937.49, 5729, 21250, -8166.7};
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(leg.force[i], expected[i], 1e-4 * std::abs(expected[i])) << i;

    // The tendon is a spring from the seabed, whose force is known at any place of the body.
    const Vec3d platform{{20, -15, -25}}, seabed{{-10, -115, -25 - std::sqrt(300.0 * 300 - 10900)}};
    const auto load = [&](const std::array<double, 6>& x) {
        // The translation is taken off again, so moments are about the origin of the moved body.
        // About a fixed origin, the columns for translation would gain terms from the pretension.
        const Vec3d arm = moved(platform, x) - Vec3d{{x[0], x[1], x[2]}};
        const Vec3d tendon = seabed - moved(platform, x);
        const Vec3d force = ((1000 + 500 * (norm(tendon) - 300)) / norm(tendon)) * tendon;
        const Vec3d moment = cross(arm, force);
        return std::array<double, 6>{force[0], force[1], force[2], moment[0], moment[1], moment[2]};
    };
    for (int j = 0; j < 6; ++j) {
        // Central differences, with a smaller step for rotations because they act through the long
        // arms.
        const double h = j < 3 ? 1e-2 : 1e-4;
        std::array<double, 6> ahead{}, back{};
        ahead[j] = h;
        back[j] = -h;
        const auto a = load(ahead), b = load(back);
        for (int i = 0; i < 6; ++i) {
            // The tolerance follows the size of the terms, with 30 as a typical arm: 0.5 for a
            // force per shift, 450 for a moment per turn.
            const double largest = (i < 3 ? 1 : 30) * (j < 3 ? 500.0 : 15000.0);
            // Stiffness is the force against the motion, hence back minus ahead.
            EXPECT_NEAR(leg.stiffness(i, j), (b[i] - a[i]) / (2 * h), 1e-3 * largest) << i << j;
        }
    }
    EXPECT_EQ(stored_length(Record::line_stiffness, {1, 1}), 36);
    EXPECT_EQ(stored_length(Record::line_data, {1, 1}), 6);

    // An offset of 301 in x alone exceeds the length of 300, so no depth is left for the tendon.
    data[part::leg_x] = 301;
    put_part(2, data);
    EXPECT_TRUE(RESTLP(2, 1, leg).failed());
    EXPECT_NE(run.printed().find("TENSION LEG OF ELEMENT    2 IS SHORTER THAN ITS OFFSET"), std::string::npos);
}

TEST(LineRestoring, OfAnAnchorLinePullsAlongTheLine) {
    RunStore run;
    Part data{};
    data[part::pretension] = 100;
    data[part::inner_angle] = 30;
    data[part::line_direction] = 150;
    data[part::horizontal_stiffness] = 7;
    data[part::vertical_stiffness] = 3;
    data[part::anchor_line] = 4;
    set_point(data, {{10, 2, -5}});
    put_part(1, data);
    LineForce line;
    ASSERT_TRUE(RESANC(1, 1, true, line).done());
    // The line pulls with 100 cos 30 = 86.60 along 150 degrees and with 100 sin 30 = 50 downwards.
    EXPECT_NEAR(line.force[0], -75, 1e-3);
    EXPECT_NEAR(line.force[1], 43.3013, 1e-3);
    EXPECT_NEAR(line.force[2], -50, 1e-3);
    EXPECT_NEAR(line.stiffness(0, 1), -3.0311, 1e-4);  // 7 cos 150 sin 150
    EXPECT_NEAR(line.stiffness(1, 1), 1.75, 1e-5);
    EXPECT_NEAR(line.stiffness(4, 2), -30, 1e-4);  // heave pitches it by -x
    // The second index is the number in part::anchor_line.
    EXPECT_EQ(stored_length(Record::line_stiffness, {1, 4}), 36);
    // Rounding leaves cos(90 degrees) slightly off zero, yet the surge force has to be exactly
    // zero.
    EXPECT_EQ(ANCSTF({.fairlead = {}, .pretension = 100, .direction = 90 * degree}).force[0], 0);
    // Nothing was put for index 2. The call still succeeds and clears the force left in `line` by
    // the call before.
    ASSERT_TRUE(RESANC(1, 2, true, line).done());
    EXPECT_EQ(line.force, Vec6{});
}

TEST(LineRestoring, OfMembersCountsWhatIsUnderWaterAndNotTiedToPanels) {
    RunStore run;
    Part data{};
    data[part::buoyancy_volume] = 4;
    data[part::waterplane_area] = 2;
    data[part::waterplane_x] = 3;
    set_point(data, {{3, 0, 0}});
    put_part(1, data);
    // The centre is now above water, which removes the volume but not the waterplane area.
    set_point(data, {{3, 0, 0.1f}});
    data[part::coupling] = 1;
    put_part(2, data);
    MemberBuoyancy found;
    ASSERT_TRUE(RES2DM(1, 1, false, found).done());
    EXPECT_EQ(found.moment, (Vec3{{12, 0, 0}}));
    // Area 2 at x = 3 gives 2, 2 * 3 = 6 and 2 * 9 = 18; the entries with y are zero.
    EXPECT_EQ(found.waterplane, (Vec6{{2, 6, 0, 18, 0, 0}}));
    // The third argument decides whether a part tied to panels counts: true keeps its waterplane,
    // false drops it.
    ASSERT_TRUE(RES2DM(2, 1, true, found).done());
    EXPECT_EQ(found.volume, 0);
    EXPECT_EQ(found.waterplane[0], 2);
    ASSERT_TRUE(RES2DM(2, 1, false, found).done());
    EXPECT_EQ(found.waterplane, Vec6{});
}

}  // namespace
}  // namespace korva
