// DIMGMA: the matrices of the bodies in the form in which the analysis adds them up. A mass matrix is divided by rho V,
// a restoring matrix by rho g V / L, a damping matrix by rho V sqrt(g / L); rotations count as arcs of radius L.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "frame/messages.h"
#include "korva/input/steps.h"
#include "korva/store/body_axes.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"

namespace korva {

namespace {

// The reference values for one run, worked out once in DIMGMA and handed down unchanged, so that
// all matrices share the same units.
struct Scales {
    real mass, restoring, damping, length;
};

Status scale(Matrix66 which, real by, real length) { return INMATC(which, ADIM66(MATCOM(which), by, length)); }

/// Scales a stored matrix, if there is one.
Status scale(Record type, Keys keys, real by, real length) {
    // A length of 0 means that the record was not stored. That counts as success, and no record is
    // created for it.
    if (stored_length(type, keys) == 0) return {};
    Mat6 matrix;
    if (Status s = PGHYD(Get::record, type, keys, matrix.values()); !s.done()) return s;
    return PGHYD(Put::rewrite, type, keys, ADIM66(matrix, by, length).values());
}

// Takes the matrices held in memory. The last two are touched only if their option says that they
// were given; the first four are scaled in any case. The first failure ends the work.
Status scale_options(const Scales& to) {
    const struct {
        Matrix66 which;
        real by;
        bool given;
    } matrices[] = {{Matrix66::mass, to.mass, true},
                    {Matrix66::restoring, to.restoring, true},
                    {Matrix66::hydrostatic_restoring, to.restoring, true},
                    {Matrix66::line_restoring, to.restoring, true},
                    {Matrix66::restoring_given, to.restoring, LOGCOM(Option::restoring_given)},
                    {Matrix66::damping_given, to.damping, LOGCOM(Option::damping_given)}};
    for (const auto& m : matrices)
        if (m.given)
            if (Status s = scale(m.which, m.by, to.length); !s.done()) return s;
    // Tanks are changed in place, so there is no status to look at here.
    for (Tank& tank : tanks)
        for (Mat6* matrix : {&tank.restoring, &tank.surfaces}) *matrix = ADIM66(*matrix, to.restoring, to.length);
    return {};
}

Status scale_body_mass(int body, const Scales& to) {
    if (stored_length(Record::body_mass, {body}) == 0) return {};
    std::array<real, 4> record;
    if (Status s = PGHYD(Get::record, Record::body_mass, {body}, record); !s.done()) return s;
    // Only the first of the four words is divided by the mass; the other three go back as they
    // were read.
    record[0] /= to.mass;
    return PGHYD(Put::rewrite, Record::body_mass, {body}, record);
}

/// Matrices of a body, and those between two bodies. Mass between two bodies stays as it is given.
Status scale_pair(int l, int j, const Scales& to) {
    // The test covers the mass alone: restoring and damping below are scaled for a body with
    // itself and for two different bodies.
    if (l == j)
        if (Status s = scale(Record::mass_matrices, {l, j}, to.mass, to.length); !s.done()) return s;
    if (Status s = scale(Record::restoring, {l, j}, to.restoring, to.length); !s.done()) return s;
    if (Status s = scale(Record::coupling_restoring, {l, j}, to.restoring, to.length); !s.done()) return s;
    return scale(Record::coupling_damping, {l, j}, to.damping, to.length);
}

// The 36 words of the mass matrix are taken out of the section record, scaled and put back at the
// same place. The whole record is read first because the rewrite covers all of its words, and the
// others must survive.
Status scale_section(int number, const Scales& to) {
    std::array<real, section::words> record;
    if (Status s = PGHYD(Get::record, Record::sections, {number}, record); !s.done()) return s;
    Mat6 mass;
    std::copy_n(record.begin() + section::mass, 36, mass.a.begin());
    std::ranges::copy(ADIM66(mass, to.mass, to.length).a, record.begin() + section::mass);
    return PGHYD(Put::rewrite, Record::sections, {number}, record);
}

/// Matrices that are given for each wave.
Status scale_by_wave(const Scales& to) {
    // Waves count from 1 and are the second key; the first is 1 throughout. Each option is asked
    // separately, so a run may have one kind of matrix by wave without the other.
    for (int wave = 1; wave <= INTCOM(Integer::waves); ++wave) {
        if (LOGCOM(Option::restoring_given_by_wave))
            if (Status s = scale(Record::restoring_given, {1, wave}, to.restoring, to.length); !s.done()) return s;
        if (LOGCOM(Option::damping_given_by_wave))
            if (Status s = scale(Record::damping_given, {1, wave}, to.damping, to.length); !s.done()) return s;
    }
    return {};
}

// Results replace what was read, so a second pass would divide the same values again. After a
// failure the matrices already done stay scaled and the rest keep their given form.
Status scale_all(const Scales& to) {
    if (Status s = scale_options(to); !s.done()) return s;
    const int bodies = INTCOM(Integer::bodies);
    for (int j = 1; j <= bodies; ++j) {
        if (Status s = scale_body_mass(j, to); !s.done()) return s;
        // Both orders of a pair are visited, since each has its own key: two bodies give (1,1),
        // (2,1), (1,2) and (2,2).
        for (int l = 1; l <= bodies; ++l)
            if (Status s = scale_pair(l, j, to); !s.done()) return s;
    }
    for (int section = 1; section <= INTCOM(Integer::sections); ++section)
        if (Status s = scale_section(section, to); !s.done()) return s;
    return scale_by_wave(to);
}

}  // namespace

Status DIMGMA() {
    const Trace trace("DIMGMA");
    const real L = REACOM(Real::length), V = REACOM(Real::displacement), g = REACOM(Real::gravity);
    constexpr real eps = std::numeric_limits<real>::epsilon();
    // Length and displacement are divisors below. If either is zero, negative or no larger than
    // the machine epsilon, nothing is scaled and the status is that of success.
    if (L <= eps || V <= eps) return {};
    const real mass = REACOM(Real::density) * V;
    // With density 1000, V = 2, g = 10 and L = 2.5, the mass is 2000, the restoring scale 2000 *
    // 10 / 2.5 = 8000 and the damping scale 2000 * sqrt(4) = 4000.
    const Status status = scale_all({mass, mass * g / L, mass * std::sqrt(g / L), L});
    return status.done() ? status : frame::called_from("DIMGMA", status);
}

}  // namespace korva
