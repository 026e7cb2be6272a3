/*
 * Checks the integrals that GRNSCL takes over one panel: of 1/r, of a logarithm, of their dipoles
 * and of the gradients. PANGEO prepares four panels once, and the tests share them as constants.
 * Values are compared with known figures, gradients with differences of the values, and the
 * dipoles of a closed body with its solid angle. A last test makes sure that the exact and the
 * far-field branch join without a step.
 */
#include "core/hull/panel_integrals.h"

#include <gtest/gtest.h>

#include <numbers>

#include "core/hull/multipole.h"
#include "core/hull/panels.h"

using namespace core;

namespace {

Panel panel(const PanelVertices& vertices, PanelSize size = PanelSize::diagonal) {
    Panel p;
    EXPECT_FALSE(PANGEO(vertices, size, p).rejected());
    return p;
}

// Vertical, in the plane x = 1, with its upper edge at the surface.
const Panel wall = panel({{{{1, .5f, -.5f}}, {{1, -.5f, -.5f}}, {{1, -.5f, 0}}, {{1, .5f, 0}}}});
// The four vertices are not in one plane.
const Panel skew = panel({{{{.5f, .4f, -.2f}}, {{.6f, -.3f, -.35f}}, {{-.4f, -.5f, -.6f}}, {{-.5f, .45f, -.5f}}}});
// The last vertex is repeated, which makes a side without length.
const Panel triangle = panel({{{{.2f, .4f, -.2f}}, {{.6f, -.3f, -.35f}}, {{-.4f, -.5f, -.6f}}, {{-.4f, -.5f, -.6f}}}});
// At 4 by 0.2 the diagonal is about 4 but the root of the area about 0.9, so the choice of size
// makes a real difference to where the far field begins.
const Panel narrow = panel({{{{1, 2, 0}}, {{1, -2, 0}}, {{.8f, -2, 0}}, {{.8f, 2, 0}}}}, PanelSize::area);

}  // namespace

/// By numerical quadrature over the panels, the skew one made flat.
TEST(PanelIntegrals, KnownValues) {
    // The first point lies in the plane of the wall, where both dipoles vanish.
    struct Case {
        const Panel& panel;
        Vec3d point;
        double source, dipole, log, log_dipole;
    } const cases[] = {
        {wall, {{1, 0, .25}}, 0.929451, 0, 0.019427, 0},
        {wall, {{.75, .25, 0}}, 1.077963, -1.697917, -0.167274, 0.458945},
        {skew, {{.75, .25, 0}}, 1.082451, 0.444504, 0.210681, -0.863470},
        {skew, {{2, 1, .4}}, 0.374784, 0.008420, 1.006732, -0.279089},
    };
    for (const Case& t : cases) {
        SCOPED_TRACE(testing::Message() << "point " << t.point[0] << " " << t.point[1] << " " << t.point[2]);
        const PanelIntegrals g = GRNSCL(t.panel, t.point, {.log = true});
        EXPECT_TRUE(g.valid);
        EXPECT_NEAR(g.source, t.source, 1e-5);
        EXPECT_NEAR(g.dipole, t.dipole, 1e-5);
        EXPECT_NEAR(g.log, t.log, 1e-5);
        EXPECT_NEAR(g.log_dipole, t.log_dipole, 1e-5);
    }
}

/// Near and far, beside an edge, in the plane, above a vertical side: each gradient is the slope of its value.
TEST(PanelIntegrals, GradientsAreSlopes) {
    const Vec3d points[] = {{{.75, .25, 0}}, {{1, 0, .25}},   {{1, .5, .3}},  {{.9, -.5, .1}},
                            {{0, 0, .05}},   {{2, 1, .4}},    {{-3, 2, 1}},   {{5, 4, 2}},
                            {{8, -7, 0}},    {{.5, .4, .01}}, {{1.3, .5, 0}}, {{1.0001, 0, .02}}};
    const double h = 1e-4;
    for (const Panel* p : {&wall, &skew, &triangle}) {
        for (const Vec3d& x : points) {
            SCOPED_TRACE(testing::Message() << "point " << x[0] << " " << x[1] << " " << x[2]);
            const PanelIntegrals g = GRNSCL(*p, x, {.log = true, .dipole_gradient = true});
            for (int c = 0; c < 3; ++c) {
                Vec3d up = x, down = x;
                up[c] += h, down[c] -= h;
                const PanelIntegrals a = GRNSCL(*p, up, {.log = true}), b = GRNSCL(*p, down, {.log = true});
                const auto slope = [h](double from, double to) { return (to - from) / (2 * h); };
                // The allowance grows where the field is steep, as near an edge: a dipole gradient
                // of 10 raises it from 2e-5 to about 1e-3.
                const double tolerance = 2e-5 + 1e-4 * std::abs(g.dipole_gradient[c]);
                EXPECT_NEAR(g.source_gradient[c], slope(b.source, a.source), tolerance) << c;
                EXPECT_NEAR(g.log_gradient[c], slope(b.log, a.log), tolerance) << c;
                // In the plane of a panel the dipole is zero, and its slope is not compared there.
                if (std::abs(g.dipole) > 1e-6) {
                    EXPECT_NEAR(g.dipole_gradient[c], slope(b.dipole, a.dipole), 10 * tolerance) << c;
                }
            }
            // The derivative of ln(r + z) with respect to z is 1/r, which ties the logarithm to
            // the source.
            EXPECT_NEAR(g.log_gradient[2], g.source, 1e-5);
            // Moving the source along the normal is the same as moving the point against it, hence
            // the minus sign here and in the next check.
            EXPECT_NEAR(g.dipole, -dot(g.source_gradient, as<double>(p->normal())), 1e-6);
            EXPECT_NEAR(g.log_dipole, -dot(g.log_gradient, as<double>(p->normal())), 1e-6);
        }
    }
}

