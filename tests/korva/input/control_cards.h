// Control records put into memory by hand, as the input step keeps them.
#pragma once

#include "korva/input/control/control_records.h"

namespace korva {

/// Adds a card with these values: of a record in sequence from word 3 on, of one with keys from word 2 on.
inline void card(Card type, std::vector<real> values, std::vector<std::string> lines = {}) {
    ControlRecord record{.words = {}, .lines = std::move(lines)};
    if (type_of(type).keys() == 0)
        record.words = {real(values.size() + 2), real(count(type) + 1)};
    else
        record.words = {real(values.size() + 1)};
    record.words.insert(record.words.end(), values.begin(), values.end());
    (void)store(type, std::move(record));
}

/// The control data of a floating box: a quarter of its panels on the file BOX.GDF, two waves, one heading.
inline void box_cards() {
    ACDTAB();
    card(Card::korvaA1, {1, 0, 1, 2, 3, 0, 0, 1, 1, 1, 0, 0});
    card(Card::korvaA2, {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665f, 0, 0});
    card(Card::korvaA3, {0, 0, -7, 7, 7, 7, 0, 0, 0, 4.1e6f, 0, 0});
    card(Card::korvaA4, {0.5235988f, 1, 0, 0});
    card(Card::korvaA8, {0, 0, 0, 0});
    card(Card::korvaA9, {0, 0, 0, 0});
    for (real period : {6.3245553f, 12.649111f}) card(Card::HYDWAVE, {0, 1, period, 1, 0, 0, 0, 0});
    card(Card::HYDMODID, {1, 11, 0, 1, 1, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0});
    card(Card::TDKIFNAM, {1, 0, 103}, {"BOX"});
}

}  // namespace korva
