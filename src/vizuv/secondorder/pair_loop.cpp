#include "vizuv/secondorder/pair_loop.h"

#include <map>
#include <optional>

#include "core/hull/symmetry.h"
#include "core/incident_wave.h"
#include "core/side_by_side.h"
#include "numerics/lapack.h"
#include "vizuv/firstorder/forces.h"
#include "vizuv/firstorder/motions.h"
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"
#include "vizuv/secondorder/field_points.h"
#include "vizuv/secondorder/second_motions.h"
#include "vizuv/secondorder/surface_forcing.h"

namespace vizuv {

namespace {

/// What is written of a pair. Rows of forces and motions are solutions, columns pairs of headings; what no option asks
/// for is empty.
struct PairResults {
    Matrix<cplx> quadratic, indirect, direct, motions;
    Matrix<cplx> hull_pressure;        ///< a column for each pair of headings of each quadrant
    Matrix<cplx> pressure, elevation;  ///< at the field points, and at those on the free surface
    int long_waves = 0;                ///< FarField::long_waves

    std::array<Matrix<cplx>*, 7> matrices() {
        return {&quadratic, &indirect, &direct, &motions, &hull_pressure, &pressure, &elevation};
    }

    /// A failed write comes back when the file is flushed.
    void write(records::File& file) {
        file.write(long_waves);
        for (const Matrix<cplx>* values : matrices()) {
            file.write(std::int32_t(values->rows()), std::int32_t(values->cols()));
            file.write(values->values());
        }
    }
    bool read(records::File& file) {
        if (!file.read(long_waves)) return false;
        for (Matrix<cplx>* values : matrices()) {
            std::int32_t rows = 0, cols = 0;
            if (!file.read(rows, cols)) return false;
            values->resize(rows, cols);
            if (!file.read(values->values())) return false;
        }
        return true;
    }
};

/// The wave of the Green function for a pair. Two close periods have a difference whose K times the depth lies below
/// what that function takes. It hardly changes there any more.
core::Wave green_wave(core::Wave wave) {
    constexpr real least = 1.0001e-5f;
    if (wave.deep() || wave.K * wave.depth >= least) return wave;
    wave.K = least / wave.depth;
    wave.k0 = core::EXPFN2(least) / wave.depth;
    return wave;
}

class PairLoop {
public:
    PairLoop(Run& run, FirstOrderStore& store)
        : run_(run),
          store_(store),
          plan_(core::SYMSET(run.model.isx, run.model.isy, run.second_order.mode_code,
                             run.second_order.solved_diffraction == 1)),
          hulls_(WLPREP(run.model, run.control.bodies)) {}

    Status prepare() {
        if (options_.second_order() == 1) return {};
        if (!numerics::room_for_products()) return core::failure(no_memory_for_pairs);
        if (options_[Option::second_field_pressure] == 1 || options_[Option::second_elevation] == 1)
            if (const Status status = field_points_.emplace(run_).prepare(); !status.done()) return status;
        if (plan_.parts.empty()) return {};  // no mode is asked for
        const PairProblems problems{
            .radiation = run_.second_order.solved_radiation >= 0, .sources = indirect(), .direct = direct()};
        return solver_.emplace(model_, plan_, run_.settings.max_rows, problems).RNKMAT();
    }

    /// What a pair needs of its process.
    platform::Needs needs() const {
        const std::int64_t headings = model_.heading_columns(), parts = std::int64_t(plan_.parts.size()),
                           columns = headings * headings * parts, panels = std::int64_t(model_.panels.size());
        platform::Needs needs = core::equation_needs(solver_ ? panels : 0, int(parts), plan_.solutions(), indirect());
        constexpr std::int64_t on_panel = 16, on_surface = 5;  // forcing, conditions and potentials of a column
        needs.memory += std::int64_t(sizeof(cplx)) * columns * (on_panel * panels + on_surface * run_.surface.size());
        return needs;
    }

    /// What a process computes at a time, at most its share of all. The indirect method solves nothing but radiation,
    /// which pairs of one frequency have in common. Their forces wait in memory for pairs before them: not too many.
    std::vector<PairGroup> groups() const {
        const int reach = indirect() && !direct() ? 1000 : 1, pairs = int(run_.second_order.pairs.size()),
                  processes = platform::useful_workers(pairs, needs());
        return by_frequency(model_, run_.second_order.pairs, reach, (pairs + processes - 1) / processes);
    }

