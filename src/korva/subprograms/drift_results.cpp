/*
 * Takes mean drift forces and wave-drift damping out of numeric result files and puts them, in two
 * systems of units, into the run data store and the results database. The three entry points check
 * the options of the run, then hand read_drift a description of their file and a function that
 * turns the numbers of a line into a place. read_drift gathers the whole file by case before store
 * writes the first record, so a line that fails leaves both stores as they were.
 */
#include "korva/subprograms/drift_results.h"

#include <map>
#include <optional>
#include <vector>

#include "datamanager/results/results.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "korva/subprograms/numeric_results.h"

namespace korva {

namespace {

/// A file of mean values: how many a body has, and under which names they are kept.
struct DriftFile {
    NumericSource source;
    std::string_view group;  ///< of the results database
    Record type;
    int values;              ///< of a body
    bool each_body = false;  ///< else of the model as a whole

    // Of six values the last three are moments; in triples the third is, so of nine values those
    // at 2, 5 and 8. Moments take the second factor, forces the first.
    bool moment(int value) const { return values == 6 ? value >= 3 : value % 3 == 2; }
};

/// Place of a line's value, from 0 through all bodies; none for a line that is left out.
using Place = std::optional<int> (*)(const std::array<int, 3>& number);

struct DriftCase {
    ResultCase place;
    std::vector<real> values;
};

Status store(const DriftFile& file, const DriftCase& drift, const Factors& to_store, const Factors& to_input) {
    // The values lie body after body. For the model as a whole they fill a single round, and the
    // record then carries body 1.
    for (int first = 0, body = 1; first < int(drift.values.size()); first += file.values, ++body) {
        std::vector<real> record{real(3 + file.values), real(body), real(drift.place.number())}, stored;
        for (int i = 0; i < file.values; ++i) {
            const int factor = file.moment(i) ? 1 : 0;
            record.push_back(drift.values[first + i] * to_input[factor]);
            stored.push_back(drift.values[first + i] * to_store[factor]);
        }
        const auto [wave, heading] = drift.place;
        const Status kept = file.each_body ? PGHYD(Put::rewrite, file.type, {wave, heading, body}, stored)
                                           : PGHYD(Put::rewrite, file.type, {wave, heading}, stored);
        if (!kept.done() || datamanager::PRES73(file.group, record).failed()) return {-1};
    }
    return {};
}

/// Takes in the lines whose two headings are the same.
Status read_drift(const DriftFile& file, Place place) {
    constexpr real tolerance = 0.05f;  // degrees
    const int count = file.values * (file.each_body ? INTCOM(Integer::bodies) : 1);
    std::map<int, DriftCase> cases;
    const Status read = read_results(file.source, [&](const ResultLine& line) {
        // A second-order run asks for all pairs of headings, so lines with unequal headings are
        // expected here and passed over without a failure.
        if (std::abs(line.columns.heading[0] - line.columns.heading[1]) > tolerance) return Status{};
        const std::optional<int> at = place(line.columns.number);
        if (!at) return Status{};
        if (*at < 0 || *at >= count) return Status{-1};
        DriftCase& drift = cases[line.place.number()];
        drift.place = line.place;
        // Sizes the case at its first line and changes nothing at later ones. A place that no line
        // fills stays 0.
        drift.values.resize(count);
        drift.values[*at] = line.columns.result().real();
        return Status{};
    });
    if (!read.done()) return read;
    const Factors to_store = RWDIMF(Units::holta, Units::store, Quantity::drift);
    const Factors to_input = RWDIMF(Units::holta, Units::dimensional, Quantity::drift);
    for (const auto& [number, drift] : cases)
        if (!store(file, drift, to_store, to_input).done()) return transfer_failed(file.source.what);
    return {};
}

/// Surge, sway and yaw among themselves; -1 for any other mode.
int horizontal(int mode) { return mode == 6 ? 2 : mode <= 2 ? mode - 1 : -1; }

}  // namespace

Status RW2HDR(const core::ForceOptions& options) {
    if (options[core::ForceOption::momentum_drift] <= 0) return {};
    return read_drift(
        {{core::Numeric::momentum_drift, "horisontal drift from HOLTA files."}, "W2HDRIFT", Record::momentum_drift, 3},
        [](const std::array<int, 3>& number) -> std::optional<int> { return horizontal(number[0]); });
}

Status RW2MDR(const core::ForceOptions& options) {
    if (options[core::ForceOption::pressure_drift] <= 0) return {};
    return read_drift(
        {{core::Numeric::pressure_drift, "6 d.o.f drift from HOLTA files."}, "W2MDRIFT", Record::mean_drift, 6, true},
        [](const std::array<int, 3>& number) -> std::optional<int> {
            if (number[0] < 0) return std::nullopt;  // the moment without the terms of the translations
            // Modes count on through the bodies: 7, the first of body 2, gives place 6. A mode 0
            // gives -1, which read_drift answers with a failure.
            return number[0] - 1;
        });
}

Status RW2WDD(const core::ForceOptions& options) {
    if (options[core::ForceOption::momentum_drift] <= 0 || INTCOM(Integer::drift_damping) != 1) return {};
    return read_drift(
        {{core::Numeric::drift_damping, "wave drift damping from HOLTA files."}, "W2WDDMAT", Record::drift_damping, 9},
        [](const std::array<int, 3>& number) -> std::optional<int> {
            const int velocity = horizontal(number[0]), force = horizontal(number[1]);
            // Velocities go by rows: velocity 6 with force 1 gives 3 * 2 + 0 = 6. Heave, roll or
            // pitch in either number gives -1 and so a failure, not a line left out.
            return velocity < 0 || force < 0 ? -1 : 3 * velocity + force;
        });
}

}  // namespace korva
