// The set-up between input and solution: blocks, the two runs of extra modes, and the checks.
#include "gadro/setup.h"

#include "box_fixture.h"
#include "gadro/body_stage.h"

namespace {

// BLKSET rounds the block size up and leaves the remainder to the last block: 1000 panels in 3
// blocks give 334, 334 and 332.
TEST_F(Box, EquationsAreDividedIntoBlocks) {
    struct Case {
        int panels, asked, blocks, block, last;
    };
    // Rounding up can leave fewer blocks than asked: 10 panels in 6 blocks need a size of 2, and
    // five such blocks already hold them all. Asking for 9 blocks with only 5 panels must leave
    // isolve() at 0.
    for (const Case& c : {Case{1000, 3, 3, 334, 332},
                          {1000, 7, 7, 143, 142},
                          {1000, 4, 4, 250, 250},
                          {10, 4, 4, 3, 1},
                          {10, 6, 5, 2, 2},
                          {5, 9, 0, 1, 1}}) {
        core::SolverSettings solver{.method = core::SolverMethod::in_blocks, .block_count = c.asked};
        gadro::BLKSET(c.panels, solver);
        EXPECT_EQ((std::array{solver.isolve(), solver.block, solver.last_block}),
                  (std::array{c.blocks, c.block, c.last}));
    }
    EXPECT_NE(log().find("WARNING: Number of blocks is reset to 5\n"), std::string::npos);
}

TEST_F(Box, ThatIsTooLargeForMemoryIsSolvedInBlocks) {
    change("config.zeb", "100", "2");
    ASSERT_TRUE(read() && gadro::SETUP1(run).done() && gadro::CHKIP1(run).done()) << log();
    EXPECT_EQ(run.model.solver.isolve(), 2);
    EXPECT_EQ(run.model.solver.block, 2);
    EXPECT_EQ(run.echo.front(), " Input from Geometric Data File:         BOX.GDF");
}

TEST_F(Box, ExtraModesTakeTwoRuns) {
    change("config.zeb", "ISOLVE=1", "NEWMDS=1");
    ASSERT_TRUE(read() && gadro::SETUP1(run).done() && gadro::CHKIP1(run).done()) << log();
    EXPECT_EQ(run.mode_run, -1);
    EXPECT_TRUE(run.files[0].modes_missing);
    // The first run finds no BOX.mod, so it must leave BOX.pre behind for the modes to be prepared
    // from. Only the first 33 characters of its heading are fixed; the rest of that line may vary,
    // while everything after it must match exactly.
    const std::string pre = file_text("BOX.pre");
    EXPECT_EQ(pre.substr(0, 33), " VORKEL Input,  Filename: BOX.pre");
    EXPECT_EQ(pre.substr(pre.find('\n') + 1), "       1       1       3       7\n");

    write_file("BOX.mod", "Heave once more\nSecond line\n");
    // Clearing the run makes the second pass start from the files alone, so the change of mode_run
    // from -1 to 1 can come only from BOX.mod now being there.
    run = {};
    ASSERT_TRUE(read() && gadro::SETUP1(run).done() && gadro::CHKIP1(run).done()) << log();
    EXPECT_EQ(run.mode_run, 1);
    EXPECT_FALSE(run.files[0].modes_missing);
    EXPECT_EQ(run.echo[4].substr(0, 16), " Heave once more");
}

/// Rounding must neither lift it off, which makes forces hundreds of times too large, nor sink it, which is refused.
TEST_F(Box, StaysOnTheSeaBed) {
    struct Floor {
        real length, depth, origin, height;
    };
    // The height is measured from the body origin, so origin plus height is minus the depth, as in
    // 7.2 - 31.8 = -24.6. These decimals have no exact binary form, so the plain sum may miss the
    // bed by a rounding step.
    for (const Floor& f :
         {Floor{2.2f, 28.7f, 0, -28.7f}, {1, 24.6f, 7.2f, -31.8f}, {1, 28700, -9566.6667f, -19133.3333f}}) {
        restore();
        const real z = f.height;
        const core::PanelVertices floor{Vec3{{0, 0, z}}, Vec3{{0, 1, z}}, Vec3{{1, 1, z}}, Vec3{{1, 0, z}}};
        const core::PanelFileHead head{.title = "Floor", .length = f.length, .gravity = 9.80665f, .isx = 1, .isy = 1};
        fill("BOX.GDF", [&](records::File& file) { core::write_panel_file(file, head, std::vector{floor}, 1); });
        write_control({.depth = f.depth, .position = {{0, 0, f.origin}}});
        ASSERT_TRUE(read() && gadro::SETUP1(run).done() && gadro::BDYSTG(run).done()) << log();
        // The comparison is exact on purpose, since a tolerance would hide the very rounding step
        // that matters.
        EXPECT_EQ(run.model.panels[0].centre[2], -run.model.depth) << f.origin;
        EXPECT_EQ(run.model.panels[0].gauss_point[0][2], -run.model.depth) << f.origin;
    }
}

TEST_F(Box, SwitchesThatDontFitAreRefused) {
    struct Case {
        std::string file, old_text, new_text, message;
    };
    const Case cases[] = {
        {"BOX.GDF", "1 1", "1 2", "Value of a symmetry index is illegal"},
        {"BOX.POT", "0 0 0\n", "0 0 2\n", " Value of IDIAG index is illegal "},
        {"BOX.POT", "1 1\n1 1 1", "0 1\n1 1 3", "Value of a mode index is illegal, I=3"},
        {"BOX.POT", "1 1\n1 1 1 1 1 1", "0 1\n0 0 0 0 0 0", "IRAD=0 and all mode indices IMODE(I)=0"},
        {"BOX.POT", "1 1\n", "-1 -1\n", "Error return: both IRAD=-1 and IDIFF=-1"},
        {"BOX.POT", "1\n30.\n", "", "No wave headings specified for diffraction problem"},
        {"BOX.POT", "0\n1\n0\n", "0\n1\n14\n", "Value of ITANK is illegal: ITANK=4"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.message);
        // Several cases search for the same old text, so each must start from unchanged files.
        restore();
        change(c.file, c.old_text, c.new_text);
        // SETUP1 has to accept the input, so that the refusal is known to come from CHKIP1.
        ASSERT_TRUE(read() && gadro::SETUP1(run).done()) << log();
        EXPECT_FALSE(gadro::CHKIP1(run).done());
        EXPECT_NE(log().find("\n " + c.message + "\n"), std::string::npos) << log();
    }
    restore();
    // Counterpart of the refused case with all mode indices 0: with IRAD=0, one nonzero index is
    // enough.
    change("BOX.POT", "1 1\n1 1 1 1 1 1", "0 1\n0 0 1 0 0 0");  // heave alone
    EXPECT_TRUE(read() && gadro::SETUP1(run).done() && gadro::CHKIP1(run).done()) << log();
}

}  // namespace
