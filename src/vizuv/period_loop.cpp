#include "vizuv/period_loop.h"

#include "vizuv/drift/momentum_drift.h"
#include "vizuv/drift/pressure_drift.h"
#include "vizuv/firstorder/forces.h"
#include "vizuv/firstorder/motions.h"
#include "vizuv/firstorder/period.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

class FirstOrderLoop {
public:
    FirstOrderLoop(Run& run, MotionSource source) : run_(run), source_(source) {}

    Status prepare() {
        const bool solved = options_[4] > 0 && source_ == MotionSource::equations;
        if (solved && model_.irad == -1) return core::failure(" Option 4 inconsistent with value of IRAD");
        if (solved && options_[4] == 2 && model_.idiff == -1)
            return core::failure(" Option 4 inconsistent with value of IDIFF");
        if (options_[9] > 0) hulls_ = WLPREP(model_, run_.control.bodies);
        return core::allocate(solutions_, model_) ? Status{} : core::failure("Unable to allocate first order arrays");
    }

    Status compute(const core::Wave& wave, int number) {
        if (const Status status = run_.potentials.RDPOT1(model_, solutions_); !status.done()) return status;
        PERHDR(wave, run_.listing);

        AddedMass added;
        if (options_.added_mass() && model_.irad >= 0) added = ADMDMP(model_, solutions_.radiation.potential);
        if (options_[1] == 1) OUTAMD(run_, wave, added);
        if (at_limit(wave)) return {};

        Matrix<cplx> haskind, direct;
        if (options_.haskind_force()) haskind = HASKND(model_, wave, solutions_, run_.headings);
        if (options_[2] == 1) OUTHSK(run_, wave, haskind);
        if (options_.diffraction_force() && model_.idiff >= 0)
            direct = DIFFRC(model_, solutions_.diffraction.potential);
        if (options_[3] == 1) OUTDIF(run_, wave, direct);

        Matrix<cplx> motions = PERSET(model_, options_, int(run_.headings.size()));
        if (options_[4] > 0) {
            const Status status = find_motions(wave, number, added, options_[4] == 1 ? haskind : direct, motions);
            if (!status.done()) return status;
            WRRAO4(run_, wave, motions);
        }
        if (options_[8] > 0)
            OUTDRF(run_, wave, Drift::momentum, DRFMOM(model_, wave, solutions_, motions, options_[8]));
        return {};
    }

private:
    Status find_motions(const core::Wave& wave, int number, const AddedMass& added, const Matrix<cplx>& forces,
                        Matrix<cplx>& motions) {
        const core::SymmetryPlan& plan = model_.plan;
        if (source_ == MotionSource::korva)
            return motion_file_.RAOKVD(wave, run_.headings, plan.solutions(), model_.modes(), motions);
        if (MOTSOL(run_.motion, plan, wave, added, forces, motions).done()) return {};
        return core::failure("Singular equations of motion, period number I=", number);
    }

    Run& run_;
    const core::PotentialRun& model_ = run_.model;
    const Options& options_ = run_.control.options;
    MotionSource source_;
    MotionFile motion_file_;
    std::vector<HullGeometry> hulls_;
    core::PeriodSolutions solutions_;
};

}  // namespace

Status compute_periods(Run& run, MotionSource source) {
    FirstOrderLoop loop(run, source);
    if (const Status status = loop.prepare(); !status.done()) return status;
    int number = 0;
    for (const core::Wave& wave : run.model.waves)
        if (const Status status = loop.compute(wave, ++number); !status.done()) return status;
    return {};
}

}  // namespace vizuv
