#include "korva/motions/roll_damping.h"

#include "frame/runtime/messages.h"

namespace korva {

Status ROLL(ViscousRoll&) {
    frame::MSGPUT("Viscous roll damping is not available yet");
    frame::MSGUSE(-1);
    return {-1};
}

}  // namespace korva
