/*
 * Turns korvaB3 cards into properties and works out how each of them divides an element along its
 * length. `read` takes over the cards, gathers neighbours with the same number into one property,
 * then checks and limits what it found. Only after that can `find` give the first card of a
 * property and `divide` the pieces of an element. Both hand out pointers into `cards_`, which hold
 * only as long as the table keeps those cards.
 */
#include "korva/input/members/property_table.h"

#include <algorithm>

#include "datamanager/results/results.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"

namespace korva {

int PropertyCard::whole(int n) const { return datamanager::whole((*this)(n)); }

// The vector gets its full size before the first record is read, so after a failing status its
// length doesn't tell how many cards were filled.
Status read_property_cards(std::vector<PropertyCard>& cards) {
    cards.resize(INTCOM(Integer::property_cards));
    for (std::size_t i = 0; i < cards.size(); ++i)
        if (Status s = PGHYD(Get::record, Record::member_properties, {int(i) + 1}, cards[i].words); !s.done()) return s;
    return {};
}

namespace {

constexpr const char* data_error = "*** ERROR IN MORISON DATA: ";

}  // namespace

// Cards of one property have to follow each other. The numbers 4, 4, 7, 4 give property 4 with two
// cards, property 7 with one, and an error for the last card.
void PropertyTable::read(std::vector<PropertyCard> cards, ErrorList& errors) {
    cards_ = std::move(cards);
    int open = 0;  // number of the property that the card before belongs to
    for (std::size_t i = 0; i < cards_.size(); ++i) {
        const PropertyCard& card = cards_[i];
        const int number_of_card = int(i) + 1, property = card.whole(property::number);
        // Must stay ahead of the comparison with `open`, which starts at 0: a first card without a
        // number would otherwise be counted into a property 0.
        if (property < 1) {
            errors.error({std::string(data_error) + "NO HYDRODYNAMIC PROPERTY NUMBER IS GIVEN ON korvaB3 CARD NO." +
                          number(number_of_card, 5)});
            continue;
        }
        if (property == open) {
            ++properties_[property].cards;
            continue;
        }
        if (const auto known = properties_.find(property); known != properties_.end()) {
            errors.error({std::string(data_error) + "HYDRODYNAMIC PROPERTY NO." + number(property, 5) +
                          " ON korvaB3 CARD NO." + number(number_of_card, 5) + " IS ALREADY DEFINED ON CARD NO." +
                          number(int(known->second.first) + 1, 5)});
            continue;
        }
        // Only a new number gets this far, so further cards of the property that is open still
        // count when the table is full.
        if (properties_.size() == most_properties) {
            errors.summary({std::string(data_error) + "TOO MANY HYDRODYNAMIC PROPERTIES ARE DEFINED. MAXIMUM NO. IS" +
                            number(most_properties, 6)});
            return;
        }
        open = property;
        // The number of parts and the choice of equal parts come from the first card alone. A
        // number of parts below 1 counts as 1, so `divide` never divides by 0.
        properties_[property] = {i, 1, std::max(card.whole(property::parts), 1),
                                 card.whole(property::equal_parts) != 0};
    }
    // The check needs the numbers as given. If the limits were set first, neither too many parts
    // nor surplus cards of an equal division would be noticed.
    for (auto& [number_of_property, property] : properties_) {
        check_cards(number_of_property, property, errors);
        property.parts = std::min(property.parts, most_parts);
        if (property.equal) property.cards = 1;
    }
}

void PropertyTable::check_cards(int property, const Property& p, ErrorList& errors) {
    const std::string error = data_error + ("HYDRODYNAMIC PROPERTY NO." + number(property, 5));
    if (p.parts > most_parts)
        errors.error({error + " DEFINES TOO MANY SUBELEMENTS. THE MAXIMUM NUMBER IS" + number(most_parts, 5)});
    if (p.equal && p.cards > 1) {
        errors.error({error + " SPECIFIES ELEMENT DEVIDED INTO" + number(p.parts, 5) + " EQUAL SUBELEMENTS.",
                      "          BUT A TOTAL OF" + number(p.cards, 5) + " CARDS HAVE THIS PROPERTY NUMBER"});
    } else if (!p.equal && p.cards > p.parts) {
        errors.error({error + " IS DEFINED FOR MORE THAN NO. OF SUBELEMENTS =" + number(p.parts, 5),
                      "          ADDITIONAL DATA ARE DROPPED IN THE DATACHECK."});
    } else if (!p.equal && p.cards < p.parts) {
        errors.warning({"  * WARNING: ONLY" + number(p.cards, 5) + " CARD FOR A TOTAL OF" + number(p.parts, 5) +
                            " SUBELEMENTS ARE GIVEN FOR HYDRODYNAMIC PROPERTY NO." + number(property, 5),
                        "             THE LAST GIVEN DATA ARE REPETED UNTIL TOTAL LENGTH EQUALS THE ELEMENT LENGTH."});
    }
}

const PropertyCard* PropertyTable::find(int property) const {
    const auto found = properties_.find(property);
    return found == properties_.end() ? nullptr : &cards_[found->second.first];
}

// With cards of 3 and 4 m, an element of 10 m gets pieces of 3, 4 and 3 m: the last card is
// repeated and cut at the end. An unknown number gives a division without pieces.
PropertyTable::Division PropertyTable::divide(int number, real length, real tolerance) const {
    Division division;
    const auto found = properties_.find(number);
    if (found == properties_.end()) return division;
    const Property& property = found->second;
    const PropertyCard* first = &cards_[property.first];
    if (property.equal) {
        // The length on the card isn't used here: 12 m in 4 parts gives four pieces of 3 m, all
        // with the first card.
        division.pieces.assign(property.parts, {first, length / real(property.parts)});
        return division;
    }
    const int cards = std::min(property.cards, property.parts);
    real left = length;
    // The first round always runs, so even an element of length 0 gets one piece.
    for (int i = 0; i < most_parts && (i == 0 || left > 0); ++i) {
        const PropertyCard* card = first + std::min(i, cards - 1);
        // A length of 0, or any other below the tolerance, takes all that is left.
        const real given = (*card)(property::length);
        // What would be shorter than the tolerance goes to the part before it.
        const bool to_the_end = given < tolerance || given > left - tolerance;
        // Only a card in its first use counts as shortened. A repeated one is expected to
        // overshoot the end.
        if (i < cards && given > left + tolerance) division.shortened = true;
        division.pieces.push_back({card, to_the_end ? left : given});
        // Set to exactly 0 at the end, so that no rounding remainder starts another piece.
        left = to_the_end ? 0 : left - given;
    }
    // Something is left when `most_parts` pieces don't reach the end.
    division.covers = left <= 0;
    // Cards of 6, 6 and 2 m on 10 m give pieces of 6 and 4 m, and the third card is dropped.
    division.dropped = int(division.pieces.size()) < cards;
    return division;
}

}  // namespace korva
