/*
 * Finds the largest roll that a storm is likely to bring, compares it with the amplitude behind
 * the present damping and stores the mean of the two for the next pass. THMCHK drives this: pass 1
 * fills the shared `seas` with the wave energy of each heading, then every pass turns the stored
 * motions into moments of roll, a probable maximum and a change in percent. ROLHIS carries the
 * pass number and the history of amplitudes from call to call. The energy isn't made again after
 * pass 1, so later passes rely on it.
 */
#include "korva/linearisation/roll_iteration.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <string>
#include <vector>

#include "base/modes.h"
#include "frame/messages.h"
#include "korva/linearisation/drag_iteration.h"
#include "korva/motions/roll_history.h"
#include "korva/store/angles.h"
#include "korva/store/negligible.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

struct Settings {
    real duration = 0, tolerance = 0;  ///< seconds, percent
    int limit = 0;                     ///< the most passes

    Settings() {
        constexpr int most = 20;
        const Vec3 given = AR3COM(Vector::drag_limits);
        duration = 3600 * given[drag_limit::storm_hours];
        tolerance = given[drag_limit::tolerance];
        limit = std::min(iteration_limit(most), most);
    }
};

/// What the first pass finds for all.
struct Seas {
    bool short_crested = false;
    std::vector<real> omega;                ///< equal steps
    std::vector<std::vector<real>> energy;  ///< for each heading, of each step
    std::vector<real> weight;               ///< of each heading
    std::vector<bool> converged;            ///< headings whose amplitude is settled
};
Seas seas;

struct Roll {
    real deviation = 0, largest = 0;  ///< degrees
    real previous = 0, change = 0;    ///< the amplitude that the damping took; percent
};

Status failure(std::string_view text, Status status) {
    return frame::refused({std::string(text) + " , IERR = $$$$"}, {status.code});
}

// Seas ----------------------------------------------------------------------------------------------------------------

Status add_heading(int heading, real step) {
    HeadingSea sea;
    if (Status s = read_sea(heading - 1, sea); !s.done())
        return failure("AMPCHK/THMCHK: Error retreiving spectrum data", s);
    if (heading == 1) seas.short_crested = sea.weight != 1;
    std::vector<real> energy(seas.omega.size());
    // A regular sea arrives here without a spectrum type, which WAVESP refuses, so this iteration
    // needs a wave spectrum.
    if (const Status s = numerics::WAVESP(sea.spectrum, seas.omega, energy).status; s.failed())
        return failure("AMPCHK/THMCHK: Error return from WAVESP", s);
    // Times the step, density becomes energy, and later integrals are plain sums. In a
    // short-crested sea the weight makes it the share of this heading, and the traced Hs is that
    // of the share, too.
    const real factor = step * (seas.short_crested ? sea.weight : 1);
    for (real& e : energy) e *= factor;
    if (LOGCOM(Option::trace_all))
        frame::issue({"THMCHK: Computed Hs for ", "direction $$ =$$$$$.$$"},
                     {heading, 4 * std::sqrt(std::accumulate(energy.begin(), energy.end(), real(0)))});
    seas.energy.push_back(std::move(energy));
    seas.weight.push_back(sea.weight);
    return {};
}

Status prepare(const Environment& environment) {
    const auto [low, high] = std::ranges::minmax(environment.frequencies);
    seas = {};
    seas.omega.resize(spectral_points);
    numerics::EQGRID(high, low, seas.omega);
    seas.converged.assign(environment.headings.size(), false);
    // The grid of 201 points has 200 steps: waves of 0.2 to 1.2 rad/s give 0.005.
    for (int heading = 1; heading <= int(environment.headings.size()); ++heading)
        if (Status s = add_heading(heading, (high - low) / (spectral_points - 1)); !s.done()) return s;
    warn_of_cut_seas(environment);
    if (!seas.short_crested) return {};

    // The heading with the greatest weight, the first among equals, stands for the whole sea in
    // `compare` and in the reports. If no weight is above 0 there is none to choose.
    const auto main = std::ranges::max_element(seas.weight);
    if (*main <= 0) return frame::refused({"AMPCHK/TETCHK: No main wave direction found"});
    ROLHIS.main_heading = int(main - seas.weight.begin()) + 1;
    frame::issue({"MESSAGE FROM ROUTINE AMPCHK/THMCHK:", "Test on roll angle convergence for short-crested waves",
                  "Main wave direction no. $$ = $$$$.$ , deg., Rel. energy =  $.$$$ "},
                 {ROLHIS.main_heading, environment.headings[ROLHIS.main_heading - 1] * degrees_in_radian, *main});
    return {};
}

// Roll in the storm ---------------------------------------------------------------------------------------------------

struct Moments {
    double m0 = 0, m2 = 0;
};

