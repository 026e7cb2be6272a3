// The solvers on equations whose solutions are known: a double layer on a sphere with a complex wave part.
#include "core/equations/equations.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <filesystem>
#include <limits>
#include <numbers>
#include <numeric>

#include "core/equations/body_velocity.h"
#include "core/run_log.h"
#include "hull.h"
#include "support/full_disk.h"
#include "support/scratch_directory.h"
#include "support/worst.h"

namespace {

using namespace core;

// Panels of the sphere, and headings of each of the two symmetry parts.
constexpr int n = 150, headings = 3;

/// Influence of the panels of a unit sphere on each other; `part` changes the wave part, as mirror images do.
Matrix<cplx> influence(int part, double diagonal = 2 * std::numbers::pi) {
    // Points on a spiral from pole to pole. Their heights go in equal steps from 149/150 down to
    // -149/150, and slices of equal height have equal areas on a sphere, so one `area` of 4 pi / n
    // serves all panels.
    const auto point = [](int i) {
        const double z = 1 - (2 * i + 1.0) / n, angle = 2.4 * i, r = std::sqrt(1 - z * z);
        return Vec3d{{r * std::cos(angle), r * std::sin(angle), z}};
    };
    const double area = 4 * std::numbers::pi / n;
    Matrix<cplx> a(n, n);
    for (int i = 0; i < n; ++i)
        for (int j = 0; j < n; ++j) {
            const Vec3d p = point(i), q = point(j), d = p - q;
            const double r = norm(d);
            // On a unit sphere q is also the normal at q. As dot(d, q) = -r * r / 2, the entry is
            // -area / (2 r). A panel has no distance from itself, so its own entry is given
            // instead of divided by zero.
            const double dipole = i == j ? diagonal : area * dot(d, q) / (r * r * r);
            // The height p[2] stays above -1, so the modulus is positive for the parts used here,
            // as std::polar needs. It depends on the row and the phase on the column too, so the
            // matrix isn't symmetric and a transposed one would give wrong solutions.
            const std::complex<double> wave = std::polar(0.4 * area * (2 + part + p[2]), -1.5 * r - 0.2 * q[0]);
            a(i, j) = cplx(dipole + wave);
        }
    return a;
}

// Cuts `count` rows and as many columns out of `a`, both over the full length n. Rows are stored
// as columns of `row`: with `first` 7, a(7, j) goes to row(j, 0). The storage is the caller's, so
// borders that are in use together need a `row` each.
Borders<const cplx> borders(const Matrix<cplx>& a, std::int64_t first, std::int64_t count, Matrix<cplx>& row) {
    row.resize(a.rows(), count);
    for (std::int64_t r = 0; r < count; ++r)
        for (std::int64_t j = 0; j < n; ++j) row(j, r) = a(first + r, j);
    return {first, row, a.view().block(0, first, n, count)};
}

// Solutions are stored part by part: columns 0 and 1 are modes 2 and 0 of the first part, column 2
// is mode 1 of the second. `mode` leads from column to mode and `solution` back: mode[0] = 2 and
// solution[2] = 0. The two must stay inverse to each other.
SymmetryPlan two_parts() {
    SymmetryPlan plan;
    plan.images = {1, 2};
    plan.parts = {{1, {2, 0}, {}}, {2, {1}, {}}};
    plan.mode = {2, 0, 1};
    plan.solution = {1, 2, 0};
    return plan;
}

/// Solutions that are asked for, all of the size `unit`, and the right-hand sides that belong to them.
struct Problem {
    real unit;
    SymmetryPlan plan = two_parts();
    // These hold the right-hand sides until SOLVE puts its solutions in their place; `error` makes
    // sense after that. Diffraction columns 0 to 2 belong to the first part, 3 to 5 to the second.
    Matrix<cplx> radiation{n, 3}, diffraction{n, 2 * headings};
    Matrix<cplx> want_radiation{n, 3}, want_diffraction{n, 2 * headings};

