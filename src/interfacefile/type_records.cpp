/*
 * Fills the tables of one superelement type from the data manager, one kind of record after
 * another. TypeRecords::read takes nodes, coordinates and elements, then has its two
 * PropertyRecords collect sections and materials through the catalogue. The first failure ends the
 * reading and leaves what was stored before it.
 */
#include "interfacefile/type_records.h"

#include <algorithm>

#include "interfacefile/catalogue.h"
#include "interfacefile/each_record.h"
#include "interfacefile/element_types.h"

namespace interfacefile {

using datamanager::whole;
using Words = std::vector<real>;

Status PropertyRecords::read() {
    for (const RecordType& type : record_types()) {
        if (type.group != "MODL") continue;
        const KeyField* key =
            std::find_if(type.keys.begin(), type.keys.end(), [this](const KeyField& k) { return k.tag == tag_; });
        if (key == type.keys.end()) continue;
        // Positions in the catalogue count from 1, so position 2 is w[1].
        const std::size_t at = std::size_t(key->position - 1);
        const Status status = each_record(type.name, [&](const Words& w) {
            if (at < w.size()) by_number_[whole(w[at])].push_back({type.name, w});
        });
        if (status.failed()) return status;
    }
    return {};
}

Status TypeRecords::read() {
    Status status = each_record("GNODE", [this](const Words& w) {
        if (w.size() > 2) nodes[whole(w[2])].external_number = whole(w[1]);
    });
    if (status.failed()) return status;
    // Needs the nodes of GNODE: coordinates of an unknown number are dropped, where operator[]
    // alone would make a new node.
    status = each_record("GCOORD", [this](const Words& w) {
        if (w.size() < 5 || !nodes.find(whole(w[1]))) return;
        Node& node = nodes[whole(w[1])];
        node.placed = true;
        node.at = {{w[2], w[3], w[4]}};
    });
    if (status.failed()) return status;
    status = each_record("GELMNT1", [this](const Words& w) {
        if (w.size() < 5) return;
        Element& element = elements[whole(w[2])];
        element.external_number = whole(w[1]);
        element.type = whole(w[3]);
        // An index and not a pointer, because element_nodes moves as it grows.
        element.nodes = std::uint32_t(element_nodes.size());
        int count = 0;
        (void)ELTNOD(element.type, count);
        // A record of 9 words has room for 4 nodes, even if the type has 8. The size check above
        // keeps the upper bound from falling below 0.
        element.node_count = std::clamp(count, 0, int(w.size()) - 5);
        for (int i = 0; i < element.node_count; ++i) element_nodes.push_back(whole(w[5 + i]));
    });
    if (status.failed()) return status;
    if (status = sections.read(); status.failed()) return status;
    if (status = materials.read(); status.failed()) return status;
    last_load_case = KIFMLC();
    return {};
}

}  // namespace interfacefile
