// What lies around the hull, and what is wanted there: off-body points, panels whose results are wanted, pairs of waves
// of the second order, the free surface.
#include <algorithm>
#include <array>
#include <map>

#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/input/control/transfer.h"
#include "korva/store/limits.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"

namespace korva {

namespace {

// refused is called in either case, so the routine is always named. A failed status is kept as it
// came; one that is neither done nor failed is replaced by what refused returns.
Status failed_in(std::string_view routine, Status s) {
    const Status told = frame::refused({"Called from subroutine " + std::string(routine)});
    return s.failed() ? s : told;
}

/// The name that a TDKIFNAM record gives to a model file.
Status file_name(int number, std::string& name) {
    const ControlRecord& file = control(Card::TDKIFNAM, number);
    if (file.lines.empty()) return record_missing(Card::TDKIFNAM, number);
    // At most 72 characters of the record's first line are taken. A shorter line is taken whole,
    // and nothing is trimmed here.
    name = file.lines.front().substr(0, 72);
    return {};
}

}  // namespace

// Off-body points -----------------------------------------------------------------------------------------------------

Status TRFOBP() {
    const Trace trace("TRFOBP");
    // Set before the first way out, so that the number is 0 also when there are no korvaD2
    // records.
    if (Status s = ININTC(Integer::offbody_surfaces, 0); !s.done()) return s;
    if (count(Card::korvaD2) == 0) return {};
    // This counts records, not points: those that name a file count towards the limit too.
    if (count(Card::korvaD2) > most_points)
        return frame::refused(
            {"The number of specified offbody kinematics points", "exceeds the program limit of $$$$$$ points"},
            {most_points});
    std::vector<real> points;
    for (const ControlRecord& record : controls(Card::korvaD2)) {
        // With field 4 below 1 the record itself holds a point, from field 1 on. Otherwise field 4
        // is the number of a TDKIFNAM record, and field 1 goes to offbody_surfaces. There is room
        // for one file name and one such number, so the last record of this kind wins.
        const int file = record.whole(4);
        if (file < 1) {
            const Vec3 point = record.vector(1);
            points.insert(points.end(), point.a.begin(), point.a.end());
            continue;
        }
        if (Status s = file_name(file, RUNCOM.offbody_surface_file); !s.done()) return failed_in("TRFOBP", s);
        if (Status s = ININTC(Integer::offbody_surfaces, record.whole(1)); !s.done()) return s;
    }
    // A point is three reals: of three records, one of them naming a file, the other two give 6
    // reals and so 2 points. With files only this is 0, and both records below are created without
    // values.
    const int given = int(points.size()) / 3;
    // Pressures and velocities are wanted at the same points, so the two records and the two
    // counts must stay alike.
    for (const Record type : {Record::pressure_points, Record::velocity_points})
        if (Status s = PGHYD(Put::create, type, {1}, points); !s.done()) return failed_in("TRFOBP", s);
    if (Status s = set_all({{Integer::velocity_points, given}, {Integer::pressure_points, given}}); !s.done()) return s;
    return INAR3C(Vector::field_points, {{real(given), 0, 0}});
}

// Panels whose results are wanted -------------------------------------------------------------------------------------

namespace {

/// How a HYDRESLT record names panels.
enum Selection { all_panels = 1, range = 2, list = 3 };

/// Whether a record names a body of the run and, as a range, elements in rising order. If not, says so.
bool can_be_selected(const ControlRecord& record) {
    // The difference is one less than the number of elements, so a range of exactly most_panels
    // still passes. It is taken in long long because two int far apart, such as -2000000000 and
    // 2000000000, would overflow.
    const int body = record.whole(2), first = record.whole(11), last = record.whole(12);
    if (body < 1 || body > INTCOM(Integer::bodies)) {
        frame::issue({"HYDRESLT card: There is no body $$$$"}, {body});
    } else if (record.whole(8) == range && (last < first || static_cast<long long>(last) - first >= most_panels)) {
        frame::issue({"HYDRESLT card: Not a range of elements: $$$$$$$$ to $$$$$$$$"}, {first, last});
    } else {
        return true;
    }
    return false;
}

/// The elements that a record names, each with the two numbers of its superelement and a place for its panel.
std::vector<real> selected_elements(const ControlRecord& record) {
    // An element takes four reals: fields 9 and 10, its number, and -1 in the place for its panel.
    // A range from 5 to 7 thus gives 12 reals. A list in a record of length 14 gives the 4
    // elements in fields 11 to 14; one that ends before field 11 gives none, as max keeps the
    // length from falling below 0.
    constexpr int first_word = 11;
    std::vector<real> elements;
    // The loop relies on can_be_selected, which store_selection calls first, to have limited the
    // length of the range.
    if (record.whole(8) == range)
        for (int e = record.whole(11); e <= record.whole(12); ++e) elements.push_back(real(e));
    else
        elements = record.from(first_word, std::max(record.length() - first_word + 1, 0));
    std::vector<real> entries;
    for (real element : elements) entries.insert(entries.end(), {record(9), record(10), element, -1});
    return entries;
}

// What is stored for a body is the mode, the number of entries, then the entries. A record that
// can_be_selected turns down gives -1, the reason having been told there. A mode outside Selection
// stores nothing and still counts as done.
Status store_selection(const ControlRecord& record) {
    const int body = record.whole(2), mode = record.whole(8);
    if (!can_be_selected(record)) return {-1};
    // The array has one initialiser, so its second value, the number of entries, is 0.
    if (mode == all_panels)
        return PGHYD(Put::create, Record::panel_selections, {body}, std::array<real, 2>{all_panels});
    if (mode != range && mode != list) return {};
    std::vector<real> values{real(mode), 0};
    const bool goes_on = record.whole(3) >= 2;
    // With 2 or more in field 3 the record adds to what is stored for the body. The old content
    // must be read before its release, as it goes into the record that is created anew below.
    if (goes_on && stored_length(Record::panel_selections, {body}) > 0) {
        if (Status s = read_all(Record::panel_selections, {body}, values); !s.done()) return s;
        if (Status s = release(Record::panel_selections, {body}); !s.done()) return s;
    }
    const std::vector<real> entries = selected_elements(record);
    values.insert(values.end(), entries.begin(), entries.end());
    // Counted from the whole length less the two leading values: 14 reals give (14 - 2) / 4 = 3
    // entries.
    values[1] = real((values.size() - 2) / 4);
    return PGHYD(Put::create, Record::panel_selections, {body}, values);
}

}  // namespace

// The records are taken in the order of the input, which matters because one can add to an earlier
// one of its body. Velocities are passed over silently and an unknown type costs only a warning,
// but a selection that can't be stored ends the loop with -1, whatever its own status was.
Status TRFHRS(Findings& found) {
    const Trace trace("TRFHRS");
    for (const ControlRecord& record : controls(Card::HYDRESLT)) {
        if (result_of(record) == PanelResult::velocities) continue;
        if (result_of(record) != PanelResult::on_selected) {
            issue_warning(found,
                          {"HYDRESLT card: Result type not known: $$$$", "Field 4 is 40 for pressures on panels."},
                          {record.whole(4)});
            continue;
        }
        if (Status s = store_selection(record); !s.done()) return failed_in("TRFHRS", {-1});
    }
    return {};
}

// Second order --------------------------------------------------------------------------------------------------------

namespace {

/// Whether a pair is of waves and headings of the run. If not, says so.
bool is_pair_of_run(Card card, const ControlRecord& record) {
    const auto within = [&record](int field, int most) {
        return record.whole(field) >= 1 && record.whole(field) <= most;
    };
    // The number of headings comes from the store, so transfer_headings must have run before.
    const int waves = int(given_waves().size()), headings = INTCOM(Integer::headings);
    if (within(3, waves) && within(4, waves) && within(5, headings) && within(6, headings)) return true;
    frame::issue({std::string(type_of(card).name) + ": There are no waves $$$$ and $$$$ with headings $$$$ and $$$$"},
                 {record.whole(3), record.whole(4), record.whole(5), record.whole(6)});
    return false;
}

/// Stores the pairs of headings of each pair of waves, each of them once: their number, then the pairs. In still water
/// there are none.
Status store_pairs(Card card, Record type) {
    if (given_waves().empty()) return {};
    using Pair = std::pair<int, int>;
    // The key is ordered: waves 1 and 2 are another pair than 2 and 1. Each key becomes one stored
    // record, so its headings are collected from all input records before anything is stored.
    std::map<Pair, std::vector<Pair>> headings_of;
    for (const ControlRecord& record : controls(card)) {
        if (!is_pair_of_run(card, record)) return {-1};
        const Pair waves{place_of_wave(record.whole(3)), place_of_wave(record.whole(4))};
        // A place of 0 means that the wave does not count in this run; its pairs are passed over
        // without an error.
        if (waves.first == 0 || waves.second == 0) continue;
        std::vector<Pair>& pairs = headings_of[waves];
        const Pair headings{record.whole(5), record.whole(6)};
        if (std::ranges::find(pairs, headings) == pairs.end()) pairs.push_back(headings);
    }
    for (const auto& [waves, pairs] : headings_of) {
        // The braces make a list of one value, not a vector of that length. Headings (1, 1) and
        // (1, 2) are stored as 2, 1, 1, 1, 2.
        std::vector<real> values{real(pairs.size())};
        for (const auto& [first, second] : pairs) values.insert(values.end(), {real(first), real(second)});
        if (Status s = PGHYD(Put::create, type, {waves.first, waves.second}, values); !s.done()) return s;
    }
    return {};
}

/// The free-surface model: where its panels come from.
Status store_free_surface() {
    // Both TRF2ND and TRFWDD come here. Whichever is second finds the record and leaves it as it
    // is, without asking for a HYDENVID record again.
    if (stored_length(Record::free_surface, {1, 1}) > 0) return {};
    if (count(Card::HYDENVID) == 0) return record_missing(Card::HYDENVID, 1);
    const ControlRecord& record = controls(Card::HYDENVID).front();
    if (Status s = PGHYD(Put::create, Record::free_surface, {1, 1}, record.from(3, free_surface::words)); !s.done())
        return s;
    if (Status s = ININTC(Integer::free_surface_model, record.whole(4)); !s.done()) return s;
    // With 0 or less in field 5 no file is named, and free_surface_file keeps its value.
    return record.whole(5) > 0 ? file_name(record.whole(5), RUNCOM.free_surface_file) : Status{};
}

Status transfer_second_order() {
    // front needs at least one HYD2POTT record, which TRF2ND makes sure of.
    const ControlRecord& settings = controls(Card::HYD2POTT).front();
    std::vector<int> results;
    for (int field = 14; field <= 19; ++field) results.push_back(settings.whole(field));
    if (Status s = INIARC(IntegerRow::second_order_results, results); !s.done()) return s;
    if (Status s = INIARC(IntegerRow::second_order_modes, std::vector<int>(6, 1)); !s.done()) return s;
    // The two numbers of pairs are those of the input records: repeated pairs, and those that
    // store_pairs passes over, are still in them.
    if (Status s = set_all({{Integer::second_order, 1},
                            {Integer::second_order_radiation, settings.whole(second_field::radiation)},
                            {Integer::second_order_diffraction, settings.whole(second_field::diffraction)},
                            {Integer::sum_waves, settings.whole(second_field::sums)},
                            {Integer::difference_waves, settings.whole(second_field::differences)},
                            {Integer::sum_pairs, count(Card::HYD2WSUM)},
                            {Integer::difference_pairs, count(Card::HYD2WDIF)},
                            {Integer::second_order_members, settings.whole(20)}});
        !s.done())
        return s;
    // Only a setting of listed has the pair records checked and stored; otherwise they are just
    // counted above.
    if (WantedPairs{settings.whole(second_field::sums)} == WantedPairs::listed)
        if (Status s = store_pairs(Card::HYD2WSUM, Record::sum_pairs); !s.done()) return s;
    if (WantedPairs{settings.whole(second_field::differences)} == WantedPairs::listed)
        if (Status s = store_pairs(Card::HYD2WDIF, Record::difference_pairs); !s.done()) return s;
    return store_free_surface();
}

}  // namespace

// Without a HYD2POTT record nothing is set here, not even second_order to 0. Any status that is
// not done comes out as -1.
Status TRF2ND() {
    const Trace trace("TRF2ND");
    if (count(Card::HYD2POTT) == 0) return {};
    const Status s = transfer_second_order();
    return s.done() ? s : failed_in("TRF2ND", {-1});
}

// No record is asked for first, so a missing HYDENVID is an error here unless the free surface is
// already stored.
Status TRFWDD() {
    const Trace trace("TRFWDD");
    const Status s = store_free_surface();
    return s.done() ? s : failed_in("TRFWDD", {-1});
}

}  // namespace korva
