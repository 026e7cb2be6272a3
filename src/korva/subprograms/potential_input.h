// The input of gadro: which problems it solves, for which waves and which hull.
#pragma once

#include <vector>

#include "base/status.h"
#include "core/types.h"
#include "records/file.h"

namespace korva {

/// Writes all files that gadro reads, for the hull and for each tank that is in use. -20: one can't be opened; -11: the
/// control file has no contents; -21: a file of panels has none.
Status WWPPOT();

// Each fills a file that the caller opens and closes. Tanks count from 0.

/// The control file of the hull. Solutions that the save file has are not asked for again. Also stores which modes are
/// solved in which symmetry part.
Status WW2POT(records::File& file);
Status WW2POT_TNK(records::File& file, int tank);

/// Which problems are solved: -1 none, 0 those of the modes that are asked for, 1 all.
struct SolvedProblems {
    int irad = 0, idiff = 0;
    std::vector<int> modes;  ///< of all bodies, six a body: 1 solved, else 0
};
SolvedProblems solved_problems();
/// How the planes of symmetry x = 0 (isx) and y = 0 (isy) split these problems.
core::SymmetryPlan SYMMOD(int isx, int isy, const SolvedProblems& problems);

/// The plan that gadro makes of the run: planes of symmetry off which a single hull stands, or is turned, are none.
core::SymmetryPlan expected_plan();
/// Whether gadro solves for the panels of the run alone, without others of the input and without mirror images.
bool gadro_has_the_panels_of_the_run();

/// Whether drift or velocities on the hull need sources besides the potentials, and whether velocities near the hull
/// are better for them.
bool sources_needed();
bool sources_wanted();

}  // namespace korva
