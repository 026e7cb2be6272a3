// Hulls for gadro and vizuv, and what stands in the numeric files that come out.
#pragma once

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <complex>
#include <filesystem>
#include <numbers>
#include <sstream>
#include <vector>

#include "base/fixed.h"
#include "records/file.h"
#include "support/scratch_directory.h"

using cplxd = std::complex<double>;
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

using Face = std::array<Vec3d, 4>;

inline void write_geometry(const std::string& name, int isx, int isy, const std::vector<Face>& faces) {
    records::File file;
    ASSERT_TRUE(file.open(name, records::Open::unknown));
    file.write("(A/'1. 9.80665'/2I4/I8)", name, isx, isy, int(faces.size()));
    for (const Face& face : faces) file.write("(12F12.7)", face);
    ASSERT_TRUE(file.close());
}

/// Faces on a surface over a grid of angles about the vertical and of rows from the waterline down.
template <class Surface>
std::vector<Face> quarter_of_revolution(int around, int down, Surface surface) {
    std::vector<Face> faces;
    for (int i = 0; i < around; ++i)
        for (int k = 0; k < down; ++k) {
            const auto vertex = [&](int a, int row) {
                const auto [radius, z] = surface(1 - std::cos(row * std::numbers::pi / (2 * down)));
                const double angle = a * std::numbers::pi / (2 * around);
                return Vec3d{{radius * std::cos(angle), radius * std::sin(angle), z}};
            };
            faces.push_back({vertex(i, k + 1), vertex(i + 1, k + 1), vertex(i + 1, k), vertex(i, k)});
        }
    return faces;
}
