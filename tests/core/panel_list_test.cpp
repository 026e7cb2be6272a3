// Mirror images and waterline sides of panels.
#include "core/hull/panel_list.h"

#include <gtest/gtest.h>

namespace {

using core::PanelVertices;

// Vertices of a side panel of x = 1, below the surface and in it.
constexpr real level = 3;
// The deep points lie one unit above or below the surface points in the third coordinate, and a
// vertex counts as being in the surface when that coordinate equals level.
constexpr Vec3 deep0{{1, 0, 2}}, deep1{{1, 1, 2}}, top0{{1, 0, level}}, top1{{1, 1, level}}, top2{{0, 1, level}};

TEST(PanelList, ImagesKeepTheirNormalsOut) {
    // The first panel has four corners, the second is a triangle with its last vertex doubled. The
    // argument 1 of REFPAN spares the panel at index 0, so only the triangle is mirrored in both
    // planes: 1 + 4 = 5 panels.
    std::vector<PanelVertices> panels{{deep0, deep1, top1, top0}, {deep0, deep1, top1, top1}};
    int isx = 1, isy = -2;
    core::REFPAN(panels, 1, isx, isy);
    EXPECT_EQ(std::pair(isx, isy), std::pair(0, -1));
    ASSERT_EQ(panels.size(), 5u);
    core::Panel panel;
    EXPECT_FALSE(core::PANGEO(panels[0], core::PanelSize::diagonal, panel).rejected());
    // The unmirrored side gives the direction to compare with. A mirror image reverses the sense
    // in which the vertices run, so without a new vertex order its normal would point the other
    // way.
    const real out = panel.normal()[0];
    for (std::size_t i = 1; i < 5; ++i) {
        EXPECT_FALSE(core::PANGEO(panels[i], core::PanelSize::diagonal, panel).rejected());
        EXPECT_EQ(panel.normal()[0], panel.centre[0] > 0 ? out : -out);
        EXPECT_EQ(panels[i][2], panels[i][3]);  // a triangle stays one
    }
}

TEST(PanelList, WaterlineSidesJoinTwoVerticesInTheSurface) {
    struct Case {
        PanelVertices panel;
        int side;
    };
    // Side s joins vertices s and s + 1, and side 3 leads back to vertex 0. A side between doubled
    // vertices has no length and does not count: {deep0, top1, top0, top0} gives side 1, not side
    // 2.
    const Case cases[] = {
        {{top1, top0, deep0, deep1}, 0},   {{deep1, top1, top0, deep0}, 1},  {{top0, deep0, deep1, top1}, 3},
        {{deep0, top1, top0, top0}, 1},    {{top1, top0, deep0, deep0}, 0},  {{top0, deep0, top1, top1}, 3},
        {{top1, top1, top0, deep0}, 1},    {{deep0, deep1, top1, top1}, -1},  // touches the surface with a corner
        {{deep0, deep0, deep1, top1}, -1},
    };
    for (const Case& c : cases) {
        const core::Waterline found = core::FSVERT(std::span(&c.panel, 1), level);
        ASSERT_EQ(found.sides.size(), c.side < 0 ? 0u : 1u) << &c - cases;
        for (const core::WaterlineSide& side : found.sides) EXPECT_EQ(side, (core::WaterlineSide{0, c.side}));
        EXPECT_EQ(std::pair(found.flat, found.corner), std::pair(-1, -1));
    }
    // Three vertices in the surface make panel 0 the corner case, and four make panel 1 the flat
    // one. Neither may add a waterline side.
    const PanelVertices rest[] = {{deep0, top0, top1, top2}, {top0, top1, top2, top2}};
    const core::Waterline found = core::FSVERT(rest, level);
    EXPECT_TRUE(found.sides.empty());
    EXPECT_EQ(std::pair(found.flat, found.corner), std::pair(1, 0));
}

}  // namespace
