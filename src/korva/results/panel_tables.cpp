// Sections 4.5C, 4.5 and 4.5B: what the panel model gives at the centre of each panel, on each side of the planes of
// symmetry.
#include <array>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "korva/results/chapter.h"
#include "korva/results/complex_columns.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

/// A row that is filled anew for each panel: its numbers and its centre, then the results.
struct PanelRow {
    // In the order of the columns PI, PANO, SET and IND.
    std::array<int, 4> integers{};
    std::vector<real> reals;

    void begin(int number, const PanelLabel& panel) {
        integers = {number, panel.element, panel.superelement, panel.occurrence};
        // assign drops the results of the panel before, so `add` finds just the three coordinates
        // and appends behind them.
        reals.assign(panel.centre.a.begin(), panel.centre.a.end());
    }
};

/// Prints the tables of a section in all waves that have been solved, in all headings and for all panels. `read` gets
/// the results of the panels of a table, `add` puts those of a panel into its row.
template <class Read, class Add>
Status print_tables(Chapter& chapter, Table table, Read&& read, Add&& add) {
    // A reference, not a copy: the `read` callbacks take wave, heading and period from
    // chapter.page, so both must look at the same object.
    Page& page = chapter.page;
    PanelRow row;
    return each_heading(page, Waves::solved, [&] {
        for (const PanelSide& side : chapter.panels) {
            // Read once for a side, ahead of its rows. `add` can't fail and relies on the results
            // being there.
            if (Status s = read(side); s.failed()) return s;
            // `table` came by value, so the title can change from side to side without touching
            // the caller's table.
            table.title = side.title;
            for (int i = 0; i < int(side.panels.size()); ++i) {
                // The printed number starts at 1, while `i` goes on as an index from 0 into the
                // results.
                row.begin(i + 1, side.panels[i]);
                add(side.panels[i], i, row.reals);
                PRROW(page, table, row.integers, row.reals);
            }
            // The next side has its own title, so its first row must bring title and columns
            // again.
            page.next = Next::title;
        }
        return Status{};
    });
}

/// Complex results of the panels on a side of the hull, `each` for a panel.
Status read_values(Record type, const Page& page, const PanelSide& side, std::size_t each, std::vector<cplx>& values) {
    // The size has to be set before the call, since the span tells PGHYD where the numbers go and
    // how much room there is. With 200 panels and `each` = 3 that makes 600 complex values, and
    // those of panel i start at 3 * i.
    values.resize(each * side.panels.size());
    return PGHYD(Get::record, type, {page.wave, page.heading, side.position, side.body}, reals(std::span(values)));
}

// Accelerations -------------------------------------------------------------------------------------------------------

/// Complex amplitudes of the angular velocity of a body, 1/s for each metre of the wave.
Status read_turning(const Page& page, int body, Vec3c& turning) {
    Vec6c motion;
    if (Status s = PGHYD(Get::record, Record::motions, {page.wave, page.heading, body}, reals(motion)); s.failed())
        return s;
    // A period of 10 s gives 0.628 1/s.
    const real omega = real(2 * std::numbers::pi) / page.period;
    // The factor i omega turns the amplitude of an angle into that of its rate. Rotations are
    // stored times L, hence the division: a stored 0.5 with L = 100 is 0.005 rad, and at 0.628 1/s
    // the result is 0.00314i.
    for (int i = 0; i < 3; ++i) turning[i] = cplx(0, omega) * motion[3 + i] / REACOM(Real::length);
    return {};
}

/// The product of two harmonic motions has a part at double frequency and a mean.
void add_amplitudes(const Vec3c& turning, const Vec3& lever, std::vector<real>& columns) {
    // Made complex only because the cross products below need both sides of the same type.
    const Vec3c r{{lever[0], lever[1], lever[2]}};
    const Vec3c conjugate{{std::conj(turning[0]), std::conj(turning[1]), std::conj(turning[2])}};
    // For a real turning of 0.1 about z and a lever of 10 along x, both parts are -0.05 along x.
    // At phase 0 they add up to -0.1, the full 0.1 * 0.1 * 10 towards the axis.
    const Vec3c twice = cplx(0.5f) * cross(turning, cross(turning, r));
    const Vec3c mean = cplx(0.5f) * cross(turning, cross(conjugate, r));
    for (const cplx& a : twice.a) columns.insert(columns.end(), {a.real(), a.imag()});
    // A mean has no phase, so only the real part counts. The zero keeps the pairs of columns
    // aligned with those above: 6 numbers for each part, 12 in all.
    for (const cplx& a : mean.a) columns.insert(columns.end(), {a.real(), 0});
}

// Appends three components for each phase. The angular velocity is taken at the phase before the
// products are formed, because they are quadratic and can't be scaled by the phase afterwards.
void add_steps(const Vec3c& turning, const Vec3& lever, std::vector<real>& columns) {
    for (real phase : result_phases()) {
        Vec3 w;
        // The phase is in radians. An amplitude of 0.1i at a quarter of a turn gives -0.1.
        for (int i = 0; i < 3; ++i) w[i] = (turning[i] * std::polar(real(1), phase)).real();
        const Vec3 acceleration = cross(w, cross(w, lever));
        columns.insert(columns.end(), acceleration.a.begin(), acceleration.a.end());
    }
}

