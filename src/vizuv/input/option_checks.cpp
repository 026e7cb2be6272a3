// What the options of the control file may be. The checks go through the options in groups and collect every fault, so
// that a user can mend all at once.
#include <algorithm>
#include <numeric>

#include "vizuv/input/input.h"

namespace vizuv {

using enum Option;

namespace {

// Collects faults in faults_ while the groups of checks run; no group stops the others. It keeps
// references to the model, the control data and the limits, so these must outlive it.
class OptionChecks {
public:
    OptionChecks(const core::PotentialRun& model, const Control& control, const OptionLimits& limits)
        : model_(model),
          option_(control.options),
          points_(control.field_points),
          limits_(limits),
          wall_(model.walls()) {}

    // The order of the groups is the order in which the user sees the messages. Call it once for
    // an object: the faults are moved out at the end.
    std::vector<OptionFault> all() {
        solver();
        legal_values();
        problems_solved();
        diffraction_of_some_modes();
        error_if((option_[field_pressure] > 0 || option_[field_velocity] > 0) && points_.empty(),
                 "Options 6 or 7 require NFIELD greater than zero");
        walls();
        source_method();
        extra_modes();
        field_points();
        if (model_.iwadd == 1) wave_drift_damping();
        return std::move(faults_);
    }

private:
    void error(const char* text, int value = 0) { faults_.push_back({text, value, true}); }
    void error_if(bool fault, const char* text, int value = 0) {
        if (fault) error(text, value);
    }
    // Warnings join the same list as errors, which keeps them in order, but check_options does not
    // fail because of them.
    void warning(std::string_view text, int value = 0) { faults_.push_back({std::string(text), value, false}); }

    // MAXSCR must hold as many rows as the solver treats at once: all panels for the direct
    // method, one block for the iteration in blocks. With MAXSCR = 500, 1200 panels fail directly,
    // while blocks of 400 pass. The message is split into several faults because each can carry
    // one number.
    void solver() {
        const int rows = int(model_.panels.size());
        if (model_.solver.method == core::SolverMethod::direct && limits_.max_rows < rows) {
            error(" MAXSCR too small for direct solution:");
            error("                               MAXSCR=", limits_.max_rows);
            error("                                 NEQN=", rows);
        }
        if (model_.solver.method == core::SolverMethod::in_blocks && limits_.max_rows < model_.solver.block) {
            error(" MAXSCR too small for block iteration:");
            error("                               MAXSCR=", limits_.max_rows);
            error("                  Dimension of blocks=", model_.solver.block);
        }
    }

    void legal_values() {
        // Highest legal value of IOPTN(1) to IOPTN(16), with 0 the lowest; the table counts from
        // 0, hence i - 1 below. IOPTN(4), for example, may be 0, 1 or 2.
        constexpr std::array<int, 16> highest{1, 1, 1, 2, 3, 2, 2, 2, 2, 1, 1, 1, 1, 1, 1, 2};
        auto legal = [&](int i) {
            // IOPTN(5) may also be 11 or 13, beyond its range of 0 to 3.
            const bool with_parts = i == 5 && (option_[body_flow] == 11 || option_[body_flow] == 13);
            return with_parts || (option_[Option(i)] >= 0 && option_[Option(i)] <= highest[i - 1]);
        };
        for (int i = 1; i <= 16; ++i) error_if(!legal(i), " Illegal option index IOPTN(I), I=", i);
        // These checks tell apart the values 1 and 2 of IOPTN(16), so they wait until the value is
        // known to be legal. A value of 1 needs the indirect force of IOPTN(11), 2 the direct
        // force of IOPTN(12).
        if (legal(16)) {
            error_if(option_[second_motion] > 0 && limits_.second_order_radiation == -1,
                     " IOPTN(16) is inconsistent with IRAD2");
            error_if(option_[second_motion] == 1 && option_[indirect_force] != 1,
                     " IOPTN(16) is inconsistent with IOPTN(11)");
            error_if(option_[second_motion] == 2 && option_[direct_force] != 1,
                     " IOPTN(16) is inconsistent with IOPTN(12)");
        }
        // The sum starts from a 64-bit zero, so that large illegal values cannot overflow it.
        error_if(std::accumulate(option_.value.begin(), option_.value.end(), std::int64_t{0}) == 0,
                 " All option indices IOPTN = 0");
    }

