// The runs of gadro and vizuv in an analysis: what they are asked, and that their answers come back.
#include "korva/subprograms/potential_runs.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <numbers>

#include "base/modes.h"
#include "core/run_log.h"
#include "datamanager/results/results.h"
#include "korva/input/control/control_records.h"
#include "korva/input/control/transfer.h"
#include "korva/input/steps.h"
#include "korva/store/extra_panels.h"
#include "korva/subprograms/save_potentials.h"
#include "korva/subprograms/tank_results.h"
#include "numerics/waves.h"
#include "support/box_models.h"
#include "support/full_disk.h"
#include "support/numeric_results.h"
#include "support/run_store.h"

namespace korva {
namespace {

/// The box of 20 x 20 x 10 m after the input step.
class PotentialRuns : public testing::Test {
protected:
    // Each test gets its own store, and the input files of the box are put there before the test
    // body starts. A test can therefore still change KORVA1.FEM or BOX.GDF before it calls
    // read_input().
    RunStore run;

    PotentialRuns() { take_box(); }

    // The steps under test work on what DATGEN leaves in the stores, so this comes first in a
    // test. The input unit is closed again, and the data manager gets a scratch file. A failed
    // ASSERT ends just this helper, not the test that called it.
    void read_input() {
        ASSERT_TRUE(records::unit(RUNCOM.input).open("KORVA1.FEM", records::Open::read));
        ASSERT_TRUE(DATGEN().done()) << run.printed();
        ASSERT_TRUE(records::unit(RUNCOM.input).close());
        ASSERT_NE(datamanager::OPEN73(8, "", "", "", "SCRATCH"), "ERROR");
    }
    /// Makes this the only wave.
    static void set_wave(real period) {
        // The period goes into both rows, since the waves of the analysis and those the panel
        // model is solved for are kept apart. Place 1 then says that the only wave is the first
        // solved one. The rows of wave lengths and wave numbers are not written here.
        for (RealRow row : {RealRow::periods, RealRow::solved_periods})
            ASSERT_TRUE(INARRC(row, std::vector{period}).done());
        ASSERT_TRUE(INARRC(RealRow::frequencies, std::vector{2 * std::numbers::pi_v<real> / period}).done());
        ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector{1}).done());
    }
    /// Puts a wave that the panel model isn't solved for between the two.
    static void insert_unsolved_wave() {
        // The new wave takes the mean of its neighbours in each row that counts all waves. The row
        // solved_periods is left alone, because that is what makes the wave unsolved.
        for (RealRow row : {RealRow::periods, RealRow::frequencies, RealRow::wave_lengths, RealRow::wave_numbers}) {
            std::vector<real>& values = option_store.real_rows[int(row)];
            values.insert(values.begin() + 1, (values[0] + values[1]) / 2);
        }
        // Waves 1 and 3 now point to solved periods 1 and 2, and -1 marks the wave between them as
        // having none. Results of the second solved period are thus stored under wave 3.
        ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector{1, -1, 2}).done());
    }
    /// Sets one of the switches that halt before a run of gadro or vizuv, or pass over it; 0 clears them.
    static void ask(int element) {
        // Odd elements halt and even ones pass over: 3 and 4 belong to gadro, 5 and 6 to the first
        // run of vizuv, 7 and 8 to its second.
        const bool passes_over = element > 0 && element % 2 == 0;
        rewrite(Card::WZEBOPT, 3, !passes_over);  // keeps the files; where a run is passed over they stay anyway
        // Elements 3 to 8 lie in fields 5 to 10 of the card. All six are rewritten at each call,
        // so an earlier switch never stays on beside the new one, and ask(0) leaves none set.
        for (int i = 3; i <= 8; ++i) rewrite(Card::WZEBOPT, 2 + i, i == element);
        ASSERT_TRUE(WMINIT().done());
    }
    // The order matters: vizuv works from the potential files that gadro leaves.
    void make_first_runs() {
        ASSERT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
        ASSERT_TRUE(POTNSL(PotentialStep::first_forces).done()) << run.printed();
    }
    static Mat6 matrix(Record type, int wave) { return stored<Mat6>(type, {wave, 1, 1}); }
};

/// A result at both waves.
struct Expected {
    // Numbered from 1, as modes are in the results; the tests subtract 1 to index a matrix.
    int i, j;
    std::array<double, 2> value;
};

TEST_F(PotentialRuns, BringAddedMassDampingAndForcesOfTheBox) {
    read_input();
    insert_unsolved_wave();
    make_first_runs();
    // Nothing may be stored for the wave that was put in between, rather than a copy or a mean of
    // its neighbours.
    EXPECT_EQ(stored_length(Record::added_mass, {2, 1, 1}), 0);
    // The pairs (1, 5) and (5, 1) are given separately because the computed matrix is not exactly
    // symmetric: -0.3063 against -0.3103 at the first wave.
    const Expected added_mass[] = {{3, 3, {0.7054, 0.8204}},
                                   {1, 1, {0.6310, 0.9320}},
                                   {1, 5, {-0.3063, -0.4142}},
                                   {5, 1, {-0.3103, -0.4258}},
                                   {5, 5, {0.2569, 0.2970}}},
                   damping[] = {{3, 3, {0.0406, 0.0893}}, {1, 1, {0.7089, 0.0238}}};
    const struct {
        int mode;
        std::array<double, 2> modulus, phase;
    } forces[] = {{1, {0.6880, 0.3630}, {72.1, 88.6}},
                  {3, {0.1458, 0.6030}, {34.3, 4.6}},
                  {5, {0.2958, 0.1343}, {-107.9, -91.4}}};
    for (int wave : {1, 2}) {
        // The two solved waves are found under 1 and 3, as insert_unsolved_wave() has moved the
        // second one up.
        const int key = wave == 1 ? 1 : 3;
        const Mat6 a = matrix(Record::added_mass, key), b = matrix(Record::damping, key);
        // The tolerance is 0.2 % of the largest value in the table, here 0.002 * 0.932 = 0.0019,
        // so that small terms are not held to a share of themselves. Damping and forces are
        // treated alike, with 0.7089 and 0.688.
        for (const Expected& e : added_mass)
            EXPECT_NEAR(a(e.i - 1, e.j - 1), e.value[wave - 1], 0.002 * 0.932) << e.i << e.j;
        for (const Expected& e : damping)
            EXPECT_NEAR(b(e.i - 1, e.j - 1), e.value[wave - 1], 0.002 * 0.7089) << e.i << e.j;
        const Vec6c force = stored<Vec6c>(Record::haskind_forces, {key, 1, 1});
        for (const auto& e : forces) {
            EXPECT_NEAR(std::abs(force[e.mode - 1]), e.modulus[wave - 1], 0.002 * 0.688) << e.mode;
            EXPECT_NEAR(std::arg(force[e.mode - 1]) * 180 / std::numbers::pi, e.phase[wave - 1], 0.2) << e.mode;
        }
    }
}

