/*
 * Merges the solutions of gadro's latest run into a working copy of the save file in a database,
 * then writes one potential file with all waves and headings of the run. The steps run in a fixed
 * order: load the database, add what is new, fetch everything back, and replace the save file
 * last. RSQCOM ties them together: its maps must already name what the save file holds, and each
 * solution added is entered there, so fetching treats old and new alike.
 */
#include "korva/subprograms/save_potentials.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

#include "core/files/potential_file.h"
#include "core/incident_wave.h"
#include "core/run_log.h"
#include "datamanager/results/results.h"
#include "datamanager/storage/md_files.h"
#include "frame/files.h"
#include "frame/messages.h"
#include "interfacefile/record_copy.h"
#include "interfacefile/record_file.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/subprograms/child_runs.h"
#include "korva/subprograms/potential_head.h"
#include "korva/subprograms/save_file_head.h"
#include "korva/subprograms/saved_solutions.h"
#include "korva/subprograms/work_file_names.h"
#include "korva/subprograms/work_files.h"
#include "numerics/tables.h"

namespace korva {

namespace {

/// The working database: records are found in it by their references, which a save file doesn't allow.
constexpr int database = 1, selection = 1;

/// A solution in the columns of the solver: one for a potential or source strength, three for a velocity.
using Columns = MatrixView<cplx>;

/// Calls `each` for the groups that a problem has, with the arrays of a period that belong to them.
template <class Each>
Status each_kind(std::array<SavedGroup, 3>& groups, core::Solutions& solutions, bool sources, Each each) {
    // The order is that of the groups in RSQCOM: potential, source strength, velocity. Without
    // sources only the first is visited, so the other two arrays are neither read nor filled.
    Matrix<cplx>* const arrays[] = {&solutions.potential, &solutions.source, &solutions.velocity};
    for (int k = 0; k < (sources ? 3 : 1); ++k)
        if (Status s = each(groups[k], *arrays[k]); s.failed()) return s;
    return {};
}

// Solutions lie side by side in the array, each `values` columns wide. In a velocity group, with
// three values a panel, solution 2 (from 0) takes columns 6 to 8.
Columns columns(Matrix<cplx>& array, const SavedGroup& group, int solution) {
    return array.view().block(0, std::int64_t(solution) * group.values, array.rows(), group.values);
}

/// One record: the head that `saved_solutions.h` shows, then panel by panel.
std::vector<real> to_record(const SavedGroup::Reference& reference, const SolutionKey& key, real wave_length,
                            real heading, const Columns& values) {
    namespace word = solution;
    // Two reals for each complex value: 100 panels give 13 + 200 = 213 words, or 13 + 600 = 613
    // for a velocity. Words of the head that aren't set below stay zero.
    std::vector<real> record(std::size_t(word::head + 2 * values.rows * values.cols));
    record[word::length] = real(record.size());
    record[word::sequence] = real(reference.sequence);
    record[word::place] = real(reference.place);
    record[word::id] = real(key.id);
    record[word::heading] = heading;
    record[word::wave_length] = wave_length;
    real* next = record.data() + word::head;
    for (std::int64_t panel = 0; panel < values.rows; ++panel)
        for (std::int64_t c = 0; c < values.cols; ++c) {
            *next++ = values(panel, c).real();
            *next++ = values(panel, c).imag();
        }
    return record;
}

/// Brings a saved solution back. -1: it isn't there, or has another number of panels.
Status fetch(const SavedGroup& group, const SolutionKey& key, const Columns& values) {
    const auto reference = group.found.find(key);
    if (reference == group.found.end()) return {-1};
    std::vector<real> record;
    const auto [sequence, place] = reference->second;
    // The size is compared before anything is copied, because the loop below takes two words for
    // each value and would run past the end of a shorter record.
    if (!datamanager::GRES73(group.name, {sequence, place}, record).done() ||
        std::int64_t(record.size()) != solution::head + 2 * values.rows * values.cols) {
        frame::issue({"A RECORD $$$$$$$$ OF THE SAVE FILE DOES NOT FIT THE PANELS OF THIS RUN"}, {group.name}, 2);
        return save_file_mismatch();
    }
    const real* next = record.data() + solution::head;
    for (std::int64_t panel = 0; panel < values.rows; ++panel)
        for (std::int64_t c = 0; c < values.cols; ++c, next += 2) values(panel, c) = {next[0], next[1]};
    return {};
}

/// What a run solves at each wave, by the places of the solutions.
struct Plan {
    explicit Plan(const core::PotentialRun& model) {
        // The model counts modes from 0 and the keys from 1, so mode 0 becomes id 1. The class of
        // a part is taken as it is.
        for (int mode : model.plan.mode) modes.push_back(mode + 1);
        for (const core::SymmetryPart& part : model.plan.parts) parts.push_back(part.type);
    }
    std::vector<int> modes, parts;
};

bool has_all(const SavedGroup& group, const std::vector<int>& ids, int wave, int heading) {
    return std::ranges::all_of(ids, [&](int id) { return group.found.contains({wave, heading, id}); });
}

/// SAVSTO: adds to the database what the potential file has and the save file hasn't.
class NewSolutions {
public:
    NewSolutions(core::PotentialReader& reader, core::PotentialRun& model)
        : reader_(reader), model_(model), plan_(model) {}

