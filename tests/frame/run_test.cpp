/*
 * Checks what a program shares with its libraries from its start to its end: keys, the
 * configuration of the site, text buffers, the header of the print file, versions and the exit
 * code. CFGRD reads the configuration, and CFGGET, UPCFLG and MEMSIZ then answer from it. These
 * tables last as long as the process, so tests clear them or run whole programs in child
 * processes.
 */
#include "frame/run.h"

#include <gtest/gtest.h>

#include "frame/dates.h"
#include "frame/ending.h"
#include "frame/installation.h"
#include "frame/print_file.h"
#include "frame/print_unit.h"
#include "frame/site_configuration.h"
#include "frame/text_buffers.h"
#include "frame/versions.h"
#include "platform/system.h"

using namespace frame;

namespace {

const Identity korva{"KORVA", "Loads and motions", "9.1-02", "", "For the yard", "28-APR-2014"};

/// A site whose configuration is `text`, for programs that start while this lives.
class Site {
public:
    // virna.ini points VIRNA_HOME to the folder home, where the configuration is looked for under
    // etc. The scratch folder is a member and so exists before these relative names are used.
    explicit Site(const std::string& text) {
        std::filesystem::create_directories("home/etc");
        write_file("virna.ini", "[Virna]\nVIRNA_HOME=" + directory.path().string() + "/home\n");
        write_file("home/etc/lconfig.cfg", text);
        ::setenv("XDG_CONFIG_HOME", directory.path().c_str(), 1);
    }
    ~Site() { ::unsetenv("XDG_CONFIG_HOME"); }

private:
    ScratchDirectory directory;
};

// Joins the number found and the values with blanks. A value that is wanted but missing shows as a
// comma: 5 wanted and 4 found gives "4 Main office building 3 ,".
std::string values(std::string_view operation, std::string_view key, int wanted) {
    const ConfigurationValues given = CFGGET(operation, key, wanted);
    std::string all = std::to_string(given.found);
    for (const std::string& value : given.values) all += " " + value;
    return all;
}

}  // namespace

TEST(Run, KeepsKeysForItsLibraries) {
    PUTGET("OUTNAME", "KORVA1.LIS  ");
    // Case doesn't count in a key and the first value stays, so this changes nothing.
    PUTGET("outname", "other");
    PUTGET("INPNAME", "");
    EXPECT_EQ(PUTGET("OUTNAME "), "KORVA1.LIS");
    EXPECT_EQ(PUTGET("NONE"), "");
    // OUTNAME, INPNAME and NONE have been named before; KEY0 to KEY96 are 97 more and bring the
    // names to 100.
    for (int i = 0; i < 100; ++i) PUTGET("KEY" + std::to_string(i), "x");
    EXPECT_EQ(PUTGET("KEY96"), "x");
    EXPECT_EQ(PUTGET("KEY97"), "");  // the 101st
    PUTGET("OUTNAME", "");
    EXPECT_EQ(PUTGET("OUTNAME"), "");
}

