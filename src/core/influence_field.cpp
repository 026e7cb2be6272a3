// RNKINT: the Green function of one panel at any point of the water.
#include <cmath>

#include "core/influence.h"
#include "core/panel_integrals.h"
#include "core/panels.h"
#include "core/run_log.h"

namespace core {
namespace {

/// Adds `factor` times an integral with gradient `g` at the field point or at its image in a horizontal plane, where
/// the field point itself moves the other way.
void add_integral(double factor, double value, const Vec3d& g, bool mirrored, PanelInfluence& sum) {
    sum.value += real(factor * value);
    for (int c = 0; c < 3; ++c) {
        const auto slope = real(factor * g[c]);
        // The integral depends on the point minus the source, so the two gradients are opposite.
        // With factor 1 and g = (1, 0, 2), at_source gets (-1, 0, -2), and at_field gets (1, 0,
        // -2) if mirrored.
        sum.at_source[c] -= slope;
        sum.at_field[c] += mirrored && c == 2 ? -slope : slope;
    }
}

/// Integrates the near terms exactly; `code` tells GRNVEC which.
bool add_near_terms(const Panel& panel, const Vec3& p, const Wave& wave, bool log, std::uint8_t& code,
                    PanelInfluence& sum) {
    const Vec3d centre = as<double>(panel.centre);
    const auto near = [&](const Vec3d& at) { return dot(at - centre, at - centre) < double(near_field) * panel.size2; };
    const Vec3d direct = as<double>(p), surface{{direct[0], direct[1], -direct[2]}},
                bottom{{direct[0], direct[1], -2 * double(wave.depth) - direct[2]}};
    bool valid = true;
    // A far panel is left wholly to the quadrature. While point and panel are both in the water,
    // no image is nearer than the point itself.
    if (!near(direct)) return valid;
    const PanelIntegrals g = GRNSCL(panel, direct);
    add_integral(1, g.source, g.source_gradient, false, sum);
    code = green::no_direct;
    if (near(surface)) {
        const PanelIntegrals image = GRNSCL(panel, surface, {.log = log});
        add_integral(1, image.source, image.source_gradient, true, sum);
        code = green::wave_part;
        if (log) {
            // image.log is in plain lengths. As ln(K d) = ln K + ln d, the area times ln K is
            // added; it is constant and has no gradient.
            add_integral(-2 * wave.K, image.log + panel.area() * std::log(double(wave.K)), image.log_gradient, true,
                         sum);
            code = green::no_logarithm;
            valid = image.valid;
        }
    }
    if (wave.depth > 0 && near(bottom)) {
        const PanelIntegrals image = GRNSCL(panel, bottom);
        add_integral(1, image.source, image.source_gradient, true, sum);
        // Joined to the code, not assigned, to keep what the steps above have set. It has to come
        // after them, since they assign.
        code |= green::no_bottom_image;
    }
    return valid;
}

}  // namespace

Status RNKINT(const Panel& panel, const Vec3& p, const Wave& wave, const GreenDepth& depth,
              const Formulation& formulation, PanelInfluence& result) {
    const bool rigid = wave.K < 0;
    const real scale = rigid ? 1 : wave.K;
    std::uint8_t code = green::complete;
    result = {};
    if (!add_near_terms(panel, p, wave, formulation.logarithm && !rigid, code, result))
        return failure(" Error in evaluation of Rankine integrals ");

    const PanelPoints points = SYMIMG(panel, formulation.quadrature);
    for (std::size_t q = 0; q < std::size_t(points.n); ++q) {
        const Vec3 d = p - points.point[q];
        // Right above or below a source point the horizontal slope has no direction; zero also
        // avoids the division by r.
        const real r = std::hypot(d[0], d[1]), inverse = r > 1e-5f ? 1 / r : 0;
        GreenPoint g{};
        if (rigid) {
            const LimitGreen limit = RNKSLT(r, -p[2], -points.point[q][2], wave.depth, code, FreeSurface::wall);
            g.G = limit.G, g.dX = limit.dR, g.dY1 = limit.dY1, g.dY2 = limit.dY2;
        } else {
            g = GRNVEC(depth, scale * r, -scale * p[2], -scale * points.point[q][2], code);
        }
        // GRNVEC works in lengths times K, so the value takes one factor K and a derivative two: K
        // = 2 and a weight of 0.5 give 1 and 2.
        const real weight = scale * points.weight[q], slope = scale * weight;
        const cplx x = slope * inverse * d[0] * g.dX, y = slope * inverse * d[1] * g.dX;
        result.value += weight * g.G;
        // Depths are passed positive downwards, so a derivative by them changes its sign for z.
        result.at_field += Vec3c{{x, y, -slope * g.dY1}};
        result.at_source -= Vec3c{{x, y, slope * g.dY2}};
    }
    const Vec3 n = panel.normal();
    // Comes last, because at_source must hold both the exact near terms and the quadrature.
    for (int c = 0; c < 3; ++c) result.normal += n[c] * result.at_source[c];
    return {};
}

}  // namespace core
