// Bodies and their models: where they stand, which files hold them, about which point results are given.
#include <algorithm>
#include <numeric>

#include "korva/input/control/control_data.h"
#include "korva/input/control/transfer.h"
#include "korva/store/body_axes.h"
#include "korva/store/run_block.h"
#include "numerics/constants.h"
#include "numerics/rigid_body.h"

namespace korva {

Mat4 given_axes() {
    const ControlRecord& a2 = control(Card::korvaA2);
    const auto angle = [&a2](int field) { return numerics::ANGCNV("D2R", a2(field)); };
    if (axes_are_turned()) return numerics::TRFANG(a2.vector(13), angle(16), angle(17), angle(18));
    return numerics::TRFANG({{0, 0, a2(water_field::zero_height)}}, 0, 0, 0);
}

namespace {

/// Planes in which the panel model is mirrored.
struct Symmetry {
    bool x = false, y = false;  ///< about x = 0, about y = 0
};

Symmetry symmetry() {
    switch (read_directives().IS) {
        case 1:
            return {};
        case 2:
            return {.y = true};
        case 3:
            return {.x = true, .y = true};
        default:
            return {.x = true};
    }
}

std::vector<real> with_placement(std::vector<real> record, const Mat4& transformation) {
    std::ranges::copy(transformation.a, record.begin() + placement::transformation);
    return record;
}

std::vector<real> placement_of(const Mat4& transformation) {
    return with_placement(std::vector<real>(placement::words), transformation);
}

/// What a card tells of a body or a model, as the run data store keeps it.
std::vector<real> placement_of(const ControlRecord& record) {
    return with_placement(record.from(3, placement::words), placement_in(record));
}

Status store_body(int body) {
    if (count(Card::HYDSTRID) == 0)
        return PGHYD(Put::create, Record::body_placements, {body}, placement_of(Mat4::identity()));
    const ControlRecord& record = control(Card::HYDSTRID, body);
    if (!record.given()) return record_missing(Card::HYDSTRID, body);
    return PGHYD(Put::create, Record::body_placements, {body},
                 with_placement(placement_of(record), body_placement(record)));
}

/// Stores the models of a body. `top` becomes the top superelement of its panel model, where there is one.
Status store_models(int body, int& top) {
    for (const Model kind : {Model::panels, Model::morison, Model::mass, Model::structure}) {
        const ControlRecord& record =
            control(Card::HYDMODID, body, kind == Model::panels ? int(panel_input()) : int(kind));
        if (!record.given()) continue;
        if (Status s = PGHYD(Put::create, Record::model_placements, {body, int(kind)}, placement_of(record)); !s.done())
            return s;
        if (kind == Model::panels) top = record.whole(placed_field::top);
        const int name = record.whole(7);
        if (name <= 0) continue;
        const ControlRecord& file = control(Card::TDKIFNAM, name);
        if (file.lines.empty()) return record_missing(Card::TDKIFNAM, name);
        RUNCOM.model_file(kind, body) = file.lines.front();
    }
    return {};
}

/// The panel model's axes are also those in which masses and points of body 1 are given. Without a record of their own
/// they are those of the Morison model, or as korvaA2 tells.
Status store_missing_panel_model(int top) {
    if (stored_length(Record::model_placements, {1, int(Model::panels)}) > 0) return {};
    const bool as_members = stored_length(Record::model_placements, {1, int(Model::morison)}) > 0;
    std::vector<real> record = placement_of(as_members ? input_to_body(1, Model::morison) : given_axes());
    record[placement::model] = real(int(Model::panels));
    record[placement::top] = real(top);
    record[placement::symmetry_x] = symmetry().x;
    record[placement::symmetry_y] = symmetry().y;
    return PGHYD(Put::create, Record::model_placements, {1, int(Model::panels)}, record);
}

/// The matrices that move results to the point of korvaA2. For motions they are [I C; 0 I], for forces [I 0; C I].
ResultReference result_reference() {
    const ControlRecord& a2 = control(Card::korvaA2);
    ResultReference reference;
    if (a2.is_on(20)) reference.point = a2.vector(21);
    reference.axes = numerics::TRFANG(reference.point, 0, 0, 0);
    reference.motions = numerics::TRAN6A(Mat3::identity(), reference.point);
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const real arm = reference.motions(i, j + 3);
            reference.forces(i + 3, j) = arm;
            reference.stored_motions(i, j + 3) = reference.stored_forces(i + 3, j) = arm / REACOM(Real::length);
        }
    return reference;
}

}  // namespace

Status transfer_bodies() {
    const int bodies = std::max(count(Card::HYDSTRID), 1);
    std::vector<int> top(bodies);
    top[0] = control(Card::korvaA8).whole(model_field::panels);
    for (int body = 1; body <= bodies; ++body) {
        if (Status s = store_body(body); !s.done()) return s;
        if (Status s = store_models(body, top[body - 1]); !s.done()) return s;
    }
    if (Status s = store_missing_panel_model(top[0]); !s.done()) return s;
    RUNCOM.reference = result_reference();

    std::vector<int> degrees_of_freedom(6 * bodies);
    std::iota(degrees_of_freedom.begin(), degrees_of_freedom.end(), 1);
    if (Status s = INIARC(IntegerRow::degrees_of_freedom, degrees_of_freedom); !s.done()) return s;
    if (Status s = INIARC(IntegerRow::panel_models, top); !s.done()) return s;
    if (Status s = INIARC(IntegerRow::motion_codes, std::vector<int>(bodies, motion_code(read_directives().IMOT)));
        !s.done())
        return s;
    const real lifted = axes_are_turned() ? 0 : control(Card::korvaA2)(water_field::zero_height);
    if (Status s = INAR3C(Vector::input_level, {{0, 0, lifted}}); !s.done()) return s;
    return set_all({{Integer::bodies, bodies},
                    {Integer::panel_model, top[0]},
                    {Integer::panel_input, int(panel_input())},
                    {Integer::symmetry_planes, bodies == 1 ? symmetry().x + symmetry().y : 0}});
}

}  // namespace korva
