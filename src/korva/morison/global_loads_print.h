// Check prints of the global Morison loads.
#pragma once

#include <string_view>

#include "base/status.h"
#include "korva/store/options.h"

namespace korva {

/// With the trace on, prints the exciting forces ("GLOBAL-EXFORCE") or the matrices ("GLOBAL-MATRIX") as they stand in
/// the store.
Status MORPRI(std::string_view what, const Environment& environment);

/// The page heading of the Morison step.
void print_members_heading();

}  // namespace korva
