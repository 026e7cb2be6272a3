/*
 * Solves the flow around small panelled bodies and checks the forces, excitations and velocities
 * against fixed figures, physical laws and one another. Most tests build a Hull from vertices,
 * symmetry flags, a formulation and marks for panels in the surface, call solve for a K and a
 * depth, and then read force and excitation. Where sources are solved too, potentials_from_sources
 * comes after solve and changes what force reads, so earlier results are copied first. Some tests
 * go below solve: BVEL turns sources into velocities, and RNKINT, the influence of a single panel,
 * is compared with its own slopes and with the assembled equations.
 */
#include "core/influence/influence.h"

#include <gtest/gtest.h>

#include "hull.h"

using namespace core;
using core::test::Hull;

namespace {

/// A quarter of a box 2 x 2 with draught 1, and the lid inside its waterline.
const std::vector<PanelVertices> box{{{{{1, 0, -1}}, {{1, 1, -1}}, {{1, 1, 0}}, {{1, 0, 0}}}},
                                     {{{{1, 1, -1}}, {{0, 1, -1}}, {{0, 1, 0}}, {{1, 1, 0}}}},
                                     {{{{0, 0, -1}}, {{0, 1, -1}}, {{1, 1, -1}}, {{1, 0, -1}}}}};
// The vertices run the opposite way round from those of the box's bottom, so the lid faces the
// other way.
const PanelVertices lid{{{{0, 0, 0}}, {{1, 0, 0}}, {{1, 1, 0}}, {{0, 1, 0}}}};

// The complex force holds added mass in its real part and damping, with the sign turned, in its
// imaginary part. Modes count from 0 here and from 1 in the messages, so mode 2 is reported as 3
// and goes with a33.
void expect_force(const Hull& hull, int mode, double added_mass, double damping) {
    const cplx f = hull.force(mode, mode);
    EXPECT_NEAR(f.real(), added_mass, 5e-4) << "mode " << mode + 1;
    EXPECT_NEAR(-f.imag(), damping, 5e-4) << "mode " << mode + 1;
}

}  // namespace

/// Figures are those of the three panels, not of the box: fine panels give a33 of 2.3, not 2.8, in deep water.
TEST(Influence, ThreePanelBox) {
    // A K of -1 stands for zero frequency and 0 for infinite frequency; a depth of -1 is deep
    // water. No waves are radiated at either limit, so the damping there is 0.
    struct Case {
        const char* name;
        real K, depth;
        Formulation formulation;
        bool with_lid;
        double a33, b33, a11, b11, a55, b55;
    } const cases[] = {
        {"deep", 1, -1, {}, false, 2.8208, 0.1644, 2.5500, 2.8272, 1.0325, 0.5557},
        {"logarithm", 1, -1, {.logarithm = true}, false, 2.8168, 0.1640, 2.5931, 2.8508, 1.0448, 0.5618},
        {"quadrature", 1, -1, {.quadrature = true}, false, 2.8279, 0.1528, 2.5780, 2.9327, 1.0431, 0.5844},
        {"depth 1.5", 1, 1.5, {}, false, 4.2676, 0.5032, 2.2267, 2.7290, 1.0257, 0.4521},
        {"zero frequency", -1, -1, {}, false, 3.7268, 0, 3.1137, 0, 1.0773, 0},
        {"infinite frequency", 0, -1, {}, false, 3.1137, 0, 1.7269, 0, 0.7932, 0},
        {"lid", 2.25, -1, {.logarithm = true}, true, 3.0010, 0.0132, 0.9061, 1.4282, 0, 0},
        {"lid, quadrature",
         2.25,
         -1,
         {.quadrature = true, .logarithm = true},
         true,
         3.0162,
         0.0074,
         0.7883,
         1.5751,
         0,
         0},
    };
    for (const Case& t : cases) {
        SCOPED_TRACE(t.name);
        std::vector<PanelVertices> panels = box;
        // The lid goes in last, as the fourth panel, to match the mark of 1 in fourth place in the
        // list given to Hull.
        if (t.with_lid) panels.push_back(lid);
        Hull hull(panels, 1, 1, t.formulation, t.with_lid ? std::vector{0, 0, 0, 1} : std::vector<int>{});
        hull.solve(t.K, t.depth);
        expect_force(hull, 2, t.a33, t.b33);
        expect_force(hull, 0, t.a11, t.b11);
        // The zeros for a55 and b55 in the lid cases are fillers and not results, so they must not
        // be compared.
        if (!t.with_lid) expect_force(hull, 4, t.a55, t.b55);
    }
}

