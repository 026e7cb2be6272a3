// Messages and file names of the computing programs.
#include "core/run_log.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>

#include "core/files/work_files.h"
#include "support/scratch_directory.h"

namespace {

using namespace core;

class RunLog : public testing::Test {
protected:
    ScratchDirectory directory;
};

TEST_F(RunLog, TakesMessagesInTheirLayout) {
    // The old log is far longer than the new one, so any remainder of it would show in the
    // comparison of the whole text.
    write_file("test.log", std::string(5000, 'x') + "\nan earlier run\n");
    const DateTime now = OPNLOG(log_unit, "test.log", "GADRO ");
    EXPECT_TRUE(file_text("test.log").starts_with("Warning"))
        << "the log must have its place before a run fills the disk";
    ERRMSG(" Text");
    // A positive number takes only the width of its digits. A negative one stands at the right of
    // six places, and a number of six digits becomes five asterisks.
    ERRMSG(" Value=", 7);
    ERRMSG(" Value=", -7);
    ERRMSG(" Value=", 99999);
    ERRMSG(" Value=", 100000);
    ASSERT_TRUE(records::unit(log_unit).close());
    EXPECT_EQ(file_text("test.log"), "Warning and error log from GADRO  run: " + now.date + " " + now.time +
                                         "\n"
                                         "\n  Text\n"
                                         "\n  Value=7\n\n"
                                         "\n  Value=    -7\n\n"
                                         "\n  Value=99999\n\n"
                                         "\n  Value=*****\n\n");
    std::tm moment{};
    const std::string both = now.date + now.time;
    // The date has 11 characters and the time 8. strptime returns the place where it stopped, so
    // 19 means that it could read the whole stamp.
    EXPECT_EQ(strptime(both.c_str(), "%d-%b-%Y%H:%M:%S", &moment), both.c_str() + 19);
}

TEST_F(RunLog, BannerHasItsLines) {
    records::File out;
    ASSERT_TRUE(out.open("banner", records::Open::unknown));
    CODBAN(out, "GADRO 5.5-03", "28-APR-2014");
    ASSERT_TRUE(out.close());
    const std::string text = file_text("banner");
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 20);
    EXPECT_NE(text.find("\n\n" + std::string(23, ' ') + " HOLTA  Version GADRO 5.5-03\n\n"), text.npos) << text;
    EXPECT_NE(text.find("\n\n     Release date: 28-APR-2014\n\n " + std::string(71, '-') + "\n\n"), text.npos) << text;
}

TEST_F(RunLog, WorkFileNames) {
    // Leading blanks are dropped, and the name ends at the next blank.
    EXPECT_EQ(LJNAME("   abc"), "abc");
    EXPECT_EQ(LJNAME("my file.pot"), "my");
    EXPECT_EQ(LJNAME("   "), "");
    EXPECT_EQ(LJTABL("HOLTA_5S.POT", ".p2f"), "HOLTA_5S.p2f");
    EXPECT_EQ(LJTABL("run", ".p2f"), "run.p2f");
    // The ending starts at the first dot of the last path component, so a.longext.b keeps only its
    // a, while the dots of directories do not count.
    EXPECT_EQ(LJTABL("a.longext.b", ".out"), "a.out");
    EXPECT_EQ(LJTABL("../case.1/run", ".out"), "../case.1/run.out");

    // The name is taken from the fifth line, without the blanks around it.
    write_file("fnames.zeb", "1\n2\n3\n4\n  hull.fdf \n6\n");
    std::string name;
    EXPECT_TRUE(GETFDF("fnames.zeb", name).done());
    EXPECT_EQ(name, "hull.fdf");

    // With too short a list the user is asked.
    write_file("fnames.zeb", "1\n2\n3\n4\n");
    write_file("keyboard", " typed.fdf\n");
    // Unit 5 stands for the keyboard. Its file has one line, which the first question uses up, so
    // the second call finds no answer and fails.
    ASSERT_TRUE(records::unit(5).open("keyboard", records::Open::read));
    EXPECT_TRUE(GETFDF("fnames.zeb", name).done());
    EXPECT_EQ(name, "typed.fdf");
    EXPECT_TRUE(GETFDF("fnames.zeb", name).failed());
    EXPECT_TRUE(records::unit(5).close());
}

}  // namespace
