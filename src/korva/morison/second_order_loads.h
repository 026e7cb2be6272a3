// Sum-frequency loads of the second order on the parts of Morison members.
#pragma once

#include <cstddef>
#include <vector>

#include "base/fixed.h"

namespace korva {

struct SecondOrderLoads {
    int waves = 0, headings = 0;
    /// A table for each part, over rho g L and rho g L^2, for unit amplitudes. It grows with the square of the number
    /// of waves, so parts without such loads have an empty one.
    std::vector<std::vector<Vec6c>> CSUMLD;

    void resize(int waves_, int headings_, int parts) {
        waves = waves_, headings = headings_;
        CSUMLD.assign(std::size_t(parts), {});
    }
    /// Of two waves with their headings, on the part with this running number less one. All count from 0.
    Vec6c at(int wave1, int heading1, int wave2, int heading2, int part) const {
        return CSUMLD[part].empty() ? Vec6c{} : CSUMLD[part][place(wave1, heading1, wave2, heading2)];
    }
    /// The same for writing: gives the part its table.
    Vec6c& at(int wave1, int heading1, int wave2, int heading2, int part) {
        const std::size_t single = std::size_t(headings) * waves;
        if (CSUMLD[part].empty()) CSUMLD[part].resize(single * single);
        return CSUMLD[part][place(wave1, heading1, wave2, heading2)];
    }

private:
    std::size_t place(int wave1, int heading1, int wave2, int heading2) const {
        const std::size_t first = std::size_t(heading1) * waves + wave1, second = std::size_t(heading2) * waves + wave2;
        return first * headings * waves + second;
    }
};
inline SecondOrderLoads second_order_loads;

}  // namespace korva
