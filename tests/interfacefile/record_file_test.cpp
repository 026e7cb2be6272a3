/*
 * Reads and writes interface files with REDREC and WRTREC, as text cards and as unformatted
 * records, and checks values, line counts and the status at the end. create and open share the one
 * file_, so a test writes, opens the same file again and compares what comes back. told turns the
 * records into plain text for that comparison and adds where and why reading stopped early. The
 * cases run from a complete model through handwritten and damaged cards to continued records,
 * changes of width and the date.
 */
#include "interfacefile/record_file.h"

#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <sstream>

#include "support/places.h"
#include "support/scratch_directory.h"

namespace interfacefile {
namespace {

namespace io = records::io;
using Values = std::vector<real>;

// Holds the one file that create and open both work on. Each closes it first, so a RecordFile
// returned earlier is finished once either is called again, and what was written is complete
// before it is read. The first call in a test closes a file that was never opened, which has to
// succeed too.
class InterfaceFiles : public testing::Test {
protected:
    ScratchDirectory directory_;
    records::File file_;

    RecordFile create(records::Form form) {
        EXPECT_TRUE(file_.close());
        std::filesystem::remove("F");
        EXPECT_TRUE(file_.open("F", records::Open::fresh, form));
        return RecordFile(file_);
    }
    RecordFile open(const std::string& path = "F") {
        EXPECT_TRUE(file_.close());
        EXPECT_TRUE(file_.open(path, records::Open::read, form_of(path)));
        return RecordFile(file_);
    }
};

/// All records of a file, "NAME 1 2 3 4 |line|line", and the status that ended them when it is not the end of the file.
std::string told(RecordFile in) {
    std::ostringstream text;
    InterfaceRecord record;
    IoStatus status;
    while ((status = REDREC(in, record))) {
        text << record.name;
        for (const real v : record.values) text << ' ' << v;
        for (const std::string& line : record.lines) text << " |" << line;
        text << '\n';
    }
    // The name is that of the record in which reading failed; its values are not told, since the
    // loop prints complete records only.
    if (status.code != io::end_of_file) text << record.name << " status " << status.code << " line " << in.lines();
    return text.str();
}

/// Lengths of the records of an unformatted file.
std::vector<int> frames(const std::string& path) {
    records::File file;
    EXPECT_TRUE(file.open(path, records::Open::read, records::Form::records));
    std::vector<int> lengths;
    for (std::string record; file.read(record); record.clear()) lengths.push_back(int(record.size()));
    return lengths;
}

TEST_F(InterfaceFiles, ReadAModel) {
    RecordFile in = open(rooms + "/interfacefile/files/T1.FEM");
    std::map<std::string, int> number;
    std::map<std::string, Values> last;
    InterfaceRecord record;
    while (REDREC(in, record)) {
        ++number[record.name];
        last[record.name] = record.values;
    }
    EXPECT_EQ(number, (std::map<std::string, int>{{"BEUSLO", 5},
                                                  {"BNMASS", 2},
                                                  {"GCOORD", 8},
                                                  {"GELMNT1", 5},
                                                  {"GELREF1", 5},
                                                  {"GELTH", 1},
                                                  {"GNODE", 8},
                                                  {"IDENT", 1},
                                                  {"IEND", 1},
                                                  {"MISOSEL", 1}}));
    // Cards are counted, not records: the 37 records above take 64 lines, as longer ones continue
    // on further cards.
    EXPECT_EQ(in.lines(), 64);
    EXPECT_EQ(last["GELMNT1"], (Values{505, 5, 24, 0, 4, 1, 5, 8}));
    EXPECT_EQ(last["GCOORD"], (Values{8, -10, 5, 0}));
    EXPECT_EQ(last["MISOSEL"], (Values{1, 2.1e11f, 0.3f, 7850}));
}

TEST_F(InterfaceFiles, ReadCards) {
    // Two numbers of 24 columns. Without its first eight blanks the line fits behind a name; left
    // whole, it continues the record above.
    const std::string wide = "          1.0000000000000000E+00  2.0000000000000000E+00\n";
    // Cards hold four numbers, and empty columns become zeros. In a text record the third number
    // counts the lines of TEXT, while 108 in TDSUPNAM means one name of 8 characters and 240 two
    // lines of 40. FORMAT24 and FORMAT16 change the width and are not told as records. IEND and
    // FORMAT16 keep their 16 columns even while 24 is in force. A number that is unreadable or too
    // large ends the reading at its line, and so does a file that stops before the announced
    // content.
    const struct {
        std::string cards, records;
    } cases[] = {
        {"", ""},
        // Written by hand: numbers without a point, missing columns, a negative number in front
        {"korvaA3              -10             2.5               7\n"
         "                       3\n"
         "GNODE                101\r\n",
         "korvaA3 -10 2.5 7 0 3 0 0 0\nGNODE 101 0 0 0\n"},
        // Texts that look like cards, and a name that is longer than it says
        {"TEXT                   1               0               2              72\n"
         "GNODE     1.00000000E+00\n"
         "\n"
         "TDSUPNAM               4               1             108             240\n"
         "        A name of twenty ch.\n"
         "        one\n"
         "        two\n"
         "IEND\n",
         "TEXT 1 0 2 72 |GNODE     1.00000000E+00 |\n"
         "TDSUPNAM 4 1 108 240 |A name of twenty ch. |one |two\n"
         "IEND 0 0 0 0\n"},
        {"TEXT                  -1               0               1              72\nown kind\n",
         "TEXT -1 0 1 72 |own kind\n"},
        // A table is told, then its records: also of texts
        {"LABEL                 -4              41               3\n"
         "LABEL                  4               3             108               0\n"
         "        Bow\n",
         "LABEL -4 41 3 0\nLABEL 4 3 108 0 |Bow\n"},
        // Points whose coordinates look like such a table
        {"korvaD2               -4              40              -5\n"
         "korvaD2                0               0               2\n"
         "korvaD2                1               2               3\n",
         "korvaD2 -4 40 -5 0\nkorvaD2 0 0 2 0\nkorvaD2 1 2 3 0\n"},
        // Two widths
        {"FORMAT24            2.00           24.16            0.00            0.00\nB       " + wide.substr(8) + wide +
             "IEND                1.00            0.00            0.00            0.00\n"
             "FORMAT16            2.00           16.80            0.00            0.00\n"
             "C                      1               2               3               4\n",
         "B 1 2 0 0 1 2 0 0\nIEND 1 0 0 0\nC 1 2 3 4\n"},
        // Damage
        {"A                      1\nB                      x\n", "A 1 0 0 0\nB status 64 line 2"},
        {"A                      1\n                     NaN\n", "A status 64 line 2"},
        {"A                      1         1.0E+99\nB                      1\n", "A status 981 line 2"},
        {"TEXT                   1               0           1E+30              72\nline\n", "TEXT status 67 line 2"},
        {"BNWALO                 1               1               2               1\n", "BNWALO status 67 line 1"},
    };
    for (const auto& c : cases) {
        write_file("F", c.cards);
        EXPECT_EQ(told(open()), c.records) << c.cards;
    }
}

TEST_F(InterfaceFiles, BringRecordsBack) {
    const InterfaceRecord all[] = {
        {"IDENT", {1, 3}, {}},
        {"BEUSLO", {1, 3, 0, 0, 5, 4, 0, 1, -1.23456789e-7f}, {}},
        {"BEWALO1", {1, 2, 0, 3, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}, {}},
        {"TEXT", {1, 0, 2, 72}, {"first", " second"}},
        {"TDNODE", {4, 7, 112, 240}, {"Bow thruster", "one", "two"}},
        {"IEND", {}, {}},
    };
    const std::string expected =
        "IDENT 1 3 0 0\nBEUSLO 1 3 0 0 5 4 0 1 -1.23457e-07 0 0 0\n"
        "BEWALO1 1 2 0 3 5 6 7 8 9 10 11 12 13 14 15 16 17\nTEXT 1 0 2 72 |first | second\n"
        "TDNODE 4 7 112 240 |Bow thruster |one |two\nIEND 0 0 0 0\n";
    // On cards the six records take 1 + 3 + 5 + 3 + 4 + 1 = 17 lines: BEWALO1 needs five for 17
    // numbers, and TDNODE one for its numbers, one for the name and two for the texts.
    // Unformatted, the count also includes the size record in front. The unformatted form comes
    // last because frames reads the file it leaves behind.
    const std::pair<records::Form, int> forms[] = {{records::Form::text, 17}, {records::Form::records, 14}};
    for (const auto& [form, lines] : forms) {
        RecordFile out = create(form);
        for (const InterfaceRecord& record : all) EXPECT_TRUE(WRTREC(out, record)) << record.name;
        EXPECT_EQ(out.lines(), lines);
        // Three lines are announced and one is given. Neither this record nor the next may leave
        // anything in the file, or told would differ from what is expected.
        EXPECT_EQ(WRTREC(out, {"TEXT", {1, 0, 3, 72}, {"one line"}}).code, io::ended_early);
        EXPECT_EQ(WRTREC(out, {"WBODY", {1, std::nanf("")}, {}}).code, io::not_a_number);
        EXPECT_EQ(told(open()), expected);
    }
    EXPECT_EQ(frames("F"), (std::vector{24, 24, 24, 24, 24, 52, 24, 72, 72, 24, 12, 40, 40, 24}));
}

// Records written without a name continue the one before, so three writes come back as a single
// record of 4 + 4 + 8 = 16 numbers.
TEST_F(InterfaceFiles, GoOnUnderABlankName) {
    RecordFile out = create(records::Form::text);
    ASSERT_TRUE(WRTREC(out, {"POINTS", {1, 2, 3, 4}, {}}));
    ASSERT_TRUE(WRTREC(out, {"", {-4, 41, 3, 5}, {}}));  // under a name this would announce texts
    ASSERT_TRUE(WRTREC(out, {"", {1, 2, 0, 0, 5, 6, 7, 8}, {}}));
    EXPECT_EQ(told(open()), "POINTS 1 2 3 4 -4 41 3 5 1 2 0 0 5 6 7 8\n");
}

TEST_F(InterfaceFiles, ChangeTheWidthOfNumbers) {
    RecordFile out = create(records::Form::text);
    const InterfaceRecord record{"GCOORD", {1, -0.1f, 2e-30f, 3}, {}};
    ASSERT_TRUE(write_control_card(out, "FORMAT24", {2, 24.16f}));
    ASSERT_TRUE(WRTREC(out, record));
    ASSERT_TRUE(WRTREC(out, {"FORMAT16", {2, 16.8f}, {}}));
    ASSERT_TRUE(WRTREC(out, record));
    // Opening closes the written file first, so it has to come before file_text reads it.
    RecordFile in = open();
    std::istringstream text(file_text("F"));
    std::vector<std::size_t> lengths;
    for (std::string line; std::getline(text, line);) lengths.push_back(line.size());
    // A card is 8 columns of name and four numbers: 8 + 4 * 16 = 72, or 8 + 4 * 24 = 104. The
    // FORMAT16 card is itself 72 long, although it is written while the wide format is in force.
    EXPECT_EQ(lengths, (std::vector<std::size_t>{72, 104, 72, 72}));
    for (int i = 0; i < 2; ++i) {
        InterfaceRecord back;
        // Two reads are enough for four lines, since the control cards are not returned. The
        // values must be equal to the last bit in both widths.
        ASSERT_TRUE(REDREC(in, back));
        EXPECT_EQ(back.values, record.values);
    }
}

TEST_F(InterfaceFiles, TellOfDamagedUnformattedRecords) {
    // Lets the caller write raw records to a scratch file, then rewinds and reads them as an
    // interface file.
    const auto first = [this](auto write) {
        EXPECT_TRUE(file_.open("F", records::Open::scratch, records::Form::records));
        write(file_);
        EXPECT_TRUE(file_.rewind());
        const std::string text = told(RecordFile(file_));
        EXPECT_TRUE(file_.close());
        return text;
    };
    // The leading 5 announces five numbers. Four stand beside the name, so one more is due.
    const Values four{5, 0, 0, 0};
    // Three numbers beside the name make 20 bytes instead of 24, so not even the name is taken.
    EXPECT_EQ(first([&](records::File& f) { f.write("A       ", Values(3)); }), " status 605 line 1");
    // Two numbers follow where one is due, and the third record is refused for its length.
    EXPECT_EQ(first([&](records::File& f) {
                  f.write("IRECSIZE", Values{2, 1024, 0, 0});
                  f.write("A       ", four);
                  f.write(Values(2));
              }),
              "A status 605 line 3");
    // Nothing follows the card, so the file ends before the fifth number, after two records.
    EXPECT_EQ(first([&](records::File& f) {
                  f.write("IRECSIZE", Values{2, 1024, 0, 0});
                  f.write("A       ", four);
              }),
              "A status 67 line 2");
}

TEST_F(InterfaceFiles, BeginWithTheirDate) {
    RecordFile out = create(records::Form::text);
    ASSERT_TRUE(DATREC(out, {"korva", "", "9.1-02", "", "", "28-APR-2014"}));
    // One card and the four lines of text that it announces.
    EXPECT_EQ(out.lines(), 5);
    RecordFile in = open();
    EXPECT_TRUE(file_text("F").starts_with(
        "DATE      1.00000000E+00  0.00000000E+00  4.00000000E+00  7.20000000E+01\n        DATE:     "));
    InterfaceRecord record;
    ASSERT_TRUE(REDREC(in, record));
    ASSERT_EQ(record.lines.size(), 4u);
    EXPECT_EQ(record.lines[0].substr(38, 5), "TIME:");
    // Has 70 characters, though lines are written with 72: the blanks at the end are dropped in
    // reading.
    EXPECT_EQ(record.lines[1], "        PROGRAM:  VIRNA KORVA         VERSION:      9.1-02 28-APR-2014");
    for (const std::string& line : IDTEXT({})) EXPECT_EQ(line.size(), 72u);
}

}  // namespace
}  // namespace interfacefile
