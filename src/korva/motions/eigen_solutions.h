// Natural periods and modes of the bodies, undamped: C v = lambda (M + A) v.
#pragma once

#include "base/matrix.h"
#include "base/status.h"

namespace korva {

/// Stores the eigenvalues, squares of the frequencies over sqrt(g/L), and the modes, whose largest component is 1. The
/// heading counts only with viscous roll damping, where the restoring depends on it. A problem without a solution
/// leaves -1 as its first eigenvalue and ends nothing.
Status EIGENS(int wave, int heading, MatrixView<const double> restoring, MatrixView<const double> mass);

}  // namespace korva
