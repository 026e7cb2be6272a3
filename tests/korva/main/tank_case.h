// A floating steel box with a tank in it, both with panels from the model.
#pragma once

#include "korva/input/tank_cards.h"
#include "support/example.h"

namespace korva {

/// `aft` is the x of the tank's aft wall.
inline void take_tank_case(double aft = 2) {
    std::filesystem::copy(rooms + "/interfacefile/files/T1.FEM", "T1.FEM");
    add_tank(-1, 6, aft);
    write_file("KORVA1.FEM", cards("korvaA1", {2, 0, 1, 2, 1, 0, 4, 2, 1, 1, 0, 0}) +
                                 cards("korvaA2", {10, 0, 0, 0, 1025, 1000, 0, 0, 0, 9.80665, 0, 0}) +
                                 cards("korvaA3", {-0.102461, -0.0256154, -2, 3, 6, 6, 0, 0, 0, 999400, 0, 0}) +
                                 cards("korvaA4", {0.5235988, 1, 0, 0}) + cards("korvaA8", {0, 1, 0, 0}) +
                                 cards("korvaA9", {0, 0, 0, 1}) + cards("HYDWAVE", {0, 1, 6.3245553, 1, 0, 0, 0, 0}) +
                                 cards("HYDWAVE", {0, 1, 12.649111, 1, 0, 0, 0, 0}) +
                                 cards("HYDTDENS", {12, 2, 1, 0, 2, 800, 0, 4, 1, -2, 0, 0}) +
                                 cards("IEND", {0, 0, 0, 0}));
}

}  // namespace korva
