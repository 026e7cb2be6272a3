// The barge of floating_barge.h as finite elements that are marked as being in the sea.
#pragma once

#include <algorithm>

#include "interfacefile/model_cards.h"
#include "korva/structloads/input_axes.h"
#include "support/floating_barge.h"

namespace korva {

constexpr real size = 5;  // of elements and panels, metres

struct MarkedElement {
    int type;
    std::vector<Vec3> nodes;  ///< in the axes of the barge
    double faces, side;       ///< as its load record has them
    double load_case = 1;     ///< of the sea, from 2 on of a tank
};

/// A model file in input axes.
inline void put_model(int number, const std::vector<MarkedElement>& elements, const InputAxes& axes) {
    std::string text = cards("IDENT", {1, double(number), 3, 0});
    double node = 0, element = 0;
    for (const MarkedElement& e : elements) {
        std::vector<double> list{200500 + ++element, element, double(e.type), 0};
        for (const Vec3& corner : e.nodes) {
            const Vec3 at = axes.point_from_body(corner);
            list.push_back(++node);
            text += node_cards(node, at[0], at[1], at[2]);
        }
        text +=
            cards("GELMNT1", list) + cards("BEUSLO", {e.load_case, 3, 0, 0, element, 1, 0, e.faces, e.side, 0, 0, 0});
    }
    write_file("T" + std::to_string(number) + ".FEM", text + cards("IEND", {0, 0, 0, 0}));
}

/// Its normal points into the sea.
inline MarkedElement shell(const core::PanelVertices& corners) { return {24, {corners.begin(), corners.end()}, 1, -1}; }

inline std::vector<MarkedElement> shells_of_barge(bool half = false) {
    std::vector<MarkedElement> shells;
    std::vector<core::PanelVertices> hull = open_box({{-10, -5, -5}}, {{10, 5, 0}}, 1, true, size);
    if (half) keep_half(hull, 0);
    for (const core::PanelVertices& panel : hull) shells.push_back(shell(panel));
    return shells;
}

/// The same shells with their normals into the barge.
inline std::vector<MarkedElement> turned_over(std::vector<MarkedElement> shells) {
    for (MarkedElement& shell : shells) {
        std::ranges::reverse(shell.nodes);
        shell.side = 1;
    }
    return shells;
}

inline std::vector<MarkedElement> cubes_of_barge() {
    std::vector<MarkedElement> cubes;
    for (real x = -10; x < 10; x += size)
        for (real y = -5; y < 5; y += size) {
            MarkedElement& cube = cubes.emplace_back(MarkedElement{21, {}, 1, 1});
            for (real z : {-size, 0.0f})
                for (const auto& [dx, dy] : {std::pair{0.0f, 0.0f}, {size, 0.0f}, {size, size}, {0.0f, size}})
                    cube.nodes.push_back({{x + dx, y + dy, z}});
            cube.faces += (y < 0 ? 10000 : 100) + (x == -10 ? 10 : x == 5 ? 1000 : 0);
        }
    return cubes;
}

/// T1.FEM puts the half of T2.FEM on both sides of the barge's plane x = 0.
inline void put_mirrored_halves(const InputAxes& axes) {
    put_model(2, shells_of_barge(true), axes);
    const auto mirrored = [&axes](const Vec3& p) {
        Vec3 at = axes.point_to_body(p);
        at[0] = -at[0];
        return axes.point_from_body(at);
    };
    const Vec3 zero = mirrored({});
    std::vector<double> place{2, 0, 2, 0};
    for (int j = 0; j < 4; ++j) {
        Vec3 unit;
        if (j < 3) unit[j] = 1;
        const Vec3 column = j < 3 ? mirrored(unit) - zero : zero;
        place.insert(place.end(), column.a.begin(), column.a.end());
    }
    write_file("T1.FEM", cards("IDENT", {2, 1, 3, 0}) +
                             cards("GELMNT2", {1, 0, 2, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0}) +
                             cards("GELMNT2", place) + cards("IEND", {0, 0, 0, 0}));
}

}  // namespace korva
