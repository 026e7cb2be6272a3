#include "korva/results/matrix_tables.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>
#include <vector>

#include "frame/messages.h"
#include "frame/texts.h"
#include "korva/motions/tank_matrices.h"
#include "korva/results/reference_point.h"
#include "korva/store/angles.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/tanks.h"

namespace korva {

void PRMAT6(Page& page, std::string_view title, const Mat6& matrix) {
    constexpr int lines = 12;
    if (page.wave == page.last_wave && page.lines > 0 && page.lines <= lines_per_page - lines)
        page.next = Next::as_needed;
    else
        PRHEAD(page, page.theory);
    print_title(page, title);
    records::File& print = print_file();
    print.write("(4X,6I12)", 1, 2, 3, 4, 5, 6);
    empty_lines(1);
    const Mat6 rows = transpose(matrix);
    for (int i = 0; i < 6; ++i) print.write("(4X,I1,3X,6(1PE12.4))", i + 1, rows.values().subspan(6 * i, 6));
    page.lines += lines - 4;
}

namespace {

/// The hull with its tanks, and each part of the sum.
void print_with_tanks(Page& page, Record type, std::string_view title, const Mat6& hull) {
    const auto of_tank = [&](const TankMatrices& m) { return type == Record::damping ? m.damping : m.added_mass; };
    const std::string name(title);
    PRMAT6(page, "TOTAL " + name, TRMXPR(Form::stored, hull + of_tank(tank_matrices(page.wave - 1))));
    PRMAT6(page, name + " OF OUTER HULL", TRMXPR(Form::stored, hull));
    for (int tank = 0; tank < int(tanks.size()); ++tank)
        if (!tanks[tank].empty)
            PRMAT6(page, name + " OF TANK " + frame::JUSINT(tank + 1),
                   TRMXPR(Form::stored, of_tank(tank_matrices(tank, page.wave - 1))));
}

}  // namespace

Status PMATRX(Page& page, Record type, std::string_view title) {
    const int bodies = INTCOM(Integer::bodies);
    for (int row = 1; row <= bodies; ++row)
        for (int column = 1; column <= bodies; ++column) {
            if (stored_length(type, {page.wave, column, row}) == 0) continue;
            Mat6 matrix;
            if (Status s = PGHYD(Get::record, type, {page.wave, column, row}, matrix.values()); s.failed())
                return frame::called_from("PMATRX", s);
            std::string name(frame::trimmed(title));
            if (bodies > 1) name += records::format("(A,I3,A,I3)", " FOR BODY", column, " AND", row);
            const bool of_hull = type == Record::added_mass || type == Record::damping;
            if (of_hull && !tanks.empty() && column == 1 && row == 1)  // the tanks are those of body 1
                print_with_tanks(page, type, name, matrix);
            else
                PRMAT6(page, name, TRMXPR(Form::stored, matrix));
        }
    return {};
}

Status PREIGN(Page& page, std::string_view title) {
    constexpr real none = std::numeric_limits<real>::epsilon();
    const int n = 6 * INTCOM(Integer::bodies), lines = n * (n / 6) + 8;
    const int wave = std::max(page.wave, 1), heading = std::max(page.heading, 1);
    std::vector<real> eigenvalues(n), modes(n * eigenmode::words);
    Status status = PGHYD(Get::record, Record::eigenvalues, {wave, heading}, eigenvalues);
    if (status.done()) status = PGHYD(Get::record, Record::eigenmodes, {wave, heading}, modes);
    if (status.failed()) return frame::called_from("PREIGN", status);

    if (page.needs_header(lines)) PRHEAD(page, page.theory);
    print_title(page, title);
    records::File& print = print_file();
    empty_lines(1);
    print.write("(A)", "   EIGEN VALUES:                             EIGEN VECTORS:");
    print.write("(A,A)", "   NO    PERIOD [T]   ANG. FREQ.             1           2    ",
                "       3           4           5           6");
    empty_lines(1);
    for (int k = 0; k < n; ++k) {
        if (eigenvalues[k] <= none) {
            print.write("(4X,I2,A)", k + 1, "     INFINITE");
            continue;
        }
        const real frequency = std::sqrt(eigenvalues[k]) * REACOM(Real::frequency_unit);
        const std::span<const real> mode = std::span(modes).subspan(std::size_t(k) * eigenmode::words, n);
        print.write("(4X,I2,3X,2(1PE12.4),8X,6(0PF12.4))", k + 1, two_pi / frequency, frequency, mode.first(6));
        for (int body = 1; 6 * body < n; ++body) print.write("(40X,6(0PF12.4))", mode.subspan(6 * body, 6));
    }
    page.lines += lines - 4;
    return {};
}

}  // namespace korva