TEST(Run, ReadsTheConfigurationOfTheSite) {
    // A dot in front makes a comment, a line that begins with a blank or tab goes on with the one
    // above, and @ reads in another file. MSIZE-OTHER belongs to another program and is left out
    // for KORVA. A value given for a computer by name holds on that one, so 4000 beats 2000 here.
    const Site site(
        ".INSTALLATION Comment\n"
        "CONFIG-OPTIONS PRINT\n"
        "INSTALLATION Main office\n"
        "\tbuilding 3\n"
        "MSIZE-OTHER 9\n"
        " 10\n"
        "MSIZE-KORVA 2000 " +
        platform::COMPNM() +
        "=4000 elsewhere=1\n"
        "MSIZE-KORVA-QDMBUF 500\n"
        "@more.cfg\n"
        "HOST:alpha beta\n");
    write_file("more.cfg", "MSIZE 70\nLETTER-CASE UPPER\n");
    // "cut" begins in column 74, behind 13 + 60 others, and is not read.
    write_file("home/etc/brylcfg", "PRINTER laser" + std::string(60, ' ') + "cut\n");
    EXPECT_EQ(CFGRD("KORVA").code, 0);
    const struct {
        const char *operation, *key;
        int wanted;
        const char* values;
    } cases[] = {{"GET", "INSTALLATION", 5, "4 Main office building 3 ,"},
                 {"GET", "INSTALLATION", 1, "1 Main"},
                 {"GET", "INSTALL", 1, "0 ,"},
                 {"GET", "MSIZE-OTHER", 1, "0 ,"},
                 {"GET", "LETTER-CASE", 1, "1 UPPER"},
                 {"GET", "PRINTER", 2, "1 laser ,"},
                 {"IDENTS", "MSIZE", 4, "3 MSIZE-KORVA MSIZE-KORVA-QDMBUF MSIZE ,"},
                 {"GET-TAIL", "HOST", 1, "1 alpha"}};
    for (const auto& c : cases) EXPECT_EQ(values(c.operation, c.key, c.wanted), c.values) << c.key;
    EXPECT_TRUE(UPCFLG());
    EXPECT_FALSE(std::filesystem::exists("config.dbg"));  // options begin in column 16, behind a blank

    const struct {
        const char *program, *option;
        int size;
    } sizes[] = {{"KORVA", "", 4000}, {"KORVA", "QDMBUF", 500}, {"KORVA", "OTHER", 4000}, {"GADRO", "QDMBUF", 70}};
    // The size is sought from the special to the general: KORVA has 500 for QDMBUF, falls back to
    // its own 4000 for OTHER, and GADRO gets the 70 of plain MSIZE. PRGNAM sets the program and
    // must come before MEMSIZ.
    for (const auto& c : sizes) {
        PRGNAM(c.program);
        EXPECT_EQ(MEMSIZ(c.option), c.size) << c.program << c.option;
    }

    std::vector<std::string> opened;
    EXPECT_EQ(TXTBUF("GET", "CFGFIL", opened).code, 0);
    ASSERT_EQ(opened.size(), 3u);
    // The included file is opened while lconfig.cfg is read, ahead of brylcfg, hence the second
    // place.
    EXPECT_EQ(opened[1], " Configuration file opened: more.cfg");
    EXPECT_EQ(TXTBUF("CLEAR", "").code, 0);

    // With two blanks, column 16 is blank and PRINT behind it takes effect. READALL keeps the keys
    // of other programs. The 3 lines counted below are these two and the one in brylcfg.
    write_file("home/etc/lconfig.cfg", "CONFIG-OPTIONS  PRINT READALL\nMSIZE-OTHER 9\n");
    EXPECT_EQ(CFGRD("KORVA").code, 0);
    EXPECT_EQ(values("GET", "MSIZE-OTHER", 1), "1 9");
    EXPECT_NE(file_text("config.dbg").find(" No of lines      :     3\n"), std::string::npos);
}

TEST(Run, BuffersHoldSoManyLines) {
    EXPECT_EQ(TXTBUF("CLEAR", "").code, 0);
    std::vector<std::string> lines(118, "old"), more(5, "new"), kept;
    EXPECT_EQ(TXTBUF("APPEND", "A", lines).code, 0);
    // The buffers share 120 lines: 118 are taken, so two of the five get in and the code is -1.
    EXPECT_EQ(TXTBUF("append", "B", more).code, -1);
    EXPECT_EQ(TXTBUF("GET", "B", kept).code, 0);
    EXPECT_EQ(kept, std::vector<std::string>(2, "new"));
    EXPECT_EQ(TXTBUF("CLEAR", "A").code, 0);
    EXPECT_EQ(TXTBUF("GET", "", kept).code, 0);
    EXPECT_EQ(kept.size(), 2u);
    PrintUnit print;
    EXPECT_EQ(TXTBUF("PRINT", "").code, 0);
    EXPECT_EQ(print.text(), "new\nnew\n");
    EXPECT_EQ(TXTBUF("CLEAR", "").code, 0);
}

