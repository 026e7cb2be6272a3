/*
 * Integrates the potentials of each wave period into added mass, exciting forces, motions, flow
 * and mean drift, and hands a result to its writer where an option asks for it. compute_periods
 * prepares one loop object and feeds it period numbers, in plain sequence when a second order
 * follows and through side_by_side otherwise. Within a period the order is fixed by need: motions
 * take added mass and forces, flow takes motions, and pressure drift takes flow and motions. A
 * slowly moving hull goes through compute_moving instead, which carries the changes with drift
 * beside the values. A Status that is not done ends the period and goes back to the caller.
 */
#include "vizuv/period_loop.h"

#include "core/side_by_side.h"
#include "numerics/lapack.h"
#include "vizuv/drift/momentum_drift.h"
#include "vizuv/drift/quadratic_force.h"
#include "vizuv/firstorder/flow.h"
#include "vizuv/firstorder/forces.h"
#include "vizuv/firstorder/motions.h"
#include "vizuv/firstorder/period.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

// One object serves many periods: solutions_ is filled anew for each, while hulls_ and steady_ are
// filled once in prepare. So prepare must succeed before the first compute, and period numbers
// must rise, because the potential file is read forwards.
class FirstOrderLoop {
public:
    FirstOrderLoop(Run& run, MotionSource source, FirstOrderStore& store) : run_(run), source_(source), store_(store) {}

    Status prepare() {
        // How motions change with a slow drift is solved also where they themselves come from korva.
        const bool solved = options_[Option::motion] > 0 && (source_ == MotionSource::equations || model_.iwadd == 1);
        // The equations of motion take the added mass, which is integrated from the radiation
        // potentials.
        if (solved && !model_.radiation()) return core::failure(" Option 4 inconsistent with value of IRAD");
        // Option 4 = 2 drives the motions with the direct forces, which come from the diffraction
        // potential. With 1 the Haskind forces drive them, so this check does not apply.
        if (solved && options_[Option::motion] == 2 && !model_.diffraction())
            return core::failure(" Option 4 inconsistent with value of IDIFF");
        // This flow depends on no wave, so it is found once here under the same option that later
        // leads compute_moving_flow to pass it to FLDWDD.
        if (model_.iwadd == 1 && options_.field_flow())
            if (const Status status = WDFPST(model_, run_.control.field_points, steady_); !status.done()) return status;
        if (options_[Option::pressure_drift] > 0) hulls_ = WLPREP(model_, run_.control.bodies);
        if (const Status status = store_.PBCHCK(); !status.done()) return status;
        // Room for the products is tried only once the solutions have theirs; either failure gives
        // the same message.
        const bool room = core::allocate(solutions_, model_) && numerics::room_for_products();
        return room ? Status{} : core::failure(no_memory);
    }

    /// Bytes that a period needs: its solutions, and the pressures and velocities with the lines that tell them.
    std::int64_t memory() const {
        // The fixed part is 32 << 20 = 33,554,432 bytes; each value of pressure or velocity is
        // reckoned at 200 bytes, its text included.
        constexpr std::int64_t small_things = 32 << 20, value_and_lines = 200;
        // One heading is added so that the estimate keeps its second term when a run has no
        // headings.
        const std::int64_t panels = std::ssize(model_.panels), headings = std::ssize(run_.headings) + 1;
        // With 6 modes and 1 heading column this gives 6 + 4 = 10 solutions. The cast keeps the
        // product in 64 bits.
        const std::int64_t solutions = model_.modes() + std::int64_t(model_.heading_columns()) * 4;
        const std::int64_t places = 4 * panels + std::ssize(run_.control.field_points);
        // The last factor 4 is one pressure and three velocity components. For 1000 panels, 100
        // field points and 2 headings there are 4100 places, and this term is 4 * 4100 * 3 * 200 =
        // 9,840,000 bytes.
        return small_things + 5 * solutions * panels * std::int64_t(sizeof(cplx)) +
               4 * places * headings * value_and_lines;
    }

