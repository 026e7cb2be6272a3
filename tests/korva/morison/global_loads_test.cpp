/*
 * Runs FORMOR over small Morison models and compares the loads it leaves in the store with values
 * worked out by hand. A test first makes a RunStore, then sets the waves, puts members and options
 * into the store, runs the calculation and reads the records back with stored<>. That order
 * matters, because FORMOR takes its input from the store and not from arguments. One test goes
 * below FORMOR: it calls the kinematics of a single part, and FORDET, directly.
 */
#include "korva/morison/global_loads.h"

#include "korva/morison/part_loads.h"
#include "korva/morison/time_steps.h"
#include "support/morison_model.h"

namespace korva {
namespace {

// Takes the six diagonal terms alone, so a test that uses it says nothing about the coupling terms
// of the matrix.
Vec6 diagonal_of(const Mat6& m) { return {{m(0, 0), m(1, 1), m(2, 2), m(3, 3), m(4, 4), m(5, 5)}}; }

/// In store form, by hand: Morison's equation with each part as a point in its middle, drag linearised by 8/(3 pi)
/// times 1.2 m/s, and pressure on the ends.
TEST(GlobalLoads, AddUpAllMembersOfARaft) {
    RunStore run;
    set_waves({.amplitude = 1.2f});
    put_balanced_raft();
    ASSERT_TRUE(FORMOR().done());
    const Vec6c force = stored<Vec6c>(Record::morison_forces, {1, 1});
    Vec6 re, im;
    for (int i = 0; i < 6; ++i) {
        re[i] = force[i].real();
        im[i] = force[i].imag();
    }
    expect_close(re, {{0.03871f, 0.04681f, -0.53520f, 0.05244f, -0.03645f, 0.06306f}}, 1.0e-4f);
    expect_close(im, {{0.28705f, 0.24453f, 0.08764f, 0.34635f, -0.48825f, -0.03552f}}, 1.0e-4f);
    expect_close(diagonal_of(stored<Mat6>(Record::morison_added_mass, {1})),
                 {{0.17169f, 0.84544f, 0.89794f, 1.44486f, 0.49874f, 0.31306f}}, 1.0e-4f);
    expect_close(diagonal_of(stored<Mat6>(Record::morison_damping, {1})),
                 {{0.05471f, 0.22479f, 0.24261f, 0.38201f, 0.14581f, 0.08563f}}, 1.0e-4f);
}

/// Drag that is linearised about the motions comes later: here it would count twice.
TEST(GlobalLoads, LeaveDragToItsLinearisation) {
    RunStore run;
    set_waves({.amplitude = 1.2f});
    put_raft();
    ASSERT_TRUE(ININTC(Integer::drag_linearisation, 2).done());
    ASSERT_TRUE(FORMOR().done());
    // The comparison is exact, so the drag term has to be left out and not merely be small.
    EXPECT_EQ(stored<Mat6>(Record::morison_damping, {1}), Mat6{});
}

/// The panel model has the pressure on the ends of members. Only in a dual model does the combination take it out
/// again.
TEST(GlobalLoads, LeaveOutEndsThatPanelsReplace) {
    for (bool dual : {false, true})
        for (bool solved : {false, true}) {
            // A second FORMOR over the same store fails because the loads are there already, so
            // each combination gets a store of its own.
            RunStore run;
            set_waves({});
            set(Option::dual_model, dual);
            // A place of -1 stands for a wave that the panels have not solved; its end pressure
            // must then stay with the member.
            ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{solved ? 1 : -1}).done());
            MorisonModel m;
            m.pressure_area({{0, 0, -5}}, {{0, 0, 1}}, 2, true);
            ASSERT_TRUE(FORMOR().done());
            // One case of the four gives zero: solved without dual.
            const bool left_out = solved && !dual;
            EXPECT_EQ(std::abs(stored<Vec6c>(Record::morison_forces, {1, 1})[2]) == 0, left_out);
            EXPECT_EQ(stored<Vec6c>(Record::dual_forces, {1, 1}), stored<Vec6c>(Record::morison_forces, {1, 1}));
        }
}

TEST(GlobalLoads, TellWhatPanelsCarryAsWell) {
    RunStore run;
    set_waves({.amplitude = 1});
    set(Option::dual_model);
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{1}).done());
    MorisonModel m;
    // The tube is sqrt(12*12 + 9*9) = 15 long, its axis is (0.8, 0, 0.6) and its middle lies at z
    // = -3.5. These numbers return in the expected drag below.
    m.tube({.from = {{-6, 0, -8}}, .to = {{6, 0, 1}}});  // leans through the surface
    // Coupling 1 ties the member to panels. Without it the dual records stay zero, as the next
    // test shows.
    m.change(part::coupling, 1);
    ASSERT_TRUE(FORMOR().done());
    EXPECT_EQ(stored<Mat6>(Record::dual_added_mass, {1}), stored<Mat6>(Record::morison_added_mass, {1}));
    // Drag stays with the member.
    const Vec6c rest = stored<Vec6c>(Record::morison_forces, {1, 1}) - stored<Vec6c>(Record::dual_forces, {1, 1});
    const numerics::PlaneWave wave(40, 9.81f, pi / 6, ARRCOM(RealRow::wave_numbers)[0]);
    // Drag comes from the velocity across the axis, taken at the middle of the one part. The
    // factor 10 / (9.81 * 166.272), length over gravity times volume, then brings it to store
    // form.
    const Vec3c velocity = across(numerics::WAVKIN(wave, {{0, 0, -3.5f}}).velocity, {{0.8f, 0, 0.6f}});
    for (int i = 0; i < 3; ++i)
        EXPECT_LT(std::abs(rest[i] - 0.5f * 15 * harmonic_drag * velocity[i] * 10.0f / (9.81f * 166.272f)), 1.0e-6f);
}

