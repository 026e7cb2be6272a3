/*
 * Checks how a command line, or the words a shell left of it, becomes named arguments. Most tests
 * pass a line to ReadArguments, which returns the number of errors, and then read single arguments
 * back by name. The arguments are kept for the whole process and replaced by the next call, so
 * each reading belongs to the last line given. The tests at the end cover callbacks and the form
 * of the release date.
 */
#include "frame/arguments.h"

#include <gtest/gtest.h>

#include <vector>

#include "frame/callbacks.h"
#include "frame/process.h"
#include "support/scratch_directory.h"

using namespace frame;

namespace {

/// The value of an argument, "-" when it is not given, "(none)" without a value, "?" when its name is ambiguous.
std::string value(std::string_view name) {
    std::string text;
    const Status status = GetArgString(name, text);
    // Code 1 stands both for an argument that is missing and for one without a value, so
    // IsArgGiven has to tell them apart.
    if (status.code == 1) return IsArgGiven(name) ? "(none)" : "-";
    return status.code == 2 ? "?" : text;
}

}  // namespace

TEST(Arguments, StoresWhatTheLineSays) {
    const struct {
        const char* line;
        const char* name;
        const char* value;
        // What ReadArguments returns. /WINDOW-SIZE ends at 2147483646, one below the largest int
        // of 32 bits, and counts an error above it.
        int errors;
    } cases[] = {
        {"/NOHEADER", "HEADER", "NONE", 0},
        {"/HEADER=sh", "HEADER", "SHORT", 0},
        {"/PL-F=POST", "PLOT-FORMAT", "POSTSCRIPT", 0},
        {"/PL-OR=X", "PLOT-ORIENTATION", "X", 0},
        {"/PLOT=X", "PLOT-FORMAT", "-", 1},
        {"/P-F=X", "PLOT-FORMAT", "-", 1},
        {"/HEADER", "HEADER", "-", 1},
        {"/NAME=A/B", "NAME", "A", 0},
        {"/NAME=A/B", "B", "(none)", 0},
        {"/TITLE='my run' /X=1", "TITLE", "my run", 0},
        {"/TITLE='my run' /X=1", "X", "1", 0},
        {"/TITLE=''", "TITLE", "", 0},
        {"/TITLE='open", "TITLE", "open", 0},
        {"/STATUS=", "STATUS", "-", 1},
        {"/STATUS= NEW", "STATUS", "NEW", 0},
        {"/STATUS = NEW", "STATUS", "NEW", 0},
        {"/STATUS=/X=1", "X", "-", 1},
        {"/DATASET=", "DATASET", "(none)", 1},
        {"/ /X=1", "X", "1", 1},
        {"-LINE", "INTERFACE", "LINE", 0},
        {"-l", "INTERFACE", "LINE", 0},
        {"-LX", "INTERFACE", "-", 1},
        {"-X", "ARG1", "-X", 0},
        {"A B C D", "ARG3", "C", 0},
        {"A B C D", "ARG4", "-", 0},
        {"/FORCED-EXIT", "FORCED-EXIT", "ON", 0},
        {"/NOFORCED-EXIT", "FORCED-EXIT", "OFF", 0},
        {"/NOARGFILE", "ARGFILE", "(none)", 0},
        {"/WINDOW-SIZE=2147483647", "WINDOW-SIZE", "-", 1},
        {"/WINDOW-SIZE=2147483646", "WINDOW-SIZE", "2147483646", 0},
        {"/EYEDIR-X=1D3", "EYEDIR-X", "1D3", 0},
        {"/EYEDIR-X=east", "EYEDIR-X", "-", 1},
        {"/DATA=1 /DATE=2", "DAT", "?", 0},
        {"/DATA=1 /DATE=2", "data", "1", 0},
        {"/X=1 /x=2", "X", "2", 0},
    };
    // A name may be shortened at each hyphen while one match remains: /PL-F is PLOT-FORMAT, but
    // /PLOT fits PLOT-ORIENTATION as well and is an error. A name repeated on the line keeps its
    // last value, here 2 for X.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.line);
        EXPECT_EQ(ReadArguments("KORVA", c.line), c.errors);
        EXPECT_EQ(value(c.name), c.value);
    }
}

