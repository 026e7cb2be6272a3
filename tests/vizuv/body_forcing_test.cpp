// The forcing of a moving hull needs no second derivatives, but must give what these would.
#include "vizuv/secondorder/body_forcing.h"

#include <gtest/gtest.h>

#include "core/hemisphere.h"
#include "core/hull/symmetry.h"

namespace {

using namespace vizuv;

/// A flow whose velocity grows in proportion to the place: grad(u.x + x.G x / 2).
struct Flow {
    Vec3c u;
    Fixed<cplx, 3, 3> G;  ///< symmetric, without trace

    // The velocity is linear in the place, so its value at a displaced point x + d differs by
    // exactly G * d, without higher terms.
    Vec3c operator()(const Vec3& x) const { return u + G * as<cplx>(x); }
};

/// A floating hemisphere, turned and with its body origin off its centre.
core::PotentialRun hemisphere() {
    core::PotentialRun model;
    const int modes[] = {1, 2, 3, 4, 5, 6};
    model.plan = core::SYMSET(0, 0, modes, true);
    core::Body& body = model.bodies.emplace_back();
    body.position = {{0.1f, 0, -0.3f}}, body.rotation = 30;
    constexpr int rings = 24, sectors = 48;
    for (const core::PanelVertices& v : core::test::hemisphere(rings, sectors, false))
        EXPECT_FALSE(PANGEO(v, core::PanelSize::diagonal, model.panels.emplace_back()).rejected());
    // Panels 0 to 47 are entered as the waterline, so the generator must give the ring at the
    // surface first. The test's sum along the waterline takes the same side 2.
    for (int s = 0; s < sectors; ++s) body.waterline.push_back({s, 2});
    body.panels = body.hull_panels = int(model.panels.size());
    model.normals.resize(6, body.panels);
    model.restoring.resize(6, 6);
    const core::Heading axes(body.rotation);
    // Turns each normal into the body's axes: at 30 degrees a global (1, 0, 0) becomes (0.866,
    // -0.5, 0).
    for (int j = 0; j < body.panels; ++j) {
        const Vec3 n = model.panels[j].normal();
        model.normals(0, j) = axes.cosine * n[0] + axes.sine * n[1];
        model.normals(1, j) = axes.cosine * n[1] - axes.sine * n[0];
        model.normals(2, j) = n[2];
    }
    return model;
}

// Integrates the forcing against a smooth test potential in two ways: from what BDFOR2 returns,
// and directly with the known second derivatives G. Only the integrals can be compared, as the two
// forms differ panel by panel.
TEST(BodyForcing, StandsForSecondDerivatives) {
    const core::PotentialRun model = hemisphere();
    const std::int64_t panels = std::int64_t(model.panels.size());
    const core::Heading axes(model.bodies[0].rotation);
    const Vec3 origin = model.bodies[0].position;
    // Undoes the turn that hemisphere() gives the normals: (1, 0, 0) in the body's axes becomes
    // (0.866, 0.5, 0).
    const auto to_global = [&](const Vec3c& v) {
        return Vec3c{{axes.cosine * v[0] - axes.sine * v[1], axes.cosine * v[1] + axes.sine * v[0], v[2]}};
    };
    // Two flows and motions; the flow needn't follow the hull for what is tested here.
    constexpr cplx I(0, 1);
    // Each G must stay symmetric with trace 0, so that the flow has a potential and no divergence:
    // 0.4 - 0.7 + 0.3 = 0 in the first.
    const Flow flows[] = {
        {{{1.f + 0.5f * I, 0.3f, -I}}, {{0.4f, 0.2f + I, 0.1f, 0.2f + I, -0.7f, 0.5f, 0.1f, 0.5f, 0.3f}}},
        {{{0.2f, 1.f - I, 0.4f}}, {{I, 0.3f, -0.2f, 0.3f, 0.5f, 0.6f, -0.2f, 0.6f, -0.5f - I}}}};
    const real K[] = {1.5f, 0.8f};
    Matrix<cplx> motions[2];
    BodyFlow on_hull[2];
    for (std::size_t f = 0; f < 2; ++f) {
        motions[f].resize(6, 1), on_hull[f].velocity.resize(panels, 3);
        for (int m = 0; m < 6; ++m) motions[f](m, 0) = {0.3f * real(m) - 0.5f, f == 0 ? 0.2f : 0.1f * real(m)};
        for (std::int64_t j = 0; j < panels; ++j)
            for (int c = 0; c < 3; ++c) on_hull[f].velocity(j, c) = flows[f](model.panels[j].centre)[c];
    }
    const FirstOrder a{K[0], on_hull[0], motions[0]}, b{K[1], on_hull[1], motions[1]};
    const std::vector<HullGeometry> hulls = WLPREP(model, {});
    const HeadingPair pairs[] = {{0, 0}};
    const auto potential = [](const Vec3& x) { return 1 + x[0] - 0.5f * x[1] + x[0] * x[2]; };
    // Must remain the exact gradient of `potential`; change both together, or the two integrals
    // part.
    const auto gradient = [](const Vec3& x) { return Vec3c{{1 + x[2], -0.5f, x[0]}}; };

    for (const PairKind kind : {PairKind::sum, PairKind::difference}) {
        const BodyForcing forcing = BDFOR2(model, hulls, model.plan, {a, b, kind}, pairs);
        std::complex<double> got, expected;
        for (std::int64_t j = 0; j < panels; ++j) {
            const Vec3& x = model.panels[j].centre;
            const Vec3c slope = gradient(x);
            // The normal part goes with the potential and the vector part with its gradient. This
            // is integration by parts over the hull, which moves a derivative onto the test
            // potential and leaves a line integral at the waterline.
            cplx sum = potential(x) * forcing.normal(j, 0);
            for (int c = 0; c < 3; ++c) sum += slope[c] * forcing.vector(j, c);
            got += model.panels[j].area() * sum;
        }
        for (std::size_t s = 0; s < hulls[0].waterline.size(); ++s) {
            const auto [from, to] = core::side_ends(model.panels[hulls[0].waterline[s].panel], 2);
            got += hulls[0].waterline[s].length * potential(0.5f * (from + to)) * forcing.waterline(std::int64_t(s), 0);
        }

        // The roots of 1.5 and 0.8 are 1.225 and 0.894, so w is 2.119 for the sum and 0.330 for
        // the difference. Only this sign tells the kinds apart here: the second flow and motion
        // aren't conjugated.
        const real sign = kind == PairKind::sum ? 1 : -1, w = std::sqrt(K[0]) + sign * std::sqrt(K[1]);
        for (std::int64_t j = 0; j < panels; ++j) {
            const Vec3 x = model.panels[j].centre;
            const Vec3c n = as<cplx>(model.panels[j].normal()), r = as<cplx>(x - origin);
            Vec3c shift[2], turn[2], at[2];
            for (std::size_t f = 0; f < 2; ++f) {
                const Matrix<cplx>& m = motions[f];
                shift[f] = to_global({{m(0, 0), m(1, 0), m(2, 0)}}), turn[f] = to_global({{m(3, 0), m(4, 0), m(5, 0)}});
                // The arm r starts at the body origin, which lies off the hemisphere's centre, so
                // a mix-up of the two points would show.
                at[f] = shift[f] + cross(turn[f], r);
            }
            cplx sum;
            for (std::size_t f = 0; f < 2; ++f) {
                const real ratio = w / std::sqrt(K[f]) * (f == 0 ? 1 : sign);
                const Vec3c u = flows[f](x), other = at[1 - f], relative = K[f] * at[f] - u;
                // Each flow is paired with the motion of the other: the first product comes from
                // the turned normal, the second from the change of velocity at the displaced
                // point. For the difference the ratios are 0.270 and -0.369.
                sum += ratio * (dot(relative, cross(turn[1 - f], n)) - dot(n, flows[f].G * other));
            }
            // The second order of the rotation counts roll, pitch and yaw in the body's own axes.
            const Vec3 own = hulls[0].centroids[j];
            const Matrix<cplx>&p = motions[0], &q = motions[1];
            // Symmetric in the two motions, so both(i, i) is twice the plain product; hence the
            // halves on the diagonal terms below.
            const auto both = [&](int i, int k) { return p(i, 0) * q(k, 0) + p(k, 0) * q(i, 0); };
            const Vec3c twice{{-0.5f * (both(4, 4) + both(5, 5)) * own[0],
                               both(3, 4) * own[0] - 0.5f * (both(3, 3) + both(5, 5)) * own[1],
                               both(3, 5) * own[0] + both(4, 5) * own[1] - 0.5f * (both(3, 3) + both(4, 4)) * own[2]}};
            sum += w * w * dot(n, to_global(twice));
            expected += 0.25f * model.panels[j].area() * potential(x) * sum;
        }
        // The water at the waterline moves as at the centroids below it.
        EXPECT_LT(std::abs(got - expected), 0.015 * std::abs(expected)) << got << expected;
    }
}

}  // namespace
