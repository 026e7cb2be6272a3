/*
 * Carries pressures and velocities on panels from the numeric files of vizuv into the store, and
 * looks up which panels the user selected. For the hull, read_results hands each line to a
 * callback, which turns a PanelTable to the keys of the line and puts the scaled value at its
 * panel. The table writes a set of values when the keys change, so a last store() must follow the
 * reading, or the latest set is lost. Tank pressures skip the table and go straight to
 * tank_results. LWRPAN stands apart and works on stored records only.
 */
#include "korva/subprograms/pressure_results.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

#include "datamanager/results/results.h"
#include "frame/messages.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "korva/subprograms/hull_panels.h"
#include "korva/subprograms/numeric_results.h"
#include "korva/subprograms/tank_results.h"
#include "korva/subprograms/work_file_names.h"

namespace korva {

using core::ForceOption;

namespace {

/// Values on all panels for one wave and heading (or mode) at a time: all of them would take gigabytes. Lines of the
/// same keys stand together in a file; where they come again, as in the next file, their values are kept.
class PanelTable {
public:
    using Pair = std::pair<int, int>;

    // Blocks lie body by body, one for each position. With 2 positions for the first body and 1
    // for the second, first_ is 0, 2 and there are three blocks.
    PanelTable(const PanelMap& map, Record type, int columns) : type_(type), columns_(columns) {
        for (int b = 0; b < map.bodies(); ++b) {
            first_.push_back(blocks_.size());
            for (int p = 1; p <= map.positions_of(b); ++p)
                blocks_.push_back({p, b + 1, std::vector<cplx>(std::size_t(map.panels_of(b)) * columns)});
        }
    }

    /// Goes on to the values under these keys. Those before are stored.
    Status turn_to(const Pair& keys) {
        // keys_ starts as 0, 0, which no line has because waves count from 1, so the first line
        // always gets past this.
        if (keys == keys_) return {};
        // Has to come before keys_ changes, since store() files the values under keys_.
        if (Status s = store(); !s.done()) return s;
        keys_ = keys;
        // False if the keys came before. Their values are then read back, so that what an earlier
        // file gave isn't overwritten with zeros. New keys start from zero, which a panel without
        // a line keeps.
        const bool is_new = begun_.insert(keys).second;
        for (Block& block : blocks_) {
            if (is_new)
                std::ranges::fill(block.values, cplx());
            else if (Status s = PGHYD(Get::record, type_, {keys.first, keys.second, block.position, block.body},
                                      reals(std::span(block.values)));
                     !s.done())
                return s;
        }
        return {};
    }

    /// The values of a panel, `columns` of them.
    cplx* at(const PanelPlace& place) {
        // Position counts from 1, body and panel from 0. With 3 columns, panel 4 begins at value
        // 12.
        return &blocks_[first_[place.body] + place.position - 1].values[std::size_t(place.panel) * columns_];
    }

    /// Stores what there is under the latest keys.
    Status store() const {
        // No line was read, so there are no keys to store under.
        if (begun_.empty()) return {};
        for (const Block& block : blocks_)
            if (Status s = PGHYD(Put::rewrite, type_, {keys_.first, keys_.second, block.position, block.body},
                                 reals(std::span<const cplx>(block.values)));
                !s.done())
                return s;
        return {};
    }

private:
    struct Block {
        int position, body;
        std::vector<cplx> values;
    };

