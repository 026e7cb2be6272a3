/*
 * Reads the levels of the current from the store and gives the horizontal velocity at a height,
 * with speed and direction linear between two levels. read_current fills the profile that GCURNT
 * then searches from its first level upwards, so the levels have to be in rising order.
 */
#include "korva/morison/current.h"

#include <array>
#include <cmath>
#include <numbers>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

/// The shorter way from one direction to the other. Opposite ones turn as they are told, not as rounding has it.
real turn(const CurrentLevel& lower, const CurrentLevel& upper) {
    const real told = upper.direction - lower.direction;
    // From 350 to 10 degrees the told way is -340, which becomes 20. The limit lies a little above
    // pi, so a told half turn keeps its sign.
    return std::abs(told) > 3.15f ? std::remainder(told, 2 * std::numbers::pi_v<real>) : told;
}

}  // namespace

Status read_current(CurrentProfile& profile) {
    profile = {};
    for (int i = 1; i <= INTCOM(Integer::current_levels); ++i) {
        std::array<real, 4> words{};
        if (Status s = PGHYD(Get::record, Record::current, {1, i}, words); !s.done())
            return frame::called_from("GCURNT", s);
        if (i == 1) profile.from_heading = datamanager::whole(words[0]) == 1;
        profile.levels.push_back({.z = words[1], .speed = words[2], .direction = words[3]});
    }
    return {};
}

Vec3 GCURNT(const CurrentProfile& profile, real beta, real z) {
    if (profile.levels.empty() || profile.levels.front().z > z) return {};
    for (std::size_t i = 1; i < profile.levels.size(); ++i) {
        const CurrentLevel &lower = profile.levels[i - 1], &upper = profile.levels[i];
        if (upper.z < z) continue;
        // If the two lowest levels share a height, t is 0 instead of 0 / 0 and the lower one
        // counts.
        const real t = upper.z > lower.z ? (z - lower.z) / (upper.z - lower.z) : 0;
        const real speed = lower.speed + t * (upper.speed - lower.speed);
        const real direction = (profile.from_heading ? beta : 0) + lower.direction + t * turn(lower, upper);
        return {{speed * std::cos(direction), speed * std::sin(direction), 0}};
    }
    return {};
}

}  // namespace korva
