// Viscous roll damping of a ship: what the equations of motion take from it.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// For body 1, in store form.
struct ViscousRoll {
    int waves = 0;
    std::vector<real> BVISC;   ///< damping by wave, then heading: see damping()
    std::vector<real> GZCORR;  ///< for each heading the restoring at its roll amplitude over that of small angles
    real C44 = 0;              ///< roll restoring at small angles

    /// Both count from 0.
    real damping(int wave, int heading) const { return BVISC[std::size_t(heading) * waves + wave]; }
    /// What a large roll amplitude adds to the restoring.
    real added_restoring(int heading) const { return (GZCORR[heading] - 1) * C44; }
};

/// Finds both for the roll amplitudes of the input or, in the iteration on them, of the pass in hand.
Status ROLL(ViscousRoll& roll);

/// The righting arm over the heel angle.
struct RestoringCurve {
    std::vector<real> angles, arms;  ///< degrees, rising

    /// Whether it tells the restoring up to an amplitude in degrees.
    bool reaches(real amplitude) const;
};
/// The curve of the input; no points without one.
Status read_curve(RestoringCurve& curve);

/// The restoring that takes as much energy up to an amplitude in degrees as the righting arms do, over C44. 1 where the
/// curve doesn't reach, or is still straight.
real ROLGZC(const RestoringCurve& curve, real length, real amplitude, real C44);

}  // namespace korva
