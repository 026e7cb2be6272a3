// Body b has the degrees of freedom 6b to 6b + 5. Matrices are assembled and solved in double precision: stiff springs
// between bodies would leave nothing of their common motion in single precision.
#include "korva/motions/equations_of_motion.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <vector>

#include "base/modes.h"
#include "frame/messages.h"
#include "korva/motions/eigen_solutions.h"
#include "korva/motions/roll_damping.h"
#include "korva/motions/tank_matrices.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/solved_equations.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/solved_problems.h"
#include "numerics/lapack.h"

namespace korva {

using namespace modes;

void TNKFSC(MatrixView<double> added_mass, MatrixView<double> restoring, double omega) {
    for (const Tank& tank : tanks) {
        const Mat6 surface = surfaces_of(tank, REACOM(Real::density));
        for (int j = 0; j < 6; ++j)
            for (int i = 0; i < 6; ++i) {
                restoring(i, j) -= surface(i, j);
                added_mass(i, j) -= surface(i, j) / (omega * omega);
            }
    }
}

namespace {

using System = Matrix<cplxd>;

void add(const Mat6& block, Matrix<double>& to, int row_body, int column_body) {
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) to(6 * row_body + i, 6 * column_body + j) += block(i, j);
}

}  // namespace

Status add_pairs(Record type, int wave, Matrix<double>& to) {
    const int bodies = INTCOM(Integer::bodies);
    for (int column = 1; column <= bodies; ++column)
        for (int row = 1; row <= bodies; ++row) {
            Mat6 block;
            if (wave == all_waves && stored_length(type, {column, row}) == 0) continue;
            const Status read = wave != all_waves ? PGHYD(Get::record, type, {wave, column, row}, block.values())
                                                  : PGHYD(Get::record, type, {column, row}, block.values());
            if (!read.done()) return read;
            add(block, to, row - 1, column - 1);
        }
    return {};
}

namespace {

/// What doesn't depend on the wave.
struct Constant {
    Matrix<double> mass, restoring, damping;  ///< the last two couple the bodies
    ViscousRoll roll;
    bool has_roll = false;
    DragMode mode{};
    double frequency_unit = 1;  ///< sqrt(g/L)
    std::vector<int> held = held_modes();

