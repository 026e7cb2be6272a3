// Integrals of the singular kernels over one flat panel.
#pragma once

#include "core/types.h"

namespace core {

/// Integrals over a panel of unit density, and their gradients with respect to the field point. Global axes; r is the
/// distance and Z the height of the field point above the source point.
struct PanelIntegrals {
    double source = 0;  ///< of 1/r
    double dipole = 0;  ///< of n.(x - s)/r^3: the solid angle, positive on the side of the normal, 0 in the plane
    Vec3d source_gradient;
    Vec3d dipole_gradient;  ///< only when wanted

    // Only when wanted:
    double log = 0;         ///< of ln(r + Z)
    double log_dipole = 0;  ///< its derivative against the panel's normal
    Vec3d log_gradient;
    bool valid = true;  ///< false where r + Z vanishes: the panel reaches over the field point
};

struct PanelKernels {
    bool log = false, dipole_gradient = false;
};

/// Integrates over `panel` at the field point `p`.
PanelIntegrals GRNSCL(const Panel& panel, Vec3d p, PanelKernels wanted = {});

}  // namespace core
