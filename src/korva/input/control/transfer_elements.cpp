// Cards that later steps read one by one: Morison elements and their properties, current, panels tied to members,
// sections.
#include <algorithm>

#include "base/modes.h"
#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/input/control/transfer.h"
#include "korva/input/members/morison_input.h"
#include "korva/store/angles.h"

namespace korva {

namespace {

// The cards get the keys 1, 2, 3 and so on in the order of the input. Later readers need the
// number of cards as well, which transfer_elements stores at the end.
Status store_cards(Card card, Record type, int words) {
    int number = 0;
    for (const ControlRecord& record : controls(card))
        if (Status s = PGHYD(Put::create, type, {++number}, record.from(1, words)); !s.done()) return s;
    return {};
}

Status store_properties() {
    int number = 0;
    for (const ControlRecord& record : controls(Card::korvaB3)) {
        std::vector<real> values = record.from(1, property::words);
        // The property constants count fields from 1, the vector from 0, hence the minus one. Only
        // these two angles are scaled; the other fields are stored as given.
        for (const int angle : {property::inner_angle, property::line_direction})
            values[angle - 1] *= degrees_in_radian;
        if (Status s = PGHYD(Put::create, Record::member_properties, {++number}, values); !s.done()) return s;
    }
    return {};
}

Status store_current() {
    int level = 0;
    for (const ControlRecord& record : controls(Card::korvaD3))
        if (Status s = PGHYD(Put::create, Record::current, {1, ++level}, record.from(1, 4)); !s.done()) return s;
    return {};
}

/// A list of panels tied to a part of a member has any length; it is stored in pieces of 11 behind the same head.
Status store_ties(int& pieces) {
    constexpr int head = 11, most = 11;
    pieces = 0;
    for (const ControlRecord& record : controls(Card::korvaC2)) {
        // Field 5 holds the length of the list. With zero or less the loop does not run and the
        // card leaves no piece.
        const int panels = record.whole(5);
        // A list of 25 panels gives three pieces, starting at 0, 11 and 22, with 11, 11 and 3
        // panels.
        for (int first = 0; first < panels; first += most) {
            std::vector<real> piece = record.from(1, 4);
            // Each piece has 22 words. The resize fills with zeros, so words 5 to 11 of the head
            // and the unused places of a short last piece are 0.
            piece.resize(head + most);
            // The list begins in field 7. In the example the pieces read fields 7 to 17, 18 to 28
            // and 29 to 31.
            const std::vector<real> some = record.from(7 + first, std::min(most, panels - first));
            std::ranges::copy(some, piece.begin() + head);
            // Pieces are numbered through all cards, not afresh for each, so the final number is
            // the count of pieces and may differ from the count of cards.
            if (Status s = PGHYD(Put::create, Record::coupling_cards, {++pieces}, piece); !s.done()) return s;
        }
    }
    return {};
}

// Sections ------------------------------------------------------------------------------------------------------------

/// Unit normal for the code of korvaA6: 1 z, 2 x, 3 y; negative the other way.
Vec3 section_normal(int code) {
    Vec3 normal;
    const int axis = std::abs(code);
    // Maps 1, 2, 3 to the components 2, 0, 1. Code -3 thus sets y to -1. A code outside this range
    // sets no component.
    if (axis >= 1 && axis <= 3) normal[(axis + 1) % 3] = code > 0 ? 1 : -1;
    return normal;
}

/// The numbers under which the sections are stored: those of their mass records, where these are given. The others take
/// what is left.
std::vector<int> section_keys() {
    const std::span<const ControlRecord> cuts = controls(Card::korvaA6);
    const int sections = int(cuts.size());
    std::vector<int> keys(sections);
    // One place more than there are sections, because keys start at 1; place 0 is never used.
    std::vector<bool> taken(sections + 1);
    // A section takes the first free mass card whose field 5 equals its own number. The mark in
    // `taken` lets two sections of the same number get different cards.
    for (int i = 0; i < sections; ++i)
        for (int key = 1; key <= sections; ++key)
            if (const ControlRecord& mass = control(Card::W1SMATRX, key);
                mass.given() && mass(5) == cuts[i](1) && !taken[key]) {
                keys[i] = key;
                taken[key] = true;
                break;
            }
    // Runs only after all matches are made, else a section without mass could take a key that a
    // later one needs. Sections 10, 20, 30 with mass card 1 for 30 and card 2 for 10 get the keys
    // 2, 3, 1.
    for (int& key : keys) {
        if (key != 0) continue;
        // The search always finds a place: there are as many keys as sections, so while one
        // section has none, one key is free.
        key = int(std::find(taken.begin() + 1, taken.end(), false) - taken.begin());
        taken[key] = true;
    }
    return keys;
}

Status store_section(int key, const ControlRecord& cut) {
    std::vector<real> record(section::words);
    record[section::number] = cut(1);
    std::ranges::copy(section_normal(cut.whole(2)).a, record.begin() + section::normal);
    std::ranges::copy(cut.vector(3).a, record.begin() + section::point);
    record[section::extra] = cut(6);
    return PGHYD(Put::create, Record::sections, {key}, record);
}

/// Adds the mass on the side that is kept, and its centre.
Status store_section_mass(int key, const ControlRecord& mass) {
    std::vector<real> record(section::words);
    // A mass card numbered beyond the sections has no stored record, so it must be refused without
    // trying to read one.
    const bool specified = key <= count(Card::korvaA6);
    if (specified)
        if (Status s = PGHYD(Get::record, Record::sections, {key}, record); !s.done()) return s;
    if (!specified || record[section::number] != mass(5))
        return frame::refused({"SECTION $$$$ HAS A MASS MATRIX, BUT IS NOT SPECIFIED."}, {mass.whole(5)});
    // Words up to the end of the point keep what store_section wrote; those behind it start again
    // from zero.
    std::fill(record.begin() + section::point + 3, record.end(), 0.0f);
    const Mat6 m = mass.matrix(8);
    // Guards the division. Without a positive mass no centre is worked out, but the matrix is
    // still stored.
    if (m(0, 0) > 0) {
        using namespace modes;
        // In a rigid body's matrix the coupling terms are mass times lever arm. With a mass of 2
        // and a yaw-sway term of 6 the centre lies at x = 3. The yaw-surge term carries the
        // opposite sign of y.
        const Vec3 centre{{m(yaw, sway) / m(0, 0), -m(yaw, surge) / m(0, 0), m(pitch, surge) / m(0, 0)}};
        std::ranges::copy(centre.a, record.begin() + section::gravity);
    }
    std::ranges::copy(m.a, record.begin() + section::mass);
    return PGHYD(Put::rewrite, Record::sections, {key}, record);
}

/// Which sections cut the panel model and which the Morison model. A dual model is cut as a Morison model.
Status set_section_rows() {
    const int sections = count(Card::korvaA6);
    const bool panel_file = PanelInput{INTCOM(Integer::panel_input)} != PanelInput::elements;
    const bool panels = INTCOM(Integer::panel_model) > 0;
    const bool members = INTCOM(Integer::morison_model) > 0;
    // A panel file is cut in any case. Otherwise coupling cards together with members leave the
    // panel row empty, while both models without such cards each get all sections.
    const bool cuts_panels = panel_file || (panels && !(members && count(Card::korvaC2) > 0));
    std::vector<int> numbers(sections);
    for (int i = 0; i < sections; ++i) numbers[i] = i + 1;
    if (Status s = INIARC(IntegerRow::panel_sections, cuts_panels ? numbers : std::vector<int>{}); !s.done()) return s;
    return INIARC(IntegerRow::morison_sections, members ? numbers : std::vector<int>{});
}

}  // namespace

// The counts are set last, once all cards are stored. For the ties it is the number of pieces that
// store_ties hands back, not the number of cards.
Status transfer_elements() {
    int ties = 0;
    if (Status s = store_cards(Card::korvaB2, Record::generated_rows, GeneratedRow::fields); !s.done()) return s;
    if (Status s = store_properties(); !s.done()) return s;
    if (Status s = store_current(); !s.done()) return s;
    if (Status s = store_ties(ties); !s.done()) return s;
    return set_all({{Integer::property_cards, count(Card::korvaB3)},
                    {Integer::generated_rows, count(Card::korvaB2)},
                    {Integer::current_profiles, count(Card::korvaD3) > 0},
                    {Integer::current_levels, count(Card::korvaD3)},
                    {Integer::couplings, ties}});
}

// All sections must be stored before the first mass, because store_section_mass reads a section's
// record and rewrites it. The keys from section_keys make mass card i find its section under key
// i.
Status transfer_sections() {
    const std::vector<int> keys = section_keys();
    for (std::size_t i = 0; i < keys.size(); ++i)
        if (Status s = store_section(keys[i], controls(Card::korvaA6)[i]); !s.done()) return s;
    for (int i = 1; i <= count(Card::W1SMATRX); ++i) {
        const ControlRecord& mass = control(Card::W1SMATRX, i);
        if (!mass.given()) return record_missing(Card::W1SMATRX, i);
        if (Status s = store_section_mass(i, mass); !s.done()) return s;
    }
    // Reads the model parameters from the option store, so switches and bodies must have been
    // transferred before.
    if (Status s = set_section_rows(); !s.done()) return s;
    return set_all({{Integer::sections, count(Card::korvaA6)}});
}

}  // namespace korva
