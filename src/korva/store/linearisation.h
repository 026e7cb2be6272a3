// What the drag linearisation and the equations of motion share. Drag grows with the square of the speed; it is
// replaced by a linear damping about the motions found so far, and the motions are solved again until both agree.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "korva/store/options.h"

namespace korva {

/// What the drag is linearised about, Integer::drag_linearisation.
enum class DragMode {
    none = 0,  ///< the drag amplitude of the run
    regular_waves = 1,
    sea = 2,
    quadratic_roll = 3,  ///< a global damping of roll in a sea
};
inline DragMode drag_mode() { return DragMode(INTCOM(Integer::drag_linearisation)); }
/// Whether drag on members, or the roll damping from the hull's shape, is found anew for the motions of each pass.
inline bool drag_follows_motions(DragMode mode = drag_mode()) {
    return mode == DragMode::regular_waves || mode == DragMode::sea;
}

/// Linearised drag of the Morison model. A table that is empty means no linearised drag of that kind.
struct LinearisedDrag {
    bool short_crested = false;  ///< all headings are one sea

    std::vector<Mat6> BDRAGF;  ///< damping for each wave and heading (regular waves), see at()
    std::vector<Mat6> BDRAGH;  ///< for each heading (one sea a heading)
    std::vector<Mat6> BDRAGS;  ///< one matrix (a short-crested sea)

    // The factor c of each part of a member, by its running number: its drag is taken as 1/2 rho AREA c CD v.
    std::vector<real> CDLINF;  ///< by part, then wave, then heading
    std::vector<real> CDLINH;  ///< by part, then heading
    std::vector<real> CDLINS;  ///< by part

    int waves = 0, headings = 0, parts = 0;

    /// Place in BDRAGF; waves and headings count from 0.
    std::size_t at(int wave, int heading) const { return std::size_t(wave) + std::size_t(heading) * waves; }

    /// The factor c of a part (running number from 1) in a wave and heading; 0 without linearised drag.
    real factor(int part, int wave, int heading) const {
        const std::size_t i = std::size_t(part) - 1, n = std::size_t(parts);
        if (!CDLINF.empty()) return CDLINF[i + n * at(wave, heading)];
        if (!CDLINH.empty()) return CDLINH[i + n * heading];
        return CDLINS.empty() ? 0 : CDLINS[i];
    }
};
inline LinearisedDrag linearised_drag;

/// The linearisation of a global quadratic roll damping. Headings count from 0.
struct RollLinearisation {
    real CQIN = 0;             ///< the coefficient of the input
    real CQACT = 0;            ///< the same, dimensional
    std::vector<real> BEQRD;   ///< equivalent linear damping of each heading, dimensional, over (180/pi)^2
    std::vector<real> BNDRD;   ///< as the equations of motion add it
    std::vector<real> BPRVRD;  ///< of the last pass that had not converged
    std::vector<bool> LCNVRD;  ///< whether a heading has converged
    int NITRD = 0;             ///< passes so far
    int limit = 0;             ///< the most passes that AMPCH3 allows
};
inline RollLinearisation RDQCOM;

}  // namespace korva
