// A point r of a body that shifts by T and turns by a moves by X = T + a x r; two waves together move it by H r more, H
// made of products of their turns. Summed over the mass of the body, with K the squared frequencies,
//
//     force     K2 H r / 4                             K2 that of the pair
//     moment    [(KJ - KI) XA x XB + K2 r x H r] / 4    KI and KJ those of the two waves
//
// and the moment of the weight at H r. The sums take the mass, the centre of gravity g and the second moments P = sum
// of m r r^T, which the inertia matrix has. Lines and members without panels hold or pull the hull besides its weight:
// all together balance the water on its panels at rest, so their moment is that of the displaced volume.
#include "vizuv/secondorder/second_motions.h"

#include "base/modes.h"

namespace vizuv {
namespace {

using Mat3cd = Fixed<cplxd, 3, 3>;

struct Inertia {
    double mass;
    Vec3cd centre;
    Mat3cd moments;  ///< P
};

Inertia inertia_of(const Matrix<real>& mass, int first, const Vec3& centre) {
    Mat3cd inertia;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i) inertia(i, j) = mass(first + modes::roll + i, first + modes::roll + j);
    const cplxd trace = inertia(0, 0) + inertia(1, 1) + inertia(2, 2);
    return {mass(first + modes::heave, first + modes::heave), as<cplxd>(centre),
            0.5 * trace * Mat3cd::identity() - inertia};
}

/// Sum of m XA x XB.
Vec3cd cross_motions(const Inertia& body, const HullMotion& a, const HullMotion& b) {
    return body.mass * (cross(a.shift, b.shift) + cross(a.shift, cross(b.turn, body.centre)) +
                        cross(cross(a.turn, body.centre), b.shift)) +
           body.moments * cross(a.turn, b.turn);
}

/// Sum of m r x H r.
Vec3cd cross_turned(const Inertia& body, const Mat3cd& H) {
    const Mat3cd m = H * body.moments;  // m(k, j): component k of H r times component j of r
    return {{m(2, 1) - m(1, 2), m(0, 2) - m(2, 0), m(1, 0) - m(0, 1)}};
}

}  // namespace

Matrix<cplx> MOTN2(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const Matrix<real>& mass,
                   const WavePair& pair, const FieldPair& fields) {
    Matrix<cplx> forces(model.modes(), std::int64_t(pair.headings.size()));
    const double K2 = pair.wave.K, KI = fields.a.K, KJ = fields.b.K;
    for (std::size_t b = 0; b < hulls.size(); ++b) {
        const int first = model.first_mode(b);
        const Inertia body = inertia_of(mass, first, hulls[b].gravity_centre);
        for (std::int64_t n = 0; n < forces.cols(); ++n) {
            const HullMotion move_a(model.plan, first, fields.a.motions.col(pair.headings[n].first)),
                move_b(model.plan, first, fields.b.motions.col(pair.headings[n].second));
            const Mat3cd H = turned_twice(move_a.turn, move_b.turn);
            const Vec3cd rise = H * body.centre;
            const Vec3cd pulled = H * as<cplxd>(hulls[b].volume_moment);
            const Vec3cd weight{{-pulled[1], pulled[0], 0}};
            const Vec3cd force = K2 * body.mass * rise,
                         moment = (KJ - KI) * cross_motions(body, move_a, move_b) + K2 * cross_turned(body, H) + weight;
            for (int c = 0; c < 3; ++c) {
                forces(first + c, n) = cplx(0.25 * force[c]);
                forces(first + 3 + c, n) = cplx(0.25 * moment[c]);
            }
        }
    }
    return forces;
}

}  // namespace vizuv
