/*
 * Names, opens, fills and closes the numeric files of a run, and removes them again if the run
 * does not end well. NUMOPN opens one file for each wanted kind and at once writes the panels and
 * points, which do not depend on the period. The list unfinished_ ties the steps together: open()
 * adds to it, close() empties it on success, and remove() deletes whatever it still names. NUMOPN
 * needs the name of the panel file, so it has to run after the echo has been read.
 */
#include "vizuv/output/numeric_files.h"

#include <filesystem>

#include "core/files/work_files.h"
#include "platform/files.h"
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

/// What the names of all numeric files begin with.
std::string stem(const Run& run) { return run.settings.standard_names ? "optn" : core::LJTABL(run.names.listing, ""); }

void remove_old(const std::string& name) {
    std::error_code ignored;
    // Only a regular file is removed; a directory of the same name stays. The error code keeps
    // both calls from throwing.
    if (std::filesystem::is_regular_file(name, ignored)) std::filesystem::remove(name, ignored);
}

/// The panels of the whole body, quadrant by quadrant.
void write_panels(const Run& run, NumericFiles& files) {
    const core::PotentialRun& model = run.model;
    const real length = run.length();
    for (int code : quadrants(model.plan)) {
        const core::Mirror mirror(code);
        const std::array<real, 6> sign = mirror.modes();
        // The panels of all bodies stand one after the other, so this index runs on from body to
        // body and starts anew for each quadrant. With bodies of 100 and 50 panels the second
        // takes 100 to 149.
        std::size_t panel = 0;
        for (std::size_t body = 0; body < model.bodies.size(); ++body)
            for (int left = model.bodies[body].panels; left > 0; --left, ++panel) {
                const core::Panel& p = model.panels[panel];
                Vec6 normal;
                // The first three components are the unit normal and have no dimension. The last
                // three are moments of it and carry one length, just as the area carries two.
                for (int i = 0; i < 6; ++i)
                    normal[i] = sign[i] * (i < 3 ? 1 : length) *
                                model.normals(model.first_mode(body) + i, std::int64_t(panel));
                files.line(Numeric::panels, length * mirror(p.centre), length * length * p.area(), normal);
            }
    }
}

void write_points(const std::vector<Vec3>& points, NumericFiles& files) {
    for (std::size_t n = 0; n < points.size(); ++n) files.line(Numeric::points, int(n) + 1, points[n]);
}

}  // namespace

Status NumericFiles::open(Numeric kind, const std::string& name) {
    remove_old(name);
    if (!files_[std::size_t(kind)].open(name, records::Open::fresh))
        return core::failure("Error opening numeric output file UNIT=", core::numeric_kind(kind).unit);
    // Listed only once it is open, so remove() does not touch a name whose opening failed. The
    // list has grown, hence it is registered anew for an interrupt.
    unfinished_.push_back(name);
    platform::remove_when_interrupted(unfinished_);
    return {};
}

Status NumericFiles::check() const {
    // Only the kind that last received such a value is known here, as line() overwrites the
    // earlier one.
    if (!not_numbers_) return {};
    return core::failure("Results are not numbers, numeric output file UNIT=", core::numeric_kind(*not_numbers_).unit);
}

std::vector<records::File*> NumericFiles::open_files() {
    std::vector<records::File*> open;
    for (records::File& file : files_)
        if (file.is_open()) open.push_back(&file);
    return open;
}

Status NumericFiles::close() {
    Status status;
    // The loop goes on after a failure so that every file gets closed; the last failure is the one
    // returned.
    for (std::size_t k = 0; k < core::numeric_kinds; ++k)
        if (!files_[k].close())
            status = core::failure("Error writing numeric output file UNIT=", core::numeric_kind(Numeric(k)).unit);
    // With the list emptied, remove() deletes nothing and merely withdraws the interrupt
    // registration. After a failure it deletes all files, the whole ones too.
    if (status.done()) unfinished_.clear();
    remove();
    return status;
}

void NumericFiles::remove() {
    std::error_code ignored;
    for (const std::string& name : unfinished_) std::filesystem::remove(name, ignored);
    unfinished_.clear();
    platform::remove_when_interrupted({});
}

void remove_old_results(const Run& run, const Options& options) {
    // The file of the panels holds no results, and its name is not known yet.
    std::vector<Numeric> kinds = wanted_files(options);
    // Drift files are removed whatever iwadd is, while NUMOPN opens them only when it is 1.
    for (const Numeric kind : wanted_drift_files(options)) kinds.push_back(kind);
    for (const Numeric kind : kinds)
        if (kind != Numeric::panels) remove_old(stem(run) + core::numeric_kind(kind).extension);
}

Status NUMOPN(Run& run) {
    std::vector<Numeric> kinds = wanted_files(run.control.options);
    if (run.model.iwadd == 1)
        for (const Numeric kind : wanted_drift_files(run.control.options)) kinds.push_back(kind);
    for (const Numeric kind : kinds) {
        const std::string name =
            stem(run) + (kind == Numeric::panels ? run.names.panels : core::numeric_kind(kind).extension);
        // Files opened before the failure stay in unfinished_, so they vanish with the
        // NumericFiles object.
        if (const Status status = run.numeric.open(kind, name); !status.done()) return status;
        if (run.settings.title_lines)
            run.numeric.title(kind, records::format("(1X,A,A,2X,A,2X,A)", "HOLTA Numeric Output -- Filename  ",
                                                    in_columns(name), run.started.date, run.started.time));
    }
    if (run.numeric.is_open(Numeric::panels)) write_panels(run, run.numeric);
    if (run.numeric.is_open(Numeric::points)) write_points(run.control.field_points, run.numeric);
    // The list holds indices from 0 into field_points. Adding 1 gives a point the same number here
    // as in the file of all points.
    if (run.numeric.is_open(Numeric::surface_points))
        for (const int point : run.control.surface_points)
            run.numeric.line(Numeric::surface_points, point + 1, run.control.field_points[point]);
    return {};
}

}  // namespace vizuv
