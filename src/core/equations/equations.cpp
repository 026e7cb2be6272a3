/*
 * Solves the left-hand sides of a period, one symmetry part after the other, by LU factors or by
 * iteration. For each part, solve_part gathers the right-hand sides of all problems in one matrix,
 * has them solved together and copies the solutions back over them. The direct way factors the
 * matrix in the memory of `lhs` itself, so what is kept for a later call are the factors. The
 * first part that isn't done ends the run through the parts.
 */
#include "core/equations/equations.h"

#include <algorithm>
#include <vector>

#include "core/equations/iterative_solver.h"
#include "core/run_log.h"
#include "numerics/lapack.h"

namespace core {

// Any nonzero result becomes 1, which is neither done() nor failed(): solve_part tells a singular
// matrix from other errors by this.
Status CLUFAC(MatrixView<cplx> a, std::span<int> pivots) { return Status{numerics::lu_factor(a, pivots) == 0 ? 0 : 1}; }

void CLUSOL(MatrixView<const cplx> factors, std::span<const int> pivots, MatrixView<cplx> b) {
    numerics::lu_solve<cplx>(factors, pivots, b);
}

Status TNKFAC(MatrixView<cplx> a, std::span<int> pivots, int tank) {
    for (std::int64_t c = 0; c < a.cols; ++c) {
        const cplx row = a(tank, c);
        // Equations before `tank` have the old equation of that panel subtracted, which is then
        // cleared.
        for (std::int64_t i = 0; i < tank; ++i) a(i, c) -= row;
        a(tank, c) = 0;
    }
    a(tank, tank) = 1;
    // Subtracts the new equation, potential = 0, from those after it. Its right-hand side is 0, so
    // TNKSOL leaves these rows alone.
    for (std::int64_t i = tank + 1; i < a.rows; ++i) a(i, tank) -= cplx(1);
    return CLUFAC(a, pivots);
}

void TNKSOL(MatrixView<const cplx> factors, std::span<const int> pivots, int tank, MatrixView<cplx> b) {
    for (std::int64_t c = 0; c < b.cols; ++c) {
        // Repeats on b what TNKFAC did to the rows, before b(tank, c) is cleared: with tank = 1,
        // (5, 2, 7) becomes (3, 0, 7).
        for (std::int64_t i = 0; i < tank; ++i) b(i, c) -= b(tank, c);
        b(tank, c) = 0;
    }
    CLUSOL(factors, pivots, b);
}

namespace {

/// A right-hand side among all of a part.
struct Task {
    std::span<cplx> column;  ///< where it comes from and its solution goes
    bool radiation = false;
    int number = 0;  ///< mode or heading, from 1
};

std::vector<Task> tasks_of(std::span<const PanelProblem> problems, std::size_t part, const SolveOptions& options) {
    // The order settles which column of b and which report belong to a task.
    std::vector<Task> tasks;
    for (const auto& [plan, values] : problems) {
        if (options.radiation && values.radiation.cols > 0)
            for (int mode : plan.parts[part].modes)
                tasks.push_back({values.radiation.col(plan.solution[mode]), true, mode + 1});
        if (!options.diffraction) continue;
        const auto headings = values.diffraction.cols / std::int64_t(plan.parts.size());
        for (std::int64_t h = 0; h < headings; ++h)
            tasks.push_back({values.diffraction.col(std::int64_t(part) * headings + h), false, int(h) + 1});
    }
    return tasks;
}

/// Status 1: singular, which has been reported; every solution of the part fails with it.
Status solve_directly(LeftHandSides& lhs, int part, int tank, const SolveOptions& options, MatrixView<cplx> b) {
    const MatrixView<cplx> a = lhs.memory();
    Array<int> pivots;
    Array<cplx> buffer;
    if (!pivots.try_resize(a.rows) || !buffer.try_resize(lhs.buffer_size()))
        return failure(" RAM too small. Allocation error in SOLVE ");
    const std::span<int> p(pivots.data(), std::size_t(pivots.size()));

    if (options.again) {
        // Brings back the factors and pivots that WRSLHS stored, so `tank` must be the same as in
        // the call that kept them.
        if (Status status = lhs.RDSLHS(part, p); !status.done()) return status;
    } else {
        if (!lhs.load(part, buffer)) return failure(" Error reading LHS scratch file in SOLVE ");
        if (Status status = tank < 0 ? CLUFAC(a, p) : TNKFAC(a, p, tank); !status.done()) {
            ERRMSG(" Error in direct solver: left-hand-side is singular ", part + 1);
            return status;
        }
        if (options.keep)
            if (Status status = lhs.WRSLHS(part, p); !status.done()) return status;
    }
    if (tank < 0)
        CLUSOL(a, p, b);
    else
        TNKSOL(a, p, tank, b);
    return {};
}

Status solve_by_iteration(LeftHandSides& lhs, int part, const SolveOptions& options, MatrixView<cplx> b,
                          std::span<SolutionReport> reports) {
    Sweeps sweeps(lhs, part);
    // Comes before the test for right-hand sides, so that a call without any can still keep the
    // left-hand side for later ones.
    if (Status status = sweeps.prepare(options.keep, options.again); !status.done()) return status;
    if (b.cols == 0) return {};
    return ITRCC(sweeps, lhs.settings().max_sweeps, options.tolerance, b, reports);
}

/// Solves all right-hand sides of a part together. A solution fails also when it isn't made of numbers: nobody behind
/// the solver would notice.
Status solve_part(LeftHandSides& lhs, int part, const SolveOptions& options, std::span<const PanelProblem> problems,
                  Iterations& iterations) {
    const std::vector<Task> tasks = tasks_of(problems, std::size_t(part), options);
    Matrix<cplx> b;
    if (!b.try_resize(lhs.size().unknowns, std::int64_t(tasks.size())))
        return failure(" RAM too small. Allocation error in SOLVE ");
    for (std::size_t i = 0; i < tasks.size(); ++i) std::ranges::copy(tasks[i].column, b.col(std::int64_t(i)).begin());

    std::vector<SolutionReport> reports(tasks.size());
    if (lhs.settings().method == SolverMethod::direct) {
        // The plan of the first problem decides for all, so there must be at least one.
        const SymmetryPlan& plan = problems[0].plan;
        const int tank = leaves_constant(plan, plan.parts[part].type) ? options.tank : -1;
        const Status status = solve_directly(lhs, part, tank, options, b);
        if (status.failed()) return status;
        // Status 1 marks every task as failed, and the loop below then names each of them. Without
        // tasks, only the -1 tells the caller.
        std::ranges::fill(reports, SolutionReport{-1, !status.done()});
        if (!status.done() && tasks.empty()) return Status{-1};
    } else if (Status status = solve_by_iteration(lhs, part, options, b, reports); !status.done()) {
        return status;
    }

    // The loop goes on after a failure so that each bad mode or heading is reported; the status is
    // that of the last.
    Status result;
    for (std::size_t i = 0; i < tasks.size(); ++i) {
        const Task& task = tasks[i];
        std::ranges::copy(b.col(std::int64_t(i)), task.column.begin());
        int& most = task.radiation ? iterations.radiation : iterations.diffraction;
        // With 7 sweeps so far, a solution that took 5 leaves 7 and one that took 9 makes it 9.
        most = reports[i].sweeps < 0 ? -1 : std::max(most, reports[i].sweeps);
        if (reports[i].failed || !all_finite(task.column))
            result = failure(task.radiation ? "       Error in radiation solution for mode M="
                                            : "       Error in diffraction solution for heading IBETA=",
                             task.number);
    }
    return result;
}

}  // namespace

Status SOLVE(LeftHandSides& lhs, const SolveOptions& options, std::span<const PanelProblem> problems,
             Iterations& iterations) {
    // In blocks the factors go to a file of the Sweeps object, which ends with solve_by_iteration,
    // so nothing is left to use again.
    if (lhs.settings().method == SolverMethod::in_blocks && options.again)
        return failure(" Block iteration can't use a left-hand side again, ISOLVE=", lhs.settings().isolve());
    if (!options.again) iterations = {};
    for (int part = 0; part < lhs.size().parts; ++part)
        if (Status status = solve_part(lhs, part, options, problems, iterations); !status.done()) return status;
    return {};
}

Status SOLVE(const SymmetryPlan& plan, LeftHandSides& lhs, const SolveOptions& options, const PanelValues& values,
             Iterations& iterations) {
    // `values` holds views, so the copy in `only` still leads to the caller's columns.
    const PanelProblem only{plan, values};
    return SOLVE(lhs, options, {&only, 1}, iterations);
}

}  // namespace core
