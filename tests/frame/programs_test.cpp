// The three programs as a user starts them, and the programs that korva starts.
#include <gtest/gtest.h>

#include <cstdlib>
#include <set>
#include <vector>

#include "base/matrix.h"
#include "frame/child_programs.h"
#include "frame/entry.h"
#include "support/places.h"
#include "support/scratch_directory.h"

using namespace frame;

// Lets a request for too much memory fail under the address sanitizer as it does without it.
extern "C" const char* __asan_default_options() { return "allocator_may_return_null=1"; }

namespace {

/// Programs run in the folder "run"; what they tell is caught beside it.
struct Programs : testing::Test {
    // Relative names in the tests lead into this folder. As a member it is there before SetUp
    // makes "run" in it.
    ScratchDirectory here;

    void SetUp() override { std::filesystem::create_directories("run"); }

    static int run(const std::string& command) {
        // The redirections stand before the program, so one inside the command comes later and
        // wins, as in "vizuv >/dev/full".
        return exit_code("cd run && >../out 2>../err " + programs + "/" + command);
    }
    static std::set<std::string> left() {
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator("run")) names.insert(entry.path().filename());
        return names;
    }
};

using Names = std::set<std::string>;

}  // namespace

TEST_F(Programs, KorvaRunsTheCaseOfTheCommandLine) {
    write_file("run/KORVA2.FEM", "IEND\n");
    std::filesystem::create_directory("run/dir");
    // The file asks for case 3 and the line for case 2; the report named KORVA2.LIS shows that the
    // line wins.
    write_file("run/dir/args", "[korva]\nDATASET=3\n");
    ASSERT_EQ(run("korva /DATASET=2 /ARGFILE=dir/args"), 1) << "an input without records";
    const std::string report = file_text("run/KORVA2.LIS");
    for (const char* label :
         {"Program id   : 9.1-02", "Release date : ", "Access time  : ", "Computer         : ", "Impl. update     :",
          "Operating system : ", "CPU id           : ", "Installation     : "})
        EXPECT_NE(report.find(label), report.npos) << label;

    write_file("run/KORVA2.LIS", "the first report");
    ASSERT_EQ(run("korva /DATASET=2"), 1);
    EXPECT_EQ(file_text("run/KORVA2.LIS.bak"), "the first report");
    EXPECT_EQ(left(), (Names{"KORVA2.FEM", "KORVA2.LIS", "KORVA2.LIS.bak", "dir"}));
}

TEST_F(Programs, KorvaNamesTheInputThatItMisses) {
    EXPECT_EQ(run("korva"), 1);
    EXPECT_NE(file_text("err").find("Error opening KORVA1.FEM\n"), std::string::npos);
    EXPECT_NE(file_text("err").find("    29:FILE NOT FOUND\n"), std::string::npos);
}

TEST_F(Programs, AKorvaWithoutInputLeavesTheLastGoodReport) {
    // A new report moves the one before it to .bak. If failed runs did the same, the second would
    // push the good report out of the backup with that of the first.
    write_file("run/KORVA1.LIS", "the good report");
    // Standard error is closed in the second run: its messages must not land in the file that is opened next.
    for (const char* command : {"korva", "korva 2>&-", "korva"}) EXPECT_EQ(run(command), 1);
    EXPECT_EQ(file_text("run/KORVA1.LIS.bak"), "the good report");
    EXPECT_EQ(file_text("run/KORVA1.LIS"), "");
}

TEST_F(Programs, KorvaRunsNoOtherCaseAfterATypingError) {
    // KORVA1 is the case that runs without /DATASET, so its input lies ready to be picked up by
    // mistake. As no KORVA1.LIS is left, no report was even begun.
    write_file("run/KORVA1.FEM", "IEND\n");
    for (const char* arguments : {"/DATASET=2.5", "/DATASET=two", "/DATASET 2", "/DATASET=", "/DATASET=99999999999"}) {
        SCOPED_TRACE(arguments);
        EXPECT_EQ(run(std::string("korva ") + arguments), 1);
        EXPECT_NE(file_text("err").find("/DATASET"), std::string::npos);
        EXPECT_EQ(left(), Names{"KORVA1.FEM"});
    }
}

