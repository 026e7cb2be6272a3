// What the hull and the free surface around it give at any point when the hull moves slowly: the sums over all panels
// behind the changes of the potentials with the wave number and with the velocity. Potentials are times 4 pi.
#pragma once

#include "core/influence/influence_surface.h"
#include "core/potential_run.h"

namespace core {

/// Points with what the free surface near them gives for every wave: that is integrated once.
class DriftPoints {
public:
    /// The points are the centres of these panels: those of the hull, or what as_panels makes of points in the water.
    DriftPoints(const PotentialRun& model, const std::vector<Panel>& panels);
    DriftPoints(const DriftPoints&) = delete;  // its parts refer to each other
    DriftPoints& operator=(const DriftPoints&) = delete;

    const PotentialRun& model() const { return model_; }

    /// Integrates what is near, before the first sums.
    Status integrate();

    /// Adds the sums at the points (rows) to the potential changes in `to`, and to `turned_K`. The terms with these
    /// changes themselves are not among them: at the hull they are the left-hand side of the equations.
    Status add_sums(const Wave& wave, const GreenDepth& depth, const PeriodSolutions& solutions,
                    DriftSolutions& to) const;

private:
    const PotentialRun& model_;
    const std::vector<Panel>& panels_;
    SurfaceGrid surface_;
    SurfaceInfluence surface_influence_;
};

/// Fills the values on the panels of the free surface from the solutions on the hull.
Status WDDFSP(const PotentialRun& model, const Wave& wave, const GreenDepth& depth, PeriodSolutions& solutions);

}  // namespace core
