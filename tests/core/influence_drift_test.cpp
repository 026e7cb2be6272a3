// The integrals of wave-drift damping.
#include "core/influence/influence_drift.h"

#include <gtest/gtest.h>

#include "core/hull/panels.h"

using namespace core;

namespace {

// Room for eight complex results of one panel, written through the pointers in `planes`. These
// point into this object's own `parts`, so a copy would still refer to the original. Being plain
// pointers, they let even a const Values be filled.
struct Values {
    Matrix<real> parts{1, 16};
    std::array<Plane, 8> planes;

    Values() {
        for (std::int64_t k = 0; k < 8; ++k) planes[k] = {&parts(0, 2 * k), &parts(0, 2 * k + 1)};
    }
    cplx operator[](std::size_t k) const { return {*planes[k].re, *planes[k].im}; }
};

/// A small square about `centre` with this normal.
Panel square(const Vec3& centre, const Vec3& normal, real side) {
    // u is horizontal and v completes the square, so the normal must have unit length and a
    // horizontal part, or u would have no length to scale. Normal (0.6, 0, -0.8) and side 0.3 give
    // u = (0, -0.15, 0) and v = (-0.12, 0, -0.09).
    Vec3 u = cross(normal, Vec3{{0, 0, 1}});
    u *= side / 2 / norm(u);
    const Vec3 v = cross(normal, u);
    Panel panel;
    EXPECT_FALSE(PANGEO({centre - u - v, centre - u + v, centre + u + v, centre + u - v}, PanelSize::diagonal, panel)
                     .rejected());
    // Guards the order of the corners: the other way round the normal would point backwards and
    // flip the sign of every normal derivative.
    EXPECT_GT(dot(panel.normal(), normal), 0.999f);
    return panel;
}

}  // namespace

/// In waves far longer than all distances dG/dK is -2 (log(K (Z + r) / 2) + 1.5772 + i pi), with r the distance to the
/// source's mirror image and Z its vertical part.
TEST(DriftInfluence, OfASmallPanel) {
    // The long-wave case can be worked by hand. The point is 1 away horizontally and 1.1
    // vertically from the mirror image, so r = 1.4866 and -2 (log(1.2933e-5) + 1.5772) = 19.357,
    // with -2 pi as imaginary part: the seventh value. The eighth is its derivative along the
    // panel's normal, -2 * 0.8 / 1.4866 = -1.0763; the horizontal part drops out as the offset is
    // at right angles to it.
    const struct {
        real K, depth;
        std::array<cplx, 8> value;
    } cases[] = {{0.8f,
                  -1,
                  {{{2.4061f, 0.0746f},
                    {-1.8046f, -0.0560f},
                    {-0.0481f, -0.0015f},
                    {-3.4102f, -1.5234f},
                    {0.3019f, 1.0726f},
                    {-0.4732f, 0.0137f},
                    {-2.3348f, 0.5043f},
                    {1.5253f, 1.0888f}}}},
                 {0.8f,
                  1,
                  {{{2.3563f, -1.2011f},
                    {-1.7672f, 0.9008f},
                    {-0.0471f, 0.0240f},
                    {-2.4444f, -0.2276f},
                    {-0.3757f, 1.2967f},
                    {-0.4813f, 0.2748f},
                    {-1.6497f, 1.5518f},
                    {0.5795f, 0.4224f}}}},
                 {1e-5f,
                  -1,
                  {{{0, 0.8322f},
                    {0, -0.6241f},
                    {0, 0},
                    {0, -1.1537f},
                    {0, 0.0851f},
                    {0, 0},
                    {19.3570f, -6.2832f},
                    {-1.0763f, 0}}}}};
    // So small a panel acts as a point, and its integral divided by its area can be compared with
    // values at the centre.
    const std::vector<Panel> panels{square({{-0.5f, 0.4f, -0.7f}}, {{0.36f, 0.48f, -0.8f}}, 0.01f)};
    for (const auto& c : cases) {
        const Wave wave{1, c.K, c.K, c.depth};
        FrequencySlopes slopes(panels, wave);
        ASSERT_TRUE(slopes.prepare().done());
        const Values values;
        ASSERT_TRUE(slopes.RNKFIN({{0.3f, -0.2f, -0.4f}}, 0, 1, values.planes).done());
        // The tolerance is relative above size 1 and absolute below, since some expected values
        // are 0.
        for (std::size_t k = 0; k < 8; ++k)
            EXPECT_LT(std::abs(values[k] / panels[0].area() - c.value[k]), 1e-3 * std::max(1.f, std::abs(c.value[k])))
                << "A" << k + 1 << " at K " << c.K << ", depth " << c.depth << ": " << values[k] / panels[0].area();
    }
}

/// The second vertical derivative is that of the values below the surface, whatever the unit of length.
TEST(DriftInfluence, BendsAtTheSurface) {
    const struct {
        real unit, depth;
        Vec3 point;
    } cases[] = {{1, -1, {{0.2f, 0.4f, 0}}}, {1, -1, {{3, 5, 0}}},           {1, 1, {{0.2f, 0.4f, 0}}},
                 {1, 1, {{3, 5, 0}}},        {1e-3f, -1, {{0.2f, 0.4f, 0}}}, {1e3f, -1, {{0.2f, 0.4f, 0}}}};
    for (const auto& [unit, depth, point] : cases) {
        SCOPED_TRACE(testing::Message() << "unit " << unit << " depth " << depth << " x " << point[0]);
        const std::vector<Panel> panels{square(unit * Vec3{{0.5f, 0.2f, -0.3f}}, {{0.6f, 0, -0.8f}}, 0.3f * unit)};
        // Lengths grow with the unit and K shrinks with it, so K times any length, and with it the
        // physical problem, stays the same.
        const Wave wave{1, 0.8f / unit, 0.8f / unit, depth * unit};
        GreenDepth green;
        if (depth > 0) {
            ASSERT_TRUE(HGRN98(0.8f * depth, green).done());
        }
        SurfacePointInfluence influence(panels, wave, green);
        const Values values;
        const Vec3 p = unit * point;
        ASSERT_TRUE(influence.FSGRNI(p, 0, 1, values.planes).done());
        // Takes z in units of length, like the points of the table, and replaces the point's own
        // z, which is 0 in every case.
        const auto at = [&](real z) {
            PanelInfluence one;
            EXPECT_TRUE(
                RNKINT(panels[0], {{p[0], p[1], unit * z}}, wave, green, {.quadrature = true, .logarithm = true}, one)
                    .done());
            return one;
        };
        const PanelInfluence top = at(0), below = at(-0.02f), deeper = at(-0.04f);
        EXPECT_LT(std::abs(values[0] - top.value), 3e-3 * std::abs(top.value));
        EXPECT_LT(std::abs(values[1] - top.normal), 1e-2 * std::abs(top.normal) + 1e-4);
        // A one-sided difference, as there is no water above z = 0 to step into. With step h =
        // 0.02 units, (3 f(0) - 4 f(-h) + f(-2h)) / 2h is exact up to quadratic terms; for f = z
        // it gives (0.08 - 0.04) / 0.04 = 1.
        const cplx bend = (3.f * top.at_field[2] - 4.f * below.at_field[2] + deeper.at_field[2]) / (0.04f * unit);
        EXPECT_LT(std::abs(values[2] - bend), 0.03 * std::abs(bend)) << values[2] << bend;
    }
}