    /// Periods may be left out, but none comes back.
    Status compute(int period) {
        // Potentials of periods left out must still be passed over in the file. With next_ = 2 and
        // period = 5 the loop skips 2, 3 and 4, the read below takes 5, and next_ ends at 6.
        for (; next_ < period; ++next_)
            if (const Status status = run_.potentials.skip_period(model_); !status.done()) return status;
        if (const Status status = run_.potentials.RDPOT1(model_, solutions_); !status.done()) return status;
        // Counted as soon as the read succeeds, before any computing, so that next_ agrees with
        // the file even if the period fails later.
        ++next_;
        if (const Status status = compute(model_.waves[period], period); !status.done()) return status;
        // No status is taken from the writers above, so the numeric files are checked once the
        // period has been written.
        return run_.numeric.check();
    }

private:
    Status compute(const core::Wave& wave, int period) {
        PERHDR(wave, run_.listing);
        if (model_.iwadd == 1) return compute_moving(wave, period);

        AddedMass added;
        // Whether a result is computed and whether it is written are separate tests, here and for
        // the forces below, so a later step can use a result that is not listed.
        if (options_.added_mass() && model_.radiation())
            added = ADMDMP(model_, model_.plan, solutions_.radiation.potential);
        if (options_[Option::added_mass] == 1) OUTAMD(run_, wave, added);
        // Stands after the added mass, the one result that such a wave has. Forces, motions, flow
        // and drift are passed over, and nothing goes to store_.
        if (at_limit(wave)) return {};

        Matrix<cplx> haskind, direct;
        if (options_.haskind_force()) haskind = HASKND(model_, wave, solutions_, run_.headings);
        if (options_[Option::haskind_force] == 1) OUTHSK(run_, wave, haskind);
        if (options_.diffraction_force() && model_.diffraction())
            direct = DIFFRC(model_, solutions_.diffraction.potential);
        if (options_[Option::diffraction_force] == 1) OUTDIF(run_, wave, direct);

        // With option 4 = 0 this matrix goes on to the flow just as PERSET returns it.
        Matrix<cplx> motions = PERSET(model_, options_, int(run_.headings.size()));
        if (options_[Option::motion] > 0) {
            // The choice of forces matches the check in prepare: 1 takes the Haskind forces, any
            // other positive value the direct ones.
            const Status status =
                find_motions(wave, period, added, options_[Option::motion] == 1 ? haskind : direct, motions);
            if (!status.done()) return status;
            WRRAO4(run_, wave, motions);
        }
        return compute_flow(wave, period, motions);
    }

    /// A period of a slowly moving hull.
    Status compute_moving(const core::Wave& wave, int period) {
        AddedMass added;
        AddedMassChanges changes;
        if (options_.added_mass() && model_.radiation()) {
            added = ADMDMP(model_, model_.plan, solutions_.radiation.potential);
            changes = ADMWDD(model_, wave, solutions_);
        }
        if (options_[Option::added_mass] == 1) OUTAMD(run_, wave, added, &changes);

        DriftValues haskind, direct;
        if (options_.haskind_force()) haskind = HASWDD(model_, wave, solutions_, run_.headings);
        if (options_[Option::haskind_force] == 1) OUTHSK(run_, wave, haskind.value, &haskind);
        if (options_.diffraction_force()) direct = DIFWDD(model_, wave, solutions_);
        if (options_[Option::diffraction_force] == 1) OUTDIF(run_, wave, direct.value, &direct);

        DriftValues motions;
        motions.value = PERSET(model_, options_, int(run_.headings.size()));
        // The parts that tell the changes get the shape of the values before MOTWDD is handed
        // them.
        motions.turned.resize(motions.value.rows(), motions.value.cols());
        for (Matrix<cplx>& m : motions.moving) m.resize(motions.value.rows(), motions.value.cols());
        // Formed even when no motions are asked for, because drift_damping below takes them too.
        const std::vector<core::EquationMatrices> equations = drifting_equations(run_, wave, added);
        if (options_[Option::motion] > 0 && !run_.headings.empty()) {
            const DriftValues& forces = options_[Option::motion] == 1 ? haskind : direct;
            // Runs for both sources of motions, which is why prepare checks for radiation with
            // iwadd = 1 even under korva.
            if (!MOTWDD(run_, wave, equations, added, changes, forces, motions).done())
                return core::failure("Singular equations of motion, period number I=", period + 1);
            // korva supplies the motions themselves: RAOKVD is handed motions.value alone, after
            // MOTWDD, so the changes with drift remain those solved here.
            if (source_ == MotionSource::korva) {
                const Status status =
                    motion_file_.RAOKVD(wave, run_.headings, model_.plan.solutions(), model_.modes(), motions.value);
                if (!status.done()) return status;
            }
            WRRAO4(run_, wave, motions.value, &motions);
        }
        if (const Status status = compute_moving_flow(wave, motions); !status.done()) return status;
        if (options_[Option::momentum_drift] > 0) {
            const DriftDamping drift = drift_damping(run_, wave, solutions_, equations, motions);
            OUTDRF(run_, wave, Option::momentum_drift, drift.drift, &drift);
        }
        return {};
    }

