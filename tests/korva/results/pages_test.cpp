#include "korva/results/pages.h"

#include <sstream>

#include "korva/results/complex_columns.h"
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

}  // namespace
}  // namespace korva
