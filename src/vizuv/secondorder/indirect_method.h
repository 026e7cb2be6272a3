// The second-order exciting forces without a second-order diffraction potential. As in the Haskind relation of the
// first order, the radiation potential of a mode at the frequency of the pair takes its place: Green's theorem leaves
// integrals of this potential times what is forced on the hull and on the free surface.
#pragma once

#include "core/influence/influence_surface.h"
#include "vizuv/secondorder/body_forcing.h"
#include "vizuv/secondorder/far_field.h"
#include "vizuv/secondorder/forced_wave.h"
#include "vizuv/secondorder/surface_waves.h"

namespace vizuv {

/// The assisting potentials: those of the radiation solutions at the frequency of a pair, a column for each.
struct Assisting {
    const core::SymmetryPlan& plan;
    const core::Solutions& solutions;
};

/// Forces of a pressure on the hull, given for each part of the plan: heading pair + part * heading pairs.
Matrix<cplx> pressure_forces(const core::PotentialRun& model, const core::SymmetryPlan& plan,
                             const Matrix<cplx>& pressure);

/// The parts of the exciting forces: a row for each radiation solution, a column for each pair of headings. The
/// quadratic force is yet to be added.
struct IndirectForces {
    Matrix<cplx> froude_krylov;  ///< FKINC2, of the second-order incident wave
    Matrix<cplx> scattering;     ///< SCINC2, of that wave, through the assisting potentials
    Matrix<cplx> body;           ///< BDYFR2, of the moving hull
    Matrix<cplx> surface;        ///< FSIIN, of the free surface inside its rim
    Matrix<cplx> far;            ///< FSIFAR, of that beyond

    Matrix<cplx> sum() const;
};

/// Forces of the second-order incident wave, which INCPT2 has found on the hull: fills its two parts.
void INDIR1(const core::PotentialRun& model, const core::IncidentValues& incident, const Assisting& assisting,
            IndirectForces& forces);

/// Force of what the first-order motions force on the water at the hull.
Matrix<cplx> INDIR2(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const Assisting& assisting,
                    const BodyForcing& forcing);

/// The assisting potentials on the free surface.
core::SurfaceFlow INDFSP(const std::vector<HullGeometry>& hulls, const core::SurfaceGrid& surface,
                         const core::SurfaceInfluence& influence, const core::Wave& wave, const core::GreenDepth& depth,
                         const Assisting& assisting);

/// A pair of waves outside the hull.
struct PairAround {
    core::SurfaceFlow forcing;       ///< from FSFOR2
    std::vector<ComplexSeries> far;  ///< beyond the rim, one for each pair of headings; none where a wave is too long
};

/// Forces of the free surface, inside its rim and beyond: fills these two parts. `flow` comes from INDFSP.
void INDFSI(const core::PotentialRun& model, const core::SurfaceGrid& surface, const core::Wave& wave,
            const PairAround& pair, const core::SurfaceFlow& flow, const Assisting& assisting, IndirectForces& forces);

}  // namespace vizuv
