// Numbers of the pairs of waves of the second order. They follow those of the single waves and headings, so that load
// cases of both orders share one numbering.
#pragma once

#include "korva/store/options.h"

namespace korva {

/// Number of the pair (wave1 from heading1, wave2 from heading2) in a run with so many headings and waves. All count
/// from 1.
constexpr int PAIRIX(int heading1, int heading2, int wave1, int wave2, int headings, int waves) {
    const int single = waves * headings;
    const int heading_pair = (heading1 - 1) * headings + heading2 - 1;
    return single + (heading_pair * waves + wave1 - 1) * waves + wave2;
}

/// The same for the waves and headings of this run.
inline int GETA4D(int heading1, int heading2, int wave1, int wave2) {
    return PAIRIX(heading1, heading2, wave1, wave2, int(ARRCOM(RealRow::headings).size()),
                  int(ARRCOM(RealRow::frequencies).size()));
}

/// Number of a mirror image of the hull in the second-order pressures of the results database, which goes round the
/// hull the other way than the positions of hull_panels.h. Both count from 1.
constexpr int result_image(int position, int positions) {
    constexpr int of_four[] = {1, 4, 3, 2};
    return positions == 4 ? of_four[position - 1] : position;
}

}  // namespace korva
