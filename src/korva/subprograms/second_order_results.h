// Results of pairs of waves, from the numeric files into the results database. A pair stands there under a reference
// that tells both headings and both frequencies.
//
// The files list a pair once, whichever wave comes first. With its waves changed over it has the same sum-frequency
// result and the complex conjugate of the difference-frequency one.
#pragma once

#include <array>
#include <map>
#include <string_view>

#include "base/status.h"
#include "core/files/force_options.h"
#include "korva/subprograms/numeric_results.h"

namespace korva {

/// Two waves of the run, each from its heading.
struct CasePair {
    ResultCase first, second;

    CasePair swapped() const { return {second, first}; }
};

/// The references of the results database. Those of single waves and headings come first.
class PairReferences {
public:
    /// Reads those that are there.
    Status read();
    /// Finds the reference of a pair, or makes one.
    Status RW2REF(const CasePair& pair, int& reference);

private:
    using Values = std::array<real, 4>;  ///< both headings, then both frequencies
    int single_ = 0;
    std::map<Values, int> pairs_;
    std::array<std::map<real, int>, 4> numbers_;  ///< of each value, among those of its kind
};

/// Writes a second-order record of forces or motions, whose word 1 tells its length.
Status RW2STO(std::string_view group, std::span<const real> record);

/// Forces (.11, .12) or motions (.16) into W2EXFSUM, W2EXFDIF, W2MOTSUM or W2MOTDIF.
Status RW2QTF(core::Numeric kind, std::string_view group, PairReferences& references);
/// Difference-frequency forces of each wave with itself: the mean drift (.9).
Status RW2DFF(PairReferences& references);
/// The mean motions of second order, which are 0.
Status RW2DFM(PairReferences& references);
/// Pressures on the hull panels (.13) into W2PANSUM or W2PANDIF.
Status RW2PAN(core::Numeric kind, std::string_view group);

/// Whether the forces of a run are those of the direct method; else they are those of the indirect one.
bool uses_direct_force(const core::ForceOptions& options);
/// All second-order results that a run has been asked for.
Status read_second_order(const core::ForceOptions& options);

}  // namespace korva