TEST(Influence, ThreePanelBoxFromSources) {
    const struct {
        real K;
        double a33, b33, a11, b11, a55, b55;
    } cases[] = {{1, 2.6439, 0.2225, 2.5374, 2.6692, 0.9384, 0.4520}, {0, 3.0335, 0, 1.7136, 0, 0.7159, 0}};
    for (const auto& t : cases) {
        SCOPED_TRACE(t.K);
        Hull hull(box, 1, 1, {.source = true});
        hull.solve(t.K);
        // Needs the sources that solve found, and puts the potentials they make in place of the
        // solved ones, so the forces below are those of the sources.
        hull.potentials_from_sources();
        expect_force(hull, 2, t.a33, t.b33);
        expect_force(hull, 0, t.a11, t.b11);
        expect_force(hull, 4, t.a55, t.b55);
    }
}

// The difference is taken between complex numbers before its modulus, so an error in phase fails
// as surely as one in amplitude.
TEST(Influence, ExcitationOfTheBox) {
    const struct {
        real depth;
        cplx surge, heave;
    } cases[] = {{-1, {1.0184f, 3.2190f}, {0.4673f, 0.3110f}}, {1.5, {0.9509f, 3.2592f}, {0.8400f, 0.6289f}}};
    for (const auto& t : cases) {
        SCOPED_TRACE(t.depth);
        Hull hull(box, 1, 1);
        hull.solve(1, t.depth);
        EXPECT_LT(std::abs(hull.excitation(0) - t.surge), 5e-4);
        EXPECT_LT(std::abs(hull.excitation(2) - t.heave), 5e-4);
    }
}

/// Symmetry only saves work, in every formulation.
TEST(Influence, WholeHalfAndQuarterAgree) {
    // Mirroring doubles the panels each time, from 3 to 6 to 12, while a symmetry flag is dropped
    // for the plane that has been written out. The three hulls thus describe the same body.
    const std::vector<PanelVertices> half = test::with_mirror(box, 0);
    Formulation formulation{.source = true, .quadrature = true, .logarithm = true, .scattering = true};
    Hull quarter(box, 1, 1, formulation), half_x(half, 0, 1, formulation),
        whole(test::with_mirror(half, 1), 0, 0, formulation);
    for (Hull* hull : {&quarter, &half_x, &whole}) {
        // A wave from 30 degrees is symmetric about neither plane, so the excitation needs the
        // parts of the solution that a wave along an axis would leave at zero.
        hull->headings = {Heading(30)};
        hull->solve(1);
    }
    for (int mode = 0; mode < 6; ++mode) {
        for (const Hull* hull : {&half_x, &whole}) {
            EXPECT_LT(std::abs(hull->force(mode, mode) - quarter.force(mode, mode)), 1e-4) << mode;
            EXPECT_LT(std::abs(hull->excitation(mode) - quarter.excitation(mode)), 1e-4) << mode;
        }
    }
    // This comes after the comparison of the solved potentials because it replaces them. The
    // quarter is converted too, so that sources are compared with sources.
    for (Hull* hull : {&quarter, &half_x, &whole}) hull->potentials_from_sources();
    for (int mode = 0; mode < 6; ++mode)
        for (const Hull* hull : {&half_x, &whole})
            EXPECT_LT(std::abs(hull->force(mode, mode) - quarter.force(mode, mode)), 1e-4) << mode;
}

TEST(Influence, DeepWaterIsTheLimitOfFiniteDepth) {
    Hull hull(box, 1, 1);
    // One wave, then the limits of infinite and of zero frequency.
    for (real K : {real(1), real(0), real(-1)}) {
        SCOPED_TRACE(K);
        hull.solve(K);
        const cplx surge = hull.force(0, 0), heave = hull.force(2, 2);
        // The same hull is solved again, which replaces its results; the forces in deep water were
        // therefore copied before. A depth of 30 is 30 draughts of the box.
        hull.solve(K, 30);
        EXPECT_LT(std::abs(hull.force(0, 0) - surge), 5e-4);
        // At zero frequency the sea bed leaves the potential free by a constant, which heave feels.
        if (K >= 0) {
            EXPECT_LT(std::abs(hull.force(2, 2) - heave), 5e-4);
        }
    }
}

