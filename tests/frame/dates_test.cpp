/*
 * Checks the conversions between dates in digits and dates with a named month, and the counting of
 * days on either form. DATCNV answers with the other form; DATOPS answers with a number, -1 when
 * it can't, and hands a converted date out through its last argument.
 */
#include "frame/dates.h"

#include <gtest/gtest.h>

using namespace frame;

TEST(Dates, HaveTwoForms) {
    const struct {
        const char *date, *other;
    } cases[] = {{"20140428", "28-APR-2014"},
                 {"28-APR-2014", "20140428"},
                 {"140428", "28-APR-14"},
                 {" 5-APR-14", "140405"},
                 {"20141328", ""},
                 {"28-XXX-2014", ""},
                 {"2014", ""},
                 {"", ""}};
    for (const auto& c : cases) EXPECT_EQ(DATCNV(c.date), c.other) << c.date;
    EXPECT_EQ(DATCNV(DATCNV(TODAY())), TODAY());
}

TEST(Dates, AreCountedInDays) {
    const struct {
        const char *operation, *date, *other;
        // DIF is the first date less the second: from 28 February to 1 March it is 2 days in the
        // leap year 2012 and 1 in 2014. JULIAN counts in Julian days and refuses a year of two
        // digits.
        int result;
    } cases[] = {{"DIF", "01-MAR-2014", "28-FEB-2014", 1},
                 {"DIF", "20120301", "28-feb-2012", 2},
                 {"JULIAN", "20000101", "", 2451545},
                 {"JULIAN", "01-JAN-2000", "", 2451545},
                 {"JULIAN", "20001301", "", -1},
                 {"JULIAN", "20000132", "", -1},
                 {"JULIAN", "000101", "", -1},
                 {"DIF", "20120301", "yesterday", -1},
                 {"FORMAT", "20120301", "", 1},
                 {"FORMAT", "01-MAR-2012", "", 2},
                 {"WEEKDAY", "20120301", "", -1}};
    for (const auto& c : cases) EXPECT_EQ(DATOPS(c.operation, c.date, c.other), c.result) << c.operation << c.date;

    std::string converted;
    EXPECT_EQ(DATOPS("LONG", "20120301", {}, &converted), 0);
    EXPECT_EQ(converted, "01-MAR-2012");
    EXPECT_EQ(DATOPS("SHORT", "01-MAR-2012", {}, &converted), 0);
    EXPECT_EQ(converted, "20120301");
}