TEST(Run, BeginsItsPrintFileWithAHeader) {
    PrintUnit print;
    const struct {
        const char* style;
        std::size_t width;
        // The first column is carriage control as in Fortran print files, where 1 begins a new
        // page.
        char first;
    } styles[] = {{"LONG", 131, '1'}, {"NARROW", 79, '1'}, {"SHORT/SMALL", 79, ' '}};
    for (const auto& c : styles) {
        BANNER(PrintUnit::unit, korva, c.style);
        const std::string page = print.text();
        EXPECT_EQ(page.front(), c.first) << c.style;
        for (const std::string& label : std::initializer_list<std::string>{
                 "Program id   : 9.1-02", "Release date : 28-APR-2014", "Access time  : " + TODAY(),
                 "Computer         : ", "Impl. update     :", "Operating system : ", "CPU id           : ",
                 "Installation     : ", "Special notes for this program version :\n For the yard\n",
                 " Loads and motions "})
            EXPECT_NE(page.find(label), std::string::npos) << c.style << label;
        std::size_t widest = 0;
        for (std::size_t at = 0, end; (end = page.find('\n', at)) != std::string::npos; at = end + 1)
            widest = std::max(widest, end - at);
        EXPECT_EQ(widest, c.width);
    }
    BANNER(PrintUnit::unit, korva, "NONE");
    EXPECT_EQ(print.text(), "");

    const auto big = BIGLET("a#b", 'o', 14);
    // Each letter takes two blanks and five columns, so two fit into 14 and one into 13. The #
    // takes no room.
    EXPECT_EQ(big[3], "  ooooo  oooo ");
    EXPECT_EQ(BIGLET("AB", 'o', 13)[3], "  ooooo");
}

TEST(Run, KnowsTheVersionsOfItsLibraries) {
    VERPRT([] { return korva; });
    EXPECT_EQ(GETVRS("version_0", "Version"), "9.1-02");
    EXPECT_EQ(GETVRS("VERSION_0", "Date"), "28-APR-2014");
    EXPECT_EQ(GETVRS("VERSION_0", "x"), "Error in GETVRS");
    // An unknown item such as x is answered by a text and leaves this at 0; it turns 1 when no
    // such version is registered.
    EXPECT_EQ(CBSTAT(), 0);
    EXPECT_EQ(GETVRS("VERSION_1", "Version"), "");
    EXPECT_EQ(CBSTAT(), 1);
}

TEST(Run, EndsWithAnErrorWhenAFileFails) {
    const ScratchDirectory directory;
    std::filesystem::create_symlink("/dev/full", "FULL.LIS");
    // Each run is a child process, so the names put for one don't hold in the next, where PUTGET
    // would keep the first. They have to be put before PRGINI begins the run.
    const auto run = [](const char* input, const char* output, const char* layout = "(I5)") {
        STDUNI({62, 61});
        PUTGET("INPNAME", input);
        PUTGET("OUTNAME", output);
        PRGINI(korva, "LONG");
        print_file().write_layout(layout, 12);
        PRGFIN();
        // Asks for exit code 0, yet a file that failed must still turn it into 1.
        STOPEX(0);
    };
    EXPECT_EXIT(run("KORVA1.FEM", "KORVA1.LIS"), testing::ExitedWithCode(1),
                "Error opening KORVA1.FEM\n.*    29:FILE NOT FOUND");
    EXPECT_EXIT(run("", "missing/KORVA1.LIS"), testing::ExitedWithCode(1), "Error opening missing/KORVA1.LIS");
    EXPECT_EXIT(run("", "FULL.LIS"), testing::ExitedWithCode(1), "Error writing FULL.LIS\n.*   608:");
    const auto fail = [] {
        records::File& results = records::unit(63);
        // This unit is not the print file, so STOPEX has to notice failures on other units too.
        if (results.open("FULL.LIS", records::Open::append)) results.write("(I5)", 12);
        STOPEX(1);
    };
    EXPECT_EXIT(fail(), testing::ExitedWithCode(1), "Error writing the files of the run");
    EXPECT_EXIT(run("", ""), testing::ExitedWithCode(0), "");
    EXPECT_NE(file_text("KORVA.MLG").find("Program id   : 9.1-02"), std::string::npos);
    // An integer doesn't suit F5.1 and prints as asterisks, which brings a warning but no failure.
    EXPECT_EXIT(run("", "", "(F5.1)"), testing::ExitedWithCode(0), "Warning: Asterisks in KORVA.MLG .*\n.*    61:");
}
