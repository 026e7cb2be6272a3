// All points of a file are taken up before any is stored: the run data store wants them together, and a point of the
// results database holds pressure and velocity in one record.
#include "korva/subprograms/field_point_results.h"

#include <algorithm>
#include <array>
#include <map>
#include <vector>

#include "datamanager/results/results.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "korva/subprograms/numeric_results.h"
#include "korva/subprograms/work_file_names.h"

namespace korva {

using datamanager::References;

namespace {

using PointValues = std::map<int, std::vector<cplx>>;  ///< by case number, then point

/// Points on a surface stand behind those of the input; the Morison run has neither, but one for each wet member part.
struct PointCounts {
    int field = 0, surface = 0;

    int all() const { return field + surface; }
};

// The number of points that the result files may name. It has to agree with the list that
// field_points in force_input.cpp writes for the run: with loads up to the wave surface, 10 member
// points become 20, the second ten being the same points at the surface. These count as field
// points, so a Morison run has no elevations.
PointCounts count_points(ForceRun run) {
    if (run == ForceRun::morison) {
        const int velocities = INTCOM(Integer::member_points);
        return {velocities * (LOGCOM(Option::loads_to_wave_surface) ? 2 : 1), 0};
    }
    const FieldPointCounts given = field_point_counts();
    return {given.given, given.on_surfaces};
}

// Sorts the lines of a file by case and point. Point numbers start at 1, and one outside the range
// fails the line instead of growing the vector. The place of a case is noted on request, for
// callers that later need its wave and heading and not just its number.
Status read_points(const NumericSource& source, int points, PointValues& values,
                   std::map<int, ResultCase>* cases = nullptr) {
    return read_results(source, [&](const ResultLine& line) {
        const int point = line.columns.number[0];
        if (point < 1 || point > points) return Status{-1};
        std::vector<cplx>& all = values[line.place.number()];
        // Points that the file leaves out stay 0, and each case has the full length, which the
        // loops and subspans further on rely on.
        all.resize(points);
        all[point - 1] = line.columns.result();
        // A case that is already there stays as it is, so RW1FKV can collect the cases of three
        // files in one map.
        if (cases) cases->emplace(line.place.number(), line.place);
        return Status{};
    });
}

// Results database ----------------------------------------------------------------------------------------------------

constexpr int surface_points_a_record = 338;

/// Whether the results database gets the points of a run. Those on members stay out where the input has points too.
bool is_kept(ForceRun run) { return run != ForceRun::morison || INTCOM(Integer::velocity_points) == 0; }

/// The groups of the run before go: their points are others.
Status begin_groups(const PointCounts& points) {
    // Clears the three groups together, even those that this run won't fill. Velocities in
    // WFLUIDKN go with them, so RW1FKN has to come before RW1FKV in a run.
    for (std::string_view group : {"WFLUIDKN", "WFKPOINT", "WSURFACE"})
        if (datamanager::DTAB73(group).failed()) return {-1};
    const int cases = int(ARRCOM(RealRow::headings).size() * ARRCOM(RealRow::frequencies).size());
    if (points.surface > 0) {
        // Rounds up: 338 points make one part, 339 make two. Zero points would also come out as
        // one part, hence the condition before it.
        const int parts = (points.surface - 1) / surface_points_a_record + 1;
        if (datamanager::PTAB73("WSURFACE", {cases, parts}, results_kind + 2).failed()) return {-1};
    }
    if (points.field == 0) return {};
    if (datamanager::PTAB73("WFLUIDKN", {cases, points.field}, results_kind + 2).failed()) return {-1};
    return datamanager::PTAB73("WFKPOINT", {points.field}, results_kind + 1).failed() ? Status{-1} : Status{};
}

Status write_coordinates(int points) {
    records::File file;
    const core::Numeric kind = core::Numeric::points;
    // A file of points that can't be opened is no failure; the group then stays without
    // coordinates.
    if (!file.open(work_file(core::numeric_kind(kind).extension), records::Open::read)) return {};
    core::NumericLine line;
    // Stops after the points of the input, or sooner where the file ends. Coordinates are passed
    // on as read, without a factor.
    for (int i = 0; i < points && core::read_numeric(file, kind, line); ++i) {
        const real record[] = {5, real(line.number[0]), line.value[0], line.value[1], line.value[2]};
        if (datamanager::PRES73("WFKPOINT", record).failed()) return {-1};
    }
    return {};
}

/// Elevations of a case.
Status write_surface(int number, std::span<const cplx> elevations) {
    constexpr std::size_t longest = surface_points_a_record;
    const real scale = RWDIMF(Units::holta, Units::dimensional, Quantity::motion)[0];
    // Cuts a case into records of at most 338 points. With 400 points the first takes 338 and has
    // 8 + 3 * 338 = 1022 items, the second takes 62 and has 194. Without elevations the loop
    // writes nothing.
    for (std::size_t first = 0; first < elevations.size(); first += longest) {
        const std::span<const cplx> part = elevations.subspan(first, std::min(longest, elevations.size() - first));
        // Eight items go ahead of the points: the length of the record, the case, the part counted
        // from 1, and the number of all elevations, which stands in the first part and is 0 in
        // later ones; then four constants.
        std::vector<real> record{real(8 + 3 * part.size()),
                                 real(number),
                                 real(first / longest + 1),
                                 first == 0 ? real(elevations.size()) : 0,
                                 1,
                                 0,
                                 0,
                                 1};
        // Points are numbered through the parts, so the second part begins with 339.
        for (std::size_t i = 0; i < part.size(); ++i)
            record.insert(record.end(), {real(first + i + 1), scale * part[i].real(), scale * part[i].imag()});
        if (datamanager::PRES73("WSURFACE", record).failed()) return {-1};
    }
    return {};
}

/// What a case has at the points of the input, and at those on a surface behind them.
Status write_pressures(int number, std::span<const cplx> values, const PointCounts& points) {
    const real scale = RWDIMF(Units::holta, Units::dimensional, Quantity::pressure)[0];
    for (int p = 0; p < points.field; ++p) {
        const cplx value = scale * values[p];
        // Twelve items, the first being that length. The six zeros at the end are the room for a
        // velocity of three complex components, which RW1FKV puts in from item 7 on.
        const real record[] = {12, real(number), real(p + 1), 1, value.real(), value.imag(), 0, 0, 0, 0, 0, 0};
        if (datamanager::PRES73("WFLUIDKN", record).failed()) return {-1};
    }
    return write_surface(number, values.subspan(points.field));
}

// Both stores ---------------------------------------------------------------------------------------------------------

/// Adds what a current changes: its share times the pressures of .6U. Elevations stay without it.
Status add_current(const PointCounts& points, const std::map<int, ResultCase>& cases, PointValues& pressures,
                   std::string_view what) {
    // Only as many pressures as there are field points change below, but the file is checked
    // against all points, since it may name surface points too.
    PointValues change;
    if (Status s = read_points({core::Numeric::pressure_with_current, what}, points.all(), change); !s.done()) return s;
    for (auto& [number, values] : pressures) {
        const auto found = change.find(number);
        // A case without a line in the second file keeps its pressures as they are.
        if (found == change.end()) continue;
        // The lookup can't miss: read_points enters a case in both maps at the same line.
        const real tau = current_share(cases.at(number).wave);
        for (int p = 0; p < points.field; ++p) values[p] += tau * found->second[p];
    }
    return {};
}

// Scales and stores the pressures of one case. They come by value, so that scaling in place leaves
// the caller's table in the units of the file, which it needs for nothing but its own cases. A
// Morison run keeps one half of its points: of 20 for 10 members, those at places 10 to 19.
Status store_pressures(ForceRun run, const ResultCase& at, std::vector<cplx> pressures, int points) {
    const real scale = RWDIMF(Units::holta, Units::store, Quantity::pressure)[0];
    std::span<cplx> wanted = std::span(pressures).first(points);
    if (run == ForceRun::morison) {
        // Behind the points for velocities stand those at the water's surface, where they are asked for.
        const std::size_t members = INTCOM(Integer::member_points);
        wanted = LOGCOM(Option::loads_to_wave_surface) ? wanted.subspan(members) : wanted.first(members);
    }
    for (cplx& p : wanted) p *= scale;
    const Record type = run == ForceRun::morison ? Record::member_pressures : Record::point_pressures;
    return PGHYD(Put::rewrite, type, {at.wave, at.heading}, reals(wanted));
}

}  // namespace

Status RW1FKN(ForceRun run, const core::ForceOptions& options) {
    if (options[core::ForceOption::field_pressure] <= 0) return {};
    const bool current = has_current();
    const std::string_view what =
        current ? "fluid pressures with current from HOLTA files." : "fluid pressures from HOLTA files.";
    const PointCounts points = count_points(run);
    PointValues pressures;
    std::map<int, ResultCase> cases;
    // Everything is read and corrected for the current before the groups are cleared below, so a
    // file that fails to read leaves the results database as it was.
    if (Status s = read_points({core::Numeric::field_pressure, what}, points.all(), pressures, &cases); !s.done())
        return s;
    if (current)
        if (Status s = add_current(points, cases, pressures, what); !s.done()) return s;

    // Governs the results database alone. The run data store gets the pressures in either case.
    const bool kept = is_kept(run);
    if (kept && begin_groups(points).failed()) return transfer_failed(what);
    for (const auto& [number, values] : pressures) {
        if (kept && write_pressures(number, values, points).failed()) return transfer_failed(what);
        if (!store_pressures(run, cases.at(number), values, points.field).done()) return transfer_failed(what);
    }
    if (kept && !write_coordinates(points.field).done()) return transfer_failed(what);
    return {};
}

Status RW1FKV(ForceRun run, const core::ForceOptions& options) {
    constexpr std::string_view what = "fluid velocities from HOLTA files.";
    if (options[core::ForceOption::field_velocity] <= 0) return {};
    const PointCounts points = count_points(run);
    std::array<PointValues, 3> velocity;
    std::map<int, ResultCase> cases;
    constexpr core::Numeric components[] = {core::Numeric::field_vx, core::Numeric::field_vy, core::Numeric::field_vz};
    // Each component has a file of its own. The cases are the union of the three, so a case may
    // lack a component.
    for (int c = 0; c < 3; ++c)
        if (Status s = read_points({components[c], what}, points.all(), velocity[c], &cases); !s.done()) return s;

    const bool members = run == ForceRun::morison, kept = is_kept(run);
    // In a Morison run the points moved up to the surface stand behind the members. The store gets
    // velocities for the first half only, while the loop still runs over all points for the
    // results database.
    const int stored = members ? INTCOM(Integer::member_points) : points.field;
    for (const auto& [number, at] : cases) {
        // Waves count from 1, the row of frequencies from 0. The factors for velocities depend on
        // the frequency and are therefore fetched anew for each case.
        const real omega = ARRCOM(RealRow::frequencies)[at.wave - 1];
        const cplx to_store = velocity_factor(Units::store, omega),
                   to_input = velocity_factor(Units::dimensional, omega);
        std::vector<cplx> values;
        for (int p = 0; p < points.field; ++p) {
            Vec3c v;
            for (int c = 0; c < 3; ++c)
                if (const auto found = velocity[c].find(number); found != velocity[c].end()) v[c] = found->second[p];
            if (p < stored)
                for (int c = 0; c < 3; ++c) values.push_back(to_store * v[c]);
            const Vec3c dimensional = to_input * v;
            // Fills the last six of the twelve items that write_pressures has left at 0 for this
            // case and point.
            if (kept && datamanager::PREM73("WFLUIDKN", 12, {number, p + 1}, 7, reals(dimensional)).failed())
                return transfer_failed(what);
        }
        const Record type = members ? Record::member_velocities : Record::point_velocities;
        if (!PGHYD(Put::rewrite, type, {at.wave, at.heading}, reals(std::span<const cplx>(values))).done())
            return transfer_failed(what);
    }
    return {};
}

}  // namespace korva
