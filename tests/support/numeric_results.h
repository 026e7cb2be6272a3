// What stands in the numeric files of vizuv.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <complex>
#include <filesystem>
#include <iterator>
#include <numbers>
#include <sstream>
#include <vector>

#include "base/fixed.h"
#include "support/scratch_directory.h"

using Numbers = std::vector<double>;

/// The lines of a numeric file.
inline std::vector<Numbers> read_lines(const std::string& name) {
    EXPECT_TRUE(std::filesystem::exists(name)) << name;
    std::istringstream file(file_text(name));
    std::vector<Numbers> lines;
    for (std::string text; std::getline(file, text);) {
        std::istringstream line(text);
        lines.emplace_back(std::istream_iterator<double>(line), std::istream_iterator<double>());
        EXPECT_TRUE(line.eof()) << name << ": " << text;
    }
    return lines;
}

/// What a line says: the numbers that tell the place, and a value.
struct Result {
    Numbers place;
    cplxd value;
};

/// The results of a numeric file; in all but .1 modulus and phase stand before real and imaginary part.
inline std::vector<Result> results(const std::string& name) {
    std::vector<Result> list;
    const std::size_t said_before = name.ends_with(".1") ? 0 : 2;
    for (Numbers line : read_lines(name)) {
        if (line.size() < 2 + said_before) {
            ADD_FAILURE() << name << " has a short line";
            return list;
        }
        const cplxd value(line.end()[-2], line.end()[-1]);
        if (said_before > 0) {
            EXPECT_LE(std::abs(value - std::polar(line.end()[-4], line.end()[-3] * std::numbers::pi / 180)),
                      2e-5 * std::abs(value) + 1e-10);
        }
        line.resize(line.size() - 2 - said_before);
        list.push_back({line, value});
    }
    return list;
}

/// The value at a place.
inline cplxd at(const std::vector<Result>& list, const Numbers& place) {
    const auto found = std::ranges::find(list, place, &Result::place);
    if (found != list.end()) return found->value;
    ADD_FAILURE() << "no line for " << testing::PrintToString(place);
    return {};
}
