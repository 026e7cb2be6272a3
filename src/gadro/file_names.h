// Names of the files of a run. The list fnames.zeb gives those of the input, or else the user; the names of the output
// follow from them.
#pragma once

#include <string>

#include "base/status.h"
#include "gadro/run.h"

namespace gadro {

/// Names the geometry file, the potential control file and the potential file, and removes an old potential file: a run
/// that stops must not leave the potentials of another.
Status RDFNAM(const std::string& list, Run& run);

/// Names what belongs to each body after its geometry file. Bodies whose files would share a name get _1, _2 ... behind
/// it.
void name_body_files(std::vector<BodyFiles>& files);

/// Reports an output file that would overwrite a geometry or control file of the run.
Status check_output(const Run& run, const std::string& output);

}  // namespace gadro
