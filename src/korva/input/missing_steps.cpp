// The steps of the input that can't be done yet. Each says so and ends the run.
#include <string>

#include "frame/runtime/messages.h"
#include "korva/input/steps.h"

namespace korva {

namespace {

Status missing(const char* what) {
    frame::MSGPUT(std::string(what) + " is not available yet");
    frame::MSGUSE(-1);
    return {-1};
}

}  // namespace

Status MORDAT(Findings&) { return missing("The Morison model"); }
Status PANINF(Findings&) { return missing("The panel model"); }
Status ENVINF() { return missing("The free surface model"); }
Status OBSURF() { return missing("The surface of offbody points"); }
Status DUADAT(Findings&) { return missing("The dual model"); }
Status SECDAT(Findings&) { return missing("The section data"); }
Status MASDAT() { return missing("The mass model"); }
Status RESTDT() { return missing("The restoring data"); }
Status OFFDAT(Findings&) { return missing("The offbody point data"); }
Status CURDAT(Findings&) { return missing("The current data"); }
Status DIMGMA() { return missing("The scaling of body matrices"); }
Status LOADAT() { return missing("The load file data"); }
Status TRFMOR() { return missing("The Morison element store"); }
Status DATOUT(Findings&) { return missing("The input echo"); }
Status SWINIT() { return missing("The result file"); }

}  // namespace korva
