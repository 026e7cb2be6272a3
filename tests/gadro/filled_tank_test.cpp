// Which images of a tank hold its own liquid.
#include "gadro/filled_tank.h"

#include <gtest/gtest.h>

namespace {

TEST(FilledTank, HasNoImageAcrossAPlaneThatDoesntCutIt) {
    constexpr real tank = -1, hull = 1;
    const struct {
        bool cut_x, cut_y;
        std::vector<real> volumes;
        std::vector<int> images;
    } cases[] = {
        {true, true, {tank}, {1, 2, 3, 4}},   {true, false, {tank}, {1, 2}},
        {false, true, {tank}, {1, 4}},        {false, false, {tank}, {1}},
        {false, false, {hull}, {1, 2, 3, 4}}, {false, false, {tank, hull}, {1, 2, 3, 4}},
    };
    for (const auto& c : cases) {
        core::PotentialRun model;
        model.plan.images = {1, 2, 3, 4};
        for (const real volume : c.volumes) model.bodies.push_back({.volume = {{volume, volume, volume}}});
        const auto add_wall = [&model](int axis, real normal) {
            core::Panel& wall = model.panels.emplace_back();
            wall.axes(2, axis) = normal;
            wall.moment[0] = 1;
        };
        // Where a plane cuts the tank, only the wall on this side of it has panels.
        for (const int axis : {0, 1}) {
            add_wall(axis, 1);
            if (!(axis == 0 ? c.cut_x : c.cut_y)) add_wall(axis, -1);
        }
        gadro::leave_other_tanks_out(model);
        EXPECT_EQ(model.plan.images, c.images) << &c - cases;
    }
}

}  // namespace
