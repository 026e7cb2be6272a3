/*
 * Solves the wave periods of a run and gathers their solutions in one scratch file. solve_periods
 * prepares one PeriodSolver and gives side_by_side two steps for a period: solve writes k0, the
 * iteration counts and the solutions to a result file, and take reads them back in the same order,
 * reports them and passes the solutions on to `periods`. Within solve the potentials come before
 * the sources, whose right-hand sides RHSSRC makes from them. With IWADD = 1 solve_drift_period
 * replaces both steps and builds on the steady flow found in prepare.
 */
#include "gadro/period_loop.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "core/files/potential_file.h"
#include "core/run_log.h"
#include "core/side_by_side.h"
#include "gadro/drift_period.h"
#include "gadro/filled_tank.h"
#include "numerics/lapack.h"

namespace gadro {

namespace {

/// What all periods share: the Rankine part of the influence matrices, and room for the equations and solutions of one
/// period.
class PeriodSolver {
public:
    // The panels and the plan of the model must be final by now, since the sizes of both sets of
    // equations are taken from them.
    explicit PeriodSolver(Run& run)
        : run_(run),
          model_(run.model),
          formulation_(model_.formulation()),
          potential_({size(), parts(), 64}, model_.solver, memory_),
          source_({size(), parts(), 72}, model_.solver, memory_, core::LeftHandSides::FirstPart::on_file) {
        // The run counts tanks from 1 and has 0 for none, while FilledTank takes an index from 0.
        formulation_.tank = run.tank > 0;
        if (run.tank > 0) tank_.emplace(model_, run.tank - 1);
    }

    Status prepare() {
        if (!core::allocate(solutions_, model_))
            return core::failure(formulation_.source ? " RAM too small.  Reduce MAXSCR, NEQN, or set ISOR=0 "
                                                     : " RAM too small for number of panels ");
        // Both sets of equations work in this one square, so it needs its size before any is
        // solved: 2,000 rows take 4 million complex values.
        const std::int64_t rows = core::rows_in_memory(size(), model_.solver);
        if (!memory_.try_resize(rows * rows) || !numerics::room_for_products())
            return core::failure(" RAM too small.  Reduce MAXSCR ");
        const Status status = core::RANKIN(influence(), rankine_);
        // The steady flow is solved with the Rankine part, so that must have succeeded.
        return status.done() && model_.iwadd == 1 ? prepare_drift() : status;
    }

    platform::Needs needs() const {
        const int problems = model_.iwadd == 1 ? 5 : 1;
        // Modes count once and headings once for each part: 6 modes, 3 heading columns and 4 parts
        // make 6 + 12 = 18 columns, or 90 with IWADD = 1.
        const std::int64_t columns = problems * (model_.modes() + std::int64_t(model_.heading_columns()) * parts());
        platform::Needs needs = core::equation_needs(size(), parts(), columns, formulation_.source);
        if (model_.iwadd == 1) {  // the factors for the potentials are kept on file
            // A full square for each part: 1,000 panels and 4 parts make 4 million complex values,
            // counted against memory as well as disk.
            const std::int64_t factors = std::int64_t(sizeof(cplx)) * parts() * size() * size();
            needs.memory += factors, needs.disk += factors;
        }
        return needs;
    }

    /// Solves a period and writes the solutions to `result`.
    Status solve(core::Wave wave, records::File& result) {
        core::GreenDepth depth;
        // In deep water, or without a positive period, k0 stays as it came. Otherwise it is a
        // multiple of K: a ratio of 1.2 and K = 0.5 give 0.6.
        if (!wave.deep() && wave.period > 0) {
            if (!core::HGRN98(wave.K * wave.depth, depth).done())
                return core::failure("Error return in HGRN98: depth HBOT is illegal ");
            wave.k0 = depth.ratio * wave.K;
        }
        core::Iterations potentials, sources;
        if (model_.iwadd == 1) {
            DriftIterations both;
            const Status status = solve_drift_period(stores(), *centres_, wave, depth, solutions_, both);
            if (!status.done()) return status;
            potentials = both.potentials, sources = both.sources;
        } else {
            if (const Status status = solve_potentials(wave, depth, potentials); !status.done()) return status;
            if (formulation_.source)
                if (const Status status = solve_sources(wave, sources); !status.done()) return status;
        }
        // `wave` is a copy, so k0 reaches the run by way of the file. The source counts are
        // written even without source equations, which gives take one layout to read.
        result.write(wave.k0);
        result.write(potentials.radiation, potentials.diffraction, sources.radiation, sources.diffraction);
        (void)core::STOPER(result, model_, solutions_);  // a failed write comes back when the file is flushed
        return {};
    }

