/*
 * Ties panels to parts of Morison elements as the korvaC2 cards say, and stores the ties as
 * coupling records. Panels and members are read first into lookup tables; then the cards are taken
 * one by one, and cards for the same part are gathered in one coupling. The couplings are stored
 * and their mirror images tied by DUAMOR, after which pressure areas whose load the panels now
 * have are marked as left out. The last step reports panels that are not tied exactly once.
 * Mistakes on cards go to the error list and do not fail the status.
 */
#include "korva/input/members/coupling_input.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <tuple>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"

namespace korva {

namespace {

using datamanager::whole;

const std::string mark = "*** ERROR IN COUPLING: ";

/// A piece of a korvaC2 card; words count from 1.
struct CouplingCard {
    std::array<real, 22> words{};

    int operator[](int n) const { return whole(words[n - 1]); }
};

/// The panels of one occurrence of a superelement, or of a panel file: 0, 0.
using Occurrence = std::pair<int, int>;

struct Panel {
    Occurrence from;
    int number = 0;  ///< of its element; of a panel file its place
    // Ties to this panel from the cards taken so far; check_panels() accepts 1 and reports other
    // counts.
    int uses = 0;
};

struct Coupled {
    MemberPart part;
    // Record numbers, which count from 1: panel k is panels_[k - 1].
    std::vector<int> panels;
};

class Couplings {
public:
    explicit Couplings(Findings& found) : errors_(found) {}

    Status run() {
        if (Status s = read_panels(); !s.done()) return s;
        if (Status s = read_members(); !s.done()) return s;
        for (int c = 1; c <= INTCOM(Integer::couplings); ++c) {
            CouplingCard card;
            if (Status s = PGHYD(Get::record, Record::coupling_cards, {c}, card.words); !s.done()) return s;
            // A wrong format ends the work with a done status: nothing is stored, not even from
            // the cards taken before, and the panels are not checked.
            if (!has_sound_format(card, c)) return {};
            take(card, c);
        }
        if (Status s = store(); !s.done()) return s;
        if (Status s = leave_ends_to_panels(); !s.done()) return s;
        check_panels();
        return {};
    }

private:
    ErrorList errors_;
    std::vector<Panel> panels_;
    std::map<std::pair<Occurrence, int>, std::vector<int>> panels_of_element_;
    std::set<Occurrence> occurrences_;
    std::map<int, int> members_;  ///< key of the first element with a number
    std::vector<MemberPart> parts_;
    std::vector<Coupled> couplings_;
    std::map<std::pair<int, int>, std::size_t> coupling_of_;  ///< by element and part

    Status read_panels() {
        for (int i = 1; i <= INTCOM(Integer::panels); ++i) {
            std::array<real, panel_element::words> words;
            if (Status s = PGHYD(Get::record, Record::panel_elements, {i}, words); !s.done()) return s;
            const Occurrence from{whole(words[panel_element::superelement]), whole(words[panel_element::occurrence])};
            // A panel without an element number goes by its place: panel 7 with number 0 is found
            // as 7.
            const int element = whole(words[panel_element::number]), number = element > 0 ? element : i;
            panels_.push_back({from, number});
            panels_of_element_[{from, number}].push_back(i);
            occurrences_.insert(from);
        }
        return {};
    }

    Status read_members() {
        for (int element = 1; element <= INTCOM(Integer::members); ++element) {
            Member member;
            if (Status s = MDELEM(element, member); !s.done()) return s;
            // When a number occurs twice, emplace() keeps the first element, and cards refer to
            // that one.
            members_.emplace(member.number, element);
        }
        return all_parts("DUADAT: Error from ", parts_);
    }

    // Cards -----------------------------------------------------------------------------------------------------------

    /// False: the cards have another format, and no more of them are read.
    bool has_sound_format(const CouplingCard& card, int c) {
        if (card[1] == 0) return true;  // take() tells
        const std::string format = mark + "CHECK FORMAT ON C2 CARD PAIR NO" + number(c, 5);
        if (!LOGCOM(Option::panels_by_superelement) && (card[3] > 0 || card[4] > 0)) {
            errors_.summary({format, "          ACCORDING TO THE FORMAT SPECIFICATION POSITION ",
                             "          3 AND 4 ON CARD SHALL BE BLANK WHEN S-S MODEL IS READ FROM C1-CARDS.",
                             "          NO MORE C2 CARDS ARE READ."});
            return false;
        }
        // Indices 7 to 10 are positions 8 to 11 of the card; the end of the range is not included.
        if (std::any_of(card.words.begin() + 7, card.words.begin() + 11, [](real word) { return word > 0; })) {
            errors_.summary({format,
                             "          ACCORDING TO THE FORMAT SPECIFICATION POSITION FROM 8 TO 11 MUST BE BLANK ON "
                             "THE FIRST CARD.",
                             "          NO MORE CARDS ARE READ."});
            return false;
        }
        return true;
    }

