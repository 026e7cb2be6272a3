#include "vizuv/farfield/drift_waves.h"

#include <cmath>
#include <numbers>

#include "core/hull/panels.h"
#include "core/hull/symmetry.h"

namespace vizuv {

namespace {

constexpr cplxd I{0, 1};

/// The Green function far away towards a direction, and its derivatives: n along the normal of the source, t with the
/// direction, v with the deep-water wave number.
struct FarGreen {
    cplxd G, n, t, v, nt, nv, tt, ntt, tv, ntv;
    Vec3cd gradient, gradient_t;
};

/// c and s are those of the direction, `f` the factors over the depth at `p`. On the free surface, where no normal is
/// asked for, this is FFGRN1.
FarGreen FFGRN2(double k, const core::Dispersion& d, double c, double s, const Vec3d& p, const core::DepthFactors& f,
                const Vec3d& n) {
    const double R = d.first, u = p[0] * c + p[1] * s, v = p[1] * c - p[0] * s;
    const double along = n[0] * c + n[1] * s, across = n[1] * c - n[0] * s;
    const cplxd wave = std::sqrt(8 * std::numbers::pi * k) / R * std::exp(I * (k * u - std::numbers::pi / 4));
    const cplxd steps = -d.second / R + I * u;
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
    g.v = G_k / R, g.nv = n_k / R;
    g.tv = I * v * (g.G + k * G_k) / R;
    g.ntv = I * (across * (g.G + k * G_k) + v * (g.n + k * n_k)) / R;
    g.gradient = {{I * k * c * g.G, I * k * s * g.G, z}};
    g.gradient_t = {{I * k * c * g.t - g.gradient[1], I * k * s * g.t + g.gradient[0], I * k * v * z}};
    return g;
}

template <class Values>
cplxd carried(const Matrix<real>& velocity, std::int64_t row, int mode, int components, const Values& gradient) {
    cplxd sum;
    for (int x = 0; x < components; ++x) sum += double(velocity(row, components * mode + x)) * gradient[x];
    return sum;
}

}  // namespace

DriftWaves::DriftWaves(const core::PotentialRun& model, const core::Wave& wave, const core::PeriodSolutions& period)
    : model_(model),
      wave_(wave),
      period_(period),
      dispersion_(core::DEPFAC(wave.k0, wave.depth)),
      partner_(core::WDDSYM(model.plan).parts()) {
    const auto add = [&](const std::vector<core::Panel>& panels, bool surface, std::vector<Point>& points) {
        for (std::size_t j = 0; j < panels.size(); ++j) {
            const core::PanelPoints at = core::SYMIMG(panels[j], model.iquad == 1);
            for (std::size_t q = 0; q < std::size_t(at.n); ++q) {
                Point& point = points.emplace_back();
                point.panel = std::int64_t(j), point.at = as<double>(at.point[q]), point.weight = at.weight[q];
                point.depth = core::INCWV2(at.point[q][2], wave.depth, wave.k0);
                for (std::size_t m = 0; m < 6 && !surface; ++m) {
                    const real n = model.normals(std::int64_t(m), point.panel);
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
    const core::DriftFlow& flow = model_.drift;
    const std::int64_t headings = sums.diffraction.cols();
    for (const Point& point : surface_)
        for (const int code : model_.plan.images) {
            const core::Mirror mirror(code);
            const FarGreen g =
                FFGRN2(wave_.k0, dispersion_, mirror.x * cosine, mirror.y * sine, point.at, point.depth, {});
            const std::int64_t j = point.panel;
            const auto value = [&](int mode, const Vec3cd& gradient, cplxd G) {
                return point.weight *
                       (2. * carried(flow.velocity, j, mode, 2, gradient) - double(flow.curvature(j, mode)) * G);
            };
            const std::array<cplxd, 5> A{I * value(0, g.gradient, g.G), I * value(1, g.gradient, g.G),
                                         I * double(wave_.K) * value(2, g.gradient, g.G),
                                         I * value(0, g.gradient_t, g.t), I * value(1, g.gradient_t, g.t)};
            constexpr std::array<std::size_t, 5> partner{0, 1, 2, 1, 0};
            for (std::size_t k = 0; k < model_.plan.parts.size(); ++k)
                for (std::size_t m = 0; m < 5; ++m) {
                    const int type = model_.plan.parts[partner_[partner[m]][k]].type;
                    const cplxd T = double(core::image_sign(type, code)) * A[m];
                    if (sums.radiation.cols() > 0)
                        for (const int mode : model_.plan.parts[k].modes) {
                            const int s = model_.plan.solution[mode];
                            sums.radiation(5 + std::int64_t(m), s) +=
                                T * cplxd(period_.drift.radiation_surface.from_potentials(j, s));
                        }
                    for (std::int64_t h = 0; h < headings; ++h)
                        sums.diffraction(8 + std::int64_t(m), h) +=
                            T *
                            cplxd(period_.drift.diffraction_surface.from_potentials(j, h + std::int64_t(k) * headings));
                }
        }
}

/// What all solutions of a symmetry part share at a point of the hull and its image: the far field of a source there,
/// carried along by the steady flow, and the signs of the part's images.
struct DriftWaves::HullTerms {
    FarGreen g;
    /// The gradient of g along the flows of the drift modes. Ut and Vt: differentiated by the direction.
    cplxd U, V, O, Ut, Vt;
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
            const auto along = [&](int mode, const Vec3cd& gradient) {
                return I * carried(flow.hull_velocity, point.panel, mode, 3, gradient);
            };
            HullTerms terms{.g = g,
                            .U = along(0, g.gradient) / K,
                            .V = along(1, g.gradient) / K,
                            .O = along(2, g.gradient),
                            .Ut = along(0, g.gradient_t) / K,
                            .Vt = along(1, g.gradient_t) / K,
                            .c = c,
                            .s = s};
            for (std::size_t part = 0; part < model_.plan.parts.size(); ++part) {
                const auto sign = [&](int of) {
                    return point.weight * double(core::image_sign(model_.plan.parts[of].type, code));
                };
                terms.own = sign(int(part)), terms.x = sign(partner_[0][part]), terms.y = sign(partner_[1][part]),
                terms.xy = sign(partner_[2][part]);
                if (sums.radiation.cols() > 0) add_radiation(terms, point, part, sums);
                add_diffraction(terms, point, part, sums);
            }
        }
}

void DriftWaves::add_radiation(const HullTerms& t, const Point& point, std::size_t part, FarFieldSums& sums) const {
    const double K = wave_.K, k2 = 2 * double(wave_.k0);
    const core::PotentialChanges& changes = period_.drift.radiation;
    const FarGreen& g = t.g;
    for (const int mode : model_.plan.parts[part].modes) {
        const int column = model_.plan.solution[mode];
        const double n = point.normal[mode];
        const auto at = [&](const Matrix<cplx>& m) { return cplxd(m(point.panel, column)); };
        const cplxd P1 = at(period_.radiation.potential), P2 = at(changes.K);
        const cplxd Y1 = at(changes.moving[0]) - k2 * t.c * P2, Y2 = at(changes.moving[1]) - k2 * t.s * P2,
                    P5 = at(changes.moving[2]);
        cplxd* H = &sums.radiation(0, column);
        H[0] += t.own * (n * g.G - g.n * P1);
        H[1] += t.xy * (n * g.t - g.nt * P1);
        H[2] += t.own * (n * g.tt - g.ntt * P1);
        H[3] += t.own * (n * g.v - g.nv * P1 - g.n * P2);
        H[4] += t.xy * (n * g.tv - g.ntv * P1 - g.nt * P2);
        H[5] += t.x * (n * t.U - g.n * Y1);
        H[6] += t.y * (n * t.V - g.n * Y2);
        H[7] += t.xy * (n * t.O - g.n * P5 + 2. * I * K * g.nt * P2);
        H[8] += t.y * (n * t.Ut - g.nt * Y1 - k2 * t.s * g.n * P2);
        H[9] += t.x * (n * t.Vt - g.nt * Y2 + k2 * t.c * g.n * P2);
    }
}

void DriftWaves::add_diffraction(const HullTerms& t, const Point& point, std::size_t part, FarFieldSums& sums) const {
    const double K = wave_.K, k2 = 2 * double(wave_.k0);
    const core::DriftSolutions& drift = period_.drift;
    const core::PotentialChanges& changes = drift.diffraction;
    const FarGreen& g = t.g;
    const std::int64_t headings = sums.diffraction.cols();
    for (std::int64_t h = 0; h < headings; ++h) {
        const auto at = [&](const Matrix<cplx>& m, int of) { return cplxd(m(point.panel, h + of * headings)); };
        const int l = int(part);
        const cplxd Q1 = at(period_.diffraction.potential, l), Q2 = at(drift.turned.potential, l),
                    Q3 = at(changes.K, l), Q4 = at(drift.turned_K, l), Q3x = at(changes.K, partner_[0][part]),
                    Q3y = at(changes.K, partner_[1][part]), Q3xy = at(changes.K, partner_[2][part]);
        const core::Heading& heading = model_.headings[h];
        const cplxd X1 = at(changes.moving[0], l) + k2 * double(heading.cosine) * Q3 - k2 * t.c * Q3x,
                    X2 = at(changes.moving[1], l) + k2 * double(heading.sine) * Q3 - k2 * t.s * Q3y,
                    X3 = at(changes.moving[2], l) - 2. * I * K * Q4;
        cplxd* A = &sums.diffraction(0, h);
        A[0] -= t.own * g.n * Q1;
        A[1] -= t.xy * g.nt * Q1;
        A[2] -= t.own * g.n * Q2;
        A[3] -= t.own * g.ntt * Q1;
        A[4] -= t.xy * g.nt * Q2;
        A[5] -= t.own * (g.n * Q3 + g.nv * Q1);
        A[6] -= t.xy * (g.nt * Q3 + g.ntv * Q1);
        A[7] -= t.own * (g.n * Q4 + g.nv * Q2);
        A[8] -= t.own * g.n * X1;
        A[9] -= t.own * g.n * X2;
        A[10] -= t.own * (g.n * X3 - 2. * I * K * g.nt * Q3xy);
        A[11] -= t.xy * (k2 * t.s * g.n * Q3x + g.nt * X1);
        A[12] -= t.xy * (g.nt * X2 - k2 * t.c * g.n * Q3y);
    }
}

FarFieldSums DriftWaves::sums(double cosine, double sine, bool radiation_alone) const {
    FarFieldSums all{
        Matrix<cplxd>(10, model_.radiation() ? model_.plan.solutions() : 0),
        Matrix<cplxd>(13, radiation_alone || !model_.diffraction() ? 0 : std::int64_t(model_.headings.size()))};
    WDFAR1(cosine, sine, all);
    WDFAR2(cosine, sine, all);
    return all;
}

Matrix<cplxd> DriftWaves::WDKOCH(double cosine, double sine, const DriftValues& motions) const {
    const FarFieldSums all = sums(cosine, sine);
    const std::int64_t headings = motions.value.cols();
    Matrix<cplxd> result(13, headings);
    const double K = wave_.K, k = wave_.k0, R = dispersion_.first, R2 = dispersion_.second,
                 whole = 4 * std::numbers::pi;
    for (std::int64_t h = 0; h < headings; ++h) {
        cplxd* A = &result(0, h);
        for (std::int64_t m = 0; m < 13 && h < all.diffraction.cols(); ++m) A[m] = all.diffraction(m, h);
        const bool waves = model_.diffraction();
        const double c = waves ? model_.headings[h].cosine : 0, s = waves ? model_.headings[h].sine : 0;
        for (std::int64_t column = 0; column < all.radiation.cols(); ++column) {
            const cplxd *H = &all.radiation(0, column), *F = H + 5;
            const cplxd x(motions.value(column, h)), turned(motions.heading(column, h));
            const cplxd a = K * x, b = K * turned, d1 = K * cplxd(motions.moving[0](column, h)) - k * c * x,
                        d2 = K * cplxd(motions.moving[1](column, h)) - k * s * x,
                        d3 = cplxd(motions.moving[2](column, h)) + I * turned;
            A[0] += H[0] * a, A[1] += H[1] * a, A[2] += H[0] * b, A[3] += H[2] * a, A[4] += H[1] * b;
            A[5] += H[3] * a, A[6] += H[4] * a, A[7] += H[3] * b;
            A[8] += F[0] * a + H[0] * d1, A[9] += F[1] * a + H[0] * d2;
            A[10] += K * (F[2] * x + H[0] * d3);
            A[11] += F[3] * a + H[1] * d1, A[12] += F[4] * a + H[1] * d2;
        }
        for (int m = 0; m < 5; ++m) A[m] /= whole;
        for (int m = 0; m < 3; ++m) A[5 + m] = R2 / R * A[m] + 2 * R * A[5 + m] / whole;
        for (int m = 8; m < 13; ++m) A[m] *= R / whole;
    }
    return result;
}

}  // namespace vizuv
