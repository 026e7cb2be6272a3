/*
 * Brings the numeric files of a vizuv run into the results database and the run data store. WWGN2P
 * opens the selection of the database, has begin_results make the references in the first run,
 * hands over the scales, calls the readers one after the other and closes the selection again.
 * Later runs build on the references and the tank_results of the first, so that one has to come
 * before them.
 */
#include "korva/subprograms/force_results.h"

#include <algorithm>
#include <string_view>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/result_cases.h"
#include "korva/store/run_block.h"
#include "korva/store/scaling.h"
#include "korva/subprograms/drift_results.h"
#include "korva/subprograms/field_point_results.h"
#include "korva/subprograms/first_order_results.h"
#include "korva/subprograms/force_input.h"
#include "korva/subprograms/pressure_results.h"
#include "korva/subprograms/second_order_results.h"
#include "korva/subprograms/tank_results.h"

namespace korva {

namespace {

/// Gives the groups of the results database their pointer tables. WBODCON and WDRESREF have theirs from WBODRF.
Status WKIFDF() {
    struct Group {
        std::string_view name;
        // Chooses both the length of the pointer table and, added to results_kind, the kind of the
        // group.
        int references;
    };
    constexpr Group groups[] = {
        {"WGLOBDEF", 0}, {"WFKPOINT", 1}, {"WFLUIDKN", 2}, {"WBODY", 1},    {"WSECTION", 2}, {"W1SFORCE", 3},
        {"W1EXFORC", 2}, {"W1MOTION", 2}, {"W2HDRIFT", 2}, {"W2MDRIFT", 2}, {"W1MATRIX", 1}, {"WGRESPON", 3},
        {"WSCATTER", 2}, {"W2EXFDIF", 2}, {"W2EXFSUM", 2}, {"W1PANPRE", 1}, {"WPANPRE", 1},  {"W1DPANPR", 1},
        {"W1RPANPR", 1}, {"W1SEXFRC", 3}, {"W1SMATRX", 1}, {"W2WDDMAT", 2}, {"IDENT", 0},
    };
    constexpr int sizes[] = {10, 12, 10};
    for (const auto& [name, references] : groups) {
        // A group without references still needs a table of one entry. WGLOBDEF with 0 gets {10}
        // and the kind results_kind + 0, W1SFORCE with 3 gets {10, 12, 10} and results_kind + 3.
        const std::size_t given = std::size_t(std::max(references, 1));
        const Status s = datamanager::PTAB73(name, std::span(sizes, given), results_kind + references);
        if (!s.failed()) continue;
        frame::issue({"WKIFDF: ERROR CREATING KIF RECORD TYPE:", name}, {}, 2);
        return s;
    }
    return {};
}

/// The first results of an analysis make the references that all later ones go by.
Status begin_results() {
    constexpr std::string_view failed = " WWGN2P: ERROR CREATING KIF-FILE RECORD TYPES";
    if (WBODRF(INTCOM(Integer::bodies), REACOM(Real::current_speed)).failed()) {
        frame::issue({failed, "         (WDRESREF OR WBODCON RECORDS)"}, {}, 2);
        return {-10};
    }
    if (WKIFDF().failed()) {
        frame::issue({failed}, {}, 2);
        return {-11};
    }
    // One place for each pair of wave and heading, made before a reader of tank results runs.
    tank_results.resize(int(ARRCOM(RealRow::frequencies).size()), int(ARRCOM(RealRow::headings).size()));
    return {};
}

/// Reads all files, also behind one that fails.
Status read_all_results(ForceRun run, const core::ForceOptions& options) {
    Status first;
    // A reader is called to make the argument, so it runs whatever came before it. Only the first
    // status that isn't done is kept: if RW1MOT and RW2HDR both fail, that of RW1MOT comes back.
    const auto then = [&first](Status s) {
        if (first.done()) first = s;
    };
    then(RW1EXF(options));
    if (options[core::ForceOption::added_mass] == 1) {
        then(RW1MAT());
        then(RW1MTK());
    }
    then(RW1MOT(options));
    then(RW1PAP(options));
    // Tanks go by options of their own, not by those in the control file of the hull.
    then(RW1PAP_TNK(tank_options(run)));
    then(RW1RPP(options));
    then(RW1PAV(options));
    then(RW1FKN(run, options));
    then(RW1FKV(run, options));
    then(RW2HDR(options));
    then(RW2WDD(options));
    then(RW2MDR(options));
    then(read_second_order(options));
    return first;
}

/// What the run was asked for, as its control file has it.
core::ForceOptions options_of_run() {
    core::ForceOptions options;
    const std::span<const int> given = IARCOM(IntegerRow::vizuv_options);
    // The shorter side sets the length: options that the row doesn't reach keep their defaults,
    // and surplus numbers are dropped.
    std::ranges::copy(given.first(std::min(given.size(), options.value.size())), options.value.begin());
    return options;
}

}  // namespace

Status WWGN2P(ForceRun run) {
    const Trace trace("WWGN2P");
    if (datamanager::SRES73(results_file, results_file).failed() || datamanager::CSEL73(results_selection).failed()) {
        frame::issue({" WWGN2P: ERROR CREATING KIF-FILE RECORD TYPES", "         (WDRESREF OR WBODCON RECORDS)"}, {},
                     2);
        return {-10};
    }
    if (run == ForceRun::first)
        if (Status s = begin_results(); !s.done()) return s;
    RWDIMI(run_scales());
    const Status read = read_all_results(run, options_of_run());
    // The selection is closed after a failed reader too. A failure here gives -1 and hides the
    // status of the readers.
    if (datamanager::PSEL73(results_selection).failed() || datamanager::RSEL73().failed()) return {-1};
    return read;
}

}  // namespace korva
