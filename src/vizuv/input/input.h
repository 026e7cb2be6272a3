// The input of vizuv: config.zeb, fnames.zeb, the force control file, and the potential file up to its first period.
// Every failure has its message in the run log.
#pragma once

#include <string>
#include <vector>

#include "vizuv/run.h"

namespace vizuv {

/// Settings from a file of lines KEY=value. What is missing or can't be read keeps its default.
Settings RDCONF(const std::string& file);

/// Finds the names of the run's files, from the file-name list or from the user, and opens the files.
Status RDFNAM(const std::string& list, Run& run);

/// Reads the force control file: fills `control` and, with the bodies' mass and weight, `motion`.
Status RDFRC(records::File& file, const core::PotentialRun& model, Control& control, MotionMatrices& motion);

/// First input stage: settings, files, and the counts of the potential file.
Status FINPT1(Run& run);

/// Second input stage: the rest of the potential file up to its first period, and the control file.
Status INSTG2(Run& run);

/// One objection to the options.
struct OptionFault {
    std::string text;
    int value = 0;  ///< follows the text unless it is 0
    bool error = true;
};

/// What the options are checked against besides the potential file and the control file.
struct OptionLimits {
    int headings = 0;
    int max_rows = 0;
    int second_order_radiation = -1;  ///< IRAD2 of the second-order control file
};

/// Checks the options against their legal values, each other and what the run has for them. Finds all faults.
std::vector<OptionFault> OPTCHK(const core::PotentialRun& model, const Control& control, const OptionLimits& limits);

}  // namespace vizuv
