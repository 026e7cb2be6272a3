// The load on every part of every member, still and in waves, once the motions are final.
#pragma once

#include "base/status.h"

namespace korva {

/// Stores the loads of parts and of sections.
Status MORWET();

}  // namespace korva
