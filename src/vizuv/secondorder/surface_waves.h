// First-order waves on the free surface around a hull, and sums of their products there.
#pragma once

#include "core/influence/influence_surface.h"
#include "core/potential_run.h"

namespace vizuv {

/// A period at the points of the free surface: a column for each heading of each symmetry part, heading + part *
/// headings.
struct SurfaceWaves {
    core::SurfaceFlow total;  ///< the waves with all that the hull makes of them; at the waterline incident waves alone
    core::SurfaceFlow incident;
};

/// Finds them from the source strengths on the hull, those of its motions included; columns as in SurfaceWaves.
SurfaceWaves FSPOT1(const core::PotentialRun& model, const core::SurfaceGrid& surface,
                    const core::SurfaceInfluence& influence, const core::Wave& wave, const core::GreenDepth& depth,
                    MatrixView<const cplx> strengths);

/// Columns of a flow or a forcing, and the symmetry parts that they belong to.
struct SurfaceColumns {
    const core::SurfaceFlow& at;
    std::span<const core::PartColumns> parts;
};

/// The integral over the free surface, with its lines, of a forcing times a flow of the same symmetry part, values and
/// slopes: a row for each column of the flow, a column for each of the heading pairs that every part of the forcing
/// has.
Matrix<cplx> FSQSUM(const core::SurfaceGrid& surface, const SurfaceColumns& flow, const SurfaceColumns& forcing);

}  // namespace vizuv
