// Morison elements from the finite-element model: its beams of two nodes and its point masses.
#include <algorithm>
#include <map>
#include <set>
#include <tuple>

#include "frame/messages.h"
#include "interfacefile/element_types.h"
#include "interfacefile/model.h"
#include "interfacefile/properties.h"
#include "interfacefile/record_lookups.h"
#include "korva/input/error_list.h"
#include "korva/input/members/morison_input.h"
#include "korva/store/body_axes.h"
#include "korva/store/limits.h"
#include "korva/store/model_databases.h"
#include "korva/store/options.h"

namespace korva {

namespace {

// Other element types of the beam family give no member: take_element() counts them as illegal,
// the same as elements that are no beams.
constexpr int two_node_beam = 15;

/// One walk through the model.
class MemberReader {
public:
    MemberReader(MorisonInput& model, ErrorList& errors) : model_(model), errors_(errors) {}

    // The cards come first, because take_element() looks up the section of a beam in beam_types_.
    // axes_ has to be set before the first node is entered, as key_of() and the height test
    // transform with it. A model that is empty or too large does not fail the status: its message
    // goes to the error list.
    Status run() {
        if (Status s = read_cards(); !s.done()) return s;
        if (Status s = GMX9K4(1, Model::morison); !s.done()) return s;
        axes_ = axes_of(Model::morison);
        for (int type = 1; type <= interfacefile::GEOCSE(); ++type) {
            const interfacefile::SuperelementType superelement = interfacefile::GEOSEL(type);
            if (superelement.missing)
                errors_.warning({"  * WARNING: THE FILE OF SUPERELEMENT TYPE" + number(superelement.number, 5) +
                                 " CAN'T BE READ, ITS MORISON ELEMENTS ARE MISSING."});
            for (int occurrence = 1; occurrence <= superelement.occurrences; ++occurrence) {
                // GEOELE, GEONOD and GEOPOM get an index but no superelement, so the occurrence
                // must be made current before take_occurrence() asks for its elements and nodes.
                interfacefile::GEOCUR(type, occurrence);
                if (Status s = take_occurrence(superelement, occurrence); !s.done() || full_) return s;
            }
        }
        comment();
        // The masses of a hull may be all that its model has for us, but drag in a sea needs members.
        const bool may_be_empty = has_other_mass_ && !LOGCOM(Option::linearise_drag);
        // Generated rows count as elements too, though this walk adds none of them to the members.
        // A model with nothing but masses passes when these are not put on members and drag is not
        // linearised.
        if (model_.members.empty() && INTCOM(Integer::generated_rows) == 0 && !may_be_empty)
            errors_.summary({"*** ERROR IN MORISON MODEL: NO MORISON ELEMENT DETECTED! ",
                             "    AT LEAST ONE MORISON ELEMENT SHOULD BE DEFINED. "});
        return {};
    }

private:
    MorisonInput& model_;
    ErrorList& errors_;
    Model axes_{};
    std::map<int, MemberType> beam_types_;  ///< by property number, which is also that of the section
    std::set<int> named_nodes_;             ///< external numbers on korvaB2 cards
    std::set<int> named_properties_;        ///< also on these: their korvaB3 may be meant for them alone
    // Superelement, occurrence and node index lead to the place of the node in model_.nodes,
    // counted from 1. Beams that meet in a node share one entry by this.
    std::map<std::tuple<int, int, int>, int> keys_;
    // Counted by occurrence: a beam without a section, in a superelement that occurs three times,
    // adds three.
    int without_section_ = 0, without_card_ = 0, illegal_ = 0;
    std::vector<int> lost_;        ///< external numbers of beams that are dropped in spite of a card
    std::set<int> sections_;       ///< of all beams
    int under_water_ = 0;          ///< beams without a card there
    bool has_other_mass_ = false;  ///< point masses that a mass model or the input weighs
    bool full_ = false;

    Status read_cards() {
        std::vector<PropertyCard> properties;
        std::vector<GeneratedRow> rows;
        if (Status s = read_property_cards(properties); !s.done()) return s;
        if (Status s = read_generated_rows(rows); !s.done()) return s;
        // Cards of types other than tube and dry are passed over. Of the rest, emplace() keeps the
        // first with a number, so a later one with the same number and another type changes
        // nothing.
        for (const PropertyCard& card : properties)
            if (const MemberType type{card.whole(property::type)}; type == MemberType::tube || type == MemberType::dry)
                beam_types_.emplace(card.whole(property::number), type);
        for (const GeneratedRow& row : rows) {
            named_properties_.insert(row.property);
            for (int i = 0; i < row.count(); ++i)
                for (int end = 0; end < nodes_of(row.type); ++end) named_nodes_.insert(row.node_of(i, end));
        }
        return {};
    }

