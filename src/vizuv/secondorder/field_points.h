// The second order in the water: pressure at the field points and elevation at those on the free surface.
#pragma once

#include "vizuv/secondorder/direct_method.h"
#include "vizuv/secondorder/first_order_store.h"

namespace vizuv {

/// What stands on the panels of the hull and acts in the water. Columns: pair of headings + part * pairs.
struct HullLayers {
    Matrix<cplx> source;  ///< goes with the Green function
    Matrix<cplx> dipole;  ///< with its derivative along the panel's normal
    Matrix<cplx> vector;  ///< with its gradient at the panel: three columns for each; may be none
};

/// The field points of a run and what the free surface gives there.
class FieldPoints {
public:
    /// Refers to what the run holds.
    explicit FieldPoints(const Run& run);

    /// Integrates what is near the points. Once a run.
    Status prepare();

    /// The second-order potential without that of the motions: the waves of the pair, the hull with the
    /// potential that the direct method has found, and the free surface. A row for each point, a column for each pair
    /// of headings.
    Status FPPRS2(const SurfaceAction& action, const WavePair& pair, const HullLayers& hull,
                  Matrix<cplx>& potential) const;

    /// Adds what the second-order motions radiate: a row for each solution of the plan.
    Status FPMOT2(const SurfaceAction& action, const WavePair& pair, const core::Solutions& radiation,
                  const Matrix<cplx>& motions, Matrix<cplx>& potential) const;

    const std::vector<Vec3>& points() const { return points_; }

private:
    Status add_hull(const SurfaceAction& action, const HullLayers& hull, Matrix<cplx>& potential) const;

    const core::PotentialRun& model_;
    const core::SurfaceGrid& surface_;
    std::vector<Vec3> points_;            ///< over the length scale
    std::vector<core::Panel> as_panels_;  ///< for the influence of the surface
    core::SurfaceInfluence influence_;
};

/// The pressure of the first-order velocities at the field points.
Matrix<cplx> velocity_pressure(const FieldPair& fields, const FieldFlow& a, const FieldFlow& b,
                               std::span<const HeadingPair> pairs);

/// Elevations at `points` of the field points, from the pressure there.
Matrix<cplx> FSELV2(const FieldPair& fields, const FieldFlow& a, const FieldFlow& b, std::span<const HeadingPair> pairs,
                    std::span<const int> points, const Matrix<cplx>& pressure);

}  // namespace vizuv
