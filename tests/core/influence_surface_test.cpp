// The influence between a hull and the free surface, both ways, against that of single panels; and lines in the
// surface.
#include "core/influence/influence_surface.h"

#include <gtest/gtest.h>

#include "core/hull/panel_integrals.h"
#include "core/hull/symmetry.h"
#include "core/influence/influence.h"
#include "hemisphere.h"

using namespace core;

namespace {

// LINSRC integrates 1/r along a segment. It is checked first against closed forms, then against a
// narrow panel divided by its width. On the segment itself, ends included, the result must be
// marked invalid with a source of 0.
TEST(LineIntegrals, AreThoseOfAThinPanel) {
    const SurfaceLine line{{{0, 0, 0}}, {{1, 0, 0}}};
    struct Case {
        Vec3d p;
        double source;
        bool valid;
    };
    // From 1 below the middle of the unit segment the integral is 2 asinh(0.5 / 1). In line with
    // the segment, 1 beyond either end, the distances run from 1 to 2 and give ln 2.
    const Case cases[] = {{{{0.5, 0, -1}}, 2 * std::asinh(0.5), true},
                          {{{2, 0, 0}}, std::numbers::ln2, true},
                          {{{-1, 0, 0}}, std::numbers::ln2, true},
                          {{{0, 0, 0}}, 0, false},
                          {{{1, 0, 0}}, 0, false},
                          {{{0.3, 0, 0}}, 0, false}};
    for (const Case& c : cases) {
        EXPECT_NEAR(LINSRC(line, c.p).source, c.source, 1e-6) << c.p[0];
        EXPECT_EQ(LINSRC(line, c.p).valid, c.valid) << c.p[0];
    }
    EXPECT_FALSE(LINSRC({line.from, line.from}, {{0, 0, -1}}).valid);

    // The strip is 2w = 0.002 wide, so an integral over it divided by 2w comes close to the
    // integral along its middle line.
    constexpr real w = 1e-3f;
    Panel thin;
    ASSERT_FALSE(
        PANGEO({{{{0, -w, 0}}, {{0, w, 0}}, {{1, w, 0}}, {{1, -w, 0}}}}, PanelSize::diagonal, thin).rejected());
    for (const Vec3d& p :
         {Vec3d{{0.3, 0.1, -0.2}}, Vec3d{{0.3, 0, -0.02}}, Vec3d{{-2, 0.5, 0}}, Vec3d{{1.1, -3, -1}}}) {
        // GRNSCL gets the point with its height turned round. That leaves the distance to the flat
        // strip as it is, but it matters to the logarithm.
        const PanelIntegrals panel = GRNSCL(thin, {{p[0], p[1], -p[2]}}, {.log = true});
        EXPECT_NEAR(LINSRC(line, p).source, panel.source / (2 * w), 1e-3) << p[0];
        EXPECT_NEAR(LINSRC(line, p).log, panel.log / (2 * w), 1e-3) << p[0];
    }
}

/// The surface around a hull: panels, a grid behind them with its outer circle, and a side of the waterline.
SurfaceGrid some_surface() {
    SurfaceGrid surface;
    const PanelVertices panels[] = {{{{{1, 0, 0}}, {{1.5f, 0, 0}}, {{1.4f, 0.7f, 0}}, {{0.8f, 0.6f, 0}}}},
                                    {{{{0.8f, 0.6f, 0}}, {{1.4f, 0.7f, 0}}, {{0, 1.5f, 0}}, {{0, 1, 0}}}}};
    for (const PanelVertices& vertices : panels) {
        // PANGEO fills the new panel in place before its centre and area are read. Panels come
        // first among the points, so point s and panel s belong together.
        const Panel& panel =
            (PANGEO(vertices, PanelSize::diagonal, surface.panels.emplace_back()), surface.panels.back());
        surface.points.push_back({panel.centre[0], panel.centre[1], panel.area()});
    }
    surface.points.push_back({1.8f, 0.4f, 0.3f});
    // The count taken here is 3: two panels and one grid point. Points that stand for areas must
    // be in before this line, and those on lines come after it.
    surface.areas = surface.size();
    surface.points.push_back({2.1f, 1, 0.5f, 0.9f, 0.43f});
    // Lines run parallel to the points after the areas, so the point on the circle has an entry
    // too, here one without length.
    surface.lines.push_back({{{2.1f, 1, 0}}, {{2.1f, 1, 0}}});
    surface.rim = 1;
    // This is the middle of the side added next, weighted by its length: sqrt(0.04 + 0.36) =
    // 0.6325.
    surface.points.push_back({0.9f, 0.3f, 0.6325f});
    surface.lines.push_back({{{1, 0, 0}}, {{0.8f, 0.6f, 0}}});
    return surface;
}

/// Whether two complex values are the same but for `error` of the second.
void expect_close(cplx a, cplx b, double error) { EXPECT_LT(std::abs(a - b), error * (0.1 + std::abs(b))) << a << b; }

// Unit strengths and unit forcings make each column of the results the influence of one panel or
// one point. The same influence is then summed from RNKINT over the four images.
TEST(SurfaceInfluence, IsThatOfSinglePanels) {
    std::vector<Panel> hull;
    for (const PanelVertices& vertices : test::hemisphere(4, 4, true))
        PANGEO(vertices, PanelSize::diagonal, hull.emplace_back());
    const auto panels = std::int64_t(hull.size());
    const SurfaceGrid surface = some_surface();
    const std::vector<int> images{1, 2, 3, 4};
    const PartColumns part{3, 0, panels}, forced{3, 0, 3 * surface.size()};
    for (const real depth : {-1.f, 1.2f}) {
        const Wave wave{1, 1.5f, 1.5f, depth};
        GreenDepth green;
        // A negative depth means deep water, for which green stays as constructed. At depth 1.2 it
        // is filled for 1.5 x 1.2 = 1.8.
        if (depth > 0) {
            ASSERT_TRUE(HGRN98(wave.K * depth, green).done());
        }
        SurfaceInfluence influence(hull, images, surface, depth);
        ASSERT_TRUE(influence.FSRNKI().done());
        // A source on each panel alone, and a forcing of each kind at each point.
        Matrix<cplx> strengths(panels, panels), potential(panels, forced.count);
        for (std::int64_t j = 0; j < panels; ++j) strengths(j, j) = 1;
        SurfaceFlow flow(surface.size(), panels), forcing(surface.size(), forced.count);
        for (std::int64_t s = 0; s < surface.size(); ++s)
            forcing.value(s, 3 * s) = forcing.x(s, 3 * s + 1) = forcing.y(s, 3 * s + 2) = 1;
        const FromHull from_hull{strengths, {&part, 1}, flow};
        const FromSurface from_surface{forcing, {&forced, 1}, potential};
        influence.evaluate(wave, green, &from_hull, &from_surface);

        for (std::int64_t s = 0; s < surface.size(); ++s)
            for (std::int64_t j = 0; j < panels; ++j) {
                SCOPED_TRACE(testing::Message() << "depth " << depth << " point " << s << " panel " << j);
                std::array<cplx, 3> there{}, back{};
                for (int code : images) {
                    const Mirror mirror(code);
                    const real sign = image_sign(part.type, code);
                    const SurfacePoint& p = surface.points[s];
                    const Vec3 centre = hull[j].centre;
                    PanelInfluence g;
                    ASSERT_TRUE(
                        RNKINT(hull[j], {{mirror.x * p.x, mirror.y * p.y, 0}}, wave, green, {.logarithm = true}, g)
                            .done());
                    // The surface point is mirrored instead of the hull panel, so a slope along a
                    // mirrored axis has to be turned back.
                    const std::array<cplx, 3> at{g.value, mirror.x * g.at_field[0], mirror.y * g.at_field[1]};
                    if (s < std::int64_t(surface.panels.size())) {
                        // In this direction the hull's centre is mirrored and the surface panel
                        // stays put, so slopes at the source need no turning.
                        const Vec3 from{{mirror.x * centre[0], mirror.y * centre[1], centre[2]}};
                        ASSERT_TRUE(RNKINT(surface.panels[s], from, wave, green, {.logarithm = true}, g).done());
                        const std::array<cplx, 3> of{g.value, g.at_source[0], g.at_source[1]};
                        for (std::size_t c = 0; c < 3; ++c) back[c] += sign * of[c];
                    } else if (s < surface.first_waterline()) {  // as good as a point of the hull's panel
                        // The value is an integral over the hull panel. Divided by that panel's
                        // area and multiplied by the point's weight, it approximates the point's
                        // effect on the panel, hence the looser 0.05 below.
                        const real share = p.weight / hull[j].area();
                        for (std::size_t c = 0; c < (s < surface.areas ? 3 : 1); ++c) back[c] += sign * share * at[c];
                    }
                    // At waterline points the expected flow stays zero, which the check below
                    // holds to 2e-4 x 0.1 = 2e-5.
                    for (std::size_t c = 0; c < 3 && s < surface.first_waterline(); ++c) there[c] += sign * at[c];
                }
                const std::array got{flow.value(s, j), flow.x(s, j), flow.y(s, j)};
                for (std::size_t c = 0; c < 3; ++c) {
                    expect_close(got[c], there[c], 2e-4);
                    if (s < surface.first_waterline())
                        expect_close(potential(j, 3 * s + std::int64_t(c)), back[c],
                                     s < surface.areas - 1 ? 2e-4 : 0.05);
                }
            }
    }
}

}  // namespace
