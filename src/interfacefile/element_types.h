// The types of finite elements that a model names by number: name, number of nodes, family.
#pragma once

#include <string>
#include <string_view>

#include "base/status.h"

namespace interfacefile {

enum class ElementFamily {
    none,
    membrane,
    shell,
    sandwich,
    transition,
    solid,
    contact,
    axisymmetric,
    truss,
    beam,
    mass,
    spring,
    damper,
    composite,
    general_matrix,
};

/// Number of nodes; -1 for the general matrix element, whose record tells it. Status -1, and 0: no such type.
Status ELTNOD(int type, int& nodes);
/// Status -1, and no family: no such type.
Status ELTFAM(int type, ElementFamily& family);

/// The name of a type. Status -2, and "*UNDEFINED": it has none.
Status ELTNAM(int type, std::string& name);
/// The type of a name, without regard to case; an abbreviation will do when it fits one name only. Status 1: the first
/// of the types 100 to 163, which share a name; -3, and 0: no such name.
Status ELTNAM(std::string_view name, int& type);

}  // namespace interfacefile
