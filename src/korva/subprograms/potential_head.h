// The potential files of the run, and what they tell of themselves ahead of their potentials.
#pragma once

#include <string>

#include "base/status.h"
#include "core/potential_run.h"

namespace korva {

/// The file from which vizuv takes the potentials of the hull: that of gadro, or with a save file the one that is made
/// from all saved solutions.
std::string potential_file();

/// Reads a potential file up to its first period. -1: it can't be read.
Status read_potential_head(const std::string& name, core::PotentialRun& model);

}  // namespace korva
