// Control records put into memory by hand, as the input step keeps them.
#pragma once

#include "korva/input/control/control_records.h"

namespace korva {

/// Adds a card with these fields; one that begins with its length gets it in front.
inline void card(Card type, std::vector<real> fields, std::vector<std::string> lines = {}) {
    if (type_of(type).keys() > 0 && type != Card::HYDMOTI) fields.insert(fields.begin(), real(fields.size() + 1));
    (void)store(type, {std::move(fields), std::move(lines)});
}

/// The control data of a floating box: a quarter of its panels on the file BOX.GDF, these waves, one heading.
inline void box_cards(const std::vector<real>& periods = {6.3245553f, 12.649111f}) {
    ACDTAB();
    card(Card::korvaA1, {1, 0, 1, 2, 3, 0, 0, 1, 1, 1, 0, 0});
    card(Card::korvaA2, {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665f, 0, 0});
    card(Card::korvaA3, {0, 0, -7, 7, 7, 7, 0, 0, 0, 4.1e6f, 0, 0});
    card(Card::korvaA4, {0.5235988f, 1, 0, 0});
    card(Card::korvaA8, {0, 0, 0, 0});
    card(Card::korvaA9, {0, 0, 0, 0});
    for (real period : periods) card(Card::HYDWAVE, {0, 1, period, 1, 0, 0, 0, 0});
    card(Card::HYDMODID, {1, 11, 0, 1, 1, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0});
    card(Card::TDKIFNAM, {1, 0, 103}, {"BOX"});
}

}  // namespace korva
