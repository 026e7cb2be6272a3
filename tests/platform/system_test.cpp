#include "platform/system.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/ini_files.h"
#include "support/scratch_directory.h"

using namespace platform;

TEST(System, ClockCountsWholeSecondsFromItsMark) {
    const int mark = ElapsedCentis();
    EXPECT_EQ(mark % 100, 0);
    EXPECT_LE(ElapsedCentis(mark), 100);
    EXPECT_EQ(DATNUM().size(), 8u);
    EXPECT_EQ(NOWTIM()[5], ':');
}

TEST(System, ReadsIniFilesWithoutRegardToCase) {
    ScratchDirectory here;
    write_file("morvante.ini",
               "MORVANTE_HOME=outside\n; a remark = 1\n[Other]\nMORVANTE_HOME=other\r\n"
               "[ General ]\r\n morvante_home = \"/opt/a b/fam\" \r\nEMPTY=\nGONE=notfound\n");
    ::setenv("XDG_CONFIG_HOME", here.path().c_str(), 1);
    EXPECT_EQ(ReadIniString("GENERAL", "MORVANTE_HOME", "MORVANTE.INI"), "/opt/a b/fam");
    EXPECT_EQ(ReadIniString("General", "EMPTY", "morvante.ini"), "");
    EXPECT_EQ(ReadIniString("General", "GONE", "morvante.ini"), std::nullopt);
    EXPECT_EQ(ReadIniString("General", "MORVANTE_HOME", "virna.ini"), std::nullopt);
    ::unsetenv("XDG_CONFIG_HOME");
}