    Record type_;
    // Complex values for each panel: 1 for pressures, 3 for velocities.
    int columns_;
    std::vector<Block> blocks_;
    std::vector<std::size_t> first_;  ///< block of each body
    // Keys of the values that blocks_ holds now.
    Pair keys_{};
    // All keys met so far. Those other than keys_ are in the store already, which is why turn_to
    // can read them back.
    std::set<Pair> begun_;
};

/// Reads one complex value a panel and stores them all. `key` tells the second key of a line.
Status read_pressures(const NumericSource& source, Record type, int first_number,
                      const std::function<int(const ResultLine&)>& key) {
    // Read before the table is made, which takes its sizes from it.
    PanelMap map;
    if (map.read().failed()) return transfer_failed(source.what);
    PanelTable table(map, type, 1);
    const real scale = RWDIMF(Units::holta, Units::store, Quantity::pressure)[0];
    const Status read = read_results(source, [&](const ResultLine& line) {
        if (Status s = table.turn_to({line.place.wave, key(line)}); !s.done()) return s;
        // The two numbers that name a panel start at `first_number`: 0 in most files, 1 where a
        // mode stands before them.
        const int* number = &line.columns.number[first_number];
        // A panel that the map doesn't know is passed over without an error.
        if (const auto place = map.find(number[0], number[1])) *table.at(*place) = scale * line.columns.result();
        return Status{};
    });
    if (!read.done()) return read;
    // turn_to stores only on a change of keys, so the last set is still waiting here.
    return table.store().done() ? Status{} : transfer_failed(source.what);
}

int heading_of(const ResultLine& line) { return line.place.heading; }

}  // namespace

Status RW1PAP(const core::ForceOptions& options) {
    constexpr std::string_view what = "panel pressures from HOLTA files.";
    if (!options.pressure_file()) return {};
    if (Status s = read_pressures({core::Numeric::body_pressure, what}, Record::panel_pressures, 0, heading_of);
        !s.done())
        return s;
    // The diffracted part is read only if the whole pressure is wanted as well.
    if (!options.pressure_parts()) return {};
    return read_pressures({core::Numeric::diffraction_pressure, what}, Record::diffraction_pressures, 0, heading_of);
}

Status RW1RPP(const core::ForceOptions& options) {
    if (!options.pressure_parts()) return {};
    // A line starts with its mode, which serves as second key in place of a heading and moves the
    // panel numbers on by one.
    return read_pressures({core::Numeric::radiation_pressure, "radiation pressures from HOLTA files.", Match::wave},
                          Record::radiation_pressures, 1,
                          [](const ResultLine& line) { return line.columns.number[0]; });
}

Status RW1PAV(const core::ForceOptions& options) {
    constexpr std::string_view what = "panel velocities from HOLTA files.";
    if (!options.velocity_files()) return {};
    PanelMap map;
    if (map.read().failed()) return transfer_failed(what);
    PanelTable table(map, Record::panel_velocities, 3);
    constexpr core::Numeric components[] = {core::Numeric::body_vx, core::Numeric::body_vy, core::Numeric::body_vz};
    // Each file holds one component, but a record holds all three. When the second file comes back
    // to a wave and heading, turn_to fetches the record with x filled in, and y is added to it.
    for (int c = 0; c < 3; ++c) {
        const Status read = read_results({components[c], what}, [&](const ResultLine& line) {
            if (Status s = table.turn_to({line.place.wave, line.place.heading}); !s.done()) return s;
            // Depends on the frequency of the line, so it can't be taken out of the loop as the
            // scale of pressures is.
            const cplx scale = velocity_factor(Units::store, line.omega);
            if (const auto place = map.find(line.columns.number[0], line.columns.number[1]))
                table.at(*place)[c] = scale * line.columns.result();
            return Status{};
        });
        if (!read.done()) return read;
    }
    return table.store().done() ? Status{} : transfer_failed(what);
}

Status RW1PAP_TNK(const core::ForceOptions& options) {
    constexpr std::string_view what = "tank panel pressures from HOLTA files.";
    if (!options.pressure_file()) return {};
    for (int tank = 0; tank < int(tanks.size()); ++tank) {
        if (tanks[tank].empty) continue;
        const int panels = int(tanks[tank].panels.size());
        int lines = 0;
        const std::string file = tank_file(core::numeric_kind(core::Numeric::body_pressure).extension, tank);
        const Status read = read_results(file, {core::Numeric::body_pressure, what}, [&](const ResultLine& line) {
            const int image = line.columns.number[0], panel = line.columns.number[1];
            // Unlike on the hull, a number out of range ends the reading with a failure. It also
            // keeps the indices below within bounds.
            if (image < 1 || image > 4 || panel < 1 || panel > panels) return Status{-1};
            std::vector<cplx>& values =
                tank_results.pressures(image - 1, tank, line.place.wave - 1, line.place.heading - 1);
            // Takes effect on the first line of a wave, heading and image; later ones find the
            // size right and keep the values already there.
            values.resize(panels);
            // Kept as the file gives it, without the scale that read_pressures applies.
            values[panel - 1] = line.columns.result();
            ++lines;
            return Status{};
        });
        if (!read.done()) return read;
        // A file without a single matching line counts as a failure, since a tank in use must have
        // pressures.
        if (lines == 0) return transfer_failed(what);
    }
    return {};
}

// Selection -----------------------------------------------------------------------------------------------------------

Status LWRPAN(int panel, SelectedPanel& found) {
    const Trace trace("LWRPAN");
    constexpr int all_panels = 1;
    // Cleared first, so that an early return means "not selected".
    found = {};
    if (!LOGCOM(Option::selected_panels)) return {};
    int first = 0, body = 0;
    // Finds the body of the panel. With 100 and 50 panels, panel 120 is beyond the first 100 and
    // within 150, so body is 2. A number beyond all panels ends at the last body.
    for (int count : IARCOM(IntegerRow::body_panels)) {
        ++body;
        if (panel <= first + count) break;
        first += count;
    }
    const auto failed = [](Status s) {
        frame::issue({"Called from subroutine LWRPAN"});
        return s;
    };
    // No record for the body means that nothing is selected there, which is no error.
    if (stored_length(Record::panel_selections, {body}) == 0) return {};
    std::vector<real> selection;
    if (!read_all(Record::panel_selections, {body}, selection).done()) return failed({-1});
    // A first word of 1 selects the whole body, and the list isn't searched.
    found.selected = !selection.empty() && datamanager::whole(selection[0]) == all_panels;
    // The list begins at the third word. Its numbers are compared with `panel` as given, so they
    // count through all bodies too.
    for (std::size_t i = 2; i < selection.size() && !found.selected; ++i)
        found.selected = datamanager::whole(selection[i]) == panel;
    if (!found.selected) return {};
    std::array<real, panel_element::words> element;
    // Read only for a selected panel; for others the element stays zero.
    if (!PGHYD(Get::record, Record::panel_elements, {panel}, element).done()) return failed({-1});
    for (int i = 0; i < 3; ++i) found.element[i] = datamanager::whole(element[panel_element::superelement + i]);
    return {};
}

}  // namespace korva