/// What vizuv finds for the same box on a scale of 1 to 10, motions included: files BOX.* in the directory "model".
void run_scale_model() {
    std::filesystem::copy(examples + "/box", "model");
    change("model/BOX.FRC", "1 1 1 2 13 1 1 1 1", "1 1 1 2 3 1 2 1 1");
    // The shell changes directory, not the test, so the paths used afterwards still hold. Empty
    // input keeps a program from waiting for an answer, and the chain returns 0 only if both
    // programs do.
    ASSERT_EQ(std::system(("cd model && " + programs + "/gadro </dev/null && " + programs +
                           "/vizuv /KORVA=0 </dev/null >/dev/null 2>&1")
                              .c_str()),
              0);
}

TEST_F(PotentialRuns, GiveVizuvTheMotionsAndTakeInWhatFollowsFromThem) {
    read_input();
    run_scale_model();
    // The second run of vizuv is asked for pressures and velocities on the hull and at points in
    // the water. Forces come from diffraction here, so the two Haskind options are switched off
    // below.
    for (Option wanted :
         {Option::panel_pressures, Option::hull_velocities, Option::source_strengths, Option::field_pressures,
          Option::field_velocities, Option::diffraction, Option::diffraction_force})
        set(wanted);
    for (Option unwanted : {Option::haskind_suffices, Option::haskind_force}) set(unwanted, false);
    for (Integer points : {Integer::pressure_points, Integer::velocity_points}) ASSERT_TRUE(ININTC(points, 2).done());
    ASSERT_TRUE(INAR3C(Vector::field_points, {{2, 0, 0}}).done());
    for (Record points : {Record::pressure_points, Record::velocity_points})
        put_record(points, {1}, {20, 10, 0, 20, -10, -5});
    make_first_runs();
    // Periods of the scale model. At full size they are longer by the square root of 10: 2 s
    // becomes 6.32 s and 4 s becomes 12.65 s, the two waves of the box.
    constexpr double heading = 30, periods[] = {2, 4};
    for (int wave : {1, 2}) {
        Vec6c motion;
        // The motions are taken from the scale model's own results instead of being solved, so
        // that both sides start from the same ones and a difference can only arise in the second
        // run or in reading it.
        for (int mode = 1; mode <= 6; ++mode)
            motion[mode - 1] = cplx(at(results("model/BOX.4"), {periods[wave - 1], heading, double(mode)}));
        put_record(Record::motions, {wave, 1, 1}, motion);
    }
    // The halt must come before the run and say which of the two it is. After ask(0) the same call
    // goes through, which shows that a halt leaves the stores fit to go on.
    ask(7);
    EXPECT_EQ(MSFORC(ForceRun::second).code, 10);
    EXPECT_NE(run.printed().find("KORVA is halted before 2. execution of RIZEV"), std::string::npos);
    ask(0);
    ASSERT_TRUE(MSFORC(ForceRun::second).done()) << run.printed();

    // Records hold complex numbers as pairs of reals, so number i lies at 2i and 2i + 1. The size
    // is checked first, as a short record would otherwise be read past its end.
    const auto expect_near = [](const std::vector<real>& values, std::size_t i, cplxd expected) {
        ASSERT_LT(2 * i + 1, values.size());
        EXPECT_LT(std::abs(cplxd(values[2 * i], values[2 * i + 1]) - expected), 1e-4) << i;
    };
    // Stored positions and the quadrants in vizuv's files run in opposite directions round the
    // hull. Position 2 is the image in y, which is quadrant 4, and position 4 the image in x,
    // which is quadrant 2.
    constexpr double quadrant[] = {1, 4, 3, 2};
    for (int wave : {1, 2}) {
        const double period = periods[wave - 1];
        // Turns a velocity of the result files into the stored one. Its size is the root of g over
        // the circular frequency, about 0.997 at 2 s and 1.994 at 4 s, and the imaginary unit
        // shifts the phase by 90 degrees.
        const cplxd velocity(0, std::sqrt(9.80665) * period / (2 * std::numbers::pi));
        for (int position = 1; position <= 4; ++position) {
            const std::vector<real> pressure = stored(Record::panel_pressures, {wave, 1, position, 1}),
                                    flow = stored(Record::panel_velocities, {wave, 1, position, 1});
            for (int panel = 0; panel < 3; ++panel) {
                const Numbers place{period, heading, quadrant[position - 1], panel + 1.0};
                expect_near(pressure, panel, at(results("model/BOX.5p"), place));
                // Each panel has three complex components, and file 5vz holds the vertical one,
                // hence + 2: panel 1, counted from 0, is compared at number 5.
                expect_near(flow, 3 * panel + 2, velocity * at(results("model/BOX.5vz"), place));
            }
        }
        const std::vector<real> pressure = stored(Record::point_pressures, {wave, 1}),
                                flow = stored(Record::point_velocities, {wave, 1});
        // Points are handled like panels, but file 7x holds the x component, so number 3 * point
        // is compared without an offset.
        for (int point = 0; point < 2; ++point) {
            expect_near(pressure, point, at(results("model/BOX.6"), {period, heading, point + 1.0}));
            expect_near(flow, 3 * point, velocity * at(results("model/BOX.7x"), {period, heading, point + 1.0}));
        }
    }
}

