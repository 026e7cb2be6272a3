/*
 * CUTPAN keeps the part of a panel below a level, and this is checked on panels of known area and
 * on random ones. The random panels also go through SBDPAN, and the two results must add up to the
 * whole. Since that sum is one of area vectors and not of areas, a part whose corners run the
 * wrong way round would show as well.
 */
#include "korva/input/panels/panel_cuts.h"

#include <gtest/gtest.h>

#include "support/any_number.h"

namespace korva {
namespace {

using core::PanelVertices;

constexpr real tolerance = 1e-5f;

// Half the cross product of the diagonals also serves a triangle with its last corner repeated.
// For a unit square it is half of (1, 1, 0) x (-1, 1, 0), or (0, 0, 1).
Vec3 area_vector(const PanelVertices& p) { return 0.5f * cross(p[2] - p[0], p[3] - p[1]); }

Vec3 area_vector(const CutPanel& cut) {
    switch (cut.cut) {
        case Cut::split:
            return area_vector(cut.first) + area_vector(cut.second);
        case Cut::trimmed:
        case Cut::kept:
            return area_vector(cut.first);
        default:
            return {};
    }
}

TEST(PanelCuts, KeepWhatLiesBelow) {
    const auto upright = [](real z1, real z2, real z3, real z4) {
        return PanelVertices{{{{0, 0, z1}}, {{1, 0, z2}}, {{1, 0, z3}}, {{0, 0, z4}}}};
    };
    // In the split case the top edge falls from 0.5 to -0.5, so a triangle of 0.5 x 0.5 / 2 =
    // 0.125 sticks out. The 0.875 left has five corners and needs two panels.
    const struct {
        PanelVertices panel;
        Cut cut;
        real area;
    } cases[] = {
        {upright(-1, -1, 0, 0), Cut::kept, 1},
        {upright(-1, -1, 0.5e-5f, 0), Cut::kept, 1},  // as good as on the plane
        {upright(-1, -1, 1, 1), Cut::trimmed, 1},
        {upright(-1, -1, -0.5f, 0.5f), Cut::split, 0.875f},
        {upright(0, 0, 1, 1), Cut::gone, 0},
        {upright(-1, 0, 1, 1), Cut::trimmed, 0.5f},
        {{{{{0, 0, 1}}, {{0, 0, -1}}, {{1, 0, -1}}, {{1, 0, -1}}}}, Cut::trimmed, 0.75f},  // a triangle
        {{{{{0, 0, 0}}, {{1, 0, 0}}, {{1, 1, 0}}, {{0, 1, 0}}}}, Cut::in_plane, 0},
    };
    for (const auto& c : cases) {
        const CutPanel cut = CUTPAN(c.panel, 0, tolerance);
        EXPECT_EQ(cut.cut, c.cut);
        EXPECT_NEAR(norm(area_vector(cut)), c.area, 1e-5);
    }
}

TEST(PanelCuts, LoseNothingOfAPanel) {
    std::minstd_rand random(7);
    const auto any = [&] { return any_number(random); };
    for (int i = 0; i < 10000; ++i) {
        const Vec3 origin{{any(), any(), any()}}, a{{any(), any(), any()}}, b{{any(), any(), any()}};
        PanelVertices panel;
        for (Vec3& vertex : panel) {
            const real along_a = any(), along_b = any();
            vertex = origin + along_a * a + along_b * b;
        }
        if (i % 5 == 0) panel[3] = panel[2];
        const Vec3 parts = area_vector(CUTPAN(panel, 0.1f, tolerance)) + area_vector(SBDPAN(panel, 0.1f, tolerance));
        EXPECT_NEAR(norm(parts - area_vector(panel)), 0, 1e-5) << i;
    }
}

}  // namespace
}  // namespace korva
