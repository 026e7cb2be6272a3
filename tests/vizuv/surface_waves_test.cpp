// Waves on the free surface, and sums of their products: the parts of a quarter model make up the whole one.
#include "vizuv/secondorder/surface_waves.h"

#include <gtest/gtest.h>

#include <random>

#include "core/hull/panels.h"
#include "core/hull/symmetry.h"

namespace {

using namespace vizuv;

/// A hull with one panel in each quadrant, and a surface of two points and a rim of one in each; or a quarter of them.
struct Waters {
    core::PotentialRun model;
    core::SurfaceGrid surface;
    // Starts with the hull itself alone. The whole model appends codes 2 to 4, so image code c
    // sits at index c - 1, and panels and points are laid out in that order.
    std::vector<core::Mirror> images{core::Mirror(core::hull_itself)};

    explicit Waters(bool quarter) {
        model.irad = -1, model.idiff = model.isor = 1;
        model.isx = model.isy = quarter;
        model.headings = {core::Heading(20), core::Heading(75)};
        const int unsolved[6] = {};
        model.plan = core::SYMSET(quarter, quarter, unsolved, true);
        for (int code = 2; code <= 4 && !quarter; ++code) images.emplace_back(code);
        const core::PanelVertices panel{{{{1, 0.1f, -1}}, {{0.7f, 0.7f, -1}}, {{0.7f, 0.7f, 0}}, {{1, 0.1f, 0}}}};
        for (const core::Mirror& mirror : images) {
            core::PanelVertices v;
            for (std::size_t k = 0; k < 4; ++k) v[k] = mirror(panel[k]);
            // A mirror in one axis turns the panel's vertex order round, so the order is reversed
            // to keep the face pointing the same way. A mirror in both axes is a half turn, its
            // product is positive, and the order stands.
            if (mirror.x * mirror.y < 0) v = {v[3], v[2], v[1], v[0]};
            EXPECT_FALSE(PANGEO(v, core::PanelSize::diagonal, model.panels.emplace_back()).rejected());
        }
        // The images of a point are stored side by side, so point i of the quarter is point 4 * i
        // of the whole. The weight 0.7 marks the rim point, which must come last: areas is taken
        // just before it is added, 2 for the quarter and 8 for the whole.
        for (const auto& [x, y, weight] : {std::array{1.5f, 0.4f, 0.3f}, {0.9f, 2, 0.6f}, {3, 1, 0.7f}}) {
            if (weight == 0.7f) surface.areas = surface.size();
            for (const core::Mirror& mirror : images) surface.points.push_back({mirror.x * x, mirror.y * y, weight});
        }
        surface.rim = surface.size() - surface.areas;
        for (std::int64_t i = surface.areas; i < surface.size(); ++i) {
            const Vec3 at{{surface.points[i].x, surface.points[i].y, 0}};
            surface.lines.push_back({at, at});
        }
    }

    SurfaceWaves waves(const core::Wave& wave, const Matrix<cplx>& strengths) const {
        core::SurfaceInfluence influence(model.panels, model.plan.images, surface, -1);
        EXPECT_TRUE(influence.FSRNKI().done());
        return FSPOT1(model, surface, influence, wave, {}, strengths);
    }
};

TEST(SurfaceWaves, PartsMakeUpTheWhole) {
    const Waters quarter(true), whole(false);
    const core::Wave wave{.period = 1, .K = 1.3f, .k0 = 1.3f, .depth = -1};
    std::mt19937 random(5);
    std::normal_distribution<real> number;
    // Columns run over headings first, then parts: heading h of part p is column h + 2 * p.
    Matrix<cplx> parts(1, 8), all(4, 2);
    for (cplx& strength : parts.values()) strength = {number(random), number(random)};
    const core::SymmetryPlan& plan = quarter.model.plan;
    // Each image's panel carries the sum of the four parts, each with its sign for that image. For
    // code 3 and heading 1, row 2 gathers columns 1, 3, 5 and 7.
    for (int h = 0; h < 2; ++h)
        for (int code = 1; code <= 4; ++code)
            for (int p = 0; p < 4; ++p)
                all(code - 1, h) += core::image_sign(plan.parts[p].type, code) * parts(0, h + 2 * p);
    const SurfaceWaves a = quarter.waves(wave, parts), b = whole.waves(wave, all);

    for (const auto& field : {&SurfaceWaves::total, &SurfaceWaves::incident})
        for (const auto& values : {&core::SurfaceFlow::value, &core::SurfaceFlow::x, &core::SurfaceFlow::y})
            for (std::int64_t i = 0; i < 3; ++i)
                for (int h = 0; h < 2; ++h) {
                    cplx sum;
                    for (int p = 0; p < 4; ++p) sum += (a.*field.*values)(i, h + 2 * p);
                    EXPECT_LT(std::abs(sum - (b.*field.*values)(4 * i, h)), 1e-5) << i << h;
                }
    // An absolute check at the first point, (1.5, 0.4): comparing the two models alone would miss
    // an error they share.
    const cplx incident =
        std::polar(1.f, -1.3f * (1.5f * whole.model.headings[0].cosine + 0.4f * whole.model.headings[0].sine));
    EXPECT_LT(std::abs(b.incident.value(0, 0) - incident), 1e-6);

    // The first heading's waves as a flow, both headings' as a forcing.
    const std::vector<core::PartColumns> flow = core::heading_columns(plan, 2),
                                         one = core::heading_columns(whole.model.plan, 2);
    const Matrix<cplx> sums = FSQSUM(quarter.surface, {a.total, flow}, {a.incident, flow}),
                       expected = FSQSUM(whole.surface, {b.total, one}, {b.incident, one});
    // Products of unlike parts cancel over the four quadrants, and those of like parts are equal
    // in each. So a part's flow meets only the same part of the forcing, and one quadrant's sum
    // counts four times.
    for (int h = 0; h < 2; ++h)
        for (int n = 0; n < 2; ++n) {
            cplx sum;
            for (int p = 0; p < 4; ++p) sum += 4.f * sums(h + 2 * p, n);
            EXPECT_LT(std::abs(sum - expected(h, n)), 1e-4);
        }
    // The same sum by hand for flow heading 0 and forcing heading 1, with no conjugate. Rim
    // points, from index 8 on, add only the product of values, without the slopes.
    cplx direct;
    for (std::int64_t i = 0; i < whole.surface.size(); ++i) {
        cplx product = b.total.value(i, 0) * b.incident.value(i, 1);
        if (i < whole.surface.areas)
            product += b.total.x(i, 0) * b.incident.x(i, 1) + b.total.y(i, 0) * b.incident.y(i, 1);
        direct += whole.surface.points[i].weight * product;
    }
    EXPECT_LT(std::abs(expected(0, 1) - direct), 1e-5);
}

}  // namespace
