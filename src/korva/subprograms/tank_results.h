// What the runs of the tanks have given: added mass, damping and pressures of the liquid, for each tank as `gadro` and
// `vizuv` see it, with the density of water and about the middle of its surface.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "korva/store/tanks.h"

namespace korva {

struct TankResults {
    int waves = 0, headings = 0;
    std::vector<Mat6> TNKAMT, TNKDMT;  ///< added mass and damping by wave, then tank; empty without tanks

    /// TPRDYN: complex pressures of the panels, see pressures(). The image runs fastest, then tank, heading, wave.
    std::vector<std::vector<cplx>> TPRDYN;

    /// All indices count from 0. A tank that is switched off has no results.
    std::size_t at(int tank, int wave) const { return std::size_t(tank) * waves + wave; }
    std::vector<cplx>& pressures(int image, int tank, int wave, int heading) {
        return TPRDYN[((std::size_t(wave) * headings + heading) * tanks.size() + tank) * 4 + image];
    }

    void resize(int number_of_waves, int number_of_headings) {
        waves = number_of_waves;
        headings = number_of_headings;
        TNKAMT.assign(tanks.size() * waves, {});
        TNKDMT.assign(tanks.size() * waves, {});
        TPRDYN.assign(tanks.size() * waves * headings * 4, {});
    }
};
inline TankResults tank_results;

}  // namespace korva
