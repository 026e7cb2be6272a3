/*
 * Adds up the matrices and the exciting forces for each wave and stores the totals under wave and
 * body numbers that count from 1. COMBIN does the matrices first, if motions are wanted, then the
 * forces, unless the motions are prescribed. Body 1 alone receives Morison, given and critical
 * contributions; other bodies and the coupling between bodies have just their panel results and
 * stored restoring. A failed transfer ends the work at once and its status travels up to COMBIN,
 * while a negative critical damping is merely counted for a warning at the end.
 */
#include "korva/motions/combination.h"

#include <cmath>
#include <vector>

#include "base/modes.h"
#include "frame/messages.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/body_axes.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "numerics/complex_amplitudes.h"

namespace korva {

using namespace modes;

// Only the diagonals count, and everything off the diagonal of the result is zero. With m + a = 4,
// c = 9 and a fraction of 0.05 the damping is 2 * 0.05 * 6 = 0.6. The other degrees of freedom are
// complete even when the status is negative, so a caller may still use the matrix.
Status CRIDMP(const Mat6& mass, const Mat6& added_mass, const Mat6& restoring, const Mat6& fractions, Mat6& damping) {
    damping = {};
    int without = 0;
    for (int d = surge; d <= yaw; ++d) {
        const real x = (mass(d, d) + added_mass(d, d)) * restoring(d, d);
        // Zero restoring passes this test and gives zero damping without being counted; a negative
        // product is counted, as its root would not be real.
        if (x >= 0)
            damping(d, d) = 2 * fractions(d, d) * std::sqrt(x);
        else
            ++without;
    }
    return {-without};
}

namespace {

Status read(Record type, Keys keys, Mat6& matrix) { return PGHYD(Get::record, type, keys, matrix.values()); }

// A wave without a record is no error: the matrix stays as the caller made it, so it has to start
// from zero.
Status read_optional(bool given, Record type, Keys keys, Mat6& matrix) {
    return given && stored_length(type, keys) > 0 ? read(type, keys, matrix) : Status{};
}

/// What body 1 has besides its panels, the same at all waves.
struct OwnMatrices {
    // The dual added mass is kept apart since it is taken off only at waves with panel results.
    Mat6 added_mass, dual_added_mass, drag, damping, restoring;
    Mat6 mass, fractions;  ///< for the critical damping
};

Status read_own(OwnMatrices& own) {
    const DragMode mode = drag_mode();
    if (LOGCOM(Option::morison_model)) {
        if (Status s = read(Record::morison_added_mass, {1}, own.added_mass); !s.done()) return s;
        if (LOGCOM(Option::dual_model))
            if (Status s = read(Record::dual_added_mass, {1}, own.dual_added_mass); !s.done()) return s;
        // Regular waves and a sea bring a drag of their own, which the equations of motion add.
        if (mode == DragMode::none || mode == DragMode::quadratic_roll)
            if (Status s = read(Record::morison_damping, {1}, own.drag); !s.done()) return s;
    }
    if (LOGCOM(Option::damping_given)) own.damping = MATCOM(Matrix66::damping_given);
    if (LOGCOM(Option::restoring_given)) own.restoring = MATCOM(Matrix66::restoring_given);
    own.mass = MATCOM(Matrix66::mass);
    // This is a copy, so clearing the roll fraction below leaves the common matrix as it was
    // given.
    own.fractions = MATCOM(Matrix66::critical_damping);
    // Quadratic roll damping takes the place of the fraction in roll; the equations of motion add it, linearised.
    if (mode == DragMode::quadratic_roll) own.fractions(roll, roll) = 0;
    return {};
}

struct Pair {
    Mat6 added_mass, damping, restoring;
};

// The keys name the column before the row, as in store. Without panel results both matrices stay
// zero and the status is good, so body 1 can go on with its other contributions alone.
Status read_panels(int wave, int column, int row, Pair& pair) {
    if (!has_panel_results(wave)) return {};
    if (Status s = read(Record::added_mass, {wave, column, row}, pair.added_mass); !s.done()) return s;
    return read(Record::damping, {wave, column, row}, pair.damping);
}

/// Stores what acts on body 1 as a whole: its wet surface has to bear it where loads are summed. The water on panels
/// and members and the lines have their places, also the legs of a matrix file, which come with what is given.
Status store_unplaced(int wave, Mat6 damping, Mat6 restoring) {
    // Both matrices are passed by value, so taking off the legs here does not touch the totals of
    // the caller.
    if (LOGCOM(Option::matrix_file)) {
        LegMatrices legs;
        if (Status s = add_up_legs(wave, legs); !s.done()) return s;
        // The legs must be in the units of the sums before they are taken off. With g = 10, length
        // 40 and mass 1000 the scale is 500 for damping and 250 for stiffness.
        const real length = REACOM(Real::length), mass = REACOM(Real::density) * REACOM(Real::displacement),
                   gravity = REACOM(Real::gravity);
        damping -= ADIM66(legs.damping, mass * std::sqrt(gravity / length), length);
        restoring -= ADIM66(legs.stiffness, mass * gravity / length, length);
    }
    // One record holds 72 numbers, the 36 of damping before the 36 of restoring; whoever reads it
    // depends on that order.
    std::vector<real> record(damping.a.begin(), damping.a.end());
    record.insert(record.end(), restoring.a.begin(), restoring.a.end());
    return PGHYD(Put::rewrite, Record::unplaced_matrices, {wave}, record);
}

/// Adds to the panels of body 1 what it has besides, and stores the critical damping.
Status add_own(int wave, const OwnMatrices& own, Pair& pair, int& negative) {
    // The order matters: added mass and restoring have to be complete before the critical damping,
    // which is worked out from both.
    Mat6 damping, restoring, critical;
    if (Status s = read_optional(LOGCOM(Option::damping_given_by_wave), Record::damping_given, {1, wave}, damping);
        !s.done())
        return s;
    if (Status s =
            read_optional(LOGCOM(Option::restoring_given_by_wave), Record::restoring_given, {1, wave}, restoring);
        !s.done())
        return s;
    pair.added_mass += own.added_mass;
    // Where panels give their own added mass, that of the dual members would otherwise count
    // twice.
    if (has_panel_results(wave)) pair.added_mass -= own.dual_added_mass;
    // This sets the restoring instead of adding to it, since combine_matrices hands over an empty
    // one for body 1.
    pair.restoring = MATCOM(Matrix66::restoring) + restoring;
    const Mat6 of_water = pair.damping + own.drag;
    // The factor applies to panels and member drag, not to damping that was given. With a factor
    // of 1.1, water 10 and given parts 2 and 1, the sum is 14.
    pair.damping = REACOM(Real::damping_factor) * of_water + own.damping + damping;
    if (LOGCOM(Option::critical_damping)) {
        // A wave adds one to the count, however many degrees of freedom lack a critical damping.
        // The status is no reason to stop, as the matrix is valid.
        negative += CRIDMP(own.mass, pair.added_mass, pair.restoring, own.fractions, critical).failed();
        pair.damping += critical;
        if (Status s = PGHYD(Put::rewrite, Record::critical_damping, {wave, 1, 1}, critical.values()); !s.done())
            return s;
    }
    // Taking off the unscaled water leaves the given and critical damping and also what the factor
    // added: 14 - 10 = 4 in the case above.
    return store_unplaced(wave, pair.damping - of_water, own.restoring + restoring);
}

Status store(int wave, int column, int row, const Pair& pair) {
    const std::pair<Record, const Mat6*> sums[] = {{Record::total_added_mass, &pair.added_mass},
                                                   {Record::total_damping, &pair.damping},
                                                   {Record::total_restoring, &pair.restoring}};
    for (const auto& [type, matrix] : sums)
        if (Status s = PGHYD(Put::rewrite, type, {wave, column, row}, matrix->values()); !s.done()) return s;
    return {};
}

Status combine_matrices(int& negative) {
    OwnMatrices own;
    if (Status s = read_own(own); !s.done()) return s;
    const int bodies = INTCOM(Integer::bodies), waves = int(ARRCOM(RealRow::wave_lengths).size());
    for (int row = 1; row <= bodies; ++row)
        for (int column = 1; column <= bodies; ++column) {
            Mat6 restoring;
            // Restoring of a later body does not vary with the wave, so it is read once before the
            // loop. Coupling between two bodies has none, and body 1 gets its own in add_own.
            if (row == column && row > 1)
                if (Status s = read(Record::restoring, {row, row}, restoring); !s.done()) return s;
            for (int wave = 1; wave <= waves; ++wave) {
                // Each wave needs a fresh pair, because the steps below add to it and scale it.
                Pair pair{.added_mass = {}, .damping = {}, .restoring = restoring};
                if (Status s = read_panels(wave, column, row, pair); !s.done()) return s;
                if (row == 1 && column == 1) {
                    if (Status s = add_own(wave, own, pair, negative); !s.done()) return s;
                } else {
                    pair.damping *= REACOM(Real::damping_factor);
                }
                if (Status s = store(wave, column, row, pair); !s.done()) return s;
            }
        }
    return {};
}

// Forces --------------------------------------------------------------------------------------------------------------

Status panel_force(int wave, int heading, int body, Vec6c& force) {
    if (!has_panel_results(wave)) return {};
    // Haskind forces are taken only if the motions are solved and the option says that they
    // suffice; otherwise the forces come from pressures.
    const bool haskind = LOGCOM(Option::solve_motions) && LOGCOM(Option::haskind_suffices);
    const Record type = haskind ? Record::haskind_forces : Record::pressure_forces;
    return PGHYD(Get::record, type, {wave, heading, body}, reals(force));
}

/// The force as six complex amplitudes.
Status store_amplitudes(int wave, int heading, int body, Vec6c force) {
    if (body == 1 && LOGCOM(Option::morison_model)) {
        Vec6c morison, dual;
        if (Status s = PGHYD(Get::record, Record::morison_forces, {wave, heading}, reals(morison)); !s.done()) return s;
        // The dual forces stay zero without panel results, so the member forces then count in
        // full.
        if (LOGCOM(Option::dual_model) && has_panel_results(wave))
            if (Status s = PGHYD(Get::record, Record::dual_forces, {wave, heading}, reals(dual)); !s.done()) return s;
        force += morison - dual;
    }
    return PGHYD(Put::rewrite, Record::total_force, {wave, heading, body}, reals(force));
}

/// The force at each phase angle of the wave, for its amplitude.
Status store_steps(int wave, int heading, int body, const Vec6c& force) {
    // The Morison record already holds real forces for the amplitude of the wave, six for each
    // phase angle, as FORDET stores them. They are the start of the sum, or zeros if there are
    // none, and must have the same phase angles.
    const std::span<const real> angles = ARRCOM(RealRow::phase_angles);
    std::vector<real> steps(6 * angles.size()), values(angles.size());
    if (body == 1 && LOGCOM(Option::morison_model))
        if (Status s = PGHYD(Get::record, Record::morison_forces, {wave, heading}, steps); !s.done()) return s;
    // Panel forces are per unit amplitude, so they are scaled before they join the others:
    // amplitude 5 and length 100 give 0.05. Waves count from 1 here, the row from 0.
    const real amplitude = ARRCOM(RealRow::amplitudes)[wave - 1] / REACOM(Real::length);
    for (int d = surge; d <= yaw; ++d) {
        numerics::CXREAL(force[d], angles, values);
        // Six values of one phase lie together: component d = 2 at k = 2 is number 14.
        for (std::size_t k = 0; k < angles.size(); ++k) steps[6 * k + d] += values[k] * amplitude;
    }
    return PGHYD(Put::rewrite, Record::total_force, {wave, heading, body}, steps);
}

Status combine_forces() {
    for (int body = 1; body <= INTCOM(Integer::bodies); ++body)
        for (int wave = 1; wave <= int(ARRCOM(RealRow::wave_lengths).size()); ++wave)
            for (int heading = 1; heading <= INTCOM(Integer::headings); ++heading) {
                Vec6c force;
                if (Status s = panel_force(wave, heading, body, force); !s.done()) return s;
                // The same record type takes both forms, twelve reals for amplitudes or six for
                // each phase angle, so its length depends on this option.
                const Status stored = LOGCOM(Option::time_steps) ? store_steps(wave, heading, body, force)
                                                                 : store_amplitudes(wave, heading, body, force);
                if (!stored.done()) return stored;
            }
    return {};
}

// The order of the calls ties each number to the $$$ in the line before it. The body is number 1,
// the only one with critical damping.
void warn_of_negative_damping(int waves) {
    frame::MSGPUT("CRITICAL DAMPING IS CALCULATED TO BE");
    frame::MSGPUT("NEGATIVE AND IS SET TO ZERO IN $$$ CASES.");
    frame::MSGIFL(waves);
    if (INTCOM(Integer::bodies) > 1) {
        frame::MSGPUT("FOR BODY NUMBER $$$.");
        frame::MSGIFL(1);
    }
    frame::warn();
}

}  // namespace

Status COMBIN() {
    const Trace trace("COMBIN");
    int negative = 0;
    Status status;
    if (LOGCOM(Option::motions_wanted)) status = combine_matrices(negative);
    if (status.done() && !LOGCOM(Option::prescribed_motions)) {
        status = combine_forces();
        // The warning waits for the forces, so a run that fails there reports the failure without
        // it.
        if (status.done() && negative > 0) warn_of_negative_damping(negative);
    }
    return status.done() ? status : frame::called_from("COMBIN", status);
}

}  // namespace korva
