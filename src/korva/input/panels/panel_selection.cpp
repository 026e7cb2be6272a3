// The panels whose results are wanted: the input names them by the elements that they come from.
#include <algorithm>
#include <array>
#include <map>
#include <vector>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/input/check_report.h"
#include "korva/input/panels/panel_model.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"

namespace korva {

namespace {

using datamanager::whole;
using Element = std::array<int, 3>;  ///< superelement, occurrence, number

Element element_at(const real* words) { return {whole(words[0]), whole(words[1]), whole(words[2])}; }

/// The panels of each element of a body: several where it was cut.
using PanelsOfElements = std::map<Element, std::vector<int>>;

Status panels_by_element(int first, int count, PanelsOfElements& panels) {
    for (int panel = first; panel < first + count; ++panel) {
        std::array<real, panel_element::words> record;
        if (Status s = PGHYD(Get::record, Record::panel_elements, {panel}, record); !s.done()) return s;
        // The loop goes up through the panels, so each list starts with the lowest panel of its
        // element.
        panels[element_at(&record[panel_element::superelement])].push_back(panel);
    }
    return {};
}

// Replaces the element triplets of one body's selection by panel numbers. Bodies without a
// selection, and selections of another kind than the two below, are left as they are.
Status number_panels(int body, int first, int count) {
    constexpr int range = 2, list = 3, head = 2, entry = 4;
    std::vector<real> selection;
    if (stored_length(Record::panel_selections, {body}) == 0) return {};
    if (Status s = read_all(Record::panel_selections, {body}, selection); !s.done()) return s;
    const int kind = selection.empty() ? 0 : whole(selection[0]);
    if (kind != range && kind != list) return {};
    PanelsOfElements panels;
    if (Status s = panels_by_element(first, count, panels); !s.done()) return s;
    std::vector<real> numbers(selection.begin(), selection.begin() + head);
    // Entries have four words, of which the first three name the element. An incomplete entry at
    // the end is passed over.
    for (std::size_t i = head; i + entry <= selection.size(); i += entry) {
        const auto found = panels.find(element_at(&selection[i]));
        if (found == panels.end()) {
            const auto [superelement, occurrence, number] = element_at(&selection[i]);
            return frame::refused({"No match for the element triplets given on input",
                                   "Superelement $$$$$, occurrence $$$$$, element $$$$$$$$"},
                                  {superelement, occurrence, number});
        }
        std::vector<int>& next = found->second;
        numbers.push_back(real(next.front()));
        // An element cut into panels 7 and 8 gives 7, then 8, then 7 again.
        std::ranges::rotate(next, next.begin() + 1);  // an element that is listed again means its next panel
    }
    // The new record is shorter: two entries turn ten words into four. The kind in the head stays,
    // so a second run would take panel numbers for triplets.
    if (Status s = release(Record::panel_selections, {body}); !s.done()) return s;
    return PGHYD(Put::create, Record::panel_selections, {body}, numbers);
}

}  // namespace

Status TRFHRU() {
    const Trace trace("TRFHRU");
    if (!LOGCOM(Option::selected_panels)) return {};
    int body = 0, first = 1;
    // Counts of 120 and 80 start the second body at panel 121. These are the numbers under which
    // HYDGEO stored the elements, so it must have run before.
    for (int count : IARCOM(IntegerRow::body_panels)) {
        if (!number_panels(++body, first, count).done()) return frame::refused({"Called from subroutine TRFHRU"});
        first += count;
    }
    return {};
}

}  // namespace korva