/// A wave of hours lifts the hull as a whole, and the water around it answers as at zero frequency.
TEST(Influence, VeryLongWavesAreStillWaves) {
    // The second pass solves for sources and scattering as well, so both ways to the excitation
    // have to hold for very small K.
    for (bool source : {false, true}) {
        Hull hull(box, 1, 1, {.source = source, .scattering = source});
        hull.solve(-1);
        const cplx surge = hull.force(0, 0), heave = hull.force(2, 2);
        hull.solve(1e-8f);
        EXPECT_LT(std::abs(hull.force(0, 0) - surge), 1e-4);
        EXPECT_LT(std::abs(hull.force(2, 2) - heave), 1e-4);
        // In a very long wave the pressure is even over the hull, and the heave excitation tends
        // to the area of the waterplane: 2 x 2 = 4 for the whole box.
        EXPECT_LT(std::abs(hull.excitation(2) - real(4)), 1e-3);
    }
}

TEST(Influence, FlatPlateInTheSurface) {
    // Four unit squares make a plate 2 x 2 at z = 0, written out whole and so without symmetry
    // flags. The mark -1 makes them hull in the surface, where 1 would make them a lid.
    std::vector<PanelVertices> plate;
    for (real x : {-1, 0})
        for (real y : {-1, 0}) plate.push_back({{{{x, y, 0}}, {{x, y + 1, 0}}, {{x + 1, y + 1, 0}}, {{x + 1, y, 0}}}});
    Hull hull(plate, 0, 0, {.source = true, .logarithm = true}, {-1, -1, -1, -1});
    hull.solve(1);
    expect_force(hull, 2, 2.7061, 1.2496);
    // Unlike on the box, the sources must give the very same figures as the potentials here.
    hull.potentials_from_sources();
    expect_force(hull, 2, 2.7061, 1.2496);
}

/// Velocities of the radiation solutions, three columns each.
Matrix<cplx> flow_of_modes(Hull& hull) {
    // Six modes with three components each make 18 columns. BVEL fills the velocities of the
    // diffraction solutions in the same call, and these are dropped.
    Matrix<cplx> radiation(hull.size(), 18), diffraction(hull.size(), 3 * hull.columns());
    EXPECT_TRUE(
        BVEL(hull.plan, hull.velocity, {hull.sources, hull.diffraction_sources}, {radiation, diffraction}).done());
    return radiation;
}

/// The flow that the sources make through the hull is that of the mode.
void expect_flow_through_hull(const Hull& hull, const Matrix<cplx>& velocity) {
    for (int mode = 0; mode < 6; ++mode)
        for (std::int64_t i = 0; i < hull.size(); ++i) {
            // The condition at the body holds on panels of the hull; a lid is no part of it and is
            // passed over.
            if (is_lid(hull.surface, i)) continue;
            const Vec3 n = hull.panels[i].normal();
            cplx flow;
            // The columns follow the solutions and not the modes, so the plan has to translate. A
            // mode with solution 2 has its velocity in columns 6, 7 and 8.
            for (int c = 0; c < 3; ++c) flow += n[c] * velocity(i, 3 * hull.plan.solution[mode] + c);
            EXPECT_LT(std::abs(flow - hull.normals(mode, i)), 1e-4) << "mode " << mode << " panel " << i;
        }
}

// The cases pair a wave, infinite frequency and zero frequency with deep water and with a depth of
// 1.5, since each pair sets up the influence differently.
TEST(Influence, VelocitiesFollowTheBody) {
    const struct { real K, depth; } cases[] = {{1, -1}, {0, -1}, {-1, -1}, {1, 1.5}, {0, 1.5}, {-1, 1.5}};
    for (const auto& t : cases) {
        SCOPED_TRACE(testing::Message() << "K " << t.K << " depth " << t.depth);
        Hull hull(box, 1, 1, {.source = true, .logarithm = true});
        hull.solve(t.K, t.depth);
        expect_flow_through_hull(hull, flow_of_modes(hull));
    }
}

