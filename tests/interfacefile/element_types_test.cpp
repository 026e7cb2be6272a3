/*
 * Checks the table of element types in both directions: from a number to the node count, family
 * and name, and from a name to the number. The cases lie at the limits, such as 70 and 71 or 163
 * and 164, and include type 22, which has a valid status but no nodes and no name.
 */
#include "interfacefile/element_types.h"

#include <gtest/gtest.h>

namespace interfacefile {
namespace {

TEST(ElementTypes, TellNodesFamilyAndName) {
    using Family = ElementFamily;
    const struct {
        int type, status, nodes;
        Family family;
        std::string name;
    } cases[] = {
        {0, -1, 0, Family::none, "*UNDEFINED"},
        {15, 0, 2, Family::beam, "BEAM-2NODES"},
        {22, 0, 0, Family::none, "*UNDEFINED"},
        {24, 0, 4, Family::shell, "SHELL-4NODES"},
        {28, 0, 8, Family::shell, "SHELL-8NODES"},
        {64, -1, 0, Family::none, "*UNDEFINED"},
        {70, 0, -1, Family::general_matrix, "GENERAL-MATRIX-ELEMENT"},
        {71, -1, 0, Family::none, "*UNDEFINED"},
        {100, 0, 21, Family::solid, "SOLID-21-T0-27-NODES"},
        {105, 0, 23, Family::solid, "SOLID-21-T0-27-NODES"},
        {163, 0, 27, Family::solid, "SOLID-21-T0-27-NODES"},
        {164, -1, 0, Family::none, "*UNDEFINED"},
    };
    for (const auto& c : cases) {
        // No case expects 9, so a count that is left unset shows up.
        int nodes = 9;
        Family family{};
        std::string name;
        EXPECT_EQ(ELTNOD(c.type, nodes).code, c.status) << c.type;
        EXPECT_EQ(ELTFAM(c.type, family).code, c.status) << c.type;
        // The name has a status of its own: type 22 gives 0 for nodes and family, but -2 here.
        EXPECT_EQ(ELTNAM(c.type, name).code, c.name[0] == '*' ? -2 : 0) << c.type;
        EXPECT_EQ(nodes, c.nodes) << c.type;
        EXPECT_EQ(family, c.family) << c.type;
        EXPECT_EQ(name, c.name);
    }
}

TEST(ElementTypes, AreFoundByName) {
    const struct {
        std::string_view name;
        int status, type;
    } cases[] = {{"shell-8nodes", 0, 28}, {"BEAM-2", 0, 15},
                 {"SHELL", -3, 0},        {"", -3, 0},
                 {"*UNDEFINED", -3, 0},   {"SOLID-21-T0-27-NODES", 1, 100}};
    // Lower case and a shortened name will do if they fit one type. "SHELL" fits several names and
    // is refused, while a full name that several types share gives status 1 and type 100.
    for (const auto& c : cases) {
        int type = 9;
        EXPECT_EQ(ELTNAM(c.name, type).code, c.status) << c.name;
        EXPECT_EQ(type, c.type) << c.name;
    }
}

}  // namespace
}  // namespace interfacefile
