// The symmetry plans. A plane of symmetry splits the problem into an even and an odd part; a wall only adds an image,
// always with sign +1.
#include "core/hull/symmetry.h"

#include <algorithm>

namespace core {
namespace {

struct PartRow {
    int type;
    std::vector<int> modes, components;
};

struct PlanRow {
    std::vector<int> images;
    std::vector<PartRow> parts;
};

/// Row 3 isx + isy + 4.
const PlanRow plans[9] = {
    {{1, 2, 3, 4}, {{1, {1, 2, 3, 4, 5, 6}, {1}}}},
    {{1, 2}, {{1, {1, 2, 3, 4, 5, 6}, {1, 4}}}},
    {{1, 2, 3, 4}, {{1, {1, 3, 5}, {1}}, {4, {2, 4, 6}, {4}}}},
    {{1, 4}, {{1, {1, 2, 3, 4, 5, 6}, {1, 2}}}},
    {{1}, {{1, {1, 2, 3, 4, 5, 6}, {1, 2, 3, 4}}}},
    {{1, 4}, {{1, {1, 3, 5}, {1, 2}}, {4, {2, 4, 6}, {3, 4}}}},
    {{1, 2, 3, 4}, {{1, {2, 3, 4}, {1}}, {2, {1, 5, 6}, {2}}}},
    {{1, 2}, {{1, {2, 3, 4}, {1, 4}}, {2, {1, 5, 6}, {2, 3}}}},
    {{1, 2, 3, 4}, {{1, {3}, {1}}, {2, {1, 5}, {2}}, {3, {6}, {3}}, {4, {2, 4}, {4}}}},
};

}  // namespace

SymmetryPlan SYMSET(int isx, int isy, std::span<const int> mode_code, bool all_parts) {
    const PlanRow& row = plans[3 * isx + isy + 4];
    SymmetryPlan plan;
    plan.images = row.images;
    plan.solution.assign(mode_code.size(), -1);
    for (const PartRow& candidate : row.parts) {
        plan.row_types.push_back(candidate.type);
        SymmetryPart part{candidate.type, {}, candidate.components};
        for (std::size_t mode = 0; mode < mode_code.size(); ++mode) {
            if (std::ranges::find(candidate.modes, mode_code[mode]) == candidate.modes.end()) continue;
            plan.solution[mode] = int(plan.mode.size());
            plan.mode.push_back(int(mode));
            part.modes.push_back(int(mode));
        }
        if (all_parts || !part.modes.empty()) plan.parts.push_back(part);
    }
    return plan;
}

}  // namespace core
