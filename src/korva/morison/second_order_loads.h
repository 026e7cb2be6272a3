// Sum-frequency loads of the second order on the parts of Morison members.
#pragma once

#include <cstddef>
#include <vector>

#include "base/fixed.h"

namespace korva {

struct SecondOrderLoads {
    int headings = 0, waves = 0;
    /// A table for each part, over rho g L and rho g L^2, for unit amplitudes. It grows with the square of the number
    /// of waves, so parts without such loads have an empty one.
    std::vector<std::vector<Vec6c>> CSUMLD;

    void resize(int headings_, int waves_, int parts) {
        headings = headings_, waves = waves_;
        CSUMLD.assign(std::size_t(parts), {});
    }
    /// Of two waves with their headings, on the part with this running number less one. All count from 0.
    Vec6c at(int heading1, int wave1, int heading2, int wave2, int part) const {
        return CSUMLD[part].empty() ? Vec6c{} : CSUMLD[part][place(heading1, wave1, heading2, wave2)];
    }
    /// The same for writing: gives the part its table.
    Vec6c& at(int heading1, int wave1, int heading2, int wave2, int part) {
        const std::size_t single = std::size_t(headings) * waves;
        if (CSUMLD[part].empty()) CSUMLD[part].resize(single * single);
        return CSUMLD[part][place(heading1, wave1, heading2, wave2)];
    }

private:
    std::size_t place(int heading1, int wave1, int heading2, int wave2) const {
        const std::size_t first = std::size_t(heading1) * waves + wave1, second = std::size_t(heading2) * waves + wave2;
        return first * headings * waves + second;
    }
};
inline SecondOrderLoads second_order_loads;

}  // namespace korva
