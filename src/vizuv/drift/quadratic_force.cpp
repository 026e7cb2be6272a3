// To the second order the force on a moving hull has five sources, each a product of two first-order quantities:
//
//     the pressure of the water column between the mean waterline and the wave, z^2 / 2 along the waterline
//     Bernoulli's velocity term, v^2 / 2K; negative for a difference of frequencies
//     the pressure found where the hull has moved to, (motion . grad p)
//     the first-order force, turned with the hull
//     hydrostatics of the turned hull
//
// Velocities are scaled so that they equal the pressure gradient: K times the motion of a water particle.
#include "vizuv/drift/quadratic_force.h"

#include <algorithm>
#include <cmath>

#include "core/run_log.h"

namespace vizuv {
namespace {

using Vec6cd = Fixed<cplxd, 6, 1>;
using Vec6d = Fixed<double, 6, 1>;

/// One body as the integrals see it.
struct Hull {
    const core::PotentialRun& model;
    const HullGeometry& geometry;
    const core::Body& body;
    // Row of this body's first mode in `normals`; the three translations and then the three
    // rotations follow it.
    int first_mode;

    // Turns a count within this hull into the panel number of the whole run, by which pressures,
    // velocities and normals are looked up.
    std::int64_t panel(std::size_t k) const { return geometry.first_panel + std::int64_t(k); }
};

/// Area times the six components of the normal.
Vec6d area_vector(const Hull& hull, std::size_t k, const core::Mirror& mirror) {
    // Only the stored quadrant has panels, so an image takes the same area and normal with the
    // signs of its mirror. A pressure times this vector is its force and moment.
    const std::int64_t j = hull.panel(k);
    const std::array<real, 6> sign = mirror.modes();
    const double area = hull.model.panels[j].area();
    Vec6d a;
    for (int i = 0; i < 6; ++i) a[i] = sign[i] * area * hull.model.normals(hull.first_mode + i, j);
    return a;
}

void add(Vec6cd& sum, cplxd factor, const Vec6d& v) {
    for (int i = 0; i < 6; ++i) sum[i] += factor * v[i];
}

/// Pressure gradient on a panel, in body axes.
Vec3cd gradient(const BodyFlow& flow, std::int64_t panel, std::int64_t column, const core::Heading& axes) {
    // No factor is needed, because velocities are scaled to equal the pressure gradient. Only the
    // axes change, so that the result can be multiplied by motions and arms in body axes.
    return to_body(axes, as<cplxd>(velocity_at(flow.velocity, panel, column)));
}

/// The centroid of a panel of the hull, or of its image, about the body origin.
Vec3cd arm(const Hull& hull, std::size_t k, const core::Mirror& mirror) {
    // Complex only so that it can go into products with complex gradients.
    return as<cplxd>(mirror(hull.geometry.centroids[k]));
}

/// A body in the waves of one heading.
struct HullInWaves : HullMotion {
    Vec3cd force, moment;          ///< of the first-order pressure, the force with the hydrostatic one in heave
    Fixed<cplxd, 6, 6> by_motion;  ///< force (row) for a unit motion (column) through the pressure gradient
};

HullInWaves put_in_waves(const Hull& hull, const FirstOrder& first, int heading) {
    // A body without radiation solutions doesn't move, and its motions may not be there to read.
    // Its first-order force can be left out too, since `force_on` only multiplies it by shifts and
    // turns.
    if (!hull.model.radiation()) return {};
    HullInWaves h;
    // Sets the motions alone, which is the base part; the forces are summed below.
    static_cast<HullMotion&>(h) = {hull.model.plan, hull.first_mode, first.motions.col(heading)};

    const core::Heading axes(hull.body.rotation);
    const std::vector<int>& codes = quadrants(hull.model.plan);
    Vec6cd force;
    for (std::size_t q = 0; q < codes.size(); ++q) {
        const core::Mirror mirror(codes[q]);
        const auto pressure = first.flow.pressure.col(first.flow.column(heading, int(q)));
        for (std::size_t k = 0; k < hull.geometry.centroids.size(); ++k) {
            const Vec6d a = area_vector(hull, k, mirror);
            add(force, pressure[hull.panel(k)], a);
            // A unit rotation about axis c moves the point r by e_c x r, which changes the
            // pressure by (e_c x r) . grad p = e_c . (r x grad p). So component c of this cross
            // product is the change for rotation c; for yaw it is x times the y slope less y times
            // the x slope.
            const Vec3cd push = gradient(first.flow, hull.panel(k), first.flow.velocity_column(heading, int(q)), axes),
                         turn = cross(arm(hull, k, mirror), push);
            for (int c = 0; c < 3; ++c)
                for (int i = 0; i < 6; ++i) {
                    h.by_motion(i, c) += a[i] * push[c];
                    h.by_motion(i, c + 3) += a[i] * turn[c];
                }
        }
    }
    const Waterplane& s = hull.geometry.waterplane;
    for (int i = 0; i < 3; ++i) h.force[i] = force[i], h.moment[i] = force[i + 3];
    // Minus the rise of the hull, summed over the waterplane: heave lifts all of it, roll lifts
    // points at positive y and pitch lowers those at positive x. With area 10, y = 5, a heave of
    // 0.1 and a roll of 0.01 the force is -1 - 0.05 = -1.05.
    h.force[2] += -double(s.area) * h.shift[2] - double(s.y) * h.turn[0] + double(s.x) * h.turn[1];
    return h;
}

/// Pressure between the mean waterline and the surface as the hull sees it. The column stands on a sloping panel.
Vec6cd waterline_term(const Hull& hull, const FieldPair& fields, HeadingPair pair, const HullInWaves& a,
                      const HullInWaves& b) {
    const std::vector<int>& codes = quadrants(hull.model.plan);
    const BodyFlow &flow_a = fields.a.flow, &flow_b = fields.b.flow;
    Vec6cd sum;
    for (std::size_t q = 0; q < codes.size(); ++q) {
        const core::Mirror mirror(codes[q]);
        const std::array<real, 6> sign = mirror.modes();
        const auto pa = flow_a.pressure.col(flow_a.column(pair.first, int(q)));
        const auto pb = flow_b.pressure.col(flow_b.column(pair.second, int(q)));
        for (const WaterlineSegment& s : hull.geometry.waterline) {
            const double x = mirror.x * s.x, y = mirror.y * s.y;
            // Surge, sway and yaw are missing because they don't change the height of a point to
            // the first order.
            auto rise = [&](const HullInWaves& h) { return h.shift[2] + h.turn[0] * y - h.turn[1] * x; };
            // The scaled pressure at the waterline is the height of the wave there. Less the rise
            // of the hull, it is the height of water that the hull itself sees.
            const cplxd za = cplxd(pa[s.panel]) - rise(a), zb = cplxd(pb[s.panel]) - rise(b);
            Vec6d n;
            // The moments belong to the segment on the waterline, so they use its own `arm` and
            // not the panel's rotation rows. The signs of the mirror follow for all six.
            for (int i = 0; i < 3; ++i) n[i] = hull.model.normals(hull.first_mode + i, s.panel), n[i + 3] = s.arm[i];
            for (int i = 0; i < 6; ++i) n[i] *= sign[i];
            // The root is the horizontal part of the normal. A column of height z covers z / root
            // of a sloping panel: for n[2] = 0.6 the root is 0.8 and the factor 1.25. It is zero
            // on a flat panel, so `F2QUAD` must sort those out first.
            add(sum, za * zb * double(s.length) / std::sqrt(1 - n[2] * n[2]), n);
        }
    }
    return sum;
}

/// The scalar product of the velocities on a panel.
cplxd velocity_product(const FieldPair& fields, HeadingPair pair, int quadrant, std::int64_t panel) {
    // No turn to body axes is needed, as a scalar product is the same in all axes. Nothing is
    // conjugated here either: for means, the second field comes in conjugated.
    const std::int64_t a = fields.a.flow.velocity_column(pair.first, quadrant),
                       b = fields.b.flow.velocity_column(pair.second, quadrant);
    cplxd product = 0;
    for (int i = 0; i < 3; ++i)
        product += cplxd(fields.a.flow.velocity(panel, a + i)) * cplxd(fields.b.flow.velocity(panel, b + i));
    return product;
}

// Sums the bare products; `force_on` divides by the signed K.
Vec6cd velocity_term(const Hull& hull, const FieldPair& fields, HeadingPair pair) {
    const std::vector<int>& codes = quadrants(hull.model.plan);
    Vec6cd sum;
    for (std::size_t q = 0; q < codes.size(); ++q) {
        const core::Mirror mirror(codes[q]);
        for (std::size_t k = 0; k < hull.geometry.centroids.size(); ++k)
            add(sum, velocity_product(fields, pair, int(q), hull.panel(k)), area_vector(hull, k, mirror));
    }
    return sum;
}

// Each field's motion meets the other field's gradient, in both orders, so that swapping the
// fields changes nothing. Columns 0 to 2 of `by_motion` go with shifts, 3 to 5 with turns.
Vec6cd displacement_term(const HullInWaves& a, const HullInWaves& b) {
    Vec6cd sum;
    for (int i = 0; i < 6; ++i)
        for (int k = 0; k < 3; ++k)
            sum[i] += a.shift[k] * b.by_motion(i, k) + a.turn[k] * b.by_motion(i, k + 3) +
                      b.shift[k] * a.by_motion(i, k) + b.turn[k] * a.by_motion(i, k + 3);
    return sum;
}

/// Heave force and moments that come from turning the hull in still water.
Vec6cd hydrostatic_term(const Hull& hull, const HullInWaves& a, const HullInWaves& b) {
    auto motion = [](const HullInWaves& h, int k) { return k == 3 ? h.shift[2] : h.turn[k - 4]; };
    // Modes count from 1: 3 is heave, 4 to 6 the rotations.
    auto Q = [&](int k, int l) { return motion(a, k) * motion(b, l) + motion(b, k) * motion(a, l); };
    const Waterplane& w = hull.geometry.waterplane;
    const double area = w.area, x = w.x, y = w.y, xy = w.xy, difference = w.difference, z0 = hull.body.position[2];
    const double vx = hull.geometry.volume_moment[0], vy = hull.geometry.volume_moment[1];
    const cplxd q44 = Q(4, 4), q55 = Q(5, 5), q66 = Q(6, 6), q45 = Q(4, 5), q46 = Q(4, 6), q56 = Q(5, 6);
    // Tilting by a small angle shortens heights by half its square, which moves the waterplane
    // against an origin at height z0. With the origin in the surface, z0 = 0, nothing of this is
    // left.
    const cplxd sink = 0.5 * z0 * (q44 + q55);
    return {{0, 0, -(x * q46 + y * q56 + area * sink),
             -x * Q(3, 6) + vx * q45 - 2 * xy * q46 - y * sink + difference * q56 - 0.5 * vy * (q44 + q66),
             -y * Q(3, 6) + difference * q46 + x * sink + 2 * xy * q56 + 0.5 * vx * (q55 + q66),
             x * Q(3, 4) + y * Q(3, 5) - difference * q45 + xy * (q44 - q55)}};
}

/// A panel that lies flat in the surface has no side that the water could climb.
const WaterlineSegment* horizontal_segment(const Hull& hull) {
    // Gives the first such segment, or null if there is none. Rounding may put nz slightly beyond
    // 1, which the comparison with `<=` also catches.
    for (const WaterlineSegment& s : hull.geometry.waterline) {
        const real nz = hull.model.normals(hull.first_mode + 2, s.panel);
        if (1 - nz * nz <= 0) return &s;
    }
    return nullptr;
}

struct BodyForce {
    Vec6cd force;
    Vec3cd moment;  ///< without the terms of the translations
};

BodyForce force_on(const Hull& hull, const FieldPair& fields, HeadingPair pair, const HullInWaves& a,
                   const HullInWaves& b) {
    const Vec6cd waterline = waterline_term(hull, fields, pair, a, b), velocity = velocity_term(hull, fields, pair);
    const Vec6cd displacement = displacement_term(a, b), hydrostatic = hydrostatic_term(hull, a, b);
    // The first-order force keeps its direction in the hull, so a small turn changes it by turn x
    // force, and the moment likewise.
    const Vec3cd force = cross(a.turn, b.force) + cross(b.turn, a.force),
                 moment = cross(a.turn, b.moment) + cross(b.turn, a.moment);
    // A force on a shifted body has the moment shift x force about the place where the origin
    // rests.
    const Vec3cd translation = cross(a.shift, b.force) + cross(b.shift, a.force);
    const double K = fields.velocity_divisor();
    BodyForce result;
    for (int i = 0; i < 6; ++i) {
        const cplxd turned = i < 3 ? force[i] : moment[i - 3];
        // A quarter suits every term. For a field paired with its own conjugate and a height of
        // amplitude 2, the mean of z^2 / 2 is 1, which is 0.25 * 2 * 2.
        result.force[i] = 0.25 * (waterline[i] + velocity[i] / K + displacement[i] + turned + hydrostatic[i]);
    }
    for (int i = 0; i < 3; ++i) {
        // Must be copied before the next line adds the translations.
        result.moment[i] = result.force[i + 3];
        result.force[i + 3] += 0.25 * translation[i];
    }
    return result;
}

Matrix<cplx> conjugate(Matrix<cplx> values) {
    for (cplx& v : values.values()) v = std::conj(v);
    return values;
}

}  // namespace

double FieldPair::velocity_divisor() const {
    // Every kind but the sum gets the minus sign, the mean included. K of 4 and 9 give 6 or -6;
    // equal ones give K itself. Neither may be zero, since callers divide by the result.
    return (kind == PairKind::sum ? 1 : -1) * std::sqrt(double(a.K) * double(b.K));
}

DriftForces F2QUAD(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const FieldPair& fields,
                   std::span<const HeadingPair> pairs) {
    DriftForces result;
    result.force.resize(6 * std::int64_t(hulls.size()), std::int64_t(pairs.size()));
    result.moment.resize(3 * std::int64_t(hulls.size()), std::int64_t(pairs.size()));
    for (std::size_t l = 0; l < hulls.size(); ++l) {
        const Hull hull{model, hulls[l], model.bodies[l], model.first_mode(l)};
        const WaterlineSegment* flat = horizontal_segment(hull);
        std::vector<HullInWaves> in_a, in_b;
        // Responses depend on one heading only, so they are found once and shared by the pairs.
        // With a flat panel the lists stay empty, and the loop over pairs must skip before it
        // indexes them.
        for (int h = 0; h < fields.a.flow.headings && !flat; ++h) in_a.push_back(put_in_waves(hull, fields.a, h));
        for (int h = 0; h < fields.b.flow.headings && !flat; ++h) in_b.push_back(put_in_waves(hull, fields.b, h));

        for (std::size_t p = 0; p < pairs.size(); ++p) {
            if (flat) {
                // Reported again for each pair; the other bodies are still computed.
                core::ERRMSG(core::doubt::flat_panel.text);
                core::ERRMSG("                              Body number :", int(l) + 1);
                core::ERRMSG("                             Panel number :", flat->panel + 1);
                continue;
            }
            const BodyForce found = force_on(hull, fields, pairs[p], in_a[pairs[p].first], in_b[pairs[p].second]);
            const auto column = std::int64_t(p), row = std::int64_t(l);
            for (int i = 0; i < 6; ++i) result.force(6 * row + i, column) = cplx(found.force[i]);
            for (int i = 0; i < 3; ++i) result.moment(3 * row + i, column) = cplx(found.moment[i]);
        }
    }
    return result;
}

Matrix<cplx> quadratic_pressure(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls,
                                const FieldPair& fields, std::span<const HeadingPair> pairs) {
    const std::vector<int>& codes = quadrants(model.plan);
    const auto count = std::int64_t(pairs.size());
    // Columns run through all pairs of one quadrant before the next: with 3 pairs, pair 2 in
    // quadrant 1 is in column 2 + 1 * 3 = 5.
    Matrix<cplx> pressure(std::int64_t(model.panels.size()), count * std::int64_t(codes.size()));
    for (std::size_t l = 0; l < hulls.size(); ++l) {
        const Hull hull{model, hulls[l], model.bodies[l], model.first_mode(l)};
        const core::Heading axes(hull.body.rotation);
        for (std::int64_t n = 0; n < count; ++n) {
            HullMotion a, b;
            if (model.radiation()) {
                a = HullMotion(model.plan, hull.first_mode, fields.a.motions.col(pairs[n].first));
                b = HullMotion(model.plan, hull.first_mode, fields.b.motions.col(pairs[n].second));
            }
            for (int q = 0; q < int(codes.size()); ++q) {
                const core::Mirror mirror(codes[q]);
                const std::int64_t at_a = fields.a.flow.velocity_column(pairs[n].first, q),
                                   at_b = fields.b.flow.velocity_column(pairs[n].second, q);
                for (std::size_t k = 0; k < hull.geometry.centroids.size(); ++k) {
                    const std::int64_t panel = hull.panel(k);
                    const Vec3cd r = arm(hull, k, mirror);
                    // The same velocity and displacement terms as in `force_on`, but panel by
                    // panel before integration. The other three sources are not pressures on the
                    // panels at rest and don't appear.
                    const cplxd velocity = velocity_product(fields, pairs[n], q, panel) / fields.velocity_divisor(),
                                moved = dot(a.at(r), gradient(fields.b.flow, panel, at_b, axes)) +
                                        dot(b.at(r), gradient(fields.a.flow, panel, at_a, axes));
                    pressure(panel, n + q * count) = cplx(0.25 * (velocity + moved));
                }
            }
        }
    }
    return pressure;
}

DriftForces DRFPRS(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const FirstOrder& first,
                   int option) {
    // The integrals combine a field only with real factors, so conjugating the inputs once
    // conjugates all that follows from them. `F2QUAD` can then use plain products for means too.
    const BodyFlow flow{first.flow.headings, conjugate(first.flow.pressure), conjugate(first.flow.velocity)};
    const Matrix<cplx> motions = conjugate(first.motions);
    // Both fields have the same K, so the velocity term is divided by -K.
    return F2QUAD(model, hulls, {first, {first.K, flow, motions}, PairKind::mean},
                  heading_pairs(option, flow.headings));
}

}  // namespace vizuv
