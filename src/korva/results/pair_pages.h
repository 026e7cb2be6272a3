// Tables of the second order: like those of pages.h, but under a header for a pair of waves.
#pragma once

#include <array>
#include <span>

#include "base/fixed.h"
#include "korva/results/pages.h"

namespace korva {

/// Two waves meet at the sum of their frequencies and at the difference.
enum class PairKind { sum, difference };

struct PairPage {
    int section = 0;
    int lines = 0;  ///< printed so far; below 0 the first header stays on the page of the section's heading
    PairKind kind = PairKind::sum;
    Next next = Next::new_page;

    std::array<int, 2> waves{}, headings{};   ///< their numbers
    std::array<real, 2> periods{}, angles{};  ///< seconds, degrees

    std::array<int, 2> last_waves{}, last_headings{};  ///< in the last header of PRROW2
};

enum class PairHeader { framed, continued };

/// Prints a header. A framed one names a new pair.
void PRHED2(PairPage& page, PairHeader header);

/// Prints a row, with header, title and columns where they are due.
void PRROW2(PairPage& page, const Table& table, std::span<const int> integers, std::span<const real> reals);

}  // namespace korva
