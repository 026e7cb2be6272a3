// The records that a save file begins with, and what they tell of the hull and the water that its solutions are for.
#pragma once

#include <vector>

#include "base/status.h"
#include "records/file.h"

namespace korva {

/// Writes the head of a save file for this run, and the end record behind it.
IoStatus write_save_file_head(records::File& file);

/// Compares the words of GPBODCAR with the run. -1: they are of another hull or other water, which a message tells.
Status check_saved_body(const std::vector<real>& words);

/// Says that the save file doesn't belong to this run, and what can be done. -1.
Status save_file_mismatch();

}  // namespace korva
