// The input stage: from the files of the working directory to the panels and waves of a run.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// Reads and checks all input.
Status GETIP1(Run& run);

}  // namespace gadro
