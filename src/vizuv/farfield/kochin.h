// Kochin functions: what a solution radiates into the far field, direction by direction.
//
//     H(t) = sum over the body of (dphi/dn E - phi dE/dn),  E = Z(z) exp(-i k (x cos t + y sin t))
//
// E is the incident wave that travels towards t. So H of a radiation solution at t = heading is also, by the Haskind
// relation, the exciting force of that heading on its mode.
#pragma once

#include <span>
#include <vector>

#include "core/potential_run.h"
#include "vizuv/farfield/plane_waves.h"

namespace vizuv {

/// A column for each direction. The slopes are derivatives with respect to the direction, in radians.
struct KochinFunctions {
    Matrix<cplx> radiation, radiation_slope;      ///< a row for each radiation solution; none without radiation
    Matrix<cplx> diffraction, diffraction_slope;  ///< a row for each heading, at least one; 0 without diffraction
};

/// What the solutions of a symmetry part have at the points of the hull, times the weights of the points.
struct PartSources {
    std::vector<int> solutions;   ///< of radiation
    std::int64_t headings = 0;    ///< of diffraction
    std::vector<int> components;  ///< of the wave, that this part answers
    Matrix<real> velocity;        ///< a column for each radiation solution
    Matrix<real> potential;       ///< a column for each of these and each heading, the real parts first

    std::int64_t columns() const { return std::int64_t(solutions.size()) + headings; }
};

/// The solutions of a period as sources of waves, ready for any number of directions.
class WaveSources {
public:
    enum class Solutions { all, radiation };
    WaveSources(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions,
                Solutions wanted = Solutions::all);

    /// Kochin functions towards these directions.
    KochinFunctions DRFKOC(std::span<const core::Heading> directions) const;

private:
    WavePoints points_;
    std::vector<PartSources> parts_;
    std::int64_t radiation_, headings_;  ///< rows of the results: radiation solutions, and headings
};

/// How many equal steps around the circle the products of two such functions need: more than the phase between waves
/// from both ends of the hull turns by, in radians, and some to spare.
double directions_needed(const core::PotentialRun& model, double k0);

/// Kochin functions of the radiation solutions alone: a row for each solution, a column for each direction. Walls are
/// not counted in.
Matrix<cplx> radiation_functions(const core::PotentialRun& model, const core::Wave& wave,
                                 const core::PeriodSolutions& solutions, std::span<const core::Heading> directions);

}  // namespace vizuv