/// Adds the roll of a heading. Its modulus lies between those of the neighbouring waves, `order` being that of growing
/// frequency.
Status add_roll(int heading, std::span<const real> frequencies, const std::vector<int>& order, Moments& moments) {
    std::vector<double> roll;  // a metre of wave
    const double length = REACOM(Real::length);
    for (int wave : order) {
        Vec6c motion;
        if (Status s = PGHYD(Get::record, Record::motions, {wave + 1, heading, 1}, reals(motion)); !s.done())
            return failure("AMPCHK/THMCHK: Error retreiving motions", s);
        roll.push_back(std::abs(motion[modes::roll]) / length);
    }
    // `next` only moves forward, as omega grows with i. It stops at the last wave, so both
    // neighbours exist; that takes the two waves THMCHK asks for.
    std::size_t next = 1;
    for (std::size_t i = 0; i < seas.omega.size(); ++i) {
        const double omega = seas.omega[i];
        while (next + 1 < order.size() && frequencies[order[next]] < omega) ++next;
        const double a = frequencies[order[next - 1]], b = frequencies[order[next]];
        // Waves of equal frequency would divide by zero; the first of the pair is taken then. With
        // waves at 0.5 and 0.7 and rolls of 0.02 and 0.04, an omega of 0.55 gives t = 0.25 and a
        // modulus of 0.025.
        const double t = b > a ? (omega - a) / (b - a) : 0;
        const double modulus = std::lerp(roll[next - 1], roll[next], t);
        const double energy = modulus * modulus * seas.energy[heading - 1][i];
        moments.m0 += energy;
        // The weight omega squared lets largest_roll take the mean period from m0 / m2.
        moments.m2 += omega * omega * energy;
    }
    return {};
}

/// The most probable largest amplitude among so many cycles.
Status largest_roll(const Moments& moments, real duration, Roll& roll) {
    const double deviation = std::sqrt(moments.m0);
    roll.deviation = real(deviation * degrees_in_radian);
    roll.largest = 0;
    // Without roll m2 vanishes as well, and the period below would come from 0 / 0. The largest
    // roll stays 0.
    if (moments.m0 < negligible) return {};
    // The storm divided by the mean period: 10800 s with cycles of 12 s make 900. Then sqrt(2 ln
    // 900) = 3.69, and a deviation of 5 degrees gives 18.4. Below one cycle the logarithm would be
    // negative and have no real root.
    const double cycles = duration / (2 * std::numbers::pi * std::sqrt(moments.m0 / moments.m2));
    if (cycles < 1) return frame::refused({"AMPCHK/THMCHK: Storm duration below one roll period"});
    roll.largest = real(deviation * std::sqrt(2 * std::log(cycles)) * degrees_in_radian);
    return {};
}

/// One roll for each heading, or one for a short-crested sea.
Status find_rolls(const Environment& environment, real duration, std::vector<Roll>& rolls) {
    const std::vector<int> order = by_frequency(environment.frequencies);
    Moments sum;
    for (int heading = 1; heading <= int(environment.headings.size()); ++heading) {
        // Long-crested headings are seas of their own and start afresh. In a short-crested sea the
        // moments add up over the headings, and only the last one makes a roll.
        if (!seas.short_crested) sum = {};
        if (Status s = add_roll(heading, environment.frequencies, order, sum); !s.done()) return s;
        if (seas.short_crested && heading < int(environment.headings.size())) continue;
        if (Status s = largest_roll(sum, duration, rolls.emplace_back()); !s.done()) return s;
    }
    return {};
}

/// Compares with the last amplitudes and makes the next ones.
bool compare(real tolerance, std::vector<Roll>& rolls) {
    // Read for the last time before THMD is resized, an order to keep in case this refers to one
    // of its rows.
    const std::vector<real>& used = ROLHIS.amplitudes();
    std::vector<real> next;
    for (std::size_t i = 0; i < rolls.size(); ++i) {
        Roll& roll = rolls[i];
        const std::size_t heading = seas.short_crested ? std::size_t(ROLHIS.main_heading - 1) : i;
        roll.previous = used[heading];
        // Relative to the new amplitude: 12 after 10 is a change of 16.7 percent, and 11 goes to
        // the next pass. Negligible roll counts as no change.
        roll.change = roll.largest > negligible ? 100 * std::abs(roll.largest - roll.previous) / roll.largest : 0;
        // A long-crested heading stays converged once it has been, even if a later pass moves it
        // again. A short-crested sea is judged afresh in each pass.
        if (tolerance >= roll.change)
            seas.converged[heading] = true;
        else if (seas.short_crested)
            seas.converged[heading] = false;
        next.push_back((roll.largest + roll.previous) / 2);
    }
    // The one roll of the sea serves every heading.
    if (seas.short_crested) next.assign(used.size(), next[0]);
    // Row n - 1 holds the amplitude for pass n. Cutting to ICNT rows first puts the new one at row
    // ICNT, for pass ICNT + 1, whatever lay there.
    ROLHIS.THMD.resize(ROLHIS.ICNT);
    ROLHIS.THMD.push_back(next);
    return seas.short_crested ? seas.converged[ROLHIS.main_heading - 1]
                              : std::ranges::all_of(seas.converged, [](bool c) { return c; });
}

// Reports -------------------------------------------------------------------------------------------------------------