    Status take_occurrence(const interfacefile::SuperelementType& superelement, int occurrence) {
        MemberInput member{.superelement = superelement.number, .occurrence = occurrence, .from_model = true};
        // Elements come before nodes, so within an occurrence the nodes of beams are entered ahead
        // of those that just have a mass or a card. The member goes by value, so what one element
        // sets does not reach the next.
        for (int e = 1; e <= superelement.elements && !full_; ++e) take_element(e, member);
        for (int n = 1; n <= superelement.nodes && !full_; ++n) {
            if (Status s = take_point_mass(n, member); !s.done()) return s;
            // Nodes on korvaB2 cards are entered even if no beam or mass uses them. The set has
            // their numbers without a superelement, so they are looked for in the first occurrence
            // of one superelement.
            if (superelement.number == model_.superelement && occurrence == 1 &&
                named_nodes_.contains(interfacefile::GEONOD(n).external_number))
                key_of(n, member);
        }
        return {};
    }

    void take_element(int number, MemberInput member) {
        const interfacefile::Element element = interfacefile::GEOELE(number);
        interfacefile::ElementFamily family;
        (void)interfacefile::ELTFAM(element.type, family);
        if (family != interfacefile::ElementFamily::beam) {
            ++illegal_;
            return;
        }
        std::vector<int> sections;
        const bool referred = interfacefile::KIFGF1("GEONO", number, sections).done() && !sections.empty();
        const interfacefile::BeamSection section =
            referred ? interfacefile::GEOSEC(sections[0]) : interfacefile::BeamSection{};
        const auto type = referred ? beam_types_.find(sections[0]) : beam_types_.end();
        const bool has_card = type != beam_types_.end(), legal = element.type == two_node_beam;
        // Sections of dropped beams are noted too, so this stands before the returns below.
        // Otherwise comment() would call a card unused though a beam refers to its number.
        sections_.insert(sections.begin(), sections.end());
        // A beam of another type that also lacks a section is counted once, as illegal. In either
        // count, the beam goes to lost_ if a card has its section number, unless a korvaB2 names
        // that property.
        if (!legal || section.type.empty()) {
            ++(legal ? without_section_ : illegal_);
            if (has_card && !named_properties_.contains(type->first)) lost_.push_back(element.external_number);
            return;
        }
        if (!has_card) {
            ++without_card_;
            const auto height = [this](int node) { return TRFBOD(1, axes_, interfacefile::GEONOD(node).at)[2]; };
            // The sum is negative when the middle of the beam lies below zero: ends at -6 and 4
            // give -2 and count, ends at -3 and 5 give 2 and do not.
            under_water_ += height(element.nodes[0]) + height(element.nodes[1]) < 0;
            return;
        }
        real density = 0;
        // If GEOMAT returns a code other than 0, the beam still becomes a member, with mass 0.
        if (interfacefile::GEOMAT(number, density).code != 0) density = 0;
        member.number = element.external_number;
        member.beam = number;
        member.type = type->second;
        member.property = sections[0];
        member.diameter = std::abs(section.size);
        // This is mass per unit length: an area of 0.05 and a density of 7850 give 392.5.
        member.mass = section.area * density;
        for (const int node : element.nodes) member.nodes.push_back(key_of(node, member));
        add(std::move(member));
    }

    Status take_point_mass(int node, MemberInput member) {
        interfacefile::PointMass point;
        // There are three outcomes: done goes on below, failed goes back to the caller, and a
        // status between them means that there is no mass to take, so the walk continues.
        if (Status s = interfacefile::GEOPOM(node, point); !s.done()) return s.failed() ? s : Status{};
        if (!LOGCOM(Option::mass_on_members)) {
            has_other_mass_ = true;
            return {};
        }
        const Vec6& m = point.mass;
        // One number has to serve for the three directions. Masses of 100, 100 and 90 give the
        // warning, and the element is still added, with 100.
        if (m[0] != m[1] || m[0] != m[2] || m[3] != 0 || m[4] != 0 || m[5] != 0)
            warn_of_mass(node, member.superelement, point);
        member.type = MemberType::point_mass;
        member.mass = m[0];
        member.nodes = {key_of(node, member)};
        add(std::move(member));
        return {};
    }