    void take(const CouplingCard& card, int c) {
        const std::optional<MemberPart> part = find_part(card, c);
        if (!part) return;
        // A second card for the same part gets the index of the first one, so its panels are
        // appended there. The size is taken before push_back() and is therefore the index of the
        // new entry.
        const auto [place, is_new] = coupling_of_.try_emplace({part->member, part->part}, couplings_.size());
        // The coupling is entered before its panels are looked for, so one that finds none is
        // still stored, with a count of 0.
        if (is_new) couplings_.push_back({*part, {}});
        Coupled& coupling = couplings_[place->second];

        // Positions 3 and 4 left at 0 stand for the panels of a panel file.
        const Occurrence from{card[3], card[4]};
        if (!occurrences_.contains(from)) {
            errors_.error({mark + "PANEL MODEL SUPERELEMENT NO" + number(from.first, 5) + " OCCURENCE NO." +
                           number(from.second, 5) + " ON korvaC2 CARD NO." + number(c, 5) + " WAS NOT FOUND"});
            return;
        }
        for (const int element : elements_of(card, c, coupling)) add_panels(coupling, from, element, c);
    }

    std::optional<MemberPart> find_part(const CouplingCard& card, int c) {
        if (card[1] == 0) {
            errors_.error(
                {mark + "CHECK FORMAT ON korvaC2 CARD PAIR NO" + number(c, 5) + " - MORISON ELEMENT NUMBER IS MISSING.",
                 "    The problem is most likely due to errors in the Panel to Morison correspondence "
                 "definition"});
            return {};
        }
        // Part number 0 on the card means the first part.
        const int element = card[1], part = std::max(card[2], 1);
        const auto member = members_.find(element);
        if (member == members_.end()) {
            errors_.error({mark + "EXTERNAL MORISON ELEMENT NO." + number(element, 5) + " ON korvaC2 CARD PAIR NO." +
                           number(c, 5) + " NOT FOUND."});
            return {};
        }
        MemberPart found;
        // MDSLEM is asked with the key of the element, not with the number on the card. A status
        // other than done is taken to mean that the part does not exist.
        if (!MDSLEM(member->second, part, found).done()) {
            errors_.error({mark + "SUBELEMENT NUMBER" + number(part, 5) + " OF MORISON ELEMENT NUMBER" +
                           number(element, 5) + " DO NOT EXIST."});
            return {};
        }
        // Types not listed, such as point masses and moorings, cannot be tied to panels.
        switch (found.type) {
            case MemberType::volume:
            case MemberType::tube:
            case MemberType::dry:
            case MemberType::pressure_area:
                return found;
            default:
                errors_.error({mark + "MORISON ELEMENT NO." + number(element, 5) + " ON korvaC2 CARD NO" +
                               number(c, 5) + " IS ILLEGAL ELEMENT TYPE FOR COUPLING."});
                return {};
        }
    }

    /// The elements of the panel model that a card names: a range, or a list that ends with 0.
    std::vector<int> elements_of(const CouplingCard& card, int c, const Coupled& coupling) {
        std::vector<int> elements;
        // A number at position 5 selects the range, and the list from position 12 on is then not
        // read.
        if (card[5] != 0) {
            // The division below drops the remainder: first 10, step 5, last 22 gives 17 / 5 = 3
            // elements, 10, 15 and 20. A negative step counts down: first 20, step -5, last 10
            // gives -15 / -5 = 3 elements, 20, 15 and 10.
            const int first = card[5], step = card[6], last = card[7];
            if (step == 0)
                errors_.error({mark + "CHECK FORMAT ON C2 CARD PAIR NO" + number(c, 8),
                               "          ACCORDING TO THE FORMAT SPECIFICATION THEN PANEL NUMBER INCREMENT IS ZERO."});
            else
                for (int i = 0; i < (last - first + step) / step; ++i) elements.push_back(first + i * step);
            return elements;
        }
        for (int n = 12; n <= 22 && card[n] != 0; ++n) elements.push_back(card[n]);
        // An empty list is an error just when the part has no panels from earlier cards, so a
        // further card for the same part may be empty.
        if (elements.empty() && coupling.panels.empty())
            errors_.error({mark + "NO PANELS ARE DEFINED ON korvaC2 CARD NO." + number(c, 5),
                           "          FOR MORISON ELEMENT NO." + number(coupling.part.number, 5) + ", SUBELEMENT NO" +
                               number(coupling.part.part, 5) + " AND PANEL MODEL SUPERELEMENT NO" + number(card[3], 5) +
                               ", OCCURENCE NO." + number(card[4], 5)});
        return elements;
    }

    /// An element that was cut at the water has several panels: all belong to it.
    void add_panels(Coupled& coupling, const Occurrence& from, int element, int c) {
        const auto found = panels_of_element_.find({from, element});
        if (found == panels_of_element_.end()) {
            errors_.error({mark + "PANEL NO." + number(element, 5) + " FROM SUPERELEMENT NO" + number(from.first, 5) +
                           ", OCCURENCE NO." + number(from.second, 5) + ", ON korvaC2 CARD NO." + number(c, 5) +
                           " WAS NOT FOUND"});
            return;
        }
        // Each tie is counted, so an element that is named on two cards leaves its panels with 2
        // uses, which check_panels() reports.
        for (const int panel : found->second) {
            coupling.panels.push_back(panel);
            ++panels_[panel - 1].uses;
        }
    }

