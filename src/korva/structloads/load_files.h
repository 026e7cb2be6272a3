// The load-file step: what the sea does to the structure, as load files for its finite-element models.
#pragma once

#include "base/status.h"

namespace korva {

Status LFX9K4();

/// Puts the load files of an earlier run aside, so that nobody takes them for those of this one. Only the models tell
/// their names, so the input step goes before. -1: LFX9K4 would fail in the end, for a model can't be read or lacks
/// the tanks that are wanted.
[[nodiscard]] Status put_load_files_aside();

}  // namespace korva
