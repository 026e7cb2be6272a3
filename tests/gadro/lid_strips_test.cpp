// The lid of a body: what counts as one, and how it is ordered in strips from the waterline inwards.
#include "gadro/lid_strips.h"

#include <gtest/gtest.h>

#include "support/scratch_directory.h"

namespace {

using Vertices = core::PanelVertices;

/// Puts panels at their place as bodies of the same shape.
gadro::Run run_of(const std::vector<Vertices>& panels, int bodies, int irr) {
    gadro::Run run;
    run.model.irr = irr;
    for (int b = 0; b < bodies; ++b) {
        run.model.bodies.push_back({.panels = int(panels.size()), .waterline = core::FSVERT(panels, 0).sides});
        for (const Vertices& vertices : panels) {
            run.vertices.push_back(vertices);
            EXPECT_FALSE(core::PANGEO(vertices, core::PanelSize::area, run.model.panels.emplace_back()).rejected());
        }
    }
    return run;
}

/// Messages stay out of the way.
struct Lid : testing::Test {
    ScratchDirectory directory;
    Lid() { EXPECT_TRUE(records::unit(core::screen_unit).open("messages", records::Open::unknown)); }
    ~Lid() override { EXPECT_TRUE(records::close_all()); }
};

}  // namespace

TEST_F(Lid, IsKnownByPlaceAndDirection) {
    const struct {
        real z;
        bool down;
        int flag;
        bool sound;
    } cases[] = {{-5e-5f, true, 1, true}, {-2e-4f, true, 0, true}, {5e-7f, true, 1, true},
                 {2e-6f, true, 1, false}, {0, false, -1, true},    {1, false, -1, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.z);
        Vertices panel{{{{0, 0, c.z}}, {{1, 0, c.z}}, {{1, 1, c.z}}, {{0, 1, c.z}}}};
        if (!c.down) std::ranges::reverse(panel);
        gadro::Run run = run_of({panel}, 1, 1);
        EXPECT_EQ(gadro::IFSPAN(run).done(), c.sound);
        EXPECT_EQ(run.model.surface_flags[0], c.flag);
        EXPECT_EQ(run.model.panels[0].centre[2], c.sound && c.flag == 1 ? 0 : c.z);
        run.model.irr = 0;
        EXPECT_EQ(gadro::IFSPAN(run).done(), c.flag != 1);
    }
}

/// Two rows lead in from a wall of two panels: one of three squares, and one that a triangle ends before its last.
TEST_F(Lid, IsOrderedInStrips) {
    const auto square = [](real x, real y) {
        return Vertices{{{{x, y, 0}}, {{x + 1, y, 0}}, {{x + 1, y + 1, 0}}, {{x, y + 1, 0}}}};
    };
    const auto wall = [](real y) { return Vertices{{{{3, y, -1}}, {{3, y + 1, -1}}, {{3, y + 1, 0}}, {{3, y, 0}}}}; };
    const Vertices triangle{{{{1, 1, 0}}, {{2, 1, 0}}, {{2, 2, 0}}, {{2, 2, 0}}}};
    gadro::Run run = run_of(
        {square(0, 0), wall(1), square(2, 0), triangle, square(0, 1), wall(0), square(1, 0), square(2, 1)}, 2, 1);
    ASSERT_TRUE(gadro::IFSPAN(run).done());
    EXPECT_EQ(run.model.bodies[1].hull_panels, 2);
    EXPECT_EQ(run.model.strip, (std::vector{2, 8, 4, 3, 3, 7, 1, 2, 16, 12, 3, 11, 15, 9, 0, 0}));

    std::vector<std::pair<int, int>> panels;
    for (const core::LidPanel& p : core::lid_panels(run.model)) panels.emplace_back(p.panel, p.waterline);
    EXPECT_EQ(panels, (std::vector<std::pair<int, int>>{
                          {7, 1}, {3, 1}, {2, 5}, {6, 5}, {0, 5}, {15, 9}, {11, 9}, {10, 13}, {14, 13}, {8, 13}}));
}
