// The panels around a waterline that wave-drift damping works on when the user gives none.
#include "gadro/surface_panels.h"

#include <gtest/gtest.h>

#include <numbers>

#include "core/files/free_surface_file.h"
#include "support/full_disk.h"
#include "support/scratch_directory.h"

namespace gadro {
namespace {

/// A round wall of radius 1 that stands in the water, over the part of it that the planes of symmetry leave.
Run round_wall(int isx, int isy, double x = 0, double y = 0, bool whole = false) {
    Run run;
    run.model.isx = isx, run.model.isy = isy;
    run.model.bodies = {{.length = 2}};
    run.surface = "A.FDF";
    const int sides = 16 / (whole ? 1 : (1 + isx) * (1 + isy));
    for (int i = 0; i < sides; ++i) {
        const auto vertex = [&](int k, real z) {
            const double angle = k * std::numbers::pi / 8;
            return Vec3{{real(x + std::cos(angle)), real(y + std::sin(angle)), z}};
        };
        run.vertices.push_back({vertex(i, -1), vertex(i + 1, -1), vertex(i + 1, 0), vertex(i, 0)});
    }
    run.model.bodies[0].waterline = core::FSVERT(run.vertices, 0).sides;
    return run;
}

/// What the surface of `run` covers, times the square of the length scale; 0 when there is none.
double covered(Run run, std::size_t panels) {
    EXPECT_TRUE(WDDFDF(run).done());
    EXPECT_EQ(run.model.drift.surface.size(), panels);
    double area = 0;
    for (const core::Panel& panel : run.model.drift.surface) {
        area += panel.area();
        EXPECT_GT(panel.normal()[2], 0.999f);
        EXPECT_GE(panel.centre[1] * run.model.isy, 0);
        EXPECT_GE(panel.centre[0] * run.model.isx, 0);
    }
    return area;
}

TEST(SurfacePanels, FillTheRingAroundTheHull) {
    // The waterline and the outer circle, of radius 6, have 16 corners.
    const double ring = 8 * std::sin(std::numbers::pi / 8) * (36 - 1);
    const struct { int isx, isy; } cases[] = {{0, 0}, {0, 1}, {1, 1}};
    for (const auto& [isx, isy] : cases) {
        const ScratchDirectory directory;
        const int parts = (1 + isx) * (1 + isy);
        EXPECT_NEAR(covered(round_wall(isx, isy), std::size_t(128 / parts)), ring / parts, 1e-3);
    }
    // One of two hulls, two radii off the plane between them: the circle is cut there.
    const ScratchDirectory directory;
    const double area = covered(round_wall(0, 1, 3, 2, true), 128);
    EXPECT_GT(area, 0.55 * ring);
    EXPECT_LT(area, 0.8 * ring);
}

TEST(SurfacePanels, NeedOneWaterline) {
    const ScratchDirectory directory;
    gadro::Run two = round_wall(0, 0);
    for (const core::PanelVertices& panel : round_wall(0, 0, 5, 0).vertices) two.vertices.push_back(panel);
    two.model.bodies[0].waterline = core::FSVERT(two.vertices, 0).sides;
    EXPECT_FALSE(WDDFDF(two).done());
    gadro::Run submerged = round_wall(0, 0);
    submerged.model.bodies[0].waterline.clear();
    EXPECT_FALSE(WDDFDF(submerged).done());
    EXPECT_FALSE(std::filesystem::exists("A.FDF"));
}

TEST(SurfacePanels, AreAllThereOrNone) {
    const ScratchDirectory directory;
    gadro::Run run = round_wall(0, 0);
    {
        const FullDisk disk(1000);
        EXPECT_FALSE(WDDFDF(run).done());
    }
    EXPECT_TRUE(WDDFDF(run).done());
}

}  // namespace
}  // namespace gadro