/// On the side of a ship towards its ends panels have vertical sides between slopes. A small slope changes little.
TEST(PanelIntegrals, VerticalSidesBetweenSlopes) {
    const Vec3d above{{.75, .25, 0}};
    for (const real angle : {.1f, .7f, 2.f}) {
        // The panel is 0.1 high between two vertical sides, and its far end sinks by the slope
        // over a horizontal length of 1.
        const auto wall_with = [angle](real slope) {
            const Vec3 end{{std::cos(angle), std::sin(angle), -slope}};
            const Vec3 down{{0, 0, -.1f}};
            return panel({down, Vec3{}, end, end + down});
        };
        const PanelIntegrals level = GRNSCL(wall_with(0), above, {.log = true});
        for (const real slope : {1e-4f, 3e-4f, 1e-3f, 3e-3f}) {
            SCOPED_TRACE(testing::Message() << "angle " << angle << " slope " << slope);
            const PanelIntegrals g = GRNSCL(wall_with(slope), above, {.log = true});
            // The allowed change is in proportion to the slope, 4e-4 for 1e-4, so a jump between
            // level and nearly level edges would fail.
            EXPECT_NEAR(g.log, level.log, 4 * slope);
            EXPECT_NEAR(g.log_dipole, level.log_dipole, 4 * slope);
        }
    }
}

TEST(PanelIntegrals, ClosedBodyFillsTheSolidAngle) {
    const Vec3 v[8] = {{{-1, -1, -1}}, {{1, -1, -1}}, {{1, 1, -1}}, {{-1, 1, -1}},
                       {{-1, -1, 1}},  {{1, -1, 1}},  {{1, 1, 1}},  {{-1, 1, 1}}};
    // The vertices of every face run the same way round as seen from inside. One reversed face
    // would spoil the sum.
    const std::size_t faces[6][4] = {{0, 1, 2, 3}, {7, 6, 5, 4}, {0, 4, 5, 1},
                                     {1, 5, 6, 2}, {2, 6, 7, 3}, {3, 7, 4, 0}};
    const struct {
        Vec3d point;
        double total;
    } cases[] = {{{{.3, -.9, .2}}, 4 * std::numbers::pi},
                 {{{0, 0, 0}}, 4 * std::numbers::pi},
                 {{{1.2, .1, .3}}, 0},
                 {{{20, 3, 4}}, 0}};
    for (const auto& t : cases) {
        double sum = 0;
        // The dipole of a face is the solid angle it fills, with a sign. The faces add up to 4 pi
        // from inside the cube and cancel from outside.
        for (const auto& f : faces) sum += GRNSCL(panel({v[f[0]], v[f[1]], v[f[2]], v[f[3]]}), t.point).dipole;
        EXPECT_NEAR(std::abs(sum), t.total, 1e-5);
    }
}

/// Both branches meet where the expansion takes over, whatever a panel's size is measured by.
TEST(PanelIntegrals, NoStepFromNearToFar) {
    for (const Panel* p : {&wall, &skew, &triangle, &narrow}) {
        for (const Vec3d& direction : {Vec3d{{1, 0, 0}}, Vec3d{{0, 1, 0}}, Vec3d{{0, 0, 1}}, Vec3d{{.6, .64, .48}}}) {
            // The function far_field gives the square of the distance at which the expansion takes
            // over.
            const double edge = std::sqrt(far_field(*p));
            const Vec3d c = as<double>(p->centre);
            // The two points are 2e-7 of the distance apart, so the source itself changes far less
            // than the 3e-6 allowed, and a larger difference comes from the branches.
            const PanelIntegrals in = GRNSCL(*p, c + (edge * (1 - 1e-7)) * direction),
                                 out = GRNSCL(*p, c + (edge * (1 + 1e-7)) * direction);
            EXPECT_NEAR(in.source, out.source, 3e-6 * in.source);
            for (int i = 0; i < 3; ++i) EXPECT_NEAR(in.source_gradient[i], out.source_gradient[i], 1e-6);
        }
    }
}
