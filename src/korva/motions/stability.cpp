#include "korva/motions/stability.h"

#include "base/modes.h"
#include "korva/store/options.h"

namespace korva {

using namespace modes;

Stability stability_of(const Mat6& body, std::span<const Tank> liquids) {
    const bool pierces = body(heave, heave) > no_stiffness;
    const auto with_heave_free = [&](Mode turn) {
        return body(turn, turn) - (pierces ? body(heave, turn) / body(heave, heave) * body(heave, turn) : 0);
    };
    const real water = REACOM(Real::density);
    Stability sum{with_heave_free(roll), with_heave_free(pitch)};
    for (const Tank& tank : liquids) {
        const Mat6 liquid = restoring_of(tank, water) - surfaces_of(tank, water);
        sum.heel += liquid(roll, roll);
        sum.trim += liquid(pitch, pitch);
    }
    return sum;
}

Vec3 loaded_centre(real mass, const Vec3& centre, std::span<const Tank> liquids) {
    Vec3 moment = mass * centre;
    for (const Tank& tank : liquids) {
        if (tank.empty) continue;
        mass += tank.mass;
        moment += tank.mass * tank.centre;
    }
    return (1 / mass) * moment;
}

}  // namespace korva
