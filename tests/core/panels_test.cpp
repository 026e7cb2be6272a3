/*
 * Checks the geometry of single panels, the Gauss-Legendre rule and the split of a symmetric
 * problem into parts. Most expected numbers can be worked out by hand from a square of side 2.
 * PANGEO turns four vertices into a Panel and returns the defects it found, and the tests compare
 * its frame, moments and Gauss points with each other and with the exact values. SYMSET is checked
 * by tables of modes and components for each symmetry.
 */
#include "core/hull/panels.h"

#include <gtest/gtest.h>

#include "core/hull/symmetry.h"

using namespace core;

namespace {

void expect_near(Vec3 a, Vec3 b, double tolerance) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(a[i], b[i], tolerance) << "component " << i;
}

// Seen from above, the vertices run counterclockwise, and the normal comes out downwards. It
// therefore points to the side from which they run clockwise, and the reversed order further down
// turns it up.
const PanelVertices square{{{{1, 1, 0}}, {{-1, 1, 0}}, {{-1, -1, 0}}, {{1, -1, 0}}}};

}  // namespace

TEST(Panels, FrameOfASquare) {
    Panel p;
    EXPECT_FALSE(PANGEO(square, PanelSize::diagonal, p).rejected());
    expect_near(p.normal(), {{0, 0, -1}}, 1e-6);
    expect_near({{p.axes(0, 0), p.axes(0, 1), p.axes(0, 2)}}, {{0, 1, 0}}, 1e-6);
    expect_near({{p.axes(1, 0), p.axes(1, 1), p.axes(1, 2)}}, {{1, 0, 0}}, 1e-6);
    expect_near(p.centre, {{0, 0, 0}}, 1e-6);
    EXPECT_FLOAT_EQ(p.area(), 4);
    // With PanelSize::diagonal, size2 is the squared diagonal, 2 * 2 + 2 * 2 = 8, and length is
    // the area divided by that diagonal.
    EXPECT_FLOAT_EQ(p.size2, 8);
    EXPECT_FLOAT_EQ(p.length, 4 / std::sqrt(8.f));
    // The order is the area, three moments of second, four of third and five of fourth degree. 1.5
    // times the integral of x * x, 4 / 3, gives 2. For x^4 and x^2 y^2 the integrals 4 / 5 and 4 /
    // 9 times 15 / 4 give 3 and 5 / 3. Odd powers cancel on the square.
    const real expected[13] = {4, 2, 0, 2, 0, 0, 0, 0, 3, 0, 5.f / 3, 0, 3};  // with the factors of the far field
    for (std::size_t m = 0; m < 13; ++m) EXPECT_NEAR(p.moment[m], expected[m], 1e-6) << "moment " << m;

    PANGEO({square[3], square[2], square[1], square[0]}, PanelSize::area, p);
    expect_near(p.normal(), {{0, 0, 1}}, 1e-6);
    EXPECT_FLOAT_EQ(p.length, 1);
    EXPECT_FLOAT_EQ(p.size2, 4);
}

/// The Gauss rule integrates the bilinear panel exactly, so on a flat one it must agree with the moments of the polygon
/// up to the third power.
TEST(Panels, MomentsAndGaussRuleAgree) {
    const PanelVertices skew{{{{.5f, .4f, -.2f}}, {{.9f, -.3f, -.35f}}, {{-.4f, -.5f, -.6f}}, {{-.5f, .45f, -.5f}}}};
    Panel p;
    EXPECT_FALSE(PANGEO(skew, PanelSize::diagonal, p).rejected());
    double sum[6] = {};
    for (std::size_t k = 0; k < 4; ++k) {
        const Vec3 local = p.axes * (p.gauss_point[k] - p.centre);
        const double w = p.gauss_weight[k], x = local[0], y = local[1];
        const double term[6] = {1, x, y, 1.5 * x * x, 3 * x * y, 1.5 * y * y};
        for (int i = 0; i < 6; ++i) sum[i] += w * term[i];
    }
    // The weights add up to the area, and the first moments vanish because local coordinates start
    // at the centroid.
    EXPECT_NEAR(sum[0], p.area(), 1e-6);
    EXPECT_NEAR(sum[1], 0, 1e-6);
    EXPECT_NEAR(sum[2], 0, 1e-6);
    // The panel stores no first moments, so its moment m stands beside sum[m + 2]. The mixed
    // moment may be close to zero, hence a tolerance relative to moment[1].
    for (std::size_t m = 1; m < 4; ++m) EXPECT_NEAR(sum[m + 2], p.moment[m], 1e-3 * p.moment[1]) << "moment " << m;
}

