// The potential control file (POT): what gadro solves, how, and for which waves.
//
//     title                            each item begins on a new line and may run over several
//     I2ND
//     ISOR                             what config.zeb gives is left out
//     IRR
//     depth, x, y, z and rotation of body 1
//     IQUAD, ILOG, IDIAG
//     IRAD, IDIFF
//     six mode indices
//     number of periods, the periods
//     number of headings, the headings
//
// The reader stands in gadro, which reports what is wrong with each item.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/fixed.h"
#include "records/file.h"

namespace core {

/// Lengths are in the unit of the panels, periods in seconds, angles in degrees. Period 0 is infinite frequency, one
/// below 0 zero frequency: these need a run of their own, with IDIFF at -1 and ILOG at 0. A heading is where waves
/// travel to, from x towards y.
struct PotentialControl {
    /// `irr` of a tank filled to its roof, less the number of the panel at which the potential is 0. Its panels run
    /// counter-clockwise seen from inside.
    static constexpr int tank = 10;

    std::string title;
    int i2nd = 0;  ///< 1: the solutions serve the second order
    int isor = 0;  ///< 1: source strengths and velocities besides the potentials
    int irr = 0;   ///< irregular frequencies: 0 left in, 1 the panels close the waterplane, 2 gadro does, 3 the same in
                   ///< strips
    real depth = -1;  ///< not above 0: infinite
    Vec3 position{};  ///< of body 1
    real rotation = 0;
    int iquad = 0;            ///< 1: waves are integrated over four points of a panel, not taken at its centre
    int ilog = 0;             ///< 1: exact integrals near the free surface; irr above 0 needs them
    int idiag = 0;            ///< 1: its diagonal, not its area, tells how near a panel is
    int irad = 0, idiff = 0;  ///< -1 the problem is not solved, 0 for the modes that are asked for, 1 for all six,
                              ///< whatever the indices say. A body that is held in some needs IRAD at 0; with planes of
                              ///< symmetry its pressures, velocities and drift need IDIFF at 1
    std::array<int, 6> modes{1, 1, 1, 1, 1, 1};
    std::vector<real> periods{}, headings{};
};

/// Fills a file that the caller opens and closes; a line that could not be written tells at the close.
void write_potential_control(records::File& file, const PotentialControl& control);

}  // namespace core