/// Pressures and velocities in the panels of the whole box, in the order of its full model.
std::vector<real> flow_around(const BoxModel& model) {
    // A store of its own for each call keeps the models apart. On any record that is too short the
    // result is empty, which the callers notice by its size.
    RunStore run;
    take_box(model);
    EXPECT_TRUE(records::unit(RUNCOM.input).open("KORVA1.FEM", records::Open::read));
    EXPECT_TRUE(DATGEN().done()) << run.printed();
    EXPECT_TRUE(records::unit(RUNCOM.input).close());
    EXPECT_NE(datamanager::OPEN73(8, "", "", "", "SCRATCH"), "ERROR");
    for (Option wanted : {Option::panel_pressures, Option::hull_velocities, Option::source_strengths,
                          Option::diffraction, Option::diffraction_force})
        set(wanted);
    for (Option unwanted : {Option::haskind_suffices, Option::haskind_force}) set(unwanted, false);
    EXPECT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
    EXPECT_TRUE(POTNSL(PotentialStep::first_forces).done()) << run.printed();
    // Six complex motions as pairs of reals. Their values are arbitrary, but all models must get
    // the same ones. They have parts in every mode, so that the flow is not symmetric and a
    // quarter that is mixed up with another shows.
    const std::vector<real> motion{0.2f, 0.1f, 0.1f, -0.2f, 0.3f, 0.1f, 0, 0.1f, 0.2f, 0, 0.1f, 0.1f};
    for (int wave : {1, 2}) put_record(Record::motions, {wave, 1, 1}, motion);
    EXPECT_TRUE(MSFORC(ForceRun::second).done()) << run.printed();

    std::vector<real> flow;
    for (Record type : {Record::panel_pressures, Record::panel_velocities})
        for (const auto& [left, below] : {std::pair{false, false}, {true, false}, {false, true}, {true, true}}) {
            // The quarter is an image of the model's own panels, or a later block of these.
            const bool image_x = left && model.symmetric_x, image_y = below && model.symmetric_y;
            // Positions are numbered by the planes the model has. With both, the image in y is 2,
            // in both planes 3 and in x 4. With a single plane its image is 2, whichever plane it
            // is.
            const int position = image_x ? image_y ? 3 : model.symmetric_y ? 4 : 2 : image_y ? 2 : 1;
            // Quarters that are no images are blocks of three panels in the model itself. In the
            // whole box left is block 1, below 2 and both 3. If x is a plane of symmetry, there
            // are only two blocks and below is 1.
            const std::size_t block = (left && !image_x ? 1 : 0) + (below && !image_y ? model.symmetric_x ? 1 : 2 : 0);
            const std::vector<real> values = stored(type, {1, 1, position, 1});
            // A quarter has three panels, with one complex pressure or three complex velocities
            // each: 6 or 18 reals.
            const std::size_t length = 3 * (type == Record::panel_pressures ? 2 : 6), first = block * length;
            if (values.size() < first + length) return {};
            flow.insert(flow.end(), values.begin() + first, values.begin() + first + length);
        }
    return flow;
}

TEST(FlowAroundTheBox, IsTheSameFromEachModel) {
    const std::vector<real> whole = flow_around({false, false});
    // Twelve panels with 2 reals of pressure and 6 of velocity make 96. This also catches the
    // empty result of a run that went wrong, which would otherwise agree with another empty one.
    ASSERT_EQ(whole.size(), 12 * (2 + 6));
    for (const BoxModel& model : {BoxModel{}, BoxModel{false, true}, BoxModel{true, false}}) {
        SCOPED_TRACE(testing::Message() << "planes " << model.symmetric_x << model.symmetric_y);
        const std::vector<real> flow = flow_around(model);
        ASSERT_EQ(flow.size(), whole.size());
        for (std::size_t i = 0; i < flow.size(); ++i) EXPECT_NEAR(flow[i], whole[i], 1e-4) << i;
    }
}

