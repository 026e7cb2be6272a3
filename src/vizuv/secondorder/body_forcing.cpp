// On the hull the second-order potential has the normal velocity
//
//     K2 n.(Q r) + sum over both orders of the two fields of
//     ratio [K n.(X' x turn) - (velocity field of X' against u)]
//
// X the displacement of a point r, u the velocity of the water there, Q the second order of the rotation, the ratio
// that of the period to the pair's. Stokes's theorem takes the derivatives of u to the vector u (n.X') - X' (n.u) and
// to the line (X' x u).dl.
#include "vizuv/secondorder/body_forcing.h"

#include <cmath>

#include "core/hull/symmetry.h"
#include "vizuv/drift/hull_motion.h"
#include "vizuv/run.h"

namespace vizuv {
namespace {

/// A point of the hull in the waves of one heading, in body axes.
struct MovingPoint {
    Vec3cd displacement, velocity;
    Vec3cd turned_normal;  ///< turn x n
    cplxd through, along;  ///< displacement and velocity along the normal
};

/// The forcing of a panel, as BodyForcing has it.
struct PanelForcing {
    cplx normal;
    Vec3c vector;
};

/// One body and the two fields on it.
class MovingBody {
public:
    MovingBody(const core::PotentialRun& model, const HullGeometry& hull, const core::Body& body, int first_mode,
               const FieldPair& fields)
        : model_(model), hull_(hull), body_(body), axes_(body.rotation), first_mode_(first_mode), fields_(fields) {
        for (std::size_t f = 0; f < 2; ++f)
            for (std::int64_t h = 0; h < field(f).motions.cols(); ++h)
                motion_[f].emplace_back(model.plan, first_mode, field(f).motions.col(h));
        const double a = std::sqrt(double(fields.a.K)), b = std::sqrt(double(fields.b.K)),
                     sum = fields.kind == PairKind::sum ? a + b : a - b;
        K2_ = sum * sum;
        ratio_ = {sum / a, fields.kind == PairKind::sum ? sum / b : -sum / b};
    }

    /// The forcing of a panel by each pair of headings, as image `quadrant` has it.
    void panel_forcing(std::size_t k, int quadrant, std::span<const HeadingPair> pairs, std::span<PanelForcing> out) {
        const core::Mirror mirror(quadrants(model_.plan)[quadrant]);
        const std::int64_t panel = hull_.first_panel + std::int64_t(k);
        const Vec3cd r = as<cplxd>(mirror(hull_.centroids[k])), n = as<cplxd>(mirror(normal(panel)));
        move(panel, quadrant, r, n);
        for (std::size_t p = 0; p < pairs.size(); ++p) {
            const MovingPoint &a = points_[0][pairs[p].first], &b = points_[1][pairs[p].second];
            const Vec3cd &turn_a = motion_[0][pairs[p].first].turn, &turn_b = motion_[1][pairs[p].second].turn;
            const Vec3cd vector = ratio_[0] * (a.along * b.displacement - b.through * a.velocity) +
                                  ratio_[1] * (b.along * a.displacement - a.through * b.velocity);
            out[p].vector = as<cplx>(to_global(vector));
            out[p].normal = cplx(ratio_[0] * fields_.a.K * dot(b.turned_normal, a.displacement) +
                                 ratio_[1] * fields_.b.K * dot(a.turned_normal, b.displacement) +
                                 K2_ * dot(n, turned_twice(turn_a, turn_b) * r));
        }
    }

    /// The same for a side of the waterline.
    void waterline_forcing(std::size_t side, int quadrant, std::span<const HeadingPair> pairs, std::span<cplx> out) {
        const core::Mirror mirror(quadrants(model_.plan)[quadrant]);
        const WaterlineSegment& segment = hull_.waterline[side];
        const auto [from, to] = core::side_ends(model_.panels[segment.panel], body_.waterline[side].side);
        // The image is run through the other way round.
        const Vec3cd along = as<cplxd>((mirror.x * mirror.y / segment.length) * mirror(to_body(axes_, from - to)));
        move(segment.panel, quadrant, as<cplxd>(mirror(Vec3{{segment.x, segment.y, -body_.position[2]}})), {});
        for (std::size_t p = 0; p < pairs.size(); ++p) {
            const MovingPoint &a = points_[0][pairs[p].first], &b = points_[1][pairs[p].second];
            out[p] = cplx(ratio_[0] * dot(cross(b.displacement, a.velocity), along) +
                          ratio_[1] * dot(cross(a.displacement, b.velocity), along));
        }
    }

private:
    const FirstOrder& field(std::size_t f) const { return f == 0 ? fields_.a : fields_.b; }

