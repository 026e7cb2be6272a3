/*
 * Sets up and solves the equations of motion of a hull in waves, or takes the motions from a file
 * instead. Solved cases, once read, replace the external and restoring matrices, so
 * read_solved_equations has to run before equations_at. MOTSOL then joins these matrices with the
 * added mass and damping of the panels and solves for all columns of forces at once. MotionFile
 * keeps its lines between calls and picks those of one period. Both files have their headings
 * matched by the same rule.
 */
#include "vizuv/firstorder/motions.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "core/run_log.h"
#include "numerics/lapack.h"

namespace vizuv {

namespace {

/// The heading among these lines that stands for `heading`: that heading itself or, where it is missing, one that is
/// full turns off.
template <class Line>
std::optional<real> heading_among(const std::vector<Line>& lines, real heading) {
    // The nearest value wins, the first on a tie: asked for 0, a line at 360 is taken until one at
    // 0 turns up. What is returned is the heading as the line has it, so callers can compare it
    // exactly.
    std::optional<real> found;
    const auto apart = [heading](real h) { return std::abs(double(h) - double(heading)); };
    for (const Line& line : lines)
        if (std::abs(std::remainder(apart(line.heading), 360.0)) < 0.01 &&
            (!found || apart(line.heading) < apart(*found)))
            found = line.heading;
    return found;
}

Status inconsistent() { return core::failure("Inconsistent HOLTA_5S.RAO"); }

using Case = core::EquationsOfMotion::Case;

/// Adds `share` of some matrices to others.
void add(const core::EquationMatrices& from, double share, core::EquationMatrices& to) {
    const auto add_share = [share](const Matrix<double>& a, Matrix<double>& sum) {
        // An empty target takes the shape of the first matrix that is added to it.
        if (sum.rows() != a.rows()) sum.resize(a.rows(), a.cols());
        std::ranges::transform(a.values(), sum.values(), sum.values().begin(),
                               [share](double x, double y) { return share * x + y; });
    };
    add_share(from.mass, to.mass), add_share(from.damping, to.damping), add_share(from.stiffness, to.stiffness);
}

/// Adds half of what holds at a period for one heading.
void add_half(const core::EquationsOfMotion& solved, real period, real heading, core::EquationMatrices& sum) {
    // Frequencies go as 1 / period.
    const Case *slower = nullptr, *faster = nullptr;
    // Without a match this is empty and, where cases go by heading, every case is skipped. At
    // least one case must remain, since one of the two pointers is followed below.
    const std::optional<real> own = heading_among(solved.cases, heading);
    for (const Case& c : solved.cases) {
        if (solved.by_heading && c.heading != own) continue;
        if (c.period >= period && (!slower || c.period < slower->period)) slower = &c;
        if (c.period <= period && (!faster || c.period > faster->period)) faster = &c;
    }
    // Outside the range of periods the nearest case holds unchanged; nothing is extrapolated.
    if (!slower || !faster) return add((slower ? slower : faster)->matrices, 0.5, sum);
    const double from = 1 / double(slower->period), to = 1 / double(faster->period);
    // Linear in frequency: between periods 10 and 5, a period of 8 gives (0.125 - 0.1) / (0.2 -
    // 0.1) = 0.25, so the slower case counts 0.75 and the faster 0.25, each then halved. Where one
    // case is both neighbours, the share is 0 and not 0 / 0.
    const double share = to > from ? (1 / double(period) - from) / (to - from) : 0;
    add(slower->matrices, 0.5 * (1 - share), sum);
    add(faster->matrices, 0.5 * share, sum);
}

}  // namespace

HullEquations equations_at(const MotionMatrices& body, real period, real heading, real other_heading) {
    HullEquations hull;
    if (!body.solved.cases.empty()) {
        hull.panel_damping = body.solved.panel_damping;
        // The two halves make the mean over both headings, or the full matrices when the headings
        // are equal.
        add_half(body.solved, period, heading, hull.matrices);
        add_half(body.solved, period, other_heading, hull.matrices);
        return hull;
    }
    const auto copy = [](const Matrix<real>& from, Matrix<double>& to) {
        to.resize(from.rows(), from.cols());
        std::ranges::copy(from.values(), to.values().begin());
    };
    copy(body.external.mass, hull.matrices.mass);
    copy(body.external.damping, hull.matrices.damping);
    copy(body.external.stiffness, hull.matrices.stiffness);
    std::ranges::transform(hull.matrices.stiffness.values(), body.restoring.values(),
                           hull.matrices.stiffness.values().begin(), std::plus<double>{});
    return hull;
}

Status read_solved_equations(Run& run) {
    records::File file;
    // Having no such file is no error: the equations then come from the external and restoring
    // matrices.
    if (!file.open(core::equations_file_name, records::Open::read)) return {};
    core::EquationsOfMotion& solved = run.motion.solved;
    Status status = core::read_equations(file, run.model.modes(), solved);
    for (const core::Heading& heading : result_columns(run.headings))
        if (solved.by_heading && !heading_among(solved.cases, heading.degrees)) status = {-1};
    return status.done() ? status : core::failure("Inconsistent HOLTA_5S.EQM");
}

Status MOTSOL(const HullEquations& hull, const core::SymmetryPlan& plan, const core::Wave& wave, const AddedMass& added,
              const Matrix<cplx>& forces, Matrix<cplx>& motions) {
    const int n = plan.solutions();
    const double K = wave.K, damping_scale = wave.period / (2 * std::numbers::pi);
    Matrix<cplxd> equations(n, n);
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < n; ++i) {
            // Hull matrices are indexed by mode, added mass and damping by solution, so only the
            // former go through the plan.
            const int row = plan.mode[i], column = plan.mode[j];
            const double mass = hull.matrices.mass(row, column) + added.mass(i, j);
            // The hull's own damping is divided by the angular frequency before it joins that of
            // the panels: at a period of 4 pi it counts double.
            const double damping =
                hull.matrices.damping(row, column) * damping_scale + hull.panel_damping * added.damping(i, j);
            equations(i, j) = {hull.matrices.stiffness(row, column) - K * mass, K * damping};
        }
    std::vector<int> pivots(std::size_t(n), 0);
    Matrix<cplxd> x(n, forces.cols());
    std::ranges::copy(forces.values(), x.values().begin());
    // Gives `motions` its shape. When the matrix is singular it still holds the forces, so the
    // status must be checked before use.
    motions = forces;
    if (numerics::lu_factor(equations.view(), pivots) != 0) return {-1};
    numerics::lu_solve(equations.view(), pivots, x.view());
    std::ranges::transform(x.values(), motions.values().begin(), [](cplxd v) { return cplx(v); });
    // A factorisation that succeeds can still give values that overflow; these fail here too.
    return {core::all_finite(motions.values()) ? 0 : -1};
}