    // Results ---------------------------------------------------------------------------------------------------------

    Status store() {
        const MemberPlaces places(parts_);
        int key = 0;
        for (const Coupled& coupling : couplings_) {
            // An excess is reported, and the record keeps the first most_ties panels. Words that
            // are not filled stay 0.
            const std::size_t count = std::min<std::size_t>(coupling.panels.size(), most_ties);
            if (coupling.panels.size() > count)
                errors_.error({mark + "MORE THAN" + number(most_ties, 5) + " PANELS IS COUPLED TO SUBELEMENT NO." +
                               number(coupling.part.part, 5) + " OF MORISON ELEMENT NO." +
                               number(coupling.part.number, 5)});
            std::array<real, coupling::words> record{};
            record[coupling::count] = real(count);
            std::copy_n(coupling.panels.begin(), count, record.begin() + coupling::panels);
            if (Status s = PGHYD(Put::create, Record::coupling, {++key}, record); !s.done()) return s;
            if (Status s = DUAMOR(key, coupling.part, places, errors_); !s.done()) return s;
        }
        // Until now this integer was the number of cards; from here on it is the number of
        // couplings. Five cards for three parts leave 3. run() has finished its loop over the
        // cards by this time.
        return ININTC(Integer::couplings, key);
    }

    /// The panels have the pressure on an end that they are tied to, or that closes a tube that they are tied to.
    Status leave_ends_to_panels() {
        // The parts are read again because the copies from read_members() are older than the ties,
        // and is_dual() has to show these.
        if (Status s = all_parts("DUADAT: Error from ", parts_); !s.done()) return s;
        std::multimap<int, Vec3> tubes;  ///< with panels: from a node into the tube
        Member member;
        for (const MemberPart& p : parts_) {
            if (!p.is_dual() || (p.type != MemberType::tube && p.type != MemberType::dry)) continue;
            if (Status s = MDELEM(p.member, member); !s.done()) return s;
            // A tube with one part enters both of its ends, with opposite directions. In a longer
            // one the inner parts enter nothing.
            if (p.part == 1) tubes.emplace(member.nodes[0], p.axis());
            if (p.part == member.parts) tubes.emplace(member.nodes[1], -p.axis());
        }
        for (const MemberPart& end : parts_) {
            if (end.type != MemberType::pressure_area) continue;
            if (Status s = MDELEM(end.member, member); !s.done()) return s;
            const auto [first, last] = tubes.equal_range(member.nodes[0]);
            // For axes of unit length, 0.9 is the cosine of about 26 degrees. A brace at 45
            // degrees gives 0.71 and is not closed by the end. A tube that leaves on the other
            // side gives a negative product and does not count either.
            constexpr real along = 0.9f;  // braces meet a tube at a larger angle
            const bool closes = std::any_of(
                first, last, [&](const auto& from_node) { return dot(from_node.second, end.axis()) > along; });
            if (!end.is_dual() && !closes) continue;
            std::array<real, part::words> words;
            const Keys keys{end.member, end.part};
            // The whole record is read and written back, so that no word but left_out changes.
            if (Status s = PGHYD(Get::record, Record::member_parts, keys, words); !s.done()) return s;
            words[part::left_out] = -1;
            if (Status s = PGHYD(Put::rewrite, Record::member_parts, keys, words); !s.done()) return s;
        }
        return {};
    }

    void check_panels() {
        std::size_t total = 0;
        // The sum counts ties, not panels: of 10 panels, one tied twice and one not at all still
        // give 10. The note is then absent, but the loop below reports both panels.
        for (const Coupled& coupling : couplings_) total += coupling.panels.size();
        if (total != panels_.size())
            errors_.note({mark.substr(0, mark.size() - 1) + number(int(total), 5) + " OF" +
                          number(int(panels_.size()), 5) + " DEFINED BASIC PANELS ARE COUPLED TO THE MORISON MODEL"});
        for (const Panel& panel : panels_) {
            if (panel.uses == 1) continue;
            errors_.error({mark + "PANEL NO" + number(panel.number, 5) + " OF SUPERLEMENT NO." +
                               number(panel.from.first, 5) + ", OCCURENCE NO." + number(panel.from.second, 5),
                           panel.uses == 0
                               ? "          IS NOT COUPLED TO THE MORISON MODEL."
                               : "          IS COUPLED" + number(panel.uses, 5) + " TIMES TO THE MORISON MODEL."});
        }
    }
};

}  // namespace

Status DUADAT(Findings& found) {
    const Trace trace("DUADAT");
    const Status status = Couplings(found).run();
    return status.done() ? status : frame::called_from("DUADAT", status);
}

}  // namespace korva