    // The reader must stand behind the head and the echo, as `save` leaves it: each call of RDPOT1
    // brings the next wave of the model. The same arrays serve all periods, so one has to be
    // stored before the next is read.
    Status store() {
        core::PeriodSolutions solutions;
        if (!core::allocate(solutions, model_)) return {-1};
        const std::span<const real> periods = ARRCOM(RealRow::solved_periods);
        for (const core::Wave& wave : model_.waves) {
            if (Status s = reader_.RDPOT1(model_, solutions); !s.done()) return s;
            // Keys count waves in the list of the whole run, not in that of gadro, so the place is
            // looked up. The tolerance is a thousandth of the period: 0.01 s at 10 s.
            const int place = numerics::nearest(wave.period, periods, 1e-3f * wave.period);
            if (place < 0) return {-1};  // a file of another run
            const real length = 2 * std::numbers::pi_v<real> / wave.k0;
            if (Status s = store_period(solutions, place, length); s.failed()) return s;
        }
        return {};
    }

private:
    Status store_period(core::PeriodSolutions& solutions, int wave, real length) {
        const bool sources = model_.isor == 1;
        if (model_.radiation())
            if (Status s = each_kind(RSQCOM.radiation, solutions.radiation, sources,
                                     [&](SavedGroup& group, Matrix<cplx>& array) {
                                         return add(group, plan_.modes, {wave, 0}, length, 0,
                                                    [&](int p) { return columns(array, group, p); });
                                     });
                s.failed())
                return s;
        if (!model_.diffraction()) return {};
        const std::span<const real> all = ARRCOM(RealRow::headings_in_degrees);
        const int headings = int(model_.headings.size());
        const auto add_headings = [&](SavedGroup& group, Matrix<cplx>& array) {
            for (int h = 0; h < headings; ++h) {
                const real degrees = model_.headings[h].degrees;
                // The tolerance is at least 0.01 degrees; a thousandth alone would be nothing at
                // heading 0 and negative for headings below it. At 90 degrees it is 0.09.
                const int place = numerics::nearest(degrees, all, std::max(0.01f, 1e-3f * degrees));
                if (place < 0) return Status{-1};
                // All headings of one part stand together: with 3 headings, part 1 at heading 2
                // (both from 0) is solution 2 + 1 * 3 = 5. `fetch_parts` must use the same
                // formula.
                if (Status s = add(group, plan_.parts, {wave, place}, length, degrees,
                                   [&](int p) { return columns(array, group, h + p * headings); });
                    s.failed())
                    return s;
            }
            return Status{};
        };
        return each_kind(RSQCOM.diffraction, solutions.diffraction, sources, add_headings);
    }

