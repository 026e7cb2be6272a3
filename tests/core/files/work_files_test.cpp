// The small work files that programs share: what their writers write, their readers read.
#include "core/files/panel_file.h"

#include <gtest/gtest.h>

#include "core/files/force_options.h"
#include "core/files/motion_file.h"
#include "core/files/second_order_control.h"
#include "core/files/work_files.h"
#include "support/scratch_directory.h"
#include "support/solver_input.h"

namespace {

using namespace core;

// The coordinates are exact in binary and stay so when multiplied by 4, which lets the test
// compare them for equality.
constexpr PanelVertices panel{Vec3{{0, 0, -1}}, Vec3{{1, 0, -1}}, Vec3{{1, 0.5f, 0}}, Vec3{{0, 0.5f, 0}}};

TEST(PanelFile, ReadsWhatIsWritten) {
    const ScratchDirectory here;
    const PanelFileHead head{.title = "a hull", .length = 10, .gravity = 9.81f, .isx = MirrorPlane::symmetry};
    const std::vector<PanelVertices> panels{panel, panel};
    // The writer multiplies the vertices by the 4 given here, which is why they are read back as 4
    // * panel[k].
    fill("BOX.GDF", [&](records::File& file) { write_panel_file(file, head, panels, 4, 1); });

    PanelFileReader in;
    PanelFileHead back;
    int count = 0;
    PanelVertices read;
    // The calls follow the lines of the file, and && stops at the first that fails, since a later
    // one would then start at the wrong place.
    ASSERT_TRUE(in.open("BOX.GDF") && in.title(back.title) && in.scale(back.length, back.gravity) &&
                in.symmetry(back.isx, back.isy) && in.count(count));
    // The blank after the six letters shows that the title comes back padded.
    EXPECT_EQ(back.title.substr(0, 7), "a hull ");
    // isy was not set in the head and is read as 0, no symmetry; isx comes back as 1.
    EXPECT_EQ(std::tuple(back.length, back.gravity, back.isx, back.isy, count), std::tuple(10, 9.81f, 1, 0, 2));
    for (int i = 0; i < count; ++i) {
        ASSERT_TRUE(in.panel(read));
        for (std::size_t k = 0; k < 4; ++k) EXPECT_EQ(read[k], 4 * panel[k]);
    }
    // After `count` panels nothing may be left, so the count in the head agrees with what was
    // written.
    EXPECT_TRUE(in.at_end());
}

// A list of bodies shares its name and its first lines with a panel file. A length that isn't
// positive tells them apart, so a caller must look at it after scale() and before reading on.
TEST(PanelFile, MayListBodies) {
    const ScratchDirectory here;
    const ListedBody body{
        .file = "BOX.GDF2", .position = {{30, 0, -1}}, .rotation = 45, .irad = 0, .idiff = 1, .modes = {0, 0, 1, 0, 1}};
    fill("BOX.GDF", [&](records::File& file) {
        write_panel_list(file, {.title = "bodies", .gravity = 9.81f}, std::vector{body});
    });
    PanelFileReader in;
    std::string title;
    real length = 0, gravity = 0;
    int count = 0;
    ListedBody back;
    // Unlike in a file of panels, the count follows the scale directly, with no symmetry between
    // them.
    ASSERT_TRUE(in.open("BOX.GDF") && in.title(title) && in.scale(length, gravity) && in.count(count));
    EXPECT_LE(length, 0);
    EXPECT_EQ(count, 1);
    // Each body has these four entries in this order; with more bodies the group would repeat.
    ASSERT_TRUE(in.body_file(back.file) && in.body_place(back.position, back.rotation) &&
                in.body_problems(back.irad, back.idiff) && in.body_modes(back.modes));
    EXPECT_EQ(back.file, body.file);
    EXPECT_EQ(back.position, body.position);
    EXPECT_EQ(std::tuple(back.rotation, back.irad, back.idiff, back.modes), std::tuple(45, 0, 1, body.modes));
    EXPECT_TRUE(in.at_end());
}

TEST(MotionFile, ReadsWhatIsWritten) {
    const ScratchDirectory here;
    fill("x", [](records::File& file) {
        begin_motion_file(file, 2, 1, 1);
        // Periods, headings and amplitudes are binary fractions with few digits, so they survive
        // the way through text unchanged.
        write_motion(file, {.period = 7.5f, .heading = 30, .place = 2, .amplitude = {0.25f, -0.5f}});
        write_motion(file, {.period = 8.5f, .heading = -90, .place = 3, .amplitude = {0, 2}});
    });
    records::File in;
    std::vector<Motion> motions;
    // No count is passed on: read_motions goes to the end of the file and keeps the order of the
    // lines.
    ASSERT_TRUE(in.open("x", records::Open::read) && read_motions(in, motions));
    ASSERT_EQ(motions.size(), 2u);
    EXPECT_EQ(std::tuple(motions[0].period, motions[0].heading, motions[0].place), std::tuple(7.5f, 30.f, 2));
    EXPECT_EQ(motions[0].amplitude, cplx(0.25f, -0.5f));
    EXPECT_EQ(motions[1].amplitude, cplx(0, 2));
}

TEST(SecondOrderControl, HasAListForEachKindOfPairs) {
    const ScratchDirectory here;
    fill("x", [](records::File& file) {
        write_second_order_control(file,
                                   {.title = "a title",
                                    .bodies = {{.irad = 1, .idiff = 1}, {.irad = -1, .modes = {0, 0, 1, 0, 1, 0}}},
                                    .difference = {{.first = 1, .second = 2, .headings = {{1, 1}}}}});
    });
    // By line: the title; irad and idiff of the first body and its six modes, all 1 by default;
    // the same for the second body, whose idiff is 0 by default. Only `difference` has pairs,
    // hence "0 1". Its list has 1 entry: periods 1 and 2 with 1 pair of headings, which is "1 1".
    EXPECT_EQ(file_text("x"), "a title\n 1 1\n 1 1 1 1 1 1\n -1 0\n 0 0 1 0 1 0\n 0 1\n 1\n 1 2 1\n 1 1\n");
}

/// Where it is solved, a free surface that is too coarse for it has a warning.
TEST(ForceOptions, AskForThePotentialOfTheSecondOrder) {
    using enum ForceOption;
    // Each option must be enough by itself, so every pass starts from options in which nothing
    // else has been set.
    for (const ForceOption option :
         {indirect_force, direct_force, second_body_pressure, second_field_pressure, second_elevation, second_motion}) {
        ForceOptions options;
        options[option] = 1;
        EXPECT_TRUE(options.second_potential()) << int(option);
    }
    // second_body_pressure asks for the potential when alone, as above, but no longer does when
    // quadratic_force is 1.
    EXPECT_FALSE(force_options({{quadratic_force, 1}, {second_body_pressure, 1}}).second_potential());
}

TEST(WorkFiles, NamesAndSettingsReadWhatIsWritten) {
    const ScratchDirectory here;
    fill("fnames.zeb", [](records::File& file) { write_names(file, std::vector<std::string>{"BOX.GDF", "BOX.POT"}); });
    std::string name;
    // Names count from one: 2 gives the second name, not a third.
    EXPECT_TRUE(listed_name("fnames.zeb", 2, name));
    EXPECT_EQ(name, "BOX.POT");
    fill("config.zeb", [](records::File& file) { write_settings(file, std::vector<Setting>{{"MAXSCR", " 500"}}); });
    std::vector<Setting> settings;
    ASSERT_TRUE(read_settings("config.zeb", settings));
    ASSERT_EQ(settings.size(), 1u);
    // The value keeps its leading blank, so whoever uses it as a number or a name must allow for
    // that.
    EXPECT_TRUE(settings[0].is("MAXSCR") && settings[0].value == " 500");
}

}  // namespace
