// The input stage on the box example, its variations, and what may be wrong with it.
#include "gadro/input.h"

#include <algorithm>

#include "box_fixture.h"

namespace {

namespace fs = std::filesystem;

TEST_F(Box, IsRead) {
    // A potential file is planted here, to show that reading the input removes it before anything
    // new is computed.
    write_file("BOX.p2f", "of an earlier run");
    ASSERT_TRUE(read()) << log();
    EXPECT_FALSE(fs::exists("BOX.p2f"));
    EXPECT_EQ(run.potentials, "BOX.p2f");
    const core::PotentialRun& model = run.model;
    EXPECT_EQ(run.vertices.size(), 3u);
    // Panels and sides count from 0. The two walls come first in the geometry file, and each has
    // its third and fourth vertex at z = 0, which makes side 2 the one in the waterline.
    EXPECT_EQ(model.bodies[0].waterline, (std::vector<core::WaterlineSide>{{0, 2}, {1, 2}}));
    ASSERT_EQ(model.waves.size(), 2u);
    // For the period of 2 s, K is the squared angular frequency over gravity: 3.14159 squared is
    // 9.8696, and divided by 9.80665 that gives 1.00642.
    EXPECT_NEAR(model.waves[0].K, 1.0064196, 1e-6);
    EXPECT_LT(model.depth, 0);
    EXPECT_NEAR(model.headings[0].cosine, 0.8660254, 1e-6);
    EXPECT_EQ(run.mode_flag, std::vector<int>(6, 1));
    EXPECT_EQ(model.solver.method, core::SolverMethod::direct);
    EXPECT_EQ(model.solver.rows, 100);
}

/// Lines begin with a blank, an empty list is an empty line, and the number of panels has others behind it.
TEST_F(Box, IsReadAsKorvaWritesIt) {
    write_file("config.zeb", " ISOLVE=           1\n MAXSCR=          50\n");
    write_file("fnames.zeb", " BOX.GDF         \n BOX.POT         \n");
    // The lines of the control file are, in order: title, I2ND, ISOR, IRR, then depth with
    // position and rotation, then IQUAD, ILOG and IDIAG, then IRAD and IDIFF, the six mode flags,
    // the number of periods, the periods, the number of headings and the headings. With 0 periods
    // their line is still there, but empty.
    write_file("BOX.POT", "Title\n 0\n 1\n 0\n -1.0 0.0 0.0 0.0 0.0\n 0 0 0\n 1 1\n 1 1 1 1 1 1\n 0\n \n 1\n 30.0\n");
    change("BOX.GDF", "\n3\n", "\n 3 2 1\n");
    ASSERT_TRUE(read()) << log();
    EXPECT_EQ(run.vertices.size(), 3u);
    EXPECT_EQ(run.model.solver.rows, 50);
    EXPECT_TRUE(run.model.waves.empty());
    ASSERT_EQ(run.model.headings.size(), 1u);
    EXPECT_EQ(run.model.headings[0].degrees, 30);
}

/// What the shared writer writes is what is read.
TEST_F(Box, IsReadFromTheFileOfTheWriter) {
    write_control("BOX.POT", {.title = "a title",
                              .i2nd = 1,
                              .isor = 1,
                              .irr = 1,
                              .depth = 20,
                              .position = {{1, 2, -3}},
                              .rotation = 45,
                              .iquad = 1,
                              .ilog = 1,
                              .irad = 0,
                              .idiff = -1,
                              .modes = {0, 0, 1, 0, 1, 0},
                              .periods = {7.5f, 8.25f}});
    ASSERT_TRUE(read()) << log();
    // A warning would mean that the writer puts more numbers on a line than the reader takes from
    // it.
    EXPECT_EQ(log().find("Warning:"), std::string::npos);
    const core::PotentialRun& model = run.model;
    EXPECT_EQ((std::array{model.i2nd, model.isor, model.irr, model.iquad, model.ilog, model.idiag, model.irad}),
              (std::array{1, 1, 1, 1, 1, 0, 0}));
    EXPECT_EQ(model.idiff, -1);
    EXPECT_EQ(model.depth, 20);
    EXPECT_EQ(model.bodies[0].position, (Vec3{{1, 2, -3}}));
    EXPECT_EQ(model.bodies[0].rotation, 45);
    EXPECT_EQ(run.mode_flag, (std::vector{0, 0, 1, 0, 1, 0}));
    ASSERT_EQ(model.waves.size(), 2u);
    EXPECT_EQ(model.waves[1].period, 8.25f);
    EXPECT_TRUE(model.headings.empty());
}

/// Two and a half, four and a half? They are read as 2 and 5.
TEST_F(Box, DecimalCommasAreWarnedOf) {
    ASSERT_TRUE(read());
    EXPECT_EQ(log().find("Warning:"), std::string::npos) << log();
    // A comma separates numbers, so the line now holds 2, 5, 4 and 5. The first two are taken as
    // the periods, and the rest is quoted in the warning.
    change("BOX.POT", "2. 4.", "2,5 4,5");
    run = {};
    ASSERT_TRUE(read());
    EXPECT_NE(log().find("Warning: more numbers than expected on a line of BOX.POT: 4,5"), std::string::npos) << log();
}

/// Every message goes to the log, and earlier potentials are gone.
TEST_F(Box, FaultyInputIsReported) {
    struct Case {
        std::string file, old_text, new_text, message;
    };
    const std::string last_panel = "0. 0. -1.  0. 1. -1.  1. 1. -1.  1. 0. -1.\n";
    // Each case replaces one piece of a sound example. A panel is incomplete when its line is
    // missing or short, but also when a value is left out between two commas or a slash stands
    // among the numbers. Some cases depend on the shape of the box: its bottom lies at z = -1, so
    // a depth of 0.99 puts vertices below the sea bed.
    const Case cases[] = {
        {"BOX.GDF", last_panel, "", "Error reading GDF file, vertices XVER of panel N=3"},
        {"BOX.GDF", last_panel, "0. 0. -1.  0. 1. -1.", "Error reading GDF file, vertices XVER of panel N=3"},
        {"BOX.GDF", last_panel, "0. 0. -1.  0. 1. -1.  1.,,  1. 0. -1.\n",
         "Error reading GDF file, vertices XVER of panel N=3"},
        {"BOX.GDF", last_panel, "0. 0. -1.  0. 1. -1.  1. 1. -1.  1/2\n",
         "Error reading GDF file, vertices XVER of panel N=3"},
        {"BOX.GDF", last_panel, last_panel + last_panel, "Error:  Extra data at end of geometric data file"},
        {"BOX.GDF", "0. 1. 0.", "0. 1. .01", "Error in GDF file: vertex above free surface for panel N=2"},
        {"BOX.POT", "-1. 0.", "0.99 0.", "Error in GDF file: vertex below sea bed for panel N=1"},
        {"BOX.GDF", "9.80665", "0.", "Error reading GDF file, ULEN,GRAV line"},
        {"BOX.GDF", "1. 9.80665", "5E-6 9.80665", "Error in GDF file: Body length ULEN less than 1.E-5"},
        {"BOX.GDF", "\n3\n", "\n0\n", "Error reading GDF file, NEQN line"},
        {"BOX.POT", "4.\n1\n30.\n", "", "Error reading POT file, array of periods PER"},
        {"BOX.POT", "30.", "", "Error reading POT file, array of heading angles BETA"},
        {"BOX.POT", "\n2\n2. 4.", "\n-2\n", "Number of wave periods is negative: NPER=    -2"},
        {"BOX.POT", "0\n1\n0\n", "0\n1\n1\n", "Set ILOG = 1, when IRR > 0"},
        {"BOX.POT", "0\n1\n0\n", "0\n1\n5\n", "                               IRR =:5"},
        {"BOX.POT", "0\n1\n0\n", "1\n0\n0\n", "Error: I2ND = 1 requires ISOR = 1"},
        {"BOX.POT", "0\n1\n0\n", "0\n2\n0\n", "Value of ISOR is illegal in POT file: ISOR=2"},
        {"BOX.POT", "2. 4.", "0. 4.", "Do not use IDIFF=0 or 1 for zero or infinite periods"},
        {"config.zeb", "ISOLVE=1", "ISOR=2", "Value of ISOR is illegal in CONFIG file: ISOR=2"},
        {"config.zeb", "ISOLVE=1", "IWADD=2", "Illegal value of IWADD=2"},
        {"config.zeb", "ISOLVE=1", "ISOLVE=-2", "Value of ISOLVE is illegal In CONFIG file: ISOLVE=    -2"},
        {"config.zeb", "100", "1", "Value of MAXSCR is illegal In CONFIG file: MAXSCR=1"},
        {"config.zeb", "100", "abc", " Error in reading input file CONFIG.ZEB"},
        {"config.zeb", "ISOLVE=1", "NEWMDS(0)=1", " Error in reading input file CONFIG.ZEB"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.message);
        // The changes are made in the files themselves, so each case needs the untouched example,
        // and an empty log in which no message of the case before can be found.
        restore();
        write_file("BOX.p2f", "of an earlier run");
        change(c.file, c.old_text, c.new_text);
        EXPECT_FALSE(read());
        // The newlines on both sides require the message to fill a line of its own, after the one
        // blank with which lines of the log begin.
        EXPECT_NE(log().find("\n " + c.message + "\n"), std::string::npos) << log();
        EXPECT_FALSE(fs::exists("BOX.p2f"));
    }
}

TEST_F(Box, NamesAreAskedForOnce) {
    write_file("nothing", "");
    // Unit 5 is where answers of the user are read from. An empty file there makes the question
    // meet the end of the input at once, and the run must then give up instead of asking again.
    ASSERT_TRUE(records::unit(5).open("nothing", records::Open::read));
    fs::remove("fnames.zeb");
    testing::internal::CaptureStdout();
    EXPECT_FALSE(read());
    EXPECT_NE(testing::internal::GetCapturedStdout().find(" Enter full name of "), std::string::npos);
    EXPECT_NE(log().find("No more input while a file name was asked for"), std::string::npos);

    restore();
    // Blanks before the name are skipped, and the name ends at the next blank. Since fnames.zeb
    // below holds one name, the question is for the second, the control file.
    write_file("answers", "  BOX.POT of the box\n");
    ASSERT_TRUE(records::unit(5).open("answers", records::Open::read));
    write_file("fnames.zeb", "BOX.GDF");
    EXPECT_TRUE(read()) << log();
    EXPECT_EQ(run.control, "BOX.POT");
}

TEST_F(Box, NoOutputTakesThePlaceOfInput) {
    // The control file now has the name that the potential file would get. Since the input stage
    // removes old potentials, it has to notice the clash before it deletes the user's own file.
    fs::rename("BOX.POT", "BOX.p2f");
    write_file("fnames.zeb", "BOX.GDF\nBOX.p2f\n");
    EXPECT_FALSE(read());
    EXPECT_TRUE(fs::exists("BOX.p2f"));
}

TEST_F(Box, ConfigurationGoesBeforeControlFile) {
    // Keys may be in lower case with blanks around them, and what follows the first value is
    // ignored. Lines without a key are passed over, and IRRX isn't taken for IRR. ISOR= counts as
    // given, with the value 0. NEWMDS()=2 replaces the 4 of the line before, and NEWMDS(3) names a
    // body that isn't there.
    write_file("config.zeb",
               "  isolve = -1 , 7\nno key\n=5\n   =5\nISOR=\nIRRX=1\nIQUAD=1\nILOG=1\nIDIAG=0\nI2ND=0\n"
               "XBODY=1. 2. -3. 30.\nNEWMDS=4\nNEWMDS()=2\nNEWMDS(3)=1\nALPHA=x\nIPERIO=2\nIRR=0");
    // What the configuration has set is left out of the control file: the second line is the depth
    // alone, without position and rotation, and the lines of I2ND, ISOR, IRR, IQUAD, ILOG and
    // IDIAG are gone. If a key above were dropped, the following lines would be read as something
    // else.
    write_file("BOX.POT", "Title\n10.\n0 -1\n0 0 1 0 0 0\n2\n6.2831853 3.1415927\n");
    ASSERT_TRUE(read()) << log();
    const core::PotentialRun& model = run.model;
    EXPECT_TRUE(model.solver.packed);
    EXPECT_EQ(model.solver.method, core::SolverMethod::iterative);
    EXPECT_EQ(model.solver.rows, 2);
    EXPECT_EQ((std::array{model.isor, model.irr, model.iquad, model.ilog, model.idiag}), (std::array{0, 0, 1, 1, 0}));
    EXPECT_EQ(model.depth, 10);
    EXPECT_EQ(model.bodies[0].position, (Vec3{{1, 2, -3}}));
    EXPECT_EQ(model.bodies[0].rotation, 30);
    // With IPERIO = 2 the numbers are angular frequencies: 6.2831853 per second is a period of 1
    // s.
    EXPECT_NEAR(model.waves[0].period, 1, 1e-6);
    EXPECT_TRUE(model.headings.empty());
    // The six flags come from the control file, and the two extra modes of the body are switched
    // on behind them.
    EXPECT_EQ(run.mode_flag, (std::vector{0, 0, 1, 0, 0, 0, 1, 1}));
    EXPECT_EQ(model.irad, 0);
}

TEST_F(Box, WaveNumbersMayStandForPeriods) {
    // With 3 the number is K itself, with 4 the wave number at the given depth, from which K = k
    // tanh(k h) follows: 0.5 at depth 2 gives 0.5 tanh(1) = 0.381. A negative depth stands for
    // infinitely deep water, where both are the same.
    for (const auto& [iperio, depth, K] :
         {std::tuple{"3", real(-1), 0.5}, {"4", -1, 0.5}, {"4", 2, 0.5 * std::tanh(1.)}}) {
        restore();
        write_file("config.zeb", std::string("IPERIO=") + iperio);
        change("BOX.GDF", "1. 9.80665", "2. 9.80665");
        // Lengths in the files are divided by the body length, here 2, so the depth is written
        // twice as large as it is meant. The period has to undo the scaling: K = 0.5 gives 2 pi /
        // sqrt(0.5 * 9.80665 / 2) = 4.01 s.
        write_control({.depth = 2 * depth, .periods = {0.5f, 1}});
        ASSERT_TRUE(read()) << log();
        EXPECT_NEAR(run.model.waves[0].K, K, 1e-6);
        EXPECT_NEAR(run.model.waves[0].period, 2 * 3.14159265 / std::sqrt(K * 9.80665 / 2), 1e-5);
    }
}

/// A plane of symmetry is given up as soon as the body doesn't stand in it.
TEST_F(Box, IsReflectedWhereItsPlaceBreaksSymmetry) {
    struct Case {
        const char* indices;
        Vec3 position;
        real rotation;
        std::size_t panels;
        int isx, isy;
    };
    // The example is a quarter of the box, 3 panels. Moving it along x gives up the plane across x
    // and doubles the panels to 6; a turn of 30 degrees gives up both and makes 12. A negative
    // index stays as it is, and no panels are added for its plane.
    const Case cases[] = {
        {"1 1", {}, 0, 3, 1, 1},           {"1 1", {{5, 0, 0}}, 0, 6, 0, 1},   {"1 1", {{0, 5, 0}}, 0, 6, 1, 0},
        {"1 1", {}, 30, 12, 0, 0},         {"-1 1", {{5, 5, 0}}, 0, 6, -1, 0}, {"-1 0", {{5, 5, 0}}, 90, 3, -1, 0},
        {"-2 1", {{5, 0, 0}}, 0, 3, -2, 1}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.indices + (" at " + testing::PrintToString(c.position.a)));
        restore();
        change("BOX.GDF", "1 1", c.indices);
        write_control({.position = c.position, .rotation = c.rotation});
        ASSERT_TRUE(read()) << log();
        EXPECT_EQ(run.vertices.size(), c.panels);
        // Two of the three panels of a quarter are walls with a side in the surface, so 12 panels
        // have 8 such sides.
        EXPECT_EQ(run.model.bodies[0].waterline.size(), c.panels * 2 / 3);
        EXPECT_EQ(std::pair(run.model.isx, run.model.isy), std::pair(c.isx, c.isy));
        // However it is reflected, the bottom's normal points up, into the body.
        for (const core::PanelVertices& p : run.vertices) {
            core::Panel panel;
            EXPECT_FALSE(core::PANGEO(p, core::PanelSize::diagonal, panel).rejected());
            EXPECT_GE(panel.normal()[2], 0);
            // The horizontal part of a wall's normal points back to the vertical axis of the body,
            // so its product with the centre's place is below 0; for the bottom it is 0. A
            // reflection that didn't reverse the order of the vertices would turn the sign round.
            EXPECT_LE(dot(panel.normal(), Vec3{{panel.centre[0], panel.centre[1], 0}}), 0);
        }
    }
}

