// The pairs of waves that the second order is computed for.
#pragma once

#include <string>
#include <vector>

#include "base/status.h"
#include "core/potential_run.h"
#include "vizuv/results.h"

namespace vizuv {

/// Two periods whose waves meet, and the wave of second order that they give.
struct WavePair {
    PairKind kind = PairKind::sum;
    int first = 0, second = 0;            ///< periods of the potential file; of a difference `first` is the shorter one
    core::Wave wave{};                    ///< at the sum or difference frequency, with the wave number of a free wave
    std::vector<HeadingPair> headings{};  ///< of the first and of the second wave
};

/// Pairs of one frequency, by their places in the list.
struct PairGroup {
    core::Wave wave;  ///< stands for those of all: they differ by rounding alone
    std::vector<int> pairs;
};

/// What the second-order control file asks for. The indices are 1 for all modes, 0 for some, -1 for none.
struct SecondOrder {
    std::string title;
    int irad2 = -1;                                      ///< radiation that is wanted, for motions
    int solved_radiation = -1, solved_diffraction = -1;  ///< what the pairs must solve
    std::vector<int> mode_code;                          ///< for core::SYMSET, six modes a body
    std::vector<WavePair> pairs;                         ///< of sum frequencies, then of difference frequencies
};

/// Reads the second-order control file `name`. `level` is that of Options::second_order().
Status RDPT2(const std::string& name, const core::PotentialRun& model, int level, SecondOrder& wanted);

/// Puts pairs of one frequency together, at most `most` in a group. They stand less than `reach` apart in the list:
/// when the groups are done one by one, no more pairs wait for those before them.
std::vector<PairGroup> by_frequency(const core::PotentialRun& model, const std::vector<WavePair>& pairs, int reach,
                                    int most);

/// The wave of period `T2` with the wave number that free waves have at the depth of the run. A period below 0 stands
/// for the difference of two equal frequencies.
core::Wave PT2WVN(const core::PotentialRun& model, real T2);

}  // namespace vizuv
