// What gadro solves in a run: which problems, and how the planes of symmetry split them.
#pragma once

#include <vector>

#include "core/types.h"

namespace korva {

/// Which problems are solved: -1 none, 0 those of the modes that are asked for, 1 all.
struct SolvedProblems {
    int irad = 0, idiff = 0;
    std::vector<int> modes;  ///< of all bodies, six a body: 1 solved, else 0
};
SolvedProblems solved_problems();
/// The modes, from 0 through all bodies, that the input leaves out. The water that resists them isn't known, so they
/// are held.
std::vector<int> held_modes();
/// How the planes of symmetry x = 0 (isx) and y = 0 (isy) split these problems.
core::SymmetryPlan SYMMOD(int isx, int isy, const SolvedProblems& problems);

/// The plan that gadro makes of the run: planes of symmetry off which a single hull stands, or is turned, are none.
core::SymmetryPlan expected_plan();
/// How often gadro has each panel of the hull: it makes the images of one that stands off a plane of symmetry itself.
int copies_of_the_hull();

/// The depth that gadro takes, in metres; -1 in deep water.
real solved_depth();

/// Whether drift or velocities on the hull need sources besides the potentials, and whether velocities near the hull
/// are better for them.
bool sources_needed();
bool sources_wanted();

}  // namespace korva
