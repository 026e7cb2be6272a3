// Loads of the members across section cuts.
#pragma once

#include "base/status.h"

namespace korva {

/// For each section the sum of the loads on its kept side, about the section's point: in every wave, and at rest.
Status MORSEC();

}  // namespace korva
