// Loads on the parts of Morison members in still water: buoyancy, weight, pressure on ends, pretension.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/morison/members.h"

namespace korva {

/// N and m, in the axes of the body. The moment is about the point in still water that the centre of gravity stands
/// over.
struct StaticLoad {
    Vec3 point;
    Vec6 load;
    Vec3 moment;  ///< about the point itself: panels turn the part that they are tied to
};

/// All parts by their running numbers, the first at 0.
Status STLOAD(std::vector<StaticLoad>& loads);

}  // namespace korva
