#include "core/hull/hull_points.h"

#include <gtest/gtest.h>

#include "core/hull/panels.h"

using namespace core;

/// A box of 2 x 2 x 1 in water that stands at z = 1, told as a quarter: bottom, side and end. Without its bottom it
/// stands on the sea bed.
TEST(HullPoints, LieWithinAHullOnItOrBeside) {
    const PanelVertices sides[] = {
        {{{{0, 0, 0}}, {{0, 1, 0}}, {{1, 1, 0}}, {{1, 0, 0}}}},
        {{{{1, 1, 0}}, {{0, 1, 0}}, {{0, 1, 1}}, {{1, 1, 1}}}},
        {{{{1, 0, 0}}, {{1, 1, 0}}, {{1, 1, 1}}, {{1, 0, 1}}}},
    };
    std::vector<Panel> panels;
    for (const PanelVertices& side : sides)
        ASSERT_FALSE(PANGEO(side, PanelSize::area, panels.emplace_back()).rejected());
    const HullShape box(panels, true, true, 1), open({panels.begin() + 1, panels.end()}, true, true, 1);

    const struct {
        Vec3d at;
        double enclosed, distance;
    } points[] = {
        {{{0.5, 0.5, 0.5}}, 1, 0.5}, {{{-0.2, 0.3, 1}}, 1, 0.7}, {{{-0.5, -0.9, 0.2}}, 1, 0.1},
        {{{1.1, 0.5, 0.5}}, 0, 0.1}, {{{1.3, -1.4, 1}}, 0, 0.5}, {{{1, 1, 1}}, 0.25, 0},
        {{{-0.4, 1, 0.3}}, 0.5, 0},  {{{-2.5, 1, 0.3}}, 0, 1.5},
    };
    for (const auto& p : points) {
        SCOPED_TRACE(testing::Message() << p.at[0] << ' ' << p.at[1] << ' ' << p.at[2]);
        const Vec3d at = as<double>(p.at);
        EXPECT_NEAR(box.enclosed(at), p.enclosed, 1e-5);
        EXPECT_NEAR(box.distance(at), p.distance, 1e-6);
        EXPECT_EQ(open.enclosed(at) > 0.1, p.enclosed > 0.1);
    }
}