// Far from a small body the water moves as in the wave alone, beside it along its side.
TEST_F(PotentialRuns, KnowTheWaveAtMembers) {
    put_field("KORVA1.FEM", "korvaA2", 1, 1);
    put_field("KORVA1.FEM", "korvaA3", 10, 4.1e3);
    // The hull of the scale model, used here at face value, is a box of 2 x 2 x 1 m. The old file
    // has to go first, since copy() refuses to replace an existing one.
    std::filesystem::remove("BOX.GDF");
    std::filesystem::copy(examples + "/box/BOX.GDF", ".");
    read_input();
    constexpr real pi = std::numbers::pi_v<real>, period = 20, degrees[] = {30, 200};
    // At 20 s omega is 0.314 and omega * omega / g about 0.01, which means a wave of some 620 m.
    // Against that the hull is small, and it hardly disturbs the water 30 m away.
    const real omega = 2 * pi / period, radians[] = {degrees[0] * pi / 180, degrees[1] * pi / 180};
    set_wave(period);
    ASSERT_TRUE(INARRC(RealRow::headings_in_degrees, degrees).done());
    ASSERT_TRUE(INARRC(RealRow::headings, radians).done());
    for (Option wanted : {Option::diffracted_wave_on_members, Option::diffraction, Option::diffraction_force})
        set(wanted);
    for (Option unwanted : {Option::haskind_suffices, Option::haskind_force}) set(unwanted, false);
    const Vec3 point{{30, 10, -5}};
    ASSERT_TRUE(ININTC(Integer::member_points, 2).done());
    // The first point is the distant one. The second lies 1 mm outside the side at x = 1 m.
    put_record(Record::member_points, {1}, {30, 10, -5, 1.001f, 0.5f, -0.5f});

    make_first_runs();
    ASSERT_TRUE(MSFORC(ForceRun::morison).done()) << run.printed();
    for (int heading : {1, 2}) {
        const numerics::PlaneWave wave(1000, 1, radians[heading - 1], omega * omega / 9.80665f);
        const numerics::WaveKinematics alone = numerics::WAVKIN(wave, point);
        const auto pressure = stored<Fixed<cplx, 2, 1>>(Record::member_pressures, {1, heading});
        const auto velocity = stored<Vec6c>(Record::member_velocities, {1, heading});
        EXPECT_LT(std::abs(pressure[0] - alone.pressure), 0.01 * std::abs(alone.pressure));
        // All three components are measured against the vertical one, so that a horizontal
        // component that is small for its heading doesn't get too narrow a limit.
        for (int i = 0; i < 3; ++i)
            EXPECT_LT(std::abs(velocity[i] - alone.velocity[i]), 0.01 * std::abs(alone.velocity[2])) << i;
        // Number 3 is the x component at the second point, which is normal to the side of the
        // hull. Water can't pass through it, so hardly anything may be left.
        EXPECT_LT(std::abs(velocity[3]), 0.02 * std::abs(alone.velocity[2]));
    }
}

TEST_F(PotentialRuns, HaltAndPassOverAsTheInputAsks) {
    read_input();
    // Searches all that was printed since the start of the test. This works because each message
    // looked for here is a different one.
    const auto says = [this](const std::string& text) { return run.printed().find(text) != std::string::npos; };
    ask(3);
    EXPECT_EQ(POTNSL(PotentialStep::potentials).code, 10);
    EXPECT_TRUE(says("KORVA is halted before execution of GADRO"));
    // Without this file gadro has not run, so the halt came before it and not after.
    EXPECT_FALSE(std::filesystem::exists("HOLTA_5S.p2f"));
    ask(0);
    ASSERT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
    ask(5);
    EXPECT_EQ(POTNSL(PotentialStep::first_forces).code, 10);
    EXPECT_TRUE(says("KORVA is halted before 1. execution of RIZEV"));
    ask(0);
    ASSERT_TRUE(POTNSL(PotentialStep::first_forces).done()) << run.printed();

    // What lies there is read.
    ask(4);
    EXPECT_TRUE(POTNSL(PotentialStep::potentials).done());
    EXPECT_TRUE(says("The execution of GADRO is bypassed"));
    ask(6);
    // The matrix of the earlier run is dropped first, so the 36 values found below can only have
    // been read from the file that is still there.
    ASSERT_TRUE(release(Record::added_mass, {1, 1, 1}).done());
    EXPECT_TRUE(POTNSL(PotentialStep::first_forces).done());
    EXPECT_TRUE(says("The 1. execution of RIZEV is bypassed"));
    EXPECT_EQ(stored_length(Record::added_mass, {1, 1, 1}), 36);

    const std::string forces = file_text("HOLTA_5S.2");
    // The last 40 characters are cut off while the run is still passed over, so vizuv can't write
    // the file anew. Forces that are incomplete must give an error and not be taken in as far as
    // they go.
    write_file("HOLTA_5S.2", forces.substr(0, forces.size() - 40));
    EXPECT_EQ(POTNSL(PotentialStep::first_forces).code, -1);
    EXPECT_TRUE(says("excitation forces from HOLTA files."));
}

TEST_F(PotentialRuns, TakeNoOldResultsForThoseOfAProgramThatFails) {
    read_input();
    make_first_runs();
    const struct {
        const char *variable, *result, *message;
        PotentialStep step;
    } cases[] = {{"VIRNA_VIZUV", "HOLTA_5S.1", "ERROR DETECTED IN ROUTINES CALLED FROM", PotentialStep::first_forces},
                 {"VIRNA_GADRO", "HOLTA_5S.p2f", "ERROR RETURN FROM HOLTA GADRO: IERR=-1", PotentialStep::potentials}};
    // /bin/true ends with success but writes nothing. Its exit code tells nothing, so the step has
    // to remove old results before the run and find them missing after it.
    for (const auto& c : cases) {
        ::setenv(c.variable, "/bin/true", 1);
        // The old file must be there at first, or its absence below would prove nothing.
        ASSERT_TRUE(std::filesystem::exists(c.result));
        EXPECT_EQ(POTNSL(c.step).code, -1);
        EXPECT_NE(run.printed().find(c.message), std::string::npos);
        EXPECT_FALSE(std::filesystem::exists(c.result));
        ::unsetenv(c.variable);
    }
}

// Tanks ---------------------------------------------------------------------------------------------------------------

