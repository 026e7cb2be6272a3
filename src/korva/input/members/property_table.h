// The hydrodynamic properties that the korvaB3 cards define, and how each divides an element.
#pragma once

#include <map>
#include <span>
#include <vector>

#include "korva/input/error_list.h"
#include "korva/input/members/morison_input.h"

namespace korva {

class PropertyTable {
public:
    /// Cards that follow one another with the same number are one property.
    void read(std::vector<PropertyCard> cards, ErrorList& errors);

    /// A part of an element and the card that describes it.
    struct Piece {
        const PropertyCard* card;
        real length;
    };
    struct Division {
        std::vector<Piece> pieces;  ///< from the first node on; none: there is no such property
        bool covers = true;         ///< the whole element
        bool shortened = false;     ///< the last card is longer than what is left for it
        bool dropped = false;       ///< there are cards for which nothing is left
    };
    /// Cards without a length take what is left. When they end early, the last one is repeated.
    Division divide(int property, real length, real tolerance) const;

    /// The first card of a property, or null.
    const PropertyCard* find(int property) const;

private:
    struct Property {
        std::size_t first = 0;  ///< place of its first card
        int cards = 0;
        int parts = 0;
        bool equal = false;  ///< one card for parts of the same length
    };
    std::vector<PropertyCard> cards_;
    std::map<int, Property> properties_;

    static void check_cards(int number, const Property& property, ErrorList& errors);
};

}  // namespace korva
