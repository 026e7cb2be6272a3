/*
 * Prepares the files for gadro: settings, the list of file names, control files and panels, for
 * the hull and for each tank that isn't empty. WWPPOT drives it, and the first status that isn't
 * done keeps the later files from being written. WW2POT asks SEARSQ which waves are still missing,
 * writes the control file for those, leaves the outcome in POTPAR and stores the plan of symmetry
 * for the same problems. Tanks have a simpler control file, which touches neither POTPAR nor that
 * record.
 */
#include "korva/subprograms/potential_input.h"

#include <algorithm>

#include "core/files/potential_control.h"
#include "core/files/work_files.h"
#include "core/hull/symmetry.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/child_runs.h"
#include "korva/subprograms/hull_files.h"
#include "korva/subprograms/hull_panels.h"
#include "korva/subprograms/restart_check.h"
#include "korva/subprograms/run_parameters.h"
#include "korva/subprograms/solved_problems.h"
#include "korva/subprograms/work_file_names.h"
#include "korva/subprograms/work_files.h"

namespace korva {

namespace {

/// How gadro treats irregular frequencies: 1 when the input has panels in the waterplane, 3 when gadro makes them.
int irregular_frequencies() {
    const int wanted = INTCOM(Integer::irregular_frequencies);
    // Zero and negative values go to gadro unchanged; a positive one only says that a treatment is
    // wanted, and the panels decide which.
    if (wanted <= 0) return wanted;
    return has_lid() ? 1 : 3;
}

enum class Solved { hull, tanks };

/// Writes the settings of the hull or of all tanks over older ones: full tanks are solved directly.
Status write_settings(const std::string& name, Solved what) {
    constexpr int direct = 1;
    // 20000 * 20000 entries of 8 bytes make the 3.2 GB.
    constexpr int usual_rows = 20000;  // a left-hand side of 3.2 GB
    const std::span<const int> runs = IARCOM(IntegerRow::child_runs);
    // The row may be too short to have this entry. A missing one, 0 or 1 all lead to the usual
    // number, and only 2 or more replaces it.
    const int given = runs.size() > run_control::matrix_rows ? runs[run_control::matrix_rows] : 0;
    const int rows = given >= 2 ? given : usual_rows;
    std::vector<core::Setting> settings{
        {"ISOLVE", std::to_string(what == Solved::tanks ? direct : INTCOM(Integer::solver))},
        {"MAXSCR", std::to_string(rows)}};
    if (what == Solved::hull && LOGCOM(Option::drift_damping)) settings.push_back({"IWADD", "1"});
    // Only a failure to delete stops here; the new file is then not begun.
    if (Status s = delete_work_file(name); s.failed()) return s;
    return write_work_file(name, {-11}, [&settings](records::File& file) {
        core::write_settings(file, settings);
        return Status{};
    });
}

/// Keeps the symmetry that the potentials are solved with, Record::panel_symmetry. No step of this program reads it.
Status store_symmetry(const core::PotentialControl& control, const SolvedProblems& problems) {
    namespace word = panel_symmetry;
    const int isx = LOGCOM(Option::symmetric_x), isy = LOGCOM(Option::symmetric_y);
    const core::SymmetryPlan plan = SYMMOD(isx, isy, problems);
    std::vector<real> record(word::words);
    const auto put = [&record](int at, const auto& values) {
        std::ranges::transform(values, record.begin() + at, [](int value) { return real(value); });
    };
    // A list is stored as its length and then its values: {1, 3} becomes 2, 1, 3. The word after
    // `at` therefore belongs to the list as well.
    const auto put_list = [&](int at, const std::vector<int>& values) {
        record[at] = real(values.size());
        put(at + 1, values);
    };
    // The plan counts from 0, the record from 1, so modes {0, 2, 4} are stored as 1, 3, 5. It
    // works on a copy and leaves the plan as it is.
    const auto from_one = [](std::vector<int> indices) {
        for (int& index : indices) ++index;
        return indices;
    };
    record[word::headings] = real(ARRCOM(RealRow::headings_in_degrees).size());
    record[word::depth] = control.depth;
    record[word::plane_x] = real(isx);
    record[word::plane_y] = real(isy);
    put_list(word::images, plan.images);
    // These are written without a length of their own; all_parts holds it.
    put(word::classes, plan.row_types);
    record[word::all_parts] = real(plan.row_types.size());
    put_list(word::solutions, from_one(plan.mode));
    put(word::places, from_one(plan.solution));
    std::vector<int> types, components;
    for (std::size_t p = 0; p < plan.parts.size(); ++p) {
        const core::SymmetryPart& part = plan.parts[p];
        types.push_back(part.type);
        components.insert(components.end(), part.components.begin(), part.components.end());
        record[word::modes_of_parts + p] = real(part.modes.size());
        // Each part has a row as long as the list of all modes. With six modes the second part
        // starts 6 words on, and places that a part doesn't fill stay 0, which can't be taken for
        // a mode, as those count from 1.
        put(word::modes_by_part + int(p * problems.modes.size()), from_one(part.modes));
    }
    put_list(word::parts, types);
    // One length, that of the first part, stands ahead of the components of all parts, which
    // follow in the order of the parts.
    record[word::components] = plan.parts.empty() ? 0 : real(plan.parts[0].components.size());
    put(word::components + 1, components);
    record[word::irad] = real(problems.irad);
    record[word::idiff] = real(problems.idiff);
    record[word::isor] = real(control.isor);
    record[word::complete] = 1;
    return PGHYD(Put::rewrite, Record::panel_symmetry, {1}, record);
}

}  // namespace

Status WWPPOT() {
    const Trace trace("WWPPOT");
    constexpr Status no_control{-11}, no_panels{-21};
    Status status = write_settings(settings_file, Solved::hull);
    if (status.done() && !tanks.empty()) status = write_settings(tank_settings_file, Solved::tanks);
    // The names are listed before the files themselves are written. With drift damping .FDF is
    // among them even if the run has no panels for it and the file is deleted further on.
    std::vector<std::string> names{work_file(".GDF"), work_file(".POT")};
    if (LOGCOM(Option::drift_damping))
        for (const char* extension : {".FRC", ".PT2", ".FDF"}) names.push_back(work_file(extension));
    if (status.done()) status = write_file_names(names_file, names);
    // Does nothing once a status isn't done, so the first such status is the one that WWPPOT
    // returns. `failed` is passed on to write_work_file: -11 for control files, -21 for panels.
    const auto then = [&status](const std::string& name, Status failed, const auto& write) {
        if (status.done()) status = write_work_file(name, failed, write);
    };
    then(work_file(".POT"), no_control, WW2POT);
    then(work_file(".GDF"), no_panels, [](records::File& file) { return WW2GDF(file, 0); });
    if (LOGCOM(Option::drift_damping)) {
        // Without panels a file left from before has to go, or it would stand under the name that
        // gadro is given.
        if (has_free_surface_panels())
            then(work_file(".FDF"), no_panels, WW2FDF);
        else if (status.done())
            status = delete_work_file(work_file(".FDF"));  // gadro makes one around this hull
    }
    // Body 0 above is the whole model under the plain name; the bodies themselves go to .GDF1,
    // .GDF2 and so on.
    for (int body = 1; body <= INTCOM(Integer::bodies); ++body)
        then(work_file(".GDF") + std::to_string(body), no_panels,
             [body](records::File& file) { return WW2GDF(file, body); });
    for (int tank = 0; tank < int(tanks.size()); ++tank) {
        // The other tanks keep their numbers: if tank 1 of three is empty, files are written for 0
        // and 2.
        if (tanks[tank].empty) continue;
        then(tank_file(".POT", tank), no_control, [tank](records::File& file) { return WW2POT_TNK(file, tank); });
        then(tank_file(".GDF", tank), no_panels, [tank](records::File& file) { return WW2GDF_TNK(file, tank); });
    }
    return status;
}

Status WW2POT(records::File& file) {
    const Trace trace("WW2POT");
    std::vector<BodyOrigin> origins;
    // Without origins nothing is written and POTPAR keeps its old values. Position and rotation in
    // the control file are those of the first body.
    if (!read_origins(origins).done()) return {-1};
    const SolvedProblems problems = solved_problems();
    core::PotentialControl control{.title = "POT file generated by KORVA subroutine WW2POT",
                                   .i2nd = INTCOM(Integer::second_order),
                                   .irr = irregular_frequencies(),
                                   .depth = solved_depth(),
                                   .position = origins[0].position,
                                   .rotation = origins[0].heading,
                                   .iquad = INTCOM(Integer::quadrature),
                                   .ilog = INTCOM(Integer::logarithm),
                                   .idiag = INTCOM(Integer::panel_size),
                                   .irad = problems.irad,
                                   .idiff = problems.idiff};
    // Any treatment of irregular frequencies overrides the choice of the input.
    if (control.irr > 0) control.ilog = 1;
    // Takes the first six, so the list of modes must have at least that many.
    std::ranges::copy_n(problems.modes.begin(), 6, control.modes.begin());

    MissingWaves missing;
    // A failure doesn't end the method: the code is kept in POTPAR.IERPOT, and the control file
    // and the symmetry are still written. It comes back at the end, ahead of a failure to store. A
    // status that is neither done nor failed is seen in IERPOT alone.
    const Status status = SEARSQ(missing);
    POTPAR.IERPOT = status.code;
    control.isor = missing.sources;
    control.periods = missing.periods;
    control.headings = missing.headings;
    POTPAR.ISOR = control.isor;
    POTPAR.IRAD = control.irad;
    POTPAR.IDIFF = control.idiff;
    core::write_potential_control(file, control);
    const Status stored = store_symmetry(control, problems);
    return status.failed() ? status : stored;
}

// Asks for all solved periods and headings of the run, not just the missing ones as WW2POT does. A
// full tank passes its first reference panel within `irr`: panel 57 gives
// core::PotentialControl::tank + 57. It must therefore have at least one such panel; other tanks
// pass 0.
Status WW2POT_TNK(records::File& file, int tank) {
    const Trace trace("WW2POT_TNK");
    // With one quadrature point a panel the added mass of long waves stays 1 % off, however fine the mesh.
    core::write_potential_control(
        file, {.title = "POT file generated by KORVA subroutine WW2POT_TNK",
               .irr = tanks[tank].full ? core::PotentialControl::tank + tanks[tank].reference_panels.front() : 0,
               .iquad = 1,
               .ilog = INTCOM(Integer::logarithm),
               .idiag = INTCOM(Integer::panel_size),
               .irad = 0,
               .idiff = -1,
               .periods = values_of(RealRow::solved_periods),
               .headings = values_of(RealRow::headings_in_degrees)});
    return {};
}

}  // namespace korva
