/*
 * Ties a heading and a frequency to their places in the run's lists and records each pair of them
 * in the results database. MATCHD turns the two values into a ResultCase, and ResultCase::number
 * turns that into the number under which WBODRF writes the case. Both work from the same two rows,
 * so a number holds only while these keep their length and order.
 */
#include "korva/store/result_cases.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/store/options.h"
#include "numerics/tables.h"

namespace korva {

// With 10 waves, wave 3 of heading 2 is case 1 * 10 + 3 = 13.
int ResultCase::number() const { return (heading - 1) * int(ARRCOM(RealRow::frequencies).size()) + wave; }

// A miss comes back from `nearest` as -1, hence 0 after the 1 is added. Only what `match` names
// has to be found: under Match::heading, `found.wave` may be 0, which is no place in the list. A
// refusal leaves `found` as it was.
Status MATCHD(Match match, real beta, real omega, ResultCase& found) {
    constexpr real heading_tolerance = 0.001f;
    // The files tell a period with six digits, those of the second order with five.
    const real wave_tolerance = std::max(REACOM(Real::frequency_tolerance), 1e-4f * omega);
    const int heading = 1 + numerics::nearest(beta, ARRCOM(RealRow::headings), heading_tolerance);
    const int wave = 1 + numerics::nearest(omega, ARRCOM(RealRow::frequencies), wave_tolerance);
    if (match == Match::heading && heading == 0)
        return frame::refused(
            {"Error detected when matching wave directions", "No match found for direction: $$$$$$G$$$"}, {beta}, 2);
    if (match == Match::wave && wave == 0)
        return frame::refused(
            {"Error detected when matching frequencies. No", "match found for wave frequency: $$$$$$G$$$"}, {omega}, 2);
    if (match == Match::both && (heading == 0 || wave == 0))
        return frame::refused({"Error detected when matching directions and",
                               "frequencies. No match found for direction:", "$$$$$$G$$$ and frequency: $$$$$$G$$$"},
                              {beta, omega}, 2);
    found = {wave, heading};
    return {};
}

Status WBODRF(int bodies, real current_speed) {
    for (int body = 1; body <= bodies; ++body) {
        const real record[] = {7, real(body), real(body), 1, 1, 1, current_speed};
        if (datamanager::PRES73("WBODCON", record).failed()) return {-1};
    }
    const std::span<const real> headings = ARRCOM(RealRow::headings), frequencies = ARRCOM(RealRow::frequencies);
    for (int h = 1; h <= int(headings.size()); ++h)
        for (int f = 1; f <= int(frequencies.size()); ++f) {
            const int number = ResultCase{f, h}.number();
            const real record[] = {10, real(number), 1, 2, 1, real(h), headings[h - 1], 2, real(f), frequencies[f - 1]};
            if (datamanager::PRES73("WDRESREF", record).failed()) return {-1};
        }
    return {};
}

}  // namespace korva
