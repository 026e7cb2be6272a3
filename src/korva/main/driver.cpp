/*
 * Takes one analysis from its start to the closing banners and turns what happened into a single
 * status. MNX9K4 puts old results aside and starts the timers; run does the set-up and the input,
 * then either a data check or the analysis; the Ending it returns decides on banners, message box
 * and return value. The calculations come in through Steps, while the functions here choose their
 * order from the options, print the headings and pass failures and halts upwards. Control goes
 * back to earlier steps in solve_motions, which repeats them while drag and motions still change
 * each other.
 */
#include "korva/main/driver.h"

#include <string>

#include "datamanager/storage/statistics.h"
#include "frame/message_box.h"
#include "frame/messages.h"
#include "frame/timers.h"
#include "korva/main/contents.h"
#include "korva/main/first_error.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

// Being positive, it does not count as failed(): code that must also stop at a halt tests done()
// or compares with this value.
constexpr Status halt{10};

/// Runs a step under its timer; the slots 10 to 25 are the driver's. What comes back is done, failed or a halt: other
/// conditions don't concern the driver.
Status timed(int slot, std::string_view name, const Steps::Step& step) {
    // The timer is stopped before the status is looked at, so a step that fails still closes its
    // slot. A status of -1 or 10 comes back as it is, while 3 becomes done; callers can therefore
    // read !done() as failure or halt.
    frame::TIMBGN(slot, name);
    const Status status = step();
    frame::TIMEND(slot, name);
    return status.failed() || status == halt ? status : Status{};
}

void chapter(std::string_view text) {
    new_page();
    title(text, '=');
}

void section(std::string_view text, char underline = '-') {
    empty_lines(2);
    title(text, underline);
}

void blanks(int n) { print_file().write("(A)", std::string(n, ' ')); }

void banner(std::string_view text) {
    empty_lines(3);
    title(text);
}

// Steps 3.x: potentials and motions -----------------------------------------------------------------------------------

Status solve_potentials(const Steps& steps) {
    if (!LOGCOM(Option::panel_model)) return {};
    if (Status s = timed(13, "POTNSL", [&] { return steps.POTNSL(PotentialStep::potentials); }); !s.done()) return s;
    if (!LOGCOM(Option::save_potentials)) return {};
    if (Status s = steps.SAVPOT(); s.failed()) return s;
    new_page();
    title("3.2 GENERATION OF SAVE FILE", '-');
    return {};
}

/// Whether motions follow from the forces, solved or given. If not, the first forces are the last ones.
bool motions_follow() { return LOGCOM(Option::solve_motions) || LOGCOM(Option::prescribed_motions); }

// In an analysis with panels FORPOT has its turn here when no motions follow, otherwise in
// loads_in_motion, once they are known. Both places ask motions_follow(): if the two conditions
// drift apart, the step runs twice or not at all.
Status first_forces(const Steps& steps) {
    if (LOGCOM(Option::panel_model)) {
        if (Status s = timed(13, "POTNSL", [&] { return steps.POTNSL(PotentialStep::first_forces); }); !s.done())
            return s;
        if (!motions_follow())
            if (Status s = timed(18, "FORPOT", steps.FORPOT); !s.done()) return s;
    }
    return LOGCOM(Option::morison_model) ? timed(14, "MORISN", steps.FORMOR) : Status{};
}

void linearisation_heading(bool quadratic_roll) {
    if (!quadratic_roll && !drag_follows_motions()) return;
    new_page();
    title("3.3 DRAG RIZEV LINEARISATION BY ITERATION", '-');
    if (quadratic_roll) {
        new_page();
        title(" DRAG RIZEV comes from global quadratic  roll-damping coefficient. The coefficient is given on input");
        title(" in fraction of 2M*(XRAD**2). The value given was:");
        blanks(44);
    } else if (LOGCOM(Option::roll_damping)) {
        new_page();
        title("DRAG RIZEV comes from viscous roll damping");
        blanks(44);
        new_page();
        title("3.4 VISCOUS ROLL DAMPING MODEL");
        title(std::string(41, '-'));
    }
}

// Called after the last iteration, converged or not. BNDRD is indexed from 0 and headings are
// numbered from 1, so BNDRD[0] is printed as heading 1.
void report_quadratic_roll(bool converged) {
    records::File& print = print_file();
    print.write(RDQCOM.CQIN);
    empty_lines(1);
    title(" The actual coefficient is then: ");
    blanks(44);
    print.write(RDQCOM.CQACT);
    empty_lines(1);
    title(" The stocastically linearized coefficient  for each wave-heading, is: ");
    blanks(44);
    for (std::size_t i = 0; i < RDQCOM.BNDRD.size(); ++i)
        print.write("(A,I4,A,F12.4)", "  Heading", int(i) + 1, ":", RDQCOM.BNDRD[i]);
    blanks(54);
    blanks(54);
    if (converged)
        print.write("(A,I3,A)", " The stochastic linearization procedure converged during", RDQCOM.NITRD,
                    " iterations");
    else
        frame::issue({"The stochastic linearization procedure did not converge during $$$ iterations"}, {RDQCOM.NITRD},
                     2);
    blanks(54);
    title(std::string(94, '-'));
    blanks(54);
}