    // Holds the options against what the potential file has solved and against the headings of the
    // results. Motions are checked here for IOPTN(4) = 1; the value 2 does not ask for these
    // solutions.
    void problems_solved() {
        const bool no_radiation = !model_.radiation(), no_heading = limits_.headings == 0;
        error_if(option_[added_mass] == 1 && no_radiation, " Option 1 inconsistent with value of IRAD");
        error_if(option_[haskind_force] == 1 && no_radiation, " Option 2 inconsistent with value of IRAD");
        error_if(option_[haskind_force] == 1 && no_heading, " Option 2 inconsistent with NBETA");
        error_if(option_[diffraction_force] == 1 && !model_.diffraction(),
                 " Option 3 inconsistent with value of IDIFF");
        error_if(option_[diffraction_force] == 1 && no_heading, " Option 3 inconsistent with NBETA");
        error_if(option_[motion] == 1 && no_radiation, " Option 4 inconsistent with value of IRAD");
        error_if(option_[motion] == 1 && no_heading, " Option 4 inconsistent with NBETA");
    }

    /// With IDIFF = 0 only the symmetry parts of the solved modes are there: a sum over them is no physical flow.
    void diffraction_of_some_modes() {
        // Nothing to warn of when the plan has as many parts as row types, so that no symmetry
        // part is missing, or when IDIFF is not 0.
        if (model_.plan.parts.size() == model_.plan.row_types.size() || model_.idiff != 0) return;
        constexpr std::array text{" Warning : Non-physical setting of Option 5 and IDIFF index",
                                  " Warning : Non-physical setting of Option 6 and IDIFF index",
                                  " Warning : Non-physical setting of Option 7 and IDIFF index",
                                  " Warning : Non-physical setting of Option 8 and IDIFF index",
                                  " Warning : Non-physical setting of Option 9 and IDIFF index"};
        // Options 5 to 9 have a text of their own, found at i - 5. The loop after this one adds
        // the general doubt for options 5 to 15, so IOPTN(6) > 0 gives two warnings and IOPTN(12)
        // > 0 gives one.
        for (int i = 5; i <= 9; ++i)
            if (option_[Option(i)] > 0) warning(text[i - 5]);
        for (int i = 5; i <= 15; ++i)
            if (option_[Option(i)] > 0) warning(core::doubt::some_modes.text, i);
    }

    void walls() {
        error_if(option_[momentum_drift] > 0 && wall_, " Momentum drift forces cannot be evaluated with walls");
        // IOPTN(16) needs no place in this loop: legal_values ties its values 1 and 2 to IOPTN(11)
        // and IOPTN(12), which are covered here.
        for (int i = 11; i <= 15; ++i)
            error_if(option_[Option(i)] > 0 && wall_, " Wall is not allowed for IOPTN(I) for I =", i);
    }

    void source_method() {
        // ISOR = 0 means that the potentials were solved without the source method, so results
        // that rest on it are refused. For options 6 and 7 that concerns the value 2 alone.
        if (model_.isor != 0) return;
        error_if(option_.velocity_files(), "Velocity on body requires source method with ISOR=1");
        error_if(option_[field_pressure] == 2, "IOPTN(6)=2 requires source method with ISOR=1");
        error_if(option_[field_velocity] == 2, "IOPTN(7)=2 requires source method with ISOR=1");
        error_if(option_[pressure_drift] > 0, "Pressure mean drift forces require source method with ISOR=1");
    }

    // Adds one fault for each pair of an active option and a body with extra modes. The number
    // after the text is the body, counted from 1, for IOPTN(9), and the option for the others.
    void extra_modes() {
        for (int i = 9; i <= 15; ++i) {
            if (option_[Option(i)] <= 0) continue;
            for (std::size_t body = 0; body < model_.bodies.size(); ++body) {
                if (model_.bodies[body].extra_modes == 0) continue;
                if (i == 9)
                    error("IOPTN(9) > 0 is incompatible with NEWMDS(N) > 0, N=", int(body) + 1);
                else
                    error("IOPTN(I) > 0 is incompatible with NEWMDS > 0, I=", i);
            }
        }
    }

