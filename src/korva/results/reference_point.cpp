#include "korva/results/reference_point.h"

#include "korva/store/options.h"

namespace korva {

namespace {

/// A real matrix times a vector that may be complex.
template <class T>
Fixed<T, 6, 1> turned(const Mat6& m, const Fixed<T, 6, 1>& v) {
    if (!LOGCOM(Option::reference_point)) return v;
    Fixed<T, 6, 1> result;
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < 6; ++i) result[i] += m(i, j) * v[j];
    return result;
}

const Mat6& force_matrix(Form form) {
    return form == Form::dimensional ? RUNCOM.reference.forces : RUNCOM.reference.stored_forces;
}

}  // namespace

Mat6 TRMXPR(Form form, const Mat6& m) { return LOGCOM(Option::reference_point) ? TRMX66(form, m) : m; }

Vec6c force_at_reference(Form form, const Vec6c& force) { return turned(force_matrix(form), force); }
Vec6 force_at_reference(Form form, const Vec6& force) { return turned(force_matrix(form), force); }
Vec6c motion_at_reference(Form form, const Vec6c& motion) {
    return turned(form == Form::dimensional ? RUNCOM.reference.motions : RUNCOM.reference.stored_motions, motion);
}

}  // namespace korva
