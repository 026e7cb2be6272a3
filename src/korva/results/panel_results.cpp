/*
 * Prints a banner that says what is about to be computed, then starts the second run by MSFORC and
 * hands its status back; a failed one goes through called_from first.
 */
#include "korva/results/panel_results.h"

#include <string>

#include "frame/messages.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/subprograms/potential_runs.h"

namespace korva {

namespace {

void announce() {
    const std::string dashes(38, '-');
    frame::MSGPUT(" ");
    frame::MSGPUT(dashes);
    frame::MSGPUT("GENERATE DETAILED PANEL MODEL RESULTS");
    frame::MSGPUT("Compute:");
    frame::MSGPUT("- Panel pressures from motion analysis");
    if (LOGCOM(Option::panel_sections)) frame::MSGPUT("- Sectional loads");
    frame::MSGPUT(dashes);
    frame::MSGPUT(" ");
    frame::MSGUSE(-1);
}

}  // namespace

// A status that hasn't failed goes back unchanged even when it isn't done, so the caller can still
// tell a halt from an error.
Status FORPOT() {
    const Trace trace("FORPOT");
    announce();
    const Status status = MSFORC(ForceRun::second);
    return status.failed() ? frame::called_from("FORPOT", status) : status;
}

}  // namespace korva