    Status compute(const PairGroup& group, records::File& file) {
        assisting_flow_.reset();
        for (const int i : group.pairs) {
            WavePair pair = run_.second_order.pairs[i];
            pair.wave = group.wave;
            PairResults results;
            if (const Status status = compute(pair, results); !status.done()) return status;
            results.write(file);
        }
        return {};
    }

    void write(const WavePair& pair, const PairResults& results) {
        const bool moving = pair.kind != PairKind::mean;
        HDPAIR(run_, pair);
        if (options_[Option::quadratic_force] == 1) OUTQF2(run_, pair, plan_, results.quadratic);
        if (options_[Option::indirect_force] == 1 && moving)
            OUTIF2(run_, pair, plan_, results.indirect, results.long_waves);
        if (options_[Option::direct_force] == 1 && moving)
            OUTDF2(run_, pair, plan_, results.direct, results.long_waves);
        if (options_[Option::second_motion] > 0 && moving) OUTRA2(run_, pair, plan_, results.motions);
        if (options_[Option::second_body_pressure] == 1) OUTPB2(run_, pair, results.hull_pressure);
        if (options_[Option::second_field_pressure] == 1) OUTPF2(run_, pair, results.pressure);
        if (options_[Option::second_elevation] == 1) OUTEL2(run_, pair, results.elevation);
    }

private:
    Status compute(const WavePair& pair, PairResults& results) {
        if (pair.headings.empty()) return {};
        if (const Status status = store_.RD1ORD(pair, first_, second_); !status.done()) return status;
        const FirstOrder a{model_.waves[pair.first].K, first_.flow, first_.motions},
            b{model_.waves[pair.second].K, second_.flow, second_.motions};
        const FieldPair fields{a, b, pair.kind};
        results.quadratic = by_solution(F2QUAD(model_, hulls_, fields, pair.headings).force);
        // The difference of two equal frequencies is none: only products act, and steadily.
        PairPotential potential;
        if (solver_ && pair.kind != PairKind::mean)
            if (const Status status = compute_potential(pair, fields, results, potential); !status.done())
                return status;
        find_pressures(pair, fields, potential, results);
        return {};
    }

    /// The second-order potential with that of the motions. Without it the matrices are empty.
    struct PairPotential {
        Matrix<cplx> hull;    ///< on the panels: pair of headings + part * pairs
        Matrix<cplx> points;  ///< at the field points, a column for each pair of headings
    };

    /// What acts on the second-order potential of a pair, on the hull and around it.
    struct PairForcing {
        core::Wave wave;  ///< as the Green function has it
        core::GreenDepth depth;
        PairAround around;
        core::IncidentValues incident;
        std::optional<BodyForcing> body;  ///< with radiation only
    };

    Status form_forcing(const WavePair& pair, const FieldPair& fields, PairForcing& forcing, int& long_waves) {
        forcing.wave = green_wave(pair.wave);
        if (!pair.wave.deep() && !core::HGRN98(forcing.wave.K * pair.wave.depth, forcing.depth).done())
            return core::failure("Error return in HGRN98: depth HBOT is illegal ");
        forcing.around.forcing = FSFOR2(model_, plan_, hulls_, run_.surface, pair, first_, second_);
        forcing.incident = INCPT2(model_, plan_, pair);
        if (model_.radiation()) forcing.body = BDFOR2(model_, hulls_, plan_, fields, pair.headings);

        if (run_.surface.head.empty() && !indirect()) return {};  // the direct method goes as far as the surface does
        FarField far({model_.waves[pair.first], model_.waves[pair.second], pair.wave, pair.kind == PairKind::difference,
                      run_.surface.radius});
        long_waves = far.long_waves();
        if (long_waves != 0) return {};
        if (const Status status = far.integrate(pair.first + 1, pair.second + 1); !status.done()) return status;
        forcing.around.far =
            far_fields(far, store_.far_waves(pair.first), store_.far_waves(pair.second), pair.headings);
        return {};
    }