/// A quarter of a tank of 20 x 14 m with 8 m of liquid, 3 x 3 panels a face; its roof, if it has one, lies at `top`.
Tank make_tank(bool full) {
    Tank tank;
    tank.full = full;
    tank.density = 1025;
    tank.symmetric_x = tank.symmetric_y = true;
    // Lengths are in units of 10 m, so the quarter measures 1 x 0.7 with a depth of 0.8. A full
    // tank lies 0.01 lower, which keeps its roof below the level z = 0.
    const real top = full ? -0.01f : 0;
    const Vec3 size{{1, 0.7f, 0.8f}}, floor{{0, 0, top - size[2]}};
    // Adds 3 x 3 panels that span size[u] by size[v] from a corner. The order of u and v fixes the
    // side the face looks to: u turned to v gives a normal into the liquid, as x to y gives an
    // upward one for the floor.
    const auto face = [&](const Vec3& from, int u, int v) {
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) {
                core::PanelVertices& corners = tank.corners.emplace_back();
                const int steps[4][2] = {{i, j}, {i + 1, j}, {i + 1, j + 1}, {i, j + 1}};
                for (int c = 0; c < 4; ++c) {
                    corners[c] = from;
                    corners[c][u] += size[u] * steps[c][0] / 3;
                    corners[c][v] += size[v] * steps[c][1] / 3;
                }
                (void)core::PANGEO(corners, core::PanelSize::area, tank.panels.emplace_back());
            }
    };
    // Each face turns its corners counter-clockwise, seen from the liquid.
    face(floor, 0, 1);
    face({{0, size[1], floor[2]}}, 0, 2);
    face({{size[0], 0, floor[2]}}, 2, 1);
    if (full) {
        // The number of the first roof panel, counted from 1: floor and two walls have 27 panels,
        // so it is 28. It must be taken before the roof is added.
        tank.reference_panels = {int(tank.corners.size()) + 1};
        face({{0, 0, top}}, 1, 0);
    }
    return tank;
}

TEST_F(PotentialRuns, FindHowTheLiquidOfATankAnswersWithoutTouchingTheHull) {
    read_input();
    // Chosen so that omega squared over g is 0.05 per metre, or 0.5 in the tank's units of 10 m.
    // The motions below are a heave of 1 and nothing else.
    set_wave(8.972935f);
    put_record(Record::motions, {1, 1, 1}, {0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0});
    set(Option::panel_pressures);
    for (Option haskind : {Option::haskind_suffices, Option::haskind_force}) set(haskind, false);
    set(Option::diffraction_force);
    set(Option::diffraction);

    make_first_runs();
    // These files are compared as text before and after the tanks are added. Tanks get runs of
    // their own, which must neither change what the hull is asked nor overwrite its results.
    const char* hull_files[] = {"HOLTA_5S.POT", "HOLTA_5S.GDF", "HOLTA_5S.FRC", "HOLTA_5S.1"};
    std::vector<std::string> hull;
    for (const char* file : hull_files) hull.push_back(file_text(file));

    tanks = {make_tank(false), make_tank(true)};
    make_first_runs();
    for (std::size_t i = 0; i < hull.size(); ++i) EXPECT_EQ(file_text(hull_files[i]), hull[i]) << hull_files[i];
    const auto heave = [](const std::vector<Mat6>& matrices, int tank) {
        return matrices[tank_results.at(tank, 0)](modes::heave, modes::heave);
    };
    // Liquid that rises with the tank has the potential z + 1 / 0.5, which is 1.2 at the floor;
    // times the quarter's floor area of 0.7 this gives 0.84. Under a roof only the height counts:
    // 0.8 * 0.7 = 0.56.
    EXPECT_NEAR(heave(tank_results.TNKAMT, 0), -0.84, 0.02 * 0.84);
    EXPECT_NEAR(heave(tank_results.TNKAMT, 1), 0.56, 0.04 * 0.56);
    // A closed tank sends no waves away, so nothing is damped.
    for (int tank : {0, 1}) EXPECT_NEAR(heave(tank_results.TNKDMT, tank), 0, 0.002);

    ASSERT_TRUE(MSFORC(ForceRun::second).done()) << run.printed();
    for (int image = 0; image < 4; ++image) {
        const std::vector<cplx>& pressure = tank_results.pressures(image, 0, 0, 0);
        ASSERT_EQ(pressure.size(), tanks[0].panels.size());
        // The pressure depends on depth alone: 1 at the surface and 1 - 0.5 * 0.8 = 0.6 at the
        // floor. It is therefore the same in all four images.
        for (std::size_t p = 0; p < pressure.size(); ++p)
            EXPECT_LT(std::abs(pressure[p] - (1 + 0.5f * tanks[0].panels[p].centre[2])), 0.02) << p;
    }
    for (const auto& entry : std::filesystem::directory_iterator(".")) EXPECT_FALSE(entry.is_directory()) << entry;

    // What a bypassed run should have left.
    const auto expect_missing = [this](const char* file, int bypassed, const char* message, auto step) {
        // The run is passed over and a file it would have written is taken away, so the step must
        // fail with a message that names what it misses.
        ask(bypassed);
        ASSERT_TRUE(std::filesystem::remove(file));
        EXPECT_EQ(step().code, -1);
        EXPECT_NE(run.printed().find(message), std::string::npos) << message;
    };
    expect_missing("HOLTA_5S.5p1_2", 8, "tank panel pressures from HOLTA files.",
                   [] { return MSFORC(ForceRun::second); });
    expect_missing("HOLTA_5S.11_1", 6, "matrix data from HOLTA files.",
                   [] { return POTNSL(PotentialStep::first_forces); });
}

// Saved potentials ----------------------------------------------------------------------------------------------------

/// What the runs of the box differ in.
struct SavingRun {
    int save;             ///< IRES
    int headings, waves;  ///< the first ones of two
    bool lid;             ///< irregular frequencies are removed
    bool points = false;  ///< the flow at points in the water is wanted, which is better with sources
    bool drift = false;   ///< by pressures, which needs sources
};

