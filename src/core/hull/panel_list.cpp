#include "core/hull/panel_list.h"

#include <algorithm>
#include <cmath>

namespace core {

namespace {

constexpr real tolerance = 1e-5f;

void reflect(std::vector<PanelVertices>& panels, std::size_t first, int axis) {
    const std::size_t count = panels.size() - first;
    panels.resize(panels.size() + count);
    for (std::size_t i = first; i < first + count; ++i) {
        const PanelVertices& p = panels[i];
        PanelVertices& image = panels[i + count];
        image = {p[1], p[0], p[3], p[2]};  // the other way round, so that the normal still points out of the fluid
        for (Vec3& vertex : image) vertex[axis] = -vertex[axis];
    }
}

bool apart(const Vec3& a, const Vec3& b) {
    return std::abs(a[0] - b[0]) >= tolerance || std::abs(a[1] - b[1]) >= tolerance ||
           std::abs(a[2] - b[2]) >= tolerance;
}

}  // namespace

void REFPAN(std::vector<PanelVertices>& panels, std::size_t first, int& isx, int& isy) {
    for (int axis = 0; int* index : {&isx, &isy}) {
        if (*index == 1 || *index == -2) {
            reflect(panels, first, axis);
            *index = *index == 1 ? 0 : -1;
        }
        ++axis;
    }
}

Waterline FSVERT(std::span<const PanelVertices> panels, real level) {
    Waterline found;
    for (int i = 0; const PanelVertices& p : panels) {
        auto on = [&](std::size_t k) { return std::abs(p[k][2] - level) <= tolerance; };
        int sides = 0, side = 0;
        // A triangle has a side of length 0, which may lie on the plane beside a true one, or alone.
        for (std::size_t k = 4; k-- > 0;)
            if (on(k) && on((k + 1) % 4) && apart(p[k], p[(k + 1) % 4])) ++sides, side = int(k);
        if (on(0) && on(1) && on(2) && on(3)) {
            if (found.flat < 0) found.flat = i;
        } else if (sides == 1) {
            found.sides.push_back({i, side});
        } else if (sides > 1 && found.corner < 0) {
            found.corner = i;
        }
        ++i;
    }
    return found;
}

}  // namespace core
