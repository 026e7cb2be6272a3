// SEARSQ: reads the save file before gadro runs.
#include "korva/subprograms/restart_check.h"

#include <algorithm>
#include <filesystem>

#include "frame/files.h"
#include "frame/messages.h"
#include "interfacefile/record_file.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/subprograms/hull_files.h"
#include "korva/subprograms/save_file_head.h"
#include "korva/subprograms/saved_solutions.h"
#include "korva/subprograms/solved_problems.h"
#include "korva/subprograms/work_files.h"
#include "numerics/tables.h"
#include "numerics/waves.h"

namespace korva {

using datamanager::whole;
using interfacefile::InterfaceRecord;

namespace {

/// Values of Integer::save. Those from 300 on begin a save file where there is none; any other one but 0 continues the
/// save file, which must be there.
enum Save { none = 0, complete = 100, begin = 200, begin_or_continue = 300 };

constexpr real close = 1e-3f;  ///< relative: the same wave, the same hull

// Reading what is there -----------------------------------------------------------------------------------------------

/// Takes the records of the save file one by one, and keeps in RSQCOM which solutions of this run they are.
class SaveFileReader {
public:
    SaveFileReader()
        : headings_(ARRCOM(RealRow::headings_in_degrees)),
          plan_(expected_plan()),
          panels_(copies_of_the_hull() * (INTCOM(Integer::panels) + int(panels_beside_hull().size()))),
          lid_(gadro_makes_a_lid()) {
        for (real period : ARRCOM(RealRow::solved_periods))
            lengths_.push_back(numerics::WAVCNV(period, numerics::WaveMeasure::period, solved_depth(),
                                                REACOM(Real::gravity), close * period)
                                   .length);
    }

    Status take(const InterfaceRecord& record) {
        const std::string_view name = record.name;
        if (name.starts_with("GPBOD")) return check_saved_body(record.values);
        if (interfacefile::table_of(record)) return {};
        for (auto* groups : {&RSQCOM.radiation, &RSQCOM.diffraction})
            for (SavedGroup& group : *groups)
                if (group.name == name) return take_solution(record.values, groups == &RSQCOM.radiation, group);
        if (name == "IDENT" || name == "TEXT" || name == "DATE") return {};
        const bool solution_group = name.starts_with("GVRAD") || name.starts_with("GVDIF");
        frame::warn({(solution_group ? "Unknown record type on save-file: " : "Illegal record type on save-file: ") +
                     record.name});
        return {};
    }

private:
    Status take_solution(const std::vector<real>& words, bool radiation, SavedGroup& group) {
        if (words.size() < std::size_t(solution::head)) return save_file_mismatch();
        const int on_file = (whole(words[solution::length]) - solution::head) / (2 * group.values);
        if (lid_ && on_file == panels_) {
            frame::issue({"THE SAVE FILE HAS NO PANELS AGAINST IRREGULAR FREQUENCIES."}, {}, 2);
            return save_file_mismatch();
        }
        if (lid_ ? on_file < panels_ : on_file != panels_) {
            frame::issue({"NUMBER OF PANELS = $$$$$ ( ON FILE : $$$$$ )"}, {panels_, on_file}, 2);
            return save_file_mismatch();
        }
        const SavedGroup::Reference reference{whole(words[solution::sequence]), whole(words[solution::place])};
        group.highest = std::max(group.highest, reference.sequence);

        SolutionKey key;
        const real length = REACOM(Real::length) * words[solution::wave_length], degrees = words[solution::heading];
        key.wave = numerics::nearest(length, lengths_, close * length);
        if (!radiation) key.heading = numerics::nearest(degrees, headings_, std::max(0.01f, close * degrees));
        key.id = whole(words[solution::id]);
        if (key.id == 0) key.id = id_at(reference.place, radiation);
        if (key.wave >= 0 && key.heading >= 0 && key.id > 0) group.found[key] = reference;
        return {};
    }

    /// What a place means in this run: older files don't tell the mode or part.
    int id_at(int place, bool radiation) const {
        if (place < 1 || place > int(radiation ? plan_.mode.size() : plan_.parts.size())) return 0;
        return radiation ? plan_.mode[place - 1] + 1 : plan_.parts[place - 1].type;
    }

