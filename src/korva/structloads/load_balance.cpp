/*
 * Sets the summed wave loads against mass times acceleration, wave by wave within each heading.
 * balance_loads reads the mass matrix once and, for inertia relief, inverts it. For each wave
 * take_loads then fetches the sums, find_acceleration works out accelerations from the stored
 * motion, and what the inertia leaves over becomes `rest`. With relief the inverse turns `rest`
 * into a correction, and the corrected accelerations are stored as motions. The sums have to be
 * complete before the call; after an error the vector keeps the balances already added.
 */
#include "korva/structloads/load_balance.h"

#include <cmath>
#include <string>

#include "frame/messages.h"
#include "korva/store/complex_vectors.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/structloads/input_axes.h"
#include "numerics/dense.h"

namespace korva {

namespace {

/// Sums in time steps are those of the wave's own amplitude.
Vec6c of_unit_wave(const Vec6c& sum, int wave) {
    // Where phase angles are given, a sum of 50 at amplitude 2 becomes 25.
    return ARRCOM(RealRow::phase_angles).empty() ? sum : cplx(1 / ARRCOM(RealRow::amplitudes)[wave]) * sum;
}

void take_loads(const WrittenLoads& loads, LoadBalance& balance) {
    const WaveCase& at = balance.at;
    if (LOGCOM(Option::shell_load_files)) {
        balance.panels = of_unit_wave(loads.panels.at(at), at.wave);
        balance.shells = of_unit_wave(loads.shells.at(at), at.wave);
    }
    if (LOGCOM(Option::beam_load_files) && LOGCOM(Option::members_from_model)) {
        balance.moorings = loads.members.moorings.at(at);
        // The total holds the moorings too; left in, they would count twice in `rest`.
        balance.members = loads.members.all.at(at) - balance.moorings;
    }
}

Status find_acceleration(LoadBalance& balance) {
    const int wave = balance.at.wave, heading = balance.at.heading;
    const real omega = ARRCOM(RealRow::frequencies)[wave], length = REACOM(Real::length);
    Vec6c motion;
    if (Status s = PGHYD(Get::record, Record::motions, {wave + 1, heading + 1, 1}, reals(motion)); !s.done()) return s;
    // The record holds rotations times the length. PNTACC needs radians, so this comes before it.
    for (int i = 3; i < 6; ++i) motion[i] /= length;
    // With relief the turning of the weight reaches the load files together with the corrections, but is none.
    const bool weight_turns = LOGCOM(Option::gravity_in_accelerations) || LOGCOM(Option::inertia_relief);
    const real g = weight_turns ? REACOM(Real::gravity) : 0;
    // At the origin the arm is zero, which leaves -omega^2 u + theta x G.
    const Vec3c zero = PNTACC(motion, {}, omega, {{0, 0, -g}});
    for (int i = 0; i < 6; ++i) balance.acceleration[i] = i < 3 ? zero[i] : -omega * omega * motion[i];
    return {};
}

/// Stores the motions that go with the corrected accelerations.
Status store_relieved_motion(const LoadBalance& balance) {
    const WaveCase& at = balance.at;
    const real omega = ARRCOM(RealRow::frequencies)[at.wave];
    const Vec6c corrected = balance.acceleration + balance.correction;
    Vec6c motion;
    // Rotations get back the length that find_acceleration divides out. With omega = 0.5 and
    // length 100 the factors are -4 and -400. A frequency of zero has no such motion.
    for (int i = 0; i < 6; ++i) motion[i] = corrected[i] * ((i < 3 ? -1 : -REACOM(Real::length)) / (omega * omega));
    return PGHYD(Put::rewrite, Record::relieved_motions, {at.wave + 1, at.heading + 1, 1}, reals(motion));
}

Status failed(const char* from, Status status) {
    return frame::refused({std::string("SUMMAC: Error from ") + from + ", IERR = $$$$"}, {status.code});
}

/// Whether the body has inertia about each axis through its centre of gravity: else nothing balances a moment, and the
/// inverse is made of rounding errors.
bool has_inertia(const Mat6& mass, const Mat6& inverse) {
    // The product is 1 for an axis without coupling and grows as the inertia about the centre of
    // gravity vanishes. A radius of gyration of 10.1 with the centre 10 off the axis gives 102.01
    // / 2.01, about 51. The comparison is negated so that a NaN fails as well.
    for (int i = 0; i < 6; ++i)
        if (!(std::abs(mass(i, i) * inverse(i, i)) < 1e4f)) return false;
    return true;
}

Status invert(const Mat6& mass, Mat6& inverse) {
    const Status s = numerics::MATINV({mass.a.data(), 6, 6}, {inverse.a.data(), 6, 6});
    if (s.done() && has_inertia(mass, inverse)) return {};
    frame::MSGPUT("INERTIA RELIEF NEEDS INERTIA ABOUT THE CENTRE OF GRAVITY. CHECK THE MASS DATA:");
    frame::MSGPUT("RADII OF GYRATION ARE MEANT ABOUT THE ORIGIN OF THE BODY, SO THEY HAVE TO BE");
    frame::MSGPUT("LARGER THAN THE DISTANCE OF THE CENTRE OF GRAVITY FROM EACH AXIS.");
    return failed("MATINV", {-1});
}

/// Whether the loads of a run can be held against its motions: with amplitudes, of the whole structure.
bool loads_can_balance() {
    // The loop in balance_loads never sets a condition, so it needs code 0, whose single condition
    // has no symmetry parts.
    return !LOGCOM(Option::fixed) && !LOGCOM(Option::time_steps) && LOGCOM(Option::motions_wanted) &&
           LOADCD(INTCOM(Integer::load_symmetry_x), INTCOM(Integer::load_symmetry_y)) == 0 &&
           load_case_code() != LoadCaseCode::static_only;
}

}  // namespace

Status balance_loads(const WrittenLoads& loads, std::vector<LoadBalance>& balances) {
    const bool relief = LOGCOM(Option::inertia_relief);
    const bool wanted = relief || !LOGCOM(Option::gravity_in_accelerations) || LOGCOM(Option::print_distributions);
    if (!wanted || !loads_can_balance()) return {};
    Mat6 mass, inverse;
    if (Status s = PGHYD(Get::record, Record::mass_matrices, {1, 1}, mass.values()); !s.done())
        return failed("PGHYD", s);
    const real m = REACOM(Real::density) * REACOM(Real::displacement), length = REACOM(Real::length);
    // The stored matrix is without dimensions: its blocks take m, m L and m L^2. This has to
    // precede the inversion, or the correction would not be an acceleration.
    numerics::SCLBLK(mass, m, m * length, m * length * length);
    if (relief)
        if (Status s = invert(mass, inverse); !s.done()) return s;
    const auto complex_mass = as<cplx>(mass), complex_inverse = as<cplx>(inverse);
    const int headings = INTCOM(Integer::headings), waves = int(ARRCOM(RealRow::frequencies).size());
    for (WaveCase at; at.heading < headings; ++at.heading)
        for (at.wave = 0; at.wave < waves; ++at.wave) {
            LoadBalance balance{.at = at};
            take_loads(loads, balance);
            if (Status s = find_acceleration(balance); !s.done()) return failed("PGHYD", s);
            // What the members weigh has its inertia in their own loads.
            if (!LOGCOM(Option::mass_from_morison)) balance.inertia = complex_mass * balance.acceleration;
            balance.rest = balance.shells + balance.members + balance.moorings - balance.inertia;
            if (relief) {
                // For one direction with load 12, mass 2 and acceleration 5, `rest` is 2 and the
                // correction 1: 2 x (5 + 1) is the load again.
                balance.correction = complex_inverse * balance.rest;
                balance.added_inertia = complex_mass * balance.correction;
                if (Status s = store_relieved_motion(balance); !s.done()) return failed("PGHYD", s);
            }
            balances.push_back(balance);
        }
    return {};
}

}  // namespace korva
