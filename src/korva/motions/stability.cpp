#include "korva/motions/stability.h"

#include <algorithm>
#include <cmath>

#include "base/modes.h"
#include "korva/motions/equations_of_motion.h"
#include "korva/store/options.h"
#include "numerics/eigen.h"

namespace korva {

using namespace modes;

namespace {

/// What liquids add to the stiffness of their ship when their surfaces stay level.
Mat6 stiffness_of(std::span<const Tank> liquids) {
    const real water = REACOM(Real::density);
    Mat6 sum;
    for (const Tank& tank : liquids) sum += restoring_of(tank, water) - surfaces_of(tank, water);
    return sum;
}

}  // namespace

Stability stability_of(const Mat6& body, std::span<const Tank> liquids) {
    const bool pierces = body(heave, heave) > no_stiffness;
    const auto with_heave_free = [&](Mode turn) {
        return body(turn, turn) - (pierces ? body(heave, turn) / body(heave, heave) * body(heave, turn) : 0);
    };
    const Mat6 liquid = stiffness_of(liquids);
    return {with_heave_free(roll) + liquid(roll, roll), with_heave_free(pitch) + liquid(pitch, pitch)};
}

std::vector<int> tied_bodies(int body) {
    std::vector<int> tied{body};
    for (std::size_t k = 0; k < tied.size(); ++k)
        for (int other = 1; other <= INTCOM(Integer::bodies); ++other)
            if (stored_length(Record::coupling_restoring, {tied[k], other}) > 0 && std::ranges::count(tied, other) == 0)
                tied.push_back(other);
    return tied;
}

Status stay_upright_together(int body, bool& upright) {
    const int n = 6 * INTCOM(Integer::bodies);
    Matrix<double> stiffness(n, n), scale(n, n);
    for (const Record type : {Record::restoring, Record::coupling_restoring})
        if (Status s = add_pairs(type, all_waves, stiffness); !s.done()) return s;
    const Mat6 liquid = stiffness_of(tanks);  // of body 1
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) stiffness(i, j) += liquid(i, j);
    const std::vector<int> tied = tied_bodies(body);
    for (int i = 0; i < n; ++i)
        if (std::ranges::count(tied, i / 6 + 1) == 0)  // whether that body falls over is its own matter
            for (int j = 0; j < n; ++j) stiffness(i, j) = 0;
    // Often nothing holds them along the surface: there a soft spring, 1E-5 of rho g L^2, outweighs rounding.
    const double length = REACOM(Real::length), soft = 1e-5 * length * length * length / REACOM(Real::displacement);
    for (int first = 0; first < n; first += 6)
        for (const int i : {first + surge, first + sway, first + yaw}) stiffness(i, i) += soft;
    // Weights out of balance make it uneven: yaw seems to heel the body. The rows of yaw have none of that.
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < j; ++i) stiffness(i, j) = stiffness(j, i);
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
