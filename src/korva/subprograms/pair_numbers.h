// Numbers of the pairs of waves of the second order. They follow those of the single waves and headings, so that load
// cases of both orders share one numbering.
#pragma once

#include "korva/store/options.h"
#include "korva/subprograms/result_cases.h"

namespace korva {

/// Number of a pair, from 1, in a run with so many waves and headings.
constexpr int PAIRIX(ResultCase first, ResultCase second, int waves, int headings) {
    const int single = waves * headings;
    const int heading_pair = (first.heading - 1) * headings + second.heading - 1;
    return single + (heading_pair * waves + first.wave - 1) * waves + second.wave;
}

/// The same for the waves and headings of this run.
inline int GETA4D(ResultCase first, ResultCase second) {
    return PAIRIX(first, second, int(ARRCOM(RealRow::frequencies).size()), int(ARRCOM(RealRow::headings).size()));
}

/// Number of a mirror image of the hull in the second-order pressures of the results database, which goes round the
/// hull the other way than the positions of hull_panels.h. Both count from 1.
constexpr int result_image(int position, int positions) {
    constexpr int of_four[] = {1, 4, 3, 2};
    return positions == 4 ? of_four[position - 1] : position;
}

}  // namespace korva
