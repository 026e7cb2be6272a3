// Random numbers that are the same on every machine: each standard library has distributions of its own, but all have
// the same generators.
#pragma once

#include <random>

#include "base/fixed.h"

/// Between -1 and 1.
inline real any_number(std::minstd_rand& random) { return real(random() - 1) / (1 << 30) - 1; }
