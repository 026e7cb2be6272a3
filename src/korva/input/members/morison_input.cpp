// MORDAT: from the models and cards to what later steps read of the Morison model.
#include "korva/input/members/morison_input.h"

#include <algorithm>
#include <numeric>

#include "frame/messages.h"
#include "korva/store/model_databases.h"
#include "korva/store/options.h"
#include "korva/store/report.h"

namespace korva {

namespace {

int count(const MorisonInput& model, MemberType type) {
    return int(std::ranges::count(model.members, type, &MemberInput::type));
}

// The key of a record is the place of the node in `model.nodes` plus 1. Once something holds a
// node key, reordering that vector or removing an entry from it would make the key point to
// another node.
Status store_nodes(const MorisonInput& model) {
    int key = 0;
    for (const MemberNode& stored : model.nodes) {
        std::array<real, node::words> record{};
        record[node::superelement] = real(stored.superelement);
        record[node::occurrence] = real(stored.occurrence);
        record[node::number] = real(stored.number);
        record[node::internal_number] = real(stored.internal_number);
        std::ranges::copy(stored.at.a, record.begin() + node::position);
        if (Status s = PGHYD(Put::create, Record::member_nodes, {++key}, record); !s.done()) return s;
    }
    return {};
}

// Writes each member under its own key and right after it its parts under the pair of member and
// part, both from 1. A second member with two parts gives the records {2}, {2, 1} and {2, 2}.
Status store_members(const MorisonInput& model) {
    int key = 0;
    for (const MemberInput& stored : model.members) {
        std::array<real, member::words> record{};
        record[member::superelement] = real(stored.superelement);
        record[member::occurrence] = real(stored.occurrence);
        record[member::number] = real(stored.number);
        record[member::beam] = real(stored.beam);
        record[member::type] = real(stored.type);
        record[member::property] = real(stored.property);
        record[member::parts] = real(stored.parts.size());
        std::ranges::copy(stored.axes.a, record.begin() + member::axes);
        record[member::nodes] = real(stored.nodes.size());
        // An element with one node leaves the word after `first_node` at the 0 it got above, so a
        // reader has to go by `member::nodes`.
        std::ranges::copy(stored.nodes, record.begin() + member::first_node);
        if (Status s = PGHYD(Put::create, Record::members, {++key}, record); !s.done()) return s;
        // `key` was already raised when the member was stored, so here it is still the key of that
        // same member.
        for (std::size_t i = 0; i < stored.parts.size(); ++i)
            if (Status s = PGHYD(Put::create, Record::member_parts, {key, int(i) + 1}, stored.parts[i]); !s.done())
                return s;
    }
    return {};
}

Status store_summary(const MorisonInput& model) {
    const int parts = std::accumulate(model.members.begin(), model.members.end(), 0,
                                      [](int sum, const MemberInput& m) { return sum + int(m.parts.size()); });
    std::array<real, morison_summary::words> record{};
    record[morison_summary::superelement] = real(model.superelement);
    record[morison_summary::members] = real(model.members.size());
    record[morison_summary::parts] = real(parts);
    record[morison_summary::nodes] = real(model.nodes.size());
    // Relies on the values of `MemberType` running from 1 up to `tension_leg` without gaps. A type
    // with a higher value would get no count here until the bound is moved.
    for (int type = 1; type <= int(MemberType::tension_leg); ++type)
        record[morison_summary::of_type + type] = real(count(model, MemberType{type}));
    if (Status s = PGHYD(Put::create, Record::morison_summary, {1}, record); !s.done()) return s;
    if (Status s = ININTC(Integer::members, int(model.members.size())); !s.done()) return s;
    if (Status s = ININTC(Integer::mooring_elements, count(model, MemberType::mooring)); !s.done()) return s;
    return ININTC(Integer::tension_legs, count(model, MemberType::tension_leg));
}

// Runs the steps in the order in which they need each other and stops at the first status that
// isn't done. What the steps put into `found` isn't looked at here.
Status make_model(MorisonInput& model, Findings& found) {
    if (LOGCOM(Option::members_from_model)) {
        model.superelement = INTCOM(Integer::morison_model);
        title("    THE FOLLOWING INPUT INTERFACE FILES FOR THE MORISON");
        title("    MODEL ARE READ:");
        if (Status s = BEAINF(model, found); !s.done()) return s;
    }
    if (Status s = ELMB2C(model, found); !s.done()) return s;
    if (Status s = SUBDAT(model, found); !s.done()) return s;
    // Has to come before `store_members`: it writes the number of the field point into the parts,
    // and the records are copies of these.
    if (LOGCOM(Option::diffracted_wave_on_members))
        if (Status s = DFRDAT(model); !s.done()) return s;
    if (Status s = store_nodes(model); !s.done()) return s;
    if (Status s = store_members(model); !s.done()) return s;
    if (Status s = store_summary(model); !s.done()) return s;
    if (!LOGCOM(Option::matrix_file)) return {};
    title("    THE FOLLOWING INPUT STIFFNESS MATRIX FILE IS READ:");
    if (Status s = GMX9K4(1, Model::matrices); !s.done()) return s;
    return MSTFRD(model);
}

}  // namespace

// Collects the centres of all tube parts in one flat list, three words for each point. Parts of
// other elements are passed over and keep the `field_point` they had.
Status DFRDAT(MorisonInput& model) {
    const Trace trace("DFRDAT");
    std::vector<real> points;
    for (MemberInput& member : model.members) {
        if (member.type != MemberType::tube) continue;
        for (auto& words : member.parts) {
            // A centre above still water is moved down to z = 0 in the list only: 2.5 becomes 0,
            // while -4 stays. The centre in the part itself doesn't change.
            points.insert(points.end(),
                          {words[part::centre], words[part::centre + 1], std::min<real>(words[part::centre + 2], 0)});
            // Taken after the insertion, so numbers count from 1: the third tube part brings the
            // list to 9 words and gets 3. Its coordinates then start at index 3 * (3 - 1) = 6.
            words[part::field_point] = real(points.size() / 3);
        }
    }
    if (Status s = ININTC(Integer::member_points, int(points.size() / 3)); !s.done()) return s;
    const Status status = PGHYD(Put::create, Record::member_points, {1}, points);
    return status.done() ? status : frame::called_from("DFRDAT", status);
}

// The model lives only during this call, so what later steps need must be in the run data store by
// the end. `make_model` has many exits, and keeping it apart lets the name of this routine be
// added to a failing status in one place.
Status MORDAT(Findings& found) {
    const Trace trace("MORDAT");
    MorisonInput model;
    const Status status = make_model(model, found);
    return status.done() ? status : frame::called_from("MORDAT", status);
}

}  // namespace korva
