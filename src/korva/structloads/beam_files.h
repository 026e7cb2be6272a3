// Load files of the structural model of beams.
#pragma once

#include "base/status.h"
#include "korva/structloads/load_sums.h"

namespace korva {

/// Writes the load file of each superelement type of the model in hand: gravity and accelerations, and for the type
/// that holds the members their loads and added masses. The sums of these go into `sums`. When `shells_follow`, the
/// model in hand is that of the shells: these write all files but that of the members, which stays without an end.
Status LFBEAM(LoadPass pass, MemberSums& sums, bool shells_follow = false);

}  // namespace korva
