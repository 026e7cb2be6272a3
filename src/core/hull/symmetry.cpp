// The symmetry plans. A plane of symmetry splits the problem into an even and an odd part; a wall only adds an image,
// always with sign +1.
#include "core/hull/symmetry.h"

#include <algorithm>

#include "base/modes.h"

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

namespace {

/// `x` and `y` tell in which direction the parity changes. Without a plane of symmetry there is none to change.
PartnerParts partners(const SymmetryPlan& plan, bool x, bool y) {
    const auto has = [&](int type) { return std::ranges::find(plan.row_types, type) != plan.row_types.end(); };
    PartnerParts result{{}, plan};
    for (const SymmetryPart& part : plan.parts) {
        const bool odd_x = (part.type == 2 || part.type == 3) != (x && has(2));
        const bool odd_y = (part.type == 3 || part.type == 4) != (y && has(4));
        const int type = odd_x ? (odd_y ? 3 : 2) : (odd_y ? 4 : 1);
        const auto found = std::ranges::find(plan.parts, type, &SymmetryPart::type);
        result.part.push_back(int(found - plan.parts.begin()));
    }
    for (std::size_t k = 0; k < plan.parts.size(); ++k) result.plan.parts[result.part[k]].modes = plan.parts[k].modes;
    return result;
}

}  // namespace

DriftPartners WDDSYM(const SymmetryPlan& plan) {
    return {partners(plan, true, false), partners(plan, false, true), partners(plan, true, true)};
}

SymmetryPlan WDDMOD(const SymmetryPlan& plan) {
    const DriftPartners to = WDDSYM(plan);
    SymmetryPlan drift = plan;
    for (SymmetryPart& part : drift.parts) part.modes.clear();
    // The drift modes have the parities of x, y and xy, and the first part is even.
    drift.parts[to.x.part[0]].modes.push_back(modes::surge);
    drift.parts[to.y.part[0]].modes.push_back(modes::sway);
    drift.parts[to.xy.part[0]].modes.push_back(modes::yaw);
    drift.mode = {modes::surge, modes::sway, modes::yaw};
    drift.solution = {0, 1, -1, -1, -1, 2};
    return drift;
}

}  // namespace core
