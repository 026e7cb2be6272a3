// The way of vizuv's results into korva: files of a real run of the box, and lines by hand where vizuv needs more than
// a box.
#include "korva/subprograms/force_results.h"

#include <cstdlib>

#include "base/modes.h"
#include "datamanager/results/results.h"
#include "korva/store/extra_panels.h"
#include "korva/store/pair_numbers.h"
#include "support/example.h"
#include "support/numeric_results.h"
#include "support/run_store.h"

namespace korva {
namespace {

using std::numbers::pi;

constexpr double gravity = 9.80665, periods[] = {2, 4}, heading = 30;
constexpr int panels = 3;

/// The box of the example, 2 x 2 x 1 m, as the input step leaves it, and an empty results database.
class ForceResults : public testing::Test {
protected:
    RunStore run;

    ForceResults() {
        EXPECT_TRUE(INREAC(Real::length, 1).done());
        EXPECT_TRUE(INREAC(Real::gravity, real(gravity)).done());
        EXPECT_TRUE(INREAC(Real::density, 1025).done());
        EXPECT_TRUE(INREAC(Real::displacement, 4).done());
        EXPECT_TRUE(ININTC(Integer::bodies, 1).done());
        EXPECT_TRUE(INIARC(IntegerRow::body_panels, std::vector{panels}).done());
        EXPECT_TRUE(INARRC(RealRow::headings, std::vector{real(heading * pi / 180)}).done());
        set_frequencies({2 * pi / periods[0], 2 * pi / periods[1]});
        std::array<real, placement::words> model{};
        model[placement::symmetry_x] = model[placement::symmetry_y] = 1;
        put_record(Record::model_placements, {1, int(Model::panels)}, model);
        EXPECT_NE(datamanager::OPEN73(8, "", "", "", "SCRATCH"), "ERROR");
    }

    static void set_frequencies(const std::vector<double>& frequencies) {
        EXPECT_TRUE(INARRC(RealRow::frequencies, std::vector<real>(frequencies.begin(), frequencies.end())).done());
    }
    static void ask_for(const std::vector<int>& options) {
        std::vector<int> all(options);
        all.resize(16);
        EXPECT_TRUE(INIARC(IntegerRow::vizuv_options, all).done());
    }

    /// Runs both programs on the example under the names of korva's work files.
    static void run_programs() {
        for (const char* extension : {".GDF", ".POT", ".FRC"})
            std::filesystem::copy(examples + "/box/BOX" + extension, std::string("HOLTA_5S") + extension);
        std::filesystem::copy(examples + "/box/config.zeb", "config.zeb");
        write_file("fnames.zeb", "HOLTA_5S.GDF\nHOLTA_5S.POT\nHOLTA_5S.FRC\n");
        ASSERT_EQ(std::system((programs + "/gadro </dev/null").c_str()), 0);
        ASSERT_EQ(std::system((programs + "/vizuv /KORVA=0 </dev/null >/dev/null 2>&1").c_str()), 0);
    }

