// Products and blocks of small real matrices, as the finite-element routines use them. Rows and columns count from 0.
//
// A faulty argument gives status -1, leaves the result as it was and is reported on the print unit of the data manager,
// with positions counted from 1. Print switch 1 traces the calls.
#pragma once

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace datamanager {

/// Copies the block of `a` that begins at (row, col) into `b`.
Status EXTM11(MatrixView<const real> a, MatrixView<real> b, int row, int col);

enum class Insert { subtract = -1, replace = 0, add = 1 };

/// Puts `a` in place of the block of `b` that begins at (row, col), adds it there or subtracts it.
Status INSM11(MatrixView<const real> a, MatrixView<real> b, int row, int col, Insert how = Insert::replace);

/// c = a' b a for a symmetric `b` of order 1 to 300. The result is exactly symmetric.
Status MCON11(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c);

/// Product of two matrices. The last digit of `option` tells what is multiplied: 1 a b, 2 a' b, 3 a b', 4 a' b'. The
/// tens tell where it goes: 0 c = product, 1 c = c + product, 2 and 3 the same for a symmetric result, of which only
/// the lower triangle is formed and then mirrored. A negative option subtracts the product.
Status MULT10(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c, int option);

/// c = a b (option 1) or c = c + a b (2); 10 and 20 do the same in the lower triangle alone, and a negative option
/// subtracts the product. Any other option does nothing.
void MPRD10(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c, int option = 1);

}  // namespace datamanager
