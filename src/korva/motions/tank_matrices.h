// What the liquid in a tank adds to the equations of motion of body 1, in store form.
#pragma once

#include "base/fixed.h"

namespace korva {

struct TankMatrices {
    Mat6 added_mass, damping, restoring;
};

/// For one tank at one wave (both count from 0): with the density of its liquid, about the origin of the body. Zero for
/// an empty tank.
TankMatrices tank_matrices(int tank, int wave);
/// Their sum over all tanks.
TankMatrices tank_matrices(int wave);

}  // namespace korva
