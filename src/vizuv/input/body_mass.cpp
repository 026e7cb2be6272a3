// Mass and weight of the bodies in the equations of motion. Forces are divided by rho g L^3 (moments L^4), so a mass
// becomes m / (rho L^3), a stiffness k / (rho g L^2), and each rotation of row or column brings another 1/L.
#include <cmath>

#include "base/modes.h"
#include "core/hull/hydrostatics.h"
#include "vizuv/input/input.h"

namespace vizuv {

using namespace modes;

void MASSRG(const core::PotentialRun& model, std::size_t body, const BodyMass& mass, MotionMatrices& motion) {
    const core::Body& hull = model.bodies[body];
    const int o = model.first_mode(body);
    const real scale = 1 / model.bodies[0].length;
    const real V = core::displaced_volume(hull.volume);
    const real x = hull.buoyancy[0], y = hull.buoyancy[1], z = mass.gravity_centre[2] * scale;

    auto M = [&](int i, int j) -> real& { return motion.external.mass(o + i, o + j); };
    M(surge, surge) = M(sway, sway) = M(heave, heave) = V;
    M(surge, pitch) = M(pitch, surge) = V * z;
    M(surge, yaw) = M(yaw, surge) = -V * y;
    M(sway, roll) = M(roll, sway) = -V * z;
    M(sway, yaw) = M(yaw, sway) = V * x;
    M(heave, roll) = M(roll, heave) = V * y;
    M(heave, pitch) = M(pitch, heave) = -V * x;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const real radius = mass.gyration(i, j) * scale;
            M(roll + i, roll + j) = V * radius * std::abs(radius);
        }

    // The weight takes its part of the restoring in roll and pitch: with the hydrostatic part that is rho g V GM.
    Matrix<real>& C = motion.restoring;
    C(o + roll, o + roll) -= V * z;
    C(o + pitch, o + pitch) -= V * z;
    C(o + roll, o + yaw) = C(o + pitch, o + yaw) = 0;  // weight and buoyancy stand in one vertical line
}

void SCLEXT(const core::PotentialRun& model, const Control& control, std::size_t first, std::size_t last,
            MotionMatrices& motion) {
    const real length = model.bodies[0].length;
    const real unit = 1 / (control.density * length * length * length);

    // Lengths that the modes bring in: 1 / L for a rotation; extra modes count as translations.
    std::vector<real> arm;
    for (std::size_t b = first; b <= last; ++b)
        for (int mode = 0; mode < model.bodies[b].modes(); ++mode)
            arm.push_back(mode >= roll && mode <= yaw ? 1 / length : 1);

    int o = model.first_mode(first);
    const ExternalMatrices& given = control.external;
    for (int j = 0; j < int(arm.size()); ++j)
        for (int i = 0; i < int(arm.size()); ++i) {
            const real factor = unit * arm[i] * arm[j];
            motion.external.mass(o + i, o + j) = given.mass(o + i, o + j) * factor;
            motion.external.damping(o + i, o + j) = given.damping(o + i, o + j) * factor;
            motion.external.stiffness(o + i, o + j) = given.stiffness(o + i, o + j) * factor * length / model.gravity;
        }

    Matrix<real>& C = motion.restoring;
    for (std::size_t b = first; b <= last; ++b) {
        const Vec3 centre = control.bodies[b].gravity_centre * (1 / length);
        const real mass = motion.external.mass(o + heave, o + heave);
        C(o + roll, o + roll) -= centre[2] * mass;
        C(o + pitch, o + pitch) -= centre[2] * mass;
        C(o + roll, o + yaw) += centre[0] * mass;
        C(o + pitch, o + yaw) += centre[1] * mass;
        o += model.bodies[b].modes();
    }
}

}  // namespace vizuv
