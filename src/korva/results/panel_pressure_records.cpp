// W1PANPRE: pressures on the panels that the user has selected, on each side of the planes of symmetry.
#include "korva/results/result_records.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"
#include "korva/subprograms/hull_panels.h"
#include "korva/subprograms/pressure_results.h"

namespace korva {

namespace {

struct Panel {
    int number = 0;  ///< through all bodies, from 1
    int place = 0;   ///< within its body, from 0
    Vec3 centre;     ///< in the axes of the body, over L
};

/// The selected panels of a body, and the sides of the hull that they stand for.
struct SelectedPanels {
    HullPlanes planes;
    int all = 0;  ///< panels of the body
    std::vector<Panel> panels;

    int sides() const { return positions(planes); }
};

Status select_panels(std::vector<SelectedPanels>& bodies) {
    std::vector<real> centres;
    if (!read_all(Record::panel_centres, {1}, centres).done()) return result_failure::store;
    const real length = REACOM(Real::length);
    int number = 0;
    for (int count : IARCOM(IntegerRow::body_panels)) {
        const int body = int(bodies.size()) + 1;
        SelectedPanels& selected = bodies.emplace_back();
        if (!read_planes(body, selected.planes).done()) return result_failure::store;
        selected.all = count;
        for (int place = 0; place < count; ++place) {
            SelectedPanel found;
            if (LWRPAN(++number, found).failed()) return result_failure::store;
            if (!found.selected) continue;
            const real* c = &centres[3 * std::size_t(number - 1)];
            const Vec3 centre = (1 / length) * TRFGBO(body, length * Vec3{{c[0], c[1], c[2]}});
            selected.panels.push_back({number, place, centre});
        }
    }
    return {};
}

/// Writes the panels of a body in one wave; `number` counts on through all bodies.
Status write_pressures(int body, const ResultCase& at, const SelectedPanels& selected, int& number) {
    Vec6c motion;
    const Keys keys{at.wave, at.heading, body};
    if (stored_length(Record::motions, keys) > 0 && !PGHYD(Get::record, Record::motions, keys, reals(motion)).done())
        return result_failure::store;
    const real scale = RWDIMF(Units::store, Units::dimensional, Quantity::pressure)[0];
    std::vector<cplx> pressures(selected.all);
    for (int position = 1; position <= selected.sides(); ++position) {
        if (!PGHYD(Get::record, Record::panel_pressures, {at.wave, at.heading, position, body},
                   reals(std::span(pressures)))
                 .done())
            return result_failure::store;
        const Side side = side_of(position, selected.planes);
        for (const Panel& panel : selected.panels) {
            const cplx pressure = scale * (pressures[panel.place] + FHPRES(side(panel.centre), motion, 1));
            constexpr int condition = 1;
            const real values[] = {real(position), 1, pressure.real(), pressure.imag(), real(panel.number),
                                   real(position)};
            if (Status s = write_record("W1PANPRE", {condition, at.number(), ++number}, values); !s.done()) return s;
        }
    }
    return {};
}

}  // namespace

Status WPANPR() {
    if (!LOGCOM(Option::selected_panels)) return {};
    std::vector<SelectedPanels> bodies;
    if (Status s = select_panels(bodies); !s.done()) return s;
    int records = 0;
    for (const SelectedPanels& body : bodies) records += body.sides() * int(body.panels.size());
    if (records == 0) return {};
    if (Status s = make_table("W1PANPRE", {1, int(all_cases().size()), records}); !s.done()) return s;
    for (const ResultCase& at : all_cases()) {
        if (!has_panel_results(at.wave)) continue;
        int number = 0;
        for (int b = 0; b < int(bodies.size()); ++b)
            if (Status s = write_pressures(b + 1, at, bodies[b], number); !s.done()) return s;
    }
    return {};
}

}  // namespace korva
