// Second-order sum-frequency loads on the members that panels stand for. Load files read them.
#pragma once

#include <vector>

#include "base/fixed.h"

namespace korva {

/// Forces and moments in store form for a pair of waves, over the square of the unit amplitude. Only parts with panels
/// have a table: it grows with the square of the number of waves.
struct SumLoads {
    int waves = 0, headings = 0;
    std::vector<std::vector<Vec6c>> of_part;  ///< by running number from 0

    /// All count from 0.
    std::size_t at(int heading_1, int wave_1, int heading_2, int wave_2) const {
        const std::size_t first = std::size_t(heading_1) * waves + wave_1;
        return (first * headings + heading_2) * waves + wave_2;
    }
};
inline SumLoads CSUMLD;

}  // namespace korva