    /// Tells of a period that is solved, and adds its solutions to `periods`.
    Status take(core::Wave& wave, records::File& result, records::File& periods) {
        core::Iterations potentials, sources;
        // Reads in the order in which solve writes. k0 goes straight into the wave of the run.
        if (!result.read(wave.k0) ||
            !result.read(potentials.radiation, potentials.diffraction, sources.radiation, sources.diffraction))
            return core::failure(" Error reading scratch file, UNIT =", 8);
        // solutions_ is the buffer here as well, so what solve left in it is overwritten.
        if (const Status status = core::PotentialReader(result).RDPOT1(model_, solutions_); !status.done())
            return status;
        PRGLIN(wave, potentials, formulation_.source ? &sources : nullptr, run_);
        return core::STOPER(periods, model_, solutions_) ? Status{}
                                                         : core::failure(" Error writing scratch file, UNIT =", 8);
    }

private:
    std::int64_t size() const { return std::int64_t(model_.panels.size()); }
    int parts() const { return int(model_.plan.parts.size()); }
    core::InfluenceModel influence() const {
        // A filled tank brings its own normals, which replace those of the model in the influence
        // integrals.
        const Matrix<real>& normals = tank_ ? tank_->normals() : model_.normals;
        return {model_.panels, model_.plan, normals, model_.surface_flags, model_.depth, formulation_};
    }
    /// With stores of its own: files that are open before the periods begin would be shared by all of them.
    Status find_steady_flow() {
        core::LeftHandSides potential({size(), parts(), 64}, model_.solver, memory_),
            source({size(), parts(), 72}, model_.solver, memory_, core::LeftHandSides::FirstPart::on_file);
        core::VelocityRows velocity;
        return solve_steady_flow({rankine_, potential, source, velocity}, run_.model);
    }
    Status prepare_drift() {
        if (const Status status = find_steady_flow(); !status.done()) return status;
        // With IWADD = 1 solve dereferences centres_ without a test and relies on this step.
        return centres_.emplace(model_, model_.panels).integrate();
    }
    EquationStores stores() { return {rankine_, potential_, source_, velocity_}; }
    core::SolveOptions options() const {
        return {.radiation = formulation_.radiation, .diffraction = formulation_.diffraction};
    }

    Status solve_potentials(const core::Wave& wave, const core::GreenDepth& depth, core::Iterations& iterations) {
        // These refer to the storage in solutions_, so what is solved here is what solve writes
        // out.
        const core::PanelValues values{solutions_.radiation.potential, solutions_.diffraction.potential};
        // incident_ is used again below and, for the same period, by RHSSRC.
        if (formulation_.diffraction) core::INCRHS(influence(), wave, model_.headings, values, incident_);
        // Null pointers leave out what the run doesn't ask for. The source equations and the
        // velocity rows are made in the same pass as the equations for the potentials, so
        // solve_sources depends on this call for its period.
        const core::PeriodEquations equations{
            .potential = potential_,
            .source = formulation_.source ? &source_ : nullptr,
            .velocity = formulation_.source ? &velocity_ : nullptr,
            .values = values,
            .normal_velocity = formulation_.diffraction ? &incident_.normal_velocity : nullptr};
        if (const Status status = core::WAVEGR(influence(), rankine_, wave, depth, equations); !status.done())
            return status;
        core::SolveOptions how = options();
        // Gives -1 when there is no tank.
        how.tank = run_.tank - 1;
        if (const Status status = core::SOLVE(model_.plan, potential_, how, values, iterations); !status.done())
            return status;

        // In the scattering formulation the solution lacks the incident wave, and adding it gives
        // the total potential. This comes before ZROPAN, or the lid would take up the incident
        // potential after it was cleared.
        if (formulation_.diffraction && formulation_.scattering) core::CXADD(values.diffraction, incident_.potential);
        if (model_.irr > 0) core::ZROPAN(values, model_.surface_flags);
        if (tank_) tank_->complete(values.radiation);
        return {};
    }

    Status solve_sources(const core::Wave& wave, core::Iterations& iterations) {
        // The right-hand sides are put where the strengths will stand, and SOLVE replaces them.
        // BVEL then needs the finished strengths.
        RHSSRC(model_, wave, incident_, solutions_);
        core::SolveOptions how = options();
        if (model_.irr != 0) how.tolerance = 1e-4f;
        const core::PanelValues sources{solutions_.radiation.source, solutions_.diffraction.source};
        if (const Status status = core::SOLVE(model_.plan, source_, how, sources, iterations); !status.done())
            return status;
        return core::BVEL(model_.plan, velocity_, sources,
                          {solutions_.radiation.velocity, solutions_.diffraction.velocity});
    }