    explicit Problem(const std::array<Matrix<cplx>, 2>& a, real size = 1) : unit(size) {
        // Chooses a smooth solution and multiplies the matrix by it to get the right-hand side.
        // The seeds differ from column to column, so mixed-up columns show as errors.
        const auto fill = [&](int part, std::span<cplx> want, std::span<cplx> rhs, int seed) {
            for (int j = 0; j < n; ++j)
                want[j] = unit * cplx(std::sin(0.1f * real(j * seed)), std::cos(0.3f * real(j + seed)));
            for (int i = 0; i < n; ++i) {
                // Summed in double precision and rounded once, so that the right-hand side adds
                // little error of its own to the one that is measured.
                std::complex<double> sum = 0;
                for (int j = 0; j < n; ++j) sum += std::complex<double>(a[part](i, j)) * std::complex<double>(want[j]);
                rhs[i] = cplx(sum);
            }
        };
        // The comparison serves as the index of the part: 0 for columns 0 and 1, 1 for column 2,
        // in agreement with `two_parts`.
        for (int c = 0; c < 3; ++c) fill(c == 2, want_radiation.col(c), radiation.col(c), c + 1);
        for (int c = 0; c < 2 * headings; ++c) fill(c / headings, want_diffraction.col(c), diffraction.col(c), c + 5);
    }

