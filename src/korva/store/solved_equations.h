// The equations of motion that MOTION has solved last, without the water around the panels. vizuv solves its own
// motions by them.
#pragma once

#include "core/files/equations_file.h"

namespace korva {

/// In store form, damping per radian of time over sqrt(g/L). Only waves with panel results have a case.
inline core::EquationsOfMotion solved_equations;

}  // namespace korva
