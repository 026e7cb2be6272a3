// Forces and motions of the bodies, mean drift, and the second-order forces that vizuv has found.
#include <algorithm>

#include "korva/results/reference_point.h"
#include "korva/results/result_records.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/scaling.h"

namespace korva {

namespace {

int bodies() { return INTCOM(Integer::bodies); }

/// Six complex values of a body for each wave and heading.
struct Response {
    std::string_view group;
    Record type;
    Quantity quantity;
    Vec6c (*at_reference)(Form, const Vec6c&);
};

Status write_response(const Response& response) {
    if (Status s = make_table(response.group, {bodies(), int(all_cases().size())}); !s.done()) return s;
    const Factors factors = RWDIMF(Units::store, Units::dimensional, response.quantity);
    for (int body = 1; body <= bodies(); ++body)
        for (const ResultCase& at : all_cases()) {
            Vec6c value;
            if (!PGHYD(Get::record, response.type, {at.wave, at.heading, body}, reals(value)).done())
                return result_failure::store;
            value = scaled(response.at_reference(Form::stored, value), factors);
            if (Status s = write_record(response.group, {body, at.number(), 1}, reals(value)); !s.done()) return s;
        }
    return {};
}

}  // namespace

Status write_responses() {
    // Motions that the user prescribes leave no force to be told.
    if (stored_length(Record::total_force, {1, 1, 1}) > 0)
        if (Status s = write_response({"W1EXFORC", Record::total_force, Quantity::force, force_at_reference});
            !s.done())
            return s;
    if (!LOGCOM(Option::motions_wanted)) return {};
    return write_response({"W1MOTION", Record::motions, Quantity::motion, motion_at_reference});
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
        std::array<real, 3> stored;
        if (!PGHYD(Get::record, Record::momentum_drift, {at.wave, at.heading}, stored).done())
            return result_failure::store;
        const Vec6 drift =
            force_at_reference(Form::dimensional, scaled(Vec6{{stored[0], stored[1], 0, 0, 0, stored[2]}}, factors));
        const real values[] = {drift[0], drift[1], drift[5]};
        if (Status s = write_record("W2HDRIFT", {1, at.number()}, values); !s.done()) return s;
    }
    return {};
}

/// All records of a group of the database.
Status read_group(std::string_view group, std::vector<std::vector<real>>& records) {
    if (datamanager::RSET73(group).failed()) return result_failure::store;
    std::vector<real> record;
    while (true) {
        const Status s = datamanager::GREC73(group, record);
        if (s.failed()) return result_failure::store;
        if (!s.done()) return {};
        records.push_back(record);
    }
}

Status move_forces(std::string_view group) {
    std::vector<std::vector<real>> records;
    if (Status s = read_group(group, records); !s.done() || records.empty()) return s;
    if (datamanager::DTAB73(group).failed()) return result_failure::store;
    int references = 0;
    for (const auto& record : records) references = std::max(references, datamanager::whole(record[2]));
    if (Status s = make_table(group, {bodies(), references}); !s.done()) return s;
    for (const auto& record : records) {
        Vec6c force;
        std::copy_n(record.begin() + 4, 12, reals(force).begin());
        force = force_at_reference(Form::dimensional, force);
        const int body = datamanager::whole(record[1]), reference = datamanager::whole(record[2]);
        if (Status s = write_record(group, {body, reference, 1}, reals(force)); !s.done()) return s;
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
    for (std::string_view group : {"W2EXFSUM", "W2EXFDIF"})
        if (Status s = move_forces(group); !s.done()) return s;
    return {};
}

}  // namespace korva
