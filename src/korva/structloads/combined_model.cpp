/*
 * Keeps one named list of superelement types, which a put fills and later gets search.
 */
#include "korva/structloads/combined_model.h"

#include <algorithm>

namespace korva {

bool CMBMOD(CombinedModel& model, ModelList command, std::string_view name, std::initializer_list<int> types) {
    if (command == ModelList::put) {
        if (!model.name.empty()) return false;
        model = {std::string(name), types, int(types.size()) + 1};
        return true;
    }
    if (model.name != name || types.size() == 0) return false;
    const auto found = std::ranges::find(model.types, *types.begin());
    // With types 5, 7 and 9, asking for 7 gives 2, asking for 8 gives 4.
    model.position = int(found - model.types.begin()) + 1;
    return found != model.types.end();
}

}  // namespace korva
