// The input of vizuv: its files and their names, the three forms of the control file, and the checks of the options.
#include "vizuv/input/input.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "core/files/force_control.h"
#include "core/files/potential_file.h"
#include "core/hull/symmetry.h"
#include "support/scratch_directory.h"
#include "support/solver_input.h"

namespace {

using namespace vizuv;

/// A box whose hull is half as long as the unit of its panels, with the buoyancy off the middle.
core::PotentialRun a_box() {
    // The tests count on these numbers: length 2 makes a stored length half its value in metres,
    // and depth 5 in those units puts the bottom at z = -10. One panel stands for the whole hull,
    // because the input routines tested here need sizes and counts, not a real shape.
    core::PotentialRun model;
    model.isor = 1, model.irad = model.idiff = 1;
    model.gravity = 9.8f, model.depth = 5;
    model.bodies = {{.length = 2, .panels = 1, .hull_panels = 1, .volume = {{4, 4.1f, 3.9f}}}};
    model.bodies[0].buoyancy = {{0.1f, 0.2f, -0.5f}};
    model.panels.resize(1);
    model.normals.resize(6, 1);
    model.restoring.resize(6, 6);
    // The entries left out are expected to be zero. The tests add mass terms to these: with a mass
    // of 4 and a centre of gravity at -0.35, roll becomes -0.6 + 4 x 0.35 = 0.8.
    model.restoring(2, 2) = 4;
    model.restoring(3, 3) = model.restoring(4, 4) = -0.6f;
    model.restoring(3, 5) = -0.4f, model.restoring(4, 5) = -0.8f;  // -V xb, -V yb
    const std::array<int, 6> modes{1, 2, 3, 4, 5, 6};
    model.plan = core::SYMSET(0, 0, modes, true);
    model.headings = {core::Heading(0), core::Heading(45), core::Heading(90)};
    return model;
}

/// Messages go to vizuv.log, the screen to a file, and what the user types comes from another.
class VizuvInput : public testing::Test {
protected:
    ScratchDirectory directory;

    VizuvInput() {
        // The log must be open before a test calls a reader, since the readers report their faults
        // there and the tests search its text.
        core::OPNLOG(core::log_unit, "vizuv.log", "RIZEV");
        // With an empty keyboard a question that a test didn't expect meets the end of the input
        // at once and can't wait for a user.
        type("");
    }
    ~VizuvInput() override {
        // A destructor's body runs before the members are destroyed, so the three units are closed
        // while the scratch directory still exists.
        for (int unit : {5, core::screen_unit, core::log_unit}) EXPECT_TRUE(records::unit(unit).close());
    }

    // Replaces all that the user is going to type. Unit 5 is closed and opened again so that
    // reading starts at the first line of the new text, and the screen is opened again along with
    // it. A test must therefore call this before the routine that asks.
    static void type(const std::string& text) {
        write_file("keyboard", text);
        EXPECT_TRUE(records::unit(5).close());
        EXPECT_TRUE(records::unit(5).open("keyboard", records::Open::read));
        EXPECT_TRUE(records::unit(core::screen_unit).open("screen", records::Open::unknown));
    }
    // Output may still be in the unit's buffer, so it's flushed before the file is read back.
    static std::string screen() {
        EXPECT_TRUE(records::unit(core::screen_unit).flush());
        return file_text("screen");
    }

