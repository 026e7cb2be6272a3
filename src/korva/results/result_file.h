// The result interface file G1, from which statistical and structural programs go on.
#pragma once

#include "base/status.h"

namespace korva {

/// Begins the results database, into which the run collects what goes to the file: who made it, from which input, and
/// the surface of off-body points.
Status SWINIT();

/// Completes the results database and copies it into G1.KIF (cards), G1.KIU (unformatted) or G1.KIZ (direct access), as
/// Integer::result_form says. -1: something is missing for it; -2: it can't be opened, -3: written, -4: closed. Then
/// there is no file.
Status SWX9K4();

}  // namespace korva
