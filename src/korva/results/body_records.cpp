// WGLOBDEF, WBODY and WINPUT: gravity and water, then size, mass and buoyancy of each body.
#include "korva/results/result_records.h"
#include "korva/store/body_axes.h"
#include "korva/store/negligible.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "korva/store/scaling.h"

namespace korva {

namespace {

Status write_globals() {
    // With a panel model the group has been made with the first results of vizuv.
    if (!LOGCOM(Option::panel_model) && datamanager::PTAB73("WGLOBDEF", {1}, 0).failed()) return result_failure::open;
    const real depth = REACOM(Real::depth);
    // A depth below `negligible` means that the water has no finite depth: depth 0 writes the flag
    // 0, depth 50 writes 1. The depth itself follows in both cases.
    const real finite = depth < negligible ? 0 : 1;
    const real values[] = {REACOM(Real::gravity), REACOM(Real::density), finite, depth};
    return write_record("WGLOBDEF", {}, values).failed() ? result_failure::open : Status{};
}

// Gathers one body's values from up to three stored records. What is not known, mass or panels,
// stays zero, so the record keeps its length and order.
Status write_body(int body) {
    std::array<real, 5> buoyancy;  // volume, centre, waterplane area
    std::array<real, 4> weight{};  // mass, centre
    real wetted_area = 0;
    if (!PGHYD(Get::record, Record::body_buoyancy, {body}, buoyancy).done()) return result_failure::store;
    if (LOGCOM(Option::mass_known)) {
        if (!PGHYD(Get::record, Record::body_mass, {body}, weight).done()) return result_failure::store;
        // Only the mass is converted here; the centre behind it is written as it was read.
        weight[0] *= RWDIMF(Units::store, Units::dimensional, Quantity::added_mass)[0];
    }
    const real length = REACOM(Real::length);
    if (LOGCOM(Option::panels_given)) {
        std::array<real, hydrostatics::words> panels;
        if (!PGHYD(Get::record, Record::panel_hydrostatics, {body}, panels).done()) return result_failure::store;
        // Stored over L squared: 1.5 at a length of 100 becomes 15000.
        wetted_area = panels[hydrostatics::wetted_area] * length * length;
    }
    // The order is the layout of the record: these five, then the centres of mass and buoyancy,
    // the reference point and a unit matrix, 5 + 9 + 16 = 30 values.
    std::vector<real> values{length, weight[0], wetted_area, buoyancy[4], buoyancy[0]};
    const auto append = [&values](std::span<const real> more) {
        values.insert(values.end(), more.begin(), more.end());
    };
    append(std::span(weight).subspan(1));
    append(std::span(buoyancy).subspan(1, 3));
    append(LOGCOM(Option::reference_point) ? RUNCOM.reference.point.values() : Vec3{}.values());
    append(Mat4::identity().values());
    return write_record("WBODY", {body}, values);
}

}  // namespace

Status write_bodies() {
    if (Status s = write_globals(); !s.done()) return s;
    const int bodies = INTCOM(Integer::bodies);
    for (int body = 1; body <= bodies; ++body)
        if (Status s = write_body(body); !s.done()) return s;
    // The transform from input to body axes is written only for a single body.
    return bodies == 1 ? write_record("WINPUT", {1}, input_to_body(1, Model::panels).values()) : Status{};
}

}  // namespace korva
