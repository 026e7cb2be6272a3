// Reads the potential control file; core/files/potential_control.h shows it.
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
