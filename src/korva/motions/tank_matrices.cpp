/*
 * Scales the stored added mass and damping of a tank by the density of its liquid over that of the
 * water, carries them from the liquid's surface to the origin of the body and joins them with the
 * restoring; the total for a wave sums this over the tanks.
 */
#include "korva/motions/tank_matrices.h"

#include "korva/store/options.h"
#include "korva/store/tanks.h"
#include "korva/subprograms/tank_results.h"
#include "numerics/rigid_body.h"

namespace korva {

TankMatrices tank_matrices(int tank, int wave) {
    const Tank& t = tanks[tank];
    if (t.empty) return {};
    const real density = t.density / REACOM(Real::density);
    TankMatrices matrices{.added_mass = {}, .damping = {}, .restoring = restoring_of(t, REACOM(Real::density))};
    const std::size_t at = tank_results.at(tank, wave);
    // Without stored results for this tank and wave, only the restoring is returned.
    if (at >= tank_results.TNKAMT.size()) return matrices;
    const Vec3 surface{{0, 0, t.level / REACOM(Real::length)}};
    matrices.added_mass = numerics::IDTRAN_MAT(Mat3::identity(), surface, density * tank_results.TNKAMT[at]);
    matrices.damping = numerics::IDTRAN_MAT(Mat3::identity(), surface, density * tank_results.TNKDMT[at]);
    return matrices;
}

TankMatrices tank_matrices(int wave) {
    TankMatrices total;
    for (int tank = 0; tank < int(tanks.size()); ++tank) {
        const TankMatrices one = tank_matrices(tank, wave);
        total.added_mass += one.added_mass;
        total.damping += one.damping;
        total.restoring += one.restoring;
    }
    return total;
}

}  // namespace korva