/// A flat part of the hull in the surface: the water moves as it does where that part lies a little lower, and
/// sources agree with potentials beside a lid, too, which faces the other way.
TEST(Influence, HullInTheSurface) {
    // The wing is a unit square that continues the box outwards from x = 1 to 2. Its vertices run
    // the same way round as those of the bottom, so it faces down into the water.
    const auto with_wing = [](real z) {
        std::vector<PanelVertices> panels = box;
        panels.push_back({{{{1, 0, z}}, {{1, 1, z}}, {{2, 1, z}}, {{2, 0, z}}}});
        return panels;
    };
    const Formulation sources{.source = true, .quadrature = true, .logarithm = true};
    // The wing at z = 0 has to be marked -1, in the place of its panel. The one 0.0005 lower is an
    // ordinary submerged panel and needs no mark.
    Hull hull(with_wing(0), 1, 1, sources, {0, 0, 0, -1}), lower(with_wing(-0.0005f), 1, 1, sources);
    hull.solve(0.5);
    lower.solve(0.5);
    const Matrix<cplx> velocity = flow_of_modes(hull), expected = flow_of_modes(lower);
    expect_flow_through_hull(hull, velocity);
    // The two wings are not at the same height, so the velocities agree to 0.005 and not to the
    // 1e-4 asked of the flow through the hull.
    for (std::int64_t c = 0; c < velocity.cols(); ++c)
        for (std::int64_t i = 0; i < hull.size(); ++i) EXPECT_LT(std::abs(velocity(i, c) - expected(i, c)), 0.005);

    std::vector<PanelVertices> panels = with_wing(0);
    panels.push_back(lid);
    // The marks follow the order of the panels: three of the box, the wing as hull in the surface,
    // then the lid.
    Hull covered(panels, 1, 1, sources, {0, 0, 0, -1, 1});
    covered.solve(0.5);
    expect_flow_through_hull(covered, flow_of_modes(covered));
    const cplx surge = covered.force(0, 0), heave = covered.force(2, 2);
    covered.potentials_from_sources();
    // With panels this coarse the two ways to the forces differ by their own errors, so agreement
    // is asked to 3 percent.
    EXPECT_LT(std::abs(covered.force(0, 0) - surge), 0.03 * std::abs(surge));
    EXPECT_LT(std::abs(covered.force(2, 2) - heave), 0.03 * std::abs(heave));
}

/// A floating hemisphere of radius 1: added mass over its displaced mass, damping over that and w. The figures are
/// exact, by multipoles: A. Hulme, J. Fluid Mech. 121 (1982), 443-463; the tolerance allows for flat panels.
TEST(Influence, FloatingHemisphere) {
    const struct {
        real K;
        double a33, b33, a11, b11;
    } cases[] = {{-1, 0.831, 0, 0.500, 0},
                 {0.5, 0.586, 0.339, 0.644, 0.099},
                 {1, 0.428, 0.248, 0.574, 0.353},
                 {2, 0.388, 0.103, 0.249, 0.342},
                 {0, 0.500, 0, 0.273, 0}};
    Hull hull(test::hemisphere(10, 10, true), 1, 1);
    // The volume of half a unit sphere, 2.094, with the density taken as 1. The forces are those
    // of the whole body although a quarter is panelled.
    const double mass = 2 * std::numbers::pi / 3;
    for (const auto& t : cases) {
        SCOPED_TRACE(t.K);
        // The end of the loop leaves scattering on, so it has to be switched off again before the
        // next K.
        hull.formulation.scattering = false;
        hull.solve(t.K);
        const cplx heave = hull.force(2, 2), surge = hull.force(0, 0);
        EXPECT_NEAR(heave.real() / mass, t.a33, 0.008);
        EXPECT_NEAR(-heave.imag() / mass, t.b33, 0.008);
        EXPECT_NEAR(surge.real() / mass, t.a11, 0.008);
        EXPECT_NEAR(-surge.imag() / mass, t.b11, 0.008);
        // At zero and infinite frequency no waves are radiated. The ratios below would mean
        // nothing there, and at K = 0 they would divide by zero.
        if (t.K <= 0) continue;

        // The waves that the motion radiates carry away what damping takes.
        const cplx x1 = hull.excitation(0), x3 = hull.excitation(2);
        // Damping follows from the mean square of the excitation over all headings. For a round
        // hull heave is the same from everywhere, which gives K |X|^2 / 2. Surge varies as the
        // cosine of the heading, whose square averages a half, which gives K |X|^2 / 4.
        EXPECT_NEAR(-heave.imag() / (t.K * std::norm(x3) / 2), 1, 0.015);
        EXPECT_NEAR(-surge.imag() / (t.K * std::norm(x1) / 4), 1, 0.015);
        hull.formulation.scattering = true;
        // Solved again with scattering, the excitation comes by a second route and has to match
        // the first to 1.5 percent.
        hull.solve(t.K);
        EXPECT_LT(std::abs(hull.excitation(0) - x1), 0.015 * std::abs(x1));
        EXPECT_LT(std::abs(hull.excitation(2) - x3), 0.015 * std::abs(x3));
    }
}

