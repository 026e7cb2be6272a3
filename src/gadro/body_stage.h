// The body stage: from vertices to panels in the frame of the run, with the generalised normals of all modes and the
// hydrostatics of every body.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// The first of two runs with extra modes is complete: it ends here, and is no failure.
inline constexpr Status first_run_done{1};

/// Works out the geometry of all bodies and takes or hands over their extra modes.
Status BDYSTG(Run& run);

}  // namespace gadro
