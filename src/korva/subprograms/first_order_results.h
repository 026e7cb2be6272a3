// Added mass, damping, exciting forces and motions, from the numeric files into the run data store and the results
// database.
#pragma once

#include "base/status.h"
#include "core/files/force_options.h"

namespace korva {

Status RW1MAT();                                   ///< .1: added mass and damping of all pairs of bodies
Status RW1MTK();                                   ///< the same of the tanks
Status RW1EXF(const core::ForceOptions& options);  ///< .3, else .2: exciting forces
/// .4: motions. Modes that the file doesn't have keep what korva has solved. With a current, .4U adds its share to
/// those of the results database.
Status RW1MOT(const core::ForceOptions& options);

}  // namespace korva
