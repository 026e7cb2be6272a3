// The records of the Morison elements, word for word as the input step stores them. members.h makes of them the Morison
// model that the steps go by; the echo and the element store take the words themselves.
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
/// All elements, in the order of their keys. Those with an error in the input have no parts.
Status read_member_records(std::vector<MemberRecord>& members);

/// How the axes of a member stand, in radians.
struct MemberAngles {
    real phi = 0;    ///< from the x axis to the ksi axis
    real theta = 0;  ///< of the eta axis above the water plane
};
MemberAngles angles_of(const MemberRecord& member);

}  // namespace korva
