// Between the three unit systems of results: the non-dimensional form of gadro and vizuv (lengths over L, a wave of
// unit amplitude), dimensions as in the input, and the form in which the run data store keeps them (masses over that of
// the displaced water, lengths over L).
//
//     const Factors f = RWDIMF(Units::holta, Units::store, Quantity::damping, omega);
//     PGHYD(Put::create, Record::damping, {wave, column, row}, scaled(matrix, f).values());
#pragma once

#include "base/fixed.h"

namespace korva {

enum class Units {
    holta,        ///< files of gadro and vizuv
    dimensional,  ///< the units of the input
    store,        ///< run data store
};

enum class Quantity {
    added_mass,
    damping,
    restoring,
    force,  ///< for a wave of unit amplitude, as all of the first order
    pressure,
    motion,
    velocity,
    drift,
    second_force,  ///< second order from here on
    second_motion,
    second_pressure,
};

/// What all conversions go by.
struct Scales {
    real density = 0, length = 0, amplitude = 1, gravity = 0;
    real volume = 0;  ///< displaced
};

/// Those of the option store.
Scales run_scales();

/// Sets the scales. Goes before the first RWDIMF.
void RWDIMI(const Scales& scales);

/// Of a matrix: translations, couplings of translations with rotations, rotations. Of six components: translations,
/// rotations. Of single values: the first.
using Factors = Vec3;

/// What a quantity is multiplied by to get from one system to another. `omega` is the angular frequency, which only
/// damping and velocities from or to files of vizuv need. Without scales it reports that and gives -999999.
Factors RWDIMF(Units from, Units to, Quantity quantity, real omega = 0);

/// A 6 x 6 matrix or six components times their factors.
template <class T, int Columns>
Fixed<T, 6, Columns> scaled(Fixed<T, 6, Columns> a, const Factors& factors) {
    for (int j = 0; j < Columns; ++j)
        for (int i = 0; i < 6; ++i) a(i, j) *= factors[i / 3 + j / 3];
    return a;
}

}  // namespace korva
