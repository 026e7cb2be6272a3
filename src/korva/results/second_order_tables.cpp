// Sections 4.9 and 4.10: forces and panel pressures of pairs of waves, from the results database.
#include <array>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "datamanager/results/results.h"
#include "korva/results/chapter.h"
#include "korva/results/complex_columns.h"
#include "korva/results/pair_pages.h"
#include "korva/results/reference_point.h"
#include "korva/results/vector_tables.h"
#include "korva/store/options.h"
#include "korva/store/pair_numbers.h"
#include "korva/store/report.h"
#include "korva/store/result_cases.h"
#include "korva/store/run_block.h"
#include "korva/subprograms/force_input.h"
#include "korva/subprograms/second_order_results.h"

namespace korva {

namespace {

using datamanager::GRES73;

/// Two waves, each from its heading, and their number in the results database.
struct Pair {
    // Key of the pair in the force groups, as read from WDRESREF.
    int reference = 0;
    std::array<ResultCase, 2> waves{};
};

/// The pairs of the database. Most of its references are single waves.
Status read_pairs(std::vector<Pair>& pairs) {
    constexpr real kind_of_pairs = 2;
    // The second wave has its heading in word 8 and its frequency in word 13, which is why a
    // record of a pair needs at least 14 words.
    constexpr int heading = 6, frequency = 11;  // words of the first wave; those of the second stand two behind
    int records = 0;
    datamanager::References highest;
    // Counts the records and goes back to the first one, so that the loop can read exactly that
    // many in sequence.
    if (datamanager::GNRC73("WDRESREF", records, highest).failed() || datamanager::RSET73("WDRESREF", 1).failed())
        return {-1};
    for (std::vector<real> record; records-- > 0;) {
        if (datamanager::GREC73("WDRESREF", record).failed()) return {-1};
        // The length is tested first, so that word 2 is there to be compared. Records of other
        // kinds are passed over without an error.
        if (record.size() < 14 || record[2] != kind_of_pairs) continue;
        Pair pair{.reference = datamanager::whole(record[1])};
        // The database holds headings and frequencies as values; MATCHD turns them into the
        // numbers of this run. A pair that it can't match ends the reading with a failure, not
        // with a gap in the list.
        for (int i : {0, 1})
            if (MATCHD(Match::both, record[heading + 2 * i], record[frequency + 2 * i], pair.waves[i]).failed())
                return {-1};
        pairs.push_back(pair);
    }
    return {};
}

// Fills in what the page header says of the two waves. Numbers count from 1 and the rows of the
// run block from 0, hence the - 1.
void show_pair(PairPage& page, const Pair& pair) {
    for (int i : {0, 1}) {
        const auto [wave, heading] = pair.waves[i];
        page.waves[i] = wave;
        page.headings[i] = heading;
        page.periods[i] = ARRCOM(RealRow::periods)[wave - 1];
        page.angles[i] = ARRCOM(RealRow::headings_in_degrees)[heading - 1];
    }
}

// Forces --------------------------------------------------------------------------------------------------------------

enum class Method { quadratic, indirect, direct };

// A group of the database and the method that the title names for its forces.
struct ForceGroup {
    const char* name;
    Method method;
};

// QUADRATIC goes in front of the text, the two other methods behind it. The body is named only if
// there are several: a quadratic sum force on body 2 of 3 reads QUADRATIC SECOND-ORDER
// SUM-FREQUENCY FORCES AND MOMENTS FOR BODY  2.
std::string force_title(PairKind kind, Method method, int body) {
    std::string text = kind == PairKind::sum ? "SECOND-ORDER SUM-FREQUENCY FORCES AND MOMENTS"
                                             : "SECOND-ORDER DIFFERENCE-FREQUENCY FORCES AND MOMENTS";
    if (method == Method::quadratic)
        text = "QUADRATIC " + text;
    else
        text += method == Method::indirect ? " BY INDIRECT METHOD" : " BY DIRECT METHOD";
    return INTCOM(Integer::bodies) > 1 ? text + records::format("(A,I3)", " FOR BODY", body) : text;
}

/// A positive status: there is none.
Status read_force(const char* group, int body, int reference, Vec6c& force) {
    std::array<real, 16> record{};
    if (Status s = GRES73(group, {body, reference}, record); !s.done()) return s;
    // The record has four words in front of the force, then six complex components as 12 reals.
    std::copy_n(record.begin() + 4, 12, reals(force).begin());
    // The shift to the reference point works on dimensional values, so it has to come before the
    // division below.
    force = force_at_reference(Form::dimensional, force);
    // Forces are divided by density * gravity * length, moments by one length more. With density
    // 1000, gravity 10 and length 100 that is 1e6 for components 1 to 3 and 1e8 for 4 to 6.
    const real unit = REACOM(Real::density) * REACOM(Real::gravity) * REACOM(Real::length);
    for (int d = 0; d < 6; ++d) force[d] /= d < 3 ? unit : unit * REACOM(Real::length);
    return {};
}

void print_force(PairKind kind, Method method, int body, const Vec6c& force) {
    // The length of the title changes with kind, method and body, so it is made first and the line
    // under it is cut to the same length.
    const std::string text = force_title(kind, method, body);
    empty_lines(method == Method::direct ? 1 : 2);
    print_file().write("(5X,A)", text);
    print_file().write("(5X,A)", std::string(text.size(), '-'));
    print_components(force, char(Vector6::force), IARCOM(IntegerRow::second_order_modes));
    empty_lines(1);
}

/// `whole` is the method of the forces that hold all parts.
Status print_pair_forces(PairPage& page, const Pair& pair, Method whole) {
    const bool sum = page.kind == PairKind::sum;
    // Compares the waves and not the headings, so two headings of one period count as the same
    // period too.
    const bool same_period = pair.waves[0].wave == pair.waves[1].wave;
    // The mean force of a wave with itself is that of the first order.
    if (!sum && same_period) whole = Method::quadratic;
    // `whole` changes only the title of the first group, not which group is read. For the
    // difference of wave 3 with wave 3, W2EXFDIF is therefore headed QUADRATIC, while the other
    // two groups keep their own methods.
    const ForceGroup groups[] = {{sum ? "W2EXFSUM" : "W2EXFDIF", whole},
                                 {sum ? "W2EXISUM" : "W2EXIDIF", Method::indirect},
                                 {sum ? "W2EXDSUM" : "W2EXDDIF", Method::direct}};
    // Counts over groups and bodies together. Five forces get a header before the first, second
    // and fourth, where the count is 0, 1 and 3.
    int printed = 0;
    for (const auto& [name, method] : groups)
        for (int body = 1; body <= INTCOM(Integer::bodies); ++body) {
            Vec6c force;
            const Status status = read_force(name, body, pair.reference, force);
            if (status.failed()) return {-1};
            // A force that isn't in the database is no error. It isn't counted either, so a pair
            // without forces leaves no empty page.
            if (!status.done()) continue;
            // A page has room for two, the first one for one.
            if (printed == 0 || printed % 2 == 1)
                PRHED2(page, printed == 0 ? PairHeader::framed : PairHeader::continued);
            print_force(page.kind, method, body, force);
            ++printed;
        }
    return {};
}

Status print_forces(std::span<const Pair> pairs) {
    new_page();
    title("4.9 GLOBAL SECOND-ORDER HYDRODYNAMIC RESULTS", '-');
    empty_lines(1);
    // Settled once for the whole section, from the options of the second-order run.
    const Method whole = uses_direct_force(choose_options(ForceRun::second)) ? Method::direct : Method::indirect;
    PairPage page{.section = 9, .lines = -1};
    // All pairs come with their sums first, then all again with their differences.
    for (PairKind kind : {PairKind::sum, PairKind::difference}) {
        page.kind = kind;
        for (const Pair& pair : pairs) {
            show_pair(page, pair);
            if (Status s = print_pair_forces(page, pair, whole); s.failed()) return s;
        }
    }
    return {};
}

// Pressures -----------------------------------------------------------------------------------------------------------

/// Prints the pressures of pairs of waves on all panels that have a record.
class PressureTables {
public:
    explicit PressureTables(const Chapter& chapter) : chapter_(chapter) {}

