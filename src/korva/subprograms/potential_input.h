// The input files of gadro.
#pragma once

#include "base/status.h"
#include "records/file.h"

namespace korva {

/// Writes all files that gadro reads, for the hull and for each tank that is in use. -20: one can't be opened; -11: the
/// control file has no contents; -21: a file of panels has none.
Status WWPPOT();

// Each fills a file that the caller opens and closes. Tanks count from 0.

/// The control file of the hull. Solutions that the save file has are not asked for again. Also stores which modes are
/// solved in which symmetry part.
Status WW2POT(records::File& file);
Status WW2POT_TNK(records::File& file, int tank);

}  // namespace korva
