// The free-surface panel file, and the surface that is built from it.
#include "core/files/free_surface_file.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "core/run_log.h"
#include "support/scratch_directory.h"
#include "support/solver_input.h"

namespace {

using namespace core;

/// A hull of one panel with a side in the waterline from (0.5, 0) to (0, 0.5), length scale 10.
PotentialRun some_run(int isx, int isy) {
    PotentialRun model;
    model.isx = isx, model.isy = isy, model.idiag = 1;
    model.bodies = {Body{.length = 10, .panels = 1, .waterline = {{0, 2}}}};
    // The coordinates are already divided by the length of 10. The waterline entry {0, 2} means
    // panel 0 and its side 2, counted from zero: from the third vertex to the fourth, both at z =
    // 0.
    const PanelVertices hull{{{{0, 0.5, -1}}, {{0.5, 0, -1}}, {{0.5, 0, 0}}, {{0, 0.5, 0}}}};
    PANGEO(hull, PanelSize::diagonal, model.panels.emplace_back());
    return model;
}

/// A ring of panels between the radii 10 and 20 over a sector, as straight-sided as the partition circle.
std::vector<PanelVertices> ring(double first, double span, int n) {
    std::vector<PanelVertices> panels;
    for (int k = 0; k < n; ++k) {
        const auto at = [&](double r, int i) {
            // The angle is worked out from the index instead of being added up, so neighbouring
            // panels get exactly the same corners and no gap opens between them.
            const double angle = first + span * i / n;
            return Vec3{{real(r * std::cos(angle)), real(r * std::sin(angle)), 0}};
        };
        // Inner corner, outer corner, then the same two at the next angle: anticlockwise when seen
        // from above.
        panels.push_back({at(10, k), at(20, k), at(20, k + 1), at(10, k + 1)});
    }
    return panels;
}

/// Gauss's theorem holds between the areas and the lines around them, and the quadrature is exact for polynomials.
TEST(FreeSurfaceFile, RimClosesTheSurface) {
    constexpr double pi = std::numbers::pi;
    struct Case {
        int isx, isy, annuli;
        double first, span;
    };
    // The sector is the part that the symmetry leaves: a whole circle without it, the half y > 0
    // with isy, the half x > 0 with isx, and a quarter with both.
    const Case cases[] = {{0, 0, 0, 0, 2 * pi}, {0, 1, 0, 0, pi},       {1, 0, 0, -pi / 2, pi}, {1, 1, 0, 0, pi / 2},
                          {0, 0, 3, 0, 2 * pi}, {1, 0, 3, -pi / 2, pi}, {1, 1, 3, 0, pi / 2}};
    ScratchDirectory directory;
    for (const Case& c : cases) {
        const int n = 64;
        fill("A.FDF", [&](records::File& file) {
            write_free_surface(file, {"A ring", 20, 0, n, {c.annuli, 10, 4, 3}}, ring(c.first, c.span, n));
        });

        SurfaceGrid surface;
        ASSERT_TRUE(RDFDF("A.FDF", some_run(c.isx, c.isy), surface).done());
        EXPECT_EQ(surface.head.title, "A ring" + std::string(66, ' '));
        // Lengths are divided by the body's 10: the partition radius 20 becomes 2, and three
        // annuli of width 10 add 3, which makes 5.
        const double outer = c.annuli ? 5 : 2;
        EXPECT_FLOAT_EQ(surface.radius, real(outer));
        EXPECT_NEAR(surface.step, 1, 1e-5);
        // The 4 in the head gives 16 intervals around the sector. An open sector has a station at
        // both ends, so 17.
        const int stations = c.isx == 0 && c.isy == 0 ? 16 : 17;  // a whole circle ends where it begins
        // Each annulus has 3 points at every station. The whole circle with annuli thus has 64 + 3
        // * 16 * 3 = 208 area points, and a half or a quarter has 64 + 3 * 17 * 3 = 217.
        EXPECT_EQ(surface.areas, n + c.annuli * stations * 3);
        EXPECT_EQ(surface.rim, c.annuli ? stations : n);
        ASSERT_EQ(surface.size(), surface.first_waterline() + 1);
        // Points after the areas lie on lines, first the rim and then the waterline, and each has
        // its entry in `lines`.
        ASSERT_EQ(surface.size() - surface.areas, std::int64_t(surface.lines.size()));

        double area = 0, flux = 0, inwards = 0;
        for (std::int64_t i = 0; i < surface.first_waterline(); ++i) {
            const SurfacePoint& p = surface.points[i];
            if (i < surface.areas) area += p.weight;
            // Taken over all points before the waterline, but the expected sum is that of the
            // outer circle alone: radius times arc, span * outer * outer. The area points must
            // therefore add nothing.
            flux += p.weight * (p.nx * p.x + p.ny * p.y);
            // Measures from the middle of the sector and brings the result to between -pi and pi,
            // so a sector across the jump of atan2 needs no special case.
            const double angle = std::remainder(std::atan2(p.y, p.x) - c.first - c.span / 2, 2 * pi);
            inwards += std::abs(angle) <= c.span / 2 + 1e-6;
        }
        // The inner radius is 1. Chords of 64 panels around a whole circle enclose about 0.16 %
        // less than the circle, which the tolerance allows.
        EXPECT_NEAR(area, c.span / 2 * (outer * outer - 1), 3e-3 * area);
        EXPECT_NEAR(flux, c.span * outer * outer, 1e-3 * flux);
        EXPECT_EQ(inwards, surface.first_waterline());

        const SurfacePoint& waterline = surface.points.back();
        // The one side of the waterline has its point in the middle, (0.25, 0.25), and its length
        // sqrt(0.5) as weight.
        EXPECT_NEAR(waterline.x, 0.25, 1e-6);
        EXPECT_NEAR(waterline.y, 0.25, 1e-6);
        EXPECT_NEAR(waterline.weight, std::sqrt(0.5), 1e-6);
        // Checks the direction: from (0.5, 0) to (0, 0.5) gives 0.5 + 0.5 = 1, while the reverse
        // gives 0.
        EXPECT_NEAR(surface.lines.back().from[0] + surface.lines.back().to[1], 1, 1e-6);
    }
}

// Four x and then four y: the square from (1, 1) to (3, 3), with area 4 and centre (2, 2). At a
// scale of 0.1 that becomes 0.04 and 0.2.
const std::string one_panel = "3 1 1 3\n1 1 3 3\n";

/// Panels are times the scale; what belongs to the rim isn't needed, but the panels are.
TEST(FreeSurfaceFile, GivesPanelsAlone) {
    ScratchDirectory directory;
    std::vector<Panel> panels;
    std::string title;
    write_file("A.FDF", "Title\n5.\n1 1\n0 0 0 0\n" + one_panel);
    ASSERT_TRUE(RDFDF("A.FDF", 0.1f, PanelSize::diagonal, title, panels).done());
    ASSERT_EQ(panels.size(), 1u);
    EXPECT_NEAR(panels[0].area(), 0.04, 1e-7);
    EXPECT_NEAR(panels[0].centre[0], 0.2, 1e-7);
    // A file without panels is an error for this overload, though the one that builds a surface
    // accepts it.
    write_file("A.FDF", "Title\n5.\n0 1\n0\n");
    EXPECT_FALSE(RDFDF("A.FDF", 0.1f, PanelSize::diagonal, title, panels).done());
}

TEST(FreeSurfaceFile, FaultsAreReported) {
    struct Case {
        std::string text, message;
    };
    // The test looks for this text in the log, so it must agree with what RDFDF writes letter by
    // letter.
    const std::string annuli_fault = "Error in reading the parmameter NAL,DELR,NCIRE,NGSP";
    // An empty message stands for a file that is accepted. The huge counts would overflow 64 bits
    // when multiplied, so they must be caught before any array is sized. In free-form input ",,"
    // leaves a value out, which is refused here. A number after the last panel passes, but text
    // does not.
    const Case cases[] = {
        {"", "Unable to read header of FDF"},
        {"Title\n", "Unable to read partition radius"},
        {"Title\n-1.\n1 1\n0\n" + one_panel, "Unable to read partition radius"},
        {"Title\n5.\n1\n", "Unable to read NPF and NTCL "},
        {"Title\n5.\n-1 1\n0\n", "Unable to read NPF and NTCL "},
        {"Title\n5.\n1 0\n0\n" + one_panel, "Unable to read NPF and NTCL "},
        {"Title\n5.\n1 1\n", annuli_fault},
        {"Title\n5.\n1 1\n-1\n", annuli_fault},
        {"Title\n5.\n1 1\n2 1.\n", annuli_fault},
        {"Title\n5.\n1 1\n2 -1. 3 4\n" + one_panel, annuli_fault},
        {"Title\n5.\n1 1\n2 1. 32 4\n" + one_panel, annuli_fault},
        {"Title\n5.\n1 1\n2 1. 3 0\n" + one_panel, annuli_fault},
        {"Title\n5.\n1 1\n2000000000 1. 20 2000000000\n" + one_panel,
         "Insufficient memory to allocate arrays in RDFDF"},
        {"Title\n5.\n2 1\n0\n" + one_panel, "Unable to read free-surface panel I=2"},
        {"Title\n5.\n2 1\n0\n" + one_panel + "3 1 1 3\n1 ,, 3 3\n", "Unable to read free-surface panel I=2"},
        {"Title\n5.\n1 1\n0\n1 1 1 1\n1 1 1 1\n", " Error: panel area is less than 1.E-10 for panel I=1"},
        {"Title\n5.\n1 1\n0\n" + one_panel + "end\n", "Extra data at the end of f-s data file"},
        {"Title\n5.\n1 1\n0 of annuli\n" + one_panel + "7.\n", ""},
        {"Title\n0.\n0 0\n0\n", ""},
    };
    ScratchDirectory directory;
    // Shared by all the cases, so each read has to replace what the one before it left.
    SurfaceGrid surface;
    for (const Case& c : cases) {
        write_file("A.FDF", c.text);
        OPNLOG(log_unit, "test.log", "test");
        EXPECT_EQ(RDFDF("A.FDF", some_run(0, 0), surface).done(), c.message.empty()) << c.text;
        // The log must be closed before its text is read, and before the next case opens it again.
        ASSERT_TRUE(records::unit(log_unit).close());
        EXPECT_NE(file_text("test.log").find(c.message), std::string::npos) << c.text << file_text("test.log");
    }
    // The last case is a good file without panels: no panels of earlier cases may be left, only
    // the hull's one waterline point.
    EXPECT_TRUE(surface.head.empty());
    EXPECT_EQ(surface.size(), 1) << "the waterline stays";
    EXPECT_FALSE(RDFDF("B.FDF", some_run(0, 0), surface).done());
}

}  // namespace
