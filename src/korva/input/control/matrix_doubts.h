// Matrices of bodies (W1MATRIX) with numbers that no mass, spring or damper has.
#pragma once

#include "korva/input/check_report.h"
#include "korva/input/control/control_data.h"

namespace korva {

/// Warns of a wrong sign in a mass, and of springs and dampers between bodies that lack a matrix or have a wrong one.
void check_given_matrices(const ControlData& d, CheckCounts& counts);

}  // namespace korva
