// The lid: panels in the free surface inside the waterline, which remove the irregular frequencies. Whether they come
// from the geometry file or were made, they are known by where they lie.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// Marks the lid of every body and orders it in strips: from each side of the waterline across the waterplane. The
/// source equations of a strip take their right-hand side from the hull panel where it begins.
Status IFSPAN(Run& run);

}  // namespace gadro
