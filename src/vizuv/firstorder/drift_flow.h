// Pressure and velocity of the water around a slowly moving hull, and how the pressure changes with its velocities U, V
// and O.
#pragma once

#include "vizuv/farfield/drift_waves.h"
#include "vizuv/firstorder/flow.h"

namespace vizuv {

/// Pressures have the columns of BodyFlow or FieldFlow.
using PressureChanges = std::array<Matrix<cplx>, 3>;

/// What a flow is made of. `raw` leaves out what the steady flow and the frequency of encounter do to the pressure.
struct MovingResponse {
    const core::PotentialRun& model;
    const core::Wave& wave;
    const core::PeriodSolutions& solutions;
    const DriftValues& motions;
    bool raw = false;
};

/// On the panels of the whole hull.
BodyFlow BPVWDD(const MovingResponse& response, PressureChanges& changes);

/// The steady flow at field points, in the unit of the panels, relative to the hull: x, y and z of each drift mode.
Status WDFPST(const core::PotentialRun& model, std::span<const Vec3> points, Matrix<real>& flow);

/// At these points.
Status FLDWDD(const MovingResponse& response, const core::GreenDepth& depth, std::span<const Vec3> points,
              const Matrix<real>& steady, FieldFlow& flow, PressureChanges& changes);

}  // namespace vizuv
