// Which routine does each step of the driver. What isn't built yet stands here as `missing`.
#include "frame/runtime/messages.h"
#include "korva/main/driver.h"

namespace korva {

namespace {

Status missing() {
    frame::MSGPUT("The analysis steps are not available yet");
    frame::MSGUSE(-1);
    return {-1};
}

}  // namespace

Steps analysis_steps() {
    return {.DATGEN = missing,
            .POTNSL = [](int) { return missing(); },
            .SAVPOT = missing,
            .FORMOR = missing,
            .MSLADM = missing,
            .COMBIN = missing,
            .MOTION = missing,
            .AMPCHK = [](bool&) { return missing(); },
            .AMPCH3 = [](bool&) { return missing(); },
            .FORPOT = missing,
            .MORWET = missing,
            .TLOADS = missing,
            .OUTPUT = missing,
            .LFX9K4 = missing,
            .SWX9K4 = missing,
            .WMCLEA = missing};
}

}  // namespace korva
