/*
 * Turns potentials on the hull and on the free surface around it into the waves sent towards one
 * direction, with their derivatives. The constructor spreads the panels into integration points
 * once; `sums` then lets WDFAR1 add the free surface and WDFAR2 the hull to the same totals, both
 * by way of the far Green function FFGRN2. WDKOCH puts the motions on top of these sums and only
 * there scales them. `beyond_surface` is separate: it gives a correction, already in the scale of
 * WDKOCH, for the flow outside the panelled surface.
 */
#include "vizuv/farfield/drift_waves.h"

#include <cmath>
#include <numbers>

#include "core/hull/panels.h"
#include "core/hull/symmetry.h"

namespace vizuv {

namespace {

using core::DriftMode;
using enum DriftMode::Index;

constexpr cplxd I{0, 1};

/// The Green function far away towards a direction, without its factor exp(-i k r) / sqrt(r), and its derivatives: n
/// along the normal of the source, t with the direction, K with the deep-water wave number.
struct FarGreen {
    cplxd G, n, t, K, nt, nK, tt, ntt, tK, ntK;
    Vec3cd gradient, gradient_t;
};

/// c and s are those of the direction, `f` the factors over the depth at `p`. On the free surface, where no normal is
/// asked for, this is FFGRN1.
FarGreen FFGRN2(double k, const core::Dispersion& d, double c, double s, const Vec3d& p, const core::DepthFactors& f,
                const Vec3d& n) {
    // u is the distance of the point along the direction and v across it. Turning the direction
    // changes u by v and v by -u, and likewise `along` by `across` and `across` by -`along`; all
    // derivatives with t below rest on these two rules.
    const double S = d.first, u = p[0] * c + p[1] * s, v = p[1] * c - p[0] * s;
    const double along = n[0] * c + n[1] * s, across = n[1] * c - n[0] * s;
    const cplxd wave = std::sqrt(8 * std::numbers::pi * k) / S * std::exp(I * (k * u - std::numbers::pi / 4));
    // The logarithmic derivative with k of exp(i k u) / S. The root of k in `wave` is left out,
    // because G goes with k^(1/2) but z, which has one more k, with k^(3/2): hence 1/(2k) in G_k
    // and 3/(2k) in z_k.
    const cplxd steps = -d.second / S + I * u;
    FarGreen g;
    g.G = double(f.c) * wave;
    const cplxd z = k * double(f.s) * wave;
    const cplxd G_k = double(f.dc) * wave + g.G * (1 / (2 * k) + steps);
    const cplxd z_k = k * double(f.ds) * wave + z * (3 / (2 * k) + steps);
    g.n = n[2] * z + I * k * along * g.G;
    const cplxd n_k = I * along * (g.G + k * G_k) + n[2] * z_k;
    g.t = I * k * v * g.G;
    g.tt = I * k * (-u * g.G + v * g.t);
    g.nt = I * k * (across * g.G + v * g.n);
    g.ntt = I * k * (-along * g.G + across * g.t + v * g.nt - u * g.n);
    // Derivatives up to here are with k. Since S is dK/dk, dividing by it makes them derivatives
    // with K.
    g.K = G_k / S, g.nK = n_k / S;
    g.tK = I * v * (g.G + k * G_k) / S;
    g.ntK = I * (across * (g.G + k * G_k) + v * (g.n + k * n_k)) / S;
    g.gradient = {{I * k * c * g.G, I * k * s * g.G, z}};
    // The horizontal components of the gradient turn with the direction as well, which brings in
    // the other component. The vertical one changes only through the phase.
    g.gradient_t = {{I * k * c * g.t - g.gradient[1], I * k * s * g.t + g.gradient[0], I * k * v * z}};
    return g;
}

}  // namespace

// The model, the wave and the solutions are held by reference and must outlive the object. Depth
// factors and normals do not depend on the direction, so they are prepared here once for all
// calls.
DriftWaves::DriftWaves(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& solutions)
    : model_(model),
      wave_(wave),
      solutions_(solutions),
      dispersion_(core::DEPFAC(wave.k0, wave.depth)),
      partner_(core::WDDSYM(model.plan).parts()) {
    // `panel` counts within the list that was passed: a row of the hull solutions for `hull_`, a
    // row of the surface flow for `surface_`. The two must not be mixed. Points on the surface
    // keep normals of zero.
    const auto add = [&](const std::vector<core::Panel>& panels, bool surface, std::vector<Point>& points) {
        for (std::size_t j = 0; j < panels.size(); ++j) {
            const core::PanelPoints at = core::SYMIMG(panels[j], model.iquad == 1);
            for (std::size_t q = 0; q < std::size_t(at.n); ++q) {
                Point& point = points.emplace_back();
                point.panel = std::int64_t(j), point.at = as<double>(at.point[q]), point.weight = at.weight[q];
                point.depth = core::INCWV2(at.point[q][2], wave.depth, wave.k0);
                for (std::size_t m = 0; m < 6 && !surface; ++m) {
                    const real n = model.normals(std::int64_t(m), point.panel);
                    // With arms at hand, a rotation takes its normal from the Gauss point instead
                    // of the panel. A normal of exactly zero is kept, so that arms cannot bring a
                    // panel into a mode in which it has no part.
                    const bool own = m >= 3 && n != 0 && !model.arms.empty();
                    point.normal[m] = own ? model.arms[j][q][int(m) - 3] : n;
                }
            }
        }
    };
    add(model.panels, false, hull_);
    add(model.drift.surface, true, surface_);
}

void DriftWaves::WDFAR1(double cosine, double sine, FarFieldSums& sums) const {
    // One integrand: the derivative it belongs to, the drift mode whose partner gives its parity,
    // and its value before the signs of the image.
    struct Term {
        cplxd KochinChanges::*change;
        DriftMode::Index partner;
        cplxd value;
    };
    const core::DriftFlow& flow = model_.drift;
    const Matrix<cplx>&radiation = solutions_.drift.radiation_surface.from_potentials,
          &diffraction = solutions_.drift.diffraction_surface.from_potentials;
    const std::size_t headings = sums.diffraction.size();
    for (const Point& point : surface_)
        for (const int code : model_.plan.images) {
            // Instead of moving the point to its image, the direction is mirrored, which leaves
            // the phase the same. Point (2, 1) mirrored in x lies at -2 * 0.6 + 1 * 0.8 = -0.4
            // along (0.6, 0.8), and so does the point itself along (-0.6, 0.8).
            const core::Mirror mirror(code);
            const FarGreen g =
                FFGRN2(wave_.k0, dispersion_, mirror.x * cosine, mirror.y * sine, point.at, point.depth, {});
            const std::int64_t j = point.panel;
            // The free-surface condition of the slowly moving hull as a source: twice the steady
            // flow along the gradient, less its curvature times G. Yaw is multiplied by K below,
            // because O counts as O/w but U and V as U w/g and V w/g.
            const auto value = [&](int mode, const Vec3cd& gradient, cplxd G) {
                return point.weight *
                       (2. * carried(flow.velocity, j, mode, gradient) - double(flow.curvature(j, mode)) * G);
            };
            // Differentiating with respect to the direction changes the parity in x and in y.
            const std::array<Term, 5> terms{
                {{&KochinChanges::U, surge, I * value(surge, g.gradient, g.G)},
                 {&KochinChanges::V, sway, I * value(sway, g.gradient, g.G)},
                 {&KochinChanges::O, yaw, I * double(wave_.K) * value(yaw, g.gradient, g.G)},
                 {&KochinChanges::tU, sway, I * value(surge, g.gradient_t, g.t)},
                 {&KochinChanges::tV, surge, I * value(sway, g.gradient_t, g.t)}}};
            for (std::size_t k = 0; k < model_.plan.parts.size(); ++k)
                for (const Term& term : terms) {
                    // Surge flow changes the parity in x, and the derivative with direction
                    // changes it in both axes. Together only y is left, so tU takes the sway
                    // partner and tV the surge partner.
                    const int type = model_.plan.parts[partner_[term.partner][k]].type;
                    const cplxd T = double(core::image_sign(type, code)) * term.value;
                    if (!sums.radiation.empty())
                        for (const int mode : model_.plan.parts[k].modes) {
                            const int s = model_.plan.solution[mode];
                            sums.radiation[s].*term.change += T * cplxd(radiation(j, s));
                        }
                    // Columns run through all headings of one part before the next part starts.
                    // That holds because the sums have either no headings or all of them.
                    for (std::size_t h = 0; h < headings; ++h)
                        sums.diffraction[h].*term.change += T * cplxd(diffraction(j, std::int64_t(h + k * headings)));
                }
        }
}

/// What all solutions of a symmetry part share at a point of the hull and its image: the far field of a source there,
/// carried along by the steady flow, and the signs of the part's images.
struct DriftWaves::HullTerms {
    FarGreen g;
    /// The gradient of g along the flows of the drift modes; tU and tV differentiated with respect to the direction.
    cplxd U, V, O, tU, tV;
    double c, s;                           ///< direction, seen from the image
    double own = 0, x = 0, y = 0, xy = 0;  ///< of the part itself and of its partners in each drift mode
};

void DriftWaves::WDFAR2(double cosine, double sine, FarFieldSums& sums) const {
    const double K = wave_.K;
    const core::DriftFlow& flow = model_.drift;
    for (const Point& point : hull_)
        for (const int code : model_.plan.images) {
            const core::Mirror mirror(code);
            const double c = mirror.x * cosine, s = mirror.y * sine;
            const FarGreen g = FFGRN2(wave_.k0, dispersion_, c, s, point.at, point.depth,
                                      {{point.normal[0], point.normal[1], point.normal[2]}});
            // Dividing by K for surge and sway, but not for yaw, follows from the same units of
            // the velocities as the factor K of yaw in WDFAR1.
            const auto along = [&](int mode, const Vec3cd& gradient) {
                return I * carried(flow.hull_velocity, point.panel, mode, gradient);
            };
            HullTerms terms{.g = g,
                            .U = along(surge, g.gradient) / K,
                            .V = along(sway, g.gradient) / K,
                            .O = along(yaw, g.gradient),
                            .tU = along(surge, g.gradient_t) / K,
                            .tV = along(sway, g.gradient_t) / K,
                            .c = c,
                            .s = s};
            for (std::size_t part = 0; part < model_.plan.parts.size(); ++part) {
                // The weight of the point is already in these signs, so the sums over the hull
                // must not apply it again.
                const auto sign = [&](int of) {
                    return point.weight * double(core::image_sign(model_.plan.parts[of].type, code));
                };
                // For a part even in both axes, an image mirrored in x alone gives plus for `own`
                // and `y`, minus for `x` and `xy`.
                terms.own = sign(int(part)), terms.x = sign(partner_[surge][part]),
                terms.y = sign(partner_[sway][part]), terms.xy = sign(partner_[yaw][part]);
                if (!sums.radiation.empty()) add_radiation(terms, point, part, sums);
                add_diffraction(terms, point, part, sums);
            }
        }
}

// Adds one point by Green's theorem: normal velocity times G, less potential times the normal
// derivative of G. Every derivative follows from the first line by the product rule. The normal
// velocity n is that of a unit motion and does not change with K.
void DriftWaves::add_radiation(const HullTerms& t, const Point& point, std::size_t part, FarFieldSums& sums) const {
    const double K = wave_.K, k2 = 2 * double(wave_.k0);
    const core::PotentialChanges& changes = solutions_.drift.radiation;
    const FarGreen& g = t.g;
    for (const int mode : model_.plan.parts[part].modes) {
        const int column = model_.plan.solution[mode];
        const double n = point.normal[mode];
        const auto at = [&](const Matrix<cplx>& m) { return cplxd(m(point.panel, column)); };
        const cplxd phi = at(solutions_.radiation.potential), phi_K = at(changes.K);
        // The radiated wave keeps its length, so a moving hull sees it at another frequency.
        const cplxd phi_U = at(changes.moving[surge]) - k2 * t.c * phi_K,
                    phi_V = at(changes.moving[sway]) - k2 * t.s * phi_K, phi_O = at(changes.moving[yaw]);
        KochinChanges& H = sums.radiation[column];
        H.value += t.own * (n * g.G - g.n * phi);
        H.t += t.xy * (n * g.t - g.nt * phi);
        H.tt += t.own * (n * g.tt - g.ntt * phi);
        H.K += t.own * (n * g.K - g.nK * phi - g.n * phi_K);
        H.tK += t.xy * (n * g.tK - g.ntK * phi - g.nt * phi_K);
        // t.c in phi_U brings the sign of the mirror in x with it, so that term has the parity of
        // the partner too and one sign serves the whole bracket.
        H.U += t.x * (n * t.U - g.n * phi_U);
        H.V += t.y * (n * t.V - g.n * phi_V);
        // Yaw acts as a change of w by i times a derivative with angle. K goes with w squared,
        // hence the 2; the derivative falls on the wave, as g.nt.
        H.O += t.xy * (n * t.O - g.n * phi_O + 2. * I * K * g.nt * phi_K);
        // The last term comes from the cosine inside phi_U, whose derivative with the direction is
        // minus the sine. In tV the sine becomes a cosine, with the opposite sign.
        H.tU += t.y * (n * t.tU - g.nt * phi_U - k2 * t.s * g.n * phi_K);
        H.tV += t.x * (n * t.tV - g.nt * phi_V + k2 * t.c * g.n * phi_K);
    }
}

// Has no term with a normal velocity, unlike the radiation. Its columns are also sorted
// differently: those of `moving` already have the parity of the part, so where the radiation uses
// the sign of a partner, here the partner's potential is fetched and the part's own sign stays.
void DriftWaves::add_diffraction(const HullTerms& t, const Point& point, std::size_t part, FarFieldSums& sums) const {
    const double K = wave_.K, k2 = 2 * double(wave_.k0);
    const core::DriftSolutions& drift = solutions_.drift;
    const core::PotentialChanges& changes = drift.diffraction;
    const FarGreen& g = t.g;
    const auto headings = std::int64_t(sums.diffraction.size());
    for (std::int64_t h = 0; h < headings; ++h) {
        const auto at = [&](const Matrix<cplx>& m, int of) { return cplxd(m(point.panel, h + of * headings)); };
        const int l = int(part);
        const cplxd phi = at(solutions_.diffraction.potential, l), phi_h = at(drift.turned.potential, l),
                    phi_K = at(changes.K, l), phi_hK = at(drift.turned_K, l),
                    x_K = at(changes.K, partner_[surge][part]), y_K = at(changes.K, partner_[sway][part]),
                    xy_K = at(changes.K, partner_[yaw][part]);
        const core::Heading& heading = model_.headings[h];
        // The shift of K goes with the difference between the cosines of heading and direction.
        // Towards the heading itself both terms cancel once all parts and images are summed; for V
        // the same holds with the sines.
        const cplxd phi_U = at(changes.moving[surge], l) + k2 * double(heading.cosine) * phi_K - k2 * t.c * x_K,
                    phi_V = at(changes.moving[sway], l) + k2 * double(heading.sine) * phi_K - k2 * t.s * y_K,
                    phi_O = at(changes.moving[yaw], l) - 2. * I * K * phi_hK;
        KochinChanges& A = sums.diffraction[h];
        A.value -= t.own * g.n * phi;
        A.t -= t.xy * g.nt * phi;
        A.h -= t.own * g.n * phi_h;
        A.tt -= t.own * g.ntt * phi;
        A.th -= t.xy * g.nt * phi_h;
        A.K -= t.own * (g.n * phi_K + g.nK * phi);
        A.tK -= t.xy * (g.nt * phi_K + g.ntK * phi);
        A.hK -= t.own * (g.n * phi_hK + g.nK * phi_h);
        A.U -= t.own * g.n * phi_U;
        A.V -= t.own * g.n * phi_V;
        A.O -= t.own * (g.n * phi_O - 2. * I * K * g.nt * xy_K);
        A.tU -= t.xy * (k2 * t.s * g.n * x_K + g.nt * phi_U);
        A.tV -= t.xy * (g.nt * phi_V - k2 * t.c * g.n * y_K);
    }
}

// The sizes set here steer everything after: WDFAR1 and WDFAR2 skip what is empty and add to what
// is there, so sizing must come first and the elements must start at zero.
FarFieldSums DriftWaves::sums(double cosine, double sine, bool radiation_alone) const {
    FarFieldSums all;
    if (model_.radiation()) all.radiation.resize(model_.plan.solutions());
    if (model_.diffraction() && !radiation_alone) all.diffraction.resize(model_.headings.size());
    WDFAR1(cosine, sine, all);
    WDFAR2(cosine, sine, all);
    return all;
}

// `motions` needs a row for each solution and, if there is diffraction, a column for each heading.
std::vector<KochinChanges> DriftWaves::WDKOCH(double cosine, double sine, const DriftValues& motions) const {
    const FarFieldSums all = sums(cosine, sine);
    std::vector<KochinChanges> result = all.diffraction;
    // Without diffraction the list is empty so far; this makes zeros for the radiation to be added
    // to.
    result.resize(motions.value.cols());
    const double K = wave_.K, k = wave_.k0, S = dispersion_.first, S2 = dispersion_.second,
                 four_pi = 4 * std::numbers::pi;
    for (std::int64_t h = 0; h < std::ssize(result); ++h) {
        KochinChanges& A = result[h];
        const bool waves = model_.diffraction();
        const double c = waves ? model_.headings[h].cosine : 0, s = waves ? model_.headings[h].sine : 0;
        for (std::int64_t solution = 0; solution < std::ssize(all.radiation); ++solution) {
            const KochinChanges& H = all.radiation[solution];
            const auto at = [&](const Matrix<cplx>& m) { return cplxd(m(solution, h)); };
            const cplxd x = at(motions.value), turned = at(motions.turned);
            // `a` is the factor K x of the radiation, and d1 to d3 are its changes with the
            // velocities. Only one factor w in K changes: w shifts by -k c / K of itself, which
            // makes -k c x out of K x, not twice that. For yaw the shift is i d/dheading, hence I
            // * turned.
            const cplxd a = K * x, b = K * turned, d1 = K * at(motions.moving[surge]) - k * c * x,
                        d2 = K * at(motions.moving[sway]) - k * s * x, d3 = at(motions.moving[yaw]) + I * turned;
            A.value += H.value * a, A.t += H.t * a, A.h += H.value * b, A.tt += H.tt * a, A.th += H.t * b;
            // The motions are held while K changes: their own derivative with K is not in these
            // sums.
            A.K += H.K * a, A.tK += H.tK * a, A.hK += H.K * b;
            A.U += H.U * a + H.value * d1, A.V += H.V * a + H.value * d2;
            A.O += K * (H.O * x + H.value * d3);
            A.tU += H.tU * a + H.t * d1, A.tV += H.tV * a + H.t * d2;
        }
        // Must come before the three lines below, which expect value, t and h already divided but
        // K, tK and hK still as summed. In deep water S is 1 and S2 is 0, which leaves twice the
        // derivative with K over 4 pi.
        for (cplxd* m : {&A.value, &A.t, &A.h, &A.tt, &A.th}) *m /= four_pi;
        A.K = S2 / S * A.value + 2 * S * A.K / four_pi;
        A.tK = S2 / S * A.t + 2 * S * A.tK / four_pi;
        A.hK = S2 / S * A.h + 2 * S * A.hK / four_pi;
        for (cplxd* m : {&A.U, &A.V, &A.O, &A.tU, &A.tV}) *m *= S / four_pi;
    }
    return result;
}

/// The flow around the hull, with potential X, turns the incident wave of heading b towards a. It does so all over the
/// surface, by
///     (2 i k a.grad X + d2X/dx2 + d2X/dy2) E,    E = exp(i k (a - b).p),
/// which falls off slowly, all the more when differentiated with respect to a. But it is the divergence of
///     (grad X + i k (a + b) X) E,
/// so the waterline knows the whole integral. That over the panels is taken away.
std::array<cplxd, 2> DriftWaves::beyond_surface(const core::Heading& direction, const core::Heading& wave) const {
    const core::DriftFlow& flow = model_.drift;
    const cplxd ik = I * double(wave_.k0);
    std::array<cplxd, 2> sum{};
    for (const int code : model_.plan.images) {
        const core::Mirror mirror(code);
        // Here a_t is the true derivative of the mirrored direction, signs included, so no sign of
        // a partner is needed as in the sums.
        const Vec3d a{{mirror.x * direction.cosine, mirror.y * direction.sine, 0}},
            a_t{{-mirror.x * direction.sine, mirror.y * direction.cosine, 0}},
            b{{mirror.x * wave.cosine, mirror.y * wave.sine, 0}};
        // Adds f E, differentiated; f_t is the derivative of f.
        const auto add = [&](int mode, double weight, const Vec3d& p, cplxd f, cplxd f_t) {
            // The potential of mode 0 is odd in x and that of mode 1 odd in y, so mirror[mode]
            // gives the sign of the image. The bracket is the product rule for f and the phase; b
            // does not turn.
            sum[std::size_t(mode)] +=
                mirror[mode] * weight * std::exp(ik * dot(a - b, p)) * (f_t + ik * dot(a_t, p) * f);
        };
        for (int mode = 0; mode < 2; ++mode) {
            // `s` is the row of the waterline potential and has to advance with every side, in the
            // order of the list.
            for (std::int64_t s = 0; const core::WaterlineSide& side : model_.bodies[0].waterline) {
                const core::Panel& panel = model_.panels[side.panel];
                const auto [from, to] = core::side_ends(panel, side.side);
                Vec3d n = as<double>(panel.normal());
                // Only the horizontal part of the normal counts in the plane of the free surface.
                // It is divided by its length, so a panel at the waterline must not lie flat.
                n[2] = 0, n *= 1 / norm(n);
                // X is the potential at the waterline plus the coordinate along the mode; its
                // slope along n is n[mode]. That slope does not depend on the direction, so the
                // derivative passed below has only the term with a_t.
                const cplxd ikX = ik * (double(flow.waterline_potential(s, mode)) + panel.centre[mode]);
                add(mode, panel.side[side.side], 0.5 * as<double>(from + to), n[mode] + ikX * dot(a + b, n),
                    ikX * dot(a_t, n));
                ++s;
            }
            for (std::int64_t j = 0; j < std::ssize(flow.surface); ++j) {
                const core::Panel& panel = flow.surface[j];
                const Vec3d v{{flow.velocity(j, 2 * mode), flow.velocity(j, 2 * mode + 1), 0}};
                // The negative area takes away what the panels have already given. Minus the
                // curvature stands for d2X/dx2 + d2X/dy2 and does not turn with the direction, so
                // it is missing from the derivative.
                add(mode, -panel.area(), as<double>(panel.centre),
                    2. * ik * dot(a, v) - double(flow.curvature(j, mode)), 2. * ik * dot(a_t, v));
            }
        }
    }
    // The scale of WDKOCH: sqrt(8 pi k) / S from FFGRN2 times S / (4 pi) is sqrt(k / (2 pi)), and
    // the factor i of the surface terms turns the phase from -pi/4 to pi/4. The results can
    // therefore be added to tU and tV as they are.
    const cplxd far = std::sqrt(wave_.k0 / (2 * std::numbers::pi)) * std::exp(I * (std::numbers::pi / 4));
    return {far * sum[0], far * sum[1]};
}

}  // namespace vizuv
