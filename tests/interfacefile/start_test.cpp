/*
 * Checks that the toolkit starts once, refuses too many files, and builds file extensions from a
 * default that stays set between calls.
 */
#include "interfacefile/start.h"

#include <gtest/gtest.h>

#include "datamanager/storage/md_files.h"
#include "frame/print_unit.h"

namespace interfacefile {
namespace {

TEST(Toolkit, StartsOnce) {
    PrintUnit print;
    datamanager::StorageStart storage;
    storage.cd_arrays = 100;
    storage.md_files.resize(100);
    // 100 files are one more than the 99 allowed, so nothing starts and a later call can still
    // succeed.
    EXPECT_EQ(KIFTOL(PrintUnit::unit, storage).code, -1);
    EXPECT_NE(print.text().find("*****      NMD=     100, MAX=    99     *****"), std::string::npos);
    storage.md_files.resize(12);
    ASSERT_EQ(KIFTOL(PrintUnit::unit, storage).code, 0);
    EXPECT_NE(print.text().find(" Kiftool    version 8.3-09   " + KIFVER().released + "\n"), std::string::npos);
    std::string status = "SCRATCH";
    EXPECT_EQ(datamanager::MAOP02(12, status).code, 0);
    // A second start must leave file 12 open and print nothing new.
    EXPECT_EQ(KIFTOL(PrintUnit::unit, storage).code, 0);
    EXPECT_TRUE(datamanager::is_open(12));
    EXPECT_EQ(print.text(), "");
    EXPECT_EQ(datamanager::MACL02(0).code, 0);
}

TEST(Toolkit, KnowsItsExtensions) {
    EXPECT_EQ(KIFEXT("FEM"), ".FEM");
    EXPECT_EQ(KIFEXT("KIFX"), ".KIF");
    EXPECT_EQ(KIFEXT("SET-KIF", ".KFX"), ".KFX");
    EXPECT_EQ(KIFEXT("KIF"), ".KFX");
    // Puts the default back, since it outlives this test.
    KIFEXT("SET-KIF", ".KIF");
}

}  // namespace
}  // namespace interfacefile
