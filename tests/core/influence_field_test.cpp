// The influence of many panels on a field point.
#include "core/influence/influence_field.h"

#include <gtest/gtest.h>

#include "core/hull/panels.h"

using namespace core;

namespace {

/// Two sides and the bottom of a box, and a slope whose centroid lies right above the last of the points.
const PanelVertices hull[] = {{{{{1, 0, -1}}, {{1, 1, -1}}, {{1, 1, 0}}, {{1, 0, 0}}}},
                              {{{{1, 1, -1}}, {{0, 1, -1}}, {{0, 1, 0}}, {{1, 1, 0}}}},
                              {{{{0, 0, -1}}, {{0, 1, -1}}, {{1, 1, -1}}, {{1, 0, -1}}}},
                              {{{{0, 0, -1}}, {{0, 1, -1}}, {{1, 1, -.5f}}, {{1, 0, -.5f}}}}};

}  // namespace

/// FPRNKI gives what RNKINT does for each panel, also on the images; its gradients are slopes of its values.
TEST(Influence, OfManyPanelsOnAPoint) {
    std::vector<Panel> panels;
    for (const PanelVertices& side : hull)
        ASSERT_FALSE(PANGEO(side, PanelSize::diagonal, panels.emplace_back()).rejected());
    const auto size = int(panels.size());
    // In turn close to a side, on the surface, at middle distance, far off and right below the
    // hull, all above the sea bed at depth 3.
    const Vec3 points[] = {{{1.6f, .5f, -.5f}}, {{.3f, 2, 0}}, {{-3, 1, -.3f}}, {{25, 10, -1}}, {{.5f, .5f, -1.6f}}};
    for (real depth : {real(-1), real(3)})
        for (bool logarithm : {false, true})
            for (const Vec3& p : points)
                for (int code : {1, 2, 3, 4}) {
                    SCOPED_TRACE(testing::Message() << "depth " << depth << " logarithm " << logarithm << " x " << p[0]
                                                    << " image " << code);
                    const Wave wave{1, 1, 1, depth};
                    GreenDepth green;
                    if (depth > 0) {
                        ASSERT_TRUE(HGRN98(depth, green).done());
                    }
                    // Gradients of the dipoles are asked for only without the logarithm, so the
                    // entries and the slope check below leave them out in the other case.
                    FieldInfluence influence(panels, wave, green, {.log = logarithm, .dipole_gradient = !logarithm});
                    const auto at = [&](const Vec3& x) {
                        // Row j belongs to panel j, and each pointer names the top of a column
                        // that FPRNKI fills downwards. Block k takes columns 4k to 4k + 3, source
                        // then dipole, each real then imaginary: k = 0 is the value, 1 to 3 are
                        // the slopes in x, y and z. Columns 16 and 17 hold the derivative by the
                        // source's height.
                        Matrix<real> values(size, 18);
                        FieldEntries entries;
                        for (std::size_t k = 0; k < 4; ++k) {
                            const auto c = 4 * std::int64_t(k);
                            entries.source[k] = {&values(0, c), &values(0, c + 1)};
                            if (k == 0 || !logarithm) entries.dipole[k] = {&values(0, c + 2), &values(0, c + 3)};
                        }
                        entries.source_z = {&values(0, 16), &values(0, 17)};
                        EXPECT_TRUE(influence.FPRNKI(x, code, 0, size, entries).done());
                        return values;
                    };
                    const Matrix<real> g = at(p);
                    // RNKINT knows no images, so the point is mirrored for it instead. A
                    // derivative by a mirrored coordinate then changes sign: at x = 1.6 with sx =
                    // -1 it is evaluated at -1.6, and its x slope is multiplied by -1. Heights are
                    // not mirrored, so z slopes keep their sign.
                    const auto [sx, sy] = Mirror(code);
                    for (int j = 0; j < size; ++j) {
                        PanelInfluence one;
                        ASSERT_TRUE(RNKINT(panels[j], {{sx * p[0], sy * p[1], p[2]}}, wave, green,
                                           {.logarithm = logarithm}, one)
                                        .done());
                        EXPECT_LT(std::abs(cplx(g(j, 0), g(j, 1)) - one.value), 1e-5);
                        EXPECT_LT(std::abs(cplx(g(j, 2), g(j, 3)) - one.normal), 1e-5);
                        EXPECT_LT(std::abs(cplx(g(j, 4), g(j, 5)) - sx * one.at_field[0]), 1e-5);
                        EXPECT_LT(std::abs(cplx(g(j, 8), g(j, 9)) - sy * one.at_field[1]), 1e-5);
                        EXPECT_LT(std::abs(cplx(g(j, 12), g(j, 13)) - one.at_field[2]), 1e-5);
                        EXPECT_LT(std::abs(cplx(g(j, 16), g(j, 17)) - one.at_source[2]), 1e-5);
                    }
                    const real h = 0.02f;
                    // The dipole's gradient has no counterpart in the comparison with RNKINT, so
                    // it is checked against differences of the dipole's values. Both steps go
                    // through the same image code, which brings the mirror signs in by itself.
                    for (int c = 0; c < 3 && !logarithm; ++c) {
                        // A step up from the surface would leave the water.
                        if (c == 2 && p[2] == 0) continue;
                        Vec3 up = p, down = p;
                        up[c] += h, down[c] -= h;
                        const Matrix<real> above = at(up), below = at(down);
                        // Column 4 (c + 1) + part is the slope of column `part` in direction c:
                        // the imaginary dipole part in y is column 11.
                        for (int j = 0; j < size; ++j)
                            for (int part : {2, 3})
                                EXPECT_NEAR(g(j, 4 * (c + 1) + part), (above(j, part) - below(j, part)) / (2 * h), 3e-3)
                                    << "panel " << j << " direction " << c << " part " << part;
                    }
                }
}
