// The iteration on the roll amplitude: viscous damping depends on it, and it on the damping.
#pragma once

#include <vector>

#include "base/fixed.h"

namespace korva {

struct RollHistory {
    std::vector<std::vector<real>> THMD;  ///< degrees: for each pass the amplitude of each heading that it takes
    int ICNT = 0;                         ///< pass in hand, from 1; 0 without iteration
    int main_heading = 0;                 ///< of a short-crested sea, from 1

    /// Whether the iteration has amplitudes of its own yet, and those of the pass in hand.
    bool has_amplitudes() const { return ICNT > 0 && int(THMD.size()) >= ICNT; }
    const std::vector<real>& amplitudes() const { return THMD[ICNT - 1]; }
};
inline RollHistory ROLHIS;

}  // namespace korva
