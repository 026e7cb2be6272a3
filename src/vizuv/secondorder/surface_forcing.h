// What products of two first-order waves force on the free surface at second order.
//
// The condition on the surface has second derivatives of the first-order potentials. Integrated against a potential f
// and by parts they are gone:
//
//     integral over the surface of (value f + x df/dx + y df/dy),
//
// and along its edges, the rim and the waterline, of (value f). The products of the incident waves alone are taken out:
// their own second-order wave is known.
#pragma once

#include "vizuv/drift/hull_geometry.h"
#include "vizuv/secondorder/first_order_store.h"

namespace vizuv {

/// The forcing of a pair on the parts of `plan` at the points of the surface: a column for each pair of headings of
/// each part, heading pair + part * heading pairs. It is four times that of the second-order potential. The second wave
/// comes conjugated for a difference.
core::SurfaceFlow FSFOR2(const core::PotentialRun& model, const core::SymmetryPlan& plan,
                         const std::vector<HullGeometry>& hulls, const core::SurfaceGrid& surface, const WavePair& pair,
                         const FirstOrderFields& first, const FirstOrderFields& second);

}  // namespace vizuv
