// Pressure and velocity of the water in one period: on the panels of the whole body, and at points in the fluid.
//
// Pressures are potentials here: divided by density, gravity and wave amplitude they are the same number. The total is
//
//     f phi_D + K sum of x_j phi_j,
//
// f the wall factor, phi_D the diffraction potential with the incident wave in it, x_j the motions and phi_j the
// radiation potentials.
#pragma once

#include <span>

#include "core/potential_file.h"
#include "core/wave_green.h"
#include "vizuv/results.h"
#include "vizuv/run.h"

namespace vizuv {

/// What a period has brought so far: the solutions, and how the body moves in the waves of each heading.
struct Response {
    const core::PotentialRun& model;
    const core::Wave& wave;
    const core::PeriodSolutions& period;
    std::span<const core::Heading> headings;  ///< may be none, for radiation alone
    const Matrix<cplx>& motions;              ///< a column for each heading, at least one
};

/// Pressures on the body and, where the potential file has velocities, these too.
BodyFlow BPRVEL(const Response& response);

/// Pressures and velocities at `points`, in the unit of the panels, by the formulations that options 6 and 7 name. What
/// no option asks for stays empty. `depth` is what HGRN98 has prepared for the wave.
Status FLDPNT(const Response& response, const core::GreenDepth& depth, std::span<const Vec3> points,
              const Options& options, FieldFlow& flow);

}  // namespace vizuv
