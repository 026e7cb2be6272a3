// Sums of the loads on the load files by condition: still water, and each wave and heading at each time step.
#pragma once

#include <array>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/structloads/load_cases.h"
#include "records/file.h"

namespace korva {

/// N and Nm, in the axes of the body.
class LoadSums {
public:
    Vec6 still;

    LoadSums() = default;
    /// A wave may have several values: those of its time steps, or of its symmetry conditions.
    LoadSums(int waves, int headings, int of_wave)
        : waves_(waves), of_wave_(of_wave), values_(std::size_t(waves) * headings * of_wave) {}

    Vec6c& at(const WaveCase& w, int i = 0) { return values_[index(w, i)]; }
    const Vec6c& at(const WaveCase& w, int i = 0) const { return values_[index(w, i)]; }

private:
    int waves_ = 0, of_wave_ = 1;
    std::vector<Vec6c> values_;

    std::size_t index(const WaveCase& w, int i) const {
        return (std::size_t(w.heading) * waves_ + w.wave) * of_wave_ + i;
    }
};

/// A wave as the reports tell it.
struct WaveLine {
    real heading, length, omega, frequency, period;
    explicit WaveLine(const WaveCase& at);

    static void explain(records::File& file);  ///< what its columns mean
};

/// What the members put on the load file.
struct MemberSums {
    MemberSums() = default;
    explicit MemberSums(const LoadCases& c) : all(c.waves, c.headings, c.steps_or_one()), moorings(all) {}

    LoadSums all;
    LoadSums moorings;         ///< the share of moorings and tension legs
    std::vector<Vec6c> pairs;  ///< second order, see place_of_pair
};

// Of a pair of waves, from its number by PAIRIX:

/// Number of its load case.
inline int second_order_case(const LoadCases& cases, int pair) { return cases.number(cases.dynamic, 0) - 1 + pair; }
/// Its place in MemberSums::pairs.
inline std::size_t place_of_pair(const LoadCases& cases, int pair) {
    return std::size_t(pair - 1 - cases.headings * cases.waves);
}

/// Prints the sums of each load case, into Loadsum.lis when the loads are given at nodes, else into the print file.
Status LOASUM(const LoadCases& cases, const MemberSums& sums);

}  // namespace korva
