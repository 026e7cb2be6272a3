// What korva writes for gadro and vizuv, number by number.
#include <sstream>

#include "base/modes.h"
#include "korva/store/extra_panels.h"
#include "korva/store/scaling.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/force_input.h"
#include "korva/subprograms/hull_files.h"
#include "korva/subprograms/potential_input.h"
#include "support/run_store.h"

namespace korva {
namespace {

std::string behind_title(const char* name) {
    const std::string text = file_text(name);
    return text.substr(text.find('\n') + 1);
}

/// What a writer puts behind the title of its file.
template <class Write>
std::string written(Write write) {
    std::filesystem::remove("file");
    records::File file;
    EXPECT_TRUE(file.open("file", records::Open::fresh));
    EXPECT_TRUE(write(file).done());
    EXPECT_TRUE(file.close());
    return behind_title("file");
}

std::vector<double> numbers(const std::string& text) {
    std::istringstream in(text);
    return {std::istream_iterator<double>(in), {}};
}

class ControlFiles : public testing::Test {
protected:
    RunStore run;

    ControlFiles() {
        extra_panels.clear();
        EXPECT_TRUE(INREAC(Real::length, 10).done());
        EXPECT_TRUE(INREAC(Real::gravity, 9.81f).done());
        EXPECT_TRUE(INREAC(Real::density, 1000).done());
        EXPECT_TRUE(INREAC(Real::displacement, 4000).done());
        set_bodies(1);
        RWDIMI(run_scales());
    }
    static void set_bodies(int bodies) {
        EXPECT_TRUE(ININTC(Integer::bodies, bodies).done());
        EXPECT_TRUE(INIARC(IntegerRow::body_panels, std::vector<int>(bodies, 1)).done());
        put_record(Record::body_origins, {1}, std::vector<real>(60));
    }
    static std::vector<real> symmetry() { return stored(Record::panel_symmetry, {1}); }
};

TEST_F(ControlFiles, AskForThePairsOfWavesThatAreSolved) {
    set_bodies(2);
    ASSERT_TRUE(INIARC(IntegerRow::solved_place, std::vector{1, -1, 2}).done());
    ASSERT_TRUE(INIARC(IntegerRow::second_order_modes, std::vector(6, 1)).done());
    for (Integer one : {Integer::second_order_diffraction, Integer::sum_waves, Integer::difference_waves})
        ASSERT_TRUE(ININTC(one, 1).done());
    for (const Keys& pair : {Keys{1, 3}, Keys{1, 2}}) put_record(Record::difference_pairs, pair, {1, 1, 1});
    // One wave from two headings has a result in either order.
    put_record(Record::sum_pairs, {3, 3}, {2, 1, 1, 1, 2});
    EXPECT_EQ(written(WW2PT2),
              " 1 1\n 1 1 1 1 1 1\n 1 1\n 1 1 1 1 1 1\n 1 1\n 1\n 2 2 3\n 1 1\n 1 2\n 2 1\n 1\n 1 2 1\n 1 1\n");

    set(Option::panel_model);
    ASSERT_TRUE(ININTC(Integer::radiation_of_some_modes, 1).done());
    ASSERT_TRUE(INIARC(IntegerRow::modes, std::vector{1, 1, 1, 0, 1, 1}).done());
    EXPECT_TRUE(written(WW2PT2).starts_with(" 0 1\n 1 1 1 0 1 1\n 0 1\n 1 1 1 0 1 1\n"));  // roll is held
}

// With them a run of many pairs takes five times as long.
TEST_F(ControlFiles, AskForPressuresOfPairsOnlyForThoseWhoReadThem) {
    set(Option::second_order);
    ASSERT_TRUE(INARRC(RealRow::solved_periods, std::vector<real>{8}).done());
    ASSERT_TRUE(INARRC(RealRow::headings, std::vector<real>{0}).done());
    const auto asked = [] { return choose_options(ForceRun::second)[core::ForceOption::second_body_pressure]; };
    EXPECT_EQ(asked(), 1);  // the report prints them
    set(Option::minimum_print);
    EXPECT_EQ(asked(), 0);
    set(Option::second_order_member_loads);
    EXPECT_EQ(asked(), 1);
}

TEST_F(ControlFiles, TellWhatGadroSolvesAndHow) {
    namespace word = panel_symmetry;
    ASSERT_TRUE(INARRC(RealRow::solved_periods, std::vector<real>{8, 12}).done());
    ASSERT_TRUE(ININTC(Integer::radiation_of_some_modes, 1).done());
    ASSERT_TRUE(INIARC(IntegerRow::modes, std::vector{0, 0, 1, 0, 0, 0}).done());
    ASSERT_TRUE(ININTC(Integer::irregular_frequencies, 5).done());
    set(Option::symmetric_x);
    EXPECT_EQ(written(WW2POT), " 0\n 0\n 3\n -1. 0. 0. 0. 0.\n 0 1 0\n 0 -1\n 0 0 1 0 0 0\n 2\n 8. 12.\n 0\n\n");
    std::vector<real> record = symmetry();
    EXPECT_EQ(record[word::parts], 1);
    EXPECT_EQ(record[word::parts + 1], 1) << "heave is the same on both sides";
    EXPECT_EQ(record[word::solutions], 1);
    EXPECT_EQ(record[word::solutions + 1], 3);

    set(Option::symmetric_x, false);
    set_bodies(2);
    (void)written(WW2POT);
    record = symmetry();
    EXPECT_EQ(record[word::solutions], 2);
    EXPECT_EQ(record[word::solutions + 2], 9);  // heave of the second body

    ASSERT_TRUE(ININTC(Integer::radiation_of_some_modes, 0).done());
    set(Option::radiation);
    (void)written(WW2POT);
    record = symmetry();
    for (int mode = 1; mode <= 12; ++mode) EXPECT_EQ(record[word::solutions + mode], mode);
}

TEST(ExtraPanels, AreNoThinStripsOfTheHull) {
    const real thin = 5e-5f;
    const core::PanelVertices lid{Vec3{{0, 0, -thin}}, Vec3{{0, 1, 0}}, Vec3{{1, 1, -thin}}, Vec3{{1, 0, -thin}}},
        strip{Vec3{{0, 0, -thin}}, Vec3{{1, 0, -thin}}, Vec3{{1, 0, 0}}, Vec3{{0, 0, 0}}};
    EXPECT_TRUE(is_lid(lid, 0));
    EXPECT_FALSE(is_lid(strip, 0));
}

TEST_F(ControlFiles, LeaveALidOutUnlessIrregularFrequenciesAreRemoved) {
    put_record(Record::panel_vertices, {1}, {0, 1, 1, 0, 0, 0, 0, 0, -1, -1, 1e-7f, 0});
    extra_panels = {{Vec3{{0, 0, 0}}, Vec3{{0, 1, 0}}, Vec3{{1, 1, 0}}, Vec3{{1, 0, 0}}}};
    const auto body = [](records::File& file) { return WW2GDF(file, 1); };
    EXPECT_EQ(written(body), " 10. 9.81\n 0 0\n 1\n 0. 0. -10.\n 10. 0. -10.\n 10. 0. 0.\n 0. 0. 0.\n");
    ASSERT_TRUE(ININTC(Integer::irregular_frequencies, 1).done());
    const std::string hull = " 0. 0. -10.\n 10. 0. -10.\n 10. 0. 0.\n 0. 0. 0.\n",
                      facing_down = " 10. 0. 0.\n 10. 10. 0.\n 0. 10. 0.\n 0. 0. 0.\n";
    EXPECT_EQ(written(body), " 10. 9.81\n 0 0\n 2 1 1\n" + hull + facing_down);
    EXPECT_TRUE(written(WW2POT).starts_with(" 0\n 0\n 1\n"));

    std::vector<real> origins(60);  // a body that stands 5 m down has the water 5 m higher
    origins[2] = -5;
    put_record(Record::body_origins, {1}, origins);
    EXPECT_FALSE(has_lid());
    for (Vec3& corner : extra_panels[0]) corner[2] = 0.5f;
    EXPECT_TRUE(has_lid());
}

TEST_F(ControlFiles, PutWhatCouplesTwoBodiesInRowsOfTheSecond) {
    set_bodies(2);
    Mat6 coupling;
    coupling(0, 4) = 1;
    put_record(Record::coupling_restoring, {1, 2}, coupling);
    const std::string control = written([](records::File& file) { return WW2FRC(file, ForceRun::second, {}); });
    EXPECT_NE(control.find("HOLTA_5S.STFMAT"), control.npos);
    EXPECT_EQ(control.find("HOLTA_5S.DMPMAT"), control.npos);
    const std::vector<double> matrix = numbers(behind_title("HOLTA_5S.STFMAT"));
    ASSERT_EQ(matrix.size(), 144u);
    // rho V g / L times L for the rotation, in row 1 of body 2 and column 5 of body 1
    for (int i = 0; i < 144; ++i) EXPECT_NEAR(matrix[i], i == 6 * 12 + 4 ? 3.924e7 : 0, 40) << i;
}

TEST_F(ControlFiles, WeighTheLiquidInTanksWithTheBodyButNotTheAddedMassOfItsMembers) {
    set(Option::solve_motions);
    set(Option::morison_model);
    ASSERT_TRUE(INREAC(Real::tolerance, 1.2f).done());  // of lengths, as with L = 120 m in millimetres
    const Mat6 some = Mat6::identity();
    put_record(Record::mass_matrices, {1, 1}, 0.9f * some);
    put_record(Record::morison_added_mass, {1}, some);
    put_record(Record::morison_damping, {1}, some);
    ASSERT_TRUE(INMATC(Matrix66::restoring, some).done());
    tanks.resize(2);
    tanks[0].mass = tanks[1].mass = 4e5;
    tanks[0].centres = {{{3, 2, -5}}, {{-3, 2, -5}}};  // with its image behind x = 0
    tanks[1].empty = true;
    const std::vector<double> values =
        numbers(written([](records::File& file) { return WW2FRC(file, ForceRun::second, {}); }));
    constexpr std::size_t centre = 18, matrix = 22;
    ASSERT_GT(values.size(), matrix + 36);
    // The body is as heavy as 0.9 of its water, 3.6E6 kg, and its centre lies in the origin.
    const double expected[] = {0, 0.2, -0.5};
    for (std::size_t i = 0; i < 3; ++i) EXPECT_NEAR(values[centre + i], expected[i], 1e-5) << i;
    EXPECT_NEAR(values[matrix], 4e6, 10);
    EXPECT_NEAR(values[matrix + 7 * 3], 3.6e8 + 4e5 * (2 * 2 + 5 * 5), 1000) << "roll";
    EXPECT_NEAR(values[matrix + 7 * 4], 3.6e8 + 4e5 * (3 * 3 + 5 * 5), 1000) << "pitch";
    EXPECT_NEAR(values[matrix + 37], 4e6 * std::sqrt(9.81 / 10), 10) << "damping";
    EXPECT_NEAR(values[matrix + 37 + 37], 4e6 * 9.81 / 10, 10) << "stiffness";

    set_bodies(2);
    put_record(Record::mass_matrices, {2, 2}, 0.5f * some);
    (void)written([](records::File& file) { return WW2FRC(file, ForceRun::second, {}); });
    const std::vector<double> masses = numbers(behind_title("HOLTA_5S.MASMAT"));
    ASSERT_EQ(masses.size(), 144u);
    EXPECT_NEAR(masses[0], 4e6, 10);
    EXPECT_NEAR(masses[13 * 6], 2e6, 10) << "the tanks are those of the first body";
    tanks.clear();
}

/// Two waves whose sum is faster, and whose difference is slower than both. Slow roll needs no damping.
TEST_F(ControlFiles, WarnOfMotionsThatNoWaveHasTheDampingOf) {
    ASSERT_TRUE(INARRC(RealRow::frequencies, std::vector<real>{0.5f, 0.6f}).done());
    ASSERT_TRUE(ININTC(Integer::waves, 2).done());
    core::ForceOptions options;
    options[core::ForceOption::second_motion] = 1;
    const struct {
        Option given;
        modes::Mode mode;
        Integer pairs;
        bool warned;
    } cases[] = {{Option::critical_damping, modes::surge, Integer::sum_waves, false},
                 {Option::critical_damping, modes::surge, Integer::difference_waves, true},
                 {Option::critical_damping, modes::roll, Integer::difference_waves, false},
                 {Option::damping_given_by_wave, modes::roll, Integer::sum_waves, true},
                 {Option::damping_given_by_wave, modes::yaw, Integer::difference_waves, true},
                 {Option::damping_given_by_wave, modes::roll, Integer::difference_waves, false},
                 {Option::roll_damping, modes::roll, Integer::sum_waves, true},
                 {Option::restoring_given_by_wave, modes::roll, Integer::difference_waves, true}};
    std::size_t before = run.printed().size();
    for (const auto& c : cases) {
        Mat6 damping;
        damping(c.mode, c.mode) = 0.1f;
        const bool critical = c.given == Option::critical_damping;
        ASSERT_TRUE(INMATC(Matrix66::critical_damping, critical ? damping : Mat6{}).done());
        put_record(Record::damping_given, {1, 2}, critical ? Mat6{} : damping);
        set(c.given);
        ASSERT_TRUE(ININTC(c.pairs, int(WantedPairs::all)).done());
        (void)WWPFOR(ForceRun::second, options, {});
        const std::string printed = run.printed();
        EXPECT_EQ(printed.find("A WAVE OF THEIR PERIOD MENDS THAT.", before) != printed.npos, c.warned) << c.mode;
        before = printed.size();
        set(c.given, false);
        ASSERT_TRUE(ININTC(c.pairs, 0).done());
    }
}

TEST_F(ControlFiles, GiveTheStillWaterAroundTheHull) {
    std::vector<real> model(25);
    model[free_surface::source] = 1;
    model[free_surface::radius] = 40;
    model[free_surface::panels] = 1;
    model[free_surface::segments] = 8;
    put_record(Record::free_surface, {1, 1}, model);
    put_record(Record::free_surface, {1, 2}, {10, 20, 20, 10, 0, 0, 5, 5});
    ASSERT_TRUE(INIARC(IntegerRow::free_surface, std::vector{2, 3, 4}).done());
    ASSERT_TRUE(INREAC(Real::annulus_width, 15).done());
    EXPECT_EQ(numbers(written(WW2FDF)), (std::vector<double>{40, 1, 8, 2, 15, 3, 4, 10, 20, 20, 10, 0, 0, 5, 5}));
    ASSERT_TRUE(INIARC(IntegerRow::free_surface, std::vector{0, 0, 0}).done());
    EXPECT_EQ(numbers(written(WW2FDF)), (std::vector<double>{40, 1, 8, 0, 10, 20, 20, 10, 0, 0, 5, 5}));
}

}  // namespace
}  // namespace korva
