/*
 * Turns the control file of the second order into the list of wave pairs, with the modes and
 * problems to solve for them, and later gathers pairs of one frequency into groups. RDPT2 reads
 * the file, settles the modes and appends the sum pairs before the difference pairs. Groups refer
 * to pairs by their index in that list, so its order must not change afterwards.
 */
#include "vizuv/secondorder/pairs.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/files/second_order_control.h"
#include "core/incident_wave.h"
#include "core/run_log.h"

namespace vizuv {
namespace {

using core::SecondOrderControl;

/// 1 and -1 hold for all bodies or not at all.
int combined(const SecondOrderControl& control, int SecondOrderControl::Body::*index) {
    // Bodies that disagree give 0: values 1, 1 and -1 become 0, while -1 for all stays -1. At
    // least one body is required.
    const int first = control.bodies[0].*index;
    const auto same = [&](const SecondOrderControl::Body& body) { return body.*index == first; };
    return std::ranges::all_of(control.bodies, same) ? first : 0;
}

/// The modes of all bodies, and which problems the pairs must solve for them.
Status choose_modes(SecondOrderControl& control, int level, SecondOrder& wanted) {
    int radiation = combined(control, &SecondOrderControl::Body::irad),
        diffraction = combined(control, &SecondOrderControl::Body::idiff);
    // A body takes all six modes with irad 1, or with irad -1 if idiff is 1.
    const auto all_modes = [](int irad, int idiff) { return irad == 1 || (irad == -1 && idiff == 1); };
    bool every_mode = true;
    for (SecondOrderControl::Body& body : control.bodies) {
        if (all_modes(body.irad, body.idiff) || all_modes(radiation, diffraction)) body.modes.fill(1);
        every_mode = every_mode && std::ranges::all_of(body.modes, [](int flag) { return flag == 1; });
        // Each body adds six entries, its mode number or 0: flags 1, 0, 1, 0, 0, 0 give 1, 0, 3,
        // 0, 0, 0.
        for (int mode = 1; mode <= 6; ++mode) wanted.mode_code.push_back(body.modes[mode - 1] != 0 ? mode : 0);
    }
    // A 0 from combined may only mean that the bodies ask in different ways. If all their flags
    // are set nevertheless, it counts as 1.
    if (every_mode && radiation == 0) radiation = 1;
    if (every_mode && diffraction == 0) diffraction = 1;
    if (diffraction == -1) return core::failure("Value of IDIF2 is illegal");
    for (int mode = 1; mode <= 6; ++mode)
        if (const int flag = control.bodies[0].modes[mode - 1]; flag != 0 && flag != 1)
            return core::failure("Value of IMODE2 is illegal for mode ", mode);

    // Keeps the choice as it stands before diffraction may replace it in solved_radiation.
    wanted.irad2 = radiation;
    // The indirect method finds the force on a mode from its radiation potential, wanted or not.
    wanted.solved_radiation = radiation == -1 && level != 3 ? diffraction : radiation;
    // Level 2 solves no diffraction. With radiation -1 and diffraction 1 it ends with
    // solved_radiation 1 and solved_diffraction -1; level 3 keeps -1 and 1.
    wanted.solved_diffraction = level == 2 ? -1 : diffraction;
    return {};
}

/// The period of the second order, from those of the two waves.
real second_period(PairKind kind, double a, double b) {
    // Frequencies add up or subtract: periods 8 and 12 give 96 / 20 = 4.8 for the sum, and 1 / (4
    // / 96) = 24 for the difference.
    if (kind == PairKind::sum) return real(a * b / (a + b));
    const double difference = std::abs(a - b) / (a * b);
    // Equal periods have no finite difference period; -1 marks them, and add_pairs turns it into a
    // mean pair.
    return difference > 1e-11 ? real(1 / difference) : -1;
}

Status add_pairs(const core::PotentialRun& model, const std::vector<SecondOrderControl::Pair>& list, PairKind kind,
                 SecondOrder& wanted) {
    for (const SecondOrderControl::Pair& from : list) {
        // Waves and headings count from 1 in the file and from 0 from here on.
        WavePair pair{.kind = kind, .first = from.first - 1, .second = from.second - 1};
        for (const std::array<int, 2>& headings : from.headings)
            pair.headings.push_back({headings[0] - 1, headings[1] - 1});
        real first = model.waves[pair.first].period, second = model.waves[pair.second].period;
        // The smaller period speaks for both, and is tested before second_period divides by them.
        if (core::frequency_of(std::min(first, second)) != core::Frequency::normal)
            return core::failure("PER in PT2 file is less than or equal to zero");
        // The first wave of a difference pair gets the shorter period, and the headings move with
        // their waves: periods 12 and 8 with headings 0 and 3 become 8 and 12 with 3 and 0. The
        // local periods may stay as they are, since second_period is symmetric.
        if (kind == PairKind::difference && first > second) {
            std::swap(pair.first, pair.second);
            for (HeadingPair& heading : pair.headings) std::swap(heading.first, heading.second);
        }
        pair.wave = PT2WVN(model, second_period(kind, first, second));
        if (pair.wave.period < 0) pair.kind = PairKind::mean;
        wanted.pairs.push_back(std::move(pair));
    }
    return {};
}

/// Waves at equal steps of the frequency have pairs whose frequencies are equal but for the rounding of the periods.
bool same_frequency(const core::PotentialRun& model, const WavePair& a, const WavePair& b) {
    double all = 0;
    // The tolerance grows with the four first-order frequencies, not with the result: a small
    // difference of two large frequencies still carries their rounding. Mean pairs all have period
    // -1 and so match one another.
    for (const int wave : {a.first, a.second, b.first, b.second}) all += 1 / double(model.waves[wave].period);
    const double apart = std::abs(1 / double(a.wave.period) - 1 / double(b.wave.period));
    return apart <= std::numeric_limits<real>::epsilon() * all;
}

}  // namespace

// A pair joins the first group of its frequency whose first pair lies less than `reach` before it.
// With reach 1 each pair therefore stands alone.
std::vector<PairGroup> by_frequency(const core::PotentialRun& model, const std::vector<WavePair>& pairs, int reach,
                                    int most) {
    std::vector<PairGroup> groups;
    // Groups arise in the order of their first pairs, so `near` only moves forward past those out
    // of reach.
    for (int i = 0, near = 0; i < int(pairs.size()); ++i) {
        while (near < int(groups.size()) && groups[near].pairs[0] <= i - reach) ++near;
        const auto same = [&](const PairGroup& group) {
            return same_frequency(model, pairs[group.pairs[0]], pairs[i]);
        };
        if (const auto found = std::find_if(groups.begin() + near, groups.end(), same); found != groups.end())
            found->pairs.push_back(i);
        else
            groups.push_back({pairs[i].wave, {i}});
    }
    // Divided only now: which wave stands for a pair doesn't depend on `most`.
    std::vector<PairGroup> divided;
    for (const PairGroup& group : groups) {
        divided.push_back({group.wave, {}});
        for (const int i : group.pairs) {
            // Five pairs with `most` 2 become groups of 2, 2 and 1, each with the wave of the
            // whole group.
            if (int(divided.back().pairs.size()) == most) divided.push_back({group.wave, {}});
            divided.back().pairs.push_back(i);
        }
    }
    return divided;
}

core::Wave PT2WVN(const core::PotentialRun& model, real T2) {
    core::Wave wave{
        .period = T2, .K = core::deep_water_number(T2, model.bodies[0].length, model.gravity), .depth = model.depth};
    // EXPFN2 works with products of wavenumber and depth, hence the division. Deep water and the
    // negative period of a mean pair bypass it and take K itself.
    wave.k0 = wave.deep() || T2 < 0 ? wave.K : core::EXPFN2(wave.K * wave.depth) / wave.depth;
    return wave;
}

Status RDPT2(const std::string& name, const core::PotentialRun& model, int level, SecondOrder& wanted) {
    wanted = {};
    records::File file;
    if (!file.open(name, records::Open::read)) return core::failure("Unable to open .PT2 file");
    SecondOrderControl control;
    // One entry for each body must exist before combined looks at the first.
    control.bodies.resize(model.bodies.size());
    Status status = core::read_second_order_control(file, int(model.waves.size()), int(model.headings.size()), control);
    if (status.done()) status = choose_modes(control, level, wanted);
    // Each step runs only if those before it succeeded; add_pairs may leave the pairs before a bad
    // one in the list when it fails.
    if (status.done()) status = add_pairs(model, control.sum, PairKind::sum, wanted);
    if (status.done()) status = add_pairs(model, control.difference, PairKind::difference, wanted);
    wanted.title = control.title;
    return status;
}

}  // namespace vizuv
