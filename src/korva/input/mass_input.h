// Where the mass of body 1 comes from: values or a matrix of the input, the Morison model, or a finite-element model.
#pragma once

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

struct MassProperties {
    Vec3 centre;  ///< of gravity
    Mat6 matrix;  ///< about the origin of the body
};

/// From the ten values of korvaA3.
Status GINMAS(MassProperties& mass);
/// From the masses of the Morison elements, each in the middle of its parts.
Status MASMOR(MassProperties& mass);

}  // namespace korva
