/*
 * Gathers what the viscous roll damping needs from input and store, has VROLLD compute it, and
 * then finds how a large roll amplitude changes the restoring. ROLL wraps find_damping, which
 * settles the amplitudes first, fills the hull and the panels, and passes them on. ROLHIS is
 * shared state: its pass counter decides whether the amplitudes come from the input or from the
 * iteration. A step whose Status isn't done ends the work at once.
 */
#include "korva/motions/roll_damping.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>

#include "core/hull/panel_list.h"
#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/motions/roll_history.h"
#include "korva/motions/roll_strips.h"
#include "korva/motions/stability.h"
#include "korva/store/angles.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/hull_panels.h"

namespace korva {

namespace {

/// A record of the input; what it lacks is 0.
class RollInput {
public:
    Status read(int key) { return read_all(Record::roll_damping_input, {key}, values_); }

    // An index past the end reads as 0, so a missing flag is off and a missing count gives an
    // empty list.
    real operator[](std::size_t i) const { return i < values_.size() ? values_[i] : 0; }
    int whole(std::size_t i) const { return datamanager::whole((*this)[i]); }
    std::vector<real> row(int first, int count) const {
        std::vector<real> row(std::max(count, 0));
        for (int i = 0; i < count; ++i) row[i] = (*this)[first + i];
        return row;
    }

private:
    std::vector<real> values_;
};

/// The amplitudes that this pass takes, degrees.
Status choose_amplitudes(const std::vector<real>& given, std::vector<real>& amplitudes) {
    const bool iterated = LOGCOM(Option::linearise_drag) && !LOGCOM(Option::morison_model);
    if (!iterated) ROLHIS.ICNT = 0;
    // From the second pass on, the history replaces the amplitudes of the input. THMD must already
    // hold a row for the pass in hand.
    if (ROLHIS.ICNT > 1) {
        amplitudes = ROLHIS.amplitudes();
        return {};
    }
    const int headings = INTCOM(Integer::headings);
    if (int(given.size()) < headings)
        return frame::refused({"$$ ROLL AMPLITUDES ARE GIVEN FOR $$ HEADINGS"}, {int(given.size()), headings}, 2);
    // Surplus amplitudes are dropped: of 5 given for 3 headings the first 3 count. The first pass
    // then starts THMD afresh with this one row, so that nothing of an earlier iteration stays in
    // it.
    amplitudes.assign(given.begin(), given.begin() + headings);
    if (ROLHIS.ICNT == 1) ROLHIS.THMD = {amplitudes};
    return {};
}

Status read_strips(RollingHull& hull) {
    namespace word = roll_strips;
    RollInput input;
    if (Status s = input.read(word::key); !s.done()) return s;
    hull.x_aft = input.whole(word::x_aft) == 1;
    const int count = std::max(input.whole(word::strips), 0);
    hull.strips.resize(count);
    for (int k = 0; k < count; ++k) {
        // The lists follow one another, each with one word per strip. With 3 strips, the length of
        // the second (k = 1) is at lists + 2 * 3 + 1 = lists + 7.
        Strip& strip = hull.strips[k];
        strip.SECT = input.whole(word::lists + k);
        strip.x = input[word::lists + count + k];
        strip.length = input[word::lists + 2 * count + k];
        strip.bilge_radius = input[word::lists + 3 * count + k];
    }
    return {};
}

Status read_keel(RollingHull& hull) {
    namespace word = roll_keel;
    RollInput input;
    if (Status s = input.read(word::key); !s.done()) return s;
    hull.keel = {.given = true, .front = input[word::front], .length = input[word::length], .beam = input[word::beam]};
    // The lists of the keel have no count of their own, so read_strips must have sized hull.strips
    // before.
    const int count = int(hull.strips.size());
    for (int k = 0; k < count; ++k) {
        // The signs of the input don't matter: 16 and 9, or -16 and -9, both become y = 16, z =
        // -9, a point on the positive side below the origin.
        hull.strips[k].keel = {std::abs(input[word::lists + k]), -std::abs(input[word::lists + count + k])};
        hull.strips[k].keel_angle = input[word::lists + 2 * count + k] * degree;
    }
    return {};
}

Status read_ship(const RollInput& general, RollingHull& hull) {
    std::array<real, 4> mass;
    std::array<real, hydrostatics::words> water;
    if (Status s = PGHYD(Get::record, Record::body_mass, {1}, mass); !s.done()) return s;
    if (Status s = PGHYD(Get::record, Record::panel_hydrostatics, {1}, water); !s.done()) return s;
    hull.length = REACOM(Real::length);
    hull.gravity = REACOM(Real::gravity);
    // The stored mass is relative; density times displacement scales it before the tanks are added
    // to find the common centre.
    const real structure = mass[0] * REACOM(Real::density) * REACOM(Real::displacement);
    hull.zg = loaded_centre(structure, {{mass[1], mass[2], mass[3]}}, tanks)[2];
    hull.volume = water[hydrostatics::volume];
    hull.laminar = general.whole(roll_curve::laminar) == 1;
    hull.viscosity = general[roll_curve::viscosity];
    hull.pass = ROLHIS.ICNT;
    if (Status s = read_strips(hull); !s.done()) return s;
    return general.whole(roll_curve::has_keel) == 1 ? read_keel(hull) : Status{};
}

/// All panels of body 1, those on the other side of a plane of symmetry too.
Status read_panels(std::vector<HullPanel>& panels) {
    HullPlanes planes;
    if (Status s = read_body_panels(1, panels); !s.done()) return s;
    if (Status s = read_planes(1, planes); !s.done()) return s;
    int isx = planes.x, isy = planes.y;
    core::REFPAN(panels, 0, isx, isy);
    for (HullPanel& panel : panels)
        for (Vec3& corner : panel) corner *= REACOM(Real::length);
    return {};
}

Status correct_restoring(const std::vector<real>& amplitudes, ViscousRoll& roll) {
    Mat6 restoring;
    RestoringCurve curve;
    if (Status s = PGHYD(Get::record, Record::restoring, {1, 1}, restoring.values()); !s.done()) return s;
    if (Status s = read_curve(curve); !s.done()) return s;
    // C44 has to be known before the loop, as ROLGZC divides by it.
    roll.C44 = stability_of(restoring, tanks).heel;
    roll.GZCORR.clear();
    for (real amplitude : amplitudes) roll.GZCORR.push_back(ROLGZC(curve, REACOM(Real::length), amplitude, roll.C44));
    return PGHYD(Put::rewrite, Record::roll_corrections, {1}, roll.GZCORR);
}

Status find_damping(ViscousRoll& roll) {
    namespace word = roll_curve;
    RollInput general;
    if (Status s = general.read(word::key); !s.done()) return s;
    std::vector<real> amplitudes;
    // This must come before read_ship: it sets ICNT to 0 when there is no iteration, and read_ship
    // copies ICNT to hull.pass.
    if (Status s = choose_amplitudes(general.row(word::lists, general.whole(word::amplitudes)), amplitudes); !s.done())
        return s;

    RollingHull hull;
    std::vector<HullPanel> panels;
    if (Status s = read_ship(general, hull); !s.done()) return s;
    if (Status s = read_panels(panels); !s.done()) return s;
    const RollCases cases{ARRCOM(RealRow::frequencies), ARRCOM(RealRow::headings), amplitudes};
    roll.waves = int(cases.frequencies.size());
    if (Status s = VROLLD(panels, cases, hull, roll.BVISC); !s.done()) return s;
    return correct_restoring(amplitudes, roll);
}

}  // namespace

Status read_curve(RestoringCurve& curve) {
    namespace word = roll_curve;
    RollInput general;
    if (Status s = general.read(word::key); !s.done()) return s;
    // The curve lies behind the amplitudes, first its angles, then its arms. With 3 amplitudes and
    // 5 points the angles start at lists + 3 and the arms at lists + 8.
    const int first = word::lists + general.whole(word::amplitudes), points = general.whole(word::points);
    curve = {general.row(first, points), general.row(first + points, points)};
    return {};
}

bool RestoringCurve::reaches(real amplitude) const {
    // Two equal angles count as not rising, which keeps the division by their difference in ROLGZC
    // from being one by zero.
    const bool rising = std::ranges::adjacent_find(angles, std::greater_equal{}) == angles.end();
    const bool rights = std::ranges::any_of(arms, [](real arm) { return arm > 0; });
    return rising && rights && angles.size() > 1 && amplitude <= angles.back();
}

real ROLGZC(const RestoringCurve& curve, real length, real amplitude, real C44) {
    // Up to the second point the curve is one straight line, so the ratio is 1. reaches() goes
    // first, as it makes sure that there is a second point.
    if (!curve.reaches(amplitude) || amplitude <= std::max(curve.angles[1], real(0))) return 1;
    double energy = 0, angle = 0, arm = 0;  // upright there is no arm
    // Trapezoids from upright to the amplitude; points at or below 0 degrees are skipped. The loop
    // ends within the curve because reaches() has put the last angle at or beyond the amplitude.
    for (std::size_t k = 0; angle < amplitude; ++k) {
        if (curve.angles[k] <= angle) continue;
        const double end = std::min(curve.angles[k], amplitude);
        const double at_end = std::lerp(arm, curve.arms[k], (end - angle) / (curve.angles[k] - angle));
        energy += (arm + at_end) / 2 * (end - angle) * degree;
        angle = end;
        arm = at_end;
    }
    // A straight arm c * angle stores c * amplitude^2 / 2, so this gives back c. Arms 0, 1, 1.5 at
    // 0, 10, 20 degrees and an amplitude of 15 give 5 + 5.625 = 10.625 and a slope of 5.41 per
    // radian. Against the 5.73 of the first piece that is a ratio of 0.944.
    return real(2 * energy / std::pow(amplitude * degree, 2) / length / C44);
}

Status ROLL(ViscousRoll& roll) {
    const Trace trace("ROLL");
    const Status s = find_damping(roll);
    if (s.done()) return s;
    // Reached only on failure; the status goes on to the caller unchanged.
    frame::issue({"LEAVING SUBROUTINE ROLL"});
    return s;
}

}  // namespace korva