    static std::vector<cplx> complex_values(Record type, Keys keys) {
        std::vector<cplx> values(std::size_t(std::max(stored_length(type, keys), 0)) / 2);
        EXPECT_TRUE(PGHYD(Get::record, type, keys, reals(std::span(values))).done()) << int(type);
        return values;
    }
    /// A record of the results database.
    static std::vector<real> record(std::string_view group, datamanager::References references) {
        EXPECT_FALSE(datamanager::SRES73(8, 8).failed());
        EXPECT_FALSE(datamanager::CSEL73(1).failed());
        std::vector<real> words(1100);
        int length = 0;
        EXPECT_TRUE(datamanager::GRES73(group, references, words, &length).done()) << group;
        words.resize(std::max(length, 0));
        EXPECT_FALSE(datamanager::RSEL73().failed());
        return words;
    }
};

void expect_near(cplx found, cplxd expected) {
    EXPECT_LE(std::abs(cplxd(found) - expected), 2e-6 + 1e-5 * std::abs(expected)) << found << ", not " << expected;
}

TEST_F(ForceResults, OfARealRunStandInTheStoreUnderWaveHeadingAndPosition) {
    run_programs();
    // Waves from long to short, with one between them that was not solved: numbers in files and store differ.
    set_frequencies({2 * pi / periods[1], 2 * pi / 3, 2 * pi / periods[0]});
    ask_for({1, 1, 1, 1, 13, 1, 1, 1, 1, 0, 0, 0, 1});
    ASSERT_TRUE(INAR3C(Vector::field_points, {2, 0, 0}).done());
    write_file("HOLTA_5S.13s", " 4.0 4.0 30.0 30.0 2 3 0.5 0.0 0.5 0.0\n");  // a panel of the second quadrant
    extra_panels.resize(1);                                                  // a lid, which gadro left out
    ASSERT_TRUE(WWGN2P(ForceRun::first).done()) << run.printed();
    extra_panels.clear();

    for (double period : periods) {
        SCOPED_TRACE(period);
        const int wave = period == 2 ? 3 : 1;
        const double omega = 2 * pi / period, velocity = std::sqrt(gravity) / omega;
        const Numbers place{period, heading};

        const Mat6 added_mass = stored<Mat6>(Record::added_mass, {wave, 1, 1}),
                   damping = stored<Mat6>(Record::damping, {wave, 1, 1});
        const cplxd a = at(results("HOLTA_5S.1"), {period, 1, 5});
        EXPECT_NEAR(added_mass(modes::surge, modes::pitch), a.real() / 4, 1e-5);  // over the displaced 4 m3
        EXPECT_NEAR(damping(modes::surge, modes::pitch), a.imag() / 4 / velocity, 1e-5);

        const std::vector<cplx> force = complex_values(Record::haskind_forces, {wave, 1, 1}),
                                motion = complex_values(Record::motions, {wave, 1, 1});
        for (int mode : {1, 3, 5}) {
            const Numbers at_mode{period, heading, double(mode)};
            expect_near(force[mode - 1], at(results("HOLTA_5S.3"), at_mode) / 4.0);
            expect_near(motion[mode - 1], at(results("HOLTA_5S.4"), at_mode));
        }
        const std::vector<Result> pressures = results("HOLTA_5S.5p"), vx = results("HOLTA_5S.5vx"),
                                  vz = results("HOLTA_5S.5vz"), radiation = results("HOLTA_5S.5pr");
        constexpr double quadrants[] = {1, 4, 3, 2};
        for (int position = 1; position <= 4; ++position) {
            const std::vector<cplx> p = complex_values(Record::panel_pressures, {wave, 1, position, 1}),
                                    v = complex_values(Record::panel_velocities, {wave, 1, position, 1}),
                                    heave = complex_values(Record::radiation_pressures, {wave, 3, position, 1});
            ASSERT_EQ(p.size(), std::size_t(panels));
            for (int panel = 0; panel < panels; ++panel) {
                const Numbers at_panel{period, heading, quadrants[position - 1], panel + 1.0};
                expect_near(p[panel], at(pressures, at_panel));
                expect_near(v[3 * panel], cplxd(0, velocity) * at(vx, at_panel));
                expect_near(v[3 * panel + 2], cplxd(0, velocity) * at(vz, at_panel));
                expect_near(heave[panel], at(radiation, {period, 3, quadrants[position - 1], panel + 1.0}));
            }
        }
        const std::vector<cplx> fluid = complex_values(Record::point_pressures, {wave, 1}),
                                flow = complex_values(Record::point_velocities, {wave, 1});
        expect_near(fluid[1], at(results("HOLTA_5S.6"), {period, heading, 2}));
        expect_near(flow[3 + 2], cplxd(0, velocity) * at(results("HOLTA_5S.7z"), {period, heading, 2}));

        const Vec3 momentum = stored<Vec3>(Record::momentum_drift, {wave, 1});
        const Vec6 drift = stored<Vec6>(Record::mean_drift, {wave, 1, 1});
        EXPECT_NEAR(momentum[1], at(results("HOLTA_5S.8"), {period, heading, heading, 2}).real(), 1e-5);
        EXPECT_NEAR(drift[4], at(results("HOLTA_5S.9"), {period, heading, heading, 5}).real(), 1e-5);

        // With dimensions in the results database, under the number of the case
        const std::vector<real> dimensional = record("W1EXFORC", {1, wave});
        EXPECT_NEAR(dimensional[8], 1025 * gravity * 4 * force[2].real(), 1);
    }
    EXPECT_EQ(stored_length(Record::panel_pressures, {2, 1, 1, 1}), 0);
    EXPECT_EQ(record("WFKPOINT", {2}), (std::vector<real>{5, 2, 2, -1, -0.5f}));
    EXPECT_NEAR(record("W2PANSUM", {GETA4D(1, 1, 1, 1), panels + 3})[5], 1025 * gravity * 0.5, 1);
}

TEST_F(ForceResults, ThatCantBeTakenInAreToldAndNoOthersAreLost) {
    const struct {
        const char *extension, *text, *message;
    } cases[] = {
        {".2", " 2.0 30.0 1 1.0 0.0 1.0 0.0\n 2.0 30.0 2", "excitation forces from HOLTA files."},
        {".2", " 2.0 30.0 7 1.0 0.0 1.0 0.0\n", "excitation forces from HOLTA files."},
        {".2", " 2.0 30.0 -5 1.0 0.0 1.0 0.0\n", "excitation forces from HOLTA files."},
        {".1", " 2.0 -5 1 1.0 0.0\n", "matrix data from HOLTA files."},
        {".2", " 2.0 45.0 1 1.0 0.0 1.0 0.0\n", "No match found for direction:"},
        {".1", " 3.0 1 1 1.0 0.0\n", "match found for wave frequency:"},
        {".8", " 2.0 30.0 30.0 3 1.0 0.0 1.0 0.0\n", "horisontal drift from HOLTA files."},
    };
    ask_for({1, 1, 0, 1, 0, 0, 0, 1});
    write_file("HOLTA_5S.4", " 2.0 30.0 3 1.0 0.0 1.0 0.0\n");
    for (const auto& c : cases) {
        const std::string file = std::string("HOLTA_5S") + c.extension;
        write_file(file, c.text);
        const std::size_t before = run.printed().size();
        EXPECT_TRUE(WWGN2P(ForceRun::first).failed()) << c.text;
        EXPECT_NE(run.printed().find(c.message, before), std::string::npos) << c.text;
        expect_near(complex_values(Record::motions, {1, 1, 1})[2], 1);
        std::filesystem::remove(file);
    }
}

TEST_F(ForceResults, OfMotionsLeaveModesAloneThatTheFileLacks) {
    Vec6c solved;
    solved.a.fill({0.5f, 0.25f});
    put_record(Record::motions, {1, 1, 1}, solved);
    ask_for({0, 0, 0, 1});
    write_file("HOLTA_5S.4", " 2.0 30.0 3 1.0 0.0 1.0 0.0\n");
    ASSERT_TRUE(WWGN2P(ForceRun::first).done());
    const std::vector<cplx> motion = complex_values(Record::motions, {1, 1, 1});
    EXPECT_EQ(motion[2], cplx(1, 0));
    EXPECT_EQ(motion[0], cplx(0.5f, 0.25f));
}

// Loads on the hull balance in the motions that korva has solved; the current's share is for the reader of the file.
TEST_F(ForceResults, OfMotionsInACurrentStandOnFileAlone) {
    ASSERT_TRUE(INREAC(Real::current_speed, 1).done());
    ASSERT_TRUE(ININTC(Integer::drift_damping, 1).done());
    Vec6c solved;
    solved[2] = 1;
    put_record(Record::motions, {1, 1, 1}, solved);
    ask_for({0, 0, 0, 2});
    write_file("HOLTA_5S.4", " 2.0 30.0 3 1.0 0.0 1.0 0.0\n");
    write_file("HOLTA_5S.4U", " 2.0 30.0 3 0.5 0.0 0.5 0.0\n");
    ASSERT_TRUE(WWGN2P(ForceRun::first).done());
    EXPECT_EQ(complex_values(Record::motions, {1, 1, 1})[2], cplx(1));
    EXPECT_NEAR(record("W1MOTION", {1, 1})[8], 1 + pi / gravity * 0.5, 1e-5);
}

TEST_F(ForceResults, AtPointsOfTheInputStandOnFileInWhole) {
    constexpr int on_surface = 400, longest = 338;
    ASSERT_TRUE(INREAC(Real::length, 2).done());
    ASSERT_TRUE(INREAC(Real::current_speed, 1).done());
    ASSERT_TRUE(ININTC(Integer::drift_damping, 1).done());
    ASSERT_TRUE(ININTC(Integer::velocity_points, 1 + on_surface).done());
    ASSERT_TRUE(INAR3C(Vector::field_points, {1, on_surface, 0}).done());
    std::string lines;
    for (int point = 1; point <= 1 + on_surface; ++point)
        lines += " 2.0 30.0 " + std::to_string(point) + " 1 0 " + std::to_string(point) + " 0\n";
    write_file("HOLTA_5S.6", lines);
    write_file("HOLTA_5S.6U", " 2.0 30.0 1 0.5 0 0.5 0\n");
    write_file("HOLTA_5S.fpt", " 1 20.0 0.0 -5.0\n");
    ask_for({0, 0, 0, 0, 0, 1});
    ASSERT_TRUE(WWGN2P(ForceRun::first).done()) << run.printed();
    // Members may follow, with points of their own: each under water, then at the surface.
    write_file("HOLTA_5S.6", " 2.0 30.0 1 1 0 1 0\n 2.0 30.0 2 3 0 3 0\n");
    write_file("HOLTA_5S.fpt", " 1 7.0 0.0 -5.0\n");
    ASSERT_TRUE(ININTC(Integer::member_points, 1).done());
    set(Option::loads_to_wave_surface);
    ASSERT_TRUE(WWGN2P(ForceRun::morison).done()) << run.printed();
    EXPECT_EQ(stored(Record::member_pressures, {1, 1}), (std::vector<real>{3, 0}));

    const std::vector<real> rest = record("WSURFACE", {1, 2});
    ASSERT_EQ(rest.size(), std::size_t(8 + 3 * (on_surface - longest)));
    EXPECT_EQ(rest[8], longest + 1);
    EXPECT_EQ(rest[9], longest + 2);
    EXPECT_EQ(record("WFKPOINT", {1})[2], 20);
    const double omega = 2 * pi / 2;  // a current of U = 1 m/s adds omega U / g times 0.5
    EXPECT_NEAR(record("WFLUIDKN", {1, 1})[4], 1025 * (gravity + 0.5 * omega), 0.01);
}

// A pair of waves stands there for both orders. Its difference-frequency result turns into the complex conjugate.
TEST_F(ForceResults, OfPairsOfWavesHaveAReferenceForEachOrder) {
    ASSERT_TRUE(ININTC(Integer::sum_waves, 1).done());
    ASSERT_TRUE(ININTC(Integer::difference_waves, 1).done());
    ASSERT_TRUE(INARRC(RealRow::headings, std::vector{real(pi / 6), real(pi / 4)}).done());
    ask_for({0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 1});
    write_file("HOLTA_5S.11s", " 2.0 4.0 30.0 45.0 3 1.0 0.0 0.5 0.25\n");
    write_file("HOLTA_5S.11d", " 2.0 4.0 30.0 45.0 3 1.0 0.0 0.5 0.25\n");
    write_file("HOLTA_5S.9",
               " 4.0 30.0 30.0 3 1.0 0.0 0.75 0.0\n 4.0 30.0 30.0 -4 1.0 0.0 9.0 0.0\n"
               " 4.0 30.0 45.0 3 1.0 0.0 0.25 0.5\n");
    ASSERT_TRUE(WWGN2P(ForceRun::first).done()) << run.printed();

    const real force = real(1025 * gravity);
    constexpr int pair = 5, swapped = 6, itself = 7, crossing = 8, crossing_swapped = 9;  // behind the single waves
    const struct {
        const char* group;
        int reference;
        cplx heave;
    } cases[] = {{"W2EXFSUM", pair, {0.5f, 0.25f}},
                 {"W2EXFSUM", swapped, {0.5f, 0.25f}},
                 {"W2EXFDIF", pair, {0.5f, 0.25f}},
                 {"W2EXFDIF", swapped, {0.5f, -0.25f}},
                 {"W2EXFDIF", itself, {0.75f, 0}},
                 {"W2EXFDIF", crossing, {0.25f, 0.5f}},
                 {"W2EXFDIF", crossing_swapped, {0.25f, -0.5f}}};
    for (const auto& c : cases) {
        const std::vector<real> words = record(c.group, {1, c.reference});
        ASSERT_EQ(words.size(), 16u);
        EXPECT_NEAR(words[8], force * c.heave.real(), 1) << c.group << c.reference;
        EXPECT_NEAR(words[9], force * c.heave.imag(), 1) << c.group << c.reference;
    }
    const std::vector<real> reference = record("WDRESREF", {swapped});
    EXPECT_NEAR(reference[6], pi / 4, 1e-5);
    EXPECT_NEAR(reference[8], pi / 6, 1e-5);
    EXPECT_EQ(std::pair(reference[10], reference[12]), std::pair(real(2), real(2)));  // the second of either kind
    EXPECT_NEAR(reference[11], 2 * pi / 4, 1e-5);
    EXPECT_NEAR(reference[13], 2 * pi / 2, 1e-5);
}

// Files of the second order tell periods with five digits.
TEST_F(ForceResults, OfPairsTellCloseWavesApart) {
    set_frequencies({2 * pi / 10.0004, 2 * pi / 10.0034});
    ASSERT_TRUE(ININTC(Integer::sum_waves, 1).done());
    ask_for({0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1});
    write_file("HOLTA_5S.12s", " 10.000 10.000 30.0 30.0 3 1 0 0.25 0\n 10.000 10.003 30.0 30.0 3 1 0 0.5 0\n");
    ASSERT_TRUE(WWGN2P(ForceRun::first).done()) << run.printed();
    constexpr int with_itself = 3, with_the_other = 4;
    EXPECT_NEAR(record("W2EXFSUM", {1, with_itself})[8], 1025 * gravity * 0.25, 1);
    EXPECT_NEAR(record("W2EXFSUM", {1, with_the_other})[8], 1025 * gravity * 0.5, 1);
}

// Three lines of velocities by three lines of forces; moments have a length more.
TEST_F(ForceResults, OfDriftDampingStandByVelocityThenForce) {
    ASSERT_TRUE(ININTC(Integer::drift_damping, 1).done());
    ASSERT_TRUE(INREAC(Real::length, 10).done());
    ask_for({0, 0, 0, 0, 0, 0, 0, 1});
    std::string lines;
    for (int velocity : {1, 2, 6})
        for (int force : {1, 2, 6})
            lines += " 2.0 30.0 30.0 " + std::to_string(velocity) + ' ' + std::to_string(force) + " 0 0 " +
                     std::to_string(10 * velocity + force) + " 0\n";
    write_file("HOLTA_5S.8BD", lines);
    ASSERT_TRUE(WWGN2P(ForceRun::first).done()) << run.printed();
    const std::vector<real> matrix = stored(Record::drift_damping, {1, 1});
    EXPECT_EQ(matrix, (std::vector<real>{11, 12, 16, 21, 22, 26, 61, 62, 66}));
    const std::vector<real> words = record("W2WDDMAT", {1, 1});
    EXPECT_NEAR(words[3 + 2] / words[3], 10 * 16 / 11.0, 1e-4);
    EXPECT_NEAR(words[3 + 6] / words[3], 61 / 11.0, 1e-4);
}

}  // namespace
}  // namespace korva
