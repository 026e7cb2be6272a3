// MOTION: the motions of all bodies together in each wave.
#pragma once

#include "base/matrix.h"
#include "base/status.h"
#include "korva/store/run_data.h"

namespace korva {

inline constexpr int all_waves = 0;

/// Adds the records of all pairs of bodies. Those for all waves have no wave among their keys; not every pair has them.
/// The first body key is the column, the body that moves.
Status add_pairs(Record type, int wave, Matrix<double>& to);

/// Solves [-w^2 (M + A) + i w B + C] x = F for each wave and heading and stores the amplitudes x of each body, with the
/// natural periods of each wave. The matrices of the last call stay in `solved_equations`.
Status MOTION();

/// Takes the free surface of all tanks out of added mass and restoring, for the eigen analysis: what it adds at the
/// frequency `omega` (over sqrt(g/L)) belongs to no other one. -w^2 A + C stays as it is.
void TNKFSC(MatrixView<double> added_mass, MatrixView<double> restoring, double omega);

}  // namespace korva
