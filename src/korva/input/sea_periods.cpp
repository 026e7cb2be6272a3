/*
 * Completes the stored sea record of a heading, so that later steps find both the zero-upcrossing
 * and the peak period whichever the input gave. A negative period in the record marks a peak
 * period, a positive one is zero-upcrossing. complete_seas reads each stored record, has
 * complete() fill it and rewrites it in place. TPFTZ and TZFTP share one ratio that depends on
 * gamma, so both raise a low gamma before they use it.
 */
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

/// Peak over zero-upcrossing period. The usual formula holds up to a gamma of 7.
real period_ratio(numerics::WaveSpectrum jonswap) {
    const real gamma = jonswap.gamma;
    // With gamma 3.3 this gives 1.280, so a zero-upcrossing period of 10 belongs to a peak period
    // of 12.8.
    if (gamma <= 7) return 1.49f - 0.102f * gamma + 0.0142f * gamma * gamma - 0.00079f * gamma * gamma * gamma;
    jonswap.type = numerics::SpectrumType::jonswap_peak_period;
    jonswap.t = 1;
    // The spectrum has a peak period of 1, so the reciprocal of its zero-upcrossing period is the
    // ratio. `jonswap` is a copy, the caller keeps its type and period.
    return 1 / numerics::WAVESP(jonswap, {}, {}).t;
}

Status raise_to_one(real& gamma) {
    // Written as a negation so that a NaN becomes 1 too.
    const bool low = !(gamma >= 1);
    if (low) gamma = 1;
    return {low ? -1 : 0};
}

}  // namespace

Status TPFTZ(real tz, numerics::WaveSpectrum& jonswap, real& tp) {
    const Status s = raise_to_one(jonswap.gamma);
    tp = tz * period_ratio(jonswap);
    return s;
}

Status TZFTP(real tp, numerics::WaveSpectrum& jonswap, real& tz) {
    const Status s = raise_to_one(jonswap.gamma);
    tz = tp / period_ratio(jonswap);
    return s;
}

namespace {

void complete(std::array<real, sea::words>& record) {
    const Sea kind = Sea(datamanager::whole(record[sea::kind]));
    const real given = record[sea::period];
    if (kind == Sea::two_peaks) record[sea::period] = std::abs(given);
    if (kind != Sea::pierson_moskowitz && kind != Sea::jonswap) return;
    // Kept before both are overwritten below. A second run on the same record would take the
    // result of the first as given.
    record[sea::given_period] = given;
    record[sea::given_gamma] = record[sea::gamma];
    real tz = given, tp = -given;
    const bool peak_given = given < 0;
    if (kind == Sea::jonswap) {
        numerics::WaveSpectrum jonswap{
            .gamma = record[sea::gamma], .sigma_a = record[sea::sigma_a], .sigma_b = record[sea::sigma_b]};
        // The echo warns of a gamma that is raised.
        (void)(peak_given ? TZFTP(tp, jonswap, tz) : TPFTZ(tz, jonswap, tp));
        record[sea::gamma] = jonswap.gamma;
    } else if (peak_given) {
        // A given -10 ends as peak period 10 and zero-upcrossing period 7.10.
        tz = pierson_moskowitz_ratio * tp;
    } else {
        tp = tz / pierson_moskowitz_ratio;
    }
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
