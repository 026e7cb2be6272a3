/*
 * Checks the faces that LOACON marks on an element from its type, its nodes and a code of decimal
 * digits. The first test rests on geometry: it gives the nodes places, marks all faces and
 * requires that they close the solid and face outwards. The second compares face numbers, nodes
 * and corners with written-out lists, for codes that mark some faces or none.
 */
#include "interfacefile/element_faces.h"

#include <gtest/gtest.h>

#include <numeric>
#include <vector>

#include "base/fixed.h"

namespace interfacefile {
namespace {

using Points = std::vector<Vec3d>;

/// The nodes of a prism over a polygon, with the middles of the edges when `middles`: base, edges upwards, top.
Points prism(const Points& base, bool middles) {
    const Vec3d up{{0, 0, 2}};
    Points ring, edges, top;
    for (std::size_t i = 0; i < base.size(); ++i) {
        ring.push_back(base[i]);
        if (middles) ring.push_back(0.5 * (base[i] + base[(i + 1) % base.size()]));
        if (middles) edges.push_back(base[i] + 0.5 * up);
    }
    // The top copies the ring while that holds the base alone, so it must be made before the edges
    // are added. A square with middles gives 8 + 4 + 8 = 20 nodes.
    for (const Vec3d& p : ring) top.push_back(p + up);
    ring.insert(ring.end(), edges.begin(), edges.end());
    ring.insert(ring.end(), top.begin(), top.end());
    return ring;
}

TEST(ElementFaces, CloseEachSolid) {
    const Points square{{{0, 0, 0}}, {{1, 0, 0}}, {{1, 1, 0}}, {{0, 1, 0}}}, triangle{square[0], square[1], square[3]};
    const Vec3d a = square[0], b = square[1], c = square[3], d{{0, 0, 1}};
    const struct {
        int type, all_faces;
        Points nodes;
        double volume;
    } solids[] = {
        {20, 111111, prism(square, true), 2},
        {21, 111111, prism(square, false), 2},
        {30, 11111, prism(triangle, true), 1},
        {32, 11111, prism(triangle, false), 1},
        {31,
         1111,
         {a, 0.5 * (a + b), b, 0.5 * (b + c), c, 0.5 * (a + c), 0.5 * d, 0.5 * (b + d), 0.5 * (c + d), d},
         1. / 6},
        {33, 1111, {a, c, b, d}, 1. / 6},  // clockwise, seen from the last one
    };
    for (const auto& solid : solids) {
        SCOPED_TRACE(solid.type);
        std::vector<int> nodes(solid.nodes.size());
        // Numbering from 101 keeps the number of a node apart from its position in the list; at()
        // takes the 101 off again.
        std::iota(nodes.begin(), nodes.end(), 101);
        const auto at = [&solid](int node) { return solid.nodes[node - 101]; };
        MarkedFaces faces;
        ASSERT_EQ(LOACON(solid.type, nodes, solid.all_faces, faces).code, 0);
        ASSERT_EQ(faces.count, faces.of_type);
        Vec3d sum{};
        double volume = 0;
        for (const ElementFace& face : faces) {
            const Vec3d first = at(face.corner[0]), second = at(face.corner[1]), third = at(face.corner[2]);
            const Vec3d last = face.corner[3] > 0 ? at(face.corner[3]) : first;
            // Half the cross product of the diagonals is the area as a vector along the normal. A
            // triangle has 0 as its fourth corner; the first corner then stands in, and the same
            // formula gives its area.
            const Vec3d area = 0.5 * cross(third - first, last - second);
            sum += area;
            // By the divergence theorem these terms add up to the volume if the normals point
            // outwards. For the square prism the faces x = 1, y = 1 and z = 2 give 2/3 each, and
            // those through the origin give 0.
            volume += dot(area, first) / 3;
            // All its nodes lie in the plane, and none twice.
            Vec3d middle{};
            for (const int node : face.nodes()) {
                EXPECT_NEAR(dot(area, at(node) - first), 0, 1e-12) << "face " << face.number;
                middle += (1. / face.node_count) * at(node);
            }
            const Vec3d centre =
                face.corner[3] > 0 ? 0.25 * (first + second + third + last) : (1. / 3) * (first + second + third);
            // Middles of edges don't move the mean, so the mean of the nodes equals that of the
            // corners. A node that is missing or comes twice would shift it.
            EXPECT_NEAR(norm(middle - centre), 0, 1e-12) << "face " << face.number;
        }
        // The area vectors of a closed surface cancel; a face that is turned round or left out
        // leaves a remainder.
        EXPECT_NEAR(norm(sum), 0, 1e-12);
        EXPECT_NEAR(volume, solid.volume, 1e-12);
    }
}

// Digits are read from the left: of six faces, 100000 marks the first and 1 the last. A 2 among
// them marks nothing, and of the seven digits in 1100010 the leading one is ignored, which leaves
// face 5.
TEST(ElementFaces, AreThoseOfTheCode) {
    std::vector<int> nodes(20);
    std::iota(nodes.begin(), nodes.end(), 1);
    using List = std::vector<int>;
    const struct {
        int type, code, status, of_type, side;
        List numbers;
        List nodes, corners;  ///< of the first face
    } cases[] = {
        {21, 100000, 0, 6, 1, {1}, {5, 6, 7, 8}, {5, 6, 7, 8}},
        {21, 1, 0, 6, 1, {6}, {1, 4, 3, 2}, {4, 3, 2, 1}},
        {21, -100101, 0, 6, 1, {1, 4, 6}, {5, 6, 7, 8}, {5, 6, 7, 8}},
        {20, 100001, 0, 6, 1, {1, 6}, {7, 8, 1, 9, 13, 20, 19, 12}, {1, 13, 19, 7}},
        {21, 200000, 0, 6, 1, {}, {}, {}},
        {21, 1100010, 0, 6, 1, {5}, {4, 1, 5, 8}, {1, 5, 8, 4}},
        {24, -1, 0, 1, -1, {1}, {1, 2, 3, 4}, {1, 2, 3, 4}},
        {60, 2, 0, 1, 1, {2}, {1, 2, 3, 4}, {4, 3, 2, 1}},
        {59, 0, 0, 1, 1, {0}, {1, 2, 3}, {1, 2, 3, 0}},
        {34, 1, 0, 1, 1, {1}, {1, 2, 3, 4, 5, 6}, {5, 3, 1, 0}},
        {28, -1, 0, 1, -1, {1}, {1, 2, 3, 4, 5, 6, 7, 8}, {1, 3, 5, 7}},
        {23, 1, -1, 0, 1, {}, {}, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "type " << c.type << " code " << c.code);
        MarkedFaces faces;
        EXPECT_EQ(LOACON(c.type, nodes, c.code, faces).code, c.status);
        EXPECT_EQ(std::tuple(faces.of_type, faces.side), std::tuple(c.of_type, c.side));
        List numbers;
        for (const ElementFace& face : faces) numbers.push_back(face.number);
        EXPECT_EQ(numbers, c.numbers);
        // With no marked face there is no first one to look at.
        if (c.numbers.empty()) continue;
        const ElementFace& first = *faces.begin();
        EXPECT_EQ(List(first.nodes().begin(), first.nodes().end()), c.nodes);
        EXPECT_EQ(List(first.corner.begin(), first.corner.end()), c.corners);
    }
}

}  // namespace
}  // namespace interfacefile
