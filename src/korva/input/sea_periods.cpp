#include "korva/input/sea_periods.h"

#include <array>
#include <cmath>

#include "datamanager/results/results.h"
#include "korva/input/steps.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

constexpr real pierson_moskowitz_ratio = 0.71037066f;  // zero-upcrossing over peak period

/// Peak over zero-upcrossing period of a JONSWAP spectrum.
real period_ratio(real gamma) {
    return 1.49f - 0.102f * gamma + 0.0142f * gamma * gamma - 0.00079f * gamma * gamma * gamma;
}

Status raise_to_one(real& gamma) {
    const bool low = !(gamma >= 1);
    if (low) gamma = 1;
    return {low ? -1 : 0};
}

}  // namespace

Status TPFTZ(real tz, real& gamma, real& tp) {
    const Status s = raise_to_one(gamma);
    tp = tz * period_ratio(gamma);
    return s;
}

Status TZFTP(real tp, real& gamma, real& tz) {
    const Status s = raise_to_one(gamma);
    tz = tp / period_ratio(gamma);
    return s;
}

namespace {

void complete(std::array<real, sea::words>& record) {
    const Sea kind = Sea(datamanager::whole(record[sea::kind]));
    const real given = record[sea::period];
    if (kind == Sea::two_peaks) record[sea::period] = std::abs(given);
    if (kind != Sea::pierson_moskowitz && kind != Sea::jonswap) return;
    record[sea::given_period] = given;
    record[sea::given_gamma] = record[sea::gamma];
    real tz = given, tp = -given;
    const bool peak_given = given < 0;
    if (kind == Sea::jonswap)  // the echo warns of a gamma that is raised
        (void)(peak_given ? TZFTP(tp, record[sea::gamma], tz) : TPFTZ(tz, record[sea::gamma], tp));
    else if (peak_given)
        tz = pierson_moskowitz_ratio * tp;
    else
        tp = tz / pierson_moskowitz_ratio;
    record[sea::period] = tz;
    record[sea::peak_period] = tp;
}

}  // namespace

Status complete_seas() {
    for (int heading = 1; heading <= INTCOM(Integer::headings); ++heading) {
        if (stored_length(Record::seas, {heading}) == 0) continue;
        std::array<real, sea::words> record;
        if (Status s = PGHYD(Get::record, Record::seas, {heading}, record); !s.done()) return s;
        complete(record);
        if (Status s = PGHYD(Put::rewrite, Record::seas, {heading}, record); !s.done()) return s;
    }
    return {};
}

}  // namespace korva
