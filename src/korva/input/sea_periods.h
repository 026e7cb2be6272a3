// The periods of a wave spectrum: the input has one, later steps need the other.
#pragma once

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// Peak period of a JONSWAP spectrum from the zero-upcrossing one, and back. -1: gamma was below 1, and is 1 now.
Status TPFTZ(real tz, real& gamma, real& tp);
Status TZFTP(real tp, real& gamma, real& tz);

}  // namespace korva
