// The detailed report of dynamic loads: whether the loads on file and the inertia of the body balance.
#pragma once

#include "base/status.h"
#include "korva/structloads/load_sums.h"

namespace korva {

/// What has been put on the load files.
struct WrittenLoads {
    LoadSums panels;  ///< for comparison: on the panel model
    LoadSums shells;
    MemberSums members;
};

/// Whether the loads of a run can be held against its motions: with amplitudes, of the whole structure.
bool loads_can_balance();

/// Prints the report where it is wanted. With inertia relief it finds the accelerations that balance the loads, and
/// stores the motions that go with them as Record::relieved_motions.
Status SUMMAC(const WrittenLoads& loads);

}  // namespace korva
