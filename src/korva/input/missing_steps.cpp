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

Status RESMOR(bool, HydrostaticData&) { return missing("The restoring of the Morison model"); }

}  // namespace korva
