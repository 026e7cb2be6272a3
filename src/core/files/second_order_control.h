// The second-order control file (PT2): which second-order potentials vizuv solves, and for which pairs of waves.
//
//     title                            numbers are in free form, each line below begins on a new one
//     IRAD2, IDIF2                     for each body
//     its six mode indices, 1 or 0
//     IXSUM, IXDIF                     0 no pairs, 1 those that follow, 2 all pairs
//     number of sum pairs              with IXSUM = 1 only
//         wave, wave, number of pairs of headings
//         heading, heading             for each
//     number of difference pairs       with IXDIF = 1 only, and its pairs as above
//
// Waves and headings are numbered as in the potential file, from 1.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/status.h"
#include "records/file.h"

namespace core {

struct SecondOrderControl {
    struct Body {
        int irad = 0, idiff = 0;  ///< IRAD2, IDIF2: -1 not solved, 0 for the modes that are asked for, 1 for all six,
                                  ///< whatever the indices say. With planes of symmetry pressures and elevations at
                                  ///< second order (.13 to .15) need IDIF2 = 1: with 0 parts of them are left out
        std::array<int, 6> modes{1, 1, 1, 1, 1, 1};
    };
    /// Two waves, and the headings from which they come.
    struct Pair {
        int first = 1, second = 1;
        std::vector<std::array<int, 2>> headings{};
    };

    std::string title;
    std::vector<Body> bodies{};
    std::vector<Pair> sum{}, difference{};           ///< an empty list asks for none
    bool all_sums = false, all_differences = false;  ///< written in place of a list
};

/// Fills a file that the caller opens and closes; a line that could not be written tells at the close.
void write_second_order_control(records::File& file, const SecondOrderControl& control);

/// Reads a file for as many bodies as `control` has; "all pairs" become a list of them. `waves` and `headings` tell how
/// many there are. The first thing that is wrong is reported.
Status read_second_order_control(records::File& file, int waves, int headings, SecondOrderControl& control);

}  // namespace core
