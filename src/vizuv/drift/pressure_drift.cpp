// To the second order the force on a moving hull has five sources, each a product of two first-order quantities:
//
//     the pressure of the water column between the mean waterline and the wave, z^2 / 2 along the waterline
//     Bernoulli's velocity term, -v^2 / 2K
//     the pressure found where the hull has moved to, (motion . grad p)
//     the first-order force, turned with the hull
//     hydrostatics of the turned hull
//
// Velocities are scaled so that they equal the pressure gradient: K times the motion of a water particle. Means over a
// period pair the quantities of one heading with the conjugate ones of the other.
#include "vizuv/drift/pressure_drift.h"

#include <algorithm>
#include <cmath>

#include "core/run_log.h"

namespace vizuv {
namespace {

using cplxd = std::complex<double>;
using Vec3cd = Fixed<cplxd, 3, 1>;
using Vec6cd = Fixed<cplxd, 6, 1>;
using Vec6d = Fixed<double, 6, 1>;

/// One body as the integrals see it.
struct Hull {
    const core::PotentialRun& model;
    const HullGeometry& geometry;
    const core::Body& body;
    int first_mode;

    std::int64_t panel(std::size_t k) const { return geometry.first_panel + std::int64_t(k); }
};

/// How vectors and moments of the stored quadrant appear in quadrant `code`.
Vec6d signs(int code) {
    const double x = core::image_x[code], y = core::image_y[code];
    return {{x, y, 1, y, x, x * y}};
}

/// Area times the six components of the normal.
Vec6d area_vector(const Hull& hull, std::size_t k, const Vec6d& sign) {
    const std::int64_t j = hull.panel(k);
    const double area = hull.model.panels[j].area();
    Vec6d a;
    for (int i = 0; i < 6; ++i) a[i] = sign[i] * area * hull.model.normals(hull.first_mode + i, j);
    return a;
}

void add(Vec6cd& sum, cplxd factor, const Vec6d& v) {
    for (int i = 0; i < 6; ++i) sum[i] += factor * v[i];
}

/// What one heading does to a body.
struct Response {
    Vec3cd shift, turn;            ///< motions
    Vec3cd force, moment;          ///< of the first-order pressure, the force with the hydrostatic one in heave
    Fixed<cplxd, 6, 6> by_motion;  ///< force (row) for a unit motion (column) through the pressure gradient

