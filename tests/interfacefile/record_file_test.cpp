#include "interfacefile/record_file.h"

#include <gtest/gtest.h>

#include "support/scratch_directory.h"

namespace interfacefile {
namespace {

namespace io = records::io;
using Lines = std::vector<std::string>;
using Values = std::vector<real>;

class InterfaceFiles : public testing::Test {
protected:
    ScratchDirectory directory_;
    records::File file_;

    RecordFile create(records::Form form = records::Form::text) {
        EXPECT_TRUE(file_.close());
        std::filesystem::remove("F");
        EXPECT_TRUE(file_.open("F", records::Open::fresh, form));
        return RecordFile(file_);
    }
    RecordFile reopen() {
        EXPECT_TRUE(file_.close());
        EXPECT_TRUE(file_.open("F", records::Open::read, form_of("F")));
        return RecordFile(file_);
    }
    RecordFile cards(const std::string& text) {
        write_file("F", text);
        return reopen();
    }
};

TEST_F(InterfaceFiles, WritesDate) {
    RecordFile out = create();
    ASSERT_TRUE(DATREC(out, {"KORVA", "", "9.1-02", "", "", "28-APR-2014"}));
    EXPECT_EQ(out.lines(), 5);
    RecordFile in = reopen();
    InterfaceRecord r;
    ASSERT_TRUE(REDREC(in, r));
    EXPECT_EQ(r.values, (Values{1, 0, 4, 72}));
    std::string text = file_text("F");
    EXPECT_TRUE(text.starts_with("DATE      1.00000000E+00  0.00000000E+00  4.00000000E+00  7.20000000E+01\n"));
    ASSERT_EQ(r.lines.size(), 4u);
    EXPECT_EQ(r.lines[0].substr(8, 5), "DATE:");
    EXPECT_EQ(r.lines[0].substr(38, 5), "TIME:");
    EXPECT_EQ(r.lines[1], "        PROGRAM:  VIRNA KORVA         VERSION:      9.1-02 28-APR-2014");
}

}  // namespace
}  // namespace interfacefile
