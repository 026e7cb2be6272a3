// The size up to which korva takes a value for 0.
#pragma once

#include <limits>

#include "base/fixed.h"

namespace korva {

/// Half the distance from 1 to the next real, in whatever unit the value has.
inline constexpr real negligible = std::numeric_limits<real>::epsilon() / 2;

}  // namespace korva
