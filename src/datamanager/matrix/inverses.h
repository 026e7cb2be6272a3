// Inverses of small real matrices with a check for singular ones. Sums and factors are kept in double precision.
//
// Failures are reported on the print unit of the data manager; print switch 1 traces the calls.
#pragma once

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace datamanager {

/// Replaces the symmetric positive definite matrix `a` of order 1 to 300 by its inverse; only its lower triangle is
/// read. A `tolerance` above 0 refuses matrices whose reciprocal condition number doesn't exceed it.
///
/// -k when the leading block of order k is not positive definite, -1001 for the order, -1003 for the condition; `a` is
/// then as it was.
Status SINV12(MatrixView<real> a, real tolerance);

/// Inverse of the square matrix `a` of order 1 to 100. The matrix counts as singular, status -2, when a pivot keeps no
/// more than the share `tolerance` of its size in the elimination. -1 for the order.
Status INVM12(MatrixView<const real> a, MatrixView<real> inverse, real tolerance);

}  // namespace datamanager