    Response conjugate() const {
        Response r = *this;
        for (Vec3cd* v : {&r.shift, &r.turn, &r.force, &r.moment})
            for (cplxd& x : v->a) x = std::conj(x);
        for (cplxd& x : r.by_motion.a) x = std::conj(x);
        return r;
    }
};

void set_motion(const Hull& hull, std::span<const cplx> motions, Response& r) {
    for (int i = 0; i < 6; ++i) {
        const int solution = hull.model.plan.solution[hull.first_mode + i];
        if (solution >= 0) (i < 3 ? r.shift[i] : r.turn[i - 3]) = motions[solution];
    }
}

Response respond(const Hull& hull, const FirstOrder& first, int heading) {
    Response r;
    if (hull.model.irad == -1) return r;
    set_motion(hull, first.motions.col(heading), r);

    const core::Heading axes(hull.body.rotation);
    const std::vector<int>& codes = quadrants(hull.model);
    Vec6cd force;
    for (std::size_t q = 0; q < codes.size(); ++q) {
        const Vec6d sign = signs(codes[q]);
        const auto pressure = first.flow.pressure.col(first.flow.column(heading, int(q)));
        const std::int64_t velocity = first.flow.velocity_column(heading, int(q));
        for (std::size_t k = 0; k < hull.geometry.centroids.size(); ++k) {
            const std::int64_t j = hull.panel(k);
            const Vec6d a = area_vector(hull, k, sign);
            add(force, pressure[j], a);

            const cplxd u = first.flow.velocity(j, velocity), v = first.flow.velocity(j, velocity + 1),
                        w = first.flow.velocity(j, velocity + 2);
            const Vec3cd gradient{
                {double(axes.cosine) * u + double(axes.sine) * v, double(axes.cosine) * v - double(axes.sine) * u, w}};
            const Vec3& centroid = hull.geometry.centroids[k];
            const Vec3cd arm = cross({{sign[0] * centroid[0], sign[1] * centroid[1], centroid[2]}}, gradient);
            for (int c = 0; c < 3; ++c)
                for (int i = 0; i < 6; ++i) {
                    r.by_motion(i, c) += a[i] * gradient[c];
                    r.by_motion(i, c + 3) += a[i] * arm[c];
                }
        }
    }
    const Waterplane& s = hull.geometry.waterplane;
    for (int i = 0; i < 3; ++i) r.force[i] = force[i], r.moment[i] = force[i + 3];
    r.force[2] += -double(s.area) * r.shift[2] - double(s.y) * r.turn[0] + double(s.x) * r.turn[1];
    return r;
}

/// Pressure between the mean waterline and the surface as the hull sees it. The column stands on a sloping panel.
Vec6cd waterline_term(const Hull& hull, const BodyFlow& flow, HeadingPair pair, const Response& a, const Response& c) {
    const std::vector<int>& codes = quadrants(hull.model);
    Vec6cd sum;
    for (std::size_t q = 0; q < codes.size(); ++q) {
        const Vec6d sign = signs(codes[q]);
        const auto pa = flow.pressure.col(flow.column(pair.first, int(q)));
        const auto pc = flow.pressure.col(flow.column(pair.second, int(q)));
        for (const WaterlineSegment& s : hull.geometry.waterline) {
            const double x = sign[0] * s.x, y = sign[1] * s.y;
            auto rise = [&](const Response& r) { return r.shift[2] + r.turn[0] * y - r.turn[1] * x; };
            const cplxd za = cplxd(pa[s.panel]) - rise(a);
            const cplxd zc = std::conj(cplxd(pc[s.panel])) - rise(c);
            Vec6d n;
            for (int i = 0; i < 3; ++i) {
                n[i] = sign[i] * hull.model.normals(hull.first_mode + i, s.panel);
                n[i + 3] = sign[i + 3] * s.arm[i];
            }
            add(sum, za * zc * double(s.length) / std::sqrt(1 - n[2] * n[2]), n);
        }
    }
    return sum;
}

Vec6cd velocity_term(const Hull& hull, const BodyFlow& flow, HeadingPair pair) {
    const std::vector<int>& codes = quadrants(hull.model);
    Vec6cd sum;
    for (std::size_t q = 0; q < codes.size(); ++q) {
        const Vec6d sign = signs(codes[q]);
        const std::int64_t a = flow.velocity_column(pair.first, int(q)), c = flow.velocity_column(pair.second, int(q));
        for (std::size_t k = 0; k < hull.geometry.centroids.size(); ++k) {
            cplxd product = 0;
            for (int i = 0; i < 3; ++i)
                product +=
                    cplxd(flow.velocity(hull.panel(k), a + i)) * std::conj(cplxd(flow.velocity(hull.panel(k), c + i)));
            add(sum, product, area_vector(hull, k, sign));
        }
    }
    return sum;
}

Vec6cd displacement_term(const Response& a, const Response& c) {
    Vec6cd sum;
    for (int i = 0; i < 6; ++i)
        for (int k = 0; k < 3; ++k)
            sum[i] += a.shift[k] * c.by_motion(i, k) + a.turn[k] * c.by_motion(i, k + 3) +
                      c.shift[k] * a.by_motion(i, k) + c.turn[k] * a.by_motion(i, k + 3);
    return sum;
}

/// Heave force and moments that come from turning the hull in still water.
Vec6cd hydrostatic_term(const Hull& hull, const Response& a, const Response& c) {
    auto motion = [](const Response& r, int k) { return k == 3 ? r.shift[2] : r.turn[k - 4]; };
    auto Q = [&](int k, int l) { return motion(a, k) * motion(c, l) + motion(c, k) * motion(a, l); };
    const Waterplane& w = hull.geometry.waterplane;
    const double area = w.area, x = w.x, y = w.y, xy = w.xy, difference = w.difference, z0 = hull.body.position[2];
    const double vx = hull.geometry.volume_moment[0], vy = hull.geometry.volume_moment[1];
    const cplxd q44 = Q(4, 4), q55 = Q(5, 5), q66 = Q(6, 6), q45 = Q(4, 5), q46 = Q(4, 6), q56 = Q(5, 6);
    const cplxd sink = 0.5 * z0 * (q44 + q55);
    return {{0, 0, -(x * q46 + y * q56 + area * sink),
             -x * Q(3, 6) + vx * q45 - 2 * xy * q46 - y * sink + difference * q56 - 0.5 * vy * (q44 + q66),
             -y * Q(3, 6) + difference * q46 + x * sink + 2 * xy * q56 + 0.5 * vx * (q55 + q66),
             x * Q(3, 4) + y * Q(3, 5) - difference * q45 + xy * (q44 - q55)}};
}

/// A panel that lies flat in the surface has no side that the water could climb.
const WaterlineSegment* horizontal_segment(const Hull& hull) {
    for (const WaterlineSegment& s : hull.geometry.waterline) {
        const real nz = hull.model.normals(hull.first_mode + 2, s.panel);
        if (1 - nz * nz <= 0) return &s;
    }
    return nullptr;
}

struct BodyDrift {
    Vec6cd force;
    Vec3cd moment;  ///< without the terms of the translations
};

BodyDrift drift_of(const Hull& hull, const FirstOrder& first, double K, HeadingPair pair, const Response& a,
                   const Response& c) {
    const Vec6cd waterline = waterline_term(hull, first.flow, pair, a, c),
                 velocity = velocity_term(hull, first.flow, pair);
    const Vec6cd displacement = displacement_term(a, c), hydrostatic = hydrostatic_term(hull, a, c);
    const Vec3cd force = cross(a.turn, c.force) + cross(c.turn, a.force),
                 moment = cross(a.turn, c.moment) + cross(c.turn, a.moment);
    const Vec3cd translation = cross(a.shift, c.force) + cross(c.shift, a.force);
    BodyDrift drift;
    for (int i = 0; i < 6; ++i) {
        const cplxd turned = i < 3 ? force[i] : moment[i - 3];
        drift.force[i] = 0.25 * (waterline[i] - velocity[i] / K + displacement[i] + turned + hydrostatic[i]);
    }
    for (int i = 0; i < 3; ++i) {
        drift.moment[i] = drift.force[i + 3];
        drift.force[i + 3] += 0.25 * translation[i];
    }
    return drift;
}

}  // namespace

DriftForces DRFPRS(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls, const core::Wave& wave,
                   const FirstOrder& first, int option) {
    const std::vector<HeadingPair> pairs = heading_pairs(option, first.flow.headings);
    DriftForces result;
    result.force.resize(6 * std::int64_t(hulls.size()), std::int64_t(pairs.size()));
    result.moment.resize(3 * std::int64_t(hulls.size()), std::int64_t(pairs.size()));
    for (std::size_t b = 0; b < hulls.size(); ++b) {
        const Hull hull{model, hulls[b], model.bodies[b], 6 * int(b)};
        const WaterlineSegment* flat = horizontal_segment(hull);
        std::vector<Response> response;
        for (int h = 0; h < first.flow.headings && !flat; ++h) response.push_back(respond(hull, first, h));

        for (std::size_t p = 0; p < pairs.size(); ++p) {
            if (flat) {
                core::ERRMSG(" Error in waterline integral, OPTN 9 (horizontal panel)");
                core::ERRMSG("                              Body number :", int(b) + 1);
                core::ERRMSG("                             Panel number :", flat->panel + 1);
                continue;
            }
            const BodyDrift drift = drift_of(hull, first, wave.K, pairs[p], response[pairs[p].first],
                                             response[pairs[p].second].conjugate());
            const auto column = std::int64_t(p), row = std::int64_t(b);
            for (int i = 0; i < 6; ++i) result.force(6 * row + i, column) = cplx(drift.force[i]);
            for (int i = 0; i < 3; ++i) result.moment(3 * row + i, column) = cplx(drift.moment[i]);
        }
    }
    return result;
}

}  // namespace vizuv
