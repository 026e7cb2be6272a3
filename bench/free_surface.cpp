// The influence between a hull and the free surface around it, both ways, against the bare Green function of the same
// pairs of points; and what many heading pairs cost more against a matrix product of that size.
#include <cmath>
#include <cstdio>

#include "barge.h"
#include "core/influence/influence_surface.h"
#include "numerics/lapack.h"
#include "timing.h"

namespace {

// 64 steps through the quarter circle and 32 from hull to circle make 2048 panels.
constexpr int around = 64, outwards = 32;

/// Panels between the waterline of the barge's quarter and a circle, as the reader of a surface file makes them.
core::SurfaceGrid surface_around(real half_length, real half_beam, real radius) {
    core::SurfaceGrid surface;
    const auto at = [&](int k, int i) {
        const double angle = std::atan(1) * 2 * k / around, c = std::cos(angle), s = std::sin(angle);
        // The distance from the origin to the rectangle's edge along this angle; the larger
        // quotient belongs to the side that is met first. For a quarter of 1 by 0.5 at 45 degrees,
        // c = s = 0.707, the quotients are 0.707 and 1.414, and hull = 0.707 gives the point (0.5,
        // 0.5) on the long side.
        const double hull = 1 / std::max(c / half_length, s / half_beam), out = double(i) / outwards;
        // Squaring out makes the panels narrow at the hull and wide at the circle. Along the x
        // axis from 1 to 4 the first is 3 / 1024 = 0.003 wide and the last 0.18.
        const double r = hull + (radius - hull) * out * out;
        return Vec3{{real(r * c), real(r * s), 0}};
    };
    for (int k = 0; k < around; ++k)
        for (int i = 0; i < outwards; ++i) {
            PANGEO({at(k, i), at(k, i + 1), at(k + 1, i + 1), at(k + 1, i)}, core::PanelSize::diagonal,
                   surface.panels.emplace_back());
            const core::Panel& panel = surface.panels.back();
            // Each point is added right after its panel, so both lists have the same order.
            surface.points.push_back({panel.centre[0], panel.centre[1], panel.area()});
        }
    surface.areas = surface.size();
    return surface;
}

// Takes every 32nd surface point and repeats the work 32 times, which stands for all 2048 points.
// The panels are stored ray by ray with 32 on each, so the sample is the innermost panel of every
// ray; a change of outwards or every changes which points are taken.
double bare_time(const core::PotentialRun& model, const core::SurfaceGrid& surface, real K,
                 const core::GreenDepth& depth) {
    const std::size_t panels = model.panels.size();
    const auto points = std::size_t(surface.size());
    constexpr std::size_t every = 32;
    std::vector<real> X, Y1, Y2;
    for (std::size_t i = 0; i < points; i += every)
        for (const int code : model.plan.images)
            for (const core::Panel& p : model.panels) {
                X.push_back(K * std::hypot(core::Mirror(code).x * surface.points[i].x - p.centre[0],
                                           core::Mirror(code).y * surface.points[i].y - p.centre[1]));
                // The points lie in the water surface, so their own depth is 0.
                Y1.push_back(0), Y2.push_back(-K * p.centre[2]);
            }
    const std::vector<std::uint8_t> code(panels, core::green::complete);
    core::GreenValues values{std::int64_t(panels)};
    return median(9, [&] {
        for (std::size_t repeat = 0; repeat < every; ++repeat)
            for (std::size_t first = 0; first < X.size(); first += panels) {
                const auto run = [&](const std::vector<real>& v) { return std::span(v).subspan(first, panels); };
                GRNVEC(depth, {run(X), run(Y1), run(Y2), code}, values);
            }
    });
}

}  // namespace

int main() {
    const Barge barge(true);
    const core::PotentialRun& model = barge.model;
    const auto panels = std::int64_t(model.panels.size());
    // Half length 1 and half beam 0.5 are those of the quarter that Barge(true) builds. They must
    // change together, or the surface no longer begins at the waterline.
    const core::SurfaceGrid surface = surface_around(1, 0.5f, 4);
    for (const real h : {-1.f, 1.f}) {
        const core::Wave wave{.period = 1, .K = 5, .k0 = 5, .depth = h};
        core::GreenDepth depth;
        check(h < 0 || core::HGRN98(wave.K * h, depth).done());
        core::SurfaceInfluence influence(model.panels, model.plan.images, surface, h);
        // Timed a single time and printed by itself; it enters neither ratio.
        const double near = fastest(1, [&] { check(influence.FSRNKI().done()); });
        const int solutions = model.plan.solutions();
        Matrix<cplx> strengths(panels, solutions);
        std::ranges::fill(strengths.values(), cplx(1, 0.5f));
        // Times both directions in one call of evaluate: from strengths on the hull to flow at the
        // surface, and from forcing on the surface to potential at the hull. Only the second grows
        // with pairs. All arrays are made before the clock starts.
        const auto time = [&](int pairs) {
            const std::vector<core::PartColumns> radiation = core::solution_columns(model.plan),
                                                 forced = core::heading_columns(model.plan, pairs);
            const std::int64_t columns = pairs * std::int64_t(forced.size());
            core::SurfaceFlow flow(surface.size(), solutions), forcing(surface.size(), columns);
            for (Matrix<cplx>* values : {&forcing.value, &forcing.x, &forcing.y})
                std::ranges::fill(values->values(), cplx(1, 0.5f));
            Matrix<cplx> potential(panels, columns);
            const core::FromHull hull{strengths, radiation, flow};
            const core::FromSurface from{forcing, forced, potential};
            return median(5, [&] { influence.evaluate(wave, depth, &hull, &from); });
        };
        // 144 is the number of pairs of 12 headings with 12. Subtracting one from many leaves the
        // cost of the 143 further pairs, without the work that does not depend on their number.
        const double bare = bare_time(model, surface, wave.K, depth), one = time(1), many = time(144);

        // The factor 3 stands for the value, x and y that forcing holds at each point: 3 * 2048 =
        // 6144 rows.
        const std::int64_t points = 3 * surface.size(), columns = 143 * std::int64_t(model.plan.parts.size());
        Matrix<cplx> a(panels, points), b(points, 143), c(panels, 143);
        std::ranges::fill(a.values(), cplx(1, 0.5f));
        const double product = median(5, [&] {
            // One product of 143 columns for each symmetry part, since columns is 143 times the
            // number of parts.
            for (std::int64_t p = 0; p < columns; p += 143) numerics::add_product(1, CblasNoTrans, a, b, c);
        });
        std::printf("%s water: near %.0f ms once; GRNVEC %.0f ms, one heading pair %.0f ms, ratio %.2f; ",
                    h > 0 ? "shallow" : "deep   ", 1e3 * near, 1e3 * bare, 1e3 * one, one / bare);
        std::printf("143 more %.0f ms, product %.0f ms, ratio %.2f\n", 1e3 * (many - one), 1e3 * product,
                    (many - one) / product);
    }
}
