/*
 * Carries added mass, damping, exciting forces and motions from numeric result files into the run
 * data store and, for forces and motions, into the results database; the matrices of tanks go into
 * tank_results instead. The functions share a pattern: a callback checks the mode numbers of a
 * line and files its value by wave or case, and writing starts when the file has been read to its
 * end. RW1MTK alone writes while it reads. Units change on the way, with separate factors for
 * translations and rotations. RW1MOT also reads motions already in the store, so these have to be
 * there before it runs.
 */
#include "korva/subprograms/first_order_results.h"

#include <map>
#include <vector>

#include "datamanager/results/results.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/numeric_results.h"
#include "korva/subprograms/tank_results.h"
#include "korva/subprograms/work_file_names.h"

namespace korva {

namespace {

int bodies() { return INTCOM(Integer::bodies); }

// Matrices ------------------------------------------------------------------------------------------------------------

struct Coefficients {
    Mat6 added_mass, damping;
};

/// All pairs of bodies of one wave, column by column.
using BodyPairs = std::vector<Coefficients>;

/// The place among the Factors of a matrix: translations, coupled, rotations.
int kind_of(int row, int column) { return row / 3 + column / 3; }

}  // namespace

// Builds a table of body pairs for each wave and then writes two records a pair. A pair that has
// no line is written all the same, with the matrices it was created with.
Status RW1MAT() {
    constexpr std::string_view what = "matrix data from HOLTA files.";
    std::map<int, BodyPairs> waves;
    const Factors mass = RWDIMF(Units::holta, Units::store, Quantity::added_mass);
    const Status read = read_results({core::Numeric::added_mass, what, Match::wave}, [&](const ResultLine& line) {
        const BodyMode row(line.columns.number[0]), column(line.columns.number[1]);
        // Checked before the index is formed: a body beyond the model would land in another pair
        // or outside the vector.
        if (row.body >= bodies() || column.body >= bodies() || row.mode < 0 || column.mode < 0) return Status{-1};
        BodyPairs& pairs = waves[line.place.wave];
        pairs.resize(std::size_t(bodies()) * bodies());
        // Bodies count from 0 here and the column leads: of two bodies, row 0 and column 1 have
        // place 1 * 2 + 0 = 2.
        Coefficients& c = pairs[std::size_t(column.body) * bodies() + row.body];
        // Row 0 with column 4 gives 0 + 1 = 1, the coupled factor; row 4 with column 5 gives 2,
        // that of rotations.
        const int kind = kind_of(row.mode, column.mode);
        // Unlike added mass, damping is scaled with the frequency of the line, so its factors
        // can't be fetched once ahead of the loop.
        const Factors damping = RWDIMF(Units::holta, Units::store, Quantity::damping, line.omega);
        c.added_mass(row.mode, column.mode) = line.columns.value[0] * mass[kind];
        c.damping(row.mode, column.mode) = line.columns.value[1] * damping[kind];
        return Status{};
    });
    if (!read.done()) return read;
    for (auto& [wave, pairs] : waves)
        for (int column = 1; column <= bodies(); ++column)
            for (int row = 1; row <= bodies(); ++row) {
                // The same place as in the callback, from numbers that start at 1 because the keys
                // do.
                const Coefficients& c = pairs[std::size_t(column - 1) * bodies() + row - 1];
                const Keys keys{wave, column, row};
                if (!PGHYD(Put::rewrite, Record::added_mass, keys, c.added_mass.values()).done() ||
                    !PGHYD(Put::rewrite, Record::damping, keys, c.damping.values()).done())
                    return transfer_failed(what);
            }
    return {};
}

// Reads a file for each tank that isn't empty; WWPFOR writes no control file for the empty ones. A
// failure ends the loop, and the tanks before it keep what was taken in.
Status RW1MTK() {
    constexpr std::string_view what = "matrix data from HOLTA files.";
    const Factors mass = RWDIMF(Units::holta, Units::store, Quantity::added_mass);
    for (int tank = 0; tank < int(tanks.size()); ++tank) {
        if (tanks[tank].empty) continue;
        const std::string file = tank_file(core::numeric_kind(core::Numeric::added_mass).extension, tank);
        int lines = 0;
        const Status read =
            read_results(file, {core::Numeric::added_mass, what, Match::wave}, [&](const ResultLine& line) {
                // A tank is run as a single body, so the numbers are plain modes from 1 to 6 and
                // need no splitting into body and mode.
                const int row = line.columns.number[0] - 1, column = line.columns.number[1] - 1;
                if (row < 0 || row > 5 || column < 0 || column > 5) return Status{-1};
                // The wave of a line counts from 1, the place in tank_results from 0.
                const std::size_t at = tank_results.at(tank, line.place.wave - 1);
                const int kind = kind_of(row, column);
                const Factors damping = RWDIMF(Units::holta, Units::store, Quantity::damping, line.omega);
                tank_results.TNKAMT[at](row, column) = line.columns.value[0] * mass[kind];
                tank_results.TNKDMT[at](row, column) = line.columns.value[1] * damping[kind];
                ++lines;
                return Status{};
            });
        if (!read.done()) return read;
        // A file without a line would leave the matrices of this tank at whatever they held
        // before, so it counts as a failure.
        if (lines == 0) return transfer_failed(what);
    }
    return {};
}

// Six components a body -----------------------------------------------------------------------------------------------

namespace {

/// Forces or motions of all bodies in one wave from one heading, non-dimensional, and which modes the file has.
struct Components {
    ResultCase place;
    std::vector<Vec6c> values;
    // Tells a mode that the file gives as 0 from one that it doesn't give; RW1MOT treats the two
    // differently.
    std::vector<std::array<bool, 6>> given;
};
using ComponentTable = std::map<int, Components>;  // by case number

// Sorts a file of six components a body by case. Both vectors get an entry for each body at the
// first line of a case, so later loops can go over all bodies without asking whether the file
// names them.
Status read_components(const NumericSource& source, ComponentTable& table) {
    return read_results(source, [&](const ResultLine& line) {
        const BodyMode at(line.columns.number[0]);
        if (at.body >= bodies() || at.mode < 0) return Status{-1};
        Components& all = table[line.place.number()];
        all.place = line.place;
        all.values.resize(bodies());
        all.given.resize(bodies());
        all.values[at.body][at.mode] = line.columns.result();
        all.given[at.body][at.mode] = true;
        return Status{};
    });
}

/// A record of the results database: six complex values of a body, with dimensions.
Status write_record(std::string_view name, int body, const ResultCase& place, const Vec6c& value) {
    // Four items at the front and twelve reals for the six complex values make the 16 that the
    // first item states.
    std::array<real, 16> record{16, real(body), real(place.number()), 1};
    std::ranges::copy(reals(value), record.begin() + 4);
    return datamanager::PRES73(name, record);
}

}  // namespace

Status RW1EXF(const core::ForceOptions& options) {
    const bool haskind = options[core::ForceOption::haskind_force] == 1;
    const bool direct = options[core::ForceOption::diffraction_force] == 1;
    if (!haskind && !direct) return {};
    // With both kinds of forces asked for, the file from the diffraction potential is the one that
    // is read.
    const NumericSource source{direct ? core::Numeric::diffraction_force : core::Numeric::haskind_force,
                               "excitation forces from HOLTA files."};
    ComponentTable table;
    if (Status s = read_components(source, table); !s.done()) return s;
    const Record type = haskind ? Record::haskind_forces : Record::pressure_forces;
    const Factors to_store = RWDIMF(Units::holta, Units::store, Quantity::force);
    const Factors to_input = RWDIMF(Units::holta, Units::dimensional, Quantity::force);
    for (const auto& [number, forces] : table)
        for (int b = 1; b <= bodies(); ++b) {
            // The ampersand belongs to force alone; stored is a value of its own. Both scalings
            // start from the numbers of the file, so neither factor is applied on top of the
            // other.
            const Vec6c &force = forces.values[b - 1], stored = scaled(force, to_store);
            const ResultCase& at = forces.place;
            if (!PGHYD(Put::rewrite, type, {at.wave, at.heading, b}, reals(stored)).done() ||
                write_record("W1EXFORC", b, at, scaled(force, to_input)).failed())
                return transfer_failed(source.what);
        }
    return {};
}

namespace {

/// Adds what a current changes: its share times the motions of .4U.
Status add_current(ComponentTable& table) {
    ComponentTable change;
    if (Status s = read_components({core::Numeric::motion_with_current, "motions from HOLTA files."}, change);
        !s.done())
        return s;
    for (auto& [number, motions] : table) {
        const auto found = change.find(number);
        // A case that the second file lacks goes without the share of the current.
        if (found == change.end()) continue;
        const cplx tau = current_share(motions.place.wave);
        // The marks of given modes are left alone: a mode that stands in the second file only is
        // still taken as not given.
        for (int b = 0; b < bodies(); ++b) motions.values[b] += tau * found->second.values[b];
    }
    return {};
}

}  // namespace

// Merges the motions of the file with those in the store, mode by mode, and writes the result to
// the database. The share of the current has to be added before, while both sets are still in the
// units of the file.
Status RW1MOT(const core::ForceOptions& options) {
    constexpr std::string_view what = "motions from HOLTA files.";
    if (options[core::ForceOption::motion] <= 0) return {};
    ComponentTable table;
    if (Status s = read_components({core::Numeric::motion, what}, table); !s.done()) return s;
    if (has_current())
        if (Status s = add_current(table); !s.done()) return s;

    // With forces from the diffraction potential the motions that korva has solved stay in the store: all loads balance
    // in them, but not in those with the share of a current.
    const bool taken_over = options[core::ForceOption::motion] == 1;
    const Factors to_store = RWDIMF(Units::holta, Units::store, Quantity::motion);
    // Starts from the units of the store, not of the file, since the merged motion is in those by
    // then.
    const Factors to_input = RWDIMF(Units::store, Units::dimensional, Quantity::motion);
    for (const auto& [number, motions] : table)
        for (int b = 1; b <= bodies(); ++b) {
            const ResultCase& at = motions.place;
            const Keys keys{at.wave, at.heading, b};
            const Vec6c read = scaled(motions.values[b - 1], to_store);
            Vec6c motion;
            // Asks for the length first, because a body without stored motions is no failure here;
            // its modes then come from the file alone.
            if (stored_length(Record::motions, keys) > 0 &&
                !PGHYD(Get::record, Record::motions, keys, reals(motion)).done())
                return transfer_failed(what);
            // If the file gives just heave, motion[2] is replaced and the other five stay as the
            // store has them.
            for (int d = 0; d < 6; ++d)
                if (motions.given[b - 1][d]) motion[d] = read[d];
            if (taken_over && !PGHYD(Put::rewrite, Record::motions, keys, reals(motion)).done())
                return transfer_failed(what);
            // Written whether or not the store takes the motions over.
            if (write_record("W1MOTION", b, at, scaled(motion, to_input)).failed()) return transfer_failed(what);
        }
    return {};
}

}  // namespace korva
