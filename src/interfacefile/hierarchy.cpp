/*
 * Builds and reads the tree of superelement occurrences in a Hierarchy. For a new occurrence below
 * the top CREHIR comes first, then CREHSU, which sets its placement in the parent, then KIFRST,
 * which multiplies the placements up to the top. CREHIR hands out the references of the parts, so
 * the order of its calls decides the numbers. Both listings share one depth-first walk, which ends
 * at a missing or repeated reference.
 */
#include "interfacefile/hierarchy.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include "datamanager/results/results.h"
#include "frame/messages.h"

namespace interfacefile {

using frame::MSGINT;
using frame::MSGPUT;
using frame::MSGUSE;

namespace {

/// Visits a superelement and those below it, each before its parts. Returns the one at which this ends because it is
/// not there or stands in itself, else 0.
template <class Visit>
int walk(const Hierarchy& hierarchy, int top, Visit visit) {
    // A reference met twice ends the walk, so a looped tree cannot run forever. The visits made
    // before that stand, and a list filled by them is then incomplete.
    std::set<int> met;
    std::vector<int> ahead{top};
    while (!ahead.empty()) {
        const int ref = ahead.back();
        ahead.pop_back();
        const auto found = hierarchy.all.find(ref);
        if (found == hierarchy.all.end() || !met.insert(ref).second) return ref;
        const Superelement& s = found->second;
        visit(ref, s);
        // Pushed in reverse, so that the first part comes off the stack first.
        std::copy_if(s.parts.rbegin(), s.parts.rend(), std::back_inserter(ahead), [](int part) { return part != 0; });
    }
    return 0;
}

}  // namespace

std::optional<Placement> inverse(const Placement& placement) {
    const auto column = [&placement](int j) {
        const Mat3d& t = placement.turn;
        return Vec3d{{t(0, j), t(1, j), t(2, j)}};
    };
    const Vec3d rows[] = {cross(column(1), column(2)), cross(column(2), column(0)), cross(column(0), column(1))};
    const double determinant = dot(column(0), rows[0]);
    // The second test also turns away a determinant so small that its reciprocal overflows.
    if (determinant == 0 || !std::isfinite(1 / determinant)) return {};
    Placement back;
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) back.turn(i, j) = rows[i][j] / determinant;
    back.shift = -(back.turn * placement.shift);
    return back;
}

Status CREHIR(Hierarchy& hierarchy, int parent, int ref, const SuperelementOutline& outline, int selection) {
    if (!outline.identified)
        return frame::refused({"ERROR FROM GREC73, IERR= $$$$$"}, {datamanager::condition::no_table});
    // An ancestor with the same records would contain itself without end, so the selections are
    // compared up to the top. Each ancestor must be entered already, or at() throws.
    for (int above = parent; ref != top_reference; above = hierarchy.all.at(above).parent) {
        if (hierarchy.all.at(above).selection == selection) {
            MSGPUT("ERROR FROM CREHIR, SUPERELEMENT STANDS IN ITSELF:");
            MSGINT(1, outline.type);
            MSGUSE(-1);
            return Status{-1};
        }
        if (above == top_reference) break;
    }
    Superelement s;
    s.type = outline.type;
    s.level = outline.level;
    s.parent = parent;
    s.selection = selection;
    hierarchy.next = std::max(hierarchy.next, ref + 1);
    if (s.level > 1)
        for (const auto& part : outline.parts) {
            // An empty place uses up a number too: for a top with three parts, the second empty,
            // the parts become 2, 0, 4 and next ends at 5.
            s.parts.push_back(part.type > 0 ? hierarchy.next : 0);
            ++hierarchy.next;
        }
    hierarchy.all.insert_or_assign(ref, std::move(s));
    return {};
}

Status CREHSU(Hierarchy& hierarchy, int ref, const SuperelementOutline& above, int number, int type) {
    const auto* part = std::size_t(number) <= above.parts.size() ? &above.parts[number - 1] : nullptr;
    // A part's number must equal its position, counted from 1, so the outline has to list the
    // parts in order.
    if (!part || part->number != number || part->type != type) return frame::refused({"ERROR FROM CREHSU"});
    hierarchy.all.at(ref).from_parent = part->from_parent;
    return {};
}

Status KIFTRA(const Hierarchy& hierarchy, int ref, int stop, Placement& placement) {
    placement = {};
    // The bound on the steps makes a loop of parents end in -1.
    for (std::size_t steps = 0; steps < hierarchy.all.size(); ++steps) {
        const auto found = hierarchy.all.find(ref);
        if (found == hierarchy.all.end() || !found->second.from_parent) break;
        // The step from the parent goes in as the inner one, because coordinates pass through it
        // first. Shifts of -10, then -5, without turns give -15.
        placement = placement * *found->second.from_parent;
        ref = found->second.parent;
        if (ref == stop) return {};
        if (ref == top_reference) return Status{-2};
    }
    return Status{-1};
}

Status KIFRST(Hierarchy& hierarchy, int ref) {
    Placement placement;
    if (KIFTRA(hierarchy, ref, top_reference, placement).failed()) return Status{-1};
    hierarchy.all.at(ref).from_top = placement;
    return {};
}

int KIFIND(Hierarchy& hierarchy, int ref) {
    Superelement& s = hierarchy.all.at(ref);
    int& last = hierarchy.last_index[s.type];
    // Indices that a file told must be in last_index by now, or a new one could repeat them.
    if (s.index < 1) s.index = last + 1;
    last = std::max(last, s.index);
    return s.index;
}

Status KIFGLS(const Hierarchy& hierarchy, int top, Levels levels, std::vector<int>& list) {
    list.clear();
    if (hierarchy.all.empty()) return {};
    const int end = walk(hierarchy, top, [&](int ref, const Superelement& s) {
        const bool is_first = ref == top ? s.parts.empty() : s.level == 1;
        if (levels == Levels::all || is_first == (levels == Levels::first)) list.push_back(ref);
    });
    if (end == 0) return {};
    list.clear();
    return frame::refused({"ERROR RETURN FROM KIFGLS, IHA = $$$$$$$ "}, {end}, 2);
}

Status GESLST(const Hierarchy& hierarchy, int top, std::vector<int>& list) {
    list.clear();
    if (hierarchy.all.size() < 2) {
        if (!hierarchy.all.empty()) list.push_back(top_reference);
        return {};
    }
    const int end = walk(hierarchy, top, [&list](int ref, const Superelement& s) {
        if (s.level == 1) list.push_back(ref);
    });
    return end == 0 ? Status{} : frame::refused({"ERROR RETURN FROM GESLST, IHA = $$$$$$$ "}, {end}, 2);
}

}  // namespace interfacefile
