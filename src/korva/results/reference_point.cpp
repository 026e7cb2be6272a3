/*
 * Moves matrices, forces and motions to the result reference point with 6 x 6 matrices from
 * RUNCOM, chosen by form, and returns them unchanged when the option is off. Drift by momentum
 * needs only its yaw moment shifted.
 */
#include "korva/results/reference_point.h"

#include <array>

#include "korva/store/options.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

/// A real matrix times a vector that may be complex.
template <class T>
Fixed<T, 6, 1> turned(const Mat6& m, const Fixed<T, 6, 1>& v) {
    if (!LOGCOM(Option::reference_point)) return v;
    Fixed<T, 6, 1> result;
    // Adds up column by column, which relies on `result` starting at zero.
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) result[i] += m(i, j) * v[j];
    return result;
}

const Mat6& force_matrix(Form form) {
    return form == Form::dimensional ? RUNCOM.reference.forces : RUNCOM.reference.stored_forces;
}

}  // namespace

Mat6 TRMXPR(Form form, const Mat6& m) { return LOGCOM(Option::reference_point) ? TRMX66(form, m) : m; }

Vec6c force_at_reference(Form form, const Vec6c& force) { return turned(force_matrix(form), force); }
Vec6 force_at_reference(Form form, const Vec6& force) { return turned(force_matrix(form), force); }
Vec6c motion_at_reference(Form form, const Vec6c& motion) {
    return turned(form == Form::dimensional ? RUNCOM.reference.motions : RUNCOM.reference.stored_motions, motion);
}

Status read_momentum_drift(int wave, int heading, Vec6& drift) {
    std::array<real, 3> stored;
    if (Status s = PGHYD(Get::record, Record::momentum_drift, {wave, heading}, stored); !s.done()) return s;
    // Over L, to match the stored drift; without a point the zero vector leaves the moment alone.
    const Vec3 point =
        LOGCOM(Option::reference_point) ? 1 / REACOM(Real::length) * TRFGLB(1, RUNCOM.reference.point) : Vec3{};
    // With the point at (0.1, 0), a sway force of 2 and a moment of 1, the moment becomes 0.8.
    drift = {{stored[0], stored[1], 0, 0, 0, stored[2] - point[0] * stored[1] + point[1] * stored[0]}};
    return {};
}

}  // namespace korva
