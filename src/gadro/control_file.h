// The potential control file (POT): what is solved, how, and for which waves.
//
//     title                            each item begins on a new line and may run over several
//     I2ND
//     ISOR                             what config.zeb gives is left out here
//     IRR
//     depth, x, y, z and rotation of body 1
//     IQUAD, ILOG, IDIAG
//     IRAD, IDIFF
//     six mode indices
//     number of periods, the periods
//     number of headings, the headings
#pragma once

#include "gadro/configuration.h"
#include "gadro/run.h"

namespace gadro {

/// Reads the file, or takes from `config` what that gives. Depth, place and periods are left as they stand there; only
/// the periods are known of the waves.
Status RDPOT(const Configuration& config, Run& run);

/// Where all modes are asked for, the radiation and the diffraction problem are solved wholly.
void solve_wholly_if_all_modes(Run& run);

}  // namespace gadro