void report_head(Outcome outcome, const Settings& settings) {
    const auto dashes = [](int count) { return std::string(count, '-'); };
    const bool testing = outcome == Outcome::testing, converged = outcome == Outcome::converged;
    // As wide as the text it frames, with the gap at a blank: 37 dashes for "ROLL ANGLE ITERATIONS
    // CONVERGED AFTER", 13 for the count and "ITERATIONS".
    const std::string rule = testing     ? dashes(40)
                             : converged ? dashes(37) + " " + dashes(13)
                                         : dashes(25) + " " + dashes(33);
    frame::issue({"", rule});
    if (testing)
        frame::issue({"ROLL ANGLE ITERATION:", "Test on convergence for iteration no. $$"}, {ROLHIS.ICNT});
    else if (converged)
        frame::issue({"ROLL ANGLE ITERATIONS CONVERGED AFTER $$ ITERATIONS"}, {ROLHIS.ICNT});
    else
        frame::issue({"ROLL ANGLE ITERATIONS HAS NOT CONVERGED AFTER $$ ITERATIONS"}, {ROLHIS.ICNT}, 2);
    frame::issue({rule, "Input tolerance (in percent):  $$$.$$%"}, {settings.tolerance});
    frame::issue({"Roll amp. in degrees, duration= $$$$$.$ s"}, {settings.duration});
    frame::issue({"MAX = Most probable Rayleigh maximum"});
}

void report_history(std::string_view line, int heading, int first, int last) {
    frame::MSGPUT("History of iterations for max. roll:");
    for (int n = first; n <= last; ++n) {
        frame::MSGPUT(line);
        frame::MSGIFL(n);
        frame::MSGRFL(ROLHIS.THMD[n - 1][heading - 1]);
    }
    frame::MSGUSE(0);
}

void report_short_crested(Outcome outcome, real heading, const Roll& roll) {
    frame::issue({"Main wave direction =  $$$$$.$"}, {heading});
    if (outcome == Outcome::not_converged) {
        frame::issue({"change (in percent):  $$$.$$%"}, {roll.change});
        report_history("Iteration no.= $$ : Roll = $$$.$ deg.", ROLHIS.main_heading, 1, ROLHIS.ICNT);
        return;
    }
    frame::issue({"STDV roll = $$$$.$"}, {roll.deviation});
    frame::issue({"MAX. roll = $$$$.$ , Previous= $$$$.$ , change= $$$.$$%"},
                 {roll.largest, roll.previous, roll.change});
}

void report_long_crested(Outcome outcome, std::span<const real> headings, const std::vector<Roll>& rolls) {
    const bool testing = outcome == Outcome::testing;
    for (int heading = 1; heading <= int(rolls.size()); ++heading) {
        frame::issue({"", "Wave direction =  $$$$$.$"}, {headings[heading - 1] * degrees_in_radian});
        frame::issue({"change (in percent):  $$$$.$$%"}, {rolls[heading - 1].change});
        // While testing, the amplitude just used and the next one: rows for passes 3 and 4 at ICNT
        // 3. At the end, the passes that were run, without the amplitude stored for another.
        report_history("Iteration no.= $$ : Roll = $$$.$$ deg.", heading, testing ? ROLHIS.ICNT : 1,
                       testing ? ROLHIS.ICNT + 1 : ROLHIS.ICNT);
    }
}

void report(Outcome outcome, const Settings& settings, const Environment& environment, const std::vector<Roll>& rolls) {
    // Single passes of a short-crested sea are shown only when a dump is asked for; its final
    // report doesn't depend on that.
    if (outcome == Outcome::testing && seas.short_crested && !LOGCOM(Option::dump)) return;
    report_head(outcome, settings);
    if (seas.short_crested)
        report_short_crested(outcome, environment.headings[ROLHIS.main_heading - 1] * degrees_in_radian, rolls[0]);
    else
        report_long_crested(outcome, environment.headings, rolls);
}

}  // namespace

Status THMCHK(bool& finished) {
    const Trace trace("THMCHK");
    finished = ROLHIS.ICNT == 0;
    if (finished) return {};
    const Settings settings;
    Environment environment;
    if (Status s = MDGLOE(environment); !s.done()) return failure("AMPCHK/THMCHK: Error retrieving environm.data", s);
    if (environment.frequencies.size() < 2) return frame::refused({"AMPCHK/THMCHK: One wave period is not enough"});
    if (ROLHIS.ICNT == 1)
        if (Status s = prepare(environment); !s.done()) return s;
    std::vector<Roll> rolls;
    if (Status s = find_rolls(environment, settings.duration, rolls); !s.done()) return s;

    const bool converged = compare(settings.tolerance, rolls);
    // At the limit the iteration ends without convergence. Then both the testing and the final
    // report come out, and ICNT stays at the last pass that was run.
    finished = converged || ROLHIS.ICNT >= settings.limit;
    if (!converged) report(Outcome::testing, settings, environment, rolls);
    if (finished)
        report(converged ? Outcome::converged : Outcome::not_converged, settings, environment, rolls);
    else
        ++ROLHIS.ICNT;
    return {};
}

}  // namespace korva