/// The same with so many panels that several processes integrate.
TEST(Influence, HemisphereSharedOut) {
    // The figures below are those of the hemisphere at K = 1 in the test before. With the finer
    // panels the tolerance falls from 0.008 to 0.002.
    const struct {
        int rings, sectors;
        bool logarithm;
    } cases[] = {{24, 30, true}, {36, 40, false}};
    const double mass = 2 * std::numbers::pi / 3;
    for (const auto& t : cases) {
        SCOPED_TRACE(t.logarithm);
        Hull hull(test::hemisphere(t.rings, t.sectors, true), 1, 1, {.logarithm = t.logarithm});
        hull.solve(1);
        EXPECT_NEAR(hull.force(2, 2).real() / mass, 0.428, 0.002);
        EXPECT_NEAR(-hull.force(2, 2).imag() / mass, 0.248, 0.002);
        EXPECT_NEAR(hull.force(0, 0).real() / mass, 0.574, 0.002);
        EXPECT_NEAR(-hull.force(0, 0).imag() / mass, 0.353, 0.002);
    }
}

/// A lid inside the waterline only removes the irregular frequencies; there is none in this range.
TEST(Influence, LidLeavesTheForcesAlone) {
    std::vector<PanelVertices> panels = test::hemisphere(4, 4, true);
    // The count is taken before the lid is appended, as it is what later tells hull panels from
    // lid panels.
    const std::size_t hull_panels = panels.size();
    Hull bare(panels, 1, 1, {.logarithm = true});
    for (int i = 0; i < 12; ++i)
        for (int j = 0; j < 4; ++j) {
            // Vertices lie on 12 rings of equal width and on rays that split the quarter circle in
            // four. Ring 3, sector 2 is at radius 0.25 and 45 degrees. The rays match the four
            // sectors of the hull.
            const auto point = [](int ring, int sector) {
                const double r = ring / 12., a = std::numbers::pi / 2 * sector / 4;
                return Vec3{{real(r * std::cos(a)), real(r * std::sin(a)), 0}};
            };
            // In the innermost ring both points at radius 0 coincide, so those panels are
            // triangles. The order of vertices is that of the lid of the box above.
            panels.push_back({point(i, j), point(i + 1, j), point(i + 1, j + 1), point(i, j + 1)});
        }
    // The marks start at 0, which is right for the hull, and the 12 x 4 = 48 panels behind it
    // become lid.
    std::vector<int> surface(panels.size());
    std::fill(surface.begin() + std::ptrdiff_t(hull_panels), surface.end(), 1);
    Hull covered(panels, 1, 1, {.logarithm = true}, surface);
    for (real K : {real(-1), real(0), real(0.5)}) {
        SCOPED_TRACE(K);
        bare.solve(K);
        covered.solve(K);
        EXPECT_LT(std::abs(covered.force(2, 2) - bare.force(2, 2)), 0.02 * std::abs(bare.force(2, 2)));
        EXPECT_LT(std::abs(covered.force(0, 0) - bare.force(0, 0)), 0.02 * std::abs(bare.force(0, 0)));
    }
}

