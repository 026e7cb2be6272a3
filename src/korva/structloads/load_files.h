// The load-file step: what the sea does to the structure, as load files for its finite-element models.
#pragma once

#include "base/status.h"

namespace korva {

Status LFX9K4();

/// Puts the load files of an earlier run aside, so that nobody takes them for those of this one. Only the models tell
/// their names: all go when the input doesn't name these. -1: one of them can't be read, and no load files can be
/// written.
[[nodiscard]] Status put_load_files_aside();

/// Looks into the structure, which put_load_files_aside has left in hand, before hours go into waves whose loads can't
/// be written. -1: it lacks the tanks that are wanted. The access layer ends the run when a node is missing.
[[nodiscard]] Status check_structure();

}  // namespace korva