    /// Adds all solutions `ids` of a wave and heading under one new number, unless they are there.
    Status add(SavedGroup& group, const std::vector<int>& ids, SolutionKey key, real length, real heading,
               const std::function<Columns(int)>& values) {
        // One missing solution is enough to store the whole set again, since its members share a
        // sequence number. The map then points to the new records for all of them.
        if (has_all(group, ids, key.wave, key.heading)) return {};
        ++group.highest;
        for (int p = 0; p < int(ids.size()); ++p) {
            key.id = ids[p];
            const SavedGroup::Reference reference{group.highest, p + 1};
            if (Status s = datamanager::PRES73(group.name, to_record(reference, key, length, heading, values(p)));
                s.failed())
                return s;
            // Entered only after the record is stored, so the map doesn't name one whose writing
            // failed. `write_whole_run` finds the new solutions through these entries.
            group.found[key] = reference;
        }
        return {};
    }

    core::PotentialReader& reader_;
    core::PotentialRun& model_;
    Plan plan_;
};

/// SAVP2F: the potential file of the whole run, behind the head of gadro's.
Status write_whole_run(core::PotentialRun model, const std::vector<std::string>& echo) {
    model.waves.clear();
    for (real period : ARRCOM(RealRow::solved_periods)) {
        core::Wave& wave = model.waves.emplace_back();
        wave.period = period;
        wave.depth = model.depth;
        wave.K = core::deep_water_number(period, model.bodies[0].length, model.gravity);
        // EXPFN2 is given K times the depth, and its result is divided by the depth to get the
        // wave number. In deep water that is K itself.
        wave.k0 = wave.deep() ? wave.K : core::EXPFN2(wave.K * wave.depth) / wave.depth;
    }
    model.headings.clear();
    for (real degrees : ARRCOM(RealRow::headings_in_degrees)) model.headings.emplace_back(degrees);

    const Plan plan(model);
    const int headings = int(model.headings.size());
    const bool sources = model.isor == 1;
    // Allocated only after waves and headings are replaced, because the columns need room for all
    // headings of the run, not just for gadro's.
    core::PeriodSolutions solutions;
    records::File periods;
    if (!core::allocate(solutions, model) || !periods.open("", records::Open::scratch, records::Form::records))
        return {-1};
    // The arrays hold one period at a time, and a scratch file collects them. Each solution of the
    // plan is fetched anew or the function returns, so nothing of the previous wave is written
    // again.
    for (int wave = 0; wave < int(model.waves.size()); ++wave) {
        const auto fetch_modes = [&](SavedGroup& group, Matrix<cplx>& array) {
            for (int p = 0; p < int(plan.modes.size()); ++p)
                if (Status s = fetch(group, {wave, 0, plan.modes[p]}, columns(array, group, p)); s.failed()) return s;
            return Status{};
        };
        const auto fetch_parts = [&](SavedGroup& group, Matrix<cplx>& array) {
            for (int p = 0; p < int(plan.parts.size()); ++p)
                for (int h = 0; h < headings; ++h)
                    if (Status s = fetch(group, {wave, h, plan.parts[p]}, columns(array, group, h + p * headings));
                        s.failed())
                        return s;
            return Status{};
        };
        Status status;
        if (model.radiation()) status = each_kind(RSQCOM.radiation, solutions.radiation, sources, fetch_modes);
        if (status.done() && model.diffraction())
            status = each_kind(RSQCOM.diffraction, solutions.diffraction, sources, fetch_parts);
        if (!status.done()) return status;
        if (!core::STOPER(periods, model, solutions)) return {-1};
    }
    return core::WRTP2F(potential_file(), model, echo, periods);
}

// The save file and its database --------------------------------------------------------------------------------------

Status open_database() {
    if (datamanager::OPEN73(database, "", "WSAV", ".KIZ", "NEW") == "ERROR") return {-1};
    if (Status s = datamanager::MDPR00(database, 1); s.failed()) return s;
    if (Status s = datamanager::SRES73(database, database); s.failed()) return s;
    return datamanager::CSEL73(selection);
}

/// All that counts has been read from it by then.
void close_database() {
    (void)datamanager::SRES73(-database, -database);
    (void)datamanager::MACL02(database);
}

/// Copies the save file, or the head of a new one, to the database, and leaves room for new solutions.
Status load() {
    records::File file;
    // A new file goes the same way as an old one: its head, which closes with the end record, is
    // written to a scratch file, rewound and read in below.
    if (RSQCOM.begun) {
        if (!file.open("", records::Open::scratch) || !write_save_file_head(file) || !file.rewind()) return {-1};
    } else if (!file.open(std::string(save_file), records::Open::read))
        return {-1};
    interfacefile::RecordFile in(file);
    constexpr int all_and_keep_groups = 10;
    if (Status s = interfacefile::MRES73(all_and_keep_groups, &in); s.failed()) return s;
    constexpr int two_references = 2;
    for (const auto* groups : {&RSQCOM.radiation, &RSQCOM.diffraction})
        for (const SavedGroup& group : *groups)
            if (Status s = datamanager::PTAB73(group.name, {-1, -1}, two_references); s.failed()) return s;
    return {};
}

/// Whether a save file is merely begun: then it must not cost the backup of another.
bool is_only_begun(const std::string& name) {
    // The first record with GV means that there are solutions; IEND before any of them means that
    // there are none. A file that can't be opened, or ends without either, isn't taken for merely
    // begun, so a backup is asked for.
    records::File file;
    if (!file.open(name, records::Open::read)) return false;
    interfacefile::RecordFile in(file);
    interfacefile::InterfaceRecord record;
    while (REDREC(in, record) && !record.name.starts_with("GV"))
        if (record.name == "IEND") return true;
    return false;
}

/// Writes the database as the new save file. The old one goes aside only when that is complete.
Status replace_save_file() {
    const std::string name(save_file), complete = name + ".new";
    records::File file;
    // One that a killed run has left is in the way.
    if (delete_work_file(complete).failed() || !file.open(complete, records::Open::fresh)) return {-1};
    interfacefile::RecordFile out(file);
    constexpr int all_and_keep_groups = 10;
    const Status copied = interfacefile::MRES73(all_and_keep_groups, nullptr, &out);
    // Closing has to succeed too before the copy counts as complete. Up to here the old save file
    // hasn't been touched.
    if (copied.failed() || !file.close()) {
        (void)file.close();
        (void)delete_work_file(complete);
        return {-1};
    }
    // The backup comes before the renaming, and if it fails the new file doesn't take the old
    // one's name.
    return is_only_begun(name) || frame::keep_backup(name) ? frame::RENAMF(complete, name) : Status{-1};
}

/// Whether gadro found all potentials. Others would pass for sound in later runs.
bool has_converged() {
    // Only the doubt about the iteration counts; others in the log don't keep solutions off the
    // save file.
    return std::ranges::none_of(core::doubts_in(std::string(gadro_run.log)), [](const core::DoubtCount& count) {
        return count.doubt.text == core::doubt::iteration.text;
    });
}

Status save() {
    records::File file;
    core::PotentialReader reader(file);
    core::PotentialRun model;
    std::vector<std::string> echo;
    if (!file.open(work_file(".p2f"), records::Open::read, records::Form::records)) return {-1};
    if (Status s = reader.GETIF(model); !s.done()) return s;
    if (Status s = reader.RETIP2(model); !s.done()) return s;
    if (Status s = reader.read_echo(echo); !s.done()) return s;

    if (Status s = open_database(); s.failed()) return s;
    if (Status s = load(); s.failed()) return s;
    // NewSolutions refers to the model, so it has to finish before the model is moved into
    // `write_whole_run`.
    if (RSQCOM.new_work)
        if (Status s = NewSolutions(reader, model).store(); s.failed()) return s;
    if (Status s = datamanager::PSEL73(selection); s.failed()) return s;
    if (Status s = write_whole_run(std::move(model), echo); s.failed()) return s;
    // Solutions that didn't converge are in the potential file by now, as they came through the
    // database, but the save file isn't replaced. Without new work it has nothing to gain.
    return RSQCOM.new_work && has_converged() ? replace_save_file() : Status{};
}

}  // namespace

Status SAVPOT() {
    const Trace trace("SAVPOT");
    // Removed first, so that no potential file of an earlier run is left to be taken for this
    // one's if a step fails.
    if (Status s = delete_work_file(potential_file()); !s.done()) return s;
    Status status = save();
    // Done after success and failure alike, also when opening the database failed.
    close_database();
    if (!status.failed()) return {};
    (void)delete_work_file(potential_file());
    frame::MSGPUT("THE POTENTIALS COULD NOT BE SAVED ON");
    frame::MSGTXT(1, save_file);
    frame::MSGUSE(-1);
    return {-1};
}

}  // namespace korva