    void warn_of_mass(int node, int superelement, const interfacefile::PointMass& point) const {
        empty_lines(1);
        title("*** WARNING: ILLEGAL MASS DATA FOR MORISON POINT MASS ELEMENT. (ELEMENT INDEX NO." +
              number(int(model_.members.size()) + 1, 5) + ")");
        print_file().write("(5X,A,I6,A,I6,A,I8,A,I4)", "SUPERELEMENT TYPE", superelement, "  NODE INDEX", node,
                           "  NODE NO.", interfacefile::GEONOD(node).external_number, "  NDOF", point.freedoms);
        print_file().write("(5X,A,1P,6E12.4)", "MX,MY,MZ,IX,IY,IZ", point.mass);
    }

    /// Enters a node when it is met for the first time.
    int key_of(int node, const MemberInput& member) {
        const auto [place, is_new] = keys_.try_emplace({member.superelement, member.occurrence, node}, 0);
        if (!is_new) return place->second;
        if (model_.nodes.size() == most_member_nodes) {
            refuse("*** ERROR IN MORISON MODEL: MAXIMUM NUMBER OF NODES ", most_member_nodes);
            // A mere filler: full_ is set by now, so add() drops the member that would have used
            // this key.
            return 1;
        }
        const interfacefile::Node found = interfacefile::GEONOD(node);
        model_.nodes.push_back(
            {member.superelement, member.occurrence, found.external_number, node, TRFBOD(1, axes_, found.at)});
        return place->second = int(model_.nodes.size());
    }

    void add(MemberInput member) {
        if (full_) return;
        if (model_.members.size() == most_members)
            refuse("*** ERROR IN MORISON MODEL: MAXIMUM NUMBER OF ELEMENTS ", most_members);
        else
            model_.members.push_back(std::move(member));
    }

    void refuse(std::string_view text, int most) {
        if (!full_)
            errors_.summary(
                {std::string(text) + "EXCEEDED. MAXIMUM IS" + number(most, 6), "    NO MORISON MODEL IS GENERATED."});
        full_ = true;
    }

    void comment() {
        // No warning below is missed by leaving here: a beam enters lost_ or under_water_ only
        // together with one of these three counts.
        if (without_section_ + without_card_ + illegal_ == 0) return;
        title("    COMMENTS ON MORISON DATA READ FROM INPUT INTERFACE FILES:");
        if (without_section_ > 0)
            title("    -" + number(without_section_, 5) + " - 2-NODED BEAM ELEMENTS HAVE NO SECTION AND ARE DROPPED.");
        if (without_card_ > 0)  // beams of a deck, as a rule
            title("    -" + number(without_card_, 5) +
                  " - 2-NODED BEAM ELEMENTS HAVE NO korvaB3 OF TYPE 2 OR 3 FOR THEIR SECTION AND ARE DROPPED.");
        if (illegal_ > 0)
            title("    -" + number(illegal_, 5) + " - ELEMENTS OF ILLEGAL TYPE ARE DETECTED AND DROPPED.");
        if (!lost_.empty())
            errors_.warning(
                {"  * WARNING:" + number(int(lost_.size()), 5) +
                     " BEAMS ARE DROPPED THOUGH A korvaB3 HAS THE NUMBER OF THEIR SECTION. THE FIRST IS NO." +
                     number(lost_[0], 5) + ".",
                 "          GIVE THE MODEL THAT SECTION, AND EACH BEAM TWO NODES."});
        // One is mistyped. More of them are meant for other models, too.
        std::vector<int> unused;
        // If there are cards 12 and 14, and no beam or korvaB2 has 14, unused holds 14 alone. The
        // warning then needs a dropped beam under water as well.
        for (const auto& [property, type] : beam_types_)
            if (!sections_.contains(property) && !named_properties_.contains(property)) unused.push_back(property);
        if (under_water_ > 0 && unused.size() == 1)
            errors_.warning({"  * WARNING: NO BEAM HAS THE SECTION OF korvaB3 NO." + number(unused[0], 5) + ", AND" +
                                 number(under_water_, 5) + " BEAMS UNDER WATER ARE DROPPED.",
                             "          GIVE IT THE NUMBER OF THEIR SECTION, OR LEAVE IT OUT."});
    }
};

}  // namespace

Status BEAINF(MorisonInput& model, Findings& found) {
    const Trace trace("BEAINF");
    ErrorList errors(found);
    const Status status = MemberReader(model, errors).run();
    return status.done() ? status : frame::called_from(" BEAINF", status);
}

}  // namespace korva