    // Members are constructed in this order: model_ has to precede what calls size() and parts(),
    // and memory_ the two sets of equations that are given it.
    Run& run_;
    const core::PotentialRun& model_;
    core::Formulation formulation_;
    Array<cplx> memory_;
    core::LeftHandSides potential_, source_;
    core::VelocityRows velocity_;
    core::RankineStore rankine_;
    core::IncidentValues incident_;
    std::optional<FilledTank> tank_;
    std::optional<core::DriftPoints> centres_;  ///< of the panels; with IWADD = 1 only
    core::PeriodSolutions solutions_;
};

}  // namespace

Status solve_periods(Run& run, records::File& periods) {
    // Opened even for a run without periods, because GADRO hands the file on to WRTP2F in that
    // case too.
    if (!periods.open("", records::Open::scratch, records::Form::records))
        return core::failure(" Unable to open scratch file, UNIT =", 8);
    if (run.model.waves.empty()) return {};
    if (run.tank > 0 && run.model.solver.method != core::SolverMethod::direct)
        return core::failure(" Fully filled tank exists, ISOLVE=1 is expected! ");

    PeriodSolver solver(run);
    if (const Status status = solver.prepare(); !status.done()) return status;
    // solve takes its wave by value and take by reference, so the waves of the run are filled in
    // by take.
    return core::side_by_side(
        {.rounds = int(run.model.waves.size()),
         .needs = solver.needs(),
         .work = [&](int i, records::File& result) { return solver.solve(run.model.waves[i], result); },
         .take = [&](int i, records::File& result) { return solver.take(run.model.waves[i], result, periods); }});
}

void RHSSRC(const core::PotentialRun& model, const core::Wave& wave, const core::IncidentValues& incident,
            core::PeriodSolutions& solutions) {
    const std::vector<core::LidPanel> lid = core::lid_panels(model);
    core::Solutions& radiation = solutions.radiation;
    if (model.radiation())
        core::RHSSET(model.plan, model.normals, model.surface_flags, {lid, wave.K, radiation.potential},
                     radiation.source);

    if (!model.diffraction()) return;
    core::Solutions& diffraction = solutions.diffraction;
    // Starts from the normal velocity on all panels; without a lid this is the whole right-hand
    // side.
    std::ranges::copy(incident.normal_velocity.values(), diffraction.source.values().begin());
    if (model.irr == 0) return;
    // A copy, so that the potentials to be stored keep the incident wave. A total of 0.7 with an
    // incident potential of 1 leaves -0.3 for the lid.
    Matrix<cplx> scattered = diffraction.potential;
    std::ranges::transform(scattered.values(), incident.potential.values(), scattered.values().begin(), std::minus());
    // The lid panels are cleared first and then filled by set_lid; the other way round its values
    // would be lost. The empty first member leaves radiation out.
    core::ZROPAN({{}, diffraction.source}, model.surface_flags);
    core::set_lid({lid, wave.K, scattered}, diffraction.source);
}

void PRGLIN(const core::Wave& wave, core::Iterations potentials, const core::Iterations* sources, Run& run) {
    std::vector<int> counts;
    // The count for the sources comes right behind that for the potentials, as the layouts expect:
    // radiation with 12 and 7 and diffraction with 9 and 5 print as 12 ( 7) and 9 ( 5).
    for (const auto problem : {&core::Iterations::radiation, &core::Iterations::diffraction}) {
        if (potentials.*problem == 0) continue;  // not solved
        counts.push_back(potentials.*problem);
        if (sources) counts.push_back(sources->*problem);
    }
    if (counts.empty()) return;

    const bool radiation = potentials.radiation != 0;
    using Line = records::LayoutFor<real, std::string, std::vector<int>>;
    // Diffraction alone skips the radiation column to stay under its own heading: 12X is as wide
    // as 4X and one I8.
    const Line one_each = radiation ? Line("(F10.4,4X,A8,4X,2I8)") : Line("(F10.4,4X,A8,12X,I8)");
    const Line with_sources =
        radiation ? Line("(F10.4,4X,A8,8X,2(I3,' (',I2,')',1X))") : Line("(F10.4,4X,A8,16X,I3,' (',I2,')')");
    const Line layout = sources ? with_sources : one_each;
    const std::string line = records::format(layout, wave.period, core::DATTXT().time, counts);
    run.tell(line);
    records::unit(core::log_unit).write("(A)", line);
}

}  // namespace gadro