    Vec3 normal(std::int64_t panel) const {
        return {{model_.normals(first_mode_, panel), model_.normals(first_mode_ + 1, panel),
                 model_.normals(first_mode_ + 2, panel)}};
    }
    Vec3cd to_global(const Vec3cd& v) const {
        const cplxd c = axes_.cosine, s = axes_.sine;
        return {{c * v[0] - s * v[1], c * v[1] + s * v[0], v[2]}};
    }

    /// Moves the point `r` with the flow on `panel`, in the waves of all headings of both fields.
    void move(std::int64_t panel, int quadrant, const Vec3cd& r, const Vec3cd& n) {
        for (std::size_t f = 0; f < 2; ++f) {
            const BodyFlow& flow = field(f).flow;
            points_[f].resize(motion_[f].size());
            for (std::size_t h = 0; h < points_[f].size(); ++h) {
                const std::int64_t column = flow.velocity_column(int(h), quadrant);
                MovingPoint& point = points_[f][h];
                point.displacement = motion_[f][h].at(r);
                point.velocity = to_body(axes_, as<cplxd>(velocity_at(flow.velocity, panel, column)));
                point.turned_normal = cross(motion_[f][h].turn, n);
                point.through = dot(point.displacement, n);
                point.along = dot(point.velocity, n);
            }
        }
    }

    const core::PotentialRun& model_;
    const HullGeometry& hull_;
    const core::Body& body_;
    const core::Heading axes_;
    const int first_mode_;
    const FieldPair& fields_;
    std::array<std::vector<HullMotion>, 2> motion_;   ///< by field and heading
    std::array<std::vector<MovingPoint>, 2> points_;  ///< the present point in the same way
    double K2_ = 0;
    std::array<double, 2> ratio_{};  ///< period of each field over that of the pair, negative for b of a difference
};

}  // namespace

BodyForcing BDFOR2(const core::PotentialRun& model, const std::vector<HullGeometry>& hulls,
                   const core::SymmetryPlan& plan, const FieldPair& fields, std::span<const HeadingPair> pairs) {
    const std::vector<int>& codes = quadrants(model.plan);
    const auto parts = std::int64_t(plan.parts.size()), count = std::int64_t(pairs.size());
    const real scale = 0.25f / real(codes.size());
    std::int64_t side = 0;
    for (const HullGeometry& hull : hulls) side += std::int64_t(hull.waterline.size());
    BodyForcing forcing(std::int64_t(model.panels.size()), side, count * parts);

    std::vector<PanelForcing> on_panel(pairs.size());
    std::vector<cplx> on_side(pairs.size());
    side = 0;
    for (std::size_t b = 0; b < hulls.size(); ++b) {
        MovingBody body(model, hulls[b], model.bodies[b], model.first_mode(b), fields);
        for (int q = 0; q < int(codes.size()); ++q) {
            const core::Mirror mirror(codes[q]);
            const auto sign = [&](std::int64_t part) {
                return scale * core::image_sign(plan.parts[part].type, codes[q]);
            };
            for (std::size_t k = 0; k < hulls[b].centroids.size(); ++k) {
                const std::int64_t panel = hulls[b].first_panel + std::int64_t(k);
                if (core::is_lid(model.surface_flags, panel)) continue;
                body.panel_forcing(k, q, pairs, on_panel);
                for (std::int64_t column = 0; column < count * parts; ++column) {
                    const PanelForcing& f = on_panel[column % count];
                    const real s = sign(column / count);
                    for (int c = 0; c < 3; ++c) forcing.vector(panel, 3 * column + c) += s * mirror[c] * f.vector[c];
                    forcing.normal(panel, column) += s * f.normal;
                }
            }
            for (std::size_t k = 0; k < hulls[b].waterline.size(); ++k) {
                body.waterline_forcing(k, q, pairs, on_side);
                for (std::int64_t column = 0; column < count * parts; ++column)
                    forcing.waterline(side + std::int64_t(k), column) += sign(column / count) * on_side[column % count];
            }
        }
        side += std::int64_t(hulls[b].waterline.size());
    }
    return forcing;
}

}  // namespace vizuv
