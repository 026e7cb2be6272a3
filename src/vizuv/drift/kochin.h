// Kochin functions: what a solution radiates into the far field, direction by direction.
//
//     H(t) = sum over the body of (dphi/dn E - phi dE/dn),  E = Z(z) exp(-i k (x cos t + y sin t))
//
// E is the incident wave that travels towards t. So H of a radiation solution at t = heading is also, by the Haskind
// relation, the exciting force of that heading on its mode.
#pragma once

#include <span>

#include "core/potential_file.h"

namespace vizuv {

/// A column for each direction. The slopes are derivatives with respect to the direction, in radians.
struct KochinFunctions {
    Matrix<cplx> radiation, radiation_slope;      ///< a row for each radiation solution; none without radiation
    Matrix<cplx> diffraction, diffraction_slope;  ///< a row for each heading, at least one; 0 without diffraction
};

/// Kochin functions of all solutions of a period, and their slopes.
KochinFunctions DRFKOC(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& period,
                       std::span<const core::Heading> directions);

/// Kochin functions of the radiation solutions alone: a row for each solution, a column for each direction. Walls are
/// not counted in.
Matrix<cplx> radiation_functions(const core::PotentialRun& model, const core::Wave& wave,
                                 const core::PeriodSolutions& period, std::span<const core::Heading> directions);

}  // namespace vizuv