/// Combines all models and solves the motions, again and again until the drag that is linearised about them agrees.
Status solve_motions(const Steps& steps) {
    const bool quadratic_roll = drag_mode() == DragMode::quadratic_roll;
    linearisation_heading(quadratic_roll);
    // One pass is enough when the motions are not to be solved (it ends after COMBIN) or when the
    // drag does not depend on them (it ends after MOTION). Otherwise new motions mean new drag,
    // and the sum and the equations have to be done again.
    while (true) {
        if (!quadratic_roll)
            if (Status s = steps.MSLADM(); s.failed()) return s;
        if (Status s = timed(15, "COMBIN", steps.COMBIN); s.failed()) return s;
        if (!LOGCOM(Option::solve_motions)) return {};
        if (Status s = timed(16, "MOTION", steps.MOTION); s.failed()) return s;
        if (!quadratic_roll && !drag_follows_motions()) return {};

        bool finished = false;
        if (quadratic_roll) {
            // AMPCH3 answers whether the iteration has converged and nothing more, so the limit is
            // tested here; the answer of AMPCHK covers both. NITRD is read but not raised in this
            // loop: the steps must count it, or a case that does not converge would go round for
            // ever. With a limit of 20, the pass that leaves NITRD at 20 is the last.
            bool converged = false;
            if (!steps.AMPCH3(converged).done()) return {-1};
            finished = converged || RDQCOM.NITRD >= RDQCOM.limit;
            if (finished) report_quadratic_roll(converged);
        } else if (!steps.AMPCHK(finished).done()) {
            return {-1};
        }
        if (finished) return {};
    }
}

/// What the motions do to panels and members.
Status loads_in_motion(const Steps& steps) {
    if (LOGCOM(Option::panel_model) && motions_follow())
        if (Status s = timed(18, "FORPOT", steps.FORPOT); !s.done()) return s;
    // Also for a dual model whose waves are all too long for its panels: these sections have the mass.
    if (Status s = steps.SLX9K4(); s.failed()) return s;
    if (LOGCOM(Option::morison_model))
        if (Status s = steps.MORWET(); s.failed()) return s;
    return LOGCOM(Option::sum_panel_loads) ? timed(20, "TLOADS", steps.TLOADS) : Status{};
}

// Results -------------------------------------------------------------------------------------------------------------

bool load_files_wanted() { return LOGCOM(Option::beam_load_files) || LOGCOM(Option::shell_load_files); }

void results_heading() {
    chapter("5. TRANSFER OF RESULTS FOR FURTHER ANALYSIS AND PRESENTATION");
    empty_lines(1);
}

Status write_load_files(const Steps& steps) {
    section("5.1  GENERATION OF LOADS INTERFACE FILES");
    return timed(23, "LFX9K4", steps.LFX9K4);
}

Status write_result_file(const Steps& steps) {
    // Section 5.1 stands before this one if load files were wanted; without them 5.2 follows the
    // chapter heading on the same page.
    if (load_files_wanted()) new_page();
    section("5.2  GENERATION OF GLOBAL RESPONSE INTERFACE FILE", 0);
    title(std::string(50, '-'));
    return timed(24, "SWX9K4", steps.SWX9K4);
}

/// Tables and files, each whatever became of those before it: the results of hours are there. Returns the first
/// failure.
Status write_results(const Steps& steps) {
    chapter("4. PRESENTATION OF RESULTS");
    const Status tables = timed(21, "OUTPUT", steps.OUTPUT);
    results_heading();
    const Status loads = load_files_wanted() ? write_load_files(steps) : Status{};
    const Status results = LOGCOM(Option::result_file) ? write_result_file(steps) : Status{};
    return tables.failed() ? tables : loads.failed() ? loads : results;
}

// The run -------------------------------------------------------------------------------------------------------------

Status check_data(const Steps& steps) {
    // No step of the analysis has run in a data check, so load files are written only if dynamic
    // loads are not asked for.
    if (!load_files_wanted() || LOGCOM(Option::dynamic_loads)) return {};
    results_heading();
    return write_load_files(steps);
}

Status analyse(const Steps& steps) {
    chapter("3. EXECUTION MESSAGES, SAVE/RESTART AND VISCOUS FORCES");
    section(LOGCOM(Option::dump) ? "3.1 COMMENTS ON THE CALCULATION PERFORMANCE INCLUDING DUMP"
                                 : "3.1 COMMENTS ON THE CALCULATION PERFORMANCE");
    if (Status s = solve_potentials(steps); !s.done()) return s;
    // A run may end well after the potentials: the status is done, and end_steps still follows.
    if (!LOGCOM(Option::analysis)) return {};
    if (Status s = first_forces(steps); !s.done()) return s;
    if (Status s = solve_motions(steps); !s.done()) return s;
    if (Status s = loads_in_motion(steps); !s.done()) return s;
    return write_results(steps);
}