/// Water in a filled tank moves with it, also under a roof at the height of the sea outside.
TEST(Influence, FilledTankCarriesItsMass) {
    std::vector<PanelVertices> walls;
    const int n = 12;
    // Splits a wall, given by a corner and two edges, into 12 x 12 panels. Swapping u and v
    // reverses the order of the vertices and so the side that the wall faces.
    const auto add = [&walls](Vec3 corner, Vec3 u, Vec3 v) {
        for (int i = 0; i < n; ++i)
            for (int j = 0; j < n; ++j) {
                const auto at = [&](int a, int b) { return corner + (real(a) / n) * u + (real(b) / n) * v; };
                walls.push_back({at(i, j), at(i, j + 1), at(i + 1, j + 1), at(i + 1, j)});
            }
    };
    // The two sides, the roof at z = 0 and the floor have vertices in the reverse order to the
    // box's, so they face inwards, where the water is.
    add({{1, 0, -2}}, {{0, 1, 0}}, {{0, 0, 2}});
    add({{0, 1, -2}}, {{0, 0, 2}}, {{1, 0, 0}});
    add({{0, 0, 0}}, {{1, 0, 0}}, {{0, 1, 0}});
    add({{0, 0, -2}}, {{0, 1, 0}}, {{1, 0, 0}});
    Hull tank(walls, 1, 1, {.tank = true});
    tank.tank = 0;
    tank.solve(1);
    for (int mode : {0, 1, 2}) {
        // The quarter is 1 x 1 x 2, so the whole tank holds 8. Completely enclosed water moves as
        // a rigid mass, so there is no damping.
        EXPECT_NEAR(tank.force(mode, mode).real(), 8, 0.1) << mode;
        EXPECT_NEAR(tank.force(mode, mode).imag(), 0, 1e-5) << mode;
    }
}

/// The gradients of RNKINT are slopes of its value.
TEST(Influence, GradientsAtFieldPoints) {
    Panel panel;
    ASSERT_FALSE(PANGEO(box[1], PanelSize::diagonal, panel).rejected());
    // One point is close to the panel, one at the surface, one some panel widths off and one far
    // away.
    const Vec3 points[] = {{{1, .5f, -.5f}}, {{.2f, 2, 0}}, {{-3, 1, -.3f}}, {{25, 10, -1}}};
    for (real K : {real(1), real(-1)})
        for (real depth : {real(-1), real(3)})
            for (bool quadrature : {false, true})
                for (const Vec3& p : points) {
                    SCOPED_TRACE(testing::Message()
                                 << "K " << K << " depth " << depth << " quadrature " << quadrature << " x " << p[0]);
                    const Wave wave{1, K, K, depth};
                    GreenDepth green;
                    // Green is needed for waves in finite depth alone; in the other cases RNKINT
                    // gets it as constructed.
                    if (K > 0 && depth > 0) {
                        ASSERT_TRUE(HGRN98(K * depth, green).done());
                    }
                    const auto at = [&](const Vec3& x) {
                        PanelInfluence g;
                        EXPECT_TRUE(RNKINT(panel, x, wave, green, {.quadrature = quadrature}, g).done());
                        return g;
                    };
                    const PanelInfluence g = at(p);
                    const real h = 0.02f;
                    for (int c = 0; c < 3; ++c) {
                        // A step up from a point at z = 0 would leave the water, so the vertical
                        // slope is not taken there.
                        if (c == 2 && p[2] == 0) continue;
                        Vec3 up = p, down = p;
                        up[c] += h, down[c] -= h;
                        // The central difference has an error of the order of h squared, 4e-4,
                        // which the tolerance of 2e-3 takes in.
                        const cplx slope = (at(up).value - at(down).value) / (2 * h);
                        EXPECT_LT(std::abs(g.at_field[c] - slope), 2e-3) << c;
                    }
                }
}

