// Sums of the loads on the load files by condition: still water, and each wave and heading at each time step.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/structloads/load_cases.h"

namespace korva {

/// N and Nm, in the axes of the body. Of time steps only the real parts count.
class LoadSums {
public:
    Vec6 still;

    LoadSums() = default;
    explicit LoadSums(const LoadCases& cases)
        : waves_(cases.waves),
          steps_(cases.steps_or_one()),
          values_(std::size_t(cases.headings) * cases.waves * cases.steps_or_one()) {}

    Vec6c& at(const WaveCase& w) { return values_[index(w)]; }
    const Vec6c& at(const WaveCase& w) const { return values_[index(w)]; }

private:
    int waves_ = 0, steps_ = 1;
    std::vector<Vec6c> values_;

    std::size_t index(const WaveCase& w) const { return (std::size_t(w.heading) * waves_ + w.wave) * steps_ + w.step; }
};

/// What the members put on the load file.
struct MemberSums {
    LoadSums all;
    LoadSums moorings;         ///< the share of moorings and tension legs
    std::vector<Vec6c> pairs;  ///< second order, in the order of GETA4D
};

/// Number of the load case of a pair of waves, from its number by GETA4D.
int second_order_case(const LoadCases& cases, int pair);

/// Prints the sums of each load case, into Loadsum.lis when the loads are given at nodes, else into the print file.
Status LOASUM(const LoadCases& cases, const MemberSums& sums);

}  // namespace korva