    // The largest deviation of any entry, radiation and diffraction together, relative to `unit`,
    // so one bound fits solutions of all sizes. A problem whose diffraction wasn't solved can't be
    // judged by it.
    real error() const {
        real e = 0;
        for (std::int64_t i = 0; i < 3 * n; ++i)
            keep_worst(e, std::abs(radiation.values()[i] - want_radiation.values()[i]));
        for (std::int64_t i = 0; i < 2 * headings * n; ++i)
            keep_worst(e, std::abs(diffraction.values()[i] - want_diffraction.values()[i]));
        return e / unit;
    }
};

// Hands over both matrices in batches, each batch for both parts before the next one. With 7 rows
// a batch, n = 150 takes 21 full batches and a last one of 3. After a failure nothing more is
// written, and its status is returned.
Status put(LeftHandSides& lhs, const std::array<Matrix<cplx>, 2>& a, std::int64_t batch = 7) {
    Status status = lhs.begin();
    Matrix<cplx> row;
    for (std::int64_t first = 0; first < n; first += batch)
        for (int part = 0; part < 2 && status.done(); ++part)
            status = lhs.WRTLHS(part, borders(a[part], first, std::min(batch, n - first), row));
    return status;
}

SolverSettings solver(int isolve, int rows, int block = 0) {
    SolverSettings s;
    s.set_isolve(isolve);
    s.rows = rows;
    s.block = block;
    return s;
}

// A square work matrix with the number of rows that the settings allow in memory. The tests
// declare it before the left-hand sides that work in it, so it outlives them.
struct Memory : Array<cplx> {
    explicit Memory(const SolverSettings& s) : Array<cplx>(rows_in_memory(n, s) * rows_in_memory(n, s)) {}
};

/// The run log in a directory of its own.
class Equations : public testing::Test {
protected:
    void SetUp() override { OPNLOG(log_unit, "test.log", "TEST "); }
    void TearDown() override { EXPECT_TRUE(records::unit(log_unit).close()); }

private:
    // As a member it is made before SetUp opens the log and removed after TearDown has closed it.
    ScratchDirectory directory_;
};

// The row limits run from twice the size of the matrix down to 2, so the matrices are solved with
// plenty of memory and with hardly any.
const SolverSettings all_methods[] = {solver(1, n), solver(0, 2 * n), solver(0, 40),
                                      solver(0, 2), solver(3, n, 50), solver(4, 45, 40)};

TEST_F(Equations, EveryMethodFindsTheSolutionInAnyUnit) {
    const std::array a{influence(0), influence(1)};
    for (const SolverSettings& s : all_methods) {
        Memory memory(s);
        // Both use the same memory, and both are filled before the first is solved. Filling
        // `second` must therefore leave alone what `lhs` has there; its first part goes to file.
        LeftHandSides lhs({n, 2, 64}, s, memory), second({n, 2, 72}, s, memory, LeftHandSides::FirstPart::on_file);
        for (const real unit : {1.f, 1e-8f, 1e8f}) {
            SCOPED_TRACE(testing::Message() << "ISOLVE " << s.isolve() << " MAXSCR " << s.rows << " unit " << unit);
            Problem first(a, unit), other(a, unit);
            Iterations sweeps;
            ASSERT_TRUE(put(lhs, a).done());
            // Batches of 64, 64 and 22 rows, against 7 for the other: the result must not depend
            // on how the rows are divided.
            ASSERT_TRUE(put(second, a, 64).done());
            ASSERT_TRUE(SOLVE(first.plan, lhs, {}, {first.radiation, first.diffraction}, sweeps).done());
            // Far below the rounding of the right-hand sides, which must not hold the iteration up.
            ASSERT_TRUE(
                SOLVE(other.plan, second, {.tolerance = 1e-9f}, {other.radiation, other.diffraction}, sweeps).done());
            EXPECT_LT(first.error(), 1e-5f);
            EXPECT_LT(other.error(), 1e-5f);
            EXPECT_LT(sweeps.radiation, 20);
            EXPECT_LT(sweeps.diffraction, 20);
            // A direct solution reports -1 sweeps, which the bounds above let through. This tells
            // whether the method that was asked for did the work.
            EXPECT_EQ(sweeps.radiation == -1, s.method == SolverMethod::direct);
        }
    }
}

TEST_F(Equations, EveryMethodSolvesAHull) {
    const auto solved = [](const SolverSettings& s) {
        core::test::Hull hull(core::test::hemisphere(8, 8, true), 1, 1, {.source = true});
        hull.solver = s;
        hull.solve(1);
        return hull;
    };
    // No solution is known beforehand for this hull, so the direct one is the reference for the
    // iterations.
    const core::test::Hull direct = solved(solver(1, 64));
    for (const SolverSettings& s : {solver(0, 64), solver(0, 20), solver(3, 64, 22), solver(3, 22, 22)}) {
        SCOPED_TRACE(testing::Message() << "ISOLVE " << s.isolve() << " MAXSCR " << s.rows);
        const core::test::Hull hull = solved(s);
        const auto expect_same = [](const Matrix<cplx>& a, const Matrix<cplx>& b) {
            real largest = 0, difference = 0;
            for (std::size_t i = 0; i < a.values().size(); ++i) {
                largest = std::max(largest, std::abs(b.values()[i]));
                keep_worst(difference, std::abs(a.values()[i] - b.values()[i]));
            }
            // The bound is relative to the largest reference value. As the comparison is strict, a
            // reference of zeros alone fails too.
            EXPECT_LT(difference, 1e-5f * largest);
        };
        expect_same(hull.radiation, direct.radiation);
        expect_same(hull.diffraction, direct.diffraction);
        expect_same(hull.sources, direct.sources);
        expect_same(hull.diffraction_sources, direct.diffraction_sources);
        // Counts above 0 show that both the potentials and the sources were iterated, as a direct
        // solution gives -1.
        for (const Iterations& i : {hull.iterations, hull.source_iterations})
            EXPECT_TRUE(i.radiation > 0 && i.radiation < 20 && i.diffraction > 0 && i.diffraction < 20)
                << i.radiation << ' ' << i.diffraction;
    }
}

TEST_F(Equations, KeptLeftHandSidesServeLaterCalls) {
    const std::array a{influence(0), influence(1)};
    for (const SolverSettings& s : all_methods) {
        SCOPED_TRACE(testing::Message() << "ISOLVE " << s.isolve() << " MAXSCR " << s.rows);
        Memory memory(s);
        LeftHandSides lhs({n, 2, 64}, s, memory);
        Problem p(a), q(a);
        Iterations sweeps;
        ASSERT_TRUE(put(lhs, a).done());
        ASSERT_TRUE(
            SOLVE(p.plan, lhs, {.diffraction = false, .keep = true}, {p.radiation, p.diffraction}, sweeps).done());
        // Spoils the work matrix between the calls, so the second one can succeed only with what
        // was kept elsewhere.
        std::ranges::fill(memory, cplx(7));
        const Status again = SOLVE(q.plan, lhs, {.again = true}, {q.radiation, q.diffraction}, sweeps);
        // The method in blocks can't go on from an earlier call and has to say so. The next check
        // ties the result to the status: the solution is right exactly when the call reports
        // success.
        EXPECT_EQ(again.done(), s.method != SolverMethod::in_blocks);
        EXPECT_EQ(q.error() < 1e-5f, again.done());
    }
}

TEST_F(Equations, TankPotentialIsZeroAtItsPanel) {
    // Rows that add up to zero leave a constant free; the part that is odd about a plane keeps its solution.
    std::array a{influence(0), influence(1)};
    // Sets each diagonal entry to minus the sum of the others in its row. This comes before the
    // problems are made, so their right-hand sides belong to the changed matrix.
    for (int i = 0; i < n; ++i) {
        std::complex<double> sum = 0;
        for (int j = 0; j < n; ++j) sum += j == i ? 0 : std::complex<double>(a[0](i, j));
        a[0](i, i) = cplx(-sum);
    }
    for (int tank : {0, n / 2, n - 1}) {
        Memory memory(solver(1, n));
        LeftHandSides lhs({n, 2, 64}, solver(1, n), memory);
        Problem p(a);
        Iterations sweeps;
        ASSERT_TRUE(put(lhs, a).done());
        ASSERT_TRUE(SOLVE(p.plan, lhs, {.tank = tank}, {p.radiation, p.diffraction}, sweeps).done());
        for (int c : {0, 1}) {
            // The solution comes out lower than the wanted one by the wanted value at the tank
            // panel: with 0.5 there, every entry of the column is 0.5 less, and the one at the
            // panel is 0.
            const cplx shift = p.want_radiation(tank, c);
            EXPECT_LT(std::abs(p.radiation(tank, c)), 1e-4f);
            for (int j = 0; j < n; ++j) EXPECT_LT(std::abs(p.radiation(j, c) + shift - p.want_radiation(j, c)), 2e-4f);
        }
        for (int j = 0; j < n; ++j) EXPECT_LT(std::abs(p.radiation(j, 2) - p.want_radiation(j, 2)), 1e-5f);
    }
}

TEST_F(Equations, SingularMatrixFailsEverySolution) {
    std::array a{influence(0), influence(1)};
    // A column of zeros stays exactly zero during elimination, so the missing pivot isn't hidden
    // by rounding.
    std::ranges::fill(a[0].col(3), cplx());
    for (const SolverSettings& s : {solver(1, n), solver(3, n, 50)}) {
        Memory memory(s);
        LeftHandSides lhs({n, 2, 64}, s, memory);
        Problem p(a);
        Iterations sweeps;
        ASSERT_TRUE(put(lhs, a).done());
        EXPECT_TRUE(SOLVE(p.plan, lhs, {}, {p.radiation, p.diffraction}, sweeps).failed());
    }
    const std::string text = file_text("test.log");
    // Modes are logged from 1 and in the order of the part: modes 2 and 0 give M=3 and then M=1.
    EXPECT_NE(
        text.find("  Error in direct solver: left-hand-side is singular 1\n\n\n        Error in radiation solution for "
                  "mode M=3\n\n\n        Error in radiation solution for mode M=1\n\n\n        Error in diffraction "
                  "solution for heading IBETA=1\n"),
        std::string::npos)
        << text;
    EXPECT_NE(text.find("  Error in block iteration: left-hand-side is singular 1\n"), std::string::npos);
}

TEST_F(Equations, ASolutionWithoutNumbersFails) {
    const std::array a{influence(0), influence(1)};
    for (const SolverSettings& s : all_methods) {
        SCOPED_TRACE(testing::Message() << "ISOLVE " << s.isolve() << " MAXSCR " << s.rows);
        Memory memory(s);
        LeftHandSides lhs({n, 2, 64}, s, memory);
        Problem p(a);
        // One entry of one column is enough. Comparisons with NaN are false, so a test for
        // convergence or size can easily miss it.
        p.radiation(n / 2, 1) = std::numeric_limits<real>::quiet_NaN();
        Iterations sweeps;
        ASSERT_TRUE(put(lhs, a).done());
        EXPECT_TRUE(SOLVE(p.plan, lhs, {}, {p.radiation, p.diffraction}, sweeps).failed());
    }
}

TEST_F(Equations, VelocityIsTheProductWithTheSources) {
    const SymmetryPlan plan = two_parts();
    std::array<std::array<Matrix<cplx>, 3>, 2> m;
    // The wave parts are numbered 0, 2, 4 for the first part and 1, 3, 5 for the second. All six
    // matrices differ, so a mistaken part or direction shows.
    for (int part = 0; part < 2; ++part)
        for (int k = 0; k < 3; ++k) m[part][k] = influence(part + 2 * k, k);
    const std::array unit{influence(0), influence(1)};
    const Problem sources(unit);
    VelocityRows rows;
    ASSERT_TRUE(rows.begin().done());
    for (std::int64_t first = 0; first < n; first += 40)
        for (int part = 0; part < 2; ++part) {
            // Each direction has its own storage, as all three borders are in use at once in
            // VWRITE.
            std::array<Matrix<cplx>, 3> row;
            std::array<Borders<const cplx>, 3> b;
            for (std::size_t k = 0; k < 3; ++k)
                b[k] = borders(m[part][k], first, std::min<std::int64_t>(40, n - first), row[k]);
            ASSERT_TRUE(rows.VWRITE(part, b).done());
        }
    // Three velocity components for each column of sources: component k of column c is in column 3
    // * c + k.
    Matrix<cplx> radiation(n, 9), diffraction(n, 6 * headings);
    Matrix<cplx> s = sources.want_radiation, t = sources.want_diffraction;
    ASSERT_TRUE(BVEL(plan, rows, {s, t}, {radiation, diffraction}).done());
    const auto expect = [&](int part, std::span<const cplx> source, MatrixView<const cplx> velocity) {
        for (int k = 0; k < 3; ++k)
            for (int i = 0; i < n; ++i) {
                std::complex<double> sum = 0;
                for (int j = 0; j < n; ++j)
                    sum += std::complex<double>(m[part][k](i, j)) * std::complex<double>(source[j]);
                ASSERT_LT(std::abs(velocity(i, k) - cplx(sum)), 1e-4f);
            }
    };
    for (int c = 0; c < 3; ++c) expect(c == 2, s.col(c), radiation.view().block(0, 3 * c, n, 3));
    for (int c = 0; c < 2 * headings; ++c) expect(c / headings, t.col(c), diffraction.view().block(0, 3 * c, n, 3));
}

/// Columns of this length go two at a time.
TEST_F(Equations, ScratchFilesHoldPartOfAMatrix) {
    constexpr std::int64_t rows = 100'000, cols = 3;
    // One row and one column more than the file gets, so the views skip an entry between columns
    // and there is a margin to check.
    Matrix<real> all(rows + 1, cols + 1), back(rows + 1, cols + 1);
    // The values run to 100001 * 4 = 400004, below 2^24, so single precision holds each one
    // exactly.
    std::iota(all.values().begin(), all.values().end(), 1.f);
    ScratchFile file;
    ASSERT_TRUE(file.open() && file.write(all.view().block(0, 0, rows, cols)));
    file.rewind();
    ASSERT_TRUE(file.read(back.view().block(0, 0, rows, cols)));
    // `back` was never read into at its margin. With zeros put there in `all`, the comparison also
    // shows that reading didn't touch it.
    std::ranges::fill(all.col(cols), 0.f);
    for (std::int64_t c = 0; c < cols; ++c) all(rows, c) = 0;
    EXPECT_TRUE(std::ranges::equal(back.values(), all.values()));
}

/// Cuts off the end of every scratch file, as a disk does that loses it.
void lose_scratch_files() {
    // Lists the open descriptors of this process and picks files by the name that each link leads
    // to. A link that can't be read gives an empty path and is passed over.
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
        std::error_code none;
        if (std::filesystem::read_symlink(entry.path(), none).string().find("SCRATCH") == std::string::npos) continue;
        const int file = std::stoi(entry.path().filename());
        // Half of the length is left, so a later read begins well and then meets the end of the
        // file.
        ASSERT_EQ(ftruncate(file, lseek(file, 0, SEEK_END) / 2), 0);
    }
}