Status PGPRI() {
    const Status status = datamanager::PSTO08();
    return status.failed() ? frame::called_from("PGPRI", status) : Status{};
}

Status end_steps(const Steps& steps) {
    // Slot 10 was opened in MNX9K4 and is closed before the tables are printed, so that they show
    // the whole time. Failed and halted runs do not come here: they get no timing summary, and
    // WMCLEA does not remove their work files.
    frame::TIMEND(10, "MNX9K4");
    chapter("SUMMARY OF TIMING INFORMATION");
    if (LOGCOM(Option::dump)) {
        frame::TIMPRT(10, 25);
        frame::TIMPRT(130, 138);  // gadro
        frame::TIMPRT(180, 184);  // the second run of vizuv
        frame::TIMPRT(190, 192);  // the third
    } else if (LOGCOM(Option::print_distributions)) {
        frame::TIMPRT(10, 10);
        frame::TIMPRT(134, 134);  // no step has this slot
    }
    (void)steps.WMCLEA();  // it tells its own failure, and the results stand
    chapter("SUMMARY OF FILE USAGE");
    empty_lines(2);
    return PGPRI();
}

enum class Ending { normal, input_errors, halted, failed };

Ending run(const Steps& steps) {
    if (timed(11, "WDSINI", WDSINI).failed()) return Ending::failed;
    chapter("1. CONTENTS AND LIMITATIONS");
    PRCONT();
    PRLIMT();
    chapter("2. DATA AND MODEL GENERATION");

    // Timed by hand, since timed() would turn a positive status, here the number of errors, into
    // done. With 3 errors the status is neither failed nor done, which gives input_errors; 10
    // errors give the same, as nothing is compared with halt at this point.
    frame::TIMBGN(12, "DATGEN");
    const Status input = steps.DATGEN();
    frame::TIMEND(12, "DATGEN");
    if (input.failed()) return Ending::failed;
    if (!input.done()) return Ending::input_errors;

    const Status status = LOGCOM(Option::data_check) ? check_data(steps) : analyse(steps);
    // Tested first: failed() is false for a halt, which would otherwise go on to end_steps and
    // count as a normal end.
    if (status == halt) return Ending::halted;
    if (status.failed() || end_steps(steps).failed()) return Ending::failed;
    return Ending::normal;
}

void closing_banners(Ending ending, const std::string& error) {
    const bool data_check = LOGCOM(Option::data_check);
    const auto point_to_error = [&] {
        if (error.empty()) return;
        empty_lines(1);
        title(error);
    };
    const auto during_data_check = [] {
        empty_lines(1);
        title("D U R I N G    D A T A C H E C K");
    };
    switch (ending) {
        case Ending::halted:
            return;
        case Ending::failed:
            banner("P R O G R A M    E R R O R    D E T E C T E D");
            if (data_check) during_data_check();
            point_to_error();
            banner("A B N O R M A L    P R O G R A M    E N D");
            return;
        case Ending::input_errors:
            banner("I N P U T    E R R O R S    D E T E C T E D");
            during_data_check();
            point_to_error();
            if (data_check) banner("D A T A C H E C K   F I N I S H E D");
            // Leaves the switch but not the function: after input errors the banner of a normal
            // end still follows, unlike after a failure.
            break;
        case Ending::normal:
            banner(data_check ? "D A T A C H E C K   F I N I S H E D" : "A N A L Y S I S    F I N I S H E D");
    }
    banner("P R O G R A M   N O R M A L  E N D");
}

/// Says on the terminal that there are errors.
void tell_of_errors(const std::string& error) {
    // Has to be the name that AppMain stores as OUTNAME: dataset 2 gives KORVA2.LIS.
    const std::string report = "KORVA" + std::to_string(RUNCOM.dataset) + ".LIS";
    frame::ShowMessageBox(frame::Box::error, "The run has ended with errors. " + report + " tells which" +
                                                 (error.empty() ? "" : ", in " + error));
}

}  // namespace

Status MNX9K4(const Steps& steps) {
    for (const char* result : {"G1.KIF", "G1.KIU", "G1.KIZ", "Loadsum.lis"}) put_aside(result);
    frame::MESSAG(RUNCOM.print, 5, 3);
    frame::TIMINI(RUNCOM.print, 100, 0);
    frame::TIMBGN(10, "MNX9K4");
    const Ending ending = run(steps);
    // first_error takes a message without stars for an error only if a line naming a caller
    // follows it, so this call comes before the search.
    if (ending == Ending::failed) (void)frame::called_from(" MNX9K4", {-1});
    const bool errors = ending == Ending::failed || ending == Ending::input_errors;
    // Searched before the closing banners, which quote it. A halt is no error: it gets no search,
    // no message box, and 0 as its status.
    const std::string error = errors ? first_error() : "";
    closing_banners(ending, error);
    if (errors) tell_of_errors(error);
    if (LOGCOM(Option::trace)) frame::issue({"LEAVING SUBROUTINE MNX9K4"});
    return {errors ? -1 : 0};
}

}  // namespace korva
