/*
 * Prints tables of panel pressures row by row and reads the text back to see where pages break and
 * which titles are marked as continued. One test follows a single long table over several pages.
 * The other puts a second table after a first one of growing length, for pages of one wave and of
 * a pair of waves.
 */
#include "korva/results/pages.h"

#include <sstream>

#include "korva/results/complex_columns.h"
#include "korva/results/pair_pages.h"
#include "result_run.h"

namespace korva {
namespace {

TEST(Pages, ALongTableGoesOnUnderItsTitle) {
    ResultRun run;
    Table table = panel_pressure_table();
    table.title = "BASIC PART";
    Page page;
    begin_section(page, 5, "4.5 PRESSURE DISTRIBUTION ON THE PANEL MODEL");
    page.wave = page.heading = 1;
    const std::vector<real> reals{1, 2, 3, 4, 5, 6, 7};
    for (int i = 1; i <= 200; ++i) PRROW(page, table, std::vector{i, i, 1, 1}, reals);

    std::istringstream lines(from(run.printed(), "1\n 4.5"));
    int length = 0, rows = 0, pages = 0, continued = 0;
    for (std::string line; std::getline(lines, line); ++length) {
        if (line == "1") {
            // The line with a lone 1 starts a page and is counted with it, hence the one line more
            // than a page holds.
            EXPECT_LE(length, lines_per_page + 1);
            length = 0;
            ++pages;
        }
        if (line == "    BASIC PART  CONT.") {
            ++continued;
            std::getline(lines, line);
            ++length;
            EXPECT_EQ(line, "    ----------");
        }
        rows += line.ends_with("7.00");
    }
    EXPECT_EQ(rows, 200);
    EXPECT_EQ(pages, 6);
    EXPECT_EQ(continued, pages - 1);
}

/// Two tables of a wave, the first one so long that the second may begin at any line of a page.
template <class AnyPage, class Print>
void expect_own_titles(AnyPage page, Print&& print) {
    // Printing changes this state, so it is put back for each length, along with a fresh run.
    const Next first = page.next;
    for (int rows = 1; rows <= lines_per_page; ++rows) {
        ResultRun run;
        Table table = panel_pressure_table();
        table.title = "BASIC PART";
        page.next = first;
        const std::vector<real> reals(7);
        for (int i = 1; i <= rows; ++i) print(page, table, std::vector{i, i, 1, 1}, reals);
        table.title = "1. REFLECTION";
        page.next = Next::title;
        print(page, table, std::vector{1, 1, 1, 1}, reals);
        EXPECT_EQ(run.printed().find("1. REFLECTION  CONT."), std::string::npos) << rows;
    }
}

TEST(Pages, ATableThatBeginsOnANewPageIsNotContinued) {
    expect_own_titles(Page{.section = 5, .wave = 1, .heading = 1}, PRROW);
    expect_own_titles(PairPage{.section = 10, .waves = {1, 2}, .headings = {1, 1}, .periods = {6, 7}}, PRROW2);
}

}  // namespace
}  // namespace korva
