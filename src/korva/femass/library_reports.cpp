/*
 * Writes error reports and matrices to the print file. A report is opened by report_error, whose
 * text ends by announcing the input parameters; the caller prints these and then ends with
 * close_report. The matrix printers differ in titles, digits and columns per line, and all go
 * through print_columns.
 */
#include "korva/femass/library_reports.h"

#include <algorithm>
#include <numeric>
#include <string>
#include <vector>

#include "frame/process.h"

namespace korva {
namespace {

/// Prints a matrix in groups of columns: the numbers of the columns, then a line for each row.
void print_columns(MatrixView<const real> m, std::int64_t at_once, records::LayoutFor<std::vector<int>> heading,
                   records::LayoutFor<int, std::vector<real>> row) {
    // The layouts must have room for `at_once` numbers on a line, so the count and both layouts
    // change together.
    records::File& out = frame::print_file();
    for (std::int64_t first = 0; first < m.cols; first += at_once) {
        // The last group takes what is left: 20 columns, nine at once, print as 1 to 9, 10 to 18
        // and 19 to 20. A matrix without columns prints nothing here.
        const std::int64_t count = std::min(at_once, m.cols - first);
        std::vector<int> numbers(count);
        std::iota(numbers.begin(), numbers.end(), int(first) + 1);
        out.write(heading, numbers);
        std::vector<real> values(count);
        for (std::int64_t i = 0; i < m.rows; ++i) {
            for (std::int64_t j = 0; j < count; ++j) values[j] = m(i, first + j);
            out.write(row, int(i) + 1, values);
        }
    }
}

// Values fill print positions 10 to 22 and the first heading number ends at 18, so it stands above
// its column.
void print_nine(MatrixView<const real> m) { print_columns(m, 9, "(5X,9I13)", "(I6,3X,1P,9E13.5)"); }

}  // namespace

void report_error(std::string_view routine, Status status) {
    frame::print_file().write("(/,' *** ERROR RETURN FROM ',A,/,5X,'ERROR FLAG = ',I3,/,5X,'WITH INPUT PARAMETERS:')",
                              routine, status.code);
}

void close_report(Status status) {
    frame::print_file().write("(/,5X,'IERR   = ',I6,/,1X,A)", status.code, std::string(100, '-'));
}

// Six columns instead of nine make room for 13 decimals.
void PRTMT6(MatrixView<const real> m) { print_columns(m, 6, "(/,6I21)", "(I5,1P,6E21.13)"); }

void PRTMT9(MatrixView<const real> m, std::string_view title) {
    frame::print_file().write("(/,5X,A,' = ')", title);
    print_columns(m, 9, "(3X,9(I9,5X))", "(I3,1P,9E14.6)");
}

void PRTMTN(MatrixView<const real> m, int number) {
    frame::print_file().write("('    MATRIX NUMBER   ',I5,/,'0')", number);
    print_nine(m);
}

void PRTMTA(MatrixView<const real> m, std::string_view name, int number) {
    frame::print_file().write("(/,'    MATRIX:   ',A,'   NUMBER: ',I5,/,' ')", name, number);
    print_nine(m);
}

}  // namespace korva
