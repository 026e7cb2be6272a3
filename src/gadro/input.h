// The input stage: from the files of the working directory to the panels and waves of a run.
#pragma once

#include <string_view>

#include "gadro/run.h"

namespace gadro {

/// Reads and checks all input. `released` is the release date that the banner shows.
Status GETIP1(std::string_view released, Run& run);

}  // namespace gadro
