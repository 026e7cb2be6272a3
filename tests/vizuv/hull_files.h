// Hulls for gadro and vizuv.
#pragma once

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "base/fixed.h"
#include "support/numeric_results.h"
#include "support/solver_input.h"

using Face = std::array<Vec3d, 4>;

inline void write_geometry(const std::string& name, int isx, int isy, const std::vector<Face>& faces, real length = 1) {
    std::vector<core::PanelVertices> panels(faces.size());
    for (std::size_t i = 0; i < faces.size(); ++i)
        for (std::size_t k = 0; k < 4; ++k)
            for (int x = 0; x < 3; ++x)
                panels[i][k][x] = real(std::round(1e7 * faces[i][k][x]) / 1e7);  // in a plane of symmetry exactly 0
    write_geometry(name, isx, isy, panels, length);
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
