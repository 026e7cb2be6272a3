/*
 * Runs gadro and vizuv as child programs and judges from what they leave behind whether a run went
 * well. WMEXEC first asks the input whether to halt or pass the run over, then run_in deletes the
 * old log and results, starts the program and checks its log and files. The runs of vizuv share
 * one log, so what is needed from it must be read before the next run. WMRDEL clears the work
 * files, and put_foreign_input_aside saves input that has the same names as korva's own.
 */
#include "korva/subprograms/child_runs.h"

#include <algorithm>
#include <filesystem>
#include <string>
#include <vector>

#include "core/files/numeric_files.h"
#include "core/files/work_files.h"
#include "core/run_log.h"
#include "frame/child_programs.h"
#include "frame/messages.h"
#include "korva/store/limits.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/work_file_names.h"
#include "korva/subprograms/work_files.h"

namespace korva {

namespace {

/// Input of gadro alone has the same names; the list of files tells whose they are.
constexpr const char* shared_names[] = {settings_file, tank_settings_file, names_file};

/// All others but the numeric files.
constexpr std::string_view WRKFIL[] = {
    "HOLTA_5S.FDF",     "HOLTA_5S.GDF",         "HOLTA_5S.GDF1", "HOLTA_5S.out", "HOLTA_5S.p2f",
    "HOLTA_5S.PNL",     "HOLTA_5S.PT2",         "HOLTA_5S.RAO",  "HOLTA_5S.POT", "HOLTA_5S.FRC",
    "HOLTA_5S_NEW.p2f", "HOLTA_5SHOLTA_5S.pnl", "HOLTA_5S.idf",  "HOLTA_5S.EQM",
};

bool is_found(std::string_view program) {
    std::string path;
    return frame::FindProgram(program, path).done();
}

void tell(const std::string& text) { frame::issue({" ", text, " "}); }

/// Whether the log has the line that a run writes at its end; `last` gets the last line that says something.
bool reached_end(const std::string& log, std::string_view completed, std::string& last) {
    records::File file;
    bool reached = false;
    if (!file.open(log, records::Open::read)) return false;
    for (std::string line; file.line(line);) {
        reached = reached || line.find(completed) != line.npos;
        if (line.find_first_not_of(' ') != line.npos) last = line;
    }
    return reached;
}

/// Tells of numbers that may be wrong: nobody reads the log of a run that has finished.
void tell_doubts(const std::string& log, std::string_view run) {
    const std::vector<core::DoubtCount> doubts = core::doubts_in(log);
    if (doubts.empty()) return;
    frame::MSGPUT("Numbers may be wrong after the " + std::string(run) + ":");
    for (const auto& [doubt, times] : doubts) {
        frame::MSGPUT("$$$$$$$ x " + std::string(doubt.results));
        frame::MSGIFL(times);
    }
    frame::warn();
}

/// The files of the working directory whose names begin with `name`; only when there is one of just this name.
std::vector<std::filesystem::path> file_and_copies(std::string_view name) {
    std::vector<std::filesystem::path> found;
    std::error_code error;
    if (!std::filesystem::exists(name, error)) return found;
    for (const auto& entry : std::filesystem::directory_iterator(".", error))
        if (entry.path().filename().native().starts_with(name) && entry.is_regular_file(error))
            found.push_back(entry.path());
    return found;
}

}  // namespace

Status WMCENV() {
    const Trace trace("WMCENV");
    if (!is_found("GADRO"))
        return frame::refused({" ", "The sub program GADRO is neither located in a ",
                               "directory pointed to by the environment variable",
                               "VIRNA:     nor is the variable VIRNA_GADRO ",
                               "a complete address to a GADRO executable", "        The run is terminated!"});
    if (!is_found("RIZEV"))
        return frame::refused({" ", "The sub program RIZEV is not located in a ",
                               "directory pointet to by the environment variable",
                               "variable VIRNA:  nor is the variable VIRNA_VIZUV",
                               "a complete address to a RIZEV executable.", "        The run is terminated!"});
    return {};
}

const ChildRun gadro_run{"GADRO", "execution of GADRO", "gadro.log", "GADRO module run completed",
                         run_control::halt_gadro};

// The order of the table must follow ForceRun, whose values start at 1. The Morison run has no
// place in run_control, so the input can neither halt it nor pass it over.
const ChildRun& child_run(ForceRun run) {
    constexpr std::string_view log = "vizuv.log", completed = "Completion of RIZEV module";
    static const ChildRun runs[] = {{"RIZEV", "1. execution of RIZEV", log, completed, run_control::halt_first_vizuv},
                                    {"RIZEV", "2. execution of RIZEV", log, completed, run_control::halt_second_vizuv},
                                    {"RIZEV", "execution of RIZEV for the Morison model", log, completed}};
    return runs[int(run) - 1];
}

ChildOutcome run_in(const std::string& directory, const ChildRun& run, std::span<const std::string> results) {
    const std::string log = directory + "/" + std::string(run.log);
    if (delete_work_file(log).failed()) return {{-1}, {}};
    for (const std::string& result : results)
        if (delete_work_file(directory + "/" + result).failed()) return {{-1}, {}};

    const bool ended = frame::RunProgram(run.program, {}, directory).done();
    std::string last;
    const bool reached = reached_end(log, run.completed, last);
    // Asks only whether the files exist, not what is in them. As the old ones were deleted above,
    // those found now come from this run.
    const bool complete = std::ranges::all_of(results, [&](const std::string& result) {
        std::error_code error;
        return std::filesystem::exists(directory + "/" + result, error);
    });
    // Each of the three can fail alone: a program may return well without its closing line, or
    // write that line and leave a result out. Doubts are told only for a run that passes all
    // three; otherwise the caller gets the last line of the log.
    if (!ended || !reached || !complete) return {{-1}, last};
    tell_doubts(log, run.name);
    return {};
}

ChildOutcome WMEXEC(const ChildRun& run, std::span<const std::string> results) {
    const Trace trace("WMEXEC");
    const std::span<const int> row = IARCOM(IntegerRow::child_runs);
    if (row.size() > 10) return {{-1}, {}};
    // The test is on run.halt and not on i: with halt = -1 the place behind it is 0, which is
    // keep_files, and would be taken for a wish to pass the run over. Places beyond the end of the
    // row count as 0.
    const auto element = [&](int i) { return run.halt >= 0 && i < int(row.size()) ? row[i] : 0; };
    const int halt = element(run.halt), bypass = element(run.halt + 1);
    // Halting wins when both are set.
    if (halt == 1) {
        tell("KORVA is halted before " + std::string(run.name));
        return {halted, {}};
    }
    if (bypass == 1) tell("The " + std::string(run.name) + " is bypassed");
    // Any number but 0 passes the run over, though only 1 gives a message.
    if (bypass != 0) return {passed_over, {}};
    // Stands after the returns above, so that a run that is halted or passed over leaves the files
    // of an earlier one alone.
    if (run.program == "RIZEV" && WMRDEL(".out").failed()) return {{-1}, {}};
    return run_in(".", run, results);
}

Status put_foreign_input_aside() {
    std::string panels;
    // The first name in the list of files tells whose input this is: korva's own panel files begin
    // with the stem of its work files.
    if (core::listed_name(names_file, 1, panels) && panels.starts_with(work_stem)) return {};
    return std::ranges::all_of(shared_names, put_aside) ? Status{} : Status{-1};
}

Status WMRDEL(std::string_view extension) {
    const Trace trace("WMRDEL");
    const bool all = extension == "ALL";
    std::vector<std::string> names(std::begin(WRKFIL), std::end(WRKFIL));
    for (std::size_t k = 0; k < core::numeric_kinds; ++k)
        if (const std::string end = core::numeric_kind(core::Numeric(k)).extension; !end.empty())
            names.push_back(work_file(end));
    // Where there are several bodies, each has a lid file of its own.
    for (int body = 1; body <= most_bodies; ++body) names.push_back(work_file("_" + std::to_string(body) + ".idf"));
    // `own` holds the count from before the loop, as the list grows in it; otherwise backups would
    // get backups without end.
    if (all)  // also the backups, which a run over kept files leaves
        for (std::size_t i = 0, own = names.size(); i < own; ++i) names.push_back(names[i] + ".bak");
    Status status;
    if (all)
        for (const char* name : shared_names)  // but not their backups, see put_foreign_input_aside()
            if (Status s = delete_work_file(name); s.failed()) status = s;
    // A file that can't be deleted doesn't stop the others, and the last failure is returned.
    // Names are matched by their end: ".idf" takes the lid files of single bodies along with the
    // common one, but ".GDF" doesn't take HOLTA_5S.GDF1.
    for (const std::string& name : names) {
        if (!all && !name.ends_with(extension)) continue;
        std::vector<std::filesystem::path> files{name};
        // Copies are looked for only where the work file itself exists. Without it the list is
        // empty and nothing is deleted for this name.
        if (all && !tanks.empty()) files = file_and_copies(name);
        for (const auto& file : files)
            if (Status s = delete_work_file(file); s.failed()) status = s;
    }
    return status;
}

}  // namespace korva
