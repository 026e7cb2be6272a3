/*
 * Answers questions about finite element types from one constant table: number of nodes, family
 * and name by type number, and the number by name. Questions by number go through a common lookup,
 * in which all solids from 100 to 163 share one row; their further nodes are counted from the
 * number itself. The way back from a name searches a list that runs parallel to the table. The
 * result is set even when the status is negative, so callers must look at the status to tell an
 * unknown type from a known one with an empty answer.
 */
#include "interfacefile/element_types.h"

#include <algorithm>
#include <array>
#include <bit>
#include <vector>

#include "frame/texts.h"

namespace interfacefile {

namespace {

using Family = ElementFamily;

// Solids of 21 nodes, and up to six more in the middle of their faces: each bit of the type less 100 stands for one.
constexpr int first_solid = 100, last_solid = 163;

// Given out as the name of a type that has none, and also fills the places of such types in the
// list of names that is searched.
constexpr std::string_view unnamed = "*UNDEFINED";

// `nodes` is not a count for every type: 70 has -1, and for the solids from 100 on it is the least
// number, to which ELTNOD adds.
struct ElementType {
    int number;
    std::string_view name;  ///< empty: the type is known, but has none
    int nodes;
    Family family;
};

// The order of rows doesn't matter to a search by number, but numbers must be unique and lie from
// 1 to 100, as they index the array in `find`.
constexpr ElementType types[] = {
    {2, "", 2, Family::none},
    {3, "MEMBRANE-3NODES", 3, Family::membrane},
    {5, "", 4, Family::none},
    {6, "MEMBRANE-6NODES", 6, Family::membrane},
    {8, "MEMBRANE-8NODES", 8, Family::membrane},
    {9, "MEMBRANE-4NODES", 4, Family::membrane},
    {10, "TRUSS-2NODES", 2, Family::truss},
    {11, "MASS-1NODE", 1, Family::mass},
    {12, "MASS-2NODES", 2, Family::mass},
    {13, "DAMPER-2NODES", 2, Family::damper},
    {15, "BEAM-2NODES", 2, Family::beam},
    {16, "AXIAL-SPRING-2NODES", 2, Family::none},
    {17, "AXIAL-DAMPER-2NODES", 2, Family::none},
    {18, "SPRING-TO-GROUND", 1, Family::spring},
    {19, "DAMPER-TO-GROUND", 1, Family::damper},
    {20, "SOLID-20NODES", 20, Family::solid},
    {21, "SOLID-8NODES", 8, Family::solid},
    {22, "", 0, Family::none},
    {23, "BEAM-3NODES", 3, Family::beam},
    {24, "SHELL-4NODES", 4, Family::shell},
    {25, "SHELL-3NODES", 3, Family::shell},
    {26, "SHELL-6NODES", 6, Family::shell},
    {27, "SANDWICH-6NODES", 6, Family::sandwich},
    {28, "SHELL-8NODES", 8, Family::shell},
    {29, "SANDWICH-8NODES", 8, Family::sandwich},
    {30, "SOLID-15NODES", 15, Family::solid},
    {31, "SOLID-10NODES", 10, Family::solid},
    {32, "SOLID-6NODES", 6, Family::solid},
    {33, "SOLID-4NODES", 4, Family::solid},
    {34, "COMPOSITE-6NODES", 6, Family::composite},
    {35, "COMPOSITE-8NODES", 8, Family::composite},
    {36, "TRANSITION-18NODES", 18, Family::transition},
    {37, "TRANSITION-15NODES", 15, Family::transition},
    {38, "TRANSITION-12NODES", 12, Family::transition},
    {40, "SPRING-2NODES", 2, Family::spring},
    {41, "AXISYMMETRIC-3NODES", 3, Family::axisymmetric},
    {42, "AXISYMMETRIC-4NODES", 4, Family::axisymmetric},
    {43, "AXISYMMETRIC-6NODES", 6, Family::axisymmetric},
    {44, "AXISYMMETRIC-8NODES", 8, Family::axisymmetric},
    {45, "PILE-SOIL-1NODE", 1, Family::none},
    {46, "", 2, Family::none},
    {47, "", 1, Family::none},
    {51, "CONTACT-1+1NODE", 2, Family::none},
    {52, "CONTACT-2+2NODES", 4, Family::none},
    {55, "AXISYMMETRIC-CONTACT-3+3NODES", 6, Family::contact},
    {56, "CONTACT-4+4NODES", 8, Family::contact},
    {57, "CONTACT-8+8NODES", 16, Family::contact},
    {58, "CONTACT-9+9NODES", 18, Family::contact},
    {59, "SHELL-DRILLING-3NODES", 3, Family::shell},
    {60, "SHELL-DRILLING-4NODES", 4, Family::shell},
    {61, "SHELL-9NODES", 9, Family::shell},
    {70, "GENERAL-MATRIX-ELEMENT", -1, Family::general_matrix},
    {first_solid, "SOLID-21-T0-27-NODES", 21, Family::solid},
};

// Null for numbers out of range and for gaps such as 1 or 4. Numbers above 100 are brought down to
// the row of 100, so the `number` of the row found may differ from the one asked for.
const ElementType* find(int number) {
    static const auto by_number = [] {
        std::array<const ElementType*, first_solid + 1> table{};
        for (const ElementType& type : types) table[type.number] = &type;
        return table;
    }();
    if (number < 1 || number > last_solid) return nullptr;
    return by_number[std::min(number, first_solid)];
}

}  // namespace

// A status of 0 doesn't promise a positive count: type 22 gives 0 nodes and type 70 gives -1.
Status ELTNOD(int number, int& nodes) {
    const ElementType* type = find(number);
    nodes = type ? type->nodes : 0;
    if (!type) return Status{-1};
    // One node more for each bit that is set: 105 leaves 5, binary 101, hence 23 nodes; 163 leaves
    // 63 with six bits, hence 27.
    if (number > first_solid) nodes += std::popcount(unsigned(number - first_solid));
    return {};
}

// Family::none is also the answer for known types such as 16; only the status sets these apart
// from unknown ones.
Status ELTFAM(int number, ElementFamily& family) {
    const ElementType* type = find(number);
    family = type ? type->family : Family::none;
    return Status{type ? 0 : -1};
}

// Status -2 covers both an unknown type and a known one without a name.
Status ELTNAM(int number, std::string& name) {
    const ElementType* type = find(number);
    const bool named = type && !type->name.empty();
    name = named ? type->name : unnamed;
    return Status{named ? 0 : -2};
}

Status ELTNAM(std::string_view name, int& number) {
    // Built once, with an entry for every row, so that a position in this list is also one in
    // `types`. Leaving out the unnamed types would shift all that follow.
    static const std::vector<std::string> names = [] {
        std::vector<std::string> all;
        for (const ElementType& type : types) all.emplace_back(type.name.empty() ? unnamed : type.name);
        return all;
    }();
    const int found = frame::LOOKNM(name, names);
    // LOOKNM's positions count from 1. A hit on the filler of an unnamed type is turned into 0 and
    // so ends as not found.
    number = found > 0 && !types[found - 1].name.empty() ? types[found - 1].number : 0;
    if (number == 0) return Status{-3};
    // Status 1 tells that the name stands for all types from 100 to 163: the number 100 given back
    // is only the first, and with it ELTNOD finds 21 nodes.
    return Status{number == first_solid ? 1 : 0};
}

}  // namespace interfacefile
