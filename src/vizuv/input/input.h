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

/// Finds the name of the second-order control file, from the file-name list or from the user.
Status RDPT2N(const std::string& list, std::string& name);

/// The options of a force control file that stands at its beginning, and stays there; none when they can't be read.
Options wanted_results(records::File& file);

/// Reads the force control file: fills `control` and, with the bodies' mass and weight, `motion`.
Status RDFRC(records::File& file, const core::PotentialRun& model, Control& control, MotionMatrices& motion);

/// Mass and weight of a body that is given by its radii of gyration. It floats freely: as heavy as the water that it
/// displaces, with its centre of gravity above or below the centre of buoyancy.
void MASSRG(const core::PotentialRun& model, std::size_t body, const BodyMass& mass, MotionMatrices& motion);

/// Makes the matrices of the bodies `first` to `last` non-dimensional and adds the weight of these bodies.
void SCLEXT(const core::PotentialRun& model, const Control& control, std::size_t first, std::size_t last,
            MotionMatrices& motion);

/// First input stage: settings, files, and the counts of the potential file.
Status FINPT1(Run& run);

/// Second input stage: the rest of the potential file up to its first period, and the control file.
Status INSTG2(Run& run);

/// One objection to the options.
struct OptionFault {
    std::string text;
    int value = 0;  ///< follows the text unless it is 0
    bool error = true;

    friend bool operator==(const OptionFault&, const OptionFault&) = default;
};

/// What the options are checked against besides the potential file and the control file.
struct OptionLimits {
    int headings = 0;                            ///< of the results
    int max_rows = 0;                            ///< MAXSCR
    int second_order_radiation = -1;             ///< IRAD2 of the second-order control file
    const core::SurfaceGrid* surface = nullptr;  ///< around the hull, if there is any
};

/// Checks the options against their legal values, each other and what the run has for them. Finds all faults.
std::vector<OptionFault> OPTCHK(const core::PotentialRun& model, const Control& control, const OptionLimits& limits);

/// OPTCHK for a run whose input is complete: reports all that it finds, and fails when that holds an error.
Status check_options(const Run& run);

/// Second order needs open water and potentials that were solved for it.
Status second_order_possible(const core::PotentialRun& model, const Options& options);

}  // namespace vizuv
