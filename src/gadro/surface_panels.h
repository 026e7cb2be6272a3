// The free surface around a hull for wave-drift damping: the user's panels or, where there are none, a fan of panels
// between the waterline and an outer circle.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// Takes up the panels in the free surface. Their file is made when it isn't there.
Status WDDFDF(Run& run);

/// Makes panels around the waterline of the only body and writes them to a new file.
Status FDFGEN(const std::string& path, const Run& run);

}  // namespace gadro
