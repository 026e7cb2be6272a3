/*
 * Checks the message module by what it prints. A message is built in one buffer of the process:
 * text with fields of $ signs goes in, each value then fills the next open field, and MSGUSE
 * prints the lines and empties the buffer. A value must therefore follow the text that holds its
 * field, and a message must be used up before the next one begins.
 */
#include "frame/messages.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "frame/print_unit.h"

using namespace frame;

namespace {

class Messages : public testing::Test {
protected:
    PrintUnit print;

    Messages() { MESSAG(PrintUnit::unit, 5, 3); }
};

std::string lines(int count, const std::string& text) {
    std::string all;
    for (int i = 0; i < count; ++i) all += text;
    return all;
}

}  // namespace

TEST_F(Messages, PrintWhatWasBuilt) {
    const struct {
        const char* what;
        void (*build)();
        std::string printed;
    } cases[] = {
        {"fields of a warning",
         [] {
             // The point counts as a column of its field: 12 is set to the right in four columns,
             // and 3.14159 becomes 3.14 in six.
             MSGPUT("LIMIT IS $$$$, GOT $$$.$$");
             MSGIFL(12);
             MSGRFL(3.14159f);
             MSGUSE(2);
         },
         "    ** LIMIT IS   12, GOT   3.14\n"},
        {"a message in one call",
         [] {
             constexpr real place[] = {1.5f, -2.25f};
             // Values go into the fields in order across both lines. An array takes one field for
             // each element, so place fills the two after AT.
             issue({"$$$$ OF $$$$", "AT $$$.$$ $$$.$$, WEIGHT $$$.$$"}, {12, "HULL", place, 3.0f}, 2);
         },
         "    **   12 OF HULL\n       AT   1.50  -2.25, WEIGHT   3.00\n"},
        {"level 0 and a second line",
         [] {
             MSGPUT("A");
             MSGPUT("B");
             MSGUSE(-1);
         },
         "       A\n       B\n"},
        {"a level above the highest",
         [] {
             MSGPUT("A");
             MSGPUT("B");
             MSGUSE(5);
         },
         "   *** A\n       B\n"},
        {"values that do not fit their fields",
         [] {
             // 12345 and HULLS are too long for four columns, and 1.5 is a real in a field without
             // a point; these become stars. Numbers are set to the right, texts to the left.
             MSGPUT("$$$$ $$$$ $$$$ $$$$ $$$$|");
             MSGIFL(12345);
             MSGIFL(-12);
             MSGRFL(1.5f);
             MSGTFL("HULLS");
             MSGTFL("AB");
             MSGUSE(0);
         },
         "       ****  -12 **** **** AB  |\n"},
        {"real fields, on two lines",
         [] {
             // The G field is nine columns wide: 12.3 ends in the fifth, and the four for an
             // exponent stay blank. The point in $$$$. belongs to its field, so 7 is set to the
             // right in five columns.
             MSGPUT("$$$$$$E$$$ AND $$$$$G$$$");
             MSGPUT("$$$F$$, ALL $$$$.");
             MSGRFL(1234.5f);
             MSGRFL(12.34f);
             MSGRFL(-1.0f);
             MSGIFL(7);
             MSGUSE(0);
         },
         "        1.234E+03 AND  12.3\n        -1.00, ALL     7\n"},
        {"a field appended behind a text that is shorter than its own",
         [] {
             // The field is twelve columns wide but closes up to the two of A1, so the colon
             // follows at once.
             MSGPUT("NODE $$$$$$$$$$$$");
             MSGTFL("A1");
             MSGTXT(0, ": $$$$");
             MSGIFL(12);
             MSGUSE(0);
         },
         "       NODE A1:   12\n"},
        {"numbers without a field of their own",
         [] {
             MSGTXT(0, "T =");
             MSGREL(1, 2.5e7f, "Pretty", 0);
             MSGTXT(0, ", N =");
             MSGINT(1, -3);
             MSGUSE(0);
         },
         "       T = 2.5E+07, N = -3\n"},
        {"a text that goes on in the next line",
         [] {
             MSGPUT(std::string(60, 'x'));
             // 60 + 2 + 9 characters reach 71; MORE would make it 76, so the line breaks at the
             // blank before it.
             MSGTXT(2, "TWO WORDS MORE");
             MSGUSE(0);
         },
         "       " + std::string(60, 'x') + "  TWO WORDS\n       MORE\n"},
        {"a line of 81 characters",
         [] {
             // With no blank to break at, 78 characters stay and the other three move on, with an
             // & on both sides of the break.
             MSGPUT(std::string(81, 'x'));
             MSGUSE(0);
         },
         "       " + std::string(78, 'x') + " &\n       & xxx\n"},
        {"a line end in a text",
         [] {
             // Behind a line end in the text the margin of seven columns shrinks to one blank.
             MSGPUT("A\n\nB");
             MSGUSE(0);
         },
         "       A\n \n B\n"},
        {"the text of an I/O status",
         [] {
             MSGOPR({records::io::not_found});
             MSGUSE(3);
         },
         "   ***     29:FILE NOT FOUND\n"},
        {"an empty buffer", [] { MSGUSE(2); }, ""},
        {"a level that is off",
         [] {
             // A message at a level that is off is dropped, not kept: B comes out without A.
             MSGLVL("OFF", 1);
             MSGPUT("A");
             MSGUSE(1);
             MSGPUT("B");
             MSGUSE(2);
             MSGLVL("ON", 1);
             MSGPUT("C");
             MSGUSE(1);
         },
         "    ** B\n     * C\n"},
        {"the error of a callee", [] { EXPECT_EQ(called_from("TRFDAT", {-3}).code, -3); },
         "       CALLED FROM SUBROUTINE TRFDAT\n"},
    };
    for (const auto& c : cases) {
        c.build();
        EXPECT_EQ(print.text(), c.printed) << c.what;
    }
}

