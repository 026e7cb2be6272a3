// A tank in the steel box of tests/interfacefile/files/T1.FEM.
#pragma once

#include <span>

#include "interfacefile/model_cards.h"

namespace korva {

/// Cards of a tank in T1.FEM, 4 x 4 m and 3 m high, its walls marked by load case 2. With 1 for the side the water is
/// said to be outside; with 5 walls it has no roof, with 7 the aft one is marked from behind, too. `aft` is the x of
/// that.
inline void add_tank(double side = -1, int walls = 6, double aft = 2) {
    std::string text;
    int node = 8;
    for (double z : {-4, -1})
        for (const auto& [x, y] : {std::pair{aft, -1}, {6, -1}, {6, 3}, {aft, 3}}) {
            ++node;
            text += node_cards(node, x, y, z);
        }
    // Anticlockwise, seen from the liquid.
    const int corners[][4] = {{1, 2, 3, 4}, {1, 5, 6, 2}, {2, 6, 7, 3}, {3, 7, 8, 4},
                              {4, 8, 5, 1}, {5, 8, 7, 6}, {4, 1, 5, 8}};
    int element = 5;
    for (const auto& wall : std::span(corners).first(walls)) {
        ++element;
        text += cards("GELMNT1",
                      {500. + element, double(element), 24, 0, 8. + wall[0], 8. + wall[1], 8. + wall[2], 8. + wall[3]});
        text += cards("GELREF1", {double(element), 1, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0});
        text += cards("BEUSLO", {2, 3, 0, 0, double(element), 4, 0, 1, side, 0, 0, 0});
    }
    write_file("T1.FEM", with("T1.FEM", text));
}

}  // namespace korva
