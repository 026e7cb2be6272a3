// Random numbers that are the same on every machine: each standard library has distributions of its own, but all have
// the same generators.
#pragma once

#include <random>

#include "base/fixed.h"

/// From 0 to 1.
inline real any_share(std::minstd_rand& random) { return real(random() - 1) / (1u << 31); }

/// From -1 to 1.
inline real any_number(std::minstd_rand& random) { return 2 * any_share(random) - 1; }
