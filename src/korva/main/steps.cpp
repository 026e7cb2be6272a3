// Which routine does each step of the driver.
#include "korva/input/steps.h"
#include "frame/messages.h"
#include "korva/linearisation/drag_iteration.h"
#include "korva/linearisation/roll_drag.h"
#include "korva/main/driver.h"
#include "korva/memberloads/member_results.h"
#include "korva/morison/global_loads.h"
#include "korva/motions/combination.h"
#include "korva/motions/equations_of_motion.h"
#include "korva/results/chapter.h"
#include "korva/results/panel_results.h"
#include "korva/results/result_file.h"
#include "korva/sections/sectional_loads.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/structloads/load_files.h"
#include "korva/subprograms/child_runs.h"
#include "korva/subprograms/potential_runs.h"
#include "korva/subprograms/save_potentials.h"

namespace korva {

namespace {

/// Removes the work files of the child programs, unless the input keeps them.
Status WMCLEA() {
    // The object needs its name: a temporary would be destroyed at the end of this line, not on
    // leaving the routine.
    const Trace trace("WMCLEA");
    const std::span<const int> runs = IARCOM(IntegerRow::child_runs);
    // The row may be empty, and indexing an empty span is undefined, so that is tested first. An
    // empty row or a value other than 1 means that the files are removed.
    return !runs.empty() && runs[run_control::keep_files] == 1 ? Status{} : WMRDEL();
}

}  // namespace

Steps analysis_steps() {
    // Designated initialisers must keep the order in which Steps declares its members. A step left
    // out here would still compile, but would be an empty std::function that throws
    // std::bad_function_call when the driver calls it.
    return {.DATGEN = DATGEN,
            .POTNSL = POTNSL,
            .SAVPOT = SAVPOT,
            .FORMOR = FORMOR,
            .MSLADM = MSLADM,
            .COMBIN = COMBIN,
            .MOTION = MOTION,
            .AMPCHK = AMPCHK,
            .AMPCH3 = AMPCH3,
            .FORPOT = FORPOT,
            .SLX9K4 = SLX9K4,
            .MORWET = MORWET,
            .TLOADS = TLOADS,
            .OUTPUT = OUTPUT,
            .LFX9K4 = LFX9K4,
            .SWX9K4 = SWX9K4,
            .WMCLEA = WMCLEA};
}

}  // namespace korva
