// What the hull and the free surface around it give at any point when the hull moves slowly: the sums over all panels
// behind the changes of the potentials with the wave number and with the velocity. Potentials are times 4 pi.
#pragma once

#include "core/green/wave_green.h"
#include "core/potential_run.h"

namespace core {

/// Adds the sums at `points` (rows) to the potential changes in `to`, and to `turned_K`. The terms with these changes
/// themselves are not among them: at the hull they are the left-hand side of the equations.
Status add_drift_sums(const PotentialRun& run, const Wave& wave, const GreenDepth& depth, const PeriodSolutions& period,
                      std::span<const Vec3> points, DriftSolutions& to);

/// Fills the values on the panels of the free surface from the solutions on the hull.
Status WDDFSP(const PotentialRun& run, const Wave& wave, const GreenDepth& depth, PeriodSolutions& period);

}  // namespace core
