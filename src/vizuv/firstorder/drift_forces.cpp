/*
 * Computes the forces and motions of a slowly drifting hull to first order in its drift velocity.
 * ADMWDD integrates the changes of the radiation potentials, and DIFWDD those of the exciting
 * forces; HASWDD gets these forces from the waves that the radiation solutions send out instead.
 * MOTWDD puts either set of forces into the equations that drifting_equations prepares, and solves
 * for the motions, their derivative with the heading and their change with each drift mode.
 * Matrices of solutions are numbered by solution, those of the body by mode, and the symmetry plan
 * translates between them.
 */
#include "vizuv/firstorder/drift_forces.h"

#include <cmath>
#include <numbers>

#include "base/modes.h"
#include "core/equations/panel_values.h"
#include "core/hull/symmetry.h"
#include "numerics/lapack.h"
#include "vizuv/firstorder/motions.h"

namespace vizuv {

namespace {

using core::DriftMode;

constexpr cplxd I{0, 1};

/// Integral over the whole hull of what `value` gives at a panel, times the normal of a mode.
template <class Value>
cplx integral(const core::PotentialRun& model, int mode, Value value) {
    cplxd sum;
    for (std::int64_t j = 0; j < std::int64_t(model.panels.size()); ++j)
        sum += double(model.panels[j].area()) * double(model.normals(mode, j)) * value(j);
    // One quadrant is summed and multiplied by the number of images, for example by 4 with two
    // planes of symmetry. This holds only if `value` has the symmetry of the mode, so callers must
    // pair each mode with a matching part.
    return cplx(double(core::quadrants(model.plan).size()) * sum);
}

DriftValues room_for(std::int64_t rows, std::int64_t headings) {
    DriftValues values{Matrix<cplx>(rows, headings), Matrix<cplx>(rows, headings), {}};
    for (Matrix<cplx>& m : values.moving) m.resize(rows, headings);
    return values;
}

}  // namespace

// With K, a mode couples to motions of its own part; with a drift mode, to those of the partner
// part. Integrals of other pairs cancel over the hull and are not computed, but MOTWDD reads the
// full matrices, so these entries have to be 0.
AddedMassChanges ADMWDD(const core::PotentialRun& model, const core::Wave& wave,
                        const core::PeriodSolutions& solutions) {
    const core::SymmetryPlan& plan = model.plan;
    const int n = plan.solutions();
    AddedMassChanges changes{Matrix<cplx>(n, n), {}};
    for (Matrix<cplx>& m : changes.moving) m.resize(n, n);
    const auto partner = core::WDDSYM(plan).parts();
    const core::PotentialChanges& potentials = solutions.drift.radiation;
    const Matrix<real>& flow = model.drift.hull_velocity;
    for (std::size_t k = 0; k < plan.parts.size(); ++k)
        for (const int mode : plan.parts[k].modes) {
            const int row = plan.solution[mode];
            for (const int motion : plan.parts[k].modes) {
                const int c = plan.solution[motion];
                changes.K(row, c) = integral(model, mode, [&](std::int64_t j) { return cplxd(potentials.K(j, c)); });
            }
            for (int v = 0; v < 3; ++v)
                for (const int motion : plan.parts[partner[std::size_t(v)][k]].modes) {
                    const int c = plan.solution[motion];
                    const cplxd factor = v == DriftMode::yaw ? I : I / double(wave.K);
                    changes.moving[v](row, c) = integral(model, mode, [&](std::int64_t j) {
                        return cplxd(potentials.moving[v](j, c)) -
                               factor * carried(flow, j, v, velocity_at(solutions.radiation.velocity, j, 3 * c));
                    });
                }
        }
    return changes;
}

// Without diffraction the matrices keep their size but nothing is integrated.
DriftValues DIFWDD(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions) {
    const core::SymmetryPlan& plan = model.plan;
    const std::int64_t headings = model.heading_columns();
    DriftValues forces = room_for(plan.solutions(), headings);
    if (!model.diffraction()) return forces;
    const auto partner = core::WDDSYM(plan).parts();
    const Matrix<cplx>&phi = solutions.diffraction.potential, &turned = solutions.drift.turned.potential;
    const Matrix<real>& flow = model.drift.hull_velocity;
    for (std::size_t k = 0; k < plan.parts.size(); ++k)
        for (const int mode : plan.parts[k].modes)
            for (std::int64_t h = 0; h < headings; ++h) {
                const int row = plan.solution[mode];
                const std::int64_t c = h + std::int64_t(k) * headings;
                const std::array along{model.headings[h].cosine, model.headings[h].sine};
                forces.value(row, h) = integral(model, mode, [&](std::int64_t j) { return cplxd(phi(j, c)); });
                forces.turned(row, h) = integral(model, mode, [&](std::int64_t j) { return cplxd(turned(j, c)); });
                const double k_over_K = wave.k0 / wave.K;
                for (int v = 0; v < 3; ++v) {
                    // The steady flow of a drift mode changes the symmetry, so the velocity comes
                    // from the partner part, while the potentials come from the part of the mode.
                    const std::int64_t other = h + partner[v][k] * headings;
                    const cplxd factor = v == DriftMode::yaw ? I : I / double(wave.K);
                    forces.moving[v](row, h) = integral(model, mode, [&](std::int64_t j) {
                        // The effect of the frequency of encounter on the pressure. If k0 equals K
                        // and the heading is 0 degrees, this is -phi for surge and 0 for sway.
                        const cplxd own =
                            v == DriftMode::yaw ? I * cplxd(turned(j, c)) : -k_over_K * along[v] * cplxd(phi(j, c));
                        return cplxd(solutions.drift.diffraction.moving[v](j, c)) + own -
                               factor * carried(flow, j, v, velocity_at(solutions.diffraction.velocity, j, 3 * other));
                    });
                }
            }
    return forces;
}

// The Haskind relation: the force of a heading follows from the waves that the radiation solutions
// send in the opposite direction, so no diffraction solution is needed.
DriftValues HASWDD(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions,
                   std::span<const core::Heading> headings) {
    const DriftWaves waves(model, wave, solutions);
    DriftValues forces = room_for(model.plan.solutions(), std::int64_t(headings.size()));
    const double k = wave.k0, K = wave.K;
    // Makes a plane wave of unit amplitude of the far Green function.
    const cplxd E = std::exp(I * (std::numbers::pi / 4)) * double(waves.dispersion().first) *
                    std::sqrt(2 * std::numbers::pi / k) / (4 * std::numbers::pi);
    for (std::size_t h = 0; h < headings.size(); ++h) {
        const double c = headings[h].cosine, s = headings[h].sine;
        const FarFieldSums sums = waves.sums(-c, -s, true);
        const auto column = std::int64_t(h);
        for (std::int64_t row = 0; row < std::ssize(sums.radiation); ++row) {
            const KochinChanges& H = sums.radiation[row];
            forces.value(row, column) = cplx(E * H.value), forces.turned(row, column) = cplx(E * H.t);
            forces.moving[DriftMode::surge](row, column) = cplx(-E * (H.U + k * c / K * H.value));
            forces.moving[DriftMode::sway](row, column) = cplx(-E * (H.V + k * s / K * H.value));
            forces.moving[DriftMode::yaw](row, column) = cplx(-E * (H.O - I * H.t));
        }
    }
    return forces;
}

// The matrix of the Coriolis forces in yaw, without their factor 2, which MOTWDD applies. For a
// plain mass m it has -m at (0, 1) and m at (1, 0): a velocity along y is turned into a force
// along x, and the reverse.
Fixed<double, 6, 6> carried_mass(const Matrix<double>& M) {
    using namespace modes;
    Fixed<double, 6, 6> G;
    for (int c = 0; c < 6; ++c) G(0, c) = -M(1, c), G(1, c) = M(0, c);
    for (int r = 3; r < 6; ++r)
        for (int c = 0; c < 3; ++c) G(r, c) = -G(c, r);
    // The three moments of inertia combine to twice the integral of z squared over the mass, hence
    // the half: moments of 5, 6 and 7 give -2 here.
    G(roll, pitch) = -0.5 * (M(roll, roll) + M(pitch, pitch) - M(yaw, yaw)), G(pitch, roll) = -G(roll, pitch);
    G(roll, yaw) = -M(pitch, yaw), G(yaw, roll) = M(pitch, yaw);
    G(pitch, yaw) = M(roll, yaw), G(yaw, pitch) = -M(roll, yaw);
    return G;
}

std::vector<core::EquationMatrices> drifting_equations(const Run& run, const core::Wave& wave, const AddedMass& added) {
    const core::SymmetryPlan& plan = run.model.plan;
    std::vector<core::EquationMatrices> all;
    for (const core::Heading& heading : result_columns(run.headings)) {
        HullEquations hull = equations_at(run.motion, wave.period, heading.degrees, heading.degrees);
        // MOTWDD adds the full damping of the panels, so the share to be replaced is taken out
        // beforehand. With panel_damping at 0.25, three quarters are subtracted and a quarter
        // remains. The factor 2 pi / period cancels the `time` by which MOTWDD multiplies the
        // damping.
        const double replaced = (1 - hull.panel_damping) * 2 * std::numbers::pi / wave.period;
        for (int i = 0; replaced != 0 && i < plan.solutions(); ++i)
            for (int j = 0; j < plan.solutions(); ++j)
                hull.matrices.damping(plan.mode[i], plan.mode[j]) -= replaced * added.damping(i, j);
        all.push_back(std::move(hull.matrices));
    }
    return all;
}

// `equations` and the headings of the run need an entry for each column of the forces.
Status MOTWDD(const Run& run, const core::Wave& wave, std::span<const core::EquationMatrices> equations,
              const AddedMass& added, const AddedMassChanges& changes, const DriftValues& forces,
              DriftValues& motions) {
    const core::SymmetryPlan& plan = run.model.plan;
    const int n = plan.solutions();
    const double K = wave.K, k = wave.k0, time = wave.period / (2 * std::numbers::pi);
    motions = room_for(n, forces.value.cols());
    for (std::int64_t h = 0; h < forces.value.cols(); ++h) {
        const core::EquationMatrices& body = equations[h];
        const std::array along{run.headings[h].cosine, run.headings[h].sine};
        const Fixed<double, 6, 6> G = carried_mass(body.mass);
        // For a fixed heading S depends on the drift velocity through K, through the added mass
        // and, in yaw, through Coriolis forces. Differentiating S x = F therefore gives a system
        // with the same S for every change of x, and only the right side differs.
        Matrix<cplxd> S(n, n), Q(n, n);  // the equations are S x = F, and Q = -dS/dK
        for (int j = 0; j < n; ++j)
            for (int i = 0; i < n; ++i) {
                const int row = plan.mode[i], column = plan.mode[j];
                const double mass = body.mass(row, column) + added.mass(i, j);
                const double damping = body.damping(row, column) * time;
                S(i, j) = body.stiffness(row, column) - K * mass + I * K * (damping + added.damping(i, j));
                // The damping of the body counts half because its term in S, K times the period,
                // grows with the square root of K. The added mass and damping themselves vary with
                // K, which gives the last term.
                Q(i, j) = mass - I * (added.damping(i, j) + 0.5 * damping) + K * cplxd(changes.K(i, j));
            }
        std::vector<int> pivots(std::size_t(n), 0);
        // One factorisation serves the motions, their derivative and the three changes. A singular
        // matrix ends the whole calculation.
        if (numerics::lu_factor(S.view(), pivots) != 0) return {-1};
        const auto solve = [&](Matrix<cplxd>& x, Matrix<cplx>& to) {
            numerics::lu_solve(S.view(), pivots, x.view());
            std::ranges::transform(x.values(), to.col(h).begin(), [](cplxd v) { return cplx(v); });
        };
        const auto load = [&](const Matrix<cplx>& from) {
            Matrix<cplxd> x(n, 1);
            std::ranges::copy(from.col(h), x.values().begin());
            return x;
        };
        // These two come first, since the right sides below contain both. solve leaves its result
        // in x and turned in double precision, and the rounded copy goes to `motions`.
        Matrix<cplxd> x = load(forces.value), turned = load(forces.turned);
        solve(x, motions.value), solve(turned, motions.turned);
        for (int v = 0; v < 3; ++v) {
            Matrix<cplxd> right = load(forces.moving[v]);
            for (int i = 0; i < n; ++i)
                for (int j = 0; j < n; ++j) {
                    const cplxd moving(changes.moving[v](i, j));
                    // The terms moved over from the left side. K changes by -2 k along[v] for
                    // surge and sway; in yaw this becomes 2 I K times the derivative with the
                    // heading, so Q acts on `turned` instead of x.
                    right(i, 0) += v == DriftMode::yaw
                                       ? K * (moving - 2. * I * G(plan.mode[i], plan.mode[j])) * x(j, 0) +
                                             2. * I * K * Q(i, j) * turned(j, 0)
                                       : (K * moving - 2 * k * along[v] * Q(i, j)) * x(j, 0);
                }
            solve(right, motions.moving[v]);
        }
    }
    return {core::all_finite(motions.value.values()) ? 0 : -1};
}

}  // namespace vizuv