TEST_F(Programs, AReportThatIsNotWholeIsAFailure) {
    // /dev/full can be opened, but a write to it fails for want of space, so the log of gadro
    // fails only once it is written.
    std::filesystem::create_symlink("/dev/full", "run/GADRO.MLG");
    EXPECT_EQ(run("gadro"), 1);
    EXPECT_NE(file_text("err"), "");
    EXPECT_EQ(run("vizuv >/dev/full"), 1);
    EXPECT_NE(file_text("err"), "");
}

TEST_F(Programs, OutOfMemoryEndsWithAMessage) {
    const auto take_too_much = [] {
        // A request for 2^60 bytes can't be met; run_program has to turn the failure into a
        // message and exit code 1.
        Array<char> block(std::int64_t(1) << 60);
        return Status{};
    };
    EXPECT_EXIT(run_program("KORVA", 0, nullptr, take_too_much), testing::ExitedWithCode(1), "out of memory");
}

TEST_F(Programs, ChildrenThatFailAreNoSuccess) {
    std::filesystem::create_directory("a b;c");
    // The blanks and semicolons would break the path apart if it went through a shell unquoted.
    const std::string script = here.path() / "a b;c/my gadro;x";
    ::setenv("VIRNA_GADRO", script.c_str(), 1);
    const struct {
        const char* text;
        int status;
    } cases[] = {
        {"#!/bin/sh\ncat; echo told; echo \"$# $1\" >child; exit 0\n", 0},
        {"#!/bin/sh\nexit 3\n", -1},
        {"#!/bin/sh\nkill -9 $$\n", -1},
        {"#!/no/such/shell\n", -1},
    };
    // Has to arrive as one word with $HOME not replaced; the first script writes down the number
    // of words and the first of them.
    const std::vector<std::string> arguments{"/A=1 $HOME; x"};
    // An exit code other than 0, a signal and a script whose interpreter is missing all come back
    // as -1.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        write_file(script, c.text);
        std::filesystem::permissions(script, std::filesystem::perms::owner_all);
        testing::internal::CaptureStdout();
        EXPECT_EQ(RunProgram("GADRO", arguments).code, c.status);
        EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
    }
    // Only the first script writes this file, so its line still stands after the loop.
    EXPECT_EQ(file_text("child"), "1 /A=1 $HOME; x\n");

    write_file(script, cases[0].text);
    // The variable set next holds a relative path. It counts from the caller's folder, not from
    // the one the child runs in.
    std::filesystem::create_directory("elsewhere");
    ::setenv("VIRNA_GADRO", "a b;c/my gadro;x", 1);
    EXPECT_TRUE(RunProgram("GADRO", {}, "elsewhere").done());
    EXPECT_EQ(file_text("elsewhere/child"), "0 \n");
    ::unsetenv("VIRNA_GADRO");
}

TEST_F(Programs, AreFoundByVariableThenBesideThisOneThenAtHome) {
    std::string path;
    ASSERT_TRUE(FindProgram("RIZEV", path).done());
    EXPECT_EQ(path, program_folder + "/vizuv");

    write_file("not to run", "");
    // A folder and a file without the right to run are passed over, and the search goes on beside
    // this program.
    for (const std::string& wrong : {here.path().string(), here.path().string() + "/not to run"}) {
        ::setenv("VIRNA_VIZUV", wrong.c_str(), 1);
        ASSERT_TRUE(FindProgram("VIZUV", path).done());
        EXPECT_EQ(path, program_folder + "/vizuv");
    }
    ::setenv("VIRNA_VIZUV", "/bin/true", 1);
    // RIZEV leads to vizuv, so it obeys the variable of VIZUV as well.
    ASSERT_TRUE(FindProgram("RIZEV", path).done());
    EXPECT_EQ(path, "/bin/true");
    ::unsetenv("VIRNA_VIZUV");

    ::setenv("XDG_CONFIG_HOME", here.path().c_str(), 1);
    // The scratch folder holds no virna.ini yet, so TRUE is not found. Once that file names /usr,
    // the next search finds bin/true there without a restart.
    EXPECT_EQ(FindProgram("TRUE", path).code, 1);
    EXPECT_EQ(RunProgram("TRUE").code, 1);
    write_file("virna.ini", "[Virna]\nVIRNA_HOME=/usr\n");
    EXPECT_EQ(HomeDir(), "/usr");
    ASSERT_TRUE(FindProgram("TRUE", path).done());
    EXPECT_EQ(path, "/usr/bin/true");
    ::unsetenv("XDG_CONFIG_HOME");
}
