// The loads on file against the inertia of the body, and the accelerations that make them balance.
#pragma once

#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/structloads/load_cases.h"
#include "korva/structloads/load_sums.h"

namespace korva {

/// What has been put on the load files.
struct WrittenLoads {
    LoadSums panels;  ///< for comparison: on the panel model
    LoadSums shells;
    MemberSums members;
};

/// One wave and heading, for a unit amplitude.
struct LoadBalance {
    WaveCase at;
    Vec6c panels{}, shells{}, members{}, moorings{};  ///< loads; those on panels for comparison
    Vec6c acceleration{}, inertia{};                  ///< of the body, and its mass times them
    Vec6c rest{};                                     ///< loads less inertia
    Vec6c correction{}, added_inertia{};              ///< with inertia relief: accelerations that balance the rest
};

/// Finds the balance in each wave, where inertia relief or the report needs it. With inertia relief the motions that
/// balance the loads are stored as Record::relieved_motions.
Status balance_loads(const WrittenLoads& loads, std::vector<LoadBalance>& balances);

}  // namespace korva
