// What the files of the data manager hold, and what went through them.
#pragma once

#include "base/status.h"

namespace datamanager {

/// Prints the summary of file usage. Status 1: a figure could not be found; 3: the layer was in error already.
Status PSTO08();

}  // namespace datamanager