    void field_points() {
        const bool second_order = option_[second_field_pressure] > 0 || option_[second_elevation] > 0;
        // Points that no option uses may lie anywhere.
        if (option_[field_pressure] <= 0 && option_[field_velocity] <= 0 && !second_order) return;
        // In lengths of the first body, like the depth, so points are scaled before they are
        // compared. At a length of 50, z = 0.004 gives 8e-5 and passes, z = 0.01 gives 2e-4 and is
        // a fault. At a depth of 2 the lower limit is -2.0001.
        constexpr real margin = 1e-4f;
        for (std::size_t n = 0; n < points_.size(); ++n) {
            const Vec3 p = points_[n] * (1 / model_.bodies[0].length);
            if (p[2] > margin)
                error(" Field point above free surface, N=", int(n) + 1);
            else if (model_.depth > 0 && p[2] < -margin - model_.depth)
                error(" Field point below bottom, N=", int(n) + 1);
            // Only second-order results look at the grid, and a point outside it is a warning, so
            // the run can go on.
            if (second_order && limits_.surface && !limits_.surface->covers(p))
                warning(" Field point outside the free-surface grid, N=", int(n) + 1);
        }
    }

    // Runs with IWADD = 1 allow fewer values than legal_values does: IOPTN(6) loses 2, IOPTN(7)
    // loses 1, and options 9 to 16 must be off.
    void wave_drift_damping() {
        error_if(option_[field_pressure] == 2, "IOPTN(6) must be 0 or 1 when IWADD=1");
        error_if(option_[field_velocity] == 1, "IOPTN(7) must be 0 or 2 when IWADD=1");
        error_if(option_[pressure_drift] != 0, "IOPTN(9) must be 0 when IWADD=1");
        for (int i = 10; i <= 16; ++i)
            error_if(option_[Option(i)] > 0, "IOPTN(I) > 0 is incompatible with  IWADD=1, I=", i);
        // Any result of options 5 to 8. Without diffraction solutions these cannot go together
        // with motions from IOPTN(4) = 1.
        const bool flow = option_[body_flow] != 0 || option_[field_pressure] != 0 || option_[field_velocity] != 0 ||
                          option_[momentum_drift] != 0;
        error_if(!model_.diffraction() && option_[motion] == 1 && flow,
                 "The value of IOPTN(5-8) is incompatible with IDIFF and IOPTN(4)");
    }

    const core::PotentialRun& model_;
    const Options& option_;
    const std::vector<Vec3>& points_;
    const OptionLimits& limits_;
    const bool wall_;
    std::vector<OptionFault> faults_;
};

}  // namespace

std::vector<OptionFault> OPTCHK(const core::PotentialRun& model, const Control& control, const OptionLimits& limits) {
    return OptionChecks(model, control, limits).all();
}

// Every fault goes to the run log, warnings too, before the status is returned.
Status check_options(const Run& run) {
    const OptionLimits limits{.headings = int(run.headings.size()),
                              .max_rows = run.settings.max_rows,
                              .second_order_radiation = run.second_order.irad2,
                              .surface = &run.surface};
    Status status;
    for (const OptionFault& fault : OPTCHK(run.model, run.control, limits)) {
        core::ERRMSG(fault.text, fault.value);
        // The status carries no text of its own, since the fault has just been reported.
        if (fault.error) status = Status{-1};
    }
    return status;
}

// Unlike OPTCHK it stops at the first objection. It takes the options alone, without the rest of
// the control data, so it can be asked before that has been read.
Status second_order_possible(const core::PotentialRun& model, const Options& options) {
    for (int i = 10; i <= 16; ++i) {
        if (options[Option(i)] != 1) continue;
        if (model.walls()) return core::failure(" Wall is not allowed for IOPTN=", options[Option(i)]);
        // Both are needed: potentials solved for second order, and the source method.
        if (model.i2nd == 0 || model.isor == 0) return core::failure(" I2ND in .POT is not consistent with IOPTN=", i);
    }
    return {};
}

}  // namespace vizuv