/// Runs a case in a child process, where files can't grow beyond `limit` bytes: it must fail and log this message.
template <class Case>
void expect_failure(rlim_t limit, const std::string& message, Case run) {
    SCOPED_TRACE(message);
    const auto child = [&] {
        // The log is opened before the limits take effect, under a name other than that of the
        // parent's log.
        OPNLOG(log_unit, "child.log", "TEST ");
        const FullDisk disk(limit);
        // Exit code 0 means that the case failed as it should. _exit runs no destructors and
        // flushes no streams, so the message must have reached the file by then.
        _exit(run().failed() ? 0 : 1);
    };
    EXPECT_EXIT(child(), testing::ExitedWithCode(0), "");
    EXPECT_NE(file_text("child.log").find(message), std::string::npos) << file_text("child.log");
}

TEST_F(Equations, LostScratchFilesEndWithMessageAndError) {
    const std::array a{influence(0), influence(1)};
    const auto solve = [&](const SolverSettings& s, bool lose, bool keep = false) {
        Memory memory(s);
        LeftHandSides lhs({n, 2, 64}, s, memory);
        Problem p(a);
        Iterations sweeps;
        // A failure while the matrices are written counts as the result of the case, just as one
        // in SOLVE does.
        if (Status status = put(lhs, a); !status.done()) return status;
        if (lose) lose_scratch_files();
        return SOLVE(p.plan, lhs, {.keep = keep}, {p.radiation, p.diffraction}, sweeps);
    };
    // A matrix of 150 * 150 complex numbers in single precision takes 180000 bytes: too much for
    // the small limit, while the large one has ample room.
    constexpr rlim_t small = 100000, large = 10000000;
    // The message ends in the middle of the unit number, so any unit that begins with 6 matches.
    for (const SolverSettings& s : all_methods)
        expect_failure(small, "Unable to write in scratch LHS file, UNIT=6", [&] { return solve(s, false); });
    // The limit is 100000 + 2 * 150 * 150 = 145000 bytes, still less than the 180000 of one
    // matrix. The failure is expected when SOLVE keeps the left-hand side, not in WRTLHS.
    expect_failure(small + 2 * n * n, "Unable to write scratch LHS file, UNIT=64", [&] {
        const SolverSettings s = solver(1, n);
        Memory memory(s);
        LeftHandSides lhs({n, 1, 64}, s, memory);
        Problem p(a);
        // Leaves the first part alone, to match the single matrix that `lhs` is made for.
        p.plan.parts.resize(1);
        Iterations sweeps;
        Matrix<cplx> row;
        if (!lhs.begin().done() || !lhs.WRTLHS(0, borders(a[0], 0, n, row)).done()) return Status{};
        return SOLVE(p.plan, lhs, {.diffraction = false, .keep = true}, {p.radiation, p.diffraction}, sweeps);
    });
    expect_failure(large, " Error reading LHS scratch file in SOLVE ", [&] { return solve(solver(1, n), true); });
    expect_failure(large, " Error reading LHS scratch file in ITRCC ", [&] { return solve(solver(0, 40), true); });
    // Files that are open already stay usable, so the log can still take the message. The limit
    // ends with the child process.
    const auto no_more_files = [] {
        const rlimit none{0, 0};
        setrlimit(RLIMIT_NOFILE, &none);
    };
    expect_failure(large, "\n  Unable to open scratch file, UNIT =64\n", [&] {
        no_more_files();
        return solve(solver(0, 40), false);
    });
    expect_failure(large, "\n Error opening scratch file, subroutine WAVEGR, UNIT=62\n", [&] {
        no_more_files();
        return VelocityRows().begin();
    });
    expect_failure(small, " Error writing scratch file from WAVEGR and VWRITE, UNIT=62", [&] {
        VelocityRows rows;
        Matrix<cplx> row;
        const Borders<const cplx> b = borders(a[0], 0, n, row);
        return rows.begin().done() ? rows.VWRITE(0, {b, b, b}) : Status{};
    });
    expect_failure(large, " Error reading scratch file for Rankine velocity, UNIT=62", [&] {
        VelocityRows rows;
        Matrix<cplx> row, velocity(n, 9), none;
        const Borders<const cplx> b = borders(a[0], 0, n, row);
        Problem p(a);
        p.plan.parts.resize(1);
        if (!rows.begin().done() || !rows.VWRITE(0, {b, b, b}).done()) return Status{};
        // Has to come between writing and BVEL, so that the rows are lost only once they are
        // complete.
        lose_scratch_files();
        return BVEL(p.plan, rows, {p.radiation, none}, {velocity, none});
    });
}

}  // namespace
