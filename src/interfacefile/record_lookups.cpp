/*
 * Finds single records by number or by content. KIFGF1 fetches the references of an element
 * through the data manager and keeps them, so that further fields can be asked for with element 0.
 * Sections and materials come from current_records(), while KIFMLC and KIFFND go through the
 * groups of the data manager. A wrong name in a call is reported by message; a record that is
 * merely absent shows in the status or in an empty result.
 */
#include "interfacefile/record_lookups.h"

#include <algorithm>
#include <string>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "frame/texts.h"
#include "interfacefile/catalogue.h"
#include "interfacefile/element_types.h"
#include "interfacefile/type_records.h"

namespace interfacefile {

using datamanager::whole;
using frame::MSGPUT;
using frame::MSGTXT;
using frame::MSGUSE;

namespace {

/// The fields of a GELREF1 record, from word 3 on. The last four may announce a list with a value for each node, which
/// stands behind them all.
const std::vector<std::string> reference_fields = {"MATNO",    "ADDNO", "INTNO", "MINTNO", "STRANO", "STRENO",
                                                   "STREPONO", "GEONO", "FIXNO", "ECCNO",  "TRANSNO"};
// MATNO is word 3 and GEONO, the eighth name, word 10; from there on a field may announce a list.
// TRANSNO is word 13, so the lists begin at 14. The numbers depend on the order of the names
// above.
constexpr int first_field = 3, first_with_list = 10, first_listed = 14;

/// The element that KIFGF1 was asked for last.
struct {
    // Stays 0 until the first call with an element. Empty references beside another number mean
    // that the element was asked for and has none.
    int number = 0;
    std::vector<real> references;
} last_element;

// Reports the misuse and hands back the given status, so that a caller can return it in one step.
Status wrong_use(int status, std::string_view text, std::string_view name) {
    MSGPUT(text);
    MSGTXT(1, name);
    MSGUSE(5);
    return Status{status};
}

FoundRecord of_type(const PropertyRecords& records, std::string_view type, int number, std::string_view routine) {
    const FoundRecord found = records.find(number, [type](std::string_view t) { return t == type; });
    // The message is for types that the catalogue doesn't know; a known type without this number
    // just gives an empty result.
    if (found.type.empty() && !KIFCAT(type))
        (void)wrong_use(0, std::string(routine) + " called with illegal value of OPTION:", type);
    return found;
}

}  // namespace

Status KIFGF1(std::string_view field, int element, std::vector<int>& values) {
    values.clear();
    std::vector<real>& w = last_element.references;
    if (element != 0) {
        // Set before the read, so that after a failure a call with element 0 gives -1 and not -3.
        last_element.number = element;
        if (!datamanager::GRES73("GELREF1", {element}, w).done()) {
            w.clear();
            return Status{-1};
        }
    } else if (last_element.number == 0) {
        MSGPUT("KIFGF1 called with IELNO = 0, but no data has");
        MSGTXT(1, "been read. Call KIFGF1 with a positive element");
        MSGTXT(1, "number first.");
        MSGUSE(5);
        return Status{-3};
    } else if (w.empty()) {
        return Status{-1};
    }
    // GEOMAT and GEOTHI call this for each element, so a name given in full is found without the slower LOOKNM.
    const auto exact = std::find(reference_fields.begin(), reference_fields.end(), field);
    // Both ways count from 1, and anything below means not found.
    const int found = exact != reference_fields.end() ? int(exact - reference_fields.begin()) + 1
                                                      : frame::LOOKNM(field, reference_fields);
    if (found < 1) return wrong_use(-2, "KIFGF1 called with illegal OPTION:", field);

    const int at = first_field + found - 1;
    // Zeros at the end of a record may be left out.
    const auto word = [&w](int position) { return std::size_t(position) <= w.size() ? whole(w[position - 1]) : 0; };
    const int value = word(at);
    // The first seven fields give their value even if it is 0. For the last four, a positive value
    // holds for all nodes, 0 means none, and a negative one announces a list.
    if (at < first_with_list || value > 0) values.push_back(value);
    if (at < first_with_list || value >= 0) return {};

    const TypeRecords::Element* entry = current_records().elements.find(last_element.number);
    if (!entry) return Status{-4};
    int nodes = 0;
    if (ELTNOD(entry->type, nodes).failed()) return Status{-5};
    int first = first_listed;
    // The lists stand in the order of their fields, and each negative field before this one takes
    // a word per node. With 2 nodes, GEONO = -1, FIXNO = 5 and ECCNO = -1, the list of ECCNO
    // starts at 14 + 2 = 16.
    for (int before = first_with_list; before < at; ++before) first += word(before) < 0 ? std::max(nodes, 0) : 0;
    for (int i = 0; i < nodes; ++i) values.push_back(word(first + i));
    return {};
}

FoundRecord KIFSEC(std::string_view type, int section) {
    if (section == 0) return {};
    const PropertyRecords& sections = current_records().sections;
    if (type != "SECTION") return of_type(sections, type, section, "KIFSEC");
    // GBEAMG is left out of the first search, so that it is taken when no other type has this
    // number. TDSECT doesn't count as a section here.
    const FoundRecord found = sections.find(section, [](std::string_view t) { return t != "TDSECT" && t != "GBEAMG"; });
    return found.type.empty() ? of_type(sections, "GBEAMG", section, "KIFSEC") : found;
}

FoundRecord KIFMAT(std::string_view type, int material) {
    if (material == 0) return {};
    const PropertyRecords& materials = current_records().materials;
    if (type != "ANY") return of_type(materials, type, material, "KIFMAT");
    return materials.find(material, [](std::string_view) { return true; });
}

int KIFMLC() {
    int last = 0;
    for (const datamanager::DataGroup& group : datamanager::groups_of_input()) {
        const RecordType* type = KIFCAT(group.name);
        // Groups that the catalogue doesn't know are passed over. The load case is the first
        // reference of the load records; without such groups the result is 0.
        if (type && type->group == "LOAD") last = std::max(last, group.highest[0]);
    }
    return last;
}

// Starts from the first record of the group and reads on until one fits; `record` then holds it.
// Any status other than a whole record ends the search and is passed on. With no fields given, the
// first record fits.
Status KIFFND(std::string_view name, std::span<const FieldValue> fields, std::vector<real>& record) {
    if (Status s = datamanager::RSET73(name); !s.done()) return s;
    for (;;) {
        const Status s = datamanager::GREC73(name, record);
        if (!datamanager::is_whole_record(s)) return s;
        const auto holds = [&record](const FieldValue& f) {
            // A position behind the end of the record doesn't match, even for the value 0, unlike
            // in KIFGF1, where missing words count as zeros.
            return std::size_t(f.position) <= record.size() && whole(record[f.position - 1]) == f.value;
        };
        if (std::all_of(fields.begin(), fields.end(), holds)) return {};
    }
}

}  // namespace interfacefile