    bool depends_on_heading() const {
        const bool one_matrix = mode == DragMode::sea && linearised_drag.short_crested;
        return has_roll || (mode != DragMode::none && !one_matrix);
    }
};

Status prepare(Constant& constant) {
    const std::int64_t n = 6 * INTCOM(Integer::bodies);
    for (Matrix<double>* m : {&constant.mass, &constant.restoring, &constant.damping}) m->resize(n, n);
    for (int b = 1; b <= INTCOM(Integer::bodies); ++b) {
        Mat6 mass;
        if (Status s = PGHYD(Get::record, Record::mass_matrices, {b, b}, mass.values()); !s.done()) return s;
        add(mass, constant.mass, b - 1, b - 1);
    }
    if (Status s = add_pairs(Record::coupling_restoring, all_waves, constant.restoring); !s.done()) return s;
    if (Status s = add_pairs(Record::coupling_damping, all_waves, constant.damping); !s.done()) return s;
    constant.mode = drag_mode();
    constant.frequency_unit = REACOM(Real::frequency_unit);
    constant.has_roll = LOGCOM(Option::roll_damping);
    return constant.has_roll ? ROLL(constant.roll) : Status{};
}

/// The matrices of one wave; heading by heading only what the heading changes is added.
struct WaveMatrices {
    int wave = 0;  ///< counts from 1
    double omega = 0;
    Matrix<double> added_mass, damping, restoring;
    Matrix<double> unplaced_damping, unplaced_restoring;  ///< what acts on bodies as a whole, for body 1 complete
};

/// Adds a roll damping and restoring that the whole body has.
void add_roll(real damping, real restoring, WaveMatrices& m) {
    m.damping(roll, roll) += damping;
    m.restoring(roll, roll) += restoring;
    m.unplaced_damping(roll, roll) += damping;
    m.unplaced_restoring(roll, roll) += restoring;
}

Status read_unplaced(WaveMatrices& m) {
    if (stored_length(Record::unplaced_matrices, {m.wave}) == 0) return {};
    std::array<real, 72> record;
    if (Status s = PGHYD(Get::record, Record::unplaced_matrices, {m.wave}, record); !s.done()) return s;
    Mat6 damping, restoring;
    std::copy_n(record.begin(), 36, damping.a.begin());
    std::copy_n(record.begin() + 36, 36, restoring.a.begin());
    add(damping, m.unplaced_damping, 0, 0);
    add(restoring, m.unplaced_restoring, 0, 0);
    return {};
}

Status read_wave(int wave, const Constant& constant, WaveMatrices& m) {
    m.wave = wave;
    m.omega = ARRCOM(RealRow::frequencies)[wave - 1] / constant.frequency_unit;
    m.added_mass.resize(constant.mass.rows(), constant.mass.rows());
    m.damping = m.unplaced_damping = constant.damping;
    m.restoring = m.unplaced_restoring = constant.restoring;
    if (Status s = add_pairs(Record::total_added_mass, wave, m.added_mass); !s.done()) return s;
    if (Status s = add_pairs(Record::total_damping, wave, m.damping); !s.done()) return s;
    if (Status s = add_pairs(Record::total_restoring, wave, m.restoring); !s.done()) return s;
    if (Status s = read_unplaced(m); !s.done()) return s;
    if (tanks.empty()) return {};
    const TankMatrices liquid = tank_matrices(wave - 1);
    add(liquid.added_mass, m.added_mass, 0, 0);
    add(liquid.damping, m.damping, 0, 0);
    add(liquid.restoring, m.restoring, 0, 0);
    return {};
}

/// The drag linearised about the motions of the last pass; headings count from 0.
Mat6 linear_drag(const Constant& constant, int wave, int heading) {
    const LinearisedDrag& drag = linearised_drag;
    if (!LOGCOM(Option::morison_model)) return {};
    if (constant.mode == DragMode::regular_waves && !drag.BDRAGF.empty())
        return drag.BDRAGF[drag.at(wave - 1, heading)];
    if (constant.mode == DragMode::sea && drag.short_crested && !drag.BDRAGS.empty()) return drag.BDRAGS[0];
    if (constant.mode == DragMode::sea && !drag.short_crested && !drag.BDRAGH.empty()) return drag.BDRAGH[heading];
    return {};
}

/// The matrices as they are for a heading (from 0).
WaveMatrices for_heading(const Constant& constant, WaveMatrices m, int heading) {
    const Mat6 drag = linear_drag(constant, m.wave, heading);
    add(REACOM(Real::damping_factor) * drag, m.damping, 0, 0);
    add((REACOM(Real::damping_factor) - 1) * drag, m.unplaced_damping, 0, 0);
    if (constant.has_roll)
        add_roll(constant.roll.damping(m.wave - 1, heading), constant.roll.added_restoring(heading), m);
    if (constant.mode == DragMode::quadratic_roll && heading < int(RDQCOM.BNDRD.size()))
        add_roll(RDQCOM.BNDRD[heading], 0, m);
    return m;
}

/// Separates the motions that are held from all others, and leaves them `diagonal`.
template <class T>
void separate(const std::vector<int>& held, T diagonal, Matrix<T>& from) {
    for (const int k : held) {
        for (std::int64_t i = 0; i < from.rows(); ++i) from(i, k) = from(k, i) = 0;
        from(k, k) = diagonal;
    }
}

Status solve_eigenproblem(const Constant& constant, const WaveMatrices& m, int heading) {
    Matrix<double> mass = m.added_mass, restoring = m.restoring;
    TNKFSC(mass, restoring, m.omega);
    std::ranges::transform(mass.values(), constant.mass.values(), mass.values().begin(), std::plus{});
    separate(constant.held, 1., mass);
    separate(constant.held, 0., restoring);
    return EIGENS(m.wave, heading, restoring, mass);
}

/// s (M + A) + i w B + C; in the equations of motion s is -w^2.
System equations(const Constant& constant, const WaveMatrices& m, double s) {
    System system(m.restoring.rows(), m.restoring.rows());
    for (std::int64_t j = 0; j < system.cols(); ++j)
        for (std::int64_t i = 0; i < system.rows(); ++i)
            system(i, j) = {m.restoring(i, j) + s * (constant.mass(i, j) + m.added_mass(i, j)),
                            m.omega * m.damping(i, j)};
    separate(constant.held, cplxd(1), system);
    return system;
}

/// Refuses a motion without inertia, damping and stiffness, as that of a spar about its axis when all masses stand
/// there. Where the motions before it give way, the sum of the three is then what rounding leaves of the inertia about
/// the origin, and its solution would be noise.
Status check_motions(const Constant& constant, const WaveMatrices& m) {
    constexpr double rounding = 5e-7;
    const double s = m.omega * m.omega;
    System sum = equations(constant, m, s);
    for (std::int64_t k = 0; k < sum.cols(); ++k) {
        if (std::abs(sum(k, k)) <= rounding * s * std::abs(constant.mass(k, k) + m.added_mass(k, k)))
            return frame::refused({" ",
                                   "NOTHING HOLDS MOTION " + std::to_string(k % 6 + 1) +
                                       (sum.cols() > 6 ? " OF BODY " + std::to_string(k / 6 + 1) : "") +
                                       ", AND IT HAS NO INERTIA",
                                   "(THAT OF A SMALL BODY FAR FROM THE ORIGIN IS LOST IN ROUNDING)"});
        for (std::int64_t j = k + 1; j < sum.cols(); ++j)
            for (std::int64_t i = k + 1; i < sum.rows(); ++i) sum(i, j) -= sum(i, k) * sum(k, j) / sum(k, k);
    }
    return {};
}

Status unsolvable(int info) {
    frame::issue({" ", "ERROR FROM SOLVING EQUATION OF MOTION", "THE INFO FLAG IS $$$$"}, {info});
    return {info < 0 ? info : -1};
}

Status read_forces(int wave, int heading, std::span<cplxd> forces) {
    for (int b = 1; b <= INTCOM(Integer::bodies); ++b) {
        Vec6c force;
        if (Status s = PGHYD(Get::record, Record::total_force, {wave, heading, b}, reals(force)); !s.done()) return s;
        std::ranges::copy(force.a, forces.begin() + 6 * (b - 1));
    }
    return {};
}

Status store_motions(int wave, int heading, std::span<const cplxd> motions) {
    for (int b = 1; b <= INTCOM(Integer::bodies); ++b) {
        Vec6c motion;
        for (int d = 0; d < 6; ++d) motion[d] = cplx(motions[6 * (b - 1) + d]);
        if (Status s = PGHYD(Put::rewrite, Record::motions, {wave, heading, b}, reals(motion)); !s.done()) return s;
    }
    return {};
}

/// Keeps the force that acts on body 1 as a whole, for sums of its loads. Most runs have none.
Status store_unplaced_force(const WaveMatrices& m, int heading, std::span<const cplxd> motions) {
    const Keys keys{m.wave, heading};
    Vec6c force;
    for (int i = 0; i < 6; ++i) {
        cplxd sum;
        for (std::size_t j = 0; j < motions.size(); ++j)
            sum -= cplxd(m.unplaced_restoring(i, j), m.omega * m.unplaced_damping(i, j)) * motions[j];
        force[i] = cplx(sum);
    }
    if (force == Vec6c{} && stored_length(Record::unplaced_force, keys) == 0) return {};
    return PGHYD(Put::rewrite, Record::unplaced_force, keys, reals(force));
}

/// Leaves the matrices of a heading, or of all, to vizuv. It adds the water around the panels, at any frequency; the
/// surface of the tanks is taken out, for its added mass belongs to this one.
Status keep(const Constant& constant, WaveMatrices m, int heading) {
    if (!has_panel_results(m.wave)) return {};
    const std::int64_t n = constant.mass.rows();
    Matrix<double> added_mass(n, n), damping(n, n);
    if (Status s = add_pairs(Record::added_mass, m.wave, added_mass); !s.done()) return s;
    if (Status s = add_pairs(Record::damping, m.wave, damping); !s.done()) return s;
    TNKFSC(m.added_mass, m.restoring, m.omega);
    for (std::int64_t j = 0; j < n; ++j)
        for (std::int64_t i = 0; i < n; ++i) {
            m.added_mass(i, j) += constant.mass(i, j) - added_mass(i, j);
            m.damping(i, j) -= solved_equations.panel_damping * damping(i, j);
        }
    solved_equations.cases.push_back({ARRCOM(RealRow::periods)[m.wave - 1],
                                      ARRCOM(RealRow::headings_in_degrees)[heading - 1],
                                      {std::move(m.added_mass), std::move(m.damping), std::move(m.restoring)}});
    return {};
}

/// Solves the headings `first` to `last`, which share their matrices.
Status solve(const Constant& constant, const WaveMatrices& m, int first, int last) {
    if (Status s = keep(constant, m, first); !s.done()) return s;
    if (Status s = check_motions(constant, m); !s.done()) return s;
    System system = equations(constant, m, -m.omega * m.omega), motions(system.rows(), last - first + 1);
    for (int heading = first; heading <= last; ++heading)
        if (Status s = read_forces(m.wave, heading, motions.col(heading - first)); !s.done()) return s;
    for (const int k : constant.held)
        for (std::int64_t column = 0; column < motions.cols(); ++column) motions(k, column) = 0;
    std::vector<int> pivots(system.rows());
    if (const int info = numerics::lu_factor(system.view(), pivots); info != 0) return unsolvable(info);
    numerics::lu_solve(system.view(), pivots, motions.view());
    if (!std::ranges::all_of(motions.values(),
                             [](auto x) { return std::isfinite(x.real()) && std::isfinite(x.imag()); }))
        return unsolvable(1);
    for (int heading = first; heading <= last; ++heading)
        if (Status s = store_motions(m.wave, heading, motions.col(heading - first)); !s.done()) return s;
    for (int heading = first; heading <= last; ++heading)
        if (Status s = store_unplaced_force(m, heading, motions.col(heading - first)); !s.done()) return s;
    return {};
}

Status solve_wave(const Constant& constant, int wave) {
    const int headings = INTCOM(Integer::headings);
    WaveMatrices m;
    if (Status s = read_wave(wave, constant, m); !s.done()) return s;
    // Linearised drag leaves the natural periods as they are, so the first pass finds them for all.
    if (!constant.has_roll && stored_length(Record::eigenvalues, {wave, 1}) == 0)
        if (Status s = solve_eigenproblem(constant, m, 1); !s.done()) return s;
    if (!constant.depends_on_heading()) return solve(constant, for_heading(constant, std::move(m), 0), 1, headings);
    for (int heading = 1; heading <= headings; ++heading) {
        const WaveMatrices own = for_heading(constant, m, heading - 1);
        if (constant.has_roll)
            if (Status s = solve_eigenproblem(constant, own, heading); !s.done()) return s;
        if (Status s = solve(constant, own, heading, heading); !s.done()) return s;
    }
    return {};
}

Status solve_all() {
    Constant constant;
    if (Status s = prepare(constant); !s.done()) return s;
    solved_equations = {.by_heading = constant.depends_on_heading(), .panel_damping = REACOM(Real::damping_factor)};
    for (int wave = 1; wave <= INTCOM(Integer::waves); ++wave)
        if (Status s = solve_wave(constant, wave); !s.done()) return s;
    return {};
}

}  // namespace

Status MOTION() {
    const Trace trace("MOTION");
    const Status status = solve_all();
    return status.done() ? status : frame::called_from("MOTION", {std::min(status.code, -1)});
}

}  // namespace korva
