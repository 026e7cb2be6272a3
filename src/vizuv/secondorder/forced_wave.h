// The wave of second order that two incident waves bring with them. It follows their sum or difference frequency with
// the sum or difference of their wave number vectors, and is no free wave.
#pragma once

#include "core/influence/influence.h"
#include "vizuv/secondorder/pairs.h"

namespace vizuv {

/// `amplitude` times the wave that core::INCWAV and core::INCVEL give for the other two.
struct ForcedWave {
    real amplitude = 0;
    core::Wave wave;
    core::Heading heading{};
};

/// The forced wave of a pair for the directions of its two waves.
ForcedWave forced_wave(const core::PotentialRun& model, const WavePair& pair, const HeadingPair& headings);

/// The forced wave on the panels: its potential, and minus its derivative along their normals. A column for each pair
/// of headings of each part of `plan`: heading pair + part * heading pairs. The lid inside the hull has none.
core::IncidentValues INCPT2(const core::PotentialRun& model, const core::SymmetryPlan& plan, const WavePair& pair);

}  // namespace vizuv
