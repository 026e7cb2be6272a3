/*
 * Builds, moves and reads the 6x6 mass matrices of rigid bodies. Mass comes in as the moments of
 * points, which MassMoments::matrix lays out, or as the full matrix of an element, which RBCOND
 * reduces with the rows that motion_at gives for each node. A result can then be turned to the
 * axes of a body by TRMI2B, or moved to another reference point by MASTRF.
 */
#include "korva/femass/mass_matrix.h"

#include <algorithm>
#include <array>

#include "base/modes.h"
#include "frame/messages.h"
#include "korva/store/run_data.h"
#include "numerics/rigid_body.h"
#include "numerics/rotation.h"

namespace korva {

Vec3 centre_of_gravity(const Mat6& m) {
    using namespace modes;
    // The negated test sends a mass that is NaN to the origin as well.
    if (!(m(0, 0) > 0)) return {};
    return {{m(sway, yaw) / m(0, 0), m(heave, roll) / m(0, 0), m(surge, pitch) / m(0, 0)}};
}

void MASTRF(Mat6& m, const Vec3& from, const Vec3& to) {
    using namespace modes;
    const real mass = m(0, 0);
    // The moments have to be read here, before the coupling block is overwritten below.
    const Vec3 d = to - from, moment{{m(sway, yaw), m(heave, roll), m(surge, pitch)}};
    const Vec3 about_centre = mass > 0 ? moment : Vec3{};

    // Part of the change that only the diagonal of the inertia gets. For a mass of 2 at x = 3 and
    // a reference point moved to x = 1 it is 2 - 12 = -10, so the inertia about y falls from 18 to
    // 8 = 2 * 2^2.
    const real shift = mass * dot(d, d) - 2 * dot(about_centre, d);
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i <= j; ++i)
            m(3 + i, 3 + j) +=
                (i == j ? shift : 0) + about_centre[i] * d[j] + about_centre[j] * d[i] - mass * d[i] * d[j];

    const Mat3 lever = numerics::SKEWMX(moment - mass * d);
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i)
            if (i != j) m(i, 3 + j) = -lever(i, j);
    for (int j = 0; j < 6; ++j)
        for (int i = 0; i < j; ++i) m(j, i) = m(i, j);
}

void TRMI2B(int body, Model model, Mat6d& m) {
    std::array<real, placement::words> record;
    const Status status = PGHYD(Get::record, Record::model_placements, {body, int(model)}, record);
    if (status.failed()) {
        (void)frame::called_from("TRMI2B", status);
        return;
    }
    Mat4 to_body;
    std::copy_n(record.begin() + placement::transformation, 16, to_body.a.begin());
    m = numerics::IDTRAN_MAT(numerics::rotation_part(to_body), numerics::transform(to_body, {}), m);
}

Mat6d MassMoments::matrix() const {
    Mat6d m;
    const double all = squares_[0] + squares_[1] + squares_[2];
    for (int i = 0; i < 3; ++i) {
        const int j = (i + 1) % 3, k = (i + 2) % 3;
        m(i, i) = mass_;
        m(i, 3 + j) = m(3 + j, i) = first_[k];
        m(i, 3 + k) = m(3 + k, i) = -first_[j];
        m(3 + i, 3 + i) = all - squares_[i];
        m(3 + i, 3 + j) = m(3 + j, 3 + i) = -products_[i];
    }
    return m;
}

Fixed<double, 3, 6> motion_at(const Vec3d& at) {
    Fixed<double, 3, 6> a;
    for (int i = 0; i < 3; ++i) {
        const int j = (i + 1) % 3, k = (i + 2) % 3;
        a(i, i) = 1;
        a(i, 3 + j) = at[k];
        a(i, 3 + k) = -at[j];
    }
    return a;
}

Mat6d RBCOND(std::span<const Vec3> nodes, MatrixView<const real> em) {
    // Gives 3 or 6. The list of nodes must not be empty, since its size divides.
    const int freedoms = int(em.rows) / int(nodes.size());
    Matrix<double> motions(em.rows, 6);  // of the freedoms, for each motion of the body
    for (int k = 0; k < int(nodes.size()); ++k) {
        const Fixed<double, 3, 6> a = motion_at(as<double>(nodes[k]));
        for (int j = 0; j < 6; ++j) {
            for (int i = 0; i < 3; ++i) motions(freedoms * k + i, j) = a(i, j);
            if (freedoms == 6 && j >= 3) motions(freedoms * k + j, j) = 1;
        }
    }
    Mat6d mass;
    // Adds up R' M R, with the motions as R, one column of em at a time. Both triangles of em are
    // read, so it must be full.
    for (std::int64_t c = 0; c < em.cols; ++c)
        for (int j = 0; j < 6; ++j) {
            double force = 0;
            for (std::int64_t r = 0; r < em.rows; ++r) force += double(em(r, c)) * motions(r, j);
            for (int i = 0; i < 6; ++i) mass(i, j) += motions(c, i) * force;
        }
    return mass;
}

}  // namespace korva
