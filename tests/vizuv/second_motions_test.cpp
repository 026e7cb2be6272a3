// What the motions of two waves add to the equations of motion at second order, against single masses.
#include "vizuv/secondorder/second_motions.h"

#include <gtest/gtest.h>

#include "core/hull/symmetry.h"

namespace {

using namespace vizuv;

struct Mass {
    double m;
    Vec3d at;
};

/// Mass matrix about the body origin.
Matrix<real> matrix_of(const std::vector<Mass>& masses) {
    Matrix<real> M(6, 6);
    for (const auto& [m, r] : masses)
        for (int i = 0; i < 3; ++i) {
            M(i, i) += real(m);
            // The parallel-axis rule for a point. A unit mass at (0, 0, 2) adds 4 about x and
            // about y but nothing about z, since 4 - 2 * 2 = 0.
            for (int j = 0; j < 3; ++j) M(i + 3, j + 3) += real(m * ((i == j ? dot(r, r) : 0) - r[i] * r[j]));
        }
    return M;
}

TEST(SecondMotions, ActOnEveryMassAndLine) {
    const std::vector<Mass> masses{{1.5, {{0.4, -0.2, 0.3}}}, {0.7, {{-0.6, 0.5, -0.9}}}, {1.1, {{0.1, 0.8, 0.2}}}};
    core::PotentialRun model;
    const int codes[6] = {1, 2, 3, 4, 5, 6};
    model.plan = core::SYMSET(0, 0, codes, true);
    model.bodies.resize(1);
    std::vector<HullGeometry> hulls(1);
    Vec3d centre;
    double total = 0;
    for (const auto& [m, r] : masses) centre += m * r, total += m;
    hulls[0].gravity_centre = as<real>(1 / total * centre);
    const Mass line{0.9, {{-0.7, 0.3, -0.5}}};  // its pull, which has no inertia
    // Without a line, the moment of the displaced volume would equal that of the masses. The
    // excess is what the line holds down, so it enters the weight terms but not the mass matrix.
    hulls[0].volume_moment = as<real>(centre + line.m * line.at);

    // No component of either wave is zero, so every product of two motions takes part.
    Matrix<cplx> a(6, 1), b(6, 1);
    for (int i = 0; i < 6; ++i) a(i, 0) = {0.3f * real(i) - 0.7f, 0.2f}, b(i, 0) = {0.5f, 0.9f - 0.4f * real(i)};
    const BodyFlow none;
    const FirstOrder first{1.3f, none, a}, second{0.8f, none, b};
    WavePair pair{.kind = PairKind::sum, .headings = {{0, 0}}};
    pair.wave.K = 4.1f;
    const Matrix<cplx> found = MOTN2(model, hulls, matrix_of(masses), pair, {first, second, pair.kind});

    const HullMotion move_a(model.plan, 0, a.col(0)), move_b(model.plan, 0, b.col(0));
    const Fixed<cplxd, 3, 3> H = turned_twice(move_a.turn, move_b.turn);
    const Vec3cd down{{0, 0, -1}};
    // The line starts the moment with its static pull at the turned point; having no inertia, it
    // adds nothing to the force.
    Vec3cd force, moment = 0.25 * line.m * cross(H * as<cplxd>(line.at), down);
    for (const auto& [m, at] : masses) {
        const Vec3cd r = as<cplxd>(at), rise = H * r;
        const cplxd quarter = 0.25 * m;
        force += quarter * 4.1 * rise;
        // The first term joins each displacement with the inertia of the other wave: a × 0.8 b + b
        // × 1.3 a = (0.8 - 1.3) a × b. The others are the inertia of the second-order rise and the
        // weight acting on its shifted arm.
        moment +=
            quarter * ((0.8 - 1.3) * cross(move_a.at(r), move_b.at(r)) + 4.1 * cross(r, rise) + cross(rise, down));
    }
    for (int i = 0; i < 3; ++i) {
        EXPECT_LT(std::abs(cplxd(found(i, 0)) - force[i]), 1e-5) << i;
        EXPECT_LT(std::abs(cplxd(found(i + 3, 0)) - moment[i]), 1e-5) << i;
    }
}

}  // namespace
