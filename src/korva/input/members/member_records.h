// The records of the Morison elements, as the echo and the element store go through them.
#pragma once

#include <array>
#include <vector>

#include "base/status.h"
#include "korva/store/run_data.h"

namespace korva {

struct MemberRecord {
    std::array<real, member::words> words{};
    std::vector<std::array<real, part::words>> parts;

    int whole(int word) const;
};
Status read_members(std::vector<MemberRecord>& members);

/// How the axes of a member stand, in radians.
struct MemberAngles {
    real phi = 0;    ///< from the x axis to the ksi axis
    real theta = 0;  ///< of the eta axis above the water plane
};
MemberAngles angles_of(const MemberRecord& member);

}  // namespace korva
