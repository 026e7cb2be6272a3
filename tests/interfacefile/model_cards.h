// Cards of interface files, written for tests without the code that reads them.
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>
#include <vector>

#include "support/scratch_directory.h"

/// Cards of one record: numbers as they come, in columns of 16.
inline std::string cards(const std::string& name, const std::vector<double>& values) {
    std::string text;
    for (std::size_t i = 0; i < values.size(); ++i) {
        char column[17];
        std::snprintf(column, sizeof column, "%16.8G", values[i]);
        if (i % 4 == 0) text += (i > 0 ? "\n" : "") + (i > 0 ? std::string(8, ' ') : (name + "        ").substr(0, 8));
        text += column;
    }
    return text + "\n";
}

/// A node of a model with all six freedoms. Outside the model its number is 100 more.
inline std::string node_cards(double node, double x, double y, double z) {
    return cards("GNODE", {100 + node, node, 6, 123456}) + cards("GCOORD", {node, x, y, z});
}

/// Puts a record into a file in place of the first one of its name, or in front of the end.
inline void put_card(const std::string& file, const std::string& name, const std::vector<double>& values) {
    std::string text = file_text(file);
    std::size_t at = text.find(name), end = at;
    if (at == text.npos)
        at = end = text.find("IEND");
    else
        do end = text.find('\n', end) + 1;
        while (text[end] == ' ');
    write_file(file, text.replace(at, end - at, cards(name, values)));
}

/// Changes a field of the first record of its name. Fields count from 1, as in the guide.
inline void put_field(const std::string& file, const std::string& name, int field, double value) {
    std::string text = file_text(file);
    std::size_t line = text.find(name);
    ASSERT_NE(line, text.npos) << name;
    for (; field > 4; field -= 4) {
        line = text.find('\n', line) + 1;
        if (text[line] != ' ') text.insert(line, cards("", {0, 0, 0, 0}));
    }
    text.replace(line + 8 + 16 * (field - 1), 16, cards("", {value}), 8, 16);
    write_file(file, text);
}

/// A file of cards with more of them in front of its end.
inline std::string with(const std::string& file, const std::string& more) {
    std::string text = file_text(file);
    return text.insert(text.find("IEND"), more);
}
