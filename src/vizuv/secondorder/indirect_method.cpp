/*
 * Computes second-order forces without solving for the second-order potential: the radiation
 * solutions at the pair's frequency serve as assisting potentials and are integrated against the
 * forcing. INDIR1 and INDIR2 do this on the hull, INDFSP evaluates the assisting solutions on the
 * free surface, and INDFSI integrates such a flow with the forcing there and adds the far field.
 * Each contribution has a row for each solution and a column for each heading pair, so that
 * IndirectForces::sum can add them.
 */
#include "vizuv/secondorder/indirect_method.h"

#include <algorithm>

#include "core/hull/symmetry.h"

namespace vizuv {
namespace {

/// Sums over the whole hull: `sum` takes a column, heading pair + part * heading pairs, and a mode of the part.
template <class Sum>
Matrix<cplx> over_hull(const core::SymmetryPlan& plan, std::int64_t columns, Sum sum) {
    // The panels cover one quadrant. A mode and a column of the same part give the same product on
    // each image, so one quadrant times the number of copies is the whole integral; columns of
    // other parts cancel over the hull and are not visited. A plan without parts gives no columns
    // instead of a division by zero.
    const std::int64_t pairs = plan.parts.empty() ? 0 : columns / std::int64_t(plan.parts.size());
    const double copies = double(core::quadrants(plan).size());
    Matrix<cplx> forces(plan.solutions(), pairs);
    for (std::size_t p = 0; p < plan.parts.size(); ++p)
        for (const int mode : plan.parts[p].modes)
            for (std::int64_t n = 0; n < pairs; ++n)
                forces(plan.solution[mode], n) = cplx(copies * sum(n + std::int64_t(p) * pairs, mode));
    return forces;
}

}  // namespace

Matrix<cplx> pressure_forces(const core::PotentialRun& model, const core::SymmetryPlan& plan,
                             const Matrix<cplx>& pressure) {
    return over_hull(plan, pressure.cols(), [&](std::int64_t column, int mode) {
        // Summed in double precision, as many panels of differing sign may nearly cancel.
        cplxd sum = 0;
        for (std::int64_t i = 0; i < pressure.rows(); ++i)
            sum += double(model.panels[i].area() * model.normals(mode, i)) * cplxd(pressure(i, column));
        return sum;
    });
}

Matrix<cplx> IndirectForces::sum() const {
    // The Froude-Krylov part sets the size and must be there; the others count only if they have
    // columns, so a contribution that was not computed can stay empty.
    Matrix<cplx> all = froude_krylov;
    for (const Matrix<cplx>* part : {&scattering, &body, &surface, &far})
        if (part->cols() > 0) core::CXADD(all, *part);
    return all;
}

void INDIR1(const core::PotentialRun& model, const core::IncidentValues& incident, const Assisting& assisting,
            IndirectForces& forces) {
    const auto panels = std::int64_t(model.panels.size());
    const core::SymmetryPlan& plan = assisting.plan;
    const std::int64_t columns = incident.potential.cols();
    forces.froude_krylov = pressure_forces(model, plan, incident.potential);
    // By Green's theorem the assisting potential times the normal velocity of the forced wave
    // replaces the unknown scattered potential. That velocity comes with its minus sign already in
    // it.
    forces.scattering = over_hull(plan, columns, [&](std::int64_t column, int mode) {
        const std::span<const cplx> potential = assisting.solutions.potential.col(plan.solution[mode]);
        cplxd sum = 0;
        for (std::int64_t i = 0; i < panels; ++i)
            sum += double(model.panels[i].area()) * cplxd(incident.normal_velocity(i, column)) * cplxd(potential[i]);
        return sum;
    });
}

Matrix<cplx> INDIR2(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const Assisting& assisting,
                    const BodyForcing& forcing) {
    const core::SymmetryPlan& plan = assisting.plan;
    return over_hull(plan, forcing.normal.cols(), [&](std::int64_t column, int mode) {
        const std::int64_t s = plan.solution[mode];
        const std::span<const cplx> potential = assisting.solutions.potential.col(s);
        cplxd sum = 0;
        for (std::int64_t i = 0; i < std::int64_t(model.panels.size()); ++i) {
            cplxd value = cplxd(potential[i]) * cplxd(forcing.normal(i, column));
            // Both sides keep three columns for each item: solution 2 has its velocity in columns
            // 6 to 8, and column 4 its vector in 12 to 14.
            for (int c = 0; c < 3; ++c)
                value += cplxd(assisting.solutions.velocity(i, 3 * s + c)) * cplxd(forcing.vector(i, 3 * column + c));
            sum += double(model.panels[i].area()) * value;
        }
        // Runs on across the hulls and is not reset: after a first hull with 10 segments, the
        // second starts at row 10 of the waterline forcing. Segments must come in the order in
        // which that forcing was filled.
        std::int64_t side = 0;
        for (const HullGeometry& hull : hulls)
            for (const WaterlineSegment& segment : hull.waterline)
                sum +=
                    double(segment.length) * cplxd(potential[segment.panel]) * cplxd(forcing.waterline(side++, column));
        return sum;
    });
}

core::SurfaceFlow INDFSP(const std::vector<HullGeometry>& hulls, const core::SurfaceGrid& surface,
                         const core::SurfaceInfluence& influence, const core::Wave& wave, const core::GreenDepth& depth,
                         const Assisting& assisting) {
    const core::Solutions& radiation = assisting.solutions;
    core::SurfaceFlow flow(surface.size(), radiation.potential.cols());
    const std::vector<core::PartColumns> parts = core::solution_columns(assisting.plan);
    // Refers to `parts` and `flow`, so evaluate() fills `flow` through it. The null pointer leaves
    // out the other direction, from the surface to the hull.
    const core::FromHull hull{radiation.source, parts, flow};
    influence.evaluate(wave, depth, &hull, nullptr);
    std::int64_t point = surface.first_waterline();
    for (const HullGeometry& geometry : hulls)
        for (const WaterlineSegment& segment : geometry.waterline) {
            // At the waterline the value is taken from the adjoining panel, over what the
            // influence gave; the slopes stay as evaluated. The points follow hulls and segments
            // in order from first_waterline().
            for (std::int64_t s = 0; s < flow.value.cols(); ++s)
                flow.value(point, s) = radiation.potential(segment.panel, s);
            ++point;
        }
    return flow;
}

void INDFSI(const core::PotentialRun& model, const core::SurfaceGrid& surface, const core::Wave& wave,
            const PairAround& pair, const core::SurfaceFlow& flow, const Assisting& assisting, IndirectForces& forces) {
    const core::SymmetryPlan& plan = assisting.plan;
    // Without a surface grid forces.surface is left as it is, and sum() passes over it when empty.
    if (!surface.head.empty()) {
        const std::int64_t columns = pair.forcing.value.cols();
        const std::vector<core::PartColumns> solutions = core::solution_columns(plan),
                                             pairs =
                                                 core::heading_columns(plan, columns / std::int64_t(plan.parts.size()));
        forces.surface = FSQSUM(surface, {flow, solutions}, {pair.forcing, pairs});
        // One symmetry plane gives 2 quadrants and a factor of 0.5, two planes give 4 and a factor
        // of 1.
        const real copies = real(core::quadrants(plan).size());
        for (cplx& force : forces.surface.values())
            force *= copies / 4;  // the forcing is four times that of the potential
    }
    if (pair.far.empty()) return;
    // The radiation series get as many terms as those of the pair, whose first entry stands for
    // all, so that they match order by order.
    const std::vector<ComplexSeries> radiation =
        FBCOEF({model.panels, plan}, wave, assisting.solutions.source, pair.far[0].terms());
    forces.far = CONINT(pair.far, radiation);
}

}  // namespace vizuv