    // One PressureChanges object serves the hull and then the field points, so the hull's changes
    // must be written before FLDWDD is handed the same object.
    Status compute_moving_flow(const core::Wave& wave, const DriftValues& motions) {
        PressureChanges changes;
        if (options_.body_flow()) {
            const BodyFlow body = BPVWDD({model_, wave, solutions_, motions, run_.control.raw_body_changes}, changes);
            if (options_.pressure_file()) OUTPRB(run_, wave, body, &changes);
            if (options_.velocity_files()) WRVEL5(run_, wave, body);
            if (options_.pressure_parts()) OUTPRP(run_, wave, solutions_);
        }
        if (!options_.field_flow()) return {};
        core::GreenDepth depth;
        if (const Status status = prepare_depth(wave, depth); !status.done()) return status;
        FieldFlow field;
        const Status status = FLDWDD({model_, wave, solutions_, motions, run_.control.raw_field_changes}, depth,
                                     run_.control.field_points, steady_, field, changes);
        if (!status.done()) return status;
        if (options_[Option::field_pressure] > 0) OUTPRF(run_, wave, field, &changes);
        if (options_[Option::field_velocity] > 0) OUTVLF(run_, wave, field);
        return {};
    }

    // Without headings there is nothing to solve, and `motions` stays as PERSET made it. Under
    // korva the added mass and forces are not used at all.
    Status find_motions(const core::Wave& wave, int period, const AddedMass& added, const Matrix<cplx>& forces,
                        Matrix<cplx>& motions) {
        if (run_.headings.empty()) return {};
        const core::SymmetryPlan& plan = model_.plan;
        if (source_ == MotionSource::korva)
            return motion_file_.RAOKVD(wave, run_.headings, plan.solutions(), model_.modes(), motions);
        const HullEquations hull = equations_at(run_.motion, wave.period, 0, 0);  // as the control file has them
        if (MOTSOL(hull, plan, wave, added, forces, motions).done()) return {};
        // Periods count from 0 inside and from 1 in messages, so period 0 is reported as 1.
        return core::failure("Singular equations of motion, period number I=", period + 1);
    }

