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

#include "core/green/wave_green.h"
#include "core/potential_run.h"
#include "vizuv/results.h"
#include "vizuv/run.h"

namespace vizuv {

/// What a period has brought so far: the solutions, and how the body moves in the waves of each heading.
struct Response {
    const core::PotentialRun& model;
    const core::Wave& wave;
    const core::PeriodSolutions& solutions;
    std::span<const core::Heading> headings;  ///< may be none, for radiation alone
    const Matrix<cplx>& motions;              ///< a column for each heading, at least one
};

/// The sum of all solutions for one of their values, on the images of the panels that `images` names by code. A column
/// for each heading of each image; three, x, y and z, for velocities. Those of diffraction are without the incident
/// wave.
Matrix<cplx> superpose(const Response& response, Matrix<cplx> core::Solutions::*values, std::span<const int> images);

/// Pressures and velocities on the whole body. What lies inside it, the lid, has none.
void BPRES1(const Response& response, BodyFlow& flow);
void BVELIN(const Response& response, BodyFlow& flow);

/// Pressures on the body and, where the potential file has velocities, these too.
BodyFlow BPRVEL(const Response& response);

/// Pressures and velocities at `points`, in the unit of the panels, by the formulations that options 6 and 7 name. What
/// no option asks for stays empty. `depth` is what HGRN98 has prepared for the wave.
Status FLDPNT(const Response& response, const core::GreenDepth& depth, std::span<const Vec3> points,
              const Options& options, FieldFlow& flow);

}  // namespace vizuv
