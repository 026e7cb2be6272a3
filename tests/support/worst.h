// The largest error of many.
#pragma once

#include <cmath>

/// Raises `worst` to `error`. A NaN stays, so that no limit is kept; std::max would forget it.
template <class T>
void keep_worst(T& worst, T error) {
    if (!std::isnan(worst) && !(error <= worst)) worst = error;
}
