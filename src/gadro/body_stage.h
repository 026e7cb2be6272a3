// The body stage: from vertices to panels in the frame of the run, with the generalised normals of all modes and the
// hydrostatics of every body.
#pragma once

#include "gadro/run.h"

namespace gadro {

/// Works out the geometry of all bodies and takes or hands over their extra modes. The first of two runs ends here.
Status BDYSTG(Run& run);

}  // namespace gadro
