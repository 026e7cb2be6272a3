#include "korva/motions/stability.h"

#include <cmath>
#include <vector>

#include "base/modes.h"
#include "korva/motions/equations_of_motion.h"
#include "korva/store/options.h"
#include "numerics/eigen.h"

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

Status stay_upright_together(bool& upright) {
    const int n = 6 * INTCOM(Integer::bodies);
    Matrix<double> stiffness(n, n), scale(n, n);
    for (const Record type : {Record::restoring, Record::coupling_restoring})
        if (Status s = add_pairs(type, all_waves, stiffness); !s.done()) return s;
    // The pull in a wire makes it a little uneven.
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < j; ++i) stiffness(i, j) = (stiffness(i, j) + stiffness(j, i)) / 2;
    for (int i = 0; i < n; ++i) scale(i, i) = stiffness(i, i) == 0 ? 1 : std::abs(stiffness(i, i));
    std::vector<double> least_first(n);
    constexpr double rounding = 1e-5;  // of stiff springs
    upright = numerics::RSG(stiffness, scale, least_first) == 0 && least_first[0] > -rounding;
    return {};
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
