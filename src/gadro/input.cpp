/*
 * Brings the input of a run together, in an order where each step uses what earlier ones have set:
 * file names, configuration, control file, panels, and last the depth and the waves. A step that
 * fails ends the reading at once. The checks on limits of frequency and on the solver instead
 * report all they find before the run is refused.
 */
#include "gadro/input.h"

#include <cmath>
#include <numbers>

#include "core/files/work_files.h"
#include "core/run_log.h"
#include "gadro/configuration.h"
#include "gadro/control_file.h"
#include "gadro/file_names.h"
#include "gadro/panel_geometry.h"

namespace gadro {

namespace {

/// What the list of periods may hold instead, IPERIO.
enum Iperio { period = 1, frequency = 2, deep_water_number = 3, finite_depth_number = 4 };

/// The wave of a value in the list. Whatever that holds, 0 means infinite frequency, below 0 zero frequency.
core::Wave wave_of(real value, int iperio, const core::PotentialRun& model) {
    constexpr real two_pi = 2 * std::numbers::pi_v<real>;
    const real length = model.bodies[0].length;
    core::Wave wave{.period = value, .depth = model.depth};
    // Asked while the period still holds the value from the list, before any conversion. A limit
    // then goes on as it stands, and nothing is divided by it.
    const bool at_limit = wave.frequency() != core::Frequency::normal;
    if (!at_limit && iperio >= deep_water_number) {
        // In finite depth the value is k, and K = k tanh(k h): 0.5 at depth 2 gives 0.5 * tanh(1)
        // = 0.381. In deep water both are the same.
        wave.K = iperio == finite_depth_number && !wave.deep() ? value * std::tanh(value * wave.depth) : value;
        // K counts per body length, so it is divided by that to get the frequency squared, K g /
        // length.
        wave.period = two_pi / std::sqrt(wave.K * model.gravity / length);
    } else {
        if (!at_limit && iperio == frequency) wave.period = two_pi / value;
        wave.K = core::deep_water_number(wave.period, length, model.gravity);
    }
    wave.k0 = wave.K;
    return wave;
}

/// Reports what can't be had at the limits of frequency.
bool limits_allowed(const core::PotentialRun& model) {
    bool allowed = true;
    // Goes through all waves without stopping, so that each conflict is reported. It reads
    // settings of the model that must be in place before.
    for (const core::Wave& wave : model.waves) {
        if (wave.frequency() == core::Frequency::normal) continue;
        if (model.ilog == 1) core::ERRMSG("Do not use ILOG=1 option for zero or infinite periods");
        if (model.diffraction()) core::ERRMSG("Do not use IDIFF=0 or 1 for zero or infinite periods");
        if (model.iwadd == 1) core::ERRMSG("Do not use IWADD=1 option for zero or infinite periods");
        allowed = allowed && model.ilog != 1 && !model.diffraction() && model.iwadd != 1;
    }
    return allowed;
}

/// Hands on what config.zeb says of the solver; false when it is illegal.
bool set_solver(const Configuration& config, core::SolverSettings& solver) {
    if (config.isolve < -1) core::ERRMSG("Value of ISOLVE is illegal In CONFIG file: ISOLVE=", config.isolve);
    if (config.maxscr < 2) core::ERRMSG("Value of MAXSCR is illegal In CONFIG file: MAXSCR=", config.maxscr);
    // Handed on even if illegal; the caller has to stop when this returns false.
    solver.set_isolve(config.isolve);
    solver.packed = config.isolve == -1;
    solver.rows = config.maxscr;
    return config.isolve >= -1 && config.maxscr >= 2;
}

}  // namespace

Status GETIP1(Run& run) {
    core::PotentialRun& model = run.model;
    if (const Status status = RDFNAM("fnames.zeb", run); !status.done()) return status;

    Configuration config;
    if (const Status status = RDCONF("config.zeb", config); !status.done()) return status;
    if (config.iwadd < 0 || config.iwadd > 1) return core::failure("Illegal value of IWADD=", config.iwadd);
    model.iwadd = config.iwadd;
    if (model.iwadd == 1) {
        if (config.extra_modes(1) != 0) return core::failure("Value of NEWMDS is not possible when IWADD=1");
        if (const Status status = core::GETFDF("fnames.zeb", run.surface); !status.done()) return status;
    }
    model.iscatt = config.iscatt;

    core::PotentialControl control;
    if (const Status status = RDPOT(run.control, config, control); !status.done()) return status;
    // Lengths aren't known yet at this point; they come with the panels, which are read next.
    set_problem(config, control, run);
    if (const Status status = RDGDF(config, control, run); !status.done()) return status;
    // The names of the bodies' files have to be settled by now, as the name to check is made from
    // them.
    if (model.irr == 3)
        for (const BodyFiles& body : run.files)
            if (const Status status = check_output(run, body.stem + ".idf"); !status.done()) return status;

    // From here on depth counts in lengths of the first body: 100 with a length of 50 gives 2.
    // Zero or less becomes a negative number, here -0.02. It has to be set before the waves, which
    // copy it.
    model.depth = (control.depth > 0 ? control.depth : -1) / model.bodies[0].length;
    for (const real value : control.periods) model.waves.push_back(wave_of(value, config.iperio, model));
    // Both are called before either result is looked at, so the messages of both appear in one
    // run.
    const bool waves = limits_allowed(model), solver = set_solver(config, model.solver);
    // The status carries no text of its own, because the reasons have been reported already.
    return waves && solver ? Status{} : Status{-1};
}

}  // namespace gadro