/// Added mass, damping and forces at the waves of a run. `file`: the save file, which stays from run to run.
std::vector<real> analyse(const SavingRun& wanted, std::string& file, std::string& asked) {
    // The names are bound by position. A member that is moved within SavingRun changes the meaning
    // of these without an error from the compiler.
    const auto [save, headings, waves, lid, points, drift] = wanted;
    RunStore run;
    take_box();
    put_field("KORVA1.FEM", "korvaA1", 4, drift ? 1 : 2);
    put_field("KORVA1.FEM", "korvaA1", 8, 2);  // pressures, which take diffraction
    if (headings == 2) write_file("KORVA1.FEM", with("KORVA1.FEM", cards("korvaA4", {1.5707963, 1, 0, 0})));
    // Each run has a new store, so the save file is carried over as text. An empty text means that
    // there is none yet.
    if (!file.empty()) write_file("KORVA.RSQ", file);
    EXPECT_TRUE(records::unit(RUNCOM.input).open("KORVA1.FEM", records::Open::read));
    EXPECT_TRUE(DATGEN().done()) << run.printed();
    EXPECT_TRUE(records::unit(RUNCOM.input).close());
    EXPECT_NE(datamanager::OPEN73(8, "", "", "", "SCRATCH"), "ERROR");
    EXPECT_TRUE(ININTC(Integer::save, save).done());
    EXPECT_TRUE(ININTC(Integer::irregular_frequencies, lid).done());
    set(Option::save_potentials, save != 0);
    set(Option::field_velocities, points);
    EXPECT_TRUE(INAR3C(Vector::field_points, {{real(points), 0, 0}}).done());
    // Both waves of the input are read and then cut to the first ones. The rows must keep the same
    // length, solved_place included.
    for (RealRow row : {RealRow::solved_periods, RealRow::frequencies, RealRow::periods}) {
        std::vector<real>& values = option_store.real_rows[int(row)];
        values.resize(waves);
    }
    option_store.integer_rows[int(IntegerRow::solved_place)].resize(waves);

    EXPECT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
    // What gadro was asked to solve, which shows the waves that were taken from the save file
    // instead.
    asked = file_text("HOLTA_5S.POT");
    if (save != 0) {
        EXPECT_TRUE(SAVPOT().done()) << run.printed();
        EXPECT_EQ(run.printed().find("not known here"), std::string::npos) << run.printed();
    }
    EXPECT_TRUE(POTNSL(PotentialStep::first_forces).done()) << run.printed();
    if (save != 0) file = file_text("KORVA.RSQ");
    std::vector<real> results;
    const auto add = [&results](const std::vector<real>& values) {
        results.insert(results.end(), values.begin(), values.end());
    };
    // Ordered by wave, then matrices, then headings, so that a run with fewer waves gives the
    // beginning of a longer one. A run with one heading fits as well, as long as it has a single
    // wave.
    for (int wave = 1; wave <= waves; ++wave) {
        for (Record type : {Record::added_mass, Record::damping}) add(stored(type, {wave, 1, 1}));
        for (int heading = 1; heading <= headings; ++heading) add(stored(Record::pressure_forces, {wave, heading, 1}));
    }
    return results;
}

TEST(SavedPotentials, AreTheSameAsSolvedOnesAndAreNotSolvedAgain) {
    for (bool lid : {false, true}) {
        SCOPED_TRACE(lid);
        std::string file, none, asked;
        // The reference has both waves and headings and neither reads nor writes a save file.
        const std::vector<real> expected = analyse({0, 2, 2, lid}, none, asked);
        const auto expect_the_same = [&](const SavingRun& run, const char* solved) {
            const std::vector<real> found = analyse(run, file, asked);
            EXPECT_NE(asked.find(solved), asked.npos) << asked;
            for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 1e-5) << i;
        };
        // The runs build on one another through `file`, so their order counts. The text looked for
        // is the number of periods to solve and the first of them: one wave, then the same for a
        // new heading, then just the second wave, then none.
        expect_the_same({302, 1, 1, lid}, "\n 1\n 6.3");
        expect_the_same({300, 2, 1, lid}, "\n 1\n 6.3");  // from the other heading
        expect_the_same({300, 2, 2, lid}, "\n 1\n 12.6");
        expect_the_same({300, 2, 2, lid, !lid}, "\n 0\n\n");                     // points can do without sources
        if (!lid) expect_the_same({300, 2, 2, lid, false, true}, "\n 2\n 6.3");  // for their sources
    }
}

// The panels of the lid are others where sources are solved too.
TEST(SavedPotentials, GoOnWithTheLidOfTheirFile) {
    for (bool points : {false, true}) {
        SCOPED_TRACE(points);
        std::string file, none, asked;
        const std::vector<real> expected = analyse({0, 2, 2, true, points}, none, asked);
        analyse({300, 2, 1, true, points}, file, asked);
        // This run wants the opposite of what the file was made with. It must still keep to the
        // file's lid and solve only the second wave, so its results are compared with those of the
        // first setting.
        const std::vector<real> found = analyse({300, 2, 2, true, !points}, file, asked);
        EXPECT_NE(asked.find("\n 1\n 12.6"), asked.npos) << asked;
        for (std::size_t i = 0; i < found.size(); ++i) EXPECT_NEAR(found[i], expected[i], 1e-5) << i;
    }
}