    Status print(PairPage& page, const char* group, const Pair& pair) {
        const auto& [a, b] = pair.waves;
        // Pressures have a key of their own, made from the two headings and the two waves; the
        // number that the forces go by isn't used here.
        const int reference = GETA4D(a.heading, b.heading, a.wave, b.wave);
        page.next = Next::new_page;
        for (const PanelSide& side : chapter_.panels) {
            table_.title = side.title;
            if (Status s = print(page, group, reference, side); s.failed()) return s;
            // As long as no row has come out, `next` stays at new_page, so a side without records
            // doesn't use up the start of the page. After the first rows a further side needs its
            // title alone.
            if (page.next != Next::new_page) page.next = Next::title;
        }
        return {};
    }

private:
    const Chapter& chapter_;
    Table table_ = panel_pressure_table();
    ComplexColumns as_wanted_;
    // Kept between panels to save an allocation for every row.
    std::vector<real> row_;

    Status print(PairPage& page, const char* group, int reference, const PanelSide& side) {
        // Pressures are divided by density * gravity / length: 1000 * 10 / 100 gives 100.
        const real unit = REACOM(Real::density) * REACOM(Real::gravity) / REACOM(Real::length);
        for (int i = 0; i < int(side.panels.size()); ++i) {
            std::array<real, 10> record{};
            // Panels are numbered through image after image. With 500 panels, the first panel of a
            // side that has image 2 and first 20 is 500 + 20 + 1 = 521.
            const int number = (side.image - 1) * INTCOM(Integer::panels) + side.first + i + 1;
            const Status status = GRES73(group, {reference, number}, record);
            if (status.failed()) return {-1};
            // A panel without a record gets no row. The printed number i + 1 still counts it, so
            // gaps in the table show which ones are absent.
            if (!status.done()) continue;
            const PanelLabel& panel = side.panels[i];
            // The coordinates of the centre come first; the columns of the complex pressure are
            // added behind them.
            row_.assign(panel.centre.a.begin(), panel.centre.a.end());
            as_wanted_.add(cplx(record[5], record[6]) / unit, row_);
            const int numbers[] = {i + 1, panel.element, panel.superelement, panel.occurrence};
            PRROW2(page, table_, numbers, row_);
        }
        return {};
    }
};

Status print_pressures(const Chapter& chapter, std::span<const Pair> pairs) {
    PressureTables tables(chapter);
    PairPage page{.section = 10};
    for (PairKind kind : {PairKind::sum, PairKind::difference}) {
        const char* group = kind == PairKind::sum ? "W2PANSUM" : "W2PANDIF";
        int records = 0;
        datamanager::References highest;
        const Status status = datamanager::GNRC73(group, records, highest);
        if (status.failed()) return {-1};
        // A kind without records is passed over, so a run may have pressures for sums and none for
        // differences.
        if (!status.done() || records == 0) continue;
        // No lines yet means that the section hasn't begun. Its heading waits for the first kind
        // with records, so a run without pressures has no empty section 4.10.
        if (page.lines == 0) {
            new_page();
            title("4.10 SECOND-ORDER PRESSURE DISTRIBUTION ON THE PANEL MODEL", '-');
            empty_lines(1);
            title("    NO HYDROSTATIC PRESSURES ARE INCLUDED");
            page.lines = 5;
        }
        page.kind = kind;
        for (const Pair& pair : pairs) {
            show_pair(page, pair);
            if (Status s = tables.print(page, group, pair); s.failed()) return s;
        }
    }
    return {};
}

}  // namespace

Status OUT2ND(const Chapter& chapter) {
    if (!LOGCOM(Option::second_order)) return {};
    if (datamanager::SRES73(results_file, results_file).failed() || datamanager::CSEL73(results_selection).failed())
        return {-1};
    // From here on a failure is kept in `status` and not returned at once, because RSEL73 has to
    // follow the selection made above whatever happens between.
    std::vector<Pair> pairs;
    Status status = read_pairs(pairs);
    if (!status.failed()) status = print_forces(pairs);
    if (!status.failed()) status = print_pressures(chapter, pairs);
    // A failure of RSEL73 outweighs the earlier status, which is -1 or success.
    return datamanager::RSEL73().failed() ? Status{-1} : status;
}

}  // namespace korva
