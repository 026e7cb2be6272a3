/*
 * Sets up a radiation problem whose answer is known in closed form and checks the Kochin
 * functions, and their slopes over heading, that DRFKOC returns for it. A submerged source
 * supplies the potential and the normal velocity on the panels of a hull that encloses it, and
 * these take the place of solved potentials and mode normals. WaveSources sums over the hull, and
 * the sum must come out as the wave of the source in each direction.
 */
#include "vizuv/farfield/kochin.h"

#include <gtest/gtest.h>

#include "core/green/wave_green.h"
#include "core/hull/symmetry.h"
#include "vizuv/lofted_hull.h"

namespace vizuv {
namespace {

// Green's theorem: whatever hull surrounds a source, the Kochin function is 4 pi times the wave at the source. The real
// part of the Green function is enough, for its imaginary part has no source.
TEST(Kochin, FunctionsOfASourceAreTheWaveAtTheSource) {
    constexpr real K = 1.3f;
    constexpr double pi = std::numbers::pi;
    const Vec3 source{{0.4f, -0.1f, -0.3f}};
    // Returns the potential at p and writes its derivative along n to `slope`. Lengths are scaled
    // by K, so a derivative of K * G brings a second K, and dY1 enters with a minus because its
    // argument is -K * z. R must not be zero, so p may not lie straight above or below the source.
    const auto potential = [&](const Vec3& p, const Vec3& n, real& slope) {
        const Vec3 d = p - source;
        const real R = std::hypot(d[0], d[1]);
        const core::GreenPoint g = core::GRNVEC({}, K * R, -K * p[2], -K * source[2], core::green::complete);
        slope = K * K * (g.dX.real() * (n[0] * d[0] + n[1] * d[1]) / R - g.dY1.real() * n[2]);
        return K * g.G.real();
    };

    const std::vector<Polygon> faces = LoftedHull{.around = 96, .down = 16, .z0 = 0}.faces();
    for (int mode : {0, 3}) {  // the turning modes have other normals at the Gauss points
        core::PotentialRun model;
        model.idiff = -1;
        model.iquad = mode == 3;
        int codes[6] = {};
        codes[mode] = mode + 1;
        model.plan = core::SYMSET(0, 0, codes, true);
        model.bodies.resize(1);
        model.normals.resize(6, std::int64_t(faces.size()));
        core::PeriodSolutions solutions;
        solutions.radiation.potential.resize(std::int64_t(faces.size()), 1);
        for (std::size_t j = 0; j < faces.size(); ++j) {
            core::PanelVertices vertices;
            for (std::size_t i = 0; i < 4; ++i) vertices[i] = as<real>(faces[j][i]);
            core::Panel& panel = model.panels.emplace_back();
            ASSERT_FALSE(core::PANGEO(vertices, core::PanelSize::diagonal, panel).rejected());
            const auto row = std::int64_t(j);
            // The slope goes where the normal of this mode belongs, so the source poses as the
            // motion of the hull in that mode.
            solutions.radiation.potential(row, 0) = potential(panel.centre, panel.normal(), model.normals(mode, row));
            if (model.iquad == 0) continue;
            auto& arms = model.arms.emplace_back();
            // Only the slopes are wanted here, one for each Gauss point; the returned potentials
            // are dropped.
            for (std::size_t q = 0; q < 4; ++q) potential(panel.gauss_point[q], panel.normal(), arms[q][0]);
        }

        const std::vector<core::Heading> directions{core::Heading(0), core::Heading(75), core::Heading(200),
                                                    core::Heading(-40)};
        const KochinFunctions h = WaveSources(model, {.period = 1, .K = K, .k0 = K}, solutions).DRFKOC(directions);
        ASSERT_EQ(h.radiation.rows(), 1);
        for (std::size_t d = 0; d < directions.size(); ++d) {
            const auto [degrees, s, c] = directions[d];
            const std::complex<double> wave =
                4 * pi * std::exp(std::complex<double>(K * source[2], -K * (source[0] * c + source[1] * s)));
            // Derivative of the wave by the heading in radians: only the phase depends on the
            // heading.
            const std::complex<double> slope = std::complex<double>(0, K * (source[0] * s - source[1] * c)) * wave;
            const auto column = std::int64_t(d);
            EXPECT_LT(std::abs(std::complex<double>(h.radiation(0, column)) - wave), 5e-3 * 4 * pi) << degrees;
            EXPECT_LT(std::abs(std::complex<double>(h.radiation_slope(0, column)) - slope), 5e-3 * 4 * pi) << degrees;
        }
    }
}

}  // namespace
}  // namespace vizuv