// The last two numbers of each line are how many integers and reals it takes. The first has room
// for the centre and 6 results, the second for 6 more, which together hold the 12 numbers of
// add_amplitudes.
Table acceleration_table(std::size_t steps) {
    Table table{.title = {},
                .columns = {},
                .lines = {{"(4X,I5,I7,2I4,1X,3(1PE11.3),1X,6(1PE12.4))", 4, 9}, {"(4X,55X,6(1PE12.4))", 0, 6}}};
    if (steps == 0)
        table.columns = {
            "   PI   PANO SET IND   XC         YC         ZC          RE(A1)      IM(A1)       RE(A2)     "
            " .... (DOUBLE FREQUENCY RESPONSE)",
            "                                                         RE(A1)      IM(A1)       RE(A2)     "
            " ....  (MEAN RESPONSE)"};
    else
        table.columns = {
            "   PI   PANO SET IND   XC         YC         ZC          X-STEP1     Y-STEP1     ...         "
            "X-STEP2     ..."};
    // One or two steps give 3 or 6 results, which fit on the first line beside the centre; a
    // second line would have nothing to print. Three steps give 9 and need it.
    if (steps == 1 || steps == 2) table.lines.pop_back();
    return table;
}

}  // namespace

Status print_accelerations(Chapter& chapter) {
    const std::size_t steps = result_phases().size();
    new_page();
    empty_lines(1);
    title("4.5C CENTRIPETAL ACCELERATION");
    title("--------------------------------------------");
    empty_lines(1);
    title("    DISTRIBUTION OF CENTRIPETAL ACCELERATION IN THE PANEL CENTERS.");
    if (steps == 0) {
        title("    SUM- (DOUBLE) FREQUENCY RESPONSE AND MEAN RESPONSE.");
        title("    REAL AND IMAGINARY PARTS OF ALL 3 COMPONENTS (A1,A2,A3).");
    } else {
        title("    RESPONSE AT GIVEN PHASE STEPS");
    }
    // Assigning a whole Page also puts the members that aren't named here back to their defaults,
    // so nothing is left over from the section before.
    chapter.page = {.section = 5, .lines = steps == 0 ? 6 : 5};

    // Shared by the two callbacks below: the first fills it once for a side, as all panels of a
    // body turn alike, and the second combines it with the lever of each panel.
    Vec3c turning;
    return print_tables(
        chapter, acceleration_table(steps),
        [&](const PanelSide& side) { return read_turning(chapter.page, side.body, turning); },
        [&](const PanelLabel& panel, int, std::vector<real>& columns) {
            (steps == 0 ? add_amplitudes : add_steps)(turning, panel.lever, columns);
        });
}

Status print_pressures(Chapter& chapter) {
    begin_section(chapter.page, 5, "4.5 PRESSURE DISTRIBUTION ON THE PANEL MODEL");
    if (LOGCOM(Option::motions_wanted)) {
        title("    PRESSURES FROM BOTH THE RADIATION- AND DIFFRACTION VELOCITY POTENTIALS ARE INCLUDED.");
        title("    NO FLUCUATING HYDROSTATIC PRESSURES DUE TO MOTION ARE INCLUDED.");
        // The count has to keep step with the titles: two lines are printed here and one in the
        // other branch, hence 6 and 5.
        chapter.page.lines = 6;
    } else {
        title("    NO HYDROSTATIC PRESSURES ARE INCLUDED");
        chapter.page.lines = 5;
    }
    const ComplexColumns as_wanted;
    // Stands outside the callbacks, since one fills it for a whole side and the other picks from
    // it panel by panel.
    std::vector<cplx> pressures;
    return print_tables(
        chapter, panel_pressure_table(),
        [&](const PanelSide& side) { return read_values(Record::panel_pressures, chapter.page, side, 1, pressures); },
        [&](const PanelLabel&, int i, std::vector<real>& columns) { as_wanted.add(pressures[i], columns); });
}

// Each panel has three complex components, stored one after the other: the panel with i = 2 takes
// the values 6, 7 and 8.
Status print_velocities(Chapter& chapter) {
    begin_section(chapter.page, 5, "4.5B FLUID VELOCITY ON THE PANEL MODEL");
    // The first line takes the centre and the four numbers of V1, the others four each. A row must
    // therefore bring 3 + 3 * 4 = 15 reals, in the order in which the components are added.
    const Table table{
        .title = {},
        .columns = {"   PI   PANO SET IND   XC         YC         ZC            REAL PART   IMAG.PART    ABS.VALUE   "
                    "PHASE ANGLE(DEG)"},
        .lines = {{"(4X,I5,I7,2I4,1X,3(1PE11.3),' V1',2(1PE12.4),1X,1PE12.4,0PF8.2)", 4, 7},
                  {"(4X,54X,' V2',2(1PE12.4),1X,1PE12.4,0PF8.2)", 0, 4},
                  {"(4X,54X,' V3',2(1PE12.4),1X,1PE12.4,0PF8.2)", 0, 4}}};
    std::vector<cplx> velocities;
    return print_tables(
        chapter, table,
        [&](const PanelSide& side) { return read_values(Record::panel_velocities, chapter.page, side, 3, velocities); },
        [&](const PanelLabel&, int i, std::vector<real>& columns) {
            for (int c = 0; c < 3; ++c) add_amplitude(velocities[3 * i + c], columns);
        });
}

}  // namespace korva
