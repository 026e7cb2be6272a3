// Waves and headings of the run: every later table counts by their places here.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "frame/messages.h"
#include "korva/input/control/transfer.h"
#include "korva/store/angles.h"
#include "korva/store/linearisation.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "numerics/constants.h"
#include "numerics/waves.h"

namespace korva {

namespace {

/// One value for each wave that is accepted.
struct WaveTable {
    std::vector<real> lengths, periods, numbers, frequencies, amplitudes;
    std::vector<int> finite_depth;  ///< 1, deep water 0
    std::vector<int> solved_place;  ///< in solved_periods from 1, -1 when the panel model is not solved for it
    std::vector<real> solved_periods;
    std::vector<int> given_as;  ///< number of its record
};

/// The order in which the waves count: that of the input, or for a linearised drag by rising values.
std::vector<int> wave_order(std::span<const GivenWave> waves) {
    std::vector<int> order(waves.size());
    std::iota(order.begin(), order.end(), 0);
    if (count(Card::korvaA5) == 0 && drag_mode() >= DragMode::regular_waves)
        std::ranges::stable_sort(order, {}, [&waves](int i) { return waves[i].value; });
    return order;
}

bool is_solved(real length) { return INTCOM(Integer::potential_theory) == 1 && goes_to_panels(length); }

/// The waves of the input, but for those of no length to speak of.
WaveTable make_table(std::span<const GivenWave> waves, Findings& found) {
    const real tolerance = REACOM(Real::tolerance), depth = REACOM(Real::depth);
    WaveTable table;
    for (const int i : wave_order(waves)) {
        const GivenWave& wave = waves[i];
        const numerics::WaveMeasures measures = numerics::WAVCNV(wave.value, numerics::WaveMeasure(wave.measure), depth,
                                                                 REACOM(Real::gravity), numerics::R1MACH(4));
        if (!(measures.length > tolerance)) {
            issue_warning(found, {"WAVE NUMBER $$$$ HAS NO LENGTH, AND IS LEFT OUT."}, {i + 1});
            continue;
        }
        table.lengths.push_back(measures.length);
        table.periods.push_back(measures.period);
        table.numbers.push_back(measures.k);
        table.frequencies.push_back(measures.omega);
        table.amplitudes.push_back(wave.amplitude < tolerance ? 1 : wave.amplitude);
        table.finite_depth.push_back(depth > tolerance && wave.has_finite_depth(measures.length, depth));
        table.given_as.push_back(i + 1);
        if (is_solved(measures.length)) table.solved_periods.push_back(measures.period);
        table.solved_place.push_back(is_solved(measures.length) ? int(table.solved_periods.size()) : -1);
    }
    return table;
}

/// How close two frequencies must be to be the same: a tenth of the smallest distance between any two.
real frequency_tolerance(std::vector<real> frequencies) {
    std::ranges::sort(frequencies);
    real least = 0.1f;
    for (std::size_t i = 1; i < frequencies.size(); ++i) least = std::min(least, frequencies[i] - frequencies[i - 1]);
    return std::max(0.1f * least, 1e-6f);
}

/// The first wave record may also tell between which values results are wanted.
void take_result_range() {
    const ControlRecord& first = control(count(Card::korvaA5) > 0 ? Card::korvaA5 : Card::HYDWAVE);
    constexpr real beyond_all = 3.4028235e37f;
    const bool given = first(6) < first(7);
    RUNCOM.result_low = given ? first(6) : -beyond_all;
    RUNCOM.result_high = given ? first(7) : beyond_all;
}

/// The motions that the user prescribes for a wave hold under every heading.
Status store_prescribed_motion(int wave, int number) {
    const ControlRecord& record = control(Card::HYDMOTI, 1, number);
    if (!record.given()) return record_missing(Card::HYDMOTI, number);
    std::vector<real> motion = record.from(9, 12);
    for (int i = 6; i < 12; ++i) motion[i] *= REACOM(Real::length);
    for (int heading = 1; heading <= INTCOM(Integer::headings); ++heading)
        if (Status s = PGHYD(Put::create, Record::motions, {wave, heading, 1}, motion); !s.done()) return s;
    return {};
}

Status store_table(const WaveTable& table) {
    const std::pair<RealRow, std::span<const real>> reals[] = {
        {RealRow::wave_lengths, table.lengths},  {RealRow::periods, table.periods},
        {RealRow::wave_numbers, table.numbers},  {RealRow::frequencies, table.frequencies},
        {RealRow::amplitudes, table.amplitudes}, {RealRow::solved_periods, table.solved_periods},
    };
    for (const auto& [row, values] : reals)
        if (Status s = INARRC(row, values); !s.done()) return s;
    if (Status s = INIARC(IntegerRow::solved_place, table.solved_place); !s.done()) return s;
    if (Status s = INIARC(IntegerRow::finite_depth, table.finite_depth); !s.done()) return s;
    if (Status s = INIARC(IntegerRow::given_waves, table.given_as); !s.done()) return s;
    if (Status s = set_all({{Real::frequency_tolerance, frequency_tolerance(table.frequencies)}}); !s.done()) return s;
    return set_all(
        {{Integer::waves, int(table.lengths.size())}, {Integer::solved_periods, int(table.solved_periods.size())}});
}

}  // namespace

Status transfer_waves(Findings& found) {
    const std::vector<GivenWave> waves = given_waves();
    for (const GivenWave& wave : waves)
        if (wave.measure < 0 || wave.measure > 3) {
            title("*** ERROR ***");
            frame::issue({"THE WAVES MUST BE SPECIFIED BY LENGTH, PERIOD, ANGULAR FREQUENCY OR WAVE NUMBER."});
            ++found.control_errors;
            break;
        }
    take_result_range();
    const WaveTable table = make_table(waves, found);
    if (Status s = store_table(table); !s.done()) return s;
    if (!motions_are_prescribed()) return {};
    for (std::size_t i = 0; i < table.given_as.size(); ++i)
        if (Status s = store_prescribed_motion(int(i) + 1, table.given_as[i]); !s.done()) return s;
    return {};
}

Status transfer_headings() {
    std::vector<real> in_degrees, radians, sines, cosines;
    const auto add = [&](real angle) {
        in_degrees.push_back(angle * degrees_in_radian);
        radians.push_back(in_degrees.back() / degrees_in_radian);
        sines.push_back(std::sin(radians.back()));
        cosines.push_back(std::cos(radians.back()));
    };
    for (const GivenHeading& heading : given_headings()) add(heading.angle);
    if (count(Card::korvaA4) == 0) {
        int heading = 0;
        for (const ControlRecord& record : controls(Card::HYDDIR))
            if (Status s = PGHYD(Put::create, Record::seas, {++heading}, record.from(3, sea::words)); !s.done())
                return s;
    }
    // Motions that are prescribed need no wave, but a heading under which they and their results are kept.
    if (radians.empty() && motions_are_prescribed()) add(0);
    const std::vector<real> phases = ACDDIR();
    std::vector<real> phase_degrees = phases;
    for (real& phase : phase_degrees) phase *= degrees_in_radian;

    const std::pair<RealRow, std::span<const real>> reals[] = {
        {RealRow::headings_in_degrees, in_degrees},
        {RealRow::headings, radians},
        {RealRow::heading_sines, sines},
        {RealRow::heading_cosines, cosines},
        {RealRow::phase_angles, phases},
        {RealRow::phase_angles_in_degrees, phase_degrees},
    };
    for (const auto& [row, values] : reals)
        if (Status s = INARRC(row, values); !s.done()) return s;
    const ControlRecord& output = control(Card::korvaD1);
    return set_all({{Integer::headings, int(radians.size())},
                    {Integer::phase_angles, int(phases.size())},
                    {Integer::wave_on_members, int(wave_on_members())},
                    {Integer::drag_in_steps, output.whole(step_field::drag)}});
}

}  // namespace korva
