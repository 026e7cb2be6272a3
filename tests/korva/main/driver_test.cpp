/*
 * Tests the order in which the driver MNX9K4 runs its steps and what it prints, without any real
 * analysis. The driver calls its work through a table of functions, which Notes fills with ones
 * that append their names to a string. The function run sets the options in a fresh store, calls
 * the driver and hands back the listing; the tests compare the string with the expected steps or
 * search the listing. Notes has to outlive the table, because the functions point back to it.
 */
#include "korva/main/driver.h"

#include "frame/messages.h"
#include "korva/store/report.h"
#include "support/run_store.h"

namespace korva {
namespace {

/// Steps that only note that they ran. `answer` is what one of them gives back.
struct Notes {
    std::string name = {};
    Status answer = {};
    int passes = 1;  ///< of the motion loop until it converges
    std::string ran = {};

    Steps::Step note(const std::string& step) {
        // A step is noted before it answers, so one that fails still shows up in ran. An empty
        // name matches no step, and all succeed.
        return [this, step] {
            ran += step + " ";
            return step == name ? answer : Status{};
        };
    }
    Steps::Test test(const std::string& step) {
        // Counts the passes down and is done at 0 or less: with 1 the first call converges, with
        // 99 none does before the limit of 3. NITRD has to rise here too, since in mode 3 the
        // driver ends the loop by it.
        return [this, step](bool& done) {
            done = --passes <= 0;
            ++RDQCOM.NITRD;
            return note(step)();
        };
    }
    Steps steps() {
        return {.DATGEN = note("DATGEN"),
                .POTNSL = [this](PotentialStep s) { return note("POTNSL" + std::to_string(int(s)))(); },
                .SAVPOT = note("SAVPOT"),
                .FORMOR = note("FORMOR"),
                .MSLADM = note("MSLADM"),
                .COMBIN = note("COMBIN"),
                .MOTION = note("MOTION"),
                .AMPCHK = test("AMPCHK"),
                .AMPCH3 = test("AMPCH3"),
                .FORPOT = note("FORPOT"),
                .SLX9K4 = note("SLX9K4"),
                .MORWET = note("MORWET"),
                .TLOADS = note("TLOADS"),
                .OUTPUT = note("OUTPUT"),
                .LFX9K4 = note("LFX9K4"),
                .SWX9K4 = note("SWX9K4"),
                .WMCLEA = note("WMCLEA")};
    }
};

std::string run(Notes& notes, std::initializer_list<Option> options, int mode = 0) {
    RunStore store(false);
    for (Option option : options) set(option);
    EXPECT_TRUE(ININTC(Integer::drag_linearisation, mode).done());
    RDQCOM.limit = 3;
    const Status status = MNX9K4(notes.steps());
    const std::string printed = store.printed();
    // A failed status and a banner with this word have to go together, whatever else the test
    // looks for.
    EXPECT_EQ(status.failed(), printed.find("D E T E C T E D") != printed.npos);
    return printed;
}

constexpr auto whole_analysis = {Option::analysis, Option::panel_model, Option::solve_motions, Option::result_file};

// Without solve_motions FORPOT comes before MSLADM instead of after MOTION. FORMOR stays outside
// the motion loop. Mode 1 tests the motions with AMPCHK, mode 3 with AMPCH3 and without MSLADM in
// the loop; there the 99 passes asked for end at the limit of 3.
TEST(Driver, RunsTheStepsThatTheOptionsAskFor) {
    const struct {
        std::initializer_list<Option> options;
        int mode, passes;
        const char* steps;
    } cases[] = {
        {{Option::data_check}, 0, 1, "DATGEN WMCLEA "},
        {{Option::data_check, Option::shell_load_files}, 0, 1, "DATGEN LFX9K4 WMCLEA "},
        {{Option::data_check, Option::shell_load_files, Option::dynamic_loads}, 0, 1, "DATGEN WMCLEA "},
        {{Option::panel_model, Option::save_potentials}, 0, 1, "DATGEN POTNSL1 SAVPOT WMCLEA "},
        {whole_analysis, 0, 1, "DATGEN POTNSL1 POTNSL2 MSLADM COMBIN MOTION FORPOT SLX9K4 OUTPUT SWX9K4 WMCLEA "},
        {{Option::analysis, Option::panel_model},
         0,
         1,
         "DATGEN POTNSL1 POTNSL2 FORPOT MSLADM COMBIN SLX9K4 OUTPUT WMCLEA "},
        {{Option::analysis, Option::morison_model, Option::solve_motions, Option::linearise_drag},
         1,
         2,
         "DATGEN FORMOR MSLADM COMBIN MOTION AMPCHK MSLADM COMBIN MOTION AMPCHK SLX9K4 MORWET OUTPUT WMCLEA "},
        {{Option::analysis, Option::solve_motions},
         3,
         99,
         "DATGEN COMBIN MOTION AMPCH3 COMBIN MOTION AMPCH3 COMBIN MOTION AMPCH3 SLX9K4 OUTPUT WMCLEA "},
    };
    for (const auto& c : cases) {
        Notes notes{.passes = c.passes};
        run(notes, c.options, c.mode);
        EXPECT_EQ(notes.ran, c.steps);
    }
}

TEST(Driver, WarnsOfQuadraticRollDampingThatDoesNotSettle) {
    // Converging in the very pass that reaches the limit still counts as settled.
    for (const int passes : {3, 99}) {  // the limit is 3
        Notes notes{.passes = passes};
        const std::string printed = run(notes, {Option::analysis, Option::solve_motions}, 3);
        const bool settled = printed.find("procedure converged during  3 iterations") != printed.npos;
        const bool warned = printed.find("** The stochastic linearization procedure did not converge") != printed.npos;
        EXPECT_EQ(settled, passes == 3) << printed;
        EXPECT_EQ(warned, passes == 99) << printed;
    }
}

// The sign of the code matters: 3 from DATGEN means errors in the input and still a normal end, -1
// an abnormal one, and 10 from POTNSL2 prints none of the three banners. WMCLEA comes last, so the
// files stay after an earlier failure, while its own failure leaves the end normal.
TEST(Driver, TellsHowTheRunEnded) {
    constexpr const char* normal = "P R O G R A M   N O R M A L  E N D";
    constexpr const char* errors = "I N P U T    E R R O R S    D E T E C T E D";
    constexpr const char* failure = "A B N O R M A L    P R O G R A M    E N D";
    const struct {
        const char* step;
        int code;
        std::vector<std::string> banners;
        bool files_removed;
    } cases[] = {
        {"", 0, {"A N A L Y S I S    F I N I S H E D", normal}, true},
        {"DATGEN", 3, {errors, normal}, false},
        {"DATGEN", -1, {"CALLED FROM SUBROUTINE  MNX9K4", failure}, false},
        {"POTNSL2", 10, {}, false},
        {"MOTION", -1, {"P R O G R A M    E R R O R    D E T E C T E D", failure}, false},
        {"WMCLEA", -1, {normal}, true},
    };
    for (const auto& c : cases) {
        Notes notes{.name = c.step, .answer = {c.code}};
        const std::string printed = run(notes, whole_analysis);
        // These three are checked both ways, since a wrong one could be printed besides the right
        // one; other banners only have to be there.
        for (const char* banner : {normal, errors, failure}) {
            const bool expected = std::ranges::find(c.banners, banner) != c.banners.end();
            EXPECT_EQ(printed.find(banner) != printed.npos, expected) << c.step << c.code << banner;
        }
        for (const std::string& banner : c.banners) EXPECT_NE(printed.find(banner), printed.npos) << banner;
        EXPECT_EQ(notes.ran.find("WMCLEA") != notes.ran.npos, c.files_removed) << c.step;
    }
}

// The driver repeats the first error of its listing with the number of its line. Asterisks and
// repeated blanks drop out and lines that belong together are joined, while comments, titles and
// harmless warnings are passed over.
TEST(Driver, PointsAtItsEndToTheFirstError) {
    const struct {
        Status (*input)();
        const char *begin, *told;
    } cases[] = {
        {[] {
             for (const char* error : {"THE FIRST ONE.", "ANOTHER ONE."}) {
                 title("*** ERROR ***");
                 title(error);
             }
             return Status{2};
         },
         "THE FIRST ONE.", "THE FIRST ONE."},
        {[] {
             frame::issue({"a comment"});
             title("         Title of the input");
             empty_lines(1);
             title("         Title of the input");
             frame::warn({"A harmless one."});
             return frame::called_from("DATGEN", frame::refused({"Error in line   7:", "    64:INPUT CONVERSION"}));
         },
         "Error in", "Error in line 7: 64:INPUT CONVERSION"},
        {[] {
             for (const char* line : {"    FILES:", "    End of data.", "*** ERROR RETURN FROM MRES73"}) title(line);
             return frame::called_from("DATGEN", frame::refused({"SUPERELEMENT 4"}));
         },
         "End of", "End of data. ERROR RETURN FROM MRES73 SUPERELEMENT 4"},
    };
    for (const auto& c : cases) {
        RunStore store(false);
        Notes notes;
        Steps steps = notes.steps();
        steps.DATGEN = c.input;
        EXPECT_TRUE(MNX9K4(steps).failed());
        const std::string printed = store.printed();
        const auto line = std::count(printed.begin(), printed.begin() + printed.find(c.begin), '\n') + 1;
        EXPECT_NE(printed.find("\n LINE " + std::to_string(line) + ": " + c.told + "\n"), printed.npos) << printed;
    }
}

// A writer that fails doesn't keep the later ones from running, so all three cases note the same
// steps; only WMCLEA is left out.
TEST(Driver, WritesAllResultsThatItCan) {
    for (const char* step : {"OUTPUT", "LFX9K4", "SWX9K4"}) {
        Notes notes{.name = step, .answer = {-1}};
        const std::string printed = run(notes, {Option::analysis, Option::shell_load_files, Option::result_file});
        EXPECT_EQ(notes.ran, "DATGEN MSLADM COMBIN SLX9K4 OUTPUT LFX9K4 SWX9K4 ");
        EXPECT_NE(printed.find("A B N O R M A L"), printed.npos);
    }
}

// DATGEN, the first step, fails here, so the old file has to be moved aside even by a run that
// gets no results of its own.
TEST(Driver, LeavesNoResultsOfAnEarlierRun) {
    RunStore store(false);
    write_file("G1.KIF", "old");
    Notes notes{.name = "DATGEN", .answer = {-1}};
    EXPECT_TRUE(MNX9K4(notes.steps()).failed());
    EXPECT_FALSE(std::filesystem::exists("G1.KIF"));
    EXPECT_EQ(file_text("G1.KIF.bak"), "old");
}

}  // namespace
}  // namespace korva
