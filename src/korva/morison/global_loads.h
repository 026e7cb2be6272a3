// The Morison step: what the members give to the equations of motion.
#pragma once

#include "base/status.h"

namespace korva {

/// Loads of the Morison model, as matrices and complex amplitudes or as forces in time steps.
Status FORMOR();

/// Added mass, linear damping, and exciting forces for each wave and heading.
Status MORMFG();

}  // namespace korva
