#include "core/hull/hull_points.h"

#include <gtest/gtest.h>

#include "core/hull/panels.h"

using namespace core;

/// A box of 4 x 4 x 2 in water that stands at z = 2, told as a quarter: bottom, side and end, each a square of 2 x 2.
/// Without its bottom it stands on the sea bed.
TEST(HullPoints, LieWithinAHullOnItOrBeside) {
    const PanelVertices sides[] = {
        {{{{0, 0, 0}}, {{0, 2, 0}}, {{2, 2, 0}}, {{2, 0, 0}}}},
        {{{{2, 2, 0}}, {{0, 2, 0}}, {{0, 2, 2}}, {{2, 2, 2}}}},
        {{{{2, 0, 0}}, {{2, 2, 0}}, {{2, 2, 2}}, {{2, 0, 2}}}},
    };
    std::vector<Panel> panels;
    for (const PanelVertices& side : sides)
        ASSERT_FALSE(PANGEO(side, PanelSize::area, panels.emplace_back()).rejected());
    const HullShape box(panels, true, true, 2), open({panels.begin() + 1, panels.end()}, true, true, 2);

    const struct {
        Vec3d at;
        double enclosed, distance;
    } points[] = {
        {{{1, 1, 1}}, 1, 0.5},      {{{-0.4, 0.6, 2}}, 1, 0.7}, {{{-1, -1.8, 0.4}}, 1, 0.1},
        {{{2.2, 1, 1}}, 0, 0.1},    {{{1, -2.6, 2.8}}, 0, 0.5}, {{{2, 2, 2}}, 0.25, 0},
        {{{-0.8, 2, 0.6}}, 0.5, 0}, {{{-5, 2, 0.6}}, 0, 1.5},   {{{2.6, -2.8, 0.6}}, 0, 0.5},
    };
    for (const auto& p : points) {
        SCOPED_TRACE(testing::Message() << p.at[0] << ' ' << p.at[1] << ' ' << p.at[2]);
        const Vec3d at = as<double>(p.at);
        EXPECT_NEAR(box.enclosed(at), p.enclosed, 1e-5);
        EXPECT_NEAR(box.distance(at), p.distance, 1e-6);
        EXPECT_EQ(open.enclosed(at) > 0.1, p.enclosed > 0.1);
    }
}
