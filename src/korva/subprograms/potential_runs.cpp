/*
 * Runs gadro and then vizuv, for the hull first and, once that has succeeded, for each tank in
 * use. POTNSL picks the step: MSGADR writes the input of gadro and runs it, and MSFORC chooses
 * options, runs vizuv through run_vizuv and hands over to WWGN2P. The steps share files: the .p2f
 * that gadro leaves for a tank is input of vizuv, so MSGADR has to come first. The hull runs
 * through WMEXEC under the plain work file names, while a tank borrows those names inside a
 * directory of its own. A halt or a pass-over of the hull's run ends the step before any tank
 * starts.
 */
#include "korva/subprograms/potential_runs.h"

#include <filesystem>
#include <initializer_list>
#include <vector>

#include "datamanager/storage/message_log.h"
#include "frame/messages.h"
#include "frame/timers.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/scaling.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/child_runs.h"
#include "korva/subprograms/force_input.h"
#include "korva/subprograms/force_results.h"
#include "korva/subprograms/potential_input.h"
#include "korva/subprograms/work_file_names.h"
#include "korva/subprograms/work_files.h"

namespace korva {

namespace {

/// Reports a run that failed, with what its program had to say last.
Status run_failed(std::string_view where, std::string_view what, const std::string& last_words) {
    // Without last words the message has two lines, not a blank third one.
    if (last_words.empty()) return frame::refused({where, what});
    return frame::refused({where, what, last_words});
}

Status gadro_failed(Status status, const std::string& last_words = {}) {
    const std::string code = std::to_string(status.code);
    return run_failed("ERROR IN SUBROUTINE MSGADR:", "      ERROR RETURN FROM HOLTA GADRO: IERR=" + code, last_words);
}

Status vizuv_failed(const std::string& last_words = {}) {
    return run_failed("ERROR DETECTED IN ROUTINES CALLED FROM", "      SUBROUTINE MSFORCE", last_words);
}

// Tanks ---------------------------------------------------------------------------------------------------------------

/// Files of a tank by their extensions.
struct TankFiles {
    // Input goes into the directory and comes back whether the run succeeds or not; results come
    // out only after success.
    std::vector<std::string_view> input, results;
};

enum class Way { in, out };

/// Moves files of a tank into the directory of its run, where they have the names of the hull's, or out of it.
Status move_files(Way way, const std::vector<std::string_view>& extensions, int tank, const std::string& directory) {
    // The first failure ends the loop, and files moved before it stay where they are.
    for (std::string_view extension : extensions) {
        std::filesystem::path from = tank_file(extension, tank), to = directory + "/" + work_file(extension);
        if (way == Way::out) std::swap(from, to);
        std::error_code error;
        std::filesystem::rename(from, to, error);
        if (error) return {-1};
    }
    return {};
}

/// Runs a program for a tank in a directory of its own, so that the files of the hull stay as they are.
ChildOutcome run_tank(int tank, const ChildRun& run, const TankFiles& files) {
    // A directory left by a run that broke off must go first: create_directory returns false for
    // one that exists, and the tank would never be ready.
    const std::string directory = tank_file(".run", tank);
    std::error_code error;
    std::filesystem::remove_all(directory, error);
    std::vector<std::string> results;
    // Old results of the tank are deleted before the run, so that after a failure none can pass
    // for new ones.
    for (std::string_view extension : files.results) {
        results.push_back(work_file(extension));
        if (delete_work_file(tank_file(extension, tank)).failed()) return {{-1}, {}};
    }
    const std::string names[] = {work_file(".GDF"), work_file(".POT"), work_file(".FRC")};
    // The chain stops at the first step that fails. The directory has to exist before anything is
    // put in it, and the input is moved last, so an earlier failure leaves it in place.
    const bool ready = std::filesystem::create_directory(directory, error) &&
                       std::filesystem::copy_file(tank_settings_file, directory + "/" + settings_file, error) &&
                       write_file_names(directory + "/" + names_file, names).done() &&
                       move_files(Way::in, files.input, tank, directory).done();
    // Stays a failure if the directory didn't get ready.
    ChildOutcome outcome{{-1}, {}};
    ChildRun own = run;
    // Tanks count from 0 but are shown from 1: tank 0 is "for tank 1".
    const std::string name = std::string(run.name) + " for tank " + std::to_string(tank + 1);
    own.name = name;
    if (ready) outcome = run_in(directory, own, results);
    // Also done after a failed run, since removing the directory below would delete the input with
    // it.
    const Status returned = move_files(Way::out, files.input, tank, directory);
    // A failure of the run itself is kept; that of moving files back counts only after a good run.
    if (outcome.status.done()) outcome.status = returned;
    if (outcome.status.done()) outcome.status = move_files(Way::out, files.results, tank, directory);
    // Results have to be out by now, as all that is left inside is lost.
    std::filesystem::remove_all(directory, error);
    return outcome;
}

/// The same for all tanks that are in use, up to the first failure.
ChildOutcome run_tanks(const ChildRun& run, const TankFiles& files) {
    for (int tank = 0; tank < int(tanks.size()); ++tank) {
        if (tanks[tank].empty) continue;
        if (ChildOutcome outcome = run_tank(tank, run, files); !outcome.status.done()) return outcome;
    }
    return {};
}

// Hull ----------------------------------------------------------------------------------------------------------------

/// Tells how the equations are solved, in the print file and in the log of the data manager.
void print_solver_heading() {
    using Lines = std::initializer_list<std::string_view>;
    // In each pair the first list is for the print file and the second for the log. They differ in
    // wording and in blank lines.
    const Lines elimination[] = {{"", "", "   LINEAR EQUATION SYSTEM SOLVED BY GAUSS'S ELIMINATION", ""},
                                 {" ", "    LINEAR EQUATION SYSTEM SOLVED BY GAUSS'S ELIMINATION", " ",
                                  "     THE FOLLOWING FREQUENCIES ARE COMPLETED:", " "}};
    const Lines iteration[] = {{"", "", "   LINEAR EQUATION SYSTEM SOLVED BY ITERATION", "",
                                "     THE FOLLOWING NUMBER OF ITERATIONS WHERE USED", "",
                                "     WAVE INDEX   WAVE PERIOD    RAD.POT.  DIFF.POT.", ""},
                               {" ", "    LINEAR EQUATION SYSTEM SOLVED BY ITERATION", " ",
                                "     THE FOLLOWING NUMBER OF ITERATIONS WHERE USED:", " ",
                                "     WAVE INDEX   WAVE PERIOD    RAD.POT.   DIFF.POT.  ", " "}};
    const auto& [printed, logged] = LOGCOM(Option::iterative_solver) ? iteration : elimination;
    for (std::string_view line : printed) title(line);
    if (datamanager::message_unit <= 0) return;  // no log is kept
    for (std::string_view line : logged) datamanager::CMSG00(line);
}

/// The numeric files that vizuv writes for these options.
std::vector<std::string> results_of(const core::ForceOptions& options) {
    std::vector<std::string> files;
    // The file of panels is left out even if the options want it, so the list can be empty.
    for (core::Numeric kind : core::wanted_files(options))
        if (kind != core::Numeric::panels) files.push_back(work_file(core::numeric_kind(kind).extension));
    return files;
}

// TIMBGN and TIMEND must get the same number for a run, so both take it from here.
int timer_of(ForceRun run) { return run == ForceRun::first ? 141 : run == ForceRun::second ? 180 : 190; }

/// Writes the input of vizuv, runs it, and leaves its numeric files.
Status run_vizuv(ForceRun run, const core::ForceOptions& options) {
    // Tanks have options of their own: these can be none while the hull still has something to
    // compute.
    const core::ForceOptions for_tanks = tank_options(run);
    // The code is kept in FRCPAR whatever it is, but only a negative one stops the run.
    FRCPAR.IERFRC = WWPFOR(run, options, for_tanks).code;
    if (FRCPAR.IERFRC < 0) return frame::refused({"MSFORCE: ERROR DETECTED IN HOLTA RIZEV MODULE"});

    frame::TIMBGN(timer_of(run), "RIZEV");
    ChildOutcome outcome = WMEXEC(child_run(run), results_of(options));
    frame::TIMEND(timer_of(run), "RIZEV");
    // A halt goes up unchanged and isn't reported as an error; a run passed over counts as done,
    // without tanks.
    if (outcome.status == halted) return halted;
    if (outcome.status == passed_over) return {};
    if (outcome.status.done() && !for_tanks.none()) {
        // In the second run, for example, .FRC, .p2f and .RAO go in and .5p comes out; the first
        // takes no .RAO and gives .1.
        TankFiles files{.input = {".FRC", ".p2f"}, .results = {run == ForceRun::first ? ".1" : ".5p"}};
        if (run == ForceRun::second) files.input.push_back(".RAO");
        outcome = run_tanks(child_run(run), files);
    }
    return outcome.status.failed() ? vizuv_failed(outcome.last_words) : Status{};
}

}  // namespace

Status MSGADR() {
    const Trace trace("MSGADR");
    print_solver_heading();
    // Cleared before WWPPOT, because the sign is read after a failure: an old negative value would
    // put the blame on the save file.
    POTPAR.IERPOT = 0;
    if (const Status written = WWPPOT(); !written.done())
        return POTPAR.IERPOT < 0 ? frame::refused({"ERROR IN SAVE-RESTART SYSTEM IN GADRO"}) : gadro_failed(written);

    const std::string potentials[] = {work_file(".p2f")};
    frame::TIMBGN(130, "GADRO");
    ChildOutcome outcome = WMEXEC(gadro_run, potentials);
    frame::TIMEND(130, "GADRO");
    if (outcome.status == halted) return halted;
    if (outcome.status == passed_over) return {};
    // WWPPOT has written .POT and .GDF for the tanks too, so they are there to be moved. Each .p2f
    // comes back under its tank's name, where run_vizuv looks for it.
    if (outcome.status.done()) outcome = run_tanks(gadro_run, {.input = {".POT", ".GDF"}, .results = {".p2f"}});
    return outcome.status.failed() ? gadro_failed(outcome.status, outcome.last_words) : Status{};
}

Status MSFORC(ForceRun run) {
    const Trace trace("MSFORC");
    FRCPAR.INPFLG = run;
    RWDIMI(run_scales());
    const core::ForceOptions options = choose_options(run);
    if (Status s = INIARC(IntegerRow::vizuv_options, options.value); !s.done()) return s;
    if (!options.none())
        if (Status s = run_vizuv(run, options); !s.done()) return s;
    // With no options a first run still goes on to WWGN2P, while any other ends here.
    if (options.none() && run != ForceRun::first) return {};
    if (WWGN2P(run).failed()) return frame::refused({"MSFORCE: Error from reading added mass matrix"});
    return {};
}

Status POTNSL(PotentialStep step) {
    const Trace trace("POTNSL");
    // An enum can hold a number outside its names when it is cast from an integer, hence the
    // check.
    if (step != PotentialStep::potentials && step != PotentialStep::first_forces)
        return frame::refused(
            {"ERROR IN SUBROUTINE POTNSL", "      ILLEGAL VALUE OF INPUT OPTION, IOPT: " + std::to_string(int(step))});
    const Status status = step == PotentialStep::potentials ? MSGADR() : MSFORC(ForceRun::first);
    // Only a failure gets the extra message; a halt goes back as it is, so that the caller can
    // tell it.
    return status.failed() ? frame::refused({"ERROR RETURN FROM SUBROUTINE POTNSL"}) : status;
}

}  // namespace korva
