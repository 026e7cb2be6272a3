/*
 * Checks the text helpers against tables of input and expected output: numbers written into fields
 * of a given width, numbers read back with a status code, edits of padded text, lookup of
 * abbreviated names, wildcards, and file names built from a letter and a number. The tests share
 * no state and can run in any order. The last one also creates a PrintUnit, which catches the
 * message that its helper prints.
 */
#include "frame/texts.h"

#include <gtest/gtest.h>

#include "frame/print_unit.h"

using namespace frame;

TEST(Texts, PutNumbersIntoFields) {
    const struct {
        int value;
        const char* just;
        int width;
        const char* text;
    } integers[] = {
        {42, "Centre", 7, "  42   "}, {42, "Left", 7, "42"},        {42, "Right", 4, "  42"},
        {123, "Zero", 7, "0000123"},  {-123, "Zero", 7, "-000123"}, {12345, "Right", 4, "****"},
    };
    // A number too long for its field gives asterisks, as 12345 does in 4 places. Left returns the
    // bare text, while Centre fills the whole width: 42 in 7 places leaves five blanks, two before
    // it and three behind.
    for (const auto& c : integers) EXPECT_EQ(JUSINT(c.value, c.just, c.width), c.text);

    const struct {
        real value;
        const char* just;
        const char* form;
        int digits, width;
        const char* text;
    } reals[] = {
        {3.14159f, "Left", "Pretty", 0, 30, "3.14159"},    {1.5f, "Left", "Pretty", 0, 30, "1.5"},
        {100, "Left", "Pretty", 0, 30, "100.0"},           {0, "Left", "Pretty", 0, 30, "0.0"},
        {0.00001f, "Left", "Pretty", 0, 30, "1.0E-05"},    {2.5e7f, "Left", "Pretty", 0, 30, "2.5E+07"},
        {-0.25f, "Right", "Pretty", 0, 10, "     -0.25"},  {3.14159f, "Left", "Pretty", 3, 30, "3.14"},
        {3.14159f, "Centre", "(F8.3)", 0, 9, "  3.142  "}, {3.14159f, "Left", "Pretty", 0, 5, "3.142"},
        {-3.14159f, "Left", "Pretty", 0, 5, "-3.14"},      {3.14159f, "Left", "(I8)", 0, 5, "*****"},
        {1.0e9f, "Left", "(F4.1)", 0, 6, "******"},        {1.0f, "Left", "Other", 0, 6, ""},
        {9.9999f, "Left", "Pretty", 1, 5, "*****"},
    };
    // With Pretty, 0 digits means as many as the number needs and the width allows: 3.14159
    // becomes 3.142 in 5 places, and -3.14 once the sign takes one. An integer form gives
    // asterisks, an unknown form an empty text.
    for (const auto& c : reals) EXPECT_EQ(REATXT(c.value, c.just, c.form, c.digits, c.width), c.text) << c.value;
}

TEST(Texts, ReadNumbers) {
    const struct {
        const char* text;
        int value, status;
    } cases[] = {
        {"12  ", 12, 0},
        {"12.5", 12, -2},
        {"-1.2D1", -12, 0},
        {"3E10", 2147483647, -1},
        {"-3E10", -2147483647, -1},
        {"ABC", 0, -3},
        {"", 0, 0},
        {"1 000", 1000, 0},
        {"12X", 0, records::io::bad_column},
    };
    // Status -1 goes with a value cut to the largest integer, -2 with a lost fraction, -3 with
    // text that is no number. Blanks between digits are skipped, and empty text is a valid 0.
    for (const auto& c : cases) {
        Status status;
        EXPECT_EQ(TXTINT(c.text, status), c.value) << c.text;
        EXPECT_EQ(status.code, c.status) << c.text;
    }
}

TEST(Texts, AreEdited) {
    const struct {
        const char *mode, *text, *edited;
    } cases[] = {
        {"Upper", "Hull 1a", "HULL 1A"},
        {"Lower", "Hull 1A", "hull 1a"},
        {"Left", "  ab c  ", "ab c    "},
        {"Right", "  ab c  ", "    ab c"},
        {"Centre", "ab   ", " ab  "},
        {"CentreL", "ab   ", "  ab "},
        {"Initial", "HELLO WORLD", "Hello World"},
        {"Initial", "Hello WORLD", "Hello WORLD"},
        {"H+", " a b ", " a-b "},
        {"H-", "-a-b ", " a b "},
        {"T-", "a\tb", "a b"},
        {":X,;", "a,b;c", "abc  "},
        {"?", "a b", "a b"},
    };
    // Edits keep the length of the text, so characters taken out come back as blanks at the end.
    // Of three blanks Centre puts one in front, CentreL two.
    for (const auto& c : cases) {
        std::string text = c.text;
        TXTMOD(text, c.mode);
        EXPECT_EQ(text, c.edited) << c.mode;
    }
    std::string name = "A   ";
    // Trailing blanks don't count: B follows A after two blanks, then 12 follows B directly and
    // the text grows from 4 to 6 characters.
    ADDTXT(name, 2, "B");
    ADDINT(name, 0, 12);
    EXPECT_EQ(name, "A  B12");
}

TEST(Texts, FindNamesByAbbreviation) {
    const std::vector<std::string> list{"PLOT-FORMAT", "PLOT-PAGE-SIZE", "MASS", "Q", "QUAY-A"};
    const struct {
        const char* name;
        int place;
    } cases[] = {{"plot-f", 1}, {"P-P-S", 2}, {"PLOT", -2},       {"PLOTS", 0}, {"mas", 3},   {"MASSES", 3},
                 {"X", 0},      {"QUAD", 4},  {"PLOT-FORMAT", 1}, {"M-A", 0},   {"Q-ABCD", 5}};
    // Places count from 1, 0 means not found, and a negative result means that several names fit.
    for (const auto& c : cases) EXPECT_EQ(LOOKNM(c.name, list), c.place) << c.name;

    const struct {
        const char *text, *pattern;
        bool matches;
    } patterns[] = {{"ABXCD", "A*C&", true}, {"ABXC", "A*C&", false},  {"ab", "AB*", false},
                    {"AB", "AB*", true},     {"AXBXC", "*X*XC", true}, {"KORVA1.POT", "*.POT ", true},
                    {"", "&", false},        {"aab", "*ab", true},     {"ab", "a", false}};
    // The star must try again after a false start: in aab it first meets the wrong a.
    for (const auto& c : patterns) EXPECT_EQ(WILDCM(c.text, c.pattern), c.matches) << c.text << " " << c.pattern;
}

TEST(Texts, NumberTheNamesOfFiles) {
    PrintUnit print;
    std::string name;
    EXPECT_EQ(INTNAM('W', 12, name).code, 0);
    EXPECT_EQ(name, "W12");
    EXPECT_EQ(INTNAM('W', 9999999, name).code, 0);
    EXPECT_EQ(INTNAM('W', 10000000, name).code, -1);
    EXPECT_EQ(name, "");
    EXPECT_EQ(print.text(),
              " *** ERROR *** INTEGER PART OF FILENAME =    10000000\n"
              "               MUST BE SMALLER THAN           9999999\n");
}