    // Both are handed to every call of read_control without being cleared, so a later read in the
    // same test starts from what the earlier one left. A test that wants to keep a result has to
    // copy or move it out first.
    Control control;
    MotionMatrices motion;
    // Puts the text in case.frc and passes it through RDFRC, which fills the two members above.
    // The status goes back to the caller unchecked, because many tests want a failure. A model
    // with more bodies or modes must be passed in, as the default has one body with six modes.
    Status read_control(const std::string& text, const core::PotentialRun& model = a_box()) {
        write_file("case.frc", text);
        records::File file;
        EXPECT_TRUE(file.open("case.frc", records::Open::read));
        return RDFRC(file, model, control, motion);
    }
};

// The row counts are asserted first because the loops index both matrices by the size of the
// first. A failed ASSERT leaves this function but not the test that called it.
void expect_near(const Matrix<real>& a, const Matrix<real>& b, real tolerance) {
    ASSERT_EQ(a.rows(), b.rows());
    for (std::int64_t i = 0; i < a.rows(); ++i)
        for (std::int64_t j = 0; j < a.cols(); ++j) EXPECT_NEAR(a(i, j), b(i, j), tolerance) << i << ' ' << j;
}

TEST_F(VizuvInput, SettingsKeepTheirDefaultsUnlessTheFileSaysOtherwise) {
    // There is no config.zeb in the directory yet, so these are the defaults, and a missing file
    // is no error.
    const Settings none = RDCONF("config.zeb");
    EXPECT_EQ(none.max_rows, 1000);
    EXPECT_TRUE(none.listed(Option::added_mass) && none.listed(Option::second_motion));
    EXPECT_FALSE(none.file_order || none.monitor || none.title_lines || none.standard_names);

    // Mixes good lines with ones that must do no harm: a value without a key, MONITR without a
    // value, a value that is no number, and an unknown key. Keys may be indented and in lower
    // case, and of two NUMHDR lines the last one counts. The zero in second place of NOOUT takes
    // only option 2 out of the listing.
    write_file("config.zeb",
               "=5\nMONITR\n  maxscr = 2000\nMODLST=1\nNUMHDR=1\nNUMHDR=0\nNUMNAM=x\nISOLVE=1\n"
               "NOOUT=1 0 1 1 1 1 1 1 1 1 1 1 1 1 1 1\n");
    const Settings some = RDCONF("config.zeb");
    EXPECT_EQ(some.max_rows, 2000);
    EXPECT_TRUE(some.file_order);
    EXPECT_FALSE(some.monitor || some.title_lines || some.standard_names);
    EXPECT_TRUE(some.listed(Option::added_mass) && !some.listed(Option::haskind_force) &&
                some.listed(Option::diffraction_force));

    // A key may be longer than its six letters, as MAXSCRATCH sets the same number as MAXSCR. The
    // slash ends the NOOUT list early, and the options after it keep their default of being
    // listed.
    write_file("config.zeb", "MAXSCRATCH=500\nNOOUT=0 /\n");
    EXPECT_EQ(RDCONF("config.zeb").max_rows, 500);
    EXPECT_TRUE(!RDCONF("config.zeb").listed(Option::added_mass) && RDCONF("config.zeb").listed(Option::haskind_force));
}

TEST_F(VizuvInput, FileNamesComeFromTheListOrTheUser) {
    write_file("BOX.FRC", "control");
    write_file("BOX.p2f", "");
    // The list gives the names in order, the second with or without an extension, and a name that
    // is missing from it is asked for. "BOX.POT" and "BOX" both lead to BOX.p2f. The last four
    // cases fail: two run out of typed input, and two name a file that doesn't exist.
    const struct {
        std::string list, typed;
        bool found;
        std::string shown;
    } cases[] = {
        {"BOX.GDF\n  BOX.POT\nBOX.FRC\n", "", true, "An old output file exists with the specified filename BOX.out"},
        {"BOX.GDF\nBOX\n", " BOX.FRC \n", true, "Enter full name of force control file"},
        {"BOX.GDF\n", "BOX\nBOX.FRC\n", true, "file cannot be opened or is incomplete;"},
        {"", "", false, "Enter RUNID"},
        {"BOX.GDF\nBOX\n", "", false, "No more input while a file name was asked for"},
        {"BOX.GDF\nBOX\nnone.frc\n", "", false, "Unable to open .FRC input file"},
        {"BOX.GDF\nnone\nBOX.FRC\n", "", false, "Unable to open .P2F input file"},
    };
    // Written once, before the loop, so the first case is the one that finds old text here and has
    // to empty it.
    write_file("BOX.out", "an older run");
    for (const auto& one : cases) {
        SCOPED_TRACE(one.list);
        write_file("fnames.zeb", one.list);
        type(one.typed);
        vizuv::Run run;
        EXPECT_EQ(RDFNAM("fnames.zeb", run).done(), one.found);
        EXPECT_NE(screen().find(one.shown), std::string::npos) << screen();
        // After a failure the names needn't be complete, so they are checked for the successful
        // cases alone.
        if (!one.found) continue;
        EXPECT_EQ(run.names.potentials, "BOX.p2f");
        EXPECT_EQ(run.names.listing, "BOX.out");
        EXPECT_EQ(file_text("BOX.out"), "");
    }

    // The listing of this control file would bear its name.
    write_file("CASE.out", "control");
    write_file("fnames.zeb", "BOX.GDF\nBOX\nCASE.out\n");
    vizuv::Run run;
    // The clash has to be noticed before the listing is opened, because opening it empties the
    // file, as happened to BOX.out above. The control file must come out unchanged.
    EXPECT_TRUE(RDFNAM("fnames.zeb", run).failed());
    EXPECT_EQ(file_text("CASE.out"), "control");
}

TEST_F(VizuvInput, TheThreeFormsDescribeTheSameBody) {
    // The sixteen options may be spread over several lines. The two zeros at the end stand for no
    // headings and no field points.
    const std::string options = "1 1 1 2 0 0 0 0 0\n0 0 0 0 0 0 0\n", end = "0\n0\n";
    // The height of the centre of gravity, then the nine radii of gyration row by row. The line
    // breaks don't follow the rows, since a read goes on to the next line until it has its nine
    // numbers.
    const std::string gyration = "-0.7\n0.8 0. -0.3\n0. 0.9 0. -0.3 0. 1.1\n";
    ASSERT_TRUE(read_control("form 1\n" + options + gyration + end).done());
    // Moved out because the reads below fill the same member again.
    const MotionMatrices first = std::move(motion);
    EXPECT_FLOAT_EQ(first.external.mass(0, 0), 4);  // the median of the volumes
    EXPECT_FLOAT_EQ(first.external.mass(0, 4), 4 * -0.35f);
    // The radius -0.3 is -0.15 in units of the length. Its square keeps the sign of the radius, so
    // the entry is -4 x 0.0225 = -0.09.
    EXPECT_FLOAT_EQ(first.external.mass(3, 5), -4 * 0.15f * 0.15f);
    EXPECT_FLOAT_EQ(first.restoring(3, 3), -0.6f + 4 * 0.35f);
    // The hull's -V xb = -0.4 and the weight's 4 x 0.1 cancel, as the centre of gravity has the x
    // of the centre of buoyancy.
    EXPECT_EQ(first.restoring(3, 5), 0);
    EXPECT_FLOAT_EQ(control.bodies[0].gravity_centre[1], 0.4f);  // plumb with the centre of buoyancy

    // The same body with dimensions: 4 x 8 m3 in water of 1025 kg/m3.
    const double m = 1025 * 4 * 8, x = 0.2, y = 0.4, z = -0.7;
    // A product of inertia may be negative, so the radius is multiplied by its absolute value:
    // -0.3 gives -32800 x 0.09 = -2952. Divided by 1025 x 2^5 that is the -0.09 of the first form.
    auto inertia = [&](double radius) { return m * radius * std::abs(radius); };
    // The mass matrix of a rigid body about the origin, with translations before rotations. Entry
    // (0, 4) is 32800 x -0.7 = -22960, and over 1025 x 2^4 it becomes -1.4, which is the 4 x -0.35
    // expected above.
    const double mass[6][6] = {{m, 0, 0, 0, m * z, -m * y},
                               {0, m, 0, -m * z, 0, m * x},
                               {0, 0, m, m * y, -m * x, 0},
                               {0, -m * z, m * y, inertia(0.8), 0, inertia(-0.3)},
                               {m * z, 0, -m * x, 0, inertia(0.9), 0},
                               {-m * y, m * x, 0, inertia(-0.3), 0, inertia(1.1)}};
    std::string matrix;
    for (auto& row : mass)
        for (double value : row) matrix += std::to_string(value) + ' ';
    // The 1 says that a mass matrix follows, and the two zeros after it that there is neither
    // damping nor stiffness.
    const std::string matrices = options + "1025.\n0.2 0.4 -0.7\n1\n" + matrix + "\n0\n0\n";
    write_file("body.frc", "body\n2\n" + matrices);
    // Has no line with a form number: options straight after the title mean the first form, while
    // body.frc announces form 2 on a line of its own.
    write_file("turned.frc", "body\n" + options + gyration);
    // One text has the matrices in itself, the others name a file for the body, which may be in
    // either of the two forms. The blank before body.frc has to be skipped.
    const std::string forms[] = {"form 2\n2\n" + matrices + end, "form 3\n3\n" + options + "1025.\n body.frc\n" + end,
                                 "form 3\n3\n" + options + "1025.\nturned.frc\n" + end,
                                 "form 3\n3\n11*0 1 3*0 2\n1025.\nbody.frc\n" + end};  // moves at second order alone
    for (const std::string& text : forms) {
        SCOPED_TRACE(text);
        ASSERT_TRUE(read_control(text).done()) << file_text("vizuv.log") << screen();
        // The numbers went through kilograms and metres and back in single precision, so they
        // agree to rounding and not exactly.
        expect_near(motion.external.mass, first.external.mass, 1e-5f);
        expect_near(motion.restoring, first.restoring, 1e-5f);
    }
}

/// Two bodies, the first with an extra mode, joined by a spring.
TEST_F(VizuvInput, MatricesOfSeveralBodiesStandInFiles) {
    core::PotentialRun model = a_box();
    model.bodies.push_back(model.bodies[0]);
    // Set after the copy, so the second body gets no extra mode. That makes 6 + 1 + 6 = 13 modes:
    // index 6 is the extra mode, the second body starts at 7, and its roll is 10.
    model.bodies[0].extra_modes = 1;
    model.restoring.resize(13, 13);
    std::string mass = "all masses\n", stiffness = "a spring\n";
    for (int i = 0; i < 13; ++i)
        for (int j = 0; j < 13; ++j) {
            mass += i == j ? "8000. " : "0 ";
            stiffness += i == 10 && j == 6 ? "160. " : "0 ";  // roll of the second body, extra mode of the first
        }
    write_file("mass.mat", mass);
    write_file("spring.mat", stiffness);
    // One centre of gravity for each body. Over the length 2 they are (0, 0, -0.5) and (0.25,
    // 0.125, -1), which with masses of 1 are the restoring terms expected below.
    const std::string start = "two bodies\n2\n1 15*0\n1000.\n0 0 -1. 0.5 0.25 -2.\n";
    // With several bodies a 1 is followed by a file name in place of the numbers. The mass has a
    // file, the damping has none, and whatever follows the name on its line is ignored.
    ASSERT_TRUE(read_control(start + "1\nmass.mat\n0\n1\n  spring.mat  x\n0\n0\n", model).done());
    // The files are kept in the order mass, damping, stiffness, so the stiffness is at 2 even
    // though there's no damping file.
    EXPECT_EQ(control.matrix_files[2].name, "spring.mat");
    EXPECT_EQ(control.matrix_files[0].title, "all masses");
    EXPECT_FLOAT_EQ(motion.external.mass(6, 6), 1);       // 8000 / (1000 x 2^3)
    EXPECT_FLOAT_EQ(motion.external.mass(10, 10), 0.25);  // a moment of inertia: over 2^5
    // The extra mode is scaled like a translation. A moment per unit of it is divided by density,
    // gravity and the length cubed, one power more than for a force.
    EXPECT_FLOAT_EQ(motion.external.stiffness(10, 6), 160 / (1000 * 9.8f * 8));
    EXPECT_FLOAT_EQ(motion.restoring(3, 3), 0.5);
    EXPECT_FLOAT_EQ(motion.restoring(10, 10), 1);
    EXPECT_FLOAT_EQ(motion.restoring(10, 12), 0.25);
    EXPECT_FLOAT_EQ(motion.restoring(11, 12), 0.125);

    EXPECT_TRUE(read_control(start + "1\nnone.mat\n0\n0\n0\n0\n", model).failed());
    EXPECT_NE(file_text("vizuv.log").find("\n none.mat             file cannot be opened\n"), std::string::npos);
    // Three numbers where 13 x 13 are needed. The file opens, so the message must differ from the
    // one for a missing file.
    write_file("mass.mat", "short\n1 2 3\n");
    EXPECT_TRUE(read_control(start + "1\nmass.mat\n0\n0\n0\n0\n", model).failed());
    EXPECT_NE(file_text("vizuv.log").find("\n Unable to read data in file     mass.mat\n"), std::string::npos);
}

/// What the shared writer writes is what is read, to the last digit.
TEST_F(VizuvInput, ReadsTheFileOfTheWriter) {
    core::PotentialRun model = a_box();
    Matrix<real> mass(6, 6);
    for (int i = 0; i < 6; ++i)
        for (int j = 0; j < 6; ++j) mass(i, j) = 1e6f / real(7 + i + 10 * j);
    // Refers to the matrix by its address, so mass has to outlive it, and a later assignment to
    // mass changes what is written.
    core::ForceControl wanted{.title = "a title",
                              .form = 2,
                              .options = {1, 0, 1, 1, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
                              .density = 1025,
                              .bodies = {{.gravity_centre = {{0.5f, 0.25f, -2}}}},
                              .mass = {&mass},
                              .headings = {0, 90},
                              .field_points = {{{1, 2, -3}}}};
    // Takes wanted as it is at the time of the call, so each change below goes into the next file.
    const auto write = [&] {
        fill("written.frc", [&](records::File& file) { core::write_force_control(file, wanted); });
        return file_text("written.frc");
    };
    const auto expect_read = [&] {
        EXPECT_EQ(control.options.value, wanted.options.value);
        EXPECT_EQ(control.bodies[0].gravity_centre[2], -2);
        ASSERT_EQ(control.headings.size(), 2u);
        EXPECT_EQ(control.field_points, wanted.field_points);
    };
    ASSERT_TRUE(read_control(write(), model).done()) << file_text("vizuv.log");
    expect_read();
    EXPECT_EQ(control.density, 1025);
    // The matrices in control are still as the file gives them, so they can be compared exactly;
    // those in motion have been divided by their units.
    EXPECT_TRUE(std::ranges::equal(control.external.mass.values(), mass.values()));

    // The matrix for two bodies has to stand in a file of its own, so the control file now holds
    // just its name. The model, its restoring matrix and the list of bodies grow along with it.
    wanted.mass.file = "mass.mat";
    model.bodies.push_back(model.bodies[0]);
    model.restoring.resize(12, 12);
    wanted.bodies.push_back({});
    mass = Matrix<real>(12, 12);
    mass(11, 0) = 1 / 3.f;
    fill("mass.mat", [&](records::File& file) { core::write_matrix_file(file, "masses", mass); });
    ASSERT_TRUE(read_control(write(), model).done()) << file_text("vizuv.log");
    expect_read();
    EXPECT_TRUE(std::ranges::equal(control.external.mass.values(), mass.values()));

    // The first form describes a single body, so this read goes back to the default model. The
    // centre has x = y = 0 because the form has room for its height alone.
    wanted.form = 1;
    wanted.bodies = {{.gravity_centre = {{0, 0, -2}}, .gyration = {}}};
    wanted.bodies[0].gyration(0, 2) = -0.5f;
    ASSERT_TRUE(read_control(write()).done()) << file_text("vizuv.log");
    expect_read();
    EXPECT_EQ(control.bodies[0].gyration(0, 2), -0.5f);
    // The log wasn't opened again in between, so this covers all three reads.
    EXPECT_EQ(file_text("vizuv.log").find("Warning:"), std::string::npos);
}

TEST_F(VizuvInput, HeadingsAndFieldPointsFollowTheBodies) {
    // Only motions need the control files of the bodies.
    ASSERT_TRUE(read_control("t\n3\n1 15*0\n1000.\nnone.frc\n2\n0. 90.\n3\n1 2 -1e-6\n1 2 -5e-6\n3 4 0\nrest").done());
    // No such file exists. Option 1 alone doesn't need the motions, so the name is kept and the
    // file isn't opened.
    EXPECT_EQ(control.bodies[0].file, "none.frc");
    ASSERT_EQ(control.headings.size(), 2u);
    EXPECT_FLOAT_EQ(control.headings[1].sine, 1);
    ASSERT_EQ(control.field_points.size(), 3u);
    // A point counts as on the free surface within a small tolerance: -1e-6 does, -5e-6 doesn't.
    // The indices start at 0.
    EXPECT_EQ(control.surface_points, (std::vector<int>{0, 2}));

    // Numbers after the form number are ignored. Form 5 has nothing about the bodies between the
    // density and the headings, so the restoring matrix stays the hull's own.
    ASSERT_TRUE(read_control("t\n5 1 1 1\n0 1 14*0\n1000.\n0\n0\n").done());
    EXPECT_EQ(control.options[Option::haskind_force], 1);
    EXPECT_EQ(motion.restoring(3, 3), a_box().restoring(3, 3));

    // In order: a matrix switch of 2, headings together with option 4 = 2, option 15 with its one
    // point below the surface, two points announced but one given, a huge count of headings with
    // one value, and an end straight after the options. The huge count must end in a failed status
    // and not in an exception.
    const std::pair<std::string, std::string> faults[] = {
        {"t\n2\n1 15*0\n1000.\n0 0 0\n2\n", " Illegal values of IMASS, IDAMP or ISTIF "},
        {"t\n5\n3*0 2 12*0\n1000.\n1\n30.\n0\n", " NBETAH > 0 is inconsistent with IOPTN(4) = 2"},
        {"t\n5\n14*0 1 0\n1000.\n0\n1\n0 0 -1\n", " IOPTN(15)=1 and number of points on the free-surface=0"},
        {"t\n5\n1 15*0\n1000.\n0\n2\n0 0 -1\n", "Unable to read data in .FRC file"},
        {"t\n5\n1 15*0\n1000.\n100000000\n1.\n0\n", "in "},
        {"t\n5\n1 15*0\n", "Unable to read data in .FRC file"},
    };
    for (const auto& [text, message] : faults) {
        // Opened again for each case, as the search goes through the whole log.
        core::OPNLOG(core::log_unit, "vizuv.log", "RIZEV");
        EXPECT_TRUE(read_control(text).failed()) << text;
        EXPECT_NE(file_text("vizuv.log").find(message), std::string::npos) << text;
    }
}

TEST(VizuvOptions, SecondOrderLevelFollowsFromTheOptions) {
    const std::tuple<std::vector<int>, int, int> cases[] = {{{}, 1, 0},       {{10}, 1, 1},     {{11}, 1, 2},
                                                            {{16}, 1, 2},     {{12}, 1, 3},     {{16}, 2, 3},
                                                            {{11, 15}, 1, 4}, {{10, 14}, 1, 3}, {{1, 2, 3}, 1, 0}};
    for (const auto& [set, value, level] : cases) {
        Options options;
        // Option 16 takes its level from its value: 1 ranks with option 11 and 2 with option 12.
        // Where several options are set the highest level wins, so {11, 15} gives 4 although 11
        // alone gives 2.
        for (int i : set) options[Option(i)] = value;
        EXPECT_EQ(options.second_order(), level) << testing::PrintToString(set);
    }
}

/// A run to which nobody could object, and what one case changes in it.
struct OptionCase {
    const char* name;
    // Gets a fresh model, control and limits that pass the check, and alters them in place.
    std::function<void(core::PotentialRun&, Control&, OptionLimits&)> change;
    // The complete list in the order of the checks. The number is an option, a body or a size,
    // depending on the text, and a false in third place marks a warning.
    std::vector<OptionFault> faults;
};

TEST(VizuvOptions, EveryFaultIsFound) {
    using M = core::PotentialRun;
    using C = Control;
    using L = OptionLimits;
    const char* illegal = " Illegal option index IOPTN(I), I=";
    const char* wall = " Wall is not allowed for IOPTN(I) for I =";
    const char* part = " Warning : Non-physical setting of IDIFF and IOPTN(I) for I=";
    const char* extra = "IOPTN(I) > 0 is incompatible with NEWMDS > 0, I=";
    const char* drift = "IOPTN(I) > 0 is incompatible with  IWADD=1, I=";
    const OptionCase cases[] = {
        {"nothing wrong", [](M&, C&, L&) {}, {}},
        {"no option", [](M&, C& c, L&) { c.options = {}; }, {{" All option indices IOPTN = 0"}}},
        {"direct solution",
         [](M& m, C&, L& l) { m.panels.resize(1001), l.max_rows = 1000; },
         {{" MAXSCR too small for direct solution:"},
          {"                               MAXSCR=", 1000},
          {"                                 NEQN=", 1001}}},
        {"blocks",
         [](M& m, C&, L& l) { m.solver = {.method = core::SolverMethod::in_blocks, .block = 600}, l.max_rows = 500; },
         {{" MAXSCR too small for block iteration:"},
          {"                               MAXSCR=", 500},
          {"                  Dimension of blocks=", 600}}},
        {"iterative",
         [](M& m, C&, L& l) { m.panels.resize(9), m.solver.method = core::SolverMethod::iterative, l.max_rows = 1; },
         {}},
        {"illegal values",
         [](M&, C& c, L&) { c.options.value = {1, 2, -1, 3, 12, 3, 0, 0, -1, 2, 0, 0, 0, 0, 0, 3}; },
         {{illegal, 2},
          {illegal, 3},
          {illegal, 4},
          {illegal, 5},
          {illegal, 6},
          {illegal, 9},
          {illegal, 10},
          {illegal, 16}}},
        {"pressure parts", [](M& m, C& c, L&) { c.options[Option::body_flow] = 11, m.isor = 0; }, {}},
        {"second-order motions",
         [](M&, C& c, L& l) { c.options[Option::second_motion] = 1, l.second_order_radiation = -1; },
         {{" IOPTN(16) is inconsistent with IRAD2"}, {" IOPTN(16) is inconsistent with IOPTN(11)"}}},
        {"second-order motions, diffraction",
         [](M&, C& c, L&) { c.options[Option::second_motion] = 2; },
         {{" IOPTN(16) is inconsistent with IOPTN(12)"}}},
        {"no radiation, no heading",
         [](M& m, C& c, L& l) {
             m.irad = -1, l.headings = 0;
             // Options 2 and 4 need both radiation and headings, so each of them gives two faults.
             for (int i = 1; i <= 4; ++i) c.options[Option(i)] = 1;
         },
         {{" Option 1 inconsistent with value of IRAD"},
          {" Option 2 inconsistent with value of IRAD"},
          {" Option 2 inconsistent with NBETA"},
          {" Option 3 inconsistent with NBETA"},
          {" Option 4 inconsistent with value of IRAD"},
          {" Option 4 inconsistent with NBETA"}}},
        {"no diffraction",
         [](M& m, C& c, L&) { m.idiff = -1, c.options[Option::diffraction_force] = 1; },
         {{" Option 3 inconsistent with value of IDIFF"}}},
        {"diffraction of some modes",
         [](M& m, C& c, L&) {
             // Heave falls into one of the four symmetry parts, and with idiff = 0 the others have
             // no diffraction solution. What needs the complete wave field therefore gives a
             // warning and not an error.
             m.plan = core::SYMSET(1, 1, std::array{0, 0, 3, 0, 0, 0}, false);
             m.idiff = 0, c.options[Option::body_flow] = c.options[Option::quadratic_force] = 1;
         },
         {{" Warning : Non-physical setting of Option 5 and IDIFF index", 0, false},
          {part, 5, false},
          {part, 10, false}}},
        {"diffraction of modes that need all parts",
         [](M& m, C& c, L&) {
             // Surge, sway, heave and yaw fall into four different parts, so nothing is missing
             // and the same setting passes.
             m.plan = core::SYMSET(1, 1, std::array{1, 2, 3, 0, 0, 6}, false);
             m.idiff = 0, c.options[Option::body_flow] = 1;
         },
         {}},
        {"no field points",
         [](M&, C& c, L&) { c.options[Option::field_velocity] = 1, c.field_points.clear(); },
         {{"Options 6 or 7 require NFIELD greater than zero"}}},
        {"a wall",
         [](M& m, C& c, L&) { m.isy = -1, c.options[Option::momentum_drift] = c.options[Option::direct_force] = 1; },
         {{" Momentum drift forces cannot be evaluated with walls"}, {wall, 12}}},
        {"no sources",
         [](M& m, C& c, L&) {
             // The 13 asks for velocity on the body, which needs sources; the 11 in an earlier
             // case asks for pressure and passes without them.
             m.isor = 0, c.options[Option::body_flow] = 13,
             c.options[Option::field_pressure] = c.options[Option::field_velocity] = 2,
             c.options[Option::pressure_drift] = 1;
         },
         {{"Velocity on body requires source method with ISOR=1"},
          {"IOPTN(6)=2 requires source method with ISOR=1"},
          {"IOPTN(7)=2 requires source method with ISOR=1"},
          {"Pressure mean drift forces require source method with ISOR=1"}}},
        {"extra modes",
         [](M& m, C& c, L&) {
             m.bodies.resize(3);
             // Bodies are numbered from 1 in the message for option 9. The one for option 11
             // carries the option's number instead, so it comes twice with the same value.
             m.bodies[0].extra_modes = m.bodies[2].extra_modes = 2;
             c.options[Option::pressure_drift] = c.options[Option::indirect_force] = 1;
         },
         {{"IOPTN(9) > 0 is incompatible with NEWMDS(N) > 0, N=", 1},
          {"IOPTN(9) > 0 is incompatible with NEWMDS(N) > 0, N=", 3},
          {extra, 11},
          {extra, 11}}},
        {"field points outside the water",
         [](M&, C& c, L&) {
             c.options[Option::field_pressure] = 1;
             // The depth of 5 lengths is 10 in the units of the points. With the default point as
             // number 1, the second and fourth, at 1e-4 and -10.0001, are within the tolerance,
             // while the third and fifth, at 4e-4 and -10.002, are out.
             for (real z : {0.5e-4f, 2e-4f, -5.00005f, -5.001f}) c.field_points.push_back({{0, 0, 2 * z}});
         },
         {{" Field point above free surface, N=", 3}, {" Field point below bottom, N=", 5}}},
        {"deep water",
         [](M& m, C& c, L&) {
             // A negative depth means there is no bottom, so no point can be too deep.
             c.options[Option::field_pressure] = 1, m.depth = -1, c.field_points.push_back({{0, 0, -99}});
         },
         {}},
        {"wave-drift damping",
         [](M& m, C& c, L&) {
             m.iwadd = 1, m.idiff = -1;
             // Options 4, 6, 7, 9 and 10 are set. The last fault comes from asking for field
             // values and motions while idiff = -1 leaves out diffraction.
             c.options.value = {0, 0, 0, 1, 0, 2, 1, 0, 1, 1};
         },
         {{"IOPTN(6) must be 0 or 1 when IWADD=1"},
          {"IOPTN(7) must be 0 or 2 when IWADD=1"},
          {"IOPTN(9) must be 0 when IWADD=1"},
          {drift, 10},
          {"The value of IOPTN(5-8) is incompatible with IDIFF and IOPTN(4)"}}},
    };
    for (const OptionCase& one : cases) {
        core::PotentialRun model = a_box();
        Control control;
        // Without one option set, every case would also report that all of them are zero.
        control.options[Option::added_mass] = 1;
        control.field_points = {{{1, 1, -1}}};
        OptionLimits limits{.headings = 3, .max_rows = 1000, .second_order_radiation = 1};
        one.change(model, control, limits);
        // Serves the failure message alone; the comparison is between the lists.
        std::string found;
        const std::vector<OptionFault> faults = OPTCHK(model, control, limits);
        for (const OptionFault& fault : faults) found += fault.text + std::to_string(fault.value) + '\n';
        EXPECT_EQ(faults, one.faults) << one.name << '\n' << found;
    }
}

/// Both stages on a potential file of a half model, whose solutions stand by symmetry part.
class VizuvStages : public VizuvInput {
protected:
    core::PotentialRun model = a_box();

    // The constructor of the base class has run by now, so the log is open before the names are
    // written.
    VizuvStages() {
        const std::array<int, 6> modes{1, 2, 3, 4, 5, 6};
        model.isy = 1;
        model.plan = core::SYMSET(0, 1, modes, true);
        write_file("fnames.zeb", "BOX.GDF\nBOX\nBOX.FRC\n");
    }

    Status read(vizuv::Run& run, const std::string& options, const std::string& headings) {
        records::File periods;
        EXPECT_TRUE(periods.open("", records::Open::scratch, records::Form::records));
        // A test may call this twice, and the potential file of the first call would still be
        // there.
        std::filesystem::remove("BOX.p2f");
        EXPECT_TRUE(core::WRTP2F("BOX.p2f", model, {"echo"}, periods).done());
        // A control file of the first form, with nine zero radii and no field points.
        write_file("BOX.FRC", "title\n" + options + "\n-0.5\n9*0.\n" + headings + "\n0\n");
        core::OPNLOG(core::log_unit, "vizuv.log", "RIZEV");
        const Status status = FINPT1(run);
        // The second stage works on what the first has put in the run, so it's left out after a
        // failure.
        return status.done() ? INSTG2(run) : status;
    }
};

TEST_F(VizuvStages, ResultsStandByModeUnlessTheFileOrderIsWanted) {
    {
        // Stands in a block of its own so that this run is gone before the second one reads and
        // writes the same files.
        vizuv::Run run;
        ASSERT_TRUE(read(run, "1 1 1 1 12*0", "0").done()) << file_text("vizuv.log");
        EXPECT_EQ(run.model.plan.mode, (std::vector<int>{0, 2, 4, 1, 3, 5}));
        // The inverse of plan.mode: entry i is the place where mode i stands in the file. Sway,
        // mode 1, comes fourth there, after surge, heave and pitch, so its entry is 3.
        EXPECT_EQ(run.order, (std::vector<int>{0, 3, 1, 4, 2, 5}));
        // A zero in the control file keeps the three headings of the potential file.
        EXPECT_EQ(run.headings.size(), 3u);
        EXPECT_EQ(run.settings.max_rows, 1);
    }
    write_file("config.zeb", "MODLST=1\n");
    vizuv::Run run;
    ASSERT_TRUE(read(run, "1 1 1 1 12*0", "0").done());
    EXPECT_EQ(run.order, (std::vector<int>{0, 1, 2, 3, 4, 5}));
}

TEST_F(VizuvStages, NewHeadingsSwitchOffWhatNeedsDiffraction) {
    vizuv::Run run;
    ASSERT_TRUE(read(run, "1 1 1 1 11 1 1 1 1 7*0", "2\n0. 90.").done()) << file_text("vizuv.log");
    // Options 3 and 5 to 9 are gone, since the file has no diffraction solution for the new
    // headings. Option 2 gets its force from the radiation solution and stays, and so does option
    // 4.
    EXPECT_EQ(run.control.options.value, (std::array<int, 16>{1, 1, 0, 1}));
    EXPECT_TRUE(file_text("vizuv.log").ends_with("switch off option I=9\n\n")) << file_text("vizuv.log");
    ASSERT_EQ(run.headings.size(), 2u);
    EXPECT_FLOAT_EQ(run.headings[1].sine, 1);
    // The headings of the potential file stay in the model; the new ones are kept in the run
    // beside them.
    EXPECT_EQ(run.model.headings.size(), 3u);
    EXPECT_TRUE(check_options(run).done());
}

TEST_F(VizuvStages, SecondOrderNeedsOpenWaterAndItsOwnPotentials) {
    Options options;
    options[Option::direct_force] = 1;
    model.i2nd = model.isor = 1;
    EXPECT_TRUE(second_order_possible(model, options).done());
    model.i2nd = 0;
    EXPECT_TRUE(second_order_possible(model, options).failed());
    // i2nd is still 0 here, but the wall has a message of its own.
    model.isx = -1;
    EXPECT_TRUE(second_order_possible(model, options).failed());
    // Read once at the end, when the messages of both failures are in it.
    const std::string log = file_text("vizuv.log");
    EXPECT_NE(log.find(" I2ND in .POT is not consistent with IOPTN=12"), std::string::npos);
    EXPECT_NE(log.find(" Wall is not allowed for IOPTN=1"), std::string::npos);
}

}  // namespace