TEST_F(Box, StandsInAListOfBodies) {
    fs::copy("BOX.GDF", "BOX.GDF2");
    change("BOX.GDF2", "1. 9.80665", "4. 9.81");
    write_file("config.zeb", "NEWMDS(2)=1");
    write_file("ALL.GDF",
               "Two boxes\n0. 9.80665\n2\nBOX.GDF\n0. 0. 0. 0.\n0 0\n0 0 1 0 0 0\n  BOX.GDF2 the second\n8. 0. 0. 90.\n"
               "1 1\n0 0 0 0 0 0\n");
    write_file("fnames.zeb", "ALL.GDF\nBOX.POT\n");
    ASSERT_TRUE(read()) << log();
    const core::PotentialRun& model = run.model;
    ASSERT_EQ(model.bodies.size(), 2u);
    // Bodies of a list are given without planes of symmetry, so each quarter of 3 panels becomes a
    // whole box of 12, and the second body starts at 12.
    EXPECT_EQ(run.vertices.size(), 24u);
    EXPECT_EQ(run.first_panel(1), 12u);
    EXPECT_EQ(model.bodies[1].waterline.size(), 8u);
    // Panels of the waterline count from the start of their own body: 10 is the second wall of its
    // last quarter, not a panel of the first body.
    EXPECT_EQ(model.bodies[1].waterline.back().panel, 10);
    EXPECT_EQ(std::pair(model.isx, model.isy), std::pair(0, 0));
    EXPECT_EQ(run.vertices[12][0], run.vertices[0][0]);  // the first body's length scales both
    // The first body has IRAD = 0, so its own flags count. The second has 1 and gets all six modes
    // although its flags are 0, followed by its extra mode.
    EXPECT_EQ(run.mode_flag, (std::vector{0, 0, 1, 0, 0, 0, 1, 1, 1, 1, 1, 1, 1}));
    EXPECT_EQ(std::pair(model.irad, model.idiff), std::pair(0, 0));
    // Both bodies come from files with the stem BOX, so a number has to keep their own files
    // apart.
    EXPECT_EQ(run.files[0].stem, "BOX_1");
    EXPECT_EQ(run.files[1].stem, "BOX_2");

    change("BOX.GDF2", "1 1", "-1 1");
    run = {};
    EXPECT_FALSE(read());
    EXPECT_NE(log().find("ISX=-1 or ISY=-1 for body N=2"), std::string::npos);
}

