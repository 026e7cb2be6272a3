// Panels of a floating hemisphere.
#pragma once

#include <cmath>
#include <numbers>
#include <vector>

#include "core/hull/panels.h"

namespace core::test {

/// A hemisphere of radius 1 below the surface, or its quarter x > 0, y > 0: `rings` by `sectors` panels.
inline std::vector<PanelVertices> hemisphere(int rings, int sectors, bool quarter) {
    const double around = quarter ? std::numbers::pi / 2 : 2 * std::numbers::pi;
    const auto point = [&](int ring, int sector) {
        const double polar = std::numbers::pi / 2 * ring / rings, azimuth = around * sector / sectors;
        return Vec3{{real(std::cos(polar) * std::cos(azimuth)), real(std::cos(polar) * std::sin(azimuth)),
                     real(-std::sin(polar))}};
    };
    std::vector<PanelVertices> all;
    for (int r = 0; r < rings; ++r)
        for (int s = 0; s < sectors; ++s)
            all.push_back({point(r + 1, s), point(r + 1, s + 1), point(r, s + 1), point(r, s)});
    return all;
}

/// The same panels with those that a mirror in x = 0 (axis 0) or y = 0 (axis 1) adds.
inline std::vector<PanelVertices> with_mirror(std::vector<PanelVertices> panels, int axis) {
    const std::size_t n = panels.size();
    for (std::size_t i = 0; i < n; ++i) {
        PanelVertices v = panels[i];
        for (Vec3& p : v) p[axis] = -p[axis];
        panels.push_back({v[3], v[2], v[1], v[0]});
    }
    return panels;
}

}  // namespace core::test
