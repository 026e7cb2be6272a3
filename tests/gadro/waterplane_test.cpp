// Lids inside the waterline for IRR = 3: they must cover the waterplane once, with their normals down.
#include "gadro/waterplane.h"

#include <numbers>
#include <random>

#include "box_fixture.h"
#include "gadro/panel_geometry.h"
#include "gadro/setup.h"
#include "gadro/waterplane_front.h"

namespace {

using gadro::PlanPoint;
using Polygon = std::vector<PlanPoint>;

// The triangles fan out from the first corner, and taking the next corner before the present one
// makes the sum positive for an outline that runs clockwise. Callers whose lines may run either
// way take the absolute value.
double area(const Polygon& p) {
    double twice = 0;
    for (std::size_t i = 0; i < p.size(); ++i) twice += gadro::turn(p[0], p[(i + 1) % p.size()], p[i]);
    return twice / 2;
}

/// An arc of a circle, in even sides; its angles are multiples of pi.
Polygon arc(const PlanPoint& centre, double radius, double from, double to, int sides) {
    Polygon p;
    // One point more than there are sides. A full circle therefore ends where it began, as build()
    // needs, since it doesn't join the last point to the first. Falling angles run clockwise: from
    // 0 to -2 in 32 sides gives 33 points.
    for (int i = 0; i <= sides; ++i) {
        const double t = (from + (to - from) * i / sides) * std::numbers::pi;
        p.push_back(centre + PlanPoint{{std::cos(t), std::sin(t)}} * radius);
    }
    return p;
}

/// Straight lines, divided into sides of length 1.
Polygon corners(const Polygon& at) {
    Polygon p{at[0]};
    for (std::size_t i = 1; i < at.size(); ++i) {
        // The length is rounded to a whole number of sides, so the corners must lie whole units
        // apart for sides of exactly 1. From (0, 12) to (4, 12) four points are added; the first
        // one is already there.
        const int n = int(std::lround(norm(at[i] - at[i - 1])));
        for (int j = 1; j <= n; ++j) p.push_back(at[i - 1] + (at[i] - at[i - 1]) * (double(j) / n));
    }
    return p;
}

/// Two rows of vertical panels below each waterline.
void build(gadro::Run& run, const std::vector<Polygon>& waterlines, int isx, int isy) {
    // The cases share the run of the fixture, so what the case before left in it has to go first.
    run = {};
    run.model.isx = isx;
    run.model.isy = isy;
    for (const Polygon& line : waterlines) {
        // Only neighbours in the list are joined. A line whose ends differ stays open, which is
        // right at a plane of symmetry and makes the gap in the test of failures.
        for (std::size_t i = 1; i < line.size(); ++i) {
            const auto at = [&](std::size_t k, real z) { return Vec3{{real(line[k][0]), real(line[k][1]), z}}; };
            // The rows reach from 0 to -1 and from -1 to -2. The direction of the line decides
            // which way the panels face: outer walls here run clockwise, a moonpool the other way.
            for (const real z : {0.f, -1.f})
                run.vertices.push_back({at(i - 1, z), at(i, z), at(i, z - 1), at(i - 1, z - 1)});
        }
    }
    core::Body& body = run.model.bodies.emplace_back();
    body.panels = int(run.vertices.size());
    // The sides of the waterline are found from the panels, so this has to come after the loop
    // that makes them.
    body.waterline = core::FSVERT(run.vertices, 0).sides;
    run.files.push_back({.geometry = "hull.gdf", .title = "", .stem = "hull"});
}

// Adds up the area of the panels that FSPAN3 puts behind those of the hull and compares it with
// the area within the waterlines, for both values of ISOR.
TEST_F(Box, WaterplaneIsCovered) {
    // Runs from (0, 4) through (1, 3) to (0, 2), the half of a column that x = 0 leaves. The open
    // side lies in that plane.
    const Polygon cut_column = arc({{0, 3}}, 1, 0.5, -0.5, 16);
    const Polygon column = arc({{4, 3}}, 1, 0, -2, 32);
    const Polygon dock =
        corners({{{0, 0}}, {{0, 12}}, {{4, 12}}, {{4, 4}}, {{9, 4}}, {{9, 12}}, {{13, 12}}, {{13, 0}}, {{0, 0}}});
    const double bow = std::asin(10. / 26) / std::numbers::pi;
    struct Case {
        std::string name;
        int isx, isy;
        std::vector<Polygon> waterlines;
    };
    const Case cases[] = {
        {"half a ship", 0, 1, {arc({{1, -24}}, 26, 0.5 + bow, 0.5 - bow, 40)}},
        {"quarter of a barge", 1, 1, {corners({{{0, 4}}, {{9, 4}}, {{9, 0}}})}},
        {"column cut by x = 0", 1, 1, {cut_column}},
        {"cut column and whole column", 1, 1, {column, cut_column}},
        {"column that touches x = 0", 1, 0, {arc({{1, 3}}, 1, 0, -2, 32)}},
        {"dock", 0, 0, {dock}},
    };
    for (const Case& c : cases) {
        for (const int isor : {0, 1}) {
            SCOPED_TRACE(c.name + ", ISOR=" + std::to_string(isor));
            build(run, c.waterlines, c.isx, c.isy);
            run.model.isor = isor;
            // Kept before the call, because the lids are told from the hull only by standing after
            // it.
            const std::size_t hull = run.vertices.size();
            ASSERT_TRUE(gadro::FSPAN3(run).done()) << log();
            EXPECT_EQ(std::size_t(run.model.bodies[0].panels), run.vertices.size());
            double covered = 0, inside = 0;
            for (std::size_t i = hull; i < run.vertices.size(); ++i) {
                core::Panel panel;
                const core::PanelCheck check = PANGEO(run.vertices[i], core::PanelSize::diagonal, panel);
                EXPECT_FALSE(check.rejected() || check.reflex);
                EXPECT_LT(panel.normal()[2], -0.9999f);
                covered += panel.area();
            }
            for (Polygon line : c.waterlines) {
                // The barge is cut by both planes, so its line lacks the corner at the origin.
                // Without it the area would be that of the triangle, 18, in place of 9 * 4 = 36.
                // The other open lines are closed by a straight side along their plane.
                if (c.name == "quarter of a barge") line.push_back({});
                inside += std::abs(area(line));
            }
            // The ratio makes one tolerance fit waterlines of different size. It is tight for ISOR
            // = 1, except for the dock, and looser for the rest.
            EXPECT_NEAR(covered / inside, 1, isor == 1 && c.name != "dock" ? 1e-5 : 5e-3);
        }
    }
    EXPECT_EQ(log().find("WARNING"), std::string::npos);
}

// Each case must leave `message` somewhere in the log and `last` as its final line, so that the
// general complaint and the specific reason are both checked.
TEST_F(Box, WaterplaneThatCantBeCoveredEndsTheRun) {
    const Polygon outside = arc({{0, 0}}, 5, 0, -2, 60), moonpool = arc({{0, 0}}, 2, 0, 2, 24);
    Polygon gap = outside;
    // The circle has 61 points, the last on top of the first. Without the first one, 59 sides
    // remain and the ends no longer meet.
    gap.erase(gap.begin());
    struct Case {
        std::vector<Polygon> waterlines;
        std::string message, last;
    };
    const std::string open = "Waterline panels do not form a closed contour",
                      body = "Error in generating free-surface panels for body N=1",
                      hole = "Hole in the waterplane: the panel file needs panels at z=0 around it, IRR=1";
    const Case cases[] = {
        {{outside, moonpool}, open, hole},
        {{gap}, open, body},
        {{gap, moonpool}, open, body},
        {{moonpool}, open, body},  // a hull that is turned inside out
        {{arc({{0, 0}}, 5, 0, -2, 300)}, "Number of free-surface panels exceeds limit 1200", body},
    };
    for (const Case& c : cases) {
        build(run, c.waterlines, 0, 0);
        EXPECT_FALSE(gadro::FSPAN3(run).done());
        EXPECT_NE(log().find(c.message), std::string::npos) << log();
        const std::string said = log();
        // Newlines at the end are cut off before the comparison. With nothing else in the log,
        // find_last_not_of gives npos, and adding 1 makes that an empty text.
        EXPECT_TRUE(said.substr(0, said.find_last_not_of('\n') + 1).ends_with(c.last)) << said;
    }
}

// The body in the middle lies 2 deeper and gets no lid, so the lids of its neighbours must go in
// between the bodies and not at the end of the list.
TEST_F(Box, LidStandsBehindItsOwnBody) {
    write_list("TWO.GDF", {{.file = "BOX.GDF"},
                           {.file = "DEEP.GDF", .position = {{9, 0, -2}}},
                           {.file = "BOX.GDF", .position = {{5, 0, 0}}}});
    change("BOX.GDF", "1. 9.80665", "2. 9.80665");
    std::filesystem::copy("BOX.GDF", "DEEP.GDF");
    change("fnames.zeb", "BOX.GDF", "TWO.GDF");
    write_control({.irr = 3, .ilog = 1});
    ASSERT_TRUE(read() && gadro::SETUP1(run).done()) << log();
    // The three bodies share one geometry with 12 panels. Those at the surface get 16 more for the
    // lid, which makes 28 + 12 + 28 = 68.
    EXPECT_EQ(run.model.bodies[0].panels, 28);
    EXPECT_EQ(run.model.bodies[1].panels, 12);
    EXPECT_EQ(run.vertices.size(), 68u);
    // Index 12 is the first panel after the hull of the first body, so its lid begins here.
    EXPECT_EQ(run.vertices[12][0][2], 0);
    EXPECT_FALSE(std::filesystem::exists("DEEP.idf"));

    // The file for the user is a geometry file itself.
    const std::vector<core::PanelVertices> first(run.vertices.begin(), run.vertices.begin() + 28);
    // The written file takes the place of the input, and reading it must give back hull and lid of
    // the first body, in the same order. Its panels were copied before, because the run is
    // emptied.
    std::filesystem::rename("BOX_1.idf", "LID.GDF");
    change("fnames.zeb", "TWO.GDF", "LID.GDF");
    run = {};
    ASSERT_TRUE(read()) << log();
    EXPECT_TRUE(run.title.starts_with(" Free surface discretizaton; GDF=BOX.GDF"));
    EXPECT_EQ(run.vertices, first);
}

/// How many panels a point lies in, or in how many polygons.
template <class Polygons>
int covers(const Polygons& polygons, const PlanPoint& at) {
    // Counts by the even-odd rule: a side that crosses the height of the point on one side of it
    // turns `inside` over. The comparisons with > let a corner at just that height count once, and
    // level sides or sides of no length don't count.
    int n = 0;
    for (const auto& p : polygons) {
        bool inside = false;
        for (std::size_t i = 0; i < p.size(); ++i) {
            const PlanPoint a{{p[i][0], p[i][1]}}, b{{p[(i + 1) % p.size()][0], p[(i + 1) % p.size()][1]}};
            if ((a[1] > at[1]) != (b[1] > at[1])) inside ^= (gadro::turn(a, b, at) > 0) == (b[1] > a[1]);
        }
        n += inside;
    }
    return n;
}

double distance(const Polygon& line, const PlanPoint& at) {
    double least = 1e9;
    for (std::size_t i = 0; i < line.size(); ++i) {
        const PlanPoint &a = line[i], way = line[(i + 1) % line.size()] - a;
        // The clamp keeps the nearest point between the ends of the side. Neighbouring points must
        // differ, since the squared length of the side is the divisor.
        const double t = std::clamp(dot(at - a, way) / dot(way, way), 0.0, 1.0);
        least = std::min(least, norm(a + way * t - at));
    }
    return least;
}

TEST(WaterplaneFront, CoversIrregularWaterlinesOnce) {
    // The fixed seed gives the same waterlines on each run, so that a round named in a failure can
    // be found again.
    std::mt19937 random(4);
    const auto between = [&](double a, double b) { return std::uniform_real_distribution(a, b)(random); };
    for (int round = 0; round < 200; ++round) {
        SCOPED_TRACE(round);
        // Seen from the origin the points follow each other, so that the waterline can't cross itself.
        const int n = int(between(8, 90)), lobes = int(between(1, 6));
        // These ranges keep the radius above zero: at the least it is (1 - 0.8) * (1 - 0.3) = 0.14
        // before the stretch.
        const double depth = between(0, 0.8), rough = between(0, 0.3), uneven = between(0, 0.9),
                     stretch = between(1, 6);
        Polygon line;
        for (int i = 0; i < n; ++i) {
            // The minus sign makes the line run clockwise. A point moves by less than 0.9 of a
            // step, so it can't pass the next one.
            const double t = -2 * std::numbers::pi * (i + between(0, uneven)) / n;
            const double r = (1 + depth * std::sin(lobes * t)) * between(1 - rough, 1 + rough);
            // Rounded to real and back, so that the line holds the same numbers as panels, whose
            // vertices are real.
            line.push_back({{double(real(stretch * r * std::cos(t))), double(real(r * std::sin(t)))}});
        }
        double sum = 0, shortest = 1e9;
        bool needle = false;
        for (std::size_t i = 0; i < line.size(); ++i) {
            const PlanPoint &p = line[i], &next = line[(i + 1) % line.size()], &after = line[(i + 2) % line.size()];
            sum += norm(next - p);
            shortest = std::min(shortest, norm(next - p));
            needle = needle || gadro::TRICOS(p, after, next).third < -0.99;
        }
        const double size = 1.4 * sum / n;
        std::vector<core::PanelVertices> panels;
        ASSERT_TRUE(gadro::FSFRNT(line, {size, 0, 10'000}, panels).done());
        for (int i = 0; i < 200; ++i) {
            // Points are drawn from a rectangle about the waterline, so that some fall inside and
            // others outside.
            const PlanPoint at{{between(-2, 2) * stretch, between(-2, 2)}};
            const int lids = covers(panels, at);
            EXPECT_LE(lids, 1);
            // Triangles of this size may cut across the corners of the waterline. Near it only a
            // double cover is an error; further in or out the count must agree with the polygon.
            if (distance(line, at) > 0.75 * size) {
                EXPECT_EQ(lids, covers(std::array{line}, at));
            }
        }

        // Triangles that are smaller than the shortest side follow the waterline point by point.
        if (needle || shortest < 0.1 * size) continue;
        panels.clear();
        // Rounds with a very short side were skipped above: with a mean side of 1, `size` is 1.4
        // and the shortest must be at least 0.14.
        ASSERT_TRUE(gadro::FSFRNT(line, {1.9 * shortest, 0, 100'000}, panels).done());
        double covered = 0;
        for (const core::PanelVertices& p : panels) {
            EXPECT_GT(gadro::twice_plan_area(p), 0);
            covered += gadro::twice_plan_area(p) / 2;
        }
        // No absolute value is taken: the line runs clockwise, so both areas are positive, and a
        // reversed triangle has already failed above.
        EXPECT_NEAR(covered / area(line), 1, 1e-5);
    }
}

}  // namespace
