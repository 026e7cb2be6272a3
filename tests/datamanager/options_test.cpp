// What a run may choose: settings, files with blocks or double precision, save-files and a restart; and what the layer
// prints and logs.
#include <array>
#include <cstring>
#include <functional>

#include "datamanager/storage/cd_arrays.h"
#include "datamanager/storage/direct_file.h"
#include "datamanager/storage/message_log.h"
#include "datamanager/storage/save_files.h"
#include "datamanager/storage/statistics.h"
#include "datamanager/storage/text_packing.h"
#include "layer_fixture.h"

namespace datamanager {
namespace {

using Options = LayerTest;

TEST_F(Options, SettingsGoByTheirNames) {
    struct Case {
        const char* name;
        int op, value, after;
        const char* line;
    };
    // Operation 1 sets and 2 reads. A null line means that nothing may be printed, and `after` is
    // what the setting holds in the end: LZERO turns 2 into 1, and NMDF keeps its 12 when a change
    // is refused. The cases run in this order and settings last from one to the next.
    const Case cases[] = {
        {"LENGT", 1, 199991, 199991, " Buffer area:       LENGT  =    199991"},
        {"IPSW08", 1, 2, 2, nullptr},
        {"IPSW10", 1, 2, 2, nullptr},
        {"LZERO", 1, 2, 1, nullptr},
        {"LZERO", 1, 0, 0, " Files Not cleared: LZERO  ="},
        {"NMDF", 1, 3, 12, " Not allowed to change parameter: NMDF\n\n *** ERROR return from IQDM00 ***"},
        {"NMDF", 2, 0, 12, nullptr},
        {"SIZE", 2, 7, 7, " Parameter name not recognized :SIZE"},
        {"NWR", 3, 7, 1024, " Option value not recognized :"},
    };
    for (const Case& c : cases) {
        restart_print();
        int value = c.value;
        IQDM00(c.name, value, c.op);
        const std::string text = printed();
        if (c.line) {
            EXPECT_NE(text.find(c.line), std::string::npos) << c.name << ": " << text;
        } else {
            EXPECT_EQ(text, "") << c.name;
        }
        // Reading back shows what was really stored and not just what the first call left in the
        // variable. For the two names left out, the value from the first call is compared.
        if (std::string_view(c.name) != "SIZE" && std::string_view(c.name) != "IPSW10") IQDM00(c.name, value, 2);
        EXPECT_EQ(value, c.after) << c.name;
    }
}

TEST_F(Options, StartChecksWhatItIsGiven) {
    struct Case {
        const char* what;
        std::function<void(StorageStart&)> change;
        int status;
    };
    // Each change spoils a start that is otherwise accepted, so the status belongs to that one
    // change.
    const Case cases[] = {
        {"nothing wrong", [](StorageStart&) {}, 0},
        {"too many CD-arrays", [](StorageStart& s) { s.cd_arrays = 201; }, -2},
        {"a file from the start without accounts", [](StorageStart& s) { s.cd_arrays = 5, s.md_files[0].unit = 25; },
         -2},
        {"too many MD-files", [](StorageStart& s) { s.md_files.resize(26); }, -3},
        {"too many save-files", [](StorageStart& s) { s.save_files.resize(26); }, -4},
        {"sectors as long as the buffers", [](StorageStart& s) { s.sector = 1'000'000; }, -5},
        {"longest record",
         [](StorageStart& s) {
             // The limit is tried from both sides: (7500 - 111) / 2 is 3694 in whole numbers, and
             // 2 * 3694 + 111 = 7499 fits into 7500. One word more needs 7501 and is refused.
             s.save_files = {{0, (7500 - 111) / 2}};
         },
         0},
        {"a longer record",
         [](StorageStart& s) {
             s.save_files = {{0, (7500 - 111) / 2 + 1}};
         },
         -6},
        {"negative unit", [](StorageStart& s) { s.master_unit = -1; }, -8},
        {"block size 0",
         [](StorageStart& s) {
             s.md_files[0] = {25, 0};
         },
         -1},
    };
    for (const Case& c : cases) {
        QDMPAR.NWR = 1024;
        StorageStart how;
        how.cd_arrays = 100;
        how.md_files.resize(12);
        c.change(how);
        EXPECT_EQ(OPEN00(how).code, c.status) << c.what;
        EXPECT_EQ(QDMPAR.IERR, c.status) << c.what;
    }
    // The last case leaves its error here, and a flag that stays set would make later calls fail.
    QDMPAR.IERR = 0;
    QDMPAR.NWR = 1024;
}

TEST_F(Options, BlocksAndPrecision) {
    struct Case {
        int block, precision;
        int first, second;  ///< addresses of two areas of 5 values
    };
    // A file keeps its first 1024 words. Addresses count values, so the first free one is ceil(1024 / precision) + 1.
    const Case cases[] = {
        {1, 1, 1025, 1030},   {1, 2, 513, 518},       {1, 3, 343, 348},
        {512, 1, 1025, 1537}, {-1024, 1, 1025, 2049}, {-1024, 2, 513, 1025},
    };
    // Two neighbouring areas are taken, then written in reverse order, so that a write to the
    // first which ran over its end would spoil the second. With block 512 the second starts at
    // 1025 + 512 = 1537; with -1024 and precision 2 a block holds 512 values, so it starts at 513
    // + 512 = 1025.
    for (const Case& c : cases) {
        const std::string what = "block " + std::to_string(c.block) + " precision " + std::to_string(c.precision);
        open(1, "SCRATCH", "", c.block);
        ASSERT_EQ(MDPR00(1, c.precision).code, 0);
        EXPECT_EQ(MDPR02(1), c.precision);
        int first = 0, second = 0;
        ASSERT_EQ(IAMD03(1, 5, first).code, 0);
        ASSERT_EQ(IAMD03(1, 5, second).code, 0);
        EXPECT_EQ(first, c.first) << what;
        EXPECT_EQ(second, c.second) << what;
        // Five values of precision 2 take 10 words, so the buffers grow with the precision while
        // the addresses still count values.
        std::vector<real> a(std::size_t(5 * c.precision), 1), b(a.size(), 2), got(a.size());
        int ip = second;
        ASSERT_EQ(MAWT02(1, ip, b).code, 0) << what;
        // After a write the address moves on. With a negative block it goes to the start of the
        // next block, otherwise just behind the five values, even if a positive block is larger
        // than that.
        EXPECT_EQ(ip, c.block < 0 ? second + (second - first) : second + 5) << what;
        ASSERT_EQ(MAWT02(1, ip = first, a).code, 0) << what;
        ASSERT_EQ(MARD02(1, ip = second, got).code, 0) << what;
        EXPECT_EQ(got, b) << what;
        ASSERT_EQ(MARD02(1, ip = first, got).code, 0) << what;
        EXPECT_EQ(got, a) << what;
        EXPECT_EQ(REMD03(1, first, 5).code, 0) << what;
        ASSERT_EQ(MACL02(1).code, 0);
    }
}

TEST_F(Options, NewSpaceIsFilled) {
    // This value must appear in places that were skipped. One word is written at 100'000, which
    // leaves the space before it without data.
    QDMPAR.IZERO = 7;
    ASSERT_EQ(open(1, "NEW", "f"), "EMPTY");
    int ip = 0, word = 0;
    ASSERT_EQ(MAWS02(1, ip = 100'000, 1).code, 0);
    ASSERT_EQ(MARS02(1, ip = 50'000, word).code, 0);
    EXPECT_EQ(word, 7);
    ASSERT_EQ(MACL02(1).code, 0);
    ASSERT_EQ(open(1, "READ", "f"), "READ");
    // Reading again after closing shows that the filling reached the file and didn't just stand in
    // a buffer. The last place is right in front of the written word.
    for (const int at : {3000, 50'000, 99'999}) {
        ASSERT_EQ(MARS02(1, ip = at, word).code, 0);
        EXPECT_EQ(word, 7) << at;
    }
}

TEST_F(Options, ARestartFindsFilesAccountsAndCdArrays) {
    StorageStart how;
    how.cd_arrays = 100;
    how.md_files = {{16, 1}, {0, 1}};
    how.save_files = {{31, 4}};
    how.master_unit = 8;
    how.cd_unit = 9;
    ASSERT_EQ(OPEN00(how).code, 0);
    const std::array<real, 4> first = {1, 2, 3, 4}, second = {5, 6, 7, 8};
    std::array<real, 4> got{};
    int ip = 0, next = 0;
    ASSERT_EQ(IAMD03(1, 4, ip).code, 0);
    ASSERT_EQ(MAWT02(1, ip, first).code, 0);
    ASSERT_EQ(IACD03(30, 600, ip).code, 0);
    ASSERT_EQ(CDAC01(30, ip, 600, -1).code, 0);
    ASSERT_EQ(ITPO00(1, first).code, 0);
    ASSERT_EQ(ITPO00(1, second).code, 0);
    // All is closed before the second start, so what is found afterwards has to come from the
    // files.
    ASSERT_EQ(MACL02(0).code, 0);

    how.restart = true;
    ASSERT_EQ(OPEN00(how).code, 0);
    // The account goes on behind the four values at 1025 to 1028. Had it been lost, the new area
    // would start at 1025 again and overwrite them.
    ASSERT_EQ(IAMD03(1, 4, next).code, 0);
    EXPECT_EQ(next, 1029);
    ASSERT_EQ(MARD02(1, ip = 1025, got).code, 0);
    EXPECT_EQ(got, first);
    // Asking for 0 values takes nothing and tells the next free address, 601 behind the 600 in
    // use.
    ASSERT_EQ(IACD03(30, 0, ip).code, 0);
    EXPECT_EQ(ip, 601);
    ASSERT_EQ(ICDR00(30, 600, ip).code, 0);
    EXPECT_EQ(ip, -1);
    ASSERT_EQ(ITPR00(1).code, 0);
    ASSERT_EQ(ITPI00(1, got).code, 0);
    EXPECT_EQ(got, first);
    ASSERT_EQ(ITPI00(1, got).code, 0);
    EXPECT_EQ(got, second);
    // Goes back by one record, so the second is read once more; after it there is none left and
    // reading fails.
    ASSERT_EQ(ITPB00(1).code, 0);
    ASSERT_EQ(ITPI00(1, got).code, 0);
    EXPECT_EQ(got, second);
    EXPECT_TRUE(ITPI00(1, got).failed());
}

TEST_F(Options, RecordsOfFixedLength) {
    DirectFile records_file;
    ASSERT_EQ(ICAS00(records_file, "", 12).code, 0);
    EXPECT_EQ(records_file.name, "QDM0012");
    std::array<real, 3> a = {1, 2, 3}, b = {4, 5, 6}, got{};
    // Operation 1 writes, 2 reads, and 3 is refused. A record holds 12 bytes, three values of 4
    // bytes each. Record 3 was not written, so reading it gives an error.
    EXPECT_EQ(IDIR00(1, records_file, 1, a).code, 0);
    EXPECT_EQ(IDIR00(1, records_file, 2, b).code, 0);
    EXPECT_EQ(IDIR00(2, records_file, 2, got).code, 0);
    EXPECT_EQ(got, b);
    EXPECT_EQ(IDIR00(2, records_file, 3, got).code, -3);
    EXPECT_EQ(IDIR00(3, records_file, 1, got).code, -999);
    EXPECT_EQ(ICLO00(records_file).code, 0);
}

TEST_F(Options, TextsArePacked) {
    const std::vector<std::int32_t> five = TXPK00("ABCDE");
    ASSERT_EQ(five.size(), 3u);
    // The first word is 256 times the number of characters plus the number of words, itself
    // included: 5 * 256 + 3 = 1283. Blanks fill the last word.
    EXPECT_EQ(five[0], 1283);
    EXPECT_EQ(std::memcmp(&five[1], "ABCDE   ", 8), 0);
    EXPECT_EQ(TXPK00("").size(), 2u);
    EXPECT_EQ(TXPK00("")[0], 2);
    // Texts are cut at 80 characters: 20 words and the one in front make 21, where 81 characters
    // would need 22.
    EXPECT_EQ(TXPK00(std::string(81, 'x')).size(), 21u);
    EXPECT_EQ(TXPK00(five).text, "ABCDE");
    // Heads that don't fit the three words given must yield an empty text. 10 * 256 + 2 claims ten
    // characters in too few words, while 9 * 256 + 4 agrees with itself but needs a fourth word.
    for (const int head : {0, 10 * 256 + 2, 1016 * 256 + 255, -1283, 9 * 256 + 4}) {
        std::vector<std::int32_t> wrong = five;
        wrong[0] = head;
        EXPECT_EQ(TXPK00(wrong).text, "") << head;
    }
}

TEST_F(Options, MessagesAreLoggedAndPrinted) {
    std::string line(200, 'x');
    PRTLIN(line);
    // Printing empties the line. A blank in front and 131 characters make up the 132 that are
    // printed.
    EXPECT_EQ(line, "");
    EXPECT_NE(printed().find(" NEXT LINE HAS  200 CHARACTERS - TRUNCATED TO 132\n " + std::string(131, 'x') + "\n"),
              std::string::npos);
    CMSG00("not logged");
    MSGW00();
    EXPECT_NE(printed().find(" ROUTINE CMSG00 CALLED:\n not logged\n DUMMY ROUTINE MSGW00 CALLED:\n"),
              std::string::npos);
    EXPECT_FALSE(std::filesystem::exists("DORIAX.MLG"));

    message_unit = 40;
    CMSG00("first");
    // A packed message may also begin with the bare number of characters, here 4, instead of the
    // head that TXPK00 makes.
    CMSG00(std::vector<std::int32_t>{4, TXPK00("next")[1]});
    MSGA00("last");
    message_unit = 0;
    std::ifstream log("DORIAX.MLG");
    std::string lines[4];
    for (std::string& l : lines) std::getline(log, l);
    // The first 12 characters end with " DATE ", ten more hold the date, and " TIME " follows at
    // 22. MSGA00 adds neither. The fourth line stays empty as the log ends after three.
    EXPECT_EQ(lines[0].substr(0, 12), " first DATE ");
    EXPECT_EQ(lines[0].substr(22, 6), " TIME ") << lines[0];
    EXPECT_EQ(lines[1].substr(0, 11), " next DATE ");
    EXPECT_EQ(lines[2], " last");
    EXPECT_EQ(lines[3], "");
}

TEST_F(Options, StatisticsCountWhatWasWritten) {
    ASSERT_EQ(open(2, "SCRATCH"), "EMPTY");
    // 2^28 words of 4 bytes are 2^30 bytes, the 1.00 GB of the first row. Its 1124 variables are
    // the 100 taken here and the 1024 that a file keeps for itself.
    int ip = 268'435'456;
    ASSERT_EQ(MAWS02(2, ip, 1).code, 0);
    ASSERT_EQ(IAMD03(2, 100, ip).code, 0);
    ASSERT_EQ(IACD03(30, 50, ip).code, 0);
    ASSERT_EQ(MACL02(2).code, 0);
    EXPECT_EQ(PSTO08().code, 0);
    const std::string text = printed();
    for (const char* row : {" MD-FILE  NO   2          1124 VARIABLES ALLOCATED     268435456 WORDS USED    1.00 GB\n",
                            " CD-ARRAY NO  30            50 VARIABLES ALLOCATED             0 WORDS WRITTEN\n",
                            " CONTROL DATA               50 VARIABLES ALLOCATED             0 WORDS WRITTEN\n",
                            " 2  Write buffer record to file.             "})
        EXPECT_NE(text.find(row), std::string::npos) << row << text;
    // Statistics can be printed after an error too: the call answers 3 and leaves the error as it
    // was.
    QDMPAR.IERR = -7;
    EXPECT_EQ(PSTO08().code, 3);
    EXPECT_EQ(QDMPAR.IERR, -7);
    QDMPAR.IERR = 0;
}

}  // namespace
}  // namespace datamanager
