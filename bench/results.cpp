// A table of panel pressures in the print file: page by page, against the same lines by themselves.
#include <cstdio>
#include <vector>

#include "korva/results/complex_columns.h"
#include "korva/results/pages.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "timing.h"

// Times printing 100,000 rows of a pressure table through the paging code against writing the same
// numbers with one fixed layout. Both write to the same print unit, opened on /dev/null, so the
// ratio shows what the table and its pages cost.
int main() {
    using namespace korva;
    constexpr int rows = 100'000;
    option_store.logicals[int(Option::complex_results)] = true;
    // The last two are amplitude and phase in degrees of the pair before them, 0.25 and -0.5.
    const std::vector<real> reals{10, -10, -5, 0.25f, -0.5f, 0.559017f, -63.43f};
    records::File& print = records::unit(RUNCOM.print);
    check(bool(print.open("/dev/null", records::Open::old)));

    Table table = panel_pressure_table();
    table.title = "BASIC PART";
    const double pages = fastest(9, [&] {
        // A new page for each run, so that none goes on from the one before.
        Page page{.section = 5};
        for (int i = 1; i <= rows; ++i) {
            // The remainder keeps the numbers to four digits, within the I5 of the layout below.
            const int numbers[] = {i % 10'000, i % 10'000, 1, 1};
            PRROW(page, table, numbers, reals);
        }
    });
    const double lines = fastest(9, [&] {
        for (int i = 1; i <= rows; ++i) {
            const int numbers[] = {i % 10'000, i % 10'000, 1, 1};
            print.write("(4X,I5,I7,2I4,1X,3(1PE11.3),1X,2(1PE12.4),1X,1PE12.4,0PF8.2)", numbers, reals);
        }
    });
    std::printf("rows of a table / the same lines: %.2f\n", pages / lines);
    return EXIT_SUCCESS;
}
