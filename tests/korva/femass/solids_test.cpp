/*
 * Checks the mass matrices of solid elements against integrals that can be worked out by hand.
 * `cube` fills the unit cube with elements of one type and the parts are summed, so a gap or an
 * overlap shows in the total. The first test reaches that sum in two ways: from the integration
 * routines through `condensed`, and from written records through `mass_of`. The second distorts
 * the cube and varies the integration counts in the records.
 */
#include "korva/femass/solids.h"

#include "frame/process.h"
#include "korva/femass/element_matrices.h"
#include "weighed_model.h"

namespace korva {
namespace {

using Nodes = std::vector<Vec3>;

Vec3 middle(const Vec3& a, const Vec3& b) { return 0.5f * (a + b); }

/// A face, the middles of the edges that rise from it, and the face above.
Nodes quadratic(const Nodes& below, const Nodes& above) {
    // The lower face comes first, then the rising edges, then the upper face: 8 + 4 + 8 = 20 nodes
    // for a square, 6 + 3 + 6 = 15 for a triangle.
    Nodes all = with_mid_nodes(below);
    for (std::size_t i = 0; i < below.size(); ++i) all.push_back(middle(below[i], above[i]));
    for (const Vec3& node : with_mid_nodes(above)) all.push_back(node);
    return all;
}

Nodes joined(Nodes a, const Nodes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

/// The unit cube with a corner in the origin, meshed with elements of one type.
std::vector<TestElement> cube(int type) {
    const Nodes floor = {{{1, 1, 0}}, {{0, 1, 0}}, {{0, 0, 0}}, {{1, 0, 0}}},
                roof = {{{1, 1, 1}}, {{0, 1, 1}}, {{0, 0, 1}}, {{1, 0, 1}}};
    std::vector<TestElement> all;
    if (type == 20) all.push_back({type, quadratic(floor, roof)});
    if (type == 21) all.push_back({type, joined(floor, roof)});
    for (const std::size_t i : {1u, 2u}) {  // two wedges
        // i = 1 and 2 cut the square along its diagonal from node 0 to node 2, so the two wedges
        // fill the cube without overlap.
        const Nodes below = {floor[0], floor[i], floor[i + 1]}, above = {roof[0], roof[i], roof[i + 1]};
        if (type == 30) all.push_back({type, quadratic(below, above)});
        if (type == 32) all.push_back({type, joined(below, above)});
    }
    // Six tetrahedra, each along edges in x, y and z in another order, from corner to corner.
    for (const auto& order : {std::array{0, 1, 2}, {1, 2, 0}, {2, 0, 1}, {1, 0, 2}, {0, 2, 1}, {2, 1, 0}}) {
        Nodes c(4);
        for (std::size_t i = 0; i < 3; ++i) {
            c[i + 1] = c[i];
            c[i + 1][order[i]] = 1;
        }
        // The path x, y, z gives the corners (1,0,0), (1,1,0), (1,1,1) and a triple product of 1,
        // so two nodes swap; the path y, x, z gives -1 and stays. All six then turn the same way
        // round.
        if (dot(cross(c[1] - c[0], c[2] - c[0]), c[3] - c[0]) > 0) std::swap(c[1], c[2]);
        if (type == 33) all.push_back({type, c});
        if (type != 31) continue;
        Nodes ten = with_mid_nodes({c[0], c[1], c[2]});
        for (std::size_t i = 0; i < 3; ++i) ten.push_back(middle(c[i], c[3]));
        ten.push_back(c[3]);
        all.push_back({type, ten});
    }
    return all;
}

/// The element's full mass matrix, condensed.
Mat6d condensed(const TestElement& e) {
    const ElementData element{1, 1, {}, e.nodes, 1};
    MassPoints points;
    // The integration routine is called in the argument for `status`, so it has filled `points`
    // before this body computes the mass from them.
    const auto of = [&](Status status, const SolidShape& shape) {
        EXPECT_EQ(status.code, 0);
        return RBCOND(e.nodes, consistent_mass(points, shape));
    };
    switch (e.type) {
        case 20:
            return of(IHEX35(element, {3, 3, 3}, points), hexahedron20);
        case 21:
            return of(LHEX35(element, 2, points), hexahedron8);
        case 30:
            return of(IPRI35(element, 3, points), pentahedron15);
        case 31:
            return of(ITET35(element, 5, points), tetrahedron10);
        case 32:
            return of(TPRI35(element, 4, 2, points), pentahedron6);
        default:
            return of(TETR35(element, points), tetrahedron4);
    }
}

class Solids : public WeighedModel {};

TEST_F(Solids, FillTheUnitCube) {
    // A mass of 1 with its centre at 0.5, 0.5, 0.5. A diagonal moment is the integral of y*y +
    // z*z, 1/3 + 1/3 = 2/3; an off-diagonal one is minus the integral of x*y, -1/4.
    constexpr real q = -0.25f, t = 2 / 3.f;
    // clang-format off
    const Mat6 unit{{1,    0,    0,    0,    .5f,  -.5f,
                     0,    1,    0,    -.5f, 0,    .5f,
                     0,    0,    1,    .5f,  -.5f, 0,
                     0,    -.5f, .5f,  t,    q,    q,
                     .5f,  0,    -.5f, q,    t,    q,
                     -.5f, .5f,  0,    q,    q,    t}};
    // clang-format on
    for (const int type : {20, 21, 30, 31, 32, 33}) {
        SCOPED_TRACE(type);
        const std::vector<TestElement> elements = cube(type);
        Mat6d full;
        for (const TestElement& e : elements) full += condensed(e);
        expect_near(as<real>(full), unit, 2e-6f);
        for (const real edge : {1.f, 0.01f}) {  // a length unit 100 times as large changes nothing
            std::vector<TestElement> scaled = elements;
            for (TestElement& e : scaled)
                for (Vec3& at : e.nodes) at *= edge;
            // The density grows to 1e6 for an edge of 0.01, so the mass stays 1. A term with one
            // rotation then has one factor of the edge, 0.005 instead of 0.5, and a term with two
            // has its square; the division below takes these out.
            Mat6 mass = mass_of(scaled, cards("MISOSEL", {1, 2.1e11, .3, 1 / std::pow(double(edge), 3)}));
            for (int j = 0; j < 6; ++j)
                for (int i = 0; i < 6; ++i) mass(i, j) /= (i < 3 ? 1 : edge) * (j < 3 ? 1 : edge);
            expect_near(mass, unit, 2e-6f);
        }
    }
}

// The counts are for the stiffness.
TEST_F(Solids, KeepTheirMassWithFewPointsAndMirrored) {
    const struct {
        int type;
        std::vector<double> counts;
    } cases[] = {{20, {2, 2, 2}}, {20, {1, 4, 9}},  {30, {0, 0, 2}}, {31, {1, 0, 0}}, {31, {4, 0, 0}},
                 {31, {7, 0, 0}}, {31, {11, 0, 0}}, {21, {3, 0, 0}}, {32, {3, 3, 0}}, {32, {7, 4, 0}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.type);
        std::vector<TestElement> elements = cube(c.type);
        const bool curved = c.type == 20 || c.type == 30;
        for (TestElement& e : elements) {
            e.integration = 6;
            // Twice as wide at the top, in a line or a parabola, and numbered the other way round.
            for (Vec3& node : e.nodes) node[0] *= (c.type == 32 ? 1 : -1) * (1 + node[2] * (curved ? node[2] : 1));
        }
        const std::string records =
            cards("MISOSEL", {1, 2.1e11, .3, 1}) + cards("GELINT", {6, 1, c.counts[0], c.counts[1], c.counts[2]});
        const Mat6 m = mass_of(elements, records);
        // The width is 1 + z or 1 + z*z over the height, so the mass is 1 + 1/2 or 1 + 1/3. The
        // moment tested below is 1/2 + 1/3 = 5/6 or 1/2 + 1/4 = 3/4.
        EXPECT_NEAR(m(0, 0), curved ? 4 / 3. : 3 / 2., 2e-6);
        const bool single_point = c.type == 31 && c.counts[0] == 1;
        if (single_point) continue;  // it doesn't tell that the upper half is heavier
        EXPECT_NEAR(m(0, 4), curved ? 3 / 4. : 5 / 6., 2e-6);
        if (curved) {
            // x runs from 0 to minus the width, and the mean of (1 + z*z) squared is 1 + 2/3 + 1/5
            // = 28/15.
            EXPECT_NEAR(m(1, 5), -14 / 15., 2e-6) << "half the mean square of the width";
        }
    }
}

}  // namespace
}  // namespace korva
