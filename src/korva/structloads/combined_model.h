// Superelement types whose load files the beams have written before the shells come to them.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace korva {

struct CombinedModel {
    std::string name;  ///< blank: there is no list yet
    std::vector<int> types;
    int position = 0;  ///< where the last one asked for stands, from 1; behind the end when it isn't there
};

enum class ModelList { put, get };

/// `put` keeps a name with its types. There is room for one list, a second one is refused. `get` tells whether the list
/// of that name has the first of these types.
bool CMBMOD(CombinedModel& model, ModelList command, std::string_view name, std::initializer_list<int> types);

}  // namespace korva
