// The direct method: the second-order potential is solved on the hull, from what is forced there and on the free
// surface. With it the pressure is known on the hull and in the water.
#pragma once

#include "vizuv/secondorder/indirect_method.h"
#include "vizuv/secondorder/pair_solver.h"

namespace vizuv {

/// The condition on the hull, from the forced wave and, with radiation, the forcing of its motions.
HullCondition hull_condition(const core::IncidentValues& incident, const BodyForcing* body);

/// What acts on the second-order potential from outside the hull.
struct SurfaceAction {
    const core::SurfaceGrid& surface;
    const core::SymmetryPlan& plan;
    const PairAround& around;
    const BodyForcing* body;  ///< its line along the waterline; none without radiation
    const core::Wave& wave;
    const core::GreenDepth& depth;
};

/// Adds what the free surface gives inside its rim, and what the waterline of a moving hull does, at the panels that
/// `influence` was made for. Columns as in HullCondition.
void FSINT2(const SurfaceAction& action, const core::SurfaceInfluence& influence, MatrixView<cplx> potential);

/// Adds what the free surface gives beyond its rim. Without free-surface data there is nothing.
void add_far_field(const SurfaceAction& action, std::span<const Vec3> points, MatrixView<cplx> potential);

/// Adds the pressure that the second-order motions radiate: a row for each solution, a column for each pair of
/// headings.
void BPMOT2(const core::SymmetryPlan& plan, const core::Wave& wave, const core::Solutions& radiation,
            const Matrix<cplx>& motions, Matrix<cplx>& by_part);

/// Values of the symmetry parts on the images of the hull: heading pair + part * heading pairs becomes heading pair +
/// quadrant * heading pairs.
Matrix<cplx> BPEXP2(const core::SymmetryPlan& plan, const Matrix<cplx>& by_part);

}  // namespace vizuv
