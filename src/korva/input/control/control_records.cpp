/*
 * Keeps the control records in one list per type of card and answers questions about them. The
 * lists are shared by the whole program: ACDTAB empties them, store fills them, and rewrite and
 * leave_out change them later, so a reader sees whatever the last of these left. Lookups go
 * through controls and control, which gives an empty record instead of failing if nothing fits.
 * The functions further down combine several records into one answer and settle which type of
 * record goes first where two tell the same thing.
 */
#include "korva/input/control/control_records.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "datamanager/results/results.h"

namespace korva {

namespace {

// The place in this table is the number of the card: all_records has its size and is indexed by
// int(card), so a new Card needs an entry here at the same place.
constexpr std::array<CardType, 46> types{{
    {"IKORVA", 20},   {"TEXT", 40},     {"DATE", 40},     {"korvaA1", 20},  {"korvaA2", 20},  {"korvaA3", 20},
    {"korvaA4", 20},  {"korvaA5", 20},  {"korvaA6", 20},  {"korvaA7", 20},  {"korvaA8", 20},  {"korvaA9", 20},
    {"korvaB2", 20},  {"korvaB3", 20},  {"korvaC2", 20},  {"korvaD1", 20},  {"korvaD2", 20},  {"korvaD3", 20},
    {"HYDDMP", 20},   {"HYDREST", 20},  {"HYDPOTT", 20},  {"HYDWAVE", 20},  {"HYDLIF", 20},   {"HYDMOTI", 22},
    {"HYDSTRID", 21}, {"HYDMODID", 22}, {"W1MATRIX", 21}, {"TDKIFNAM", 41}, {"HYDCRDM", 20},  {"HYDGLPR", 20},
    {"HYDRESLT", 22}, {"HYDDUMP", 20},  {"HYDCROLL", 20}, {"HYDSROLL", 20}, {"HYDBROLL", 20}, {"WMORCON", 20},
    {"HYD2POTT", 21}, {"HYD2WSUM", 21}, {"HYD2WDIF", 21}, {"HYDENVID", 21}, {"HYDDIR", 21},   {"WZEBOPT", 21},
    {"HYDTDENS", 21}, {"D4", 20},       {"IEND", 20},     {"W1SMATRX", 21},
}};

// Spans and references from controls and control point into these vectors. Adding or clearing
// records of a card can make them invalid, so they must not be kept across store, rewrite or
// leave_out.
std::array<std::vector<ControlRecord>, types.size()> all_records;
const ControlRecord no_record;

/// Where the keys of a card begin. All but one of these types tell their length before them.
int first_key(Card card) { return card == Card::HYDMOTI ? 1 : 2; }

}  // namespace

std::span<const CardType> ACDTYP() { return types; }

int ControlRecord::whole(int n) const { return datamanager::whole((*this)(n)); }

std::vector<real> ControlRecord::from(int first, int count) const {
    std::vector<real> values(count);
    for (int i = 0; i < count; ++i) values[i] = (*this)(first + i);
    return values;
}

Mat6 ControlRecord::matrix(int first) const {
    Mat6 m;
    for (int i = 0; i < 36; ++i) m[i] = (*this)(first + i);
    return m;
}

std::span<const ControlRecord> controls(Card card) { return all_records[int(card)]; }

// For cards without keys, first is the place in the list, counted from 1. Otherwise it is the
// first key, and second is compared only if the card has two. The first match is returned.
const ControlRecord& control(Card card, int first, int second) {
    const std::span<const ControlRecord> records = controls(card);
    const int keys = type_of(card).keys();
    if (keys == 0) return first >= 1 && first <= int(records.size()) ? records[first - 1] : no_record;
    const int key = first_key(card);
    for (const ControlRecord& record : records)
        if (record.whole(key) == first && (keys == 1 || record.whole(key + 1) == second)) return record;
    return no_record;
}

// Changes the first record only, and creates it if there is none. Missing fields before the new
// one become 0. Fields count from 1, so 0 is not allowed.
void rewrite(Card card, int field, real value) {
    std::vector<ControlRecord>& records = all_records[int(card)];
    if (records.empty()) records.emplace_back();
    std::vector<real>& fields = records.front().fields;
    if (int(fields.size()) < field) fields.resize(field);
    fields[field - 1] = value;
}

void leave_out(Card card) { all_records[int(card)].clear(); }

void ACDTAB() {
    for (auto& records : all_records) records.clear();
}

// Refuses a record whose keys are already there and keeps the earlier one; the caller learns it
// from false. Cards without keys may repeat.
bool store(Card card, ControlRecord record) {
    // Sets of results are lists that go on from record to record, and are read one after the other.
    const bool by_key = type_of(card).keys() > 0 && card != Card::HYDRESLT;
    const int key = first_key(card);
    if (by_key && control(card, record.whole(key), record.whole(key + 1)).given()) return false;
    all_records[int(card)].push_back(std::move(record));
    return true;
}

PanelInput panel_input() {
    // The highest number in field 3 over all bodies decides. Unless it stands for one of the two
    // inputs from a file, the panels come from elements.
    int highest = 1;
    for (const ControlRecord& model : controls(Card::HYDMODID)) highest = std::max(highest, model.whole(3));
    const PanelInput given{highest};
    const bool from_file = given == PanelInput::panel_file || given == PanelInput::with_extra_panels;
    return from_file ? given : PanelInput::elements;
}

Mat4 placement_in(const ControlRecord& record) {
    Mat4 matrix;
    for (int i = 0; i < 16; ++i) matrix[i] = record(8 + i);
    // The last element is set first and then left out of the test, so a record without any
    // placement still counts as left out and gives the identity instead of a matrix that puts all
    // points at the origin.
    matrix(3, 3) = 1;
    const bool left_out = std::all_of(matrix.a.begin(), matrix.a.end() - 1, [](real element) { return element == 0; });
    return left_out ? Mat4::identity() : matrix;
}

Mat4 body_placement(const ControlRecord& body) {
    const Mat4 m = placement_in(body);
    Mat4 upright = Mat4::identity();
    for (int i = 0; i < 3; ++i) upright(i, 3) = m(i, 3);
    // Dividing by the horizontal length of the x axis takes out the trim: heading 30 and trim 10
    // degrees give 0.853 and 0.492, level 0.985, and so 0.866 and 0.5. The second column is built
    // from the first, which also drops a mirroring. With a vertical x axis there is no heading,
    // and the turn stays 0.
    if (const real level = std::hypot(m(0, 0), m(1, 0)); level > 0) {
        upright(0, 0) = upright(1, 1) = m(0, 0) / level;
        upright(1, 0) = m(1, 0) / level;
        upright(0, 1) = -upright(1, 0);
    }
    return upright;
}

bool is_mass_of_body_1(const ControlRecord& matrix) {
    return kind_of(matrix) == GivenMatrix::mass && matrix.whole(matrix_field::moving_body) == 1 &&
           matrix.whole(matrix_field::feeling_body) == 1;
}

real given_length() {
    const ControlRecord& body = control(Card::HYDSTRID, 1);
    return body.given() ? body(3) : control(Card::korvaA2)(1);
}

WaveOnMembers wave_on_members() {
    const WaveOnMembers wave{control(Card::korvaD1).whole(step_field::wave)};
    // WMORCON puts the diffracted wave in place of the chosen one, but keeps whether it reaches
    // the surface.
    if (control(Card::WMORCON).whole(1) != 1) return wave;
    return reaches_surface(wave) ? WaveOnMembers::diffracted_to_surface : WaveOnMembers::diffracted;
}

std::vector<GivenWave> given_waves() {
    std::vector<GivenWave> waves;
    // One korvaA5 is enough to leave out all HYDWAVE; the two are never mixed.
    for (const ControlRecord& wave : controls(Card::korvaA5)) waves.push_back({.value = wave(1), .amplitude = wave(3)});
    if (!waves.empty()) return waves;
    for (const ControlRecord& wave : controls(Card::HYDWAVE))
        waves.push_back({wave.whole(2), wave(3), wave(4), WaterDepth{wave.whole(5)}});
    return waves;
}

std::vector<GivenHeading> given_headings() {
    std::vector<GivenHeading> headings;
    for (const ControlRecord& sea : controls(Card::HYDDIR)) headings.push_back({sea(3), sea(4), sea.whole(5)});
    if (!headings.empty()) return headings;
    for (const ControlRecord& heading : controls(Card::korvaA4)) headings.push_back({heading(1), heading(2), 0});
    return headings;
}

std::vector<real> ACDDIR() {
    constexpr int most_stepped = 100, most_listed = 9;
    const ControlRecord& record = control(Card::korvaD1);
    std::vector<real> angles;
    if (!record.given()) return angles;
    // Steps 4 from 0 by 0.5 give 0, 0.5, 1 and 1.5. A negative number of steps gives no angles.
    if (const int steps = std::min(record.whole(step_field::steps), most_stepped); steps != 0) {
        for (int i = 0; i < steps; ++i)
            angles.push_back(record(step_field::first_phase) + real(i) * record(step_field::phase_step));
        return angles;
    }
    const auto listed = [&record](std::size_t i) { return record(step_field::first_phase + int(i)); };
    // The first angle is taken even if it is 0; after it a 0 ends the list. Fields 0, 1.57, 3.14,
    // 0 give three angles.
    angles.push_back(listed(0));
    while (angles.size() < most_listed && listed(angles.size()) != 0) angles.push_back(listed(angles.size()));
    return angles;
}

}  // namespace korva
