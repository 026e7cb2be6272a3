#include "korva/femass/beams.h"

#include "korva/femass/element_matrices.h"
#include "weighed_model.h"

namespace korva {
namespace {

class Beams : public WeighedModel {};

// 3 m along x, 2 kg/m: density 10, area 0.2, Iy 0.03, Iz 0.04, guiding vector z.
constexpr real rho = 10, iy = .03f, iz = .04f;
const std::string properties =
    cards("MISOSEL", {1, 2.1e11, .3, rho}) + cards("GBEAMG", {7, 0, .2, 0, iy, iz}) + cards("GUNIVEC", {3, 0, 0, 1});
const TestElement beam2{15, {{{0, 0, 0}}, {{3, 0, 0}}}, 1, 0, 7, 0, 3};
const TestElement beam3{23, {{{0, 0, 0}}, {{1.5f, 0, 0}}, {{3, 0, 0}}}, 1, 0, 7, 0, 3};

Mat6 bar(real axial, real own_y, real own_z) {
    Mat6 m;
    m(0, 0) = axial;
    m(1, 1) = m(2, 2) = 6;
    m(1, 5) = m(5, 1) = 9;
    m(2, 4) = m(4, 2) = -9;
    m(3, 3) = 3 * rho * (iy + iz);
    m(4, 4) = 18 + 3 * rho * own_y;
    m(5, 5) = 18 + 3 * rho * own_z;
    return m;
}

TEST_F(Beams, WeighWhatABarDoes) {
    expect_near(mass_of({beam2}, properties), bar(6, 0, 0), 1e-5f);
    expect_near(mass_of({beam3}, properties), bar(6, iy, iz), 1e-5f);
    TestElement loose = beam2;
    loose.type_code = 1;
    expect_near(mass_of({loose}, properties, 0), bar(0, 0, 0), 1e-5f);
}

}  // namespace
}  // namespace korva
