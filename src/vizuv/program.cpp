// vizuv: integrates the velocity potentials that gadro wrote into forces and motions. It reads its files from the
// working directory and tells of the run on standard output and in vizuv.log. Its arguments stand under [RIZEV] in an
// argument file.
#include <cstdlib>
#include <new>

#include "frame/arguments.h"
#include "frame/ending.h"
#include "frame/entry.h"
#include "frame/run.h"
#include "vizuv/firstorder/motions.h"
#include "vizuv/input/input.h"
#include "vizuv/output/writers.h"
#include "vizuv/period_loop.h"
#include "vizuv/secondorder/pair_loop.h"

namespace vizuv {

frame::Identity FPRGID() {
    return {.program = "vizuv",
            .title = "Integration of velocity potentials",
            .version = "5.5-04",
            .update = "",
            .notes = "",
            .released = frame::release_date(__DATE__)};
}

/// The argument KORVA tells where motions come from. Without it they come from korva.
Status motion_source(MotionSource& source) {
    constexpr int not_given = 1;
    int value = int(MotionSource::korva);
    const Status status = frame::GetArgInt("KORVA", value);
    if ((!status.done() && status.code != not_given) || value < 0 || value > 1)
        return core::failure("Value of argument KORVA is illegal");
    source = MotionSource(value);
    return {};
}

/// From the files of the input to a run that can be computed, with its numeric files open.
Status prepare(Run& run) {
    if (const Status status = FINPT1(run); !status.done()) return status;
    if (const Status status = INSTG2(run); !status.done()) return status;
    if (const Status status = OUTHDR(run); !status.done()) return status;
    if (const Status status = check_options(run); !status.done()) return status;
    return NUMOPN(run);
}

/// Whether motions are solved here even when those of the first order come from korva.
bool solves_motions(const Run& run) {
    const Options& options = run.control.options;
    return (run.model.iwadd == 1 && options[Option::motion] > 0) || options[Option::second_motion] > 0;
}

Status close(Run& run) {
    const IoStatus listing = run.listing.close();
    if (records::io::is_misfit(listing))
        core::ERRMSG(" Warning: asterisks in the .OUT file stand for values that did not fit their fields");
    else if (!listing)
        return core::failure("Error writing .OUT file");
    return run.numeric.close();
}

/// The message of the present stage.
const char* no_room = no_memory;

/// Ends a run whose results have no room, like any other error.
void out_of_memory() {
    std::set_new_handler([] { std::_Exit(1); });  // nothing is left for the message either
    core::ERRMSG(no_room);
    frame::STOPEX(1);
}

/// The main routine. Every stage has told what went wrong when it fails; the run then ends without numeric files.
Status RIZEV() {
    const frame::Identity identity = FPRGID();
    frame::PUTGET("OUTNAME", "NOOPEN");
    frame::PRGINI(identity, "NONE");

    static Run run;  // lives as long as the process: its numeric files go also when memory ends
    run.version = records::format("(A10,A3)", identity.program, identity.version);
    run.released = identity.released;
    core::CODBAN(records::unit(core::screen_unit), run.version, run.released);
    run.started = core::OPNLOG(core::log_unit, "vizuv.log", "RIZEV  ");

    MotionSource source;
    if (const Status status = motion_source(source); !status.done()) return status;
    if (const Status status = prepare(run); !status.done()) return status;
    if (source == MotionSource::korva && solves_motions(run))
        if (const Status status = read_solved_equations(run); !status.done()) return status;
    std::set_new_handler(out_of_memory);
    FirstOrderStore store(run);
    if (const Status status = compute_periods(run, source, store); !status.done()) return status;
    no_room = no_memory_for_pairs;
    if (const Status status = compute_pairs(run, store); !status.done()) return status;
    if (const Status status = close(run); !status.done()) return status;
    core::ERRMSG(" Completion of RIZEV module ");
    return {};
}

}  // namespace vizuv

int main(int argc, char** argv) { frame::run_program("RIZEV", argc, argv, vizuv::RIZEV); }
