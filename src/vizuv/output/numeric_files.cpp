#include "vizuv/output/numeric_files.h"

#include <filesystem>

#include "core/files/work_files.h"
#include "vizuv/output/table.h"
#include "vizuv/output/writers.h"

namespace vizuv {

namespace {

struct Kind {
    const char* extension;
    int unit;          ///< by which messages name the file
    const char* line;  ///< layout; four numbers at the end are a complex result
    bool (*wanted)(const Options&);
};

using Ask = const Options&;
constexpr std::array<Kind, numeric_kinds> kinds{{
    // period, modes I and J, A(I,J), B(I,J)
    {".1", 21, "(E14.6,2I6,1P,2E14.6)", [](Ask o) { return o[Option::added_mass] == 1; }},
    // period, heading, mode
    {".2", 22, "(2E14.6,I6,1P,4E14.6)", [](Ask o) { return o[Option::haskind_force] == 1; }},
    {".3", 23, "(2E14.6,I6,1P,4E14.6)", [](Ask o) { return o[Option::diffraction_force] == 1; }},
    {".4", 24, "(2E14.6,I6,1P,4E14.6)", [](Ask o) { return o[Option::motion] > 0; }},
    // period, heading, quadrant, panel
    {".5p", 25, "(2E14.6,I3,I6,1P,4E14.6)", [](Ask o) { return o.pressure_file(); }},
    // period, heading, field point
    {".6", 26, "(2E14.6,I10,1P,4E14.6)", [](Ask o) { return o[Option::field_pressure] > 0; }},
    {".7x", 27, "(2E14.6,I10,1P,4E14.6)", [](Ask o) { return o[Option::field_velocity] > 0; }},
    {".7y", 28, "(2E14.6,I10,1P,4E14.6)", [](Ask o) { return o[Option::field_velocity] > 0; }},
    {".7z", 29, "(2E14.6,I10,1P,4E14.6)", [](Ask o) { return o[Option::field_velocity] > 0; }},
    // period, two headings, mode; below 0 a moment without the terms of the translations
    {".8", 30, "(3E14.6,I6,1P,4E14.6)", [](Ask o) { return o[Option::momentum_drift] > 0; }},
    {".9", 31, "(3E14.6,I6,1P,4E14.6)", [](Ask o) { return o[Option::pressure_drift] > 0; }},
    // as .5p
    {".5vx", 32, "(2E14.6,I3,I6,1P,4E14.6)", [](Ask o) { return o.velocity_files(); }},
    {".5vy", 33, "(2E14.6,I3,I6,1P,4E14.6)", [](Ask o) { return o.velocity_files(); }},
    {".5vz", 34, "(2E14.6,I3,I6,1P,4E14.6)", [](Ask o) { return o.velocity_files(); }},
    // centroid, area and normal of a panel, with dimensions; its name is that of the panels' own file
    {"", 35, "(1P,10E13.5)", [](Ask o) { return o[Option::body_flow] > 0; }},
    // field point, x, y, z as in the control file
    {".fpt", 36, "(I10,3E14.6)", [](Ask o) { return o[Option::field_pressure] == 1 || o[Option::field_velocity] > 0; }},
    // as .5p
    {".5pd", 81, "(2E14.6,I3,I6,1P,4E14.6)", [](Ask o) { return o.pressure_parts(); }},
    // period, mode, quadrant, panel; a mode above 99 must not touch the period
    {".5pr", 82, "(E14.6,I6,I3,I6,1P,4E14.6)", [](Ask o) { return o.pressure_parts(); }},
}};

const Kind& row(Numeric kind) { return kinds[std::size_t(kind)]; }

/// What the names of all numeric files begin with.
std::string stem(const Run& run) { return run.settings.standard_names ? "optn" : core::LJTABL(run.names.listing, ""); }

void remove_old(const std::string& name) {
    std::error_code ignored;
    if (std::filesystem::is_regular_file(name, ignored)) std::filesystem::remove(name, ignored);
}

/// The panels of the whole body, quadrant by quadrant.
void write_panels(const Run& run, NumericFiles& files) {
    const core::PotentialRun& model = run.model;
    const real length = run.length();
    for (int code : quadrants(model.plan)) {
        const core::Mirror mirror(code);
        const std::array<real, 6> sign = mirror.modes();
        std::size_t panel = 0;
        for (std::size_t body = 0; body < model.bodies.size(); ++body)
            for (int left = model.bodies[body].panels; left > 0; --left, ++panel) {
                const core::Panel& p = model.panels[panel];
                Vec6 normal;
                for (int i = 0; i < 6; ++i)
                    normal[i] = sign[std::size_t(i)] * (i < 3 ? 1 : length) *
                                model.normals(first_mode(model, body) + i, std::int64_t(panel));
                files.line(Numeric::panels, length * mirror(p.centre), length * length * p.area(), normal);
            }
    }
}

void write_points(const std::vector<Vec3>& points, NumericFiles& files) {
    for (std::size_t n = 0; n < points.size(); ++n) files.line(Numeric::points, int(n) + 1, points[n]);
}

}  // namespace

const char* numeric_line(Numeric kind) { return row(kind).line; }

Status NumericFiles::open(Numeric kind, const std::string& name) {
    remove_old(name);
    if (!files_[std::size_t(kind)].open(name, records::Open::fresh))
        return core::failure("Error opening numeric output file UNIT=", row(kind).unit);
    unfinished_.push_back(name);
    return {};
}

Status NumericFiles::close() {
    Status status;
    for (std::size_t k = 0; k < numeric_kinds; ++k)
        if (!files_[k].close()) status = core::failure("Error writing numeric output file UNIT=", kinds[k].unit);
    if (status.done())
        unfinished_.clear();
    else
        remove();
    return status;
}

void NumericFiles::remove() {
    std::error_code ignored;
    for (const std::string& name : unfinished_) std::filesystem::remove(name, ignored);
    unfinished_.clear();
}

void remove_old_results(const Run& run, const Options& options) {
    // The file of the panels holds no results, and its name is not known yet.
    for (const Kind& kind : kinds)
        if (*kind.extension && kind.wanted(options)) remove_old(stem(run) + kind.extension);
}

Status NUMOPN(Run& run) {
    for (std::size_t k = 0; k < numeric_kinds; ++k) {
        const auto kind = Numeric(k);
        if (!kinds[k].wanted(run.control.options)) continue;
        const std::string name = stem(run) + (kind == Numeric::panels ? run.names.panels : kinds[k].extension);
        if (const Status status = run.numeric.open(kind, name); !status.done()) return status;
        if (run.settings.title_lines)
            run.numeric.title(kind, records::format("(1X,A,A,2X,A,2X,A)", "HOLTA Numeric Output -- Filename  ",
                                                    in_columns(name), run.started.date, run.started.time));
    }
    if (run.numeric.is_open(Numeric::panels)) write_panels(run, run.numeric);
    if (run.numeric.is_open(Numeric::points)) write_points(run.control.field_points, run.numeric);
    return {};
}

}  // namespace vizuv
