// Room for the records of groups with two references: records under the same first reference (a period, say) are kept
// close together, in chunks of one sector.
#pragma once

#include "base/status.h"

namespace datamanager {

/// Finds room for `nw` words under a first reference.
Status CHNK73(int file, int first_reference, int nw, int& address);
/// Gives back what is left of the chunks of a file.
Status release_chunks(int file);

}  // namespace datamanager
