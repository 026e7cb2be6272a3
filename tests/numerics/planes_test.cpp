/*
 * Checks where a line meets a plane, and the weight of a point under symmetry planes. Each plane
 * contributes 1 on the kept side, 0.5 on the plane and 0 beyond it, and the factors are
 * multiplied.
 */
#include "numerics/planes.h"

#include <gtest/gtest.h>

using namespace numerics;

TEST(Planes, LineCrossesOrLiesBeside) {
    const Vec3 up{{0, 0, 2}};  // 2 z = 4
    // From z = 0 to z = 4 the plane z = 2 is met halfway, so t = 0.5 and y = 1.5.
    const PlaneCrossing c = PLNCHK(up, 4, {{1, 1, 0}}, {{1, 2, 4}}, 1e-5f, 1e-5f);
    EXPECT_EQ(c.kind, PlaneCrossing::crosses);
    EXPECT_FLOAT_EQ(c.t, 0.5f);
    EXPECT_FLOAT_EQ(c.point[1], 1.5f);
    EXPECT_EQ(PLNCHK(up, 4, {{0, 0, 1}}, {{1, 0, 1}}, 1e-5f, 1e-5f).kind, PlaneCrossing::beside);
    EXPECT_EQ(PLNCHK(up, 4, {{0, 0, 2}}, {{1, 0, 2}}, 1e-5f, 1e-5f).kind, PlaneCrossing::inside);
    // Two equal points give no direction, and must still yield an answer.
    EXPECT_EQ(PLNCHK(up, 4, {{0, 0, 1}}, {{0, 0, 1}}, 1e-5f, 1e-5f).kind, PlaneCrossing::beside);
}

TEST(Planes, SymmetryWeights) {
    const struct {
        Vec3 p;
        real weight;
    } cases[] = {{{{1, 1, 0}}, 1}, {{{0, 1, 0}}, 0.5f}, {{{0, 0, 0}}, 0.25f}, {{{-1, 0, 0}}, 0}, {{{1, -1, 0}}, 0}};
    const SymmetryPlane planes[] = {{{}, {{1, 0, 0}}}, {{}, {{0, 1, 0}}}};
    for (const auto& c : cases) {
        const SideWeight w = SYMWGT(c.p, planes, 1e-3f);
        EXPECT_EQ(w.weight, c.weight);
        EXPECT_TRUE(w.status.done());
        // Point and planes are shifted together by (2, 3, 0), which must not change the weight.
        EXPECT_EQ(SYMWGC(c.p + Vec3{{2, 3, 0}}, std::array<real, 6>{2, 3}, std::array{1, 1, 0, 0, 0, 0}, 1e-3f),
                  c.weight);
        // The other set of planes keeps the lower side only.
        EXPECT_EQ(SYMWGC(-c.p, std::array<real, 6>{}, std::array{0, 0, 1, -1, -1, 1}, 1e-3f),
                  c.p[2] == 0 ? c.weight * 0.5f : c.weight);
    }
    EXPECT_EQ(SYMWGT({}, std::array<SymmetryPlane, 2>{}, 1e-3f).status.code, -1);
    EXPECT_EQ(SYMWGT({}, std::array<SymmetryPlane, 2>{}, 1e-3f).weight, 1);
}
