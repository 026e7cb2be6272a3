// Mass and weight of the bodies in the equations of motion. Forces are divided by rho g L^3 (moments L^4), so a mass
// becomes m / (rho L^3), a stiffness k / (rho g L^2), and each rotation of row or column brings another 1/L.
#include <cmath>

#include "vizuv/input/input.h"

namespace vizuv {

void MASSRG(const core::PotentialRun& model, std::size_t body, const BodyMass& mass, MotionMatrices& motion) {
    const core::Body& hull = model.bodies[body];
    const int o = first_mode(model, body);
    const real scale = 1 / model.bodies[0].length;
    const real V = displaced_volume(hull);
    const real x = hull.buoyancy[0], y = hull.buoyancy[1], z = mass.gravity_centre[2] * scale;

    auto M = [&](int i, int j) -> real& { return motion.external.mass(o + i, o + j); };
    for (int i = 0; i < 3; ++i) M(i, i) = V;
    M(0, 4) = M(4, 0) = V * z;
    M(1, 3) = M(3, 1) = -V * z;
    M(0, 5) = M(5, 0) = -V * y;
    M(1, 5) = M(5, 1) = V * x;
    M(2, 3) = M(3, 2) = V * y;
    M(2, 4) = M(4, 2) = -V * x;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const real radius = mass.gyration(i, j) * scale;
            M(3 + i, 3 + j) = V * radius * std::abs(radius);
        }

    Matrix<real>& C = motion.restoring;
    C(o + 3, o + 3) -= V * z;
    C(o + 4, o + 4) -= V * z;
    C(o + 3, o + 5) = C(o + 4, o + 5) = 0;  // weight and buoyancy stand in one vertical line
}

void SCLEXT(const core::PotentialRun& model, const Control& control, std::size_t first, std::size_t last,
            MotionMatrices& motion) {
    const real length = model.bodies[0].length;
    const real unit = 1 / (control.density * length * length * length);

    // Lengths that the modes bring in: 1 / L for a rotation; generalised modes count as translations.
    std::vector<real> arm;
    for (std::size_t b = first; b <= last; ++b)
        for (int mode = 0; mode < model.bodies[b].modes(); ++mode)
            arm.push_back(mode >= 3 && mode < 6 ? 1 / length : 1);

    int o = first_mode(model, first);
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
        const real mass = motion.external.mass(o + 2, o + 2);
        C(o + 3, o + 3) -= centre[2] * mass;
        C(o + 4, o + 4) -= centre[2] * mass;
        C(o + 3, o + 5) += centre[0] * mass;
        C(o + 4, o + 5) += centre[1] * mass;
        o += model.bodies[b].modes();
    }
}

}  // namespace vizuv
