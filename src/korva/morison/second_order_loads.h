// Sum-frequency loads of the second order on the parts of Morison members.
#pragma once

#include <cstddef>
#include <vector>

#include "base/fixed.h"

namespace korva {

struct SecondOrderLoads {
    int headings = 0, waves = 0, parts = 0;
    std::vector<Vec6c> CSUMLD;  ///< over rho g L and rho g L^2, for unit amplitudes; see at()

    void resize(int headings_, int waves_, int parts_) {
        headings = headings_, waves = waves_, parts = parts_;
        const std::size_t single = std::size_t(headings) * waves;
        CSUMLD.assign(single * single * parts, {});
    }
    /// Of two waves with their headings, on the part with this running number less one. All count from 0.
    Vec6c& at(int heading1, int wave1, int heading2, int wave2, int part) {
        const std::size_t first = std::size_t(heading1) * waves + wave1, second = std::size_t(heading2) * waves + wave2;
        return CSUMLD[(first * headings * waves + second) * parts + part];
    }
};
inline SecondOrderLoads second_order_loads;

}  // namespace korva
