// Load files of the structural model of shells and solids.
#pragma once

#include "base/status.h"
#include "korva/structloads/combined_model.h"
#include "korva/structloads/face_pressures.h"

namespace korva {

/// The list of CMBMOD that these files ask for.
inline constexpr std::string_view combined_name = "COMBINED-MODEL";

/// Writes the load file of each superelement type of the model in hand: gravity and accelerations, and the pressures of
/// the sea and of tanks on all marked faces. `beams` has the type whose file the beams have written. `pressures` keeps
/// the sums, and the matches of faces for the second of two passes.
Status LFVOLU(LoadPass pass, CombinedModel& beams, PressureTransfer& transfer, FacePressures& pressures);

}  // namespace korva
