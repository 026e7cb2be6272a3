/*
 * Weighs flat, curved and layered shells and compares them with a solid plate whose mass matrix is
 * known in closed form. One plate is cut into uneven pieces, turned and moved, so that errors in
 * axes, node order or offsets show. The full element matrices are then built step by step and
 * condensed with RBCOND, which must give the same body. Further tests cover varying thickness,
 * integration rules, unsound shapes and a closed cylinder.
 */
#include "korva/femass/curved_shells.h"
#include "korva/femass/element_matrices.h"
#include "korva/femass/membranes.h"
#include "korva/femass/plate_masses.h"
#include "numerics/rigid_body.h"
#include "numerics/rotation.h"
#include "weighed_model.h"

namespace korva {
namespace {

using numerics::Axis;
using numerics::ROTMAX;
using Nodes = std::vector<Vec3>;

/// Where the plates stand: turned by this, and moved.
const Mat3 turn = ROTMAX(Axis::z, 30) * ROTMAX(Axis::x, -50);
constexpr Vec3 shift{{3, -2, 1}};

// The plate's centre, (0, 0), lands on shift.
Vec3 placed(real x, real y) { return turn * Vec3{{x, y, 0}} + shift; }

/// The triangle's corners, then its mid-side nodes.
Nodes corners_first(const Nodes& t) {
    const Nodes all = with_mid_nodes(t);
    // Corners are at the even places of the list that goes round, and mid-side nodes at the odd
    // ones.
    return {all[0], all[2], all[4], all[1], all[3], all[5]};
}

/// A plate of 2 x 1 about its centre, in two uneven pieces.
std::vector<TestElement> plate(int type, int section, bool sorted = false) {
    // The two pieces share a slanting edge, with areas of 1.05 and 0.95, so neither is a
    // rectangle.
    const Nodes left = {placed(-1, -.5f), placed(-.2f, -.5f), placed(.3f, .5f), placed(-1, .5f)},
                right = {placed(-.2f, -.5f), placed(1, -.5f), placed(1, .5f), placed(.3f, .5f)};
    std::vector<TestElement> all;
    for (const Nodes& q : {left, right}) {
        // Triangles come from cutting each piece along the diagonal from its first to its third
        // corner.
        const Nodes halves[] = {{q[0], q[1], q[2]}, {q[0], q[2], q[3]}};
        // The type decides the shape: 24 and 60 have four nodes, 28 and 35 eight, 25 and 59 three,
        // 26 and 34 six. The flag sorted matters for the six-node triangles alone.
        if (type == 24 || type == 60) all.push_back({.type = type, .nodes = q, .section = section});
        if (type == 28 || type == 35) all.push_back({.type = type, .nodes = with_mid_nodes(q), .section = section});
        for (const Nodes& t : halves) {
            if (type == 25 || type == 59) all.push_back({.type = type, .nodes = t, .section = section});
            if (type == 26 || type == 34)
                all.push_back(
                    {.type = type, .nodes = sorted ? corners_first(t) : with_mid_nodes(t), .section = section});
        }
    }
    if (type == 34 || type == 35)
        for (TestElement& e : all) e.material = 0;  // their layers have materials
    return all;
}

/// The mass matrix about the origin of a body with the mass 2 and these moments of inertia, which stands as the plates.
Mat6 body(real long_side, real short_side, real normal) {
    Mat6 own;
    for (int i = 0; i < 3; ++i) own(i, i) = 2;
    own(3, 3) = long_side;
    own(4, 4) = short_side;
    own(5, 5) = normal;
    // The moments are given about the plate's centre in its own axes; this turns them and carries
    // them to the origin.
    return numerics::IDTRAN_MAT(turn, shift, own);
}

class Shells : public WeighedModel {};

// Density 10, thickness 0.1 in one layer or in two.
const std::string properties = cards("MISOSEL", {1, 2.1e11, .3, 10}) + cards("GELTH", {7, .1}) +
                               cards("GELTH", {8, .05}) + cards("GSLAYER", {20, 1, 31}) +
                               cards("GSLAYER", {21, 2, 32, 33}) + cards("GSLPLATE", {31, 1, 0, 0, 7}) +
                               cards("GSLPLATE", {32, 1, 0, 1, 2, 8}) + cards("GSLPLATE", {33, 1, 0, 1, 3, 8}) +
                               cards("GECC", {2, 0, .2}) + cards("GECC", {3, 0, -.2});

TEST_F(Shells, WeighWhatAPlateDoes) {
    // The plate weighs 10 x 0.1 x 2 = 2 kg, so its moments are 2 x 1^2 / 12 = 1/6 about the long
    // side and 2 x 2^2 / 12 = 4/6 about the short one. Their sum, 5/6, is the moment about the
    // normal.
    const real sixth = 1 / 6.f, own = 0.02f / 12;  // m t^2 / 12
    // The flat types leave out the inertia across the thickness; the curved and layered ones below
    // include it.
    for (const int type : {24, 25, 59, 60})
        expect_near(mass_of(plate(type, 7), properties), body(sixth, 4 * sixth, 5 * sixth), 2e-5f);
    for (const int type : {26, 28, 34, 35})
        for (const bool sorted : {false, true}) {
            SCOPED_TRACE(type);
            expect_near(mass_of(plate(type, type < 30 ? 7 : 20, sorted), properties),
                        body(sixth + own, 4 * sixth + own, 5 * sixth), 2e-5f);
            if (type < 30) continue;
            // Each layer weighs 1 kg and lies 0.2 from the middle surface, on either side, so its
            // offset outweighs its own thickness term by far.
            const real two_layers = 2 * (0.2f * 0.2f + 0.05f * 0.05f / 12);
            expect_near(mass_of(plate(type, 21, sorted), properties),
                        body(sixth + two_layers, 4 * sixth + two_layers, 5 * sixth), 2e-5f);
        }
}

// One side is twice as thick as the other.
TEST_F(Shells, MayHaveAThicknessAtEachNode) {
    const std::string uneven = cards("MISOSEL", {1, 2.1e11, .3, 10}) + cards("GELTH", {1, .1}) +
                               cards("GELTH", {2, .2}) + cards("GELTH", {3, .15});
    const Nodes square = {{}, {{1, 0, 0}}, {{1, 1, 0}}, {{0, 1, 0}}}, triangle = {{}, {{1, 0, 0}}, {{0, 1, 0}}};
    TestElement flat{.type = 24, .nodes = square, .section = -1};
    // With section -1 each node names its own thickness. The mean of 0.1, 0.2, 0.2 and 0.1 is
    // 0.15, which gives 1.5 kg on 1 m2.
    flat.listed = {1, 2, 2, 1};
    EXPECT_FLOAT_EQ(mass_of({flat}, uneven)(0, 0), 1.5f);
    expect_printed("WARNING: FQUS element with external number 501 does not have constant thickness.");
    expect_printed("This value is: 0.15");

    TestElement around{.type = 26, .nodes = with_mid_nodes(triangle), .section = -1},
        sorted{.type = 26, .nodes = corners_first(triangle), .section = -1};
    // Both lists describe the same plate. They differ because each follows the node order of its
    // element: going round, or corners first.
    around.listed = {1, 3, 2, 3, 1, 1};
    sorted.listed = {1, 2, 1, 3, 3, 1};
    for (const TestElement& e : {around, sorted}) {
        const Mat6 m = mass_of({e}, uneven);
        // Area 0.5 times the mean of the corner thicknesses, (0.1 + 0.2 + 0.1) / 3.
        EXPECT_NEAR(m(0, 0), 10 * 0.5 * 0.4 / 3, 1e-6);
        // The first moment along x, from the integrals 1/6 of x and 1/12 of x^2 over the triangle.
        EXPECT_NEAR(m(1, 5), 10 * (0.1 / 6 + 0.1 / 12), 1e-6);  // thickness 0.1 + 0.1 x
    }
}

TEST_F(Shells, KeepTheirMassWithAnyRule) {
    for (int rule = 1; rule <= 10; ++rule)
        for (const int type : {26, 28}) {
            std::vector<TestElement> elements = plate(type, 7);
            for (TestElement& e : elements) e.integration = 6;
            // The rule's number is used in both directions. Mass and centre are compared, but not
            // the moments of inertia, which a coarse rule may miss.
            const std::string integration = cards("GELINT", {6, 1, double(rule), double(rule), 0});
            const Mat6 m = mass_of(elements, properties + integration);
            EXPECT_NEAR(m(0, 0), 2, 1e-5) << type << " " << rule;
            // These three terms are the mass times x, y and z, and the mass is 2.
            const Vec3 centre = 0.5f * Vec3{{m(1, 5), m(2, 3), m(0, 4)}};
            EXPECT_NEAR(norm(centre - shift), 0, 1e-5) << type << " " << rule;
        }
}

/// The full mass matrix of a flat shell in the axes of its nodes.
Matrix<real> flat_matrix(const TestElement& e) {
    Mat3d axes;
    std::array<Vec3d, 4> local;
    // The element routines work on flat corners, so the nodes first go into the plane of the
    // element.
    EXPECT_EQ(COPL80(e.nodes, axes, local).code, 0);
    const Mat3d elasticity = plane_stress(2.1e11, .3);
    Matrix<real> em;
    if (e.nodes.size() == 3) {
        FlatShell<Triangle> shell{1, {}, .1, 10, e.type == 59};
        for (std::size_t k = 0; k < 3; ++k) shell.corners.x[k] = local[k][0], shell.corners.y[k] = local[k][1];
        EXPECT_EQ(FTRS35(shell, em).code, 0);
    } else {
        // Types 59 and 60 set the last field, which also chooses the routine for the quadrilateral
        // below.
        FlatShell<Quadrilateral> shell{1, {}, .1, 10, e.type == 60};
        for (std::size_t k = 0; k < 4; ++k) shell.corners.x[k] = local[k][0], shell.corners.y[k] = local[k][1];
        // FQUS35 needs follow, so DFQA31 or LQUA31 has to run before it; the stiffness ek is not
        // used further.
        Matrix<real> ek, follow;
        if (shell.rotations)
            EXPECT_EQ(DFQA31(elasticity, shell.corners, {.1, .1, .1, .1}, 1, ek, follow).code, 0);
        else
            EXPECT_EQ(LQUA31(elasticity, shell.corners, {.1, .1, .1, .1}, 1, 2, 2, ek, follow).code, 0);
        EXPECT_EQ(FQUS35(shell, {.3f}, follow, em).code, 0);
    }
    // Back from the element's plane to the axes of the nodes, which RBCOND expects.
    BMTRF3(em, axes);
    return em;
}

TEST_F(Shells, HaveFullMatricesThatCondenseToTheSame) {
    const real sixth = 1 / 6.f, own = 0.02f / 12;
    for (const int type : {24, 25, 59, 60}) {
        SCOPED_TRACE(type);
        Mat6d all;
        // RBCOND gives each element's matrix about the common origin, so the pieces can simply be
        // added.
        for (const TestElement& e : plate(type, 7)) all += RBCOND(e.nodes, flat_matrix(e));
        expect_near(as<real>(all), body(sixth, 4 * sixth, 5 * sixth), 1e-4f);
    }
    for (const int type : {26, 28}) {
        SCOPED_TRACE(type);
        Mat6d all;
        for (const TestElement& e : plate(type, 7, true)) {
            CurvedShell shell{.element = 1, .nodes = e.nodes, .density = 10};
            shell.thickness.fill(.1);
            NodalAxes axes;
            MassPoints points;
            // This call fills the nodal axes and the mass points. Both are needed below, by
            // consistent_mass and by ESTR80.
            EXPECT_EQ((type == 26 ? SCTS35(shell, 7, axes, points) : SCQS35(shell, 4, 4, axes, points)).code, 0);
            Matrix<real> em;
            // The mass comes with five freedoms per node in the nodal axes. It is widened to six
            // before ESTR80 turns it, because a rotation needs all three components.
            EXPECT_EQ(
                ESTR80(1, std::span(axes).first(e.nodes.size()), EXPD56(consistent_mass(shell, axes, points)), em).code,
                0);
            all += RBCOND(e.nodes, em);
        }
        expect_near(as<real>(all), body(sixth + own, 4 * sixth + own, 5 * sixth), 1e-4f);
    }
}

TEST_F(Shells, HaveMatricesOnlyForSoundShapes) {
    // The fourth corner of straight_corner, (1, 1), lies on the line from (2, 2) to (0, 0), so its
    // angle there is 180 degrees.
    const Quadrilateral needle{{0, 30, 30, 0}, {0, 0, 1, 1}}, square{{0, 1, 1, 0}, {0, 0, 1, 1}},
        thin{{0, 1, 40, 0}, {0, 0, 1, 1}}, straight_corner{{0, 2, 2, 1}, {0, 0, 2, 1}};
    const Thicknesses t{.1, .1, .1, .1};
    Matrix<real> em, ek, follow(8, 4);
    // The shape is sound here, but the elasticity is all zero.
    EXPECT_EQ(LQUA31({}, square, t, 1, 2, 2, ek, follow).code, -3);
    expect_printed("*** ERROR RETURN FROM LQUA31 *** ERROR FLAG = -3");
    // LQUA31 writes to follow, so it gets its size again before LQUA35 reads it.
    follow.resize(8, 4);
    EXPECT_EQ(LQUA35(follow, thin, t, 10, 2, em).code, -1);
    expect_printed("*** ERROR RETURN FROM LQUA35 ERROR FLAG = -1");
    EXPECT_EQ(DFQA31(plane_stress(1, .3), needle, t, 1, ek, follow).code, -1);
    // The straight corner passes this step and is refused by the next, which needs the follow made
    // here.
    ASSERT_EQ(DFQA31(plane_stress(1, .3), straight_corner, t, 1, ek, follow).code, 0);
    EXPECT_EQ(FQUS35({1, straight_corner, .1, 10, true}, {.3f}, follow, em).code, -1);
    expect_printed("*** ERROR RETURN FROM QUPH30 ERROR FLAG = -1");
    // These corners run clockwise, which makes the area negative.
    EXPECT_EQ(FTRS35({1, {{0, 0, 1}, {0, 1, 0}}, .1, 10}, em).code, -2);
    expect_printed("*** ERROR FROM SUBROUTINE FTRS35 *** ERROR FLAG = -2");
    em.resize(24, 24);
    // Four nodes with three freedoms make 12 rows, and 13 don't fit.
    EXPECT_EQ(SMER30(4, Matrix<real>(13, 13), Matrix<real>(12, 12), em).code, -2);
    expect_printed("*** ERROR RETURN FROM SMER30 ERROR FLAG = -2");
    const Mat3d axes[] = {Mat3d::identity()};
    // One node needs six rows, not five.
    EXPECT_EQ(ESTR80(1, axes, Matrix<real>(5, 5), em).code, -1);
    expect_printed("*** ERROR RETURN FROM ESTR80 ERROR FLAG = -1");
}

TEST_F(Shells, BendToACylinder) {
    std::vector<TestElement> elements;
    for (int i = 0; i < 12; ++i) {
        const auto at = [i](real along, real z) {
            // Twelve elements of 30 degrees close the circle; along runs from 0 to 1 within one of
            // them.
            const real angle = real(M_PI) / 6 * (real(i) + along);
            return Vec3{{10 * std::cos(angle), 10 * std::sin(angle), z}};
        };
        elements.push_back(
            {.type = 28,
             .nodes = {at(0, 0), at(.5f, 0), at(1, 0), at(1, 2), at(1, 4), at(.5f, 4), at(0, 4), at(0, 2)},
             .section = 7});
    }
    const Mat6 m = mass_of(elements, properties);
    // Circumference x height x thickness x density, about 251 kg.
    const real mass = 2 * real(M_PI) * 10 * 4 * .1f * 10;
    // The sides are parabolas and follow the circle closely but not exactly, hence the wider
    // tolerance.
    EXPECT_NEAR(m(0, 0), mass, 5e-4f * mass);
    // The mass lies at radius 10 around the z axis, so the moment is 10^2 times the mass.
    EXPECT_NEAR(m(5, 5), 100 * mass, 5e-4f * 100 * mass);
}

}  // namespace
}  // namespace korva
