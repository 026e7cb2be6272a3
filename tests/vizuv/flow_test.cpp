// Pressure and velocity on the body and at field points.
#include "vizuv/firstorder/flow.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/hull/panels.h"
#include "core/hull/symmetry.h"

namespace {

using namespace vizuv;

/// The Green function of a source at `s`, and its gradient at `p`.
struct SourceFlow {
    cplx phi;
    Vec3c gradient;
};
SourceFlow source_flow(const Vec3& p, const Vec3& s, real K, const core::GreenDepth& depth) {
    const real dx = p[0] - s[0], dy = p[1] - s[1], r = std::hypot(dx, dy);
    const core::GreenPoint g = GRNVEC(depth, K * r, -K * p[2], -K * s[2], core::green::complete);
    return {K * g.G, {{K * K * dx / r * g.dX, K * K * dy / r * g.dX, -K * K * g.dY1}}};
}

/// The part of x >= 0, y >= 0 of a box 2 x 2 with draught 1, and the mirror images that a plan doesn't add by itself.
std::vector<core::Panel> box(int n, int isx, int isy) {
    std::vector<core::PanelVertices> list;
    const auto side = [&](Vec3 corner, Vec3 u, Vec3 v) {
        u *= 1 / real(n), v *= 1 / real(n);
        for (int i = 0; i < n; ++i)
            for (int j = 0; j < n; ++j) {
                const Vec3 a = corner + real(i) * u + real(j) * v;
                list.push_back({a, a + u, a + u + v, a + v});
            }
    };
    side({{1, 0, -1}}, {{0, 1, 0}}, {{0, 0, 1}});
    side({{1, 1, -1}}, {{-1, 0, 0}}, {{0, 0, 1}});
    side({{0, 0, -1}}, {{0, 1, 0}}, {{1, 0, 0}});
    int x = isx == 0, y = isy == 0;
    core::REFPAN(list, 0, x, y);
    std::vector<core::Panel> panels;
    for (const core::PanelVertices& v : list)
        EXPECT_FALSE(core::PANGEO(v, core::PanelSize::diagonal, panels.emplace_back()).rejected());
    return panels;
}

}  // namespace