TEST_F(PotentialRuns, KeepOldPotentialsUntilNewOnesAreSaved) {
    read_input();
    set(Option::save_potentials);
    const auto save = [this](real period) {
        set_wave(period);
        ASSERT_TRUE(ININTC(Integer::save, 200).done());
        ASSERT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
        ASSERT_TRUE(SAVPOT().done()) << run.printed();
    };
    save(7);
    const std::string old = file_text("KORVA.RSQ");
    // The potentials step alone leaves the save file as it is; SAVPOT puts the new one in its
    // place.
    set_wave(8);
    ASSERT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
    EXPECT_EQ(file_text("KORVA.RSQ"), old) << "a run that is stopped here";
    // Stands in for a run whose iteration did not converge. SAVPOT still ends normally, but keeps
    // the old file.
    write_file("gadro.log", std::string(core::doubt::iteration.text));
    ASSERT_TRUE(SAVPOT().done()) << run.printed();
    EXPECT_EQ(file_text("KORVA.RSQ"), old) << "potentials that didn't converge";
    save(12.649111f);
    EXPECT_EQ(file_text("KORVA.RSQ.bak"), old);
    ASSERT_TRUE(POTNSL(PotentialStep::first_forces).done()) << run.printed();
    EXPECT_NEAR(std::abs(stored<Vec6c>(Record::haskind_forces, {1, 1, 1})[modes::heave]), 0.603, 0.0015)
        << "as from potentials that are not saved";

    // A file without potentials doesn't push them out, nor does a run that has nothing to add.
    std::filesystem::remove("KORVA.RSQ");
    ASSERT_TRUE(ININTC(Integer::save, 300).done());
    ASSERT_TRUE(POTNSL(PotentialStep::potentials).done()) << "a first run that is stopped here";
    // The first round has potentials to save and the second adds none. In neither may the backup
    // with the potentials of 7 s be replaced.
    for (int run_number : {1, 2}) {
        ASSERT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
        ASSERT_TRUE(SAVPOT().done()) << run.printed();
        EXPECT_EQ(file_text("KORVA.RSQ.bak"), old) << run_number;
    }
}

TEST_F(PotentialRuns, KeepTheSaveFileWhenTheDiskIsFull) {
    read_input();
    ASSERT_TRUE(ININTC(Integer::save, 300).done());
    set(Option::save_potentials);
    ASSERT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
    const std::string begun = file_text("KORVA.RSQ");
    ASSERT_TRUE(records::unit(RUNCOM.print).open("/dev/null", records::Open::old));  // the print file would be too long
    {
        // The limit holds only within this block, so the checks that follow can read files as
        // usual.
        const FullDisk disk(3000);
        EXPECT_EQ(SAVPOT().code, -1);
    }
    EXPECT_EQ(file_text("KORVA.RSQ"), begun);
    // The half-written new file must be gone too, and not be left to fill the disk.
    EXPECT_FALSE(std::filesystem::exists("HOLTA_5S_NEW.p2f"));
}

TEST_F(PotentialRuns, RefuseTheSaveFileOfAnotherHull) {
    read_input();
    ASSERT_TRUE(ININTC(Integer::save, 300).done());
    set(Option::save_potentials);
    ASSERT_TRUE(POTNSL(PotentialStep::potentials).done()) << run.printed();
    ASSERT_TRUE(SAVPOT().done()) << run.printed();
    // With the old log gone, a log found in the loop would mean that gadro was started in spite of
    // the mismatch.
    std::filesystem::remove("gadro.log");

    const std::vector<real> vertices = stored(Record::panel_vertices, {1});
    const auto put = [](const std::vector<real>& panels) { put_record(Record::panel_vertices, {1}, panels); };
    // Twelve reals a panel: four x, then four y, then four z.
    constexpr std::size_t panel = 12;
    const struct {
        std::function<void()> change;
        const char* text;
    } cases[] = {
        {[] { ASSERT_TRUE(ININTC(Integer::panels, 4).done()); }, "NUMBER OF PANELS =     4 ( ON FILE :     3 )"},
        {[] { ASSERT_TRUE(ININTC(Integer::irregular_frequencies, 3).done()); },
         "THE SAVE FILE HAS NO PANELS AGAINST IRREGULAR FREQUENCIES."},
        {[&] {  // as long, deep and large as before, but its panels have changed places
             // Moving the first panel to the end leaves all sums over the hull unchanged, so only
             // a check that minds the order of the panels can tell.
             std::vector<real> others = vertices;
             std::rotate(others.begin(), others.begin() + panel, others.end());
             put(others);
         },
         "PARAMETER : XMEAN"},
        {[&] {  // a thousandth shorter and wider
             // x shrinks and y grows by a thousandth: 0.999 * 1.001 = 0.999999, so areas seen from
             // above and volume stay almost the same.
             std::vector<real> others = vertices;
             for (std::size_t i = 0; i < others.size(); ++i)
                 others[i] *= i % panel < 4 ? 0.999f : i % panel < 8 ? 1.001f : 1;
             put(others);
         },
         "PARAMETER : XMEAN =   0.58915     ( ON FILE :    0.58972     )"},
        {[] {
             extra_panels = {{Vec3{{0, 0, -2}}, Vec3{{1, 0, -2}}, Vec3{{1, 1, -2}}, Vec3{{0, 1, -2}}}};
         },
         "PARAMETER : ZMEAN"},
        {[] { set(Option::finite_depth, false); }, "PARAMETER : DEPTH"},
    };
    std::string before = run.printed();
    for (const auto& c : cases) {
        c.change();
        EXPECT_EQ(POTNSL(PotentialStep::potentials).code, -1);
        // Only what this case has printed, so that a message from an earlier one doesn't count.
        const std::string printed = run.printed().substr(before.size());
        for (const char* text : {c.text, "MISMATCH BETWEEN DATA ON RESTART FILE AND PRESENT RUN",
                                 "DELETE KORVA.RSQ, OR GIVE 200 IN FIELD 2 OF korvaA1."})
            EXPECT_NE(printed.find(text), printed.npos) << text;
        EXPECT_FALSE(std::filesystem::exists("gadro.log"));
        before += printed;
        // Panels, lid and vertices are put back for the next case. The extra panel and the depth
        // option are not, so cases that need these unchanged belong before the last two.
        ASSERT_TRUE(ININTC(Integer::panels, 3).done());
        ASSERT_TRUE(ININTC(Integer::irregular_frequencies, 0).done());
        put(vertices);
    }
    write_file("KORVA.RSQ", "");
    EXPECT_EQ(POTNSL(PotentialStep::potentials).code, -1);
    EXPECT_NE(run.printed().find("KORVA.RSQ ENDS TOO EARLY."), std::string::npos);
}

