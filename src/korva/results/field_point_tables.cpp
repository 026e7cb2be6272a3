// Section 4.6: pressure and velocity of the water at the points of the input.
#include <algorithm>
#include <vector>

#include "korva/results/chapter.h"
#include "korva/results/complex_columns.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "numerics/complex_amplitudes.h"

namespace korva {

namespace {

// The three numbers of a layout are its format, its integers and its reals. With amplitudes a row
// is one point number and 3 + 4 = 7 reals; with steps it is 3 + steps.
Table pressure_table() {
    const std::size_t steps = result_phases().size();
    Table table{.title = "FLUID PRESSURE IN SPECIFIED POINTS", .columns = {}, .lines = {}};
    if (steps == 0) {
        table.columns = {
            " PNO   X          Y          Z           REAL PART   IMAG.PART    ABS.VALUE   PHASE ANGLE(DEG)"};
        // As in Fortran, the scale factor 1P lasts until it is changed. Without 0P before F8.2 the
        // phase would print ten times too large.
        table.lines = {{"(4X,I4,1X,3(1PE11.3),1X,2(1PE12.4),1X,1PE12.4,0PF8.2)", 1, 7}};
        return table;
    }
    table.columns = {" PNO   X          Y          Z           STEP-1      STEP-2  ..."};
    table.lines = {{"(4X,I4,1X,3(1PE11.3),1X,6(1PE12.4))", 1, 9}};
    // Six steps fill the first line with 3 + 6 = 9 reals; from the seventh on, values go below,
    // indented past the coordinates.
    if (steps + 3 > 9) table.lines.push_back({"(4X,39X,6(1PE12.4))", 0, 6});
    return table;
}

Table velocity_table() {
    const std::size_t steps = result_phases().size();
    Table table{.title = "FLUID VELOCITY IN SPECIFIED POINTS", .columns = {}, .lines = {}};
    if (steps == 0) {
        table.columns = {
            " PNO   X          Y          Z              REAL PART   IMAG.PART    ABS.VALUE   PHASE ANGLE(DEG)"};
        // A point takes three lines and 3 + 3 * 4 = 15 reals: seven with V1, then four each for V2
        // and V3.
        table.lines = {{"(4X,I4,1X,3(1PE11.3),2X,'V1',2(1PE12.4),1X,1PE12.4,0PF8.2)", 1, 7},
                       {"(4X,40X,'V2',2(1PE12.4),1X,1PE12.4,0PF8.2)", 0, 4},
                       {"(4X,40X,'V3',2(1PE12.4),1X,1PE12.4,0PF8.2)", 0, 4}};
        return table;
    }
    table.columns = {" PNO   X          Y          Z       STEP    PHASE   V1          V2          V3"};
    // The step number stands among the reals, hence F4.0. Of its eight reals three are coordinates
    // and five are step, phase and velocity.
    table.lines = {{"(4X,I4,1X,3(1PE11.3),0PF4.0,F8.2,1X,3(1PE12.4))", 1, 8}};
    // A later step brings its number as an integer and four reals, so print_velocities must supply
    // numbers and values in this split.
    if (steps > 1) table.lines.push_back({"(4X,38X,I3,F9.2,1X,3(1PE12.4))", 1, 4});
    return table;
}

/// The points of the input, in its axes. Those of surfaces stand behind them.
Status read_points(std::vector<Vec3>& points) {
    std::vector<real> stored;
    // A negative count would turn into a huge unsigned size, so it is held at zero first.
    const std::size_t given = std::size_t(std::max(0, field_point_counts().given));
    if (given == 0) return {};
    if (Status s = read_all(Record::pressure_points, {1}, stored); s.failed()) return s;
    // Three reals per point are needed: 5 points ask for 15. A longer record is accepted and its
    // rest left unread.
    if (stored.size() < 3 * given) return {-1};
    for (std::size_t i = 0; i < given; ++i)
        points.push_back(TRFIN1({{stored[3 * i], stored[3 * i + 1], stored[3 * i + 2]}}));
    return {};
}

Status print_pressures(Page& page, const Table& table, const std::vector<Vec3>& points) {
    std::vector<cplx> pressures(points.size());
    if (Status s = PGHYD(Get::record, Record::point_pressures, {page.wave, page.heading}, reals(std::span(pressures)));
        s.failed())
        return s;
    const ComplexColumns columns;
    std::vector<real> row;
    for (std::size_t k = 0; k < points.size(); ++k) {
        // assign drops the row of the point before; the pressure is then appended behind the three
        // coordinates.
        row.assign(points[k].a.begin(), points[k].a.end());
        columns.add(pressures[k], row);
        const int number = int(k) + 1;
        PRROW(page, table, {&number, 1}, row);
    }
    return {};
}

/// Phase and velocity at each step; the first one's number stands among the reals.
void add_steps(const Vec3c& velocity, std::vector<real>& row) {
    const std::span<const real> phases = result_phases(), degrees = ARRCOM(RealRow::phase_angles_in_degrees);
    row.push_back(1);
    for (std::size_t step = 0; step < phases.size(); ++step) {
        row.push_back(degrees[step]);
        for (const cplx& v : velocity.a) {
            real value = 0;
            // One phase at a time keeps V1, V2 and V3 of a step together, as the layouts expect;
            // all phases at once would group the values by component.
            numerics::CXREAL(v, phases.subspan(step, 1), {&value, 1});
            row.push_back(value);
        }
    }
}

Status print_velocities(Page& page, const Table& table, const std::vector<Vec3>& points) {
    std::vector<Vec3c> velocities(points.size());
    // The vectors are filled as one run of 3 * n complex values, which needs Vec3c to hold its
    // three components and nothing else. There must be a point to take the address from;
    // print_field_points returns earlier without one.
    const std::span<cplx> values(velocities.data()->a.data(), 3 * velocities.size());
    if (Status s = PGHYD(Get::record, Record::point_velocities, {page.wave, page.heading}, reals(std::span(values)));
        s.failed())
        return s;
    const std::size_t steps = result_phases().size();
    // The first number is the point's, replaced for each row; the others are steps and stay. With
    // three steps the second point has {2, 2, 3}.
    std::vector<int> numbers(std::max<std::size_t>(1, steps));
    for (std::size_t k = 1; k < steps; ++k) numbers[k] = int(k) + 1;
    std::vector<real> row;
    for (std::size_t k = 0; k < points.size(); ++k) {
        numbers[0] = int(k) + 1;
        row.assign(points[k].a.begin(), points[k].a.end());
        if (steps > 0)
            add_steps(velocities[k], row);
        else
            for (const cplx& v : velocities[k].a) add_amplitude(v, row);
        PRROW(page, table, numbers, row);
    }
    return {};
}

}  // namespace

Status print_field_points(Page& page) {
    begin_section(page, 6, "4.6 OFFBODY CALCULATIONS");
    page.lines = 4;
    std::vector<Vec3> points;
    if (Status s = read_points(points); s.failed()) return s;
    if (points.empty()) return {};
    const Table pressures = pressure_table(), velocities = velocity_table();
    return each_heading(page, Waves::solved, [&] {
        if (Status s = print_pressures(page, pressures, points); s.failed()) return s;
        // Set between the two tables, so that the velocities start on a new page and not below the
        // pressures.
        page.next = Next::new_page;
        return print_velocities(page, velocities, points);
    });
}

}  // namespace korva
