/*
 * Weighs straight and curved beams and compares their 6 x 6 mass matrices about the origin with
 * values worked out by hand. The same element is also weighed along two paths: from interface file
 * records through mass_of, and from its full element matrix, which RBCOND condenses to rigid body
 * motion. Both paths must agree, with and without eccentricities.
 */
#include "korva/femass/beams.h"

#include "korva/femass/element_matrices.h"
#include "weighed_model.h"

namespace korva {
namespace {

class Beams : public WeighedModel {};

// From x = -1 to 2 m, 2 kg/m: density 10, area 0.2, Iy 0.03, Iz 0.04, guiding vector z.
constexpr real rho = 10, iy = .03f, iz = .04f;
const std::string properties =
    cards("MISOSEL", {1, 2.1e11, .3, rho}) + cards("GBEAMG", {7, 0, .2, 0, iy, iz}) + cards("GUNIVEC", {3, 0, 0, 1});
const TestElement beam2{.type = 15, .nodes = {{{-1, 0, 0}}, {{2, 0, 0}}}, .section = 7, .axes = 3};
const TestElement beam3{.type = 23, .nodes = {{{-1, 0, 0}}, {{.5f, 0, 0}}, {{2, 0, 0}}}, .section = 7, .axes = 3};

// The bar weighs 3 m x 2 kg/m = 6 kg with its centre at x = 0.5, hence the first moment 3. Its
// second moment is 2 (2^3 + 1^3) / 3 = 6. The arguments switch on the mass along the bar and the
// rotary inertia of the section.
Mat6 bar(real axial, real own_y, real own_z) {
    Mat6 m;
    m(0, 0) = axial;
    m(1, 1) = m(2, 2) = 6;
    m(1, 5) = m(5, 1) = 3;
    m(2, 4) = m(4, 2) = -3;
    m(3, 3) = 3 * rho * (iy + iz);
    m(4, 4) = 6 + 3 * rho * own_y;
    m(5, 5) = 6 + 3 * rho * own_z;
    return m;
}

TEST_F(Beams, WeighWhatABarDoes) {
    expect_near(mass_of({beam2}, properties), bar(6, 0, 0), 1e-5f);
    expect_near(mass_of({beam3}, properties), bar(6, iy, iz), 1e-5f);
    TestElement loose = beam2;
    // With this code the bar has no mass along itself, but keeps it across.
    loose.type_code = 1;
    expect_near(mass_of({loose}, properties, 0), bar(0, 0, 0), 1e-5f);
    TestElement thin = beam2;  // its moments of area are left out
    thin.section = 8;
    EXPECT_EQ(mass_of({thin}, properties + cards("GBEAMG", {8, 0, .2, 0}))(3, 3), 0);
}

TEST_F(Beams, HaveNoCentreWithoutMassAlongThemselves) {
    const TestElement oblique{
        .type = 15, .nodes = {{{1, 2, .3f}}, {{2.1f, 4.7f, .3f}}}, .section = 7, .axes = 3, .type_code = 1};
    ModelMass whole;
    // The missing axial mass leaves no single mass for all directions, so no centre can be given.
    EXPECT_EQ(GEOMS0(weigh(records_of({oblique}) + properties), whole).code, -1);
}

TEST_F(Beams, StandBesideTheirNodes) {
    const std::string aside = properties + cards("GECCEN", {5, 0, 1, .5}) + cards("GECCEN", {6, 0, .5, .25});
    TestElement two = beam2, three = beam3, two_there = beam2, three_there = beam3;
    // With -1 the eccentricities are listed by node, where 0 stands for none.
    for (TestElement* e : {&two, &three}) e->eccentricity = -1;
    two.listed = {0, 5};
    three.listed = {0, 6, 5};
    for (TestElement* e : {&two_there, &three_there}) {
        e->nodes.back() += Vec3{{0, 1, .5f}};
        if (e->nodes.size() == 3) e->nodes[1] += Vec3{{0, .5f, .25f}};
    }
    expect_near(mass_of({two}, aside), mass_of({two_there}, aside), 1e-5f);
    expect_near(mass_of({three}, aside), mass_of({three_there}, aside), 1e-5f);

    for (const bool loose : {false, true}) {
        two.type_code = loose;
        // StraightBeam takes its ends already moved by the eccentricities, whereas CurvedBeam
        // below takes the nodes themselves.
        const StraightBeam straight{
            {{{{-1, 0, 0}}, {{2, 1, .5}}}}, {{{}, {{0, 1, .5}}}}, {{0, 0, 3}}, rho, .2, iy + iz, loose};
        expect_near(as<real>(RBCOND(two.nodes, BEL2MS(straight))), mass_of({two}, aside), 2e-5f);
    }
    CurvedBeam curved{1, {}, {{{}, {{0, .5, .25}}, {{0, 1, .5}}}}, {}, rho, {.2f, 0, iy, iz}};
    for (std::size_t k = 0; k < 3; ++k) curved.nodes[k] = as<double>(three.nodes[k]);
    curved.guides.fill({{0, 0, 1}});
    BeamPoints points;
    // BTSS35 must come first, because it fills the points that BTSSM sums over.
    ASSERT_EQ(BTSS35(curved, points).code, 0);
    expect_near(as<real>(RBCOND(three.nodes, BTSSM(curved, points))), mass_of({three}, aside), 2e-5f);
}

}  // namespace
}  // namespace korva