    Status compute_potential(const WavePair& pair, const FieldPair& fields, PairResults& results,
                             PairPotential& potential) {
        PairForcing forcing;
        Status status = form_forcing(pair, fields, forcing, results.long_waves);
        if (!status.done()) return status;
        const SurfaceAction action{run_.surface, plan_,        forcing.around, forcing.body ? &*forcing.body : nullptr,
                                   forcing.wave, forcing.depth};
        status = solve(action, pair, forcing.incident, potential);
        if (!status.done()) return status;

        if (indirect()) {
            results.indirect = indirect_forces(action, forcing.incident).sum();
            core::CXADD(results.indirect, results.quadratic);
        }
        if (options_[Option::direct_force] == 1 || options_[Option::second_motion] == 2) {
            results.direct = pressure_forces(model_, plan_, potential.hull);
            core::CXADD(results.direct, results.quadratic);
        }
        return options_[Option::second_motion] > 0 ? move_hull(action, pair, fields, results, potential) : Status{};
    }

    /// Finds the second-order motions, and adds the potential that they radiate.
    Status move_hull(const SurfaceAction& action, const WavePair& pair, const FieldPair& fields, PairResults& results,
                     PairPotential& potential) {
        Matrix<cplx> force = options_[Option::second_motion] == 1 ? results.indirect : results.direct;
        core::CXADD(force, by_solution(MOTN2(model_, hulls_, run_.motion.external.mass, pair, fields)));
        const AddedMass added = ADMDMP(model_, plan_, solver_->radiation().potential);
        if (!solve_motions(pair, added, force, results.motions).done())
            return core::failure("Singular equations of motion of the second order, first period I=", pair.first + 1);
        if (options_[Option::second_body_pressure] == 1)
            BPMOT2(plan_, pair.wave, solver_->radiation(), results.motions, potential.hull);
        if (!field_points_) return {};
        return field_points_->FPMOT2(action, pair, solver_->radiation(), results.motions, potential.points);
    }

    /// Solves the headings together, unless the equations depend on them.
    Status solve_motions(const WavePair& pair, const AddedMass& added, const Matrix<cplx>& force,
                         Matrix<cplx>& motions) const {
        const auto solve = [&](const HeadingPair& headings, const Matrix<cplx>& forces, Matrix<cplx>& moved) {
            const HullEquations hull =
                equations_at(run_.motion, pair.wave.period, model_.headings[headings.first].degrees,
                             model_.headings[headings.second].degrees);
            return MOTSOL(hull, plan_, pair.wave, added, forces, moved);
        };
        if (!run_.motion.solved.by_heading) return solve(pair.headings.front(), force, motions);
        motions.resize(force.rows(), force.cols());
        Matrix<cplx> own(force.rows(), 1), moved;
        for (std::int64_t n = 0; n < force.cols(); ++n) {
            std::ranges::copy(force.col(n), own.values().begin());
            if (const Status status = solve(pair.headings[n], own, moved); !status.done()) return status;
            std::ranges::copy(moved.values(), motions.col(n).begin());
        }
        return {};
    }

    bool indirect() const { return options_[Option::indirect_force] == 1 || options_[Option::second_motion] == 1; }
    bool direct() const { return options_.second_order() >= 3; }

    /// Finds the radiation potentials at the frequency of a pair and, by the direct method, that of the second order.
    Status solve(const SurfaceAction& action, const WavePair& pair, const core::IncidentValues& incident,
                 PairPotential& potential) {
        if (assisting_flow_) return {};  // a pair of this frequency has solved all
        HullCondition condition = hull_condition(incident, action.body);
        if (const Status status = solver_->WAVGR2(action.wave, action.depth, condition); !status.done()) return status;
        if (direct()) {
            FSINT2(action, store_.influence(), solver_->potential);
            std::vector<Vec3> centres;
            for (const core::Panel& panel : model_.panels) centres.push_back(panel.centre);
            add_far_field(action, centres, solver_->potential);
        }
        if (const Status status = solver_->solve(action.wave); !status.done()) return status;
        if (indirect())
            assisting_flow_ = INDFSP(hulls_, run_.surface, store_.influence(), action.wave, action.depth,
                                     {plan_, solver_->radiation()});
        if (!direct()) return {};

        potential.hull = solver_->potential;
        core::CXADD(potential.hull, incident.potential);
        if (!field_points_) return {};
        HullLayers layers{std::move(condition.normal_velocity), solver_->potential, std::move(condition.vector)};
        for (cplx& value : layers.dipole.values()) value = -value;
        return field_points_->FPPRS2(action, pair, layers, potential.points);
    }

