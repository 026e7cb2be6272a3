// Check prints of the global Morison loads.
#pragma once

#include "base/status.h"
#include "korva/store/options.h"

namespace korva {

enum class GlobalLoads { exciting_forces, matrices };
/// With the trace on, prints them as they stand in the store.
Status MORPRI(GlobalLoads what, const Environment& environment);

/// The page heading of the Morison step.
void print_members_heading();

}  // namespace korva
