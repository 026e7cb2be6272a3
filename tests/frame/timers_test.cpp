/*
 * Checks the step timers through the text they print. Each test calls TIMINI first, which sends
 * the output to the captured unit and sets up the slots; one then times two runs and reads the
 * figures out of the table, the other misuses the calls and expects messages instead of an abort.
 */
#include "frame/timers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>

#include "frame/print_unit.h"

using namespace frame;

TEST(Timers, AddUpTheRunsOfAStep) {
    PrintUnit print;
    TIMINI(PrintUnit::unit, 100, 0);
    for (int run = 0; run < 2; ++run) {
        TIMBGN(12, "DATGEN");
        // std::clock counts processor time, so the loop has to compute; a sleep would add next to
        // nothing. Two runs of 0.05 s leave some room above the 0.08 s asked for below.
        for (const std::clock_t end = std::clock() + CLOCKS_PER_SEC / 20; std::clock() < end;)
            ;
        TIMEND(12, "DATGEN");
    }
    TIMPRT(11, 12);
    const std::string printed = print.text();
    std::vector<std::string> lines;
    // This relies on the text ending in a newline: the last step then lands exactly on its size.
    for (std::size_t at = 0; at < printed.size(); at = printed.find('\n', at) + 1)
        lines.push_back(printed.substr(at, printed.find('\n', at) - at));
    ASSERT_EQ(lines.size(), 10u);
    EXPECT_EQ(lines[2].substr(0, 7), " DATE: ");
    EXPECT_EQ(lines[5].substr(0, 57), "  IX RUTNAM ACCESSES   ACCUM.    MAX    AVERAGE    MIN   ");
    EXPECT_EQ(lines[7], "  11               0" + std::string("     0.000    0.000    0.000    0.000") +
                            "     0.000    0.000    0.000    0.000" + "     0.000    0.000    0.000    0.000");
    EXPECT_EQ(lines[8].substr(0, 20), "  12 DATGEN        2");
    const double sum = std::stod(lines[8].substr(20, 10)), longest = std::stod(lines[8].substr(30, 9)),
                 average = std::stod(lines[8].substr(39, 9)), shortest = std::stod(lines[8].substr(48, 9));
    EXPECT_GE(sum, 0.08);
    EXPECT_NEAR(average, sum / 2, 0.001);
    // With two runs the longest and the shortest make up the sum.
    EXPECT_NEAR(longest + shortest, sum, 0.001);
    EXPECT_EQ(lines[9], "                   2 ACCESSES IN THIS GROUP");
}

TEST(Timers, ReportMisuseAndGoOn) {
    PrintUnit print;
    TIMINI(PrintUnit::unit, 4, -4);  // slots 1 to 3 only count
    TIMBGN(3, "A");
    TIMBGN(3, "A");
    TIMEND(3, "B");
    TIMEND(3, "A");
    TIMEND(3, "A");
    TIMBGN(201, "A");
    TIMBGN(3, "B");
    EXPECT_EQ(print.text(),
              "   3 A      ********  TIMBGN NOT FOLLOWED BY TIMEND\n"
              "   3 B      ********  MIXING SUBROUTINES\n"
              "   3 A      ********  TIMEND NOT PRECEDED BY TIMBGN\n"
              " 201 A      ********  ILLEGAL INDEX\n");
    // The range ends before it begins, and the table then runs from slot 5 to 200, which gives the
    // 196 lines counted below.
    TIMPRT(5, 3);
    const std::string printed = print.text();
    EXPECT_EQ(printed.find("            ********     6  TIMING ERRORS\n"), 0u);
    EXPECT_EQ(std::count(printed.begin(), printed.end(), '\n'), 1 + 7 + 196 + 1);
}