    std::vector<real> lengths_;
    std::span<const real> headings_;
    core::SymmetryPlan plan_;
    int panels_;  ///< that gadro is given, or makes of the hull
    bool lid_;    ///< gadro adds one, which is solved and saved too
};

Status read_save_file(records::File& file) {
    bool complete = false;
    for (std::string line; !complete && file.line(line);) complete = line.starts_with("IEND");
    if (!complete || !file.rewind())
        return frame::refused({std::string(save_file) + " ENDS TOO EARLY. DELETE IT, AND RUN AGAIN."});
    interfacefile::RecordFile in(file);
    SaveFileReader reader;
    for (InterfaceRecord record;;) {
        const IoStatus status = REDREC(in, record);
        if (status.code == records::io::end_of_file || (status && record.name == "IEND")) return {};
        if (!status && status.code != records::io::beyond_single)
            return frame::refused({"Status flag from KIFTOOL, ISTAT = $$$$$ "}, {status.code}, 2);
        if (Status s = reader.take(record); !s.done()) return s;
    }
}

// What is left to solve -----------------------------------------------------------------------------------------------

// Places in RSQCOM.radiation and RSQCOM.diffraction.
constexpr std::size_t potential = 0, source = 1;

/// Whether the file has solutions of a kind.
bool saved(std::size_t kind) { return RSQCOM.radiation[kind].highest + RSQCOM.diffraction[kind].highest > 0; }

/// Whether the file has all modes and parts of a wave and heading, in the first `kinds` groups.
bool is_covered(int wave, int heading, int kinds, const SolvedProblems& problems, const core::SymmetryPlan& plan) {
    for (int k = 0; k < kinds; ++k) {
        const auto &radiation = RSQCOM.radiation[k].found, &diffraction = RSQCOM.diffraction[k].found;
        if (problems.irad >= 0 && !std::ranges::all_of(plan.mode, [&](int mode) {
                return radiation.contains({wave, 0, mode + 1});
            }))
            return false;
        if (problems.idiff >= 0 && !std::ranges::all_of(plan.parts, [&](const core::SymmetryPart& part) {
                return diffraction.contains({wave, heading, part.type});
            }))
            return false;
    }
    return true;
}

MissingWaves find_missing(bool sources) {
    const std::vector<real> periods = values_of(RealRow::solved_periods),
                            headings = values_of(RealRow::headings_in_degrees);
    const SolvedProblems problems = solved_problems();
    const core::SymmetryPlan plan = expected_plan();
    MissingWaves missing;
    missing.sources = sources;
    std::vector<bool> listed(periods.size());
    for (int heading = 0; heading < int(headings.size()); ++heading) {
        bool whole_heading = true;
        for (int wave = 0; wave < int(periods.size()); ++wave) {
            if (is_covered(wave, heading, sources ? 3 : 1, problems, plan)) continue;
            whole_heading = false;
            if (!listed[wave]) missing.periods.push_back(periods[wave]);
            listed[wave] = true;
        }
        if (!whole_heading) missing.headings.push_back(headings[heading]);
    }
    return missing;
}

Status report_incomplete(const std::string& name) {
    return frame::refused({"ERROR USING $$$$ TO RESTORE ALL DATA", name, frame::IOSTXT({}),
                           "SAVED DATA DOES NOT COVER THE REQUIRED", "CALCULATIONS"},
                          {"READ"});
}

Status report_unopened(std::string_view how, IoStatus status) {
    return frame::refused({"ERROR OPENING $$$$ SAVE/RESTART FILE", save_file, frame::IOSTXT(status)}, {how});
}

/// Begins a save file where there is none, for later runs to go on with even if this one doesn't finish.
Status create_save_file() {
    const std::string name(save_file);
    records::File file;
    IoStatus status = file.open(name, records::Open::fresh);
    if (status) status = write_save_file_head(file);
    if (const IoStatus closed = file.close(); status) status = closed;
    if (status) return {};
    (void)delete_work_file(name);  // half a head doesn't tell whose the file is
    return report_unopened("NEW", status);
}

}  // namespace

Status SEARSQ(MissingWaves& missing) {
    const Trace trace("SEARSQ");
    const int save = INTCOM(Integer::save);
    const std::string name(save_file);
    RSQCOM = {};
    missing = {.periods = values_of(RealRow::solved_periods),
               .headings = values_of(RealRow::headings_in_degrees),
               .sources = sources_needed() || sources_wanted()};
    if (save == none) return {};

    records::File file;
    const IoStatus opened = file.open(name, records::Open::read);
    if (save == begin || (save >= begin_or_continue && !opened)) {
        RSQCOM.begun = true;
        // An old file stays until the new one has its solutions.
        std::error_code ignored;
        return std::filesystem::exists(name, ignored) ? Status{} : create_save_file();
    }
    if (!opened) return report_unopened("READ", opened);
    if (Status s = read_save_file(file); !s.done()) return s;

    const bool keep_lid = gadro_makes_a_lid() && saved(potential);
    if (keep_lid) {
        // The panels of the lid are others where sources are solved too, so the run goes on as the file began.
        missing.sources = saved(source);
        if (!missing.sources && sources_needed()) {
            frame::issue({"THE SAVE FILE HAS NO SOURCE STRENGTHS, WHICH THIS RUN NEEDS."}, {}, 2);
            return save_file_mismatch();
        }
    }
    missing = find_missing(missing.sources);
    // Sources that would only sharpen the velocities near the hull are no reason to solve all again.
    if (!missing.periods.empty() && !sources_needed() && !keep_lid)
        if (const MissingWaves potentials = find_missing(false); potentials.periods.empty()) missing = potentials;
    RSQCOM.new_work = !missing.periods.empty();
    if (RSQCOM.new_work) return save == complete ? report_incomplete(name) : Status{};
    missing.headings = {ARRCOM(RealRow::headings_in_degrees)[0]};
    return {};
}

}  // namespace korva