/// At a centroid RNKINT gives what stands in the matrix.
TEST(Influence, FieldPointsAgreeWithTheMatrix) {
    for (const Formulation& formulation :
         {Formulation{}, Formulation{.logarithm = true}, Formulation{.quadrature = true, .logarithm = true}}) {
        // All 12 panels are written out without symmetry, so an entry of the matrix is one panel's
        // influence on another and no sum over images.
        Hull hull(test::with_mirror(test::with_mirror(box, 0), 1), 0, 0, formulation);
        const std::int64_t n = hull.size();
        hull.wave = {1, 1, 1, -1};
        Matrix<cplx> unit(n, n), source(n, n);
        // With the identity as forcing, the right-hand sides come out as the matrix of the source
        // influence itself.
        for (std::int64_t i = 0; i < n; ++i) unit(i, i) = 1;
        Array<cplx> dipole(n * n);
        LeftHandSides equations({n, 1, 72}, {}, dipole);
        Formulation source_rows = formulation;
        source_rows.scattering = true;
        hull.influence(source_rows, {equations, nullptr, nullptr, {hull.radiation, source}, &unit});
        for (std::int64_t i = 0; i < n; ++i)
            for (std::int64_t j = 0; j < n; ++j) {
                PanelInfluence g;
                const Vec3 p = hull.panels[i].centre;
                ASSERT_TRUE(RNKINT(hull.panels[j], p, hull.wave, {}, formulation, g).done());
                // The diagonal of the equations also holds 2 pi, the half of the full solid angle
                // that a point on a flat panel sees. RNKINT leaves it out, so it is taken off
                // before comparing.
                const real own = i == j ? real(2 * std::numbers::pi) : 0;
                // Storage runs down the columns: i is the panel that feels the influence and j the
                // one that causes it.
                EXPECT_LT(std::abs(dipole[i + j * n] - own - g.normal), 1e-4) << i << " from " << j;
                EXPECT_LT(std::abs(source(i, j) - g.value), 1e-4) << i << " from " << j;
            }
    }
}

/// A vector forcing of each panel in each direction gives the gradient of the Green function at that panel.
TEST(Influence, OfAVectorForcing) {
    for (const Formulation& formulation : {Formulation{}, Formulation{.quadrature = true, .logarithm = true}})
        for (const real depth : {-1.f, 1.4f}) {
            Hull hull(test::hemisphere(6, 6, true), 1, 1, formulation);
            // Two planes of symmetry give four parts, and each part has one column for every panel
            // and direction.
            const std::int64_t n = hull.size(), parts = 4, columns = 3 * n;
            hull.wave = {1, 1, 1, depth};
            if (depth > 0) {
                ASSERT_TRUE(HGRN98(depth, hull.green).done());
            }
            Matrix<cplx> none(n, parts * columns), right(n, parts * columns), forcing(n, 3 * parts * columns);
            // Every right-hand column reads three columns of forcing, one for each direction. For
            // p = 0 and k = 7 the 1 stands in row 2, column 22: panel 2, direction 1.
            for (std::int64_t p = 0; p < parts; ++p)
                for (std::int64_t k = 0; k < columns; ++k) forcing(k / 3, 3 * (p * columns + k) + k % 3) = 1;
            Array<cplx> memory(n * n);
            LeftHandSides equations({n, int(parts), 72}, {}, memory);
            Formulation wanted = formulation;
            // The matrix named none stays zero and fills the place of the plain forcing, so that
            // the vector forcing alone makes the result.
            wanted.scattering = wanted.vector_forcing = true;
            hull.influence(wanted, {equations, nullptr, nullptr, {hull.radiation, right}, &none, &forcing});
            for (std::int64_t i = 0; i < n; ++i)
                for (std::int64_t j = 0; j < n; ++j)
                    for (std::int64_t p = 0; p < parts; ++p) {
                        Vec3c expected;
                        for (const int code : hull.plan.images) {
                            PanelInfluence g;
                            // The point that feels the influence is mirrored and the source panel
                            // is not, so the gradient at the source can be added without turning
                            // its components.
                            const Vec3 at = Mirror(code)(hull.panels[i].centre);
                            ASSERT_TRUE(RNKINT(hull.panels[j], at, hull.wave, hull.green, formulation, g).done());
                            expected += cplx(image_sign(hull.plan.parts[p].type, code)) * g.at_source;
                        }
                        for (int c = 0; c < 3; ++c)
                            EXPECT_LT(std::abs(right(i, p * columns + 3 * j + c) - expected[c]), 1e-4)
                                << depth << " part " << p << ": " << i << " from " << j << " along " << c;
                    }
        }
}
