// The runs of gadro and vizuv: whether both programs are there, and the files that they leave in the working directory.
#pragma once

#include <string_view>

#include "base/status.h"

namespace korva {

/// Whether both programs can be found. -1: one is missing, and a message says where it was looked for.
Status WMCENV();

/// Deletes the work files of both programs: all, or those whose name ends with `extension`. In a run with tanks "ALL"
/// also takes the copies for each tank, whose names go on behind that of a work file. -1: one could not be deleted; the
/// next run might take its results for new ones.
Status WMRDEL(std::string_view extension = "ALL");

}  // namespace korva
