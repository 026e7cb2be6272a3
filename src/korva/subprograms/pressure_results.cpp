#include "korva/subprograms/pressure_results.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "frame/runtime/messages.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/subprograms/hull_panels.h"
#include "korva/subprograms/numeric_results.h"
#include "korva/subprograms/scaling.h"
#include "korva/subprograms/tank_results.h"
#include "korva/subprograms/work_file_names.h"

namespace korva {

using core::ForceOption;

namespace {

/// Values on all panels of a wave and heading (or mode): by body, then position, then panel.
class PanelTable {
public:
    explicit PanelTable(const PanelMap& map, int columns) : map_(map), columns_(columns) {}

    /// The values of a panel, `columns` of them.
    cplx* at(const std::pair<int, int>& keys, const PanelPlace& place) {
        if (!last_ || last_->first != keys) last_ = &*values_.try_emplace(keys).first;
        Blocks& all = last_->second;
        if (all.empty()) {
            for (int b = 0; b < map_.bodies(); ++b)
                for (int p = 0; p < map_.positions_of(b); ++p)
                    all.emplace_back(std::size_t(map_.panels_of(b)) * columns_);
        }
        std::size_t block = place.position - 1;
        for (int b = 0; b < place.body; ++b) block += map_.positions_of(b);
        return &all[block][std::size_t(place.panel) * columns_];
    }

    /// Stores a record for each key pair, position and body.
    Status store(Record type) const {
        for (const auto& [keys, all] : values_) {
            std::size_t block = 0;
            for (int b = 0; b < map_.bodies(); ++b)
                for (int p = 1; p <= map_.positions_of(b); ++p, ++block)
                    if (Status s = PGHYD(Put::rewrite, type, {keys.first, keys.second, p, b + 1}, reals(all[block]));
                        !s.done())
                        return s;
        }
        return {};
    }

private:
    using Blocks = std::vector<std::vector<cplx>>;

    const PanelMap& map_;
    int columns_;
    std::map<std::pair<int, int>, Blocks> values_;
    std::pair<const std::pair<int, int>, Blocks>* last_ = nullptr;  ///< most lines follow one of the same keys
};

/// Reads one complex value a panel and stores them all. `key` tells the second key of a line.
Status read_pressures(const NumericSource& source, Record type, int first_number,
                      const std::function<int(const ResultLine&)>& key) {
    PanelMap map;
    if (map.read().failed()) return transfer_failed(source.what);
    PanelTable table(map, 1);
    const real scale = RWDIMF(Units::holta, Units::store, Quantity::pressure)[0];
    const Status read = read_results(source, [&](const ResultLine& line) {
        const int* number = &line.columns.number[first_number];
        if (const auto place = map.find(number[0], number[1]))
            *table.at({line.place.wave, key(line)}, *place) = scale * line.columns.result();
        return Status{};
    });
    if (!read.done()) return read;
    return table.store(type).done() ? Status{} : transfer_failed(source.what);
}

int heading_of(const ResultLine& line) { return line.place.heading; }

}  // namespace

Status RW1PAP(const core::ForceOptions& options) {
    constexpr std::string_view what = "panel pressures from HOLTA files.";
    if (!options.pressure_file()) return {};
    if (Status s = read_pressures({core::Numeric::body_pressure, what}, Record::panel_pressures, 0, heading_of);
        !s.done())
        return s;
    if (!options.pressure_parts()) return {};
    return read_pressures({core::Numeric::diffraction_pressure, what}, Record::diffraction_pressures, 0, heading_of);
}

Status RW1RPP(const core::ForceOptions& options) {
    if (!options.pressure_parts()) return {};
    return read_pressures({core::Numeric::radiation_pressure, "radiation pressures from HOLTA files.", Match::wave},
                          Record::radiation_pressures, 1,
                          [](const ResultLine& line) { return line.columns.number[0]; });
}

Status RW1PAV(const core::ForceOptions& options) {
    constexpr std::string_view what = "panel velocities from HOLTA files.";
    if (!options.velocity_files()) return {};
    PanelMap map;
    if (map.read().failed()) return transfer_failed(what);
    PanelTable table(map, 3);
    constexpr core::Numeric components[] = {core::Numeric::body_vx, core::Numeric::body_vy, core::Numeric::body_vz};
    for (int c = 0; c < 3; ++c) {
        const Status read = read_results({components[c], what}, [&](const ResultLine& line) {
            const cplx scale(0, RWDIMF(Units::holta, Units::store, Quantity::velocity, line.omega)[0]);
            if (const auto place = map.find(line.columns.number[0], line.columns.number[1]))
                table.at({line.place.wave, line.place.heading}, *place)[c] = scale * line.columns.result();
            return Status{};
        });
        if (!read.done()) return read;
    }
    return table.store(Record::panel_velocities).done() ? Status{} : transfer_failed(what);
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
            if (image < 1 || image > 4 || panel < 1 || panel > panels) return Status{-1};
            std::vector<cplx>& values =
                tank_results.pressures(image - 1, tank, line.place.heading - 1, line.place.wave - 1);
            values.resize(panels);
            values[panel - 1] = line.columns.result();
            ++lines;
            return Status{};
        });
        if (!read.done()) return read;
        if (lines == 0) return transfer_failed(what);
    }
    return {};
}

// Selection -----------------------------------------------------------------------------------------------------------

Status LWRPAN(int panel, SelectedPanel& found) {
    const Trace trace("LWRPAN");
    constexpr int all_panels = 1;
    found = {};
    if (!LOGCOM(Option::selected_panels)) return {};
    int first = 0, body = 0;
    for (int count : IARCOM(IntegerRow::body_panels)) {
        ++body;
        if (panel <= first + count) break;
        first += count;
    }
    const auto failed = [](Status s) {
        frame::MSGPUT("Called from subroutine LWRPAN");
        frame::MSGUSE(-1);
        return s;
    };
    if (stored_length(Record::panel_selections, {body}) == 0) return {};
    std::vector<real> selection;
    if (!read_all(Record::panel_selections, {body}, selection).done()) return failed({-1});
    found.selected = !selection.empty() && std::lround(selection[0]) == all_panels;
    for (std::size_t i = 2; i < selection.size() && !found.selected; ++i)
        found.selected = std::lround(selection[i]) == panel;
    if (!found.selected) return {};
    std::array<real, panel_element::words> element;
    if (!PGHYD(Get::record, Record::panel_elements, {panel}, element).done()) return failed({-1});
    for (int i = 0; i < 3; ++i) found.element[i] = int(std::lround(element[panel_element::superelement + i]));
    return {};
}

}  // namespace korva