    Status compute_flow(const core::Wave& wave, int period, Matrix<cplx>& motions) {
        const Response response{model_, wave, solutions_, run_.headings, motions};
        // Stays empty unless body_flow() holds; the writers, the pressure drift and the store all
        // draw on this one object.
        BodyFlow body;
        if (options_.body_flow()) body = BPRVEL(response);
        if (options_.pressure_file()) OUTPRB(run_, wave, body);
        if (options_.velocity_files()) WRVEL5(run_, wave, body);
        if (options_.pressure_parts()) OUTPRP(run_, wave, solutions_);

        if (options_.field_flow()) {
            FieldFlow field;
            if (const Status status = field_flow(response, field); !status.done()) return status;
            if (options_[Option::field_pressure] > 0) OUTPRF(run_, wave, field);
            if (options_[Option::field_velocity] > 0) OUTVLF(run_, wave, field);
        }
        if (options_[Option::momentum_drift] > 0)
            OUTDRF(run_, wave, Option::momentum_drift,
                   DRFMOM(model_, wave, solutions_, motions, options_[Option::momentum_drift]));
        // hulls_ was filled in prepare under this same option.
        if (options_[Option::pressure_drift] > 0)
            OUTDRF(run_, wave, Option::pressure_drift,
                   DRFPRS(model_, hulls_, {wave.K, body, motions}, options_[Option::pressure_drift]));
        // The flow is moved away here, so this must stay behind the writers and DRFPRS, which
        // still read it.
        return store_.wants(period) ? keep(response, period, std::move(body)) : Status{};
    }

    /// Keeps the first order for the pairs of waves.
    Status keep(const Response& response, int period, BodyFlow body) {
        core::GreenDepth depth;
        // Otherwise `depth` goes to the store as it was constructed.
        if (options_.second_order() > 1)  // products on the hull take no Green function
            if (const Status status = prepare_depth(response.wave, depth); !status.done()) return status;
        return store_.ST1ORD(period, response, depth, std::move(body));
    }

    static Status prepare_depth(const core::Wave& wave, core::GreenDepth& depth) {
        // In deep water the first test settles it and HGRN98 is not called. In finite depth it
        // gets the product of wave number and depth: K = 0.5 and depth 10 give 5.
        const bool fits = wave.deep() || core::HGRN98(wave.K * wave.depth, depth).done();
        return fits ? Status{} : core::failure("Error return in HGRN98: depth HBOT is illegal ");
    }

    Status field_flow(const Response& response, FieldFlow& field) {
        core::GreenDepth depth;
        if (const Status status = prepare_depth(response.wave, depth); !status.done()) return status;
        return FLDPNT(response, depth, run_.control.field_points, options_, field);
    }

    // Must be declared before model_ and options_, which are bound through it; members are
    // initialised in the order of declaration.
    Run& run_;
    const core::PotentialRun& model_ = run_.model;
    const Options& options_ = run_.control.options;
    MotionSource source_;
    FirstOrderStore& store_;
    MotionFile motion_file_;
    std::vector<HullGeometry> hulls_;
    // Allocated once in prepare and refilled by RDPOT1, so its contents hold for the present
    // period only.
    core::PeriodSolutions solutions_;
    Matrix<real> steady_;  ///< flow past a slowly moving hull at the field points
    int next_ = 0;         ///< the period at which the potential file stands
};

}  // namespace

Status compute_periods(Run& run, MotionSource source, FirstOrderStore& store) {
    FirstOrderLoop loop(run, source, store);
    if (const Status status = loop.prepare(); !status.done()) return status;
    const int periods = int(run.model.waves.size());
    if (run.control.options.second_order() > 0) {  // `store` must be filled in this process
        // Rising order without gaps, so no potentials are skipped and each period can leave its
        // first order in `store`.
        for (int period = 0; period < periods; ++period)
            if (const Status status = loop.compute(period); !status.done()) return status;
        return {};
    }
    // The rounds write to the listing as well as to the numeric files, so it has to join the list
    // handed to side_by_side.
    std::vector<records::File*> files = run.numeric.open_files();
    files.push_back(&run.listing);
    // One memory figure serves all rounds, since the estimate does not depend on the period. The
    // work ignores the file it is offered, because the writers reach theirs through `run`.
    return core::side_by_side(
        {.rounds = periods, .needs = {loop.memory()}, .files = files, .work = [&](int period, records::File&) {
             return loop.compute(period);
         }});
}

}  // namespace vizuv