/// A source inside the body makes a flow outside that Green's theorem must give back from its values on the panels. The
/// body "moves" with its normal velocity: its real part is one mode of each symmetry part, the imaginary part another.
TEST(FieldPoints, GiveTheFlowOfASourceInTheBody) {
    const Vec3 source{{0.2f, -0.3f, -0.4f}};
    // One more than are computed at a time.
    const std::vector<Vec3> points{{{3, 1, 0}},     {{-2, 2.5f, -0.5f}}, {{2, -1, -1.8f}},    {{-2.2f, -1.5f, -0.1f}},
                                   {{0.5f, 2, -1}}, {{-3, 0.2f, 0}},     {{1, -2.5f, -0.2f}}, {{0, 0.5f, -2}},
                                   {{2, 2, -0.4f}}};
    const struct {
        int isx, isy;
        real depth;
    } cases[] = {{0, 0, -1}, {1, 1, -1}, {0, 1, 2.5f}, {1, 0, -1}, {-1, 1, 2.5f}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "isx " << c.isx << " isy " << c.isy << " depth " << c.depth);
        const core::Wave wave{.period = 1, .K = 1.2f, .k0 = 1.2f, .depth = c.depth};
        core::GreenDepth depth;
        if (c.depth > 0) {
            ASSERT_TRUE(core::HGRN98(wave.K * c.depth, depth).done());
        }

        core::PotentialRun model;
        model.isx = c.isx, model.isy = c.isy, model.irad = 1, model.idiff = -1;
        model.bodies.resize(1);
        model.bodies[0].length = 2;
        model.panels = box(8, c.isx, c.isy);
        // Modes of the rigid kind that fall into each part: surge, sway, heave and yaw, twice.
        const int codes[] = {1, 2, 3, 6, 1, 2, 3, 6};
        model.plan = core::SYMSET(c.isx, c.isy, codes, true);
        const auto panels = std::int64_t(model.panels.size());
        model.normals.resize(8, panels);
        core::PeriodSolutions solutions;
        solutions.radiation.potential.resize(panels, 8);
        Matrix<cplx> motions(8, 1);

        // The part of the flow that has the symmetry of a class; behind a wall the images join the source.
        const auto flow = [&](const Vec3& p, int type) {
            SourceFlow sum{};
            for (int code : model.plan.images) {
                const SourceFlow one = source_flow(p, core::Mirror(code)(source), wave.K, depth);
                const real share = core::image_sign(type, code) / real(model.plan.row_types.size());
                sum.phi += share * one.phi;
                for (int i = 0; i < 3; ++i) sum.gradient[i] += share * one.gradient[i];
            }
            return sum;
        };
        for (const core::SymmetryPart& part : model.plan.parts) {
            const int re = part.modes.front(), im = re + 4;
            const int solution = model.plan.solution[re];
            for (std::int64_t i = 0; i < panels; ++i) {
                const core::Panel& panel = model.panels[i];
                const SourceFlow f = flow(panel.centre, part.type);
                cplx normal = 0;
                for (int k = 0; k < 3; ++k) normal += panel.normal()[k] * f.gradient[k];
                solutions.radiation.potential(i, solution) = f.phi;
                model.normals(re, i) = normal.real(), model.normals(im, i) = normal.imag();
            }
            motions(solution, 0) = 1 / wave.K;
            motions(model.plan.solution[im], 0) = {0, 1 / wave.K};
        }

        std::vector<Vec3> at = points;
        for (Vec3& p : at) p *= model.bodies[0].length;
        Options options;
        options[Option::field_pressure] = options[Option::field_velocity] = 1;
        FieldFlow found;
        ASSERT_TRUE(FLDPNT({model, wave, solutions, {}, motions}, depth, at, options, found).done());
        for (std::size_t p = 0; p < points.size(); ++p) {
            SourceFlow expected{};
            for (int type : model.plan.row_types) {
                const SourceFlow part = flow(points[p], type);
                expected.phi += part.phi, expected.gradient += part.gradient;
            }
            const auto row = std::int64_t(p);
            EXPECT_LT(std::abs(found.pressure(row, 0) - expected.phi), 0.01 * std::abs(expected.phi)) << p;
            for (int k = 0; k < 3; ++k)
                EXPECT_LT(std::abs(found.velocity(row, k) - expected.gradient[k]), 0.01 * std::abs(expected.phi))
                    << "point " << p << " component " << k;
        }
    }
}

/// Two walls make the waves four times as high and leave the motions alone; the lid has no pressure.
TEST(BodyFlow, CountsWallsForWavesOnly) {
    core::PotentialRun model;
    model.isx = model.isy = -1, model.irr = 1;
    const int codes[] = {0, 0, 3};
    model.plan = core::SYMSET(-1, -1, codes, true);
    model.headings.emplace_back(real(0));
    model.panels.resize(2);
    model.surface_flags = {0, 1};
    const core::Wave wave{.period = 1, .K = 3, .k0 = 3};
    core::PeriodSolutions solutions;
    solutions.radiation.potential.resize(2, 1), solutions.diffraction.potential.resize(2, 1);
    std::ranges::fill(solutions.radiation.potential.values(), cplx(0, 1));
    std::ranges::fill(solutions.diffraction.potential.values(), cplx(1));
    Matrix<cplx> motions(1, 1);
    motions(0, 0) = 2;
    const struct {
        int irad, idiff;
        cplx pressure;
    } cases[] = {{1, 1, {4, 6}}, {-1, 1, 4}, {1, -1, {0, 6}}, {-1, -1, 0}};
    for (const auto& c : cases) {
        model.irad = c.irad, model.idiff = c.idiff;
        const BodyFlow flow = BPRVEL({model, wave, solutions, model.headings, motions});
        EXPECT_EQ(flow.pressure(0, 0), c.pressure) << c.irad << c.idiff;
        EXPECT_EQ(flow.pressure(1, 0), cplx(0)) << c.irad << c.idiff;
    }
}