    IndirectForces indirect_forces(const SurfaceAction& action, const core::IncidentValues& incident) const {
        const Assisting assisting{plan_, solver_->radiation()};
        IndirectForces forces;
        INDIR1(model_, incident, assisting, forces);
        if (action.body) forces.body = INDIR2(model_, hulls_, assisting, *action.body);
        INDFSI(model_, run_.surface, action.wave, action.around, *assisting_flow_, assisting, forces);
        return forces;
    }

    /// Adds the pressure of the first-order quantities to that of the potential.
    void find_pressures(const WavePair& pair, const FieldPair& fields, const PairPotential& potential,
                        PairResults& results) const {
        if (options_[Option::second_body_pressure] == 1) {
            results.hull_pressure = quadratic_pressure(model_, hulls_, fields, pair.headings);
            if (potential.hull.cols() > 0) core::CXADD(results.hull_pressure, BPEXP2(plan_, potential.hull));
        }
        if (!field_points_) return;
        results.pressure = velocity_pressure(fields, first_.points, second_.points, pair.headings);
        if (potential.points.cols() > 0) core::CXADD(results.pressure, potential.points);
        if (options_[Option::second_elevation] == 1)
            results.elevation = FSELV2(fields, first_.points, second_.points, pair.headings,
                                       run_.control.surface_points, results.pressure);
    }

    /// The rows of the modes that are asked for, in the order of their solutions.
    Matrix<cplx> by_solution(const Matrix<cplx>& by_mode) const {
        Matrix<cplx> rows(plan_.solutions(), by_mode.cols());
        for (std::int64_t n = 0; n < rows.cols(); ++n)
            for (int s = 0; s < plan_.solutions(); ++s) rows(s, n) = by_mode(plan_.mode[s], n);
        return rows;
    }

    Run& run_;
    const core::PotentialRun& model_ = run_.model;
    const Options& options_ = run_.control.options;
    FirstOrderStore& store_;
    const core::SymmetryPlan plan_;  ///< of the modes that the second order is wanted for
    const std::vector<HullGeometry> hulls_;
    std::optional<PairSolver> solver_;                 ///< when the second-order potential is wanted
    std::optional<FieldPoints> field_points_;          ///< when it is wanted there, too
    FirstOrderFields first_, second_;                  ///< of the present pair
    std::optional<core::SurfaceFlow> assisting_flow_;  ///< of the present group, once its radiation is solved
};

}  // namespace

void HDPAIR(Run& run, const WavePair& pair) {
    const std::vector<core::Wave>& waves = run.model.waves;
    Table page(run);
    page.write("(1X,A,/)", std::string(72, '*'));
    if (pair.kind == PairKind::mean)
        page.write("(A,27X,A)", " 2nd-order period = infinite", " Wavenumber = zero ");
    else
        page.write("(A,1P,E13.6,3X,A,E13.6)", " 2nd-order period (sec) = ", pair.wave.period,
                   "Wavenumber (kL) = ", pair.wave.k0);
    page.write("(/1X,A,2I5,10X,A,1P,2E13.6)", "Period indices:  ", pair.first + 1, pair.second + 1,
               "Periods: ", waves[pair.first].period, waves[pair.second].period);
    page.write("(1X,A)", std::string(72, '-'));
}

Status compute_pairs(Run& run, FirstOrderStore& store) {
    if (run.control.options.second_order() == 0) return {};
    PairLoop loop(run, store);
    if (const Status status = loop.prepare(); !status.done()) return status;
    const std::vector<PairGroup> groups = loop.groups();
    std::map<int, PairResults> waiting;  // for pairs before them
    int next = 0;
    const auto take = [&](int group, records::File& file) {
        for (const int i : groups[group].pairs)
            if (!waiting[i].read(file)) return core::failure("Error in scratch file of the second order, UNIT=", 15);
        for (auto pair = waiting.begin(); pair != waiting.end() && pair->first == next; pair = waiting.erase(pair))
            loop.write(run.second_order.pairs[next++], pair->second);
        return run.numeric.check();
    };
    return core::side_by_side(
        {.rounds = int(groups.size()),
         .needs = loop.needs(),
         .work = [&](int group, records::File& file) { return loop.compute(groups[group], file); },
         .take = take});
}

}  // namespace vizuv
