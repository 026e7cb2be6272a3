/*
 * Checks the store of records, where PGHYD puts and gets rows of numbers under a record type and
 * its keys. Records are created, rewritten, read and released, and wrong calls must give a status
 * code and a message in the printed list. The record streams work differently: SAVWRI is given a
 * name and appends to the file behind it, which can then be read across the bounds of the records.
 */
#include "korva/store/run_data.h"

#include <numeric>

#include "datamanager/storage/md_files.h"
#include "korva/store/record_streams.h"
#include "support/run_store.h"

namespace korva {
namespace {

using Values = std::vector<real>;

TEST(RunData, GivesBackWhatWasStoredUnderEachKey) {
    RunStore run;
    // The corners of a table with four keys and one in its middle: no two may share their words.
    const int keys[][4] = {{1, 1, 1, 1}, {60, 1, 1, 1}, {1, 36, 4, 15}, {60, 36, 4, 15}, {7, 5, 3, 2}};
    // All records are written before the first is read, so one that took the words of another
    // would show.
    for (const auto& k : keys) {
        // The values are the keys themselves, so a mix-up tells which record was read.
        const Values values{real(k[0]), real(k[1]), real(k[2]), real(k[3])};
        ASSERT_TRUE(PGHYD(Put::create, Record::panel_pressures, {k[0], k[1], k[2], k[3]}, values).done());
    }
    for (const auto& k : keys) {
        Values values(4);
        ASSERT_TRUE(PGHYD(Get::record, Record::panel_pressures, {k[0], k[1], k[2], k[3]}, values).done());
        EXPECT_EQ(values, (Values{real(k[0]), real(k[1]), real(k[2]), real(k[3])}));
    }
    EXPECT_EQ(stored_length(Record::panel_pressures, {7, 5, 3, 2}), 4);
    // For keys without a record the length is 0 and no error.
    EXPECT_EQ(stored_length(Record::panel_pressures, {7, 5, 3, 3}), 0);
}

TEST(RunData, KeepsARecordUntilItIsReleased) {
    RunStore run;
    const Values first{1, 2, 3}, second{4, 5, 6};
    // A rewrite makes the record if there is none, while create refuses to replace one.
    ASSERT_TRUE(PGHYD(Put::rewrite, Record::sections, {25}, first).done());
    EXPECT_EQ(PGHYD(Put::create, Record::sections, {25}, second).code, -5);
    ASSERT_TRUE(PGHYD(Put::rewrite, Record::sections, {25}, second).done());
    Values values;
    ASSERT_TRUE(read_all(Record::sections, {25}, values).done());
    EXPECT_EQ(values, second);
    ASSERT_TRUE(release(Record::sections, {25}).done());
    EXPECT_EQ(release(Record::sections, {25}).code, -6);
    ASSERT_TRUE(PGHYD(Put::create, Record::sections, {25}, {}).done());  // an empty record is one all the same
    EXPECT_EQ(PGHYD(Put::create, Record::sections, {25}, {}).code, -5);
}

TEST(RunData, TellsWhatIsWrongWithACall) {
    RunStore run;
    ASSERT_TRUE(PGHYD(Put::create, Record::sections, {1}, Values{1, 2, 3}).done());
    // The stored record has three numbers. A room of two is too short and one of four cannot be
    // filled; both give -11, and so does rewriting three numbers with four.
    Values two(2), three(3), four(4);
    const struct {
        Status status;
        int code;
        const char* text;
    } cases[] = {
        {PGHYD(Get::record, Record(127), {1}, three), -2, "DATATYPE IS NOT IN LEGAL RANGE 1 TO    126"},
        {PGHYD(Get::record, Record(21), {1}, three), -3, "DATATYPE HAS NOT BEEN INITALIZED"},
        {PGHYD(Get::record, Record::sections, {1, 1}, three), -4, "CALLED WITH      2 BUT DEFINED WITH      1 KEYS"},
        {PGHYD(Get::record, Record::sections, {2}, three), -6, "TRYING TO READ NONEXISTING DATA"},
        {PGHYD(Get::record, Record::sections, {26}, three), -7, "KEY  1 SPECIFIED =     26  MAX=     25"},
        {PGHYD(Get::record, Record::sections, {0}, three), -7, "ILLEGAL MAXIMUM KEY VALUE"},
        {PGHYD(Get::record, Record::sections, {1}, two), -11, "TOO SHORT TO RECEIVE RECORD"},
        {PGHYD(Get::record, Record::sections, {1}, four), -11, "REQUESTED =      4  STORED =      3"},
        {PGHYD(Put::rewrite, Record::sections, {1}, four), -11, "CAN NOT BE COMPLETELY FILLED"},
        {define(Record::sections, {5}), -8, "DATATYPE HAS ALREADY BEEN INITIALIZED"},
    };
    // The calls were made while the table was built, so their messages are already in the list.
    const std::string printed = run.printed();
    for (const auto& c : cases) {
        EXPECT_EQ(c.status.code, c.code) << c.text;
        EXPECT_NE(printed.find(c.text), printed.npos) << c.text;
    }
    EXPECT_NE(printed.find("CALL TO PGHYD WITH OPERATION CODE    7"), printed.npos);
}

TEST(RecordStreams, PutEachRecordBehindTheLastOne) {
    RunStore run;
    SAVINI(2);
    for (const Values& record : {Values{1, 2, 3}, Values{4, 5}}) ASSERT_TRUE(SAVWRI("MDKVEM", record).done());
    EXPECT_TRUE(SAVWRI("MDNONE", Values{6}).done());
    Values all(5);
    int at = 1;
    // Three numbers and then two were written; read from 1, the five follow one another without a
    // gap.
    ASSERT_TRUE(datamanager::MARD02(record_streams.MDKVEM.file, at, all).done());
    EXPECT_EQ(all, (Values{1, 2, 3, 4, 5}));
    EXPECT_TRUE(SAVWRI("MDPRES", Values{6}).failed());  // no file is assigned to it
}

}  // namespace
}  // namespace korva
