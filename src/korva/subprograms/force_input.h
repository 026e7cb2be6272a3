// The input of vizuv: which results it computes, the mass and restoring of the bodies, the motions that korva has
// solved, and the pairs of waves of the second order.
#pragma once

#include "base/status.h"
#include "core/files/force_options.h"
#include "korva/subprograms/run_parameters.h"
#include "records/file.h"

namespace korva {

/// Writes all files that vizuv reads in a run, for the hull and for each tank that takes part. -20: one can't be
/// opened; -11: one has no contents.
Status WWPFOR(ForceRun run, const core::ForceOptions& hull, const core::ForceOptions& tank);

/// What a run asks vizuv for. Nothing: it need not be started.
core::ForceOptions choose_options(ForceRun run);
/// The same for tanks. They answer to radiation and to motions alone.
core::ForceOptions tank_options(ForceRun run);
/// Whether a run with results of the second order needs its potentials.
bool solves_second_potential();

// Each fills a file that the caller opens and closes. Tanks count from 0.

/// The force control file. With several bodies their matrices go to files of their own.
Status WW2FRC(records::File& file, ForceRun run, const core::ForceOptions& options);
Status WW2FRC_TNK(records::File& file, ForceRun run, const core::ForceOptions& options);

/// The motions of the hull, or of the liquid's surface in a tank.
Status WW2RAO(records::File& file);
Status WW2RAO(records::File& file, int tank);

/// Which second-order potentials are solved, and for which pairs of waves.
Status WW2PT2(records::File& file);

}  // namespace korva