TEST(Panels, ChecksFindBadPanels) {
    // The point inside lies within the triangle a, c, d of area 2 and cuts the triangle a, inside,
    // c of area 1 from it, which leaves 1. In the bow tie the two halves run in opposite senses
    // and their areas cancel.
    const Vec3 a{{1, 1, 0}}, b{{-1, 1, 0}}, c{{-1, -1, 0}}, d{{1, -1, 0}}, inside{{.5f, -.5f, 0}};
    struct Case {
        const char* name;
        PanelVertices vertices;
        bool no_area, reflex, crossing;
        double area;
    } const cases[] = {
        {"triangle", {a, b, c, c}, false, false, false, 2},
        {"triangle, last side of rounding size", {a, b, c, {{-1 - 1e-7f, -1 + 1e-7f, 0}}}, false, false, false, 2},
        {"one corner inwards", {a, inside, c, d}, false, true, false, 1},
        {"bow tie", {a, b, d, c}, true, false, true, 0},
        {"point", {a, a, a, a}, true, false, false, 0},
    };
    for (const Case& t : cases) {
        SCOPED_TRACE(t.name);
        Panel p;
        const PanelCheck check = PANGEO(t.vertices, PanelSize::diagonal, p);
        EXPECT_EQ(check.no_area, t.no_area);
        EXPECT_EQ(check.reflex, t.reflex);
        EXPECT_EQ(check.crossing, t.crossing);
        EXPECT_NEAR(p.area(), t.area, 1e-5);
    }
}

TEST(Panels, GaussLegendreRule) {
    real x[5], w[5];
    // The length of the spans sets the number of points. A single one is the middle of 1 to 4, and
    // its weight is the length 3.
    FSPANG(1, 4, {x, 1}, {w, 1});
    EXPECT_FLOAT_EQ(x[0], 2.5);
    EXPECT_FLOAT_EQ(w[0], 3);
    FSPANG(1, 4, x, w);
    double sum = 0;
    // Five points are exact up to the power 2 * 5 - 1 = 9, and the integral of x^9 from 1 to 4 is
    // (4^10 - 1) / 10.
    for (int i = 0; i < 5; ++i) sum += w[i] * std::pow(x[i], 9);
    EXPECT_NEAR(sum / ((std::pow(4., 10) - 1) / 10), 1, 1e-6);
    EXPECT_LT(x[0], x[1]);
}

TEST(Symmetry, PlansKeepThePartsThatAreSolved) {
    // The plan lists modes by their place in this array, not by their code. A zero code is
    // skipped, so generalised gives places 0, 2, 3 and 4, and its code 3 may occur twice.
    const int all[] = {1, 2, 3, 4, 5, 6}, heave[] = {0, 0, 3, 0, 0, 0}, generalised[] = {1, 0, 3, 5, 3};
    struct Case {
        int isx, isy;
        std::span<const int> codes;
        bool all_parts;
        std::vector<int> images, types;
        std::vector<std::vector<int>> modes, components;
    } const cases[] = {
        {0, 0, all, false, {1}, {1}, {{0, 1, 2, 3, 4, 5}}, {{1, 2, 3, 4}}},
        {1, 1, heave, false, {1, 2, 3, 4}, {1}, {{2}}, {{1}}},
        {1, 1, heave, true, {1, 2, 3, 4}, {1, 2, 3, 4}, {{2}, {}, {}, {}}, {{1}, {2}, {3}, {4}}},
        {1, -1, all, true, {1, 2, 3, 4}, {1, 2}, {{1, 2, 3}, {0, 4, 5}}, {{1}, {2}}},
        {0, 1, generalised, false, {1, 4}, {1}, {{0, 2, 3, 4}}, {{1, 2}}},
        {1, 1, generalised, false, {1, 2, 3, 4}, {1, 2}, {{2, 4}, {0, 3}}, {{1}, {2}}},
    };
    for (const Case& t : cases) {
        SCOPED_TRACE(testing::Message() << "isx " << t.isx << " isy " << t.isy << " modes " << t.codes.size());
        const SymmetryPlan plan = SYMSET(t.isx, t.isy, t.codes, t.all_parts);
        EXPECT_EQ(plan.images, t.images);
        ASSERT_EQ(plan.parts.size(), t.types.size());
        for (std::size_t k = 0; k < t.types.size(); ++k) {
            EXPECT_EQ(plan.parts[k].type, t.types[k]);
            EXPECT_EQ(plan.parts[k].modes, t.modes[k]);
            EXPECT_EQ(plan.parts[k].components, t.components[k]);
        }
        // mode leads from a solution to its mode and solution leads back, so the round trip must
        // return s.
        for (int s = 0; s < plan.solutions(); ++s) EXPECT_EQ(plan.solution[plan.mode[s]], s);
    }
}
