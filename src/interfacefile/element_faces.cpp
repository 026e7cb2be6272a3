// The tables give places in the element's list of nodes, from 1. Each type numbers its faces in its own way: face 1 of
// the hexahedron with 20 nodes is face 5 of that with 8.
#include "interfacefile/element_faces.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>

namespace interfacefile {

namespace {

// The two rows of a face serve different ends: `nodes` keeps the order of loads at the nodes,
// `corners` alone tells the way round. Zeros must stand last, since face_of counts the places
// above 0 and ElementFace::nodes() takes that many from the front.
struct Shape {
    std::array<int, 8> nodes;    ///< 0 behind the last one
    std::array<int, 4> corners;  ///< 0 behind those of a triangle
};

// clang-format off
constexpr Shape hexahedron_20[] = {
    {{7, 8, 1, 9, 13, 20, 19, 12},    {1, 13, 19, 7}},
    {{5, 11, 17, 16, 15, 10, 3, 4},   {3, 5, 17, 15}},
    {{1, 2, 3, 10, 15, 14, 13, 9},    {1, 3, 15, 13}},
    {{7, 12, 19, 18, 17, 11, 5, 6},   {5, 7, 19, 17}},
    {{7, 6, 5, 4, 3, 2, 1, 8},        {1, 7, 5, 3}},
    {{19, 20, 13, 14, 15, 16, 17, 18}, {13, 15, 17, 19}},
};
// Neighbouring faces pass their common edge in opposite directions in `corners`, which helps to
// check a change: face 2 goes from 1 to 2, face 6 from 2 to 1.
constexpr Shape hexahedron_8[] = {
    {{5, 6, 7, 8}, {5, 6, 7, 8}},
    {{1, 2, 6, 5}, {1, 2, 6, 5}},
    {{2, 3, 7, 6}, {2, 3, 7, 6}},
    {{3, 4, 8, 7}, {7, 3, 4, 8}},
    {{4, 1, 5, 8}, {1, 5, 8, 4}},
    {{1, 4, 3, 2}, {4, 3, 2, 1}},
};
// On the two triangles, faces 4 and 5, the corners run against the nodes: face 4 has 1, 3, 5 among
// its nodes but 1, 5, 3 as corners. So the way round can't be taken from `nodes`.
constexpr Shape prism_15[] = {
    {{3, 4, 5, 9, 14, 13, 12, 8},  {3, 5, 14, 12}},
    {{5, 6, 1, 7, 10, 15, 14, 9},  {5, 1, 10, 14}},
    {{1, 2, 3, 8, 12, 11, 10, 7},  {1, 3, 12, 10}},
    {{1, 2, 3, 4, 5, 6},           {1, 5, 3}},
    {{14, 13, 12, 11, 10, 15},     {10, 12, 14}},
};
constexpr Shape prism_6[] = {
    {{2, 3, 6, 5}, {5, 2, 3, 6}},
    {{3, 1, 4, 6}, {3, 1, 4, 6}},
    {{1, 2, 5, 4}, {4, 1, 2, 5}},
    {{1, 2, 3},    {1, 3, 2}},
    {{6, 5, 4},    {4, 5, 6}},
};
constexpr Shape tetrahedron_10[] = {
    {{3, 4, 5, 9, 10, 8}, {3, 5, 10}},
    {{5, 6, 1, 7, 10, 9}, {1, 10, 5}},
    {{1, 2, 3, 8, 10, 7}, {1, 3, 10}},
    {{1, 6, 5, 4, 3, 2},  {1, 5, 3}},
};
constexpr Shape tetrahedron_4[] = {
    {{3, 2, 4}, {4, 3, 2}},
    {{1, 3, 4}, {1, 3, 4}},
    {{2, 1, 4}, {2, 1, 4}},
    {{1, 2, 3}, {1, 2, 3}},
};

// The corners of a shell are those of its negative side.
constexpr Shape quadrangle_4[]  = {{{1, 2, 3, 4},             {1, 2, 3, 4}}};
constexpr Shape triangle_3[]    = {{{1, 2, 3},                {1, 2, 3}}};
constexpr Shape triangle_6[]    = {{{1, 2, 3, 4, 5, 6},       {1, 3, 5}}};
constexpr Shape quadrangle_8[]  = {{{1, 2, 3, 4, 5, 6, 7, 8}, {1, 3, 5, 7}}};

// `nodes` is also the shortest list that LOACON accepts, so no place in the type's tables may
// exceed it.
constexpr struct Kind {
    int type;           ///< as in ELTNOD
    std::size_t nodes;  ///< of the element
    std::span<const Shape> faces;
} kinds[] = {
    {20, 20, hexahedron_20}, {21, 8, hexahedron_8},   {30, 15, prism_15},
    {31, 10, tetrahedron_10}, {32, 6, prism_6},       {33, 4, tetrahedron_4},
    {24, 4, quadrangle_4},   {25, 3, triangle_3},     {26, 6, triangle_6},  {28, 8, quadrangle_8},
    {34, 6, triangle_6},     {35, 8, quadrangle_8},   {59, 3, triangle_3},  {60, 4, quadrangle_4},
};
// clang-format on

ElementFace face_of(const Shape& shape, int number, std::span<const int> nodes) {
    const auto node_at = [nodes](int place) { return place > 0 ? nodes[place - 1] : 0; };
    ElementFace face;
    face.number = number;
    face.node_count = int(std::count_if(shape.nodes.begin(), shape.nodes.end(), [](int place) { return place > 0; }));
    std::transform(shape.nodes.begin(), shape.nodes.end(), face.node.begin(), node_at);
    std::transform(shape.corners.begin(), shape.corners.end(), face.corner.begin(), node_at);
    return face;
}

}  // namespace

Status LOACON(int type, std::span<const int> nodes, int code, MarkedFaces& faces) {
    // Cleared first, so that a type that is refused keeps no faces of an earlier call.
    faces = {};
    const auto kind =
        std::find_if(std::begin(kinds), std::end(kinds), [type](const Kind& k) { return k.type == type; });
    if (kind == std::end(kinds) || nodes.size() < kind->nodes) return Status{-1};
    faces.of_type = int(kind->faces.size());
    // Widened before the sign is dropped, because the smallest int has no positive counterpart.
    std::int64_t rest = std::abs(std::int64_t(code));
    if (faces.of_type == 1) {
        ElementFace& face = faces.face[faces.count++] = face_of(kind->faces[0], int(rest), nodes);
        if (code < 0) faces.side = -1;
        // The table shows the corners from the negative side, so for the positive one they are
        // turned round. The 0 of a triangle stays behind: 1, 2, 3, 0 becomes 3, 2, 1, 0.
        if (code > 0) std::reverse(face.corner.begin(), face.corner.end() - (face.corner[3] == 0 ? 1 : 0));
        return {};
    }
    std::int64_t place_value = 1;
    for (int k = 1; k < faces.of_type; ++k) place_value *= 10;
    // Takes the digits from the front. For a hexahedron the place value starts at 100000: code
    // 100010 marks face 1, leaves 10, and marks face 5 when the place value has come down to 10.
    // Zeros in front may be missing, so 10 marks face 5 alone.
    for (int k = 0; k < faces.of_type; ++k, place_value /= 10) {
        if (rest / place_value == 1) faces.face[faces.count++] = face_of(kind->faces[k], k + 1, nodes);
        rest %= place_value;
    }
    return {};
}

}  // namespace interfacefile
