// Eigenvalues of A x = lambda B x for small dense matrices in double precision: natural periods come from it, with
// the restoring matrix as A and the mass with added mass as B. Both routines leave A and B as they are.
#pragma once

#include <span>

#include "base/matrix.h"
#include "base/status.h"

namespace numerics {

/// A symmetric, B symmetric and positive definite; only their upper triangles are read. The eigenvalues ascend and
/// the columns of `vectors` have Z' B Z = I; without room for vectors only the values are computed.
///
/// The result is 0 on success, 10 N when N exceeds the room for the results, 7 N + 1 when B is not positive
/// definite, and 1 to N when the iteration did not converge or A holds a NaN or infinity. Every code but 0 is a
/// failure.
[[nodiscard]] int RSG(MatrixView<const double> a, MatrixView<const double> b, std::span<double> values,
                      MatrixView<double> vectors = {});

/// General A and B. Keeps the eigenvalues that are finite, real and positive, with their right eigenvectors; the others
/// count as 0 with a zero vector. The values ascend. -1 when the computation failed or a matrix holds a NaN or
/// infinity; values and vectors are zero.
///
/// Matrices that should be symmetric and miss it turn two close eigenvalues, such as those of roll and yaw of a hull
/// that floats off its balance, into a complex pair. Its real part counts for both while the imaginary part isn't
/// larger.
Status EIGDGG(MatrixView<const double> a, MatrixView<const double> b, std::span<double> values,
              MatrixView<double> vectors);

}  // namespace numerics
