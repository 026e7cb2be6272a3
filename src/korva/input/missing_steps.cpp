// The steps of the input that can't be done yet. Each says so and ends the run; those that move records do so only when
// the input has some.
#include <string>

#include "frame/runtime/messages.h"
#include "korva/input/panel_generator.h"
#include "korva/input/restoring_input.h"
#include "korva/input/transfer.h"

namespace korva {

namespace {

Status missing(const char* what) {
    frame::MSGPUT(std::string(what) + " is not available yet");
    frame::MSGUSE(-1);
    return {-1};
}

}  // namespace

Status ENVINF() { return missing("The free surface model"); }
Status OBSURF() { return missing("The surface of offbody points"); }
Status SECDAT(Findings&) { return missing("The section data"); }
Status OFFDAT(Findings&) { return missing("The offbody point data"); }
Status CURDAT(Findings&) { return missing("The current data"); }

Status TRFOBP() { return count(Card::korvaD2) > 0 ? missing("The transfer of offbody points") : Status{}; }
Status TRFHRS() { return count(Card::HYDRESLT) > 0 ? missing("The transfer of panel results") : Status{}; }
Status TRF2ND() { return count(Card::HYD2POTT) > 0 ? missing("The transfer of second-order data") : Status{}; }
Status TRFWDD() { return missing("The transfer of the free surface"); }

Status RESMOR(bool, HydrostaticData&) { return missing("The restoring of the Morison model"); }

}  // namespace korva