/// Makes two fixed boxes of one: the first at x = 30 m, the second its mirror image, panel by panel, at x = -30 m.
void put_two_boxes() {
    const std::vector<real> quarter = stored(Record::panel_vertices, {1});
    std::vector<core::PanelVertices> panels;
    for (std::size_t p = 0; p < quarter.size() / 12; ++p) {
        core::PanelVertices& panel = panels.emplace_back();
        // The record has the coordinates grouped by axis: z of vertex 2 in panel 1 is at 12 + 8 +
        // 2 = 22.
        for (std::size_t v = 0; v < 4; ++v)
            for (int axis = 0; axis < 3; ++axis) panel[v][axis] = quarter[12 * p + 4 * std::size_t(axis) + v];
    }
    const auto image = [](const core::PanelVertices& panel, int axis) {
        // A mirror reverses the sense in which corners turn. Swapping them in pairs restores it,
        // so that the image still faces the water.
        core::PanelVertices other{panel[1], panel[0], panel[3], panel[2]};
        for (Vec3& vertex : other) vertex[axis] = -vertex[axis];
        return other;
    };
    for (int axis : {0, 1}) {
        // Works from a copy, as the loop adds to the list it would otherwise be running through.
        // The panels double for each axis: 3, 6, 12.
        const std::vector<core::PanelVertices> given = panels;
        for (const core::PanelVertices& panel : given) panels.push_back(image(panel, axis));
    }
    const int count = int(panels.size());
    // Panel p of the second body is the image of panel p of the first, with 12 panels each. The
    // comparison of pressures panel by panel rests on this order.
    for (int p = 0; p < count; ++p) panels.push_back(image(panels[p], 0));
    std::vector<real> vertices;
    for (const core::PanelVertices& panel : panels)
        for (int axis = 0; axis < 3; ++axis)
            for (const Vec3& vertex : panel) vertices.push_back(vertex[axis]);
    ASSERT_TRUE(release(Record::panel_vertices, {1}).done());
    put_record(Record::panel_vertices, {1}, vertices);
    ASSERT_TRUE(INIARC(IntegerRow::body_panels, std::vector{count, count}).done());
    ASSERT_TRUE(ININTC(Integer::bodies, 2).done());

    std::array<real, 60> origins{};
    origins[0] = 30;
    origins[4] = -30;
    put_record(Record::body_origins, {1}, origins);
    std::vector<real> model = stored(Record::model_placements, {1, int(Model::panels)});
    // Both boxes are now given whole, so the model must not be mirrored once more.
    model[placement::symmetry_x] = model[placement::symmetry_y] = 0;
    for (int body : {1, 2}) put_record(Record::model_placements, {body, int(Model::panels)}, model);
}

TEST_F(PotentialRuns, TellThePanelsOfTwoBodiesFromTheirLids) {
    read_input();
    put_two_boxes();
    for (Option off : {Option::symmetric_x, Option::symmetric_y, Option::solve_motions, Option::radiation,
                       Option::added_mass, Option::haskind_suffices, Option::haskind_force, Option::mass_known})
        set(off, false);
    for (Option on : {Option::source_strengths, Option::panel_pressures, Option::diffraction, Option::diffraction_force,
                      Option::fixed})
        set(on);
    ASSERT_TRUE(ININTC(Integer::irregular_frequencies, 1).done());
    ASSERT_TRUE(INARRC(RealRow::headings_in_degrees, std::vector<real>{90}).done());
    // The waves run along y and meet both boxes alike, which makes the flow symmetric about x = 0.
    ASSERT_TRUE(INARRC(RealRow::headings, std::vector{std::numbers::pi_v<real> / 2}).done());
    make_first_runs();
    ASSERT_TRUE(MSFORC(ForceRun::second).done()) << run.printed();
    for (int wave : {1, 2}) {
        const std::vector<real> first = stored(Record::panel_pressures, {wave, 1, 1, 1}),
                                second = stored(Record::panel_pressures, {wave, 1, 1, 2});
        ASSERT_EQ(first.size(), second.size());
        // If panels of a lid were counted among those of a hull, the pressures of the second body
        // would be shifted and no longer agree.
        for (std::size_t i = 0; i < first.size(); ++i) EXPECT_NEAR(first[i], second[i], 1e-3) << i;
        const Vec6c a = stored<Vec6c>(Record::pressure_forces, {wave, 1, 1}),
                    b = stored<Vec6c>(Record::pressure_forces, {wave, 1, 2});
        for (int mode = 0; mode < 6; ++mode) {
            // Mirroring in x reverses forces along x and moments about y and z; sway, heave and
            // roll keep their sign.
            const bool turns = mode == modes::surge || mode == modes::pitch || mode == modes::yaw;
            EXPECT_LT(std::abs(a[mode] - (turns ? -b[mode] : b[mode])), 1e-3) << mode;
        }
    }
}

}  // namespace
}  // namespace korva
