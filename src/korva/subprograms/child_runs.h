// Starting gadro and vizuv: whether both programs are there, how a run of them went, and the files that they leave in
// the working directory.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "base/status.h"
#include "korva/subprograms/run_parameters.h"

namespace korva {

/// Places in IntegerRow::child_runs. Each `halt` is 1 to halt before a run; the place behind it is 1 to pass it over.
namespace run_control {
inline constexpr int keep_files = 0, matrix_rows = 1, halt_gadro = 2, halt_first_vizuv = 4, halt_second_vizuv = 6;
}

/// Whether both programs can be found. -1: one is missing, and a message says where it was looked for.
Status WMCENV();

/// A run of one of the programs, and how its end is known.
struct ChildRun {
    std::string_view program, name;   ///< the name as messages have it
    std::string_view log, completed;  ///< the log has this line only when the run went to its end
    int halt = -1;                    ///< its place in run_control; -1: none
};
extern const ChildRun gadro_run;
const ChildRun& child_run(ForceRun run);

struct ChildOutcome {
    Status status;
    std::string last_words;  ///< last line of the log of a run that failed
};

inline constexpr Status halted{10}, passed_over{1};

/// Makes a run, unless the input wants korva to halt before it or to pass it over. Nothing of an earlier run can be
/// taken for its results: these, named in `results`, are deleted first. -1: the program can't be run, didn't reach its
/// end, or left a result out.
ChildOutcome WMEXEC(const ChildRun& run, std::span<const std::string> results);
/// The same in another directory, whatever the input says of the run.
ChildOutcome run_in(const std::string& directory, const ChildRun& run, std::span<const std::string> results);

/// Puts fnames.zeb and config.zeb aside, each as NAME.bak, unless an earlier run of korva has left them: they are
/// somebody's input of gadro alone. No run touches these backups but for newer ones. -1: one can't be renamed.
Status put_foreign_input_aside();

/// Deletes the work files of both programs: all, or those whose name ends with `extension`. In a run with tanks "ALL"
/// also takes the copies for each tank, whose names go on behind that of a work file. -1: one could not be deleted; the
/// next run might take its results for new ones.
Status WMRDEL(std::string_view extension = "ALL");

}  // namespace korva