Status MotionFile::read(int modes) {
    records::File file;
    if (!file.open(core::motion_file_name, records::Open::read) || !core::read_motions(file, lines_))
        return inconsistent();
    // Places count from 1 and become rows below, so one out of range would write outside the
    // matrix.
    const bool sound =
        std::ranges::all_of(lines_, [&](const core::Motion& m) { return m.place >= 1 && m.place <= modes; });
    return sound ? Status{} : inconsistent();
}

Status MotionFile::RAOKVD(const core::Wave& wave, std::span<const core::Heading> headings, int solutions, int modes,
                          Matrix<cplx>& motions) {
    // The flag is set before reading, so later calls reuse the lines and do not check `modes`
    // again.
    if (!std::exchange(read_, true))
        if (const Status status = read(modes); !status.done()) return status;

    motions.resize(solutions, std::int64_t(headings.size()));
    Matrix<int> found(solutions, motions.cols());
    for (std::size_t h = 0; h < headings.size(); ++h) {
        const std::optional<real> own = heading_among(lines_, headings[h].degrees);
        for (const core::Motion& line : lines_) {
            if (line.heading != own || line.place > solutions) continue;
            // Periods agree within a relative 1e-4: for 10, a line at 10.0005 counts and one at
            // 10.002 does not. The negated form also skips a period that is not a number. Of
            // several matching lines the last one stands.
            if (!(std::abs(wave.period - line.period) / wave.period < 1e-4f)) continue;
            motions(line.place - 1, std::int64_t(h)) = line.amplitude;
            found(line.place - 1, std::int64_t(h)) = 1;
        }
    }
    // Every solution needs a line for each heading; a single gap fails the whole call.
    const bool complete = std::ranges::all_of(found.values(), [](int there) { return there == 1; });
    return complete ? Status{} : inconsistent();
}

}  // namespace vizuv
