// The solution of all periods. What doesn't depend on the frequency is integrated once; each period completes the
// equations, solves them for the potentials and, with ISOR = 1, for source strengths and velocities.
#pragma once

#include "core/equations/equations.h"
#include "core/influence/influence.h"
#include "gadro/run.h"

namespace gadro {

/// Solves every period of the run and stores the solutions one after the other. Fills in the wave numbers at the depth.
Status solve_periods(Run& run, records::File& periods);

/// Right-hand sides of the source equations from the potentials of a period. On the hull they are the normal velocities
/// of the modes and, with opposite sign, of the incident wave; on the lid -K times the potential, without that of the
/// incident wave, where its strip begins.
void RHSSRC(const core::PotentialRun& model, const core::Wave& wave, const core::IncidentValues& incident,
            core::PeriodSolutions& solutions);

/// Tells the screen, the log and the echo that a period is solved, and in how many iterations. `sources` are those of
/// the source equations, if there are any.
void PRGLIN(const core::Wave& wave, core::Iterations potentials, const core::Iterations* sources, Run& run);

}  // namespace gadro
