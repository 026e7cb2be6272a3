// Volume, centre of buoyancy and stiffness of a box, however it is described and wherever it stands.
#include "core/hull/hydrostatics.h"

#include <gtest/gtest.h>

#include "core/hull/panel_list.h"

namespace {

using namespace core;

/// A box of 2 x 4, draught 1, with its centre at (x, 0) of the body axes and its waterline at z = `top`. With `half`
/// only the side y > 0, with `cut` without the face at its least x.
std::vector<Panel> box(real x, bool half, bool cut, real top = 0) {
    const real a = x - 1, b = x + 1, c = 2, d = half ? 0 : -2, low = top - 1;
    std::vector<PanelVertices> faces = {
        {{{{b, d, low}}, {{b, c, low}}, {{b, c, top}}, {{b, d, top}}}},  // x = b
        {{{{b, c, low}}, {{a, c, low}}, {{a, c, top}}, {{b, c, top}}}},  // y = c
        {{{{a, d, low}}, {{a, c, low}}, {{b, c, low}}, {{b, d, low}}}},
        {{{{a, d, top}}, {{b, d, top}}, {{b, c, top}}, {{a, c, top}}}},  // a lid
    };
    if (!half) faces.push_back({{{{a, d, low}}, {{b, d, low}}, {{b, d, top}}, {{a, d, top}}}});
    if (!cut) faces.push_back({{{{a, c, low}}, {{a, d, low}}, {{a, d, top}}, {{a, c, top}}}});
    std::vector<Panel> panels(faces.size());
    for (std::size_t i = 0; i < faces.size(); ++i)
        EXPECT_FALSE(PANGEO(faces[i], PanelSize::area, panels[i]).rejected());
    return panels;
}

TEST(Hydrostatics, OfABox) {
    const struct {
        const char* name;
        real x;
        bool half, cut;
        Placement placement;
    } cases[] = {
        {"whole", 0, false, false, {}},
        {"half", 0, true, false, {.isy = 1}},
        {"off its axes, turned and moved", 3, false, false, {.position = {{5, 6, 7}}, .rotation = 40}},
        {"against a wall", 3, false, true, {.isx = -1, .position = {{-2, 0, 0}}}},
        {"with its front against a wall", 3, false, true, {.isx = -1, .position = {{2, 0, 0}}, .rotation = 180}},
        {"turned towards a wall", -1, false, false, {.isx = -1, .position = {{9, 0, 0}}, .rotation = 180}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const real top = -c.placement.position[2], centre = top - 0.5f;
        const Hydrostatics h = integrate_hydrostatics(box(c.x, c.half, c.cut, top), c.placement);
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(h.estimates[i], 8, 1e-4);
        EXPECT_NEAR(h.buoyancy[0], c.x, 1e-5);
        EXPECT_NEAR(h.buoyancy[1], 0, 1e-5);
        EXPECT_NEAR(h.buoyancy[2], centre, 1e-6);
        Mat6 stiffness;
        stiffness(2, 2) = 8;
        stiffness(2, 4) = stiffness(4, 2) = -8 * c.x;
        stiffness(3, 3) = 8 * (4 / 3.f + centre);
        stiffness(4, 4) = 8 * (c.x * c.x + 1 / 3.f + centre);
        stiffness(3, 5) = -8 * c.x;
        for (int i = 0; i < 36; ++i) EXPECT_NEAR(h.restoring[i], stiffness[i], 1e-4) << i;
    }
}

// Its four sides are warped, so flat panels leave gaps between them and the three estimates of the volume differ.
TEST(Hydrostatics, OfATwistedHullDontFeelAWallFarAway) {
    std::array<Vec3, 4> top, bottom;
    for (std::size_t i = 0; i < 4; ++i) {
        const Heading up(real(90 * i + 45)), down(real(90 * i + 65));
        top[i] = {{6 * up.cosine, 3 * up.sine, 0}};
        bottom[i] = {{5 * down.cosine, 2 * down.sine, -1}};
    }
    std::vector<Panel> panels(5);
    EXPECT_FALSE(PANGEO({{bottom[3], bottom[2], bottom[1], bottom[0]}}, PanelSize::area, panels[4]).rejected());
    for (std::size_t i = 0; i < 4; ++i) {
        const std::size_t next = (i + 1) % 4;
        EXPECT_FALSE(PANGEO({{bottom[i], bottom[next], top[next], top[i]}}, PanelSize::area, panels[i]).rejected());
    }
    const Hydrostatics free = integrate_hydrostatics(panels, {}),
                       walled = integrate_hydrostatics(panels, {.isx = -1, .isy = -1, .position = {{40, 30, 0}}});
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(walled.estimates[i], free.estimates[i], 1e-5 * free.volume);
    for (int i = 0; i < 36; ++i) EXPECT_NEAR(walled.restoring[i], free.restoring[i], 1e-5 * free.volume) << i;
}

TEST(Hydrostatics, WithoutVolumeHaveNoCentre) {
    std::vector<Panel> panels = box(1, false, false);
    for (Panel& panel : panels) panel.axes *= -1;  // a tank, seen from its inside
    const Hydrostatics hull = integrate_hydrostatics(panels, {});
    EXPECT_FALSE(hull.sound);
    EXPECT_EQ(hull.buoyancy, Vec3{});
    const Hydrostatics tank = integrate_hydrostatics(panels, {}, {.sides_only = true});
    EXPECT_TRUE(tank.sound);
    EXPECT_NEAR(tank.buoyancy[0], 1, 1e-5);
}

TEST(Hydrostatics, PlacedPanelsKeepTheirShape) {
    std::vector<Panel> panels = box(0, false, false);
    place(panels, {.position = {{10, 20, -3}}, .rotation = 90});
    const Panel& front = panels[0];  // had its centre at (1, 0, -1/2) and its normal along -x
    for (int i = 0; i < 3; ++i) {
        EXPECT_NEAR(front.centre[i], (Vec3{{10, 21, -3.5f}})[i], 1e-5);
        EXPECT_NEAR(front.normal()[i], (Vec3{{0, -1, 0}})[i], 1e-6);
        real middle = 0;
        for (const Vec3& point : front.gauss_point) middle += point[i] / 4;
        EXPECT_NEAR(middle, front.centre[i], 1e-5);
    }
}

}  // namespace