TEST_F(Messages, ReportsWrongUseAndKeepsTheMessage) {
    // 24 lines fill the buffer. One more reports and clears them, and then begins the new message.
    for (int i = 0; i < 24; ++i) MSGPUT("OLD");
    MSGPUT("NEW");
    EXPECT_EQ(print.text(),
              "***** ILLEGAL USE OF \"MESSAG\" MODULE *****\n"
              "      SUBROUTINE: MSGPUT\n"
              "      CLEARING BUFFER: TOO MANY LINES IN BUFFER:       24\n"
              "      CONTENTS OF MESSAGE BUFFER:\n" +
                  lines(24, "      OLD\n") + " \n");
    std::string first;
    EXPECT_EQ(MSGGET(first), 3);
    EXPECT_EQ(first, "NEW");
    EXPECT_EQ(MSGGET(first), -1);

    MSGPUT("NO FIELD");
    // With no field left, the value is reported and then appended behind a blank.
    MSGIFL(5);
    EXPECT_NE(print.text().find("$$ FIELD NOT FOUND, J=     1921"), std::string::npos);
    MSGUSE(0);
    EXPECT_EQ(print.text(), "       NO FIELD 5\n");

    MSGPUT(std::string(2000, 'x'));  // the lines beyond the 24th are dropped without a report
    MSGUSE(0);
    const std::string printed = print.text();
    EXPECT_EQ(std::count(printed.begin(), printed.end(), '\n'), 24);
}

TEST_F(Messages, EndTheRunAfterAFaultOfTheSystem) {
    // The exit happens in a child process; what it printed is read from the file by name
    // afterwards.
    EXPECT_EXIT(JUBLTX(), testing::ExitedWithCode(1),
                "Error: +\\*\\*\\*\\*\\* SYSTEM ERROR IN ROUTINE: JUBLTX \\*\\*\\*\\*\\*\n"
                "Error: This routine was missing when linking\n");
    const std::string printed = file_text("print");
    EXPECT_EQ(printed.find(" ***** SYSTEM ERROR IN ROUTINE: JUBLTX *****\n"
                           "       This routine was missing when linking\n       this program.\n  \n"
                           " ***** WINDUP DUMMY ROUTINE CALLED\n"),
              0u);
    EXPECT_NE(printed.find("WALKBACK"), std::string::npos);
}