TEST(GlobalLoads, KeepABraceThatHasNoPanels) {
    RunStore run;
    set_waves({});
    set(Option::dual_model);
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{1}).done());
    MorisonModel m;
    m.tube({.from = {{-6, 0, -8}}, .to = {{6, 0, -8}}});
    ASSERT_TRUE(FORMOR().done());
    EXPECT_EQ(stored<Vec6c>(Record::dual_forces, {1, 1}), Vec6c{});
    EXPECT_EQ(stored<Mat6>(Record::dual_added_mass, {1}), Mat6{});
}

TEST(GlobalLoads, NeedADisplacement) {
    RunStore run;
    // Stored loads are divided by the displaced volume, so without one FORMOR has to stop with a
    // message.
    set_waves({.volume = 0});
    put_raft();
    EXPECT_TRUE(FORMOR().failed());
    EXPECT_NE(run.printed().find("ERROR FROM COMPUTING ADDED MASS MATRIX"), std::string::npos);
}

TEST(GlobalLoads, FollowTheDiffractedWave) {
    RunStore run;
    set_waves({});
    set(Option::diffracted_wave_on_members);
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector<int>{1}).done());
    ASSERT_TRUE(ININTC(Integer::member_points, 2).done());
    // Six numbers belong to a point. The first point is all zero, so reading it by mistake cannot
    // give the expected velocity.
    put_record(Record::member_velocities, {1, 1}, {0, 0, 0, 0, 0, 0, 1, 2, 3, 4, 5, 6});
    MorisonModel m;
    m.tube({.from = {{0, -1, .5f}}, .to = {{0, 1, .5f}}});
    m.change(part::field_point, 2);
    Environment e;
    ASSERT_TRUE(MDGLOE(e).done());
    MemberPart p;
    ASSERT_TRUE(MDSLEM(1, 1, p).done());
    PartWave water;
    ASSERT_TRUE(MORKIN(MemberWave(e, 0, 0), p, p.centre, water).done());
    EXPECT_EQ(water.velocity, (Vec3c{{cplx(1, 2), cplx(3, 4), cplx(5, 6)}}));
    // Acceleration is i omega times velocity: i (1 + 2i) = -2 + i. The period is 7 s, and sqrt(10
    // / 9.81) makes the frequency dimensionless.
    EXPECT_LT(std::abs(water.acceleration[0] - cplx(-2, 1) * 2.0f * pi / 7.0f * std::sqrt(10 / 9.81f)), 1.0e-6f);
    // This changes the local copy; the stored part keeps point 2, which FORDET needs below. Point
    // 3 is beyond the two member points and has to be refused.
    p.field_point = 3;
    EXPECT_TRUE(MORKIN(MemberWave(e, 0, 0), p, p.centre, water).failed());

    // The crest of this wave reaches the tube at phase 0, its trough at 180 degrees.
    put_record(Record::member_pressures, {1, 1}, {-1, 0, 1, 0});
    set(Option::loads_to_wave_surface);
    // Point 2 has pressure 1, which becomes -1 at phase pi. Point 1 has the opposite sign, so
    // mixing up the points would swap the wet and the dry step.
    ASSERT_TRUE(INARRC(RealRow::phase_angles, std::vector<real>{0, pi}).done());
    ASSERT_TRUE(FORDET().done());
    const std::vector<real> steps = stored(Record::morison_forces, {1, 1});
    EXPECT_NE(steps[0], 0);
    EXPECT_EQ(steps[6], 0);
}

TEST(GlobalLoads, ArePrintedOnRequest) {
    RunStore run;
    set_waves({.amplitude = 1.2f});
    set(Option::trace);
    set(Option::dump);
    put_raft();
    ASSERT_TRUE(FORMOR().done());
    const std::string text = run.printed();
    // 1.7169E-01 is the surge added mass that AddUpAllMembersOfARaft expects, here as printed.
    for (std::string_view line :
         {"     TLP ELEMENTS            (IETYP = 7)\n", "    :    HEADING    =    30.00 :\n",
          "    EXCITING FORCES ON THE DUAL MODEL:\n    ---------------------------------\n",
          "    FREQUENCY INDEPENDENT DUAL CORRECTION ADDED MASS MATRIX\n", "    1     1.7169E-01"})
        EXPECT_NE(text.find(line), std::string::npos) << line;
}

}  // namespace
}  // namespace korva
