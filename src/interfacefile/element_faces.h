// Faces of finite elements on which a pressure can act: shells and solids.
#pragma once

#include <array>
#include <span>

#include "base/status.h"

namespace interfacefile {

/// Its nodes bear the numbers that they have in the element's list.
struct ElementFace {
    int number = 0;               ///< within the element; of a shell the side without its sign
    int node_count = 0;           ///< 3 to 8
    std::array<int, 8> node{};    ///< in the order in which loads at the nodes are written
    std::array<int, 4> corner{};  ///< anticlockwise, seen from where the pressure comes; 0 behind those of a triangle

    std::span<const int> nodes() const { return std::span(node).first(std::size_t(node_count)); }
};

struct MarkedFaces {
    int of_type = 0;  ///< faces that an element of this type has
    int count = 0;    ///< marked ones
    std::array<ElementFace, 6> face{};
    int side = 1;  ///< -1: the negative side of a shell

    const ElementFace* begin() const { return face.data(); }
    const ElementFace* end() const { return face.data() + count; }
};

/// The faces that GEOBEU tells to be marked: `code` is the signed side of a shell, or one decimal digit for each face
/// of a solid, the first one in front; 1 marks it. Status -1, and no faces: pressure on this type can't be given.
Status LOACON(int type, std::span<const int> nodes, int code, MarkedFaces& faces);

}  // namespace interfacefile