/// IRR = 2 copies into the surface what has water below it.
TEST_F(Box, GetsALidOfItsBottom) {
    const std::string panels = "1. 0. -1.  1. 1. -1.  1. 1. 0.  1. 0. 0.";
    const std::string triangle = "1. 0. -1.  1. 1. -1.  1. .5 0.  1. .5 0.";
    const std::string overhang = "1. 0. -1.  1. 1. -1.  .5 1. 0.  .5 0. 0.";
    struct Case {
        std::string panel;
        real height;
        std::size_t panels;  // 0: refused
    };
    // At height 0 the bottom gets a copy in the surface, the fourth panel. One unit lower the
    // walls no longer reach the surface and nothing is added. A wall that ends in a point still
    // counts as reaching it. The overhanging wall leans in from x = 1 at the bottom to 0.5 at the
    // top, which leaves water above it, and the input is refused.
    for (const Case& c : {Case{panels, 0, 4}, {panels, -1, 3}, {triangle, 0, 4}, {overhang, 0, 0}}) {
        SCOPED_TRACE(c.panel + " at " + std::to_string(c.height));
        restore();
        change("BOX.GDF", panels, c.panel);
        write_control({.irr = 2, .position = {{0, 0, c.height}}, .ilog = 1});
        if (c.panels == 0) {
            EXPECT_FALSE(read());
            EXPECT_NE(log().find("IRR=2 is not possible with water above panel I=1"), std::string::npos);
            continue;
        }
        ASSERT_TRUE(read()) << log();
        ASSERT_EQ(run.vertices.size(), c.panels);
        // Without a lid the last panel is the bottom of the box, to which the checks below don't
        // apply.
        if (c.panels == 3) continue;
        core::Panel lid;
        EXPECT_FALSE(core::PANGEO(run.vertices.back(), core::PanelSize::diagonal, lid).rejected());
        // The lid faces down, against the normal of the bottom that it was copied from, which
        // points up into the body.
        EXPECT_EQ(lid.normal()[2], -1);
        EXPECT_EQ(lid.centre[2], 0);
    }
}

}  // namespace
