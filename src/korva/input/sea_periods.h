// The periods of a wave spectrum: the input has one, later steps need the other.
#pragma once

#include "base/fixed.h"
#include "base/status.h"
#include "numerics/spectra.h"

namespace korva {

/// Peak period of a JONSWAP spectrum from the zero-upcrossing one, and back, by its gamma and sigmas. -1: gamma was
/// below 1, and is 1 now.
Status TPFTZ(real tz, numerics::WaveSpectrum& jonswap, real& tp);
Status TZFTP(real tp, numerics::WaveSpectrum& jonswap, real& tz);

}  // namespace korva
