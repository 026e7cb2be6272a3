// The placements are read again only when their records have changed: these functions run for every node and panel.
#include "korva/store/body_axes.h"

#include <algorithm>
#include <array>
#include <vector>

#include "frame/messages.h"
#include "korva/store/options.h"
#include "korva/store/run_data.h"
#include "numerics/rigid_body.h"
#include "numerics/rotation.h"

namespace korva {

namespace {

/// The transformation of a placement record, kept until a record of its type changes.
class Placements {
public:
    explicit Placements(Record type) : type_(type) {}

    /// Null when there is no such record.
    const Mat4* find(int body, int model) {
        // One change drops all that is kept of this type, whichever body it concerns.
        if (const int now = changes(type_); now != seen_) {
            kept_.clear();
            seen_ = now;
        }
        for (const Kept& k : kept_)
            if (k.body == body && k.model == model) return &k.matrix;
        std::array<real, placement::words> record;
        // Body placements are stored by body alone. Their `model` still counts in the search
        // above, so callers have to pass the same one each time, here 0.
        const Status status = type_ == Record::body_placements ? PGHYD(Get::record, type_, {body}, record)
                                                               : PGHYD(Get::record, type_, {body, model}, record);
        // A missing record isn't remembered, so each later call asks the store again.
        if (!status.done()) return nullptr;
        Mat4 matrix;
        std::copy_n(record.begin() + placement::transformation, 16, matrix.a.begin());
        // The pointer leads into `kept_`, and the next call of find may move or clear that. Use it
        // at once or copy the matrix.
        return &kept_.emplace_back(Kept{body, model, matrix}).matrix;
    }

private:
    struct Kept {
        int body, model;
        Mat4 matrix;
    };
    Record type_;
    int seen_ = -1;
    std::vector<Kept> kept_;
};

Placements bodies(Record::body_placements), models(Record::model_placements);

// `turn` sets the direction, forward or back. Without a placement the point comes back unchanged,
// and the report carries the name of the public function.
Vec3 moved(const Mat4* placement, const Vec3& p, std::string_view name, Vec3 (*turn)(const Mat4&, const Vec3&)) {
    if (placement) return turn(*placement, p);
    (void)frame::called_from(name, {-1});
    return p;
}

}  // namespace

Vec3 TRFGLB(int body, const Vec3& p) { return moved(bodies.find(body, 0), p, "TRFGLB", numerics::transform); }
Vec3 TRFGBO(int body, const Vec3& p) { return moved(bodies.find(body, 0), p, "TRFGBO", numerics::transform_back); }

Vec3 TRFBOD(int body, Model model, const Vec3& p) {
    return moved(models.find(body, int(model)), p, "TRFBOD", numerics::transform);
}
Vec3 TRFINC(int body, Model model, const Vec3& p) {
    return moved(models.find(body, int(model)), p, "TRFINC", numerics::transform_back);
}
Vec3 TRFBD1(const Vec3& p) { return TRFBOD(1, Model::panels, p); }
Vec3 TRFIN1(const Vec3& p) { return TRFINC(1, Model::panels, p); }

namespace {

// Takes out the scale of a placement: if a vector of length 2 comes out with length 1, it is
// doubled. A result of length 0 is returned as it is, which avoids a division by zero.
Vec3 as_long_as(const Vec3& v, const Vec3& turned) {
    const real length = norm(turned);
    return length > 0 ? norm(v) / length * turned : turned;
}

}  // namespace

Vec3 turn_to_body(Model model, const Vec3& v) {
    // Goes through input_to_body, so a missing placement leaves the direction unchanged without a
    // report, unlike TRFBOD.
    return as_long_as(v, numerics::rotation_part(input_to_body(1, model)) * v);
}
Vec3 turn_to_input(Model model, const Vec3& v, int body) {
    return as_long_as(v, numerics::turn_back(input_to_body(body, model), v));
}

Model axes_of(Model model) {
    // Looks only at the length of the record for body 1 and reads no matrix.
    return stored_length(Record::model_placements, {1, int(model)}) > 0 ? model : Model::panels;
}

Mat4 body_to_global(int body) {
    // Returns a copy, so the caller may keep it when the placements are read again.
    const Mat4* placement = bodies.find(body, 0);
    return placement ? *placement : Mat4::identity();
}
Mat4 input_to_body(int body, Model model) {
    const Mat4* placement = models.find(body, int(model));
    return placement ? *placement : Mat4::identity();
}

Mat6 TRMX66(Form form, const Mat6& a) {
    const ResultReference& reference = RUNCOM.reference;
    return numerics::transform(form == Form::dimensional ? reference.forces : reference.stored_forces, a);
}

cplx FHPRES(const Vec3& p, const Vec6c& motion, real factor) {
    if (!LOGCOM(Option::hydrostatic_pressure_change)) return 0;
    // The minus sign makes the pressure fall as the point rises: a vertical motion of 0.5 with a
    // factor of 2 gives -1.
    return -factor * numerics::vertical_motion(p, {}, motion);
}

Mat6 ADIM66(Mat6 m, real p, real q) {
    // With p = 2 and q = 10 the three kinds of terms are divided by 2, 20 and 200. Neither may be
    // 0. `m` is a copy, so the caller's matrix stays as it was.
    numerics::SCLBLK(m, 1 / p, 1 / (p * q), 1 / (p * q * q));
    return m;
}

}  // namespace korva
