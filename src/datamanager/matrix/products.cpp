/*
 * Copies blocks between matrices and forms single-precision products through one BLAS call that
 * the product routines share. Routines that return a status test their arguments before they touch
 * the result. For a symmetric result the lower triangle is the one that counts, and the upper is
 * copied from it, except in MPRD10, which leaves the upper alone. MPRD10 also returns no status
 * and compares no sizes, so its callers must pass matrices that match.
 */
#include "datamanager/matrix/products.h"

#include <cstdlib>

#include "datamanager/storage/reports.h"
#include "numerics/lapack.h"

namespace datamanager {
namespace {

bool tracing() { return QDMPAR.IPSW[1] > 0; }

void error_lines(const char* from, Status status) {
    print("(/,' *** ERROR RETURN FROM ',A,' ***',/,/,5X,'ERROR FLAG IERR = ',I4,/)", from, status.code);
}

/// Whether `block` fits into `whole` at (row, col).
bool fits(MatrixView<const real> block, MatrixView<const real> whole, int row, int col) {
    // An empty block is refused too. With 6 rows in `whole`, a block of 3 rows fits at row 3,
    // since 3 + 3 = 6, but not at row 4.
    return block.rows > 0 && block.cols > 0 && row >= 0 && col >= 0 && row + block.rows <= whole.rows &&
           col + block.cols <= whole.cols;
}

/// c = keep c + factor op(a) op(b).
void multiply(real factor, MatrixView<const real> a, bool turn_a, MatrixView<const real> b, bool turn_b, real keep,
              MatrixView<real> c) {
    // The inner dimension is taken from `a` and not compared with `b`, so the sizes must agree
    // beforehand. `c` must not overlap `a` or `b`, because BLAS reads them while it writes `c`.
    // With keep 0 BLAS ignores the old contents of `c`.
    cblas_sgemm(CblasColMajor, turn_a ? CblasTrans : CblasNoTrans, turn_b ? CblasTrans : CblasNoTrans, int(c.rows),
                int(c.cols), int(turn_a ? a.rows : a.cols), factor, a.data, int(a.ld), b.data, int(b.ld), keep, c.data,
                int(c.ld));
}

/// The same for the lower triangle of `c`, with keep 0 or 1.
void multiply_lower(real factor, MatrixView<const real> a, bool turn_a, MatrixView<const real> b, bool turn_b,
                    real keep, MatrixView<real> c) {
    // BLAS fills a whole rectangle, so the product goes to a temporary and the entries of `c`
    // above the diagonal keep their values.
    Matrix<real> product(c.rows, c.cols);
    multiply(factor, a, turn_a, b, turn_b, 0, product);
    // With keep 0 the old entry isn't read at all; multiplying it by 0 would let a NaN through.
    for (std::int64_t j = 0; j < c.cols; ++j)
        for (std::int64_t i = j; i < c.rows; ++i) c(i, j) = (keep == 0 ? 0 : c(i, j)) + product(i, j);
}

// Needs a square `c` whose lower triangle is final; what stood above the diagonal is lost.
void mirror(MatrixView<real> c) {
    for (std::int64_t j = 0; j < c.cols; ++j)
        for (std::int64_t i = 0; i < j; ++i) c(i, j) = c(j, i);
}

}  // namespace

Status EXTM11(MatrixView<const real> a, MatrixView<real> b, int row, int col) {
    const auto entry = [&] {
        print("(/,' ENTERING DORIAX ROUTINE EXTM11 WITH MA,NA,MB,NB,IA,JA=',6I5,/)", a.rows, a.cols, b.rows, b.cols,
              row + 1, col + 1);
    };
    if (tracing()) entry();
    Status status;
    // The size of `b` decides how much is copied.
    if (fits(b, a, row, col)) {
        for (std::int64_t j = 0; j < b.cols; ++j)
            for (std::int64_t i = 0; i < b.rows; ++i) b(i, j) = a(row + i, col + j);
    } else {
        status = {-1};
        error_lines("DORIAX ROUTINE EXTM11", status);
        entry();
    }
    if (tracing()) print("(/,' LEAVING DORIAX ROUTINE EXTM11',/)");
    return status;
}

Status INSM11(MatrixView<const real> a, MatrixView<real> b, int row, int col, Insert how) {
    // The trace has one value more than the line has places, so the line comes twice.
    static constexpr char entry[] = "(/,' ENTERING DORIAX ROUTINE INSM11 WITH MA,NA,MB,NB,IB,JB=',6I5,/)";
    if (tracing()) print(entry, a.rows, a.cols, b.rows, b.cols, row + 1, col + 1, int(how));
    Status status;
    if (fits(a, b, row, col)) {
        for (std::int64_t j = 0; j < a.cols; ++j)
            for (std::int64_t i = 0; i < a.rows; ++i) {
                real& place = b(row + i, col + j);
                // Replacing doesn't read the old entry. Otherwise the value of `how` is the
                // factor: an old 5 and a new 2 give 7 with add and 3 with subtract.
                place = how == Insert::replace ? a(i, j) : place + real(int(how)) * a(i, j);
            }
    } else {
        status = {-1};
        error_lines("DORIAX ROUTINE INSM11", status);
        print(entry, a.rows, a.cols, b.rows, b.cols, row + 1, col + 1);
    }
    // After a failure the leaving line appears even without tracing.
    if (tracing() || !status.done()) print("(/,' LEAVING DORIAX ROUTINE INSM11',/)");
    return status;
}

Status MCON11(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c) {
    if (a.rows < 1 || a.rows > 300 || a.cols < 1) {
        const Status status{-1};
        error_lines("DORIAX ROUTINE MCON11", status);
        print("(/,' ENTERING DORIAX ROUTINE MCON11 WITH MA,NA =',2I5,/)", a.rows, a.cols);
        print("(/,' LEAVING DORIAX ROUTINE MCON11',/)");
        return status;
    }
    Matrix<real> product(a.rows, a.cols);
    // First b a, in the shape of `a`, then a' times that. `b` must have order a.rows with both
    // triangles filled, and `c` must have order a.cols and lie apart from `a`.
    multiply(1, b, false, a, false, 0, product);
    multiply(1, a, true, product, false, 0, c);
    // Rounding can make the two halves of the product differ in their last digits; the copy makes
    // them equal.
    mirror(c);
    return {};
}

Status MULT10(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c, int option) {
    // Option -23 gives digit 3 and tens 2: a b' is formed for a symmetric result, and its negative
    // replaces `c`.
    const int code = std::abs(option), digit = code % 10, tens = code / 10;
    const bool turn_a = digit == 2 || digit == 4, turn_b = digit == 3 || digit == 4, symmetric = tens >= 2;
    const std::int64_t inner = turn_a ? a.rows : a.cols;
    const auto entry = [&] {
        print("(/,' ENTERING DORIAX ROUTINE MULT10 WITH L,MC,NC,IOP=',4I5,/)", inner, c.rows, c.cols, option);
    };
    if (tracing()) entry();

    const bool sizes = inner > 0 && c.rows > 0 && c.cols > 0 && (turn_a ? a.cols : a.rows) == c.rows &&
                       (turn_b ? b.cols : b.rows) == inner && (turn_b ? b.rows : b.cols) == c.cols;
    // The digit is tested only for symmetric results; with tens 0 or 1 a digit outside 2 to 4
    // counts as plain a b.
    if (!sizes || (symmetric && (tens > 3 || digit < 1 || digit > 4 || c.rows != c.cols))) {
        const Status status{-1};
        error_lines(" DORIAX ROUTINE MULT10", status);
        entry();
        print("(/,' LEAVING  DORIAX ROUTINE MULT10',/)");
        return status;
    }
    // Odd tens, 1 and 3, add to the old `c`, while 0 and 2 overwrite it.
    const real factor = option < 0 ? -1 : 1, keep = tens % 2 == 1 ? 1 : 0;
    if (symmetric) {
        // When adding, only the lower triangle of the old `c` counts, as the mirroring replaces
        // the upper.
        multiply_lower(factor, a, turn_a, b, turn_b, keep, c);
        mirror(c);
    } else {
        multiply(factor, a, turn_a, b, turn_b, keep, c);
    }
    return {};
}

void MPRD10(MatrixView<const real> a, MatrixView<const real> b, MatrixView<real> c, int option) {
    const real factor = option < 0 ? -1 : 1;
    // The codes differ from those of MULT10: 20 adds to `c` here, while tens of 2 overwrite it
    // there. After 10 and 20 the upper triangle doesn't match the lower until the caller mirrors
    // it.
    switch (std::abs(option)) {
        case 1:
            return multiply(factor, a, false, b, false, 0, c);
        case 2:
            return multiply(factor, a, false, b, false, 1, c);
        case 10:
            return multiply_lower(factor, a, false, b, false, 0, c);
        case 20:
            return multiply_lower(factor, a, false, b, false, 1, c);
    }
}

}  // namespace datamanager
