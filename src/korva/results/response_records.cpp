// Forces and motions of the bodies, mean drift, and the second-order forces that vizuv has found.
#include <algorithm>
#include <map>

#include "korva/results/reference_point.h"
#include "korva/results/result_records.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"

namespace korva {

namespace {

int bodies() { return INTCOM(Integer::bodies); }

/// Six complex values by body and case, with their dimensions.
using Responses = std::map<std::pair<int, int>, Vec6c>;

/// What the results database has of a group.
Status read_group(std::string_view group, Responses& values) {
    if (datamanager::RSET73(group).failed()) return result_failure::store;
    std::vector<real> record;
    while (true) {
        const Status s = datamanager::GREC73(group, record);
        if (s.failed()) return result_failure::store;
        if (!s.done()) return {};
        if (record.size() < 16) return result_failure::store;
        Vec6c& value = values[{datamanager::whole(record[1]), datamanager::whole(record[2])}];
        std::copy_n(record.begin() + 4, 12, reals(value).begin());
    }
}

using AtReference = Vec6c (*)(Form, const Vec6c&);

/// Writes a group anew, moved to the result reference point.
Status rewrite_group(std::string_view group, const Responses& values, AtReference at_reference) {
    if (datamanager::DTAB73(group).failed()) return result_failure::store;
    int cases = 0;
    for (const auto& [place, value] : values) cases = std::max(cases, place.second);
    if (Status s = make_table(group, {bodies(), cases}); !s.done()) return s;
    for (const auto& [place, value] : values) {
        const Vec6c moved = at_reference(Form::dimensional, value);
        if (Status s = write_record(group, {place.first, place.second, 1}, reals(moved)); !s.done()) return s;
    }
    return {};
}

/// Adds the cases that are missing, as the run has solved them.
Status complete(Record type, Quantity quantity, Responses& values) {
    const Factors factors = RWDIMF(Units::store, Units::dimensional, quantity);
    for (int body = 1; body <= bodies(); ++body)
        for (const ResultCase& at : all_cases()) {
            if (values.contains({body, at.number()})) continue;
            Vec6c value;
            if (!PGHYD(Get::record, type, {at.wave, at.heading, body}, reals(value)).done())
                return result_failure::store;
            values[{body, at.number()}] = scaled(value, factors);
        }
    return {};
}

}  // namespace

Status write_responses() {
    const struct {
        std::string_view group;
        Record type;
        Quantity quantity;
        AtReference at_reference;
    } responses[] = {{"W1EXFORC", Record::total_force, Quantity::force, force_at_reference},
                     {"W1MOTION", Record::motions, Quantity::motion, motion_at_reference}};
    for (const auto& [group, type, quantity, at_reference] : responses) {
        // Motions that the user prescribes leave no force to be told, and a fixed body has no motions.
        if (stored_length(type, {1, 1, 1}) == 0) continue;
        Responses values;
        // vizuv doesn't know the wave forces on members.
        if (!LOGCOM(Option::morison_model))
            if (Status s = read_group(group, values); !s.done()) return s;
        const std::size_t found = values.size();
        if (Status s = complete(type, quantity, values); !s.done()) return s;
        if (values.size() == found && !LOGCOM(Option::reference_point)) continue;
        if (Status s = rewrite_group(group, values, at_reference); !s.done()) return s;
    }
    return {};
}

// Second order --------------------------------------------------------------------------------------------------------

namespace {

/// Forces by integration of pressure, on each body.
Status write_mean_drift(const Factors& factors) {
    if (Status s = make_table("W2MDRIFT", {bodies(), int(all_cases().size())}); !s.done()) return s;
    for (int body = 1; body <= bodies(); ++body)
        for (const ResultCase& at : all_cases()) {
            if (!has_panel_results(at.wave)) continue;
            Vec6 drift;
            if (!PGHYD(Get::record, Record::mean_drift, {at.wave, at.heading, body}, drift.values()).done())
                return result_failure::store;
            drift = force_at_reference(Form::dimensional, scaled(drift, factors));
            if (Status s = write_record("W2MDRIFT", {body, at.number()}, drift.values()); !s.done()) return s;
        }
    return {};
}

/// Forces by momentum, on all bodies together, in global axes: they stand under the first one.
Status write_horizontal_drift(const Factors& factors) {
    if (Status s = make_table("W2HDRIFT", {1, int(all_cases().size())}); !s.done()) return s;
    for (const ResultCase& at : all_cases()) {
        if (!has_panel_results(at.wave)) continue;
        Vec6 drift;
        if (!read_momentum_drift(at.wave, at.heading, drift).done()) return result_failure::store;
        drift = scaled(drift, factors);
        const real values[] = {drift[0], drift[1], drift[5]};
        if (Status s = write_record("W2HDRIFT", {1, at.number()}, values); !s.done()) return s;
    }
    return {};
}

}  // namespace

Status write_drift() {
    const Factors factors = RWDIMF(Units::store, Units::dimensional, Quantity::drift);
    for (std::string_view group : {"W2MDRIFT", "W2HDRIFT"})
        if (datamanager::DTAB73(group).failed()) return result_failure::store;
    if (LOGCOM(Option::drift))
        if (Status s = write_mean_drift(factors); !s.done()) return s;
    return LOGCOM(Option::momentum_drift) ? write_horizontal_drift(factors) : Status{};
}

Status move_second_order_forces() {
    for (std::string_view group : {"W2EXFSUM", "W2EXFDIF"}) {
        Responses forces;
        if (Status s = read_group(group, forces); !s.done()) return s;
        if (forces.empty()) continue;
        if (Status s = rewrite_group(group, forces, force_at_reference); !s.done()) return s;
    }
    return {};
}

}  // namespace korva
