/*
 * Checks how files are opened, backed up, renamed and closed through numbered units, and the text
 * that belongs to a status. The tests work with relative names in a scratch folder and compare
 * what is on disk once the unit is closed.
 */
#include "frame/files.h"

#include <gtest/gtest.h>

#include "support/scratch_directory.h"

using namespace frame;

namespace {

constexpr int unit = 61;

IoStatus write_new(const char* name, const char* text) {
    // A failed open ends here, before anything is written; otherwise the status of the close is
    // the result.
    if (const IoStatus opened = OPNFIL(unit, "", name, ".LIS", records::Open::fresh); !opened) return opened;
    records::unit(unit).write("(A)", text);
    return CLOSEF(unit);
}

}  // namespace

TEST(Files, ANewOneKeepsTheOldOneAsBackup) {
    const ScratchDirectory directory;
    // The blank behind the name is dropped. Each new file moves the one before it to .bak, which
    // holds "second" after three rounds.
    for (const char* text : {"first", "second", "third"}) EXPECT_EQ(write_new("KORVA1 ", text).code, 0);
    EXPECT_EQ(file_text("KORVA1.LIS"), "third\n");
    EXPECT_EQ(file_text("KORVA1.LIS.bak"), "second\n");

    // Where no backup can be kept, nothing is lost either.
    std::filesystem::create_directories("KORVA2.LIS.bak/used");
    // The name of the backup is taken by a folder, which a file can't be renamed onto, so the open
    // below is refused.
    write_file("KORVA2.LIS", "old\n");
    EXPECT_EQ(write_new("KORVA2", "new").code, records::io::exists);
    EXPECT_EQ(file_text("KORVA2.LIS"), "old\n");
}

TEST(Files, OpenInEachWay) {
    const ScratchDirectory directory;
    const struct {
        records::Open how;
        int when_missing;
        const char* after_writing;  ///< "b" to a file that holds "a"; none when it can't be written
    } cases[] = {{records::Open::old, records::io::not_found, "b\n"},
                 {records::Open::read, records::io::not_found, "a\n"},
                 {records::Open::append, records::io::not_found, "a\nb\n"},
                 {records::Open::unknown, 0, "b\n"},
                 {records::Open::fresh, 0, "b\n"},
                 {records::Open::scratch, 0, "a\n"}};
    for (const auto& c : cases) {
        // Each way is tried twice, on a missing file first and then on one that holds "a".
        std::filesystem::remove("F.DAT");
        EXPECT_EQ(OPNFIL(unit, "", "F", ".DAT", c.how).code, c.when_missing) << int(c.how);
        (void)CLOSEF(unit);
        write_file("F.DAT", "a\n");
        EXPECT_EQ(OPNFIL(unit, directory.path().string() + "/", "F", ".DAT", c.how).code, 0) << int(c.how);
        records::unit(unit).write("(A)", "b");
        // A write to a unit opened for reading shows as an error at the close. A scratch unit
        // takes the "b" elsewhere, so F.DAT keeps its "a".
        EXPECT_EQ(CLOSEF(unit).code != 0, c.how == records::Open::read);
        EXPECT_EQ(file_text("F.DAT"), c.after_writing) << int(c.how);
    }
    EXPECT_EQ(CLOSEF(unit).code, 0);  // nothing is open
}

TEST(Files, AreRenamedOntoEachOther) {
    const ScratchDirectory directory;
    write_file("a", "a");
    write_file("b", "b");
    EXPECT_EQ(RENAMF("a", "b").code, 0);
    EXPECT_EQ(file_text("b"), "a");
    EXPECT_EQ(RENAMF("b", "b").code, 0);
    EXPECT_EQ(file_text("b"), "a");
    // The first rename took "a" away, and a missing source gives 1; a missing target folder gives
    // -1.
    EXPECT_EQ(RENAMF("a", "b").code, 1);
    EXPECT_EQ(RENAMF("b", "missing/b").code, -1);
}

TEST(Files, HaveATextForEachStatus) {
    EXPECT_EQ(IOSTXT({29}), "    29:FILE NOT FOUND");
    EXPECT_EQ(IOSTXT({608}), "   608:NO SPACE LEFT ON DEVICE");
    EXPECT_EQ(IOSTXT({9999}), "OPERATING SYSTEM MESSAGE NO.:   9999");
}
