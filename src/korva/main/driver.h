// The driver: one analysis as a sequence of timed steps, chosen by the options that the input step has set.
#pragma once

#include <functional>

#include "base/status.h"
#include "korva/subprograms/potential_runs.h"

namespace korva {

/// The steps, under the names that the timing table gives them. A negative status ends the run, 10 halts it on request.
struct Steps {
    using Step = std::function<Status()>;
    using Test = std::function<Status(bool& answer)>;

    Step DATGEN;  ///< input; a positive status is the number of errors found
    std::function<Status(PotentialStep)> POTNSL;
    Step SAVPOT;  ///< saves the potentials
    Step FORMOR;  ///< Morison loads
    Step MSLADM;  ///< linearised drag
    Step COMBIN;  ///< sum of all matrices and forces
    Step MOTION;  ///< equations of motion
    Test AMPCHK;  ///< whether the linearisation has ended, converged or not
    Test AMPCH3;  ///< whether that of a quadratic roll damping has converged
    Step FORPOT;  ///< second forces and panel results
    Step SLX9K4;  ///< loads in sections of the panel model
    Step MORWET;  ///< loads on members
    Step TLOADS;  ///< sum of the panel loads
    Step OUTPUT;  ///< result tables
    Step LFX9K4;  ///< load files
    Step SWX9K4;  ///< result file
    Step WMCLEA;  ///< removes the work files of the child programs
};

/// The steps of korva.
Steps analysis_steps();

/// Runs an analysis and prints how it ended. -1 after errors, also those that a data check finds.
Status MNX9K4(const Steps& steps);

}  // namespace korva
