// gadro: solves for the velocity potentials of bodies in waves. It reads its files from the working directory, writes
// the potential file that vizuv takes up, and tells of the run in GADRO.MLG, which stands on unit 6, and in gadro.log.
#include "core/files/potential_file.h"
#include "core/hull/symmetry.h"
#include "core/run_log.h"
#include "frame/entry.h"
#include "frame/run.h"
#include "gadro/body_stage.h"
#include "gadro/filled_tank.h"
#include "gadro/input.h"
#include "gadro/lid_strips.h"
#include "gadro/period_loop.h"
#include "gadro/setup.h"
#include "gadro/surface_panels.h"

namespace gadro {

frame::Identity GIDENT() {
    return {.program = "GADRO",
            .title = "Solution of velocity potentials",
            .version = "5.5-03",
            .update = "",
            .notes = "",
            .released = frame::release_date(__DATE__)};
}

/// From the files of the input to the panels of all bodies with their modes.
Status prepare(Run& run) {
    if (const Status status = GETIP1(run); !status.done()) return status;
    if (const Status status = SETUP1(run); !status.done()) return status;
    if (const Status status = CHKIP1(run); !status.done()) return status;
    if (const Status status = BDYSTG(run); !status.done()) return status;
    if (const Status status = IFSPAN(run); !status.done()) return status;
    return run.model.iwadd == 1 ? WDDFDF(run) : Status{};
}

/// The main routine. Every stage has told what went wrong when it fails; the run then ends without a potential file.
Status GADRO() {
    const frame::Identity identity = GIDENT();
    frame::PRGINI(identity, "NONE");
    core::OPNLOG(core::log_unit, "gadro.log", "GADRO ");
    records::unit(core::log_unit).write("(A)", "Period       Time           RAD      DIFF  (max iterations)");
    core::CODBAN(records::unit(core::screen_unit), identity.program + " " + identity.version, identity.released);

    Run run;
    if (const Status status = prepare(run); !status.done()) return status;
    core::PotentialRun& model = run.model;
    // A slowly moving hull couples the parts, so that it needs all of them.
    model.plan = core::SYMSET(model.isx, model.isy, run.mode_code, model.idiff == 1 || model.iwadd == 1);
    const std::vector<int> images = model.plan.images;
    leave_other_tanks_out(model);
    records::File periods;
    if (const Status status = solve_periods(run, periods); !status.done()) return status;
    model.plan.images = images;  // the file is also for points in the other tanks
    if (const Status status = core::WRTP2F(run.potentials, model, run.echo, periods); !status.done()) return status;
    core::ERRMSG(" GADRO module run completed");
    return {};
}

}  // namespace gadro

int main(int argc, char** argv) { frame::run_program("GADRO", argc, argv, gadro::GADRO); }