TEST(Arguments, IntegersAreWholeNumbers) {
    const struct {
        const char* text;
        int status, value;
    } cases[] = {{"2", 0, 2},  {"2.0", 0, 2}, {"-3", 0, -3},  {"+4", 0, 4}, {"1D3", 0, 1000}, {"2.5", -1, 9},
                 {"x", -1, 9}, {"2x", -1, 9}, {"0x2", -1, 9}, {"", -1, 9},  {"1e99", -1, 9}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        ReadArguments("KORVA", std::string("/DATASET='") + c.text + "'");
        // No row converts to 9, so a failed conversion that still writes its result shows up
        // below.
        int got = 9;
        EXPECT_EQ(GetArgInt("DATASET", got).code, c.status);
        EXPECT_EQ(got, c.value);
    }
}

// Quotes that the shell removed are put back where the line would be split without them: the bare
// slash in /OUT=/home/me/run would begin a new argument. Double quotes are used unless the value
// holds some itself.
TEST(Arguments, TheShellTookTheQuotes) {
    const struct {
        std::vector<const char*> words;
        const char* line;
    } cases[] = {
        {{"/DATASET=3"}, "/DATASET=3"},
        {{"x", "/A=1"}, " x /A=1"},
        {{"/OUT=/home/me/run", "/A=1"}, "/OUT=\"/home/me/run\" /A=1"},
        {{"/TITLE=my run"}, "/TITLE=\"my run\""},
        {{"/TITLE='my run'"}, "/TITLE='my run'"},
        {{"/TITLE=a \"box\""}, "/TITLE='a \"box\"'"},
        {{"/A=1/B=2"}, "/A=1/B=2"},
        {{"/argf=dir/args"}, "/argf=\"dir/args\""},
        {{"/STATUS=", "NEW"}, "/STATUS= NEW"},
        {{}, ""},
    };
    for (const auto& c : cases) EXPECT_EQ(join_arguments(c.words), c.line);
}

TEST(Arguments, TheLineWinsOverTheFileAndItsFirstValueStays) {
    ScratchDirectory here;
    std::filesystem::create_directory("dir");
    // Q1 stands before any section and Q3 in that of another program, so both stay unset; [korva]
    // and [VIRNA] are read for KORVA. Q2 keeps its first value, unlike a name repeated on the
    // line.
    write_file(
        "dir/args",
        "Q1=0\n[korva]\nDATASET=3\r\n  /Q2=first\nQ2=second\n\nTITLE='from a file'\n[gadro]\nQ3=1\n[VIRNA]\nQ4=1");
    EXPECT_EQ(ReadArguments("KORVA", "/NAME=KORVA/DATASET=2 /ARGFILE='dir/args'"), 0);
    EXPECT_EQ(value("DATASET") + value("Q1") + value("Q2") + value("Q3") + value("Q4"), "2-first-1");
    EXPECT_EQ(value("TITLE"), "from a file");
    EXPECT_EQ(GetArgLine(), "  KORVA /NAME=KORVA/DATASET=2 /ARGFILE='dir/args'");
}

TEST(Arguments, TellsProblemsAndEchoesOnRequest) {
    testing::internal::CaptureStderr();
    // /ARGINFO acts on what follows it: the first /PLOT is reported, /X and /NOARGINFO are echoed,
    // and the last /PLOT passes in silence.
    ReadArguments("KORVA", "/PLOT=X /ARGINFO=ALL /X=1 /NOARGINFO /PLOT=X");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Cmd.Line: Ambiguous match: /PLOT has been ignored.\n     /X = 1\n     /ARGINFO = NONE\n");

    testing::internal::CaptureStderr();
    ReadArguments("KORVA", "/ARGINFO=ALL /ARGFILE=none");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "     /ARGFILE = none\nArg. file :  none not found\n");
}

TEST(Callbacks, AreFoundByNameWithoutRegardToCase) {
    EXPECT_EQ(RegisterCallback([](CallbackTexts& t) { t[0] = "first"; }, "Version ").code, 0);
    // Case and blanks at the end don't count in a name, so this replaces the first callback.
    EXPECT_EQ(RegisterCallback([](CallbackTexts& t) { t[0] = "second"; }, "VERSION").code, 0);
    EXPECT_EQ(RegisterCallback({}, " ").code, 1);
    CallbackTexts texts;
    EXPECT_EQ(CallCallback(FindCallback("version"), texts).code, 0);
    EXPECT_EQ(texts[0], "second");
    EXPECT_EQ(CallCallback(FindCallback("other"), texts).code, 1);
}

TEST(Identity, ReleaseDateHasTwoDigitsForTheDay) {
    EXPECT_EQ(release_date("Apr 28 2014"), "28-APR-2014");
    EXPECT_EQ(release_date("May  8 2014"), "08-MAY-2014");
}
