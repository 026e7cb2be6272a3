// The input step from the file to the echo.
#include <functional>
#include <span>
#include <string_view>

#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/input/steps.h"
#include "korva/results/result_file.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/structloads/load_files.h"

namespace korva {

// A step runs only if the one before has not failed. A status above 0 does not stop the chain and
// is overwritten by the next step, so the caller learns of it only through what was counted in
// found.
Status DATINP(Findings& found) {
    const Trace trace("DATINP");
    Status status = CTRDAT(found);
    if (!status.failed()) status = EXECHK(found);
    if (!status.failed()) status = TRFDAT(found);
    if (!status.failed()) status = INILOG();
    if (!status.failed()) return {};
    return frame::refused({"Called from subroutine DATINP"});
}

namespace {

// A step with the condition for it. The lambdas in read_models hold found by reference, so a Step
// must not outlive the call that made it.
struct Step {
    bool wanted;
    std::string_view heading;  ///< none: the step prints on the page as it is
    std::function<Status()> run;
};

/// Runs the steps in turn. A status above 0 tells that an error has been counted without which the next ones make no
/// sense.
Status run(std::span<const Step> steps) {
    for (const Step& step : steps) {
        if (!step.wanted) continue;
        if (!step.heading.empty()) {
            new_page();
            title(step.heading, '-');
        }
        // A status above 0 ends the list too, so the remaining steps, the echo among them, are
        // then left out.
        if (Status s = step.run(); !s.done()) return s;
    }
    return {};
}

// The conditions are evaluated while the array is filled, before the first step runs: an option
// that a step sets can't switch on a later one. The order counts as well, since the checks of
// points and hulls follow the reading of the models, and DATOUT comes last to sum up what the
// others found.
Status read_models(Findings& found) {
    const auto is = LOGCOM;
    const Step steps[] = {
        {is(Option::members_given), "2.2 DATA SPECIFYING THE MORISON MODEL:", [&] { return MORDAT(found); }},
        {is(Option::panels_given), "2.3.1 DATA SPECIFYING THE PANEL MODEL:", [&] { return PANINF(found); }},
        {is(Option::panels_given), "", [&] { return read_tanks(found); }},
        {is(Option::second_order) || is(Option::drift_damping),
         "2.3.2 DATA SPECIFYING THE FREE SURFACE MODEL:", [&] { return ENVINF(found); }},
        {is(Option::offbody_surface), "2.3.3 DATA SPECIFYING THE OFFBODY KINEMATIC POINTS:", OBSURF},
        {is(Option::dual_model), "", [&] { return DUADAT(found); }},
        {is(Option::panel_sections) || is(Option::morison_sections), "", [&] { return SECDAT(found); }},
        {is(Option::mass_known), "2.4 DATA SPECIFYING THE MASS INPUT INFORMATION:", [&] { return MASDAT(found); }},
        {is(Option::hydrostatics), "2.5 DATA SPECIFYING THE RESTORING INPUT INFORMATION:", RESTDT},
        {is(Option::members_given) && is(Option::solve_motions) && !is(Option::dual_model), "",
         [&] { return warn_of_open_tubes(found); }},
        {is(Option::field_pressures) || is(Option::field_velocities), "", [&] { return OFFDAT(found); }},
        {is(Option::panels_given), "", [&] { return warn_of_points_in_hull(found); }},
        {is(Option::panels_given) && INTCOM(Integer::bodies) > 1, "",
         [&] { return warn_of_hulls_in_each_other(found); }},
        {is(Option::current), "", [&] { return CURDAT(found); }},
        {is(Option::linearise_drag), "", complete_seas},
        {true, "", DIMGMA},
        {true, "", LOADAT},
        {is(Option::members_given), "", TRFMOR},
        {is(Option::save_potentials), "2.6 CHECK OF DATA ON SAVE FILE:", [] { return Status{}; }},
        {true, "", [&] { return DATOUT(found); }},
    };
    return run(steps);
}

Status generate(Findings& found) {
    const Status input = DATINP(found);
    // Whatever the input is like, and before the other models are read: a damaged one ends the process.
    const Status old_loads = put_load_files_aside();
    // If both went wrong, the status of the input is the one returned.
    if (input.failed()) return input;
    if (old_loads.failed()) return old_loads;
    if (Status s = check_structure(); s.failed()) return s;
    if (Status s = read_models(found); s.failed()) return s;
    // read_models may have stopped at a status above 0, which is not a failure and passes the line
    // before. The count catches it: 3 errors give status 3, and SWINIT is not reached.
    if (found.errors() > 0) return {found.errors()};
    // Outside a data check the run goes on to SWINIT, of whose status only failure or not is kept,
    // as -1 or 0.
    if (!LOGCOM(Option::data_check)) return {SWINIT().failed() ? -1 : 0};
    if (!LOGCOM(Option::load_files_without_morison)) return {};
    return frame::refused({"The generation of T-files as input to    ", "ZORBENTA is a no longer supported feature"});
}

}  // namespace

// The one Findings that all input steps count in is made here. Only a failed status gets the name
// of the routine; a number of errors is passed on unchanged.
Status DATGEN() {
    const Trace trace("DATGEN");
    Findings found;
    const Status status = generate(found);
    return status.failed() ? frame::called_from(" DATGEN", status) : status;
}

}  // namespace korva
