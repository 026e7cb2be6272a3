// A Morison model that floats.
#pragma once

#include "support/morison_model.h"

namespace korva {

/// Lets the body float: its mass is that of its members, and `restoring` is in store form.
inline void float_members(const Mat6& restoring) {
    std::vector<MemberPart> parts;
    ASSERT_TRUE(all_parts("", parts).done());
    const real volume = REACOM(Real::displacement) * REACOM(Real::density), L = REACOM(Real::length);
    Mat6 mass;
    for (const MemberPart& p : parts)
        mass += numerics::ELMAT6(p.mass * p.length / volume, {{1, 1, 1}}, p.centre, p.axes);
    numerics::SCLBLK(mass, 1, 1 / L, 1 / (L * L));
    ASSERT_TRUE(INMATC(Matrix66::mass, mass).done());
    put_record(Record::mass_matrices, {1, 1}, mass);
    ASSERT_TRUE(INMATC(Matrix66::restoring, restoring).done());
    set(Option::motions_wanted);
}
/// Restoring in heave, roll and pitch.
inline Mat6 restoring(real heave, real roll, real pitch) {
    Mat6 c;
    c(2, 2) = heave;
    c(3, 3) = roll;
    c(4, 4) = pitch;
    return c;
}

/// put_balanced_raft(), afloat. Its buoyancy acts 11.267 m below still water, its weight 13.315 m: 0.20475 L between
/// them.
inline MorisonModel put_floating_raft() {
    const MorisonModel raft = put_balanced_raft();
    float_members(restoring(0, 0.20475f, 0.20475f));
    return raft;
}

}  // namespace korva
