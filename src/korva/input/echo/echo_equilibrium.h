// The end of section 2.7: whether a body floats as it is given.
#pragma once

#include <span>

#include "korva/input/steps.h"
#include "korva/motions/stability.h"
#include "korva/store/options.h"
#include "korva/store/tanks.h"

namespace korva {

/// Factors that bring stored data back to the units of the input.
struct InputUnits {
    real L = REACOM(Real::length), g = REACOM(Real::gravity), rho = REACOM(Real::density);
    real mass = rho * REACOM(Real::displacement);
    real force = mass * g;
    real stiffness = force / L;
    int bodies = INTCOM(Integer::bodies);
};

/// What is known of a body when its block is printed. Points are in its own axes.
struct BodyData {
    real mass = 0;  ///< of the structure
    Vec3 gravity;
    Mat6 matrix;  ///< mass matrix in store form
    real volume = 0;
    Vec3 buoyancy;
    real waterplane = 0;
    Mat6 water;                   ///< restoring of water and weight
    Mat6 held;                    ///< what lines, legs and given matrices add when this body alone moves
    Stability stability;          ///< with all that holds it
    bool upright = false;         ///< also when the bodies that hold it move
    bool on_bed = false;          ///< its panels end at the sea bed
    std::span<const Tank> tanks;  ///< all of them belong to body 1
};

/// Prints the static loads that are left over, how far they move the body, and whether it is stable.
void print_equilibrium(const InputUnits& u, const BodyData& b, Findings& found);

}  // namespace korva
