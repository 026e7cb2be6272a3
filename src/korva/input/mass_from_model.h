// Mass of body 1 from its finite-element model.
#pragma once

#include <span>
#include <vector>

#include "base/status.h"
#include "korva/input/mass_input.h"
#include "korva/input/steps.h"
#include "numerics/planes.h"

namespace korva {

/// The mass of the whole model, and of the part beyond each section cut, in the axes of the body and about its origin.
/// The cuts are given in the axes of the model, with normals towards the part; without a normal the whole model counts.
/// A warning tells of elements whose mass is missing. Status below 0: the model can't be read, or has no mass.
Status MASINF(std::span<const numerics::SymmetryPlane> cuts, MassProperties& whole, std::vector<MassProperties>& parts,
              Findings& found);

}  // namespace korva
