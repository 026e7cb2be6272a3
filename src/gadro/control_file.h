// Reads the potential control file; core/files/potential_control.h shows it.
#pragma once

#include "core/files/potential_control.h"
#include "gadro/configuration.h"
#include "gadro/run.h"

namespace gadro {

/// Reads the file, or takes from `config` what that gives.
Status RDPOT(const std::string& name, const Configuration& config, core::PotentialControl& control);

/// Sets what is solved, and how: all but lengths and periods, which need the scale of the panel file.
void set_problem(const Configuration& config, const core::PotentialControl& control, Run& run);

/// Where all modes are asked for, the radiation and the diffraction problem are solved wholly.
void solve_wholly_if_all_modes(Run& run);

}  // namespace gadro
