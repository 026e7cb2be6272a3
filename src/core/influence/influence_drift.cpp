/*
 * Provides two influences that go beyond the plain Green function: its change with the wave
 * number, and its second vertical derivative on the free surface. FrequencySlopes evaluates the
 * wave part at two wave numbers close to K, divides the differences by the step and combines them
 * into eight planes; prepare must run before RNKFIN. SurfacePointInfluence gets the second
 * derivative from the surface condition, integrals of 1/r and a separate term for the sea bed.
 * Runs must not exceed FieldInfluence::max_run panels, for which the work arrays are sized.
 */
#include "core/influence/influence_drift.h"

#include <algorithm>
#include <cmath>

#include "core/influence/influence.h"
#include "core/run_log.h"

namespace core {
namespace {

/// Distances up to which the wider step is taken, times K. Beyond it the phase changes too much.
constexpr real near_waves = 10;
// Steps to either side of K, as shares of it, for near and for distant sources. They shift a phase
// K R by the share times K R: at K R = 10 by 0.05 with the wider step and 0.01 with the narrower.
// The wider one loses fewer digits in the subtraction.
constexpr std::array<real, 2> relative_step{0.005f, 0.001f};

}  // namespace

FrequencySlopes::Sources::Sources(std::int64_t size)
    : x(size), y(size), depth(size), nx(size), ny(size), nz(size), weight(size) {}

void FrequencySlopes::Sources::set(std::int64_t at, const Panel& panel, const Vec3& point, real area) {
    // The normal is stored times the area, so terms that contain it must not be multiplied by
    // `weight` again.
    const Vec3 n = area * panel.normal();
    x[at] = point[0], y[at] = point[1], depth[at] = std::max(-point[2], real(0));
    nx[at] = n[0], ny[at] = n[1], nz[at] = n[2], weight[at] = area;
}

// All panels of a run may be near, and each then takes four points, hence four times max_run.
// near_ holds eight complex planes as 16 real columns.
FrequencySlopes::FrequencySlopes(const std::vector<Panel>& panels, const Wave& wave)
    : panels_(panels),
      wave_(wave),
      centres_(std::int64_t(panels.size())),
      gauss_(4 * FieldInfluence::max_run),
      green_{GreenValues(gauss_.x.size(), true), GreenValues(gauss_.x.size(), true)},
      near_(gauss_.x.size(), 16) {
    for (Array<real>* column : {&R_, &cx_, &cy_, &X_, &Y1_, &Y2_}) column->resize(gauss_.x.size());
    for (ComplexColumn& column : slope_) column.re.resize(gauss_.x.size()), column.im.resize(gauss_.x.size());
    code_.resize(gauss_.x.size());
    // The images of the source in surface and sea bed don't depend on K.
    std::ranges::fill(code_, std::uint8_t(green::wave_part + green::no_bottom_image));
    for (std::size_t i = 0; i < panels.size(); ++i)
        centres_.set(std::int64_t(i), panels[i], panels[i].centre, panels[i].area());
}

Status FrequencySlopes::prepare() {
    for (std::size_t s = 0; s < 2; ++s)
        for (std::size_t side = 0; side < 2; ++side) {
            real& K = steps_[s].K[side];
            // HGRN98 depends on K times the depth, so each side of each step is prepared on its
            // own. With K = 0.2 and a depth of 10 the wider step gives 1.99 and 2.01.
            K = wave_.K * (1 + (side == 0 ? -relative_step[s] : relative_step[s]));
            if (!wave_.deep() && !HGRN98(K * wave_.depth, steps_[s].depth[side]).done())
                return failure("Error return in HGRN98: depth HBOT is illegal ");
        }
    return {};
}

/// The difference over a step; with `far` only for distant sources.
void FrequencySlopes::take_difference(const Step& step, const Sources& from, std::int64_t first, int count,
                                      const Vec3& p, bool far) {
    const real depth = std::max(-p[2], real(0)), width = 1 / (step.K[1] - step.K[0]);
    for (std::size_t side = 0; side < 2; ++side) {
        const real K = step.K[side];
        for (int j = 0; j < count; ++j) X_[j] = K * R_[j], Y1_[j] = K * depth, Y2_[j] = K * from.depth[first + j];
        const auto run = [count](const auto& values) { return std::span(values.data(), std::size_t(count)); };
        GRNVEC(step.depth[side], {run(X_), run(Y1_), run(Y2_), run(code_)}, green_[side]);
    }
    const auto subtract = [&](std::size_t to, ComplexColumn GreenValues::*value, int power, real sign) {
        // GRNVEC works with lengths times K, so G needs one power of K and each derivative one
        // more. The power belongs inside the difference, as it changes with K too: G = 1 on both
        // sides gives a slope of 1, not 0.
        const real a = sign * width * std::pow(step.K[0], real(power)),
                   b = sign * width * std::pow(step.K[1], real(power));
        const auto part = [&](const Array<real>& low, const Array<real>& high, Array<real>& result) {
            for (int j = 0; j < count; ++j)
                if (!far || wave_.K * R_[j] > near_waves) result[j] = b * high[j] - a * low[j];
        };
        const ComplexColumn &low = green_[0].*value, &high = green_[1].*value;
        part(low.re, high.re, slope_[to].re), part(low.im, high.im, slope_[to].im);
    };
    subtract(0, &GreenValues::G, 1, 1);
    subtract(1, &GreenValues::dX, 2, 1);
    // Depth grows downward and z upward, so a single vertical derivative changes its sign; the
    // double one below keeps it.
    subtract(2, &GreenValues::dY2, 2, -1);
    subtract(3, &GreenValues::dXdY2, 3, -1);
    subtract(4, &GreenValues::dY1dY1, 3, 1);
}

/// False where source and point fall together in the surface, seen from the size of the source's panel. Beside long
/// waves all distances are small, and do no harm.
bool FrequencySlopes::evaluate(const Sources& from, std::int64_t first, int count, const Vec3& p,
                               std::span<const Plane> to) {
    find_directions(count, &from.x[first], &from.y[first], p[0], p[1], 1e-5f, R_.data(), cx_.data(), cy_.data());
    bool near = false, far = false, apart = true;
    for (int j = 0; j < count; ++j) {
        // Z is the sum of both depths, so the distance is that to the source's image above the
        // surface. For a panel of area 4 it must exceed 0.002.
        const real Z = from.depth[first + j] - std::min(p[2], real(0));
        (wave_.K * R_[j] > near_waves ? far : near) = true;
        apart = apart && R_[j] * R_[j] + Z * Z > 1e-6f * from.weight[first + j];
    }
    if (!apart) return false;
    // The wider step fills the whole run, then the narrower one replaces the distant sources
    // alone. In the reverse order their values would be overwritten.
    if (near) take_difference(steps_[0], from, first, count, p, false);
    if (far) take_difference(steps_[1], from, first, count, p, true);

    // With c the direction to the source, a slope dR is -c along x and y at the point and c.n along the normal. The
    // second derivative with R follows from Laplace's equation. One part of the complex numbers at a time; -2i times a
    // number has its parts exchanged.
    const real K = wave_.K;
    const real *x = &from.x[first], *y = &from.y[first], *nx = &from.nx[first], *ny = &from.ny[first],
               *nz = &from.nz[first], *weight = &from.weight[first], *cx = cx_.data(), *cy = cy_.data(), *R = R_.data();
    for (const bool imaginary : {false, true}) {
        const auto slope = [&](std::size_t k) { return imaginary ? slope_[k].im.data() : slope_[k].re.data(); };
        const real *D = slope(0), *dR = slope(1), *dz = slope(2), *dRdz = slope(3), *dzdz = slope(4);
        const auto plane = [&](std::size_t k, bool turned) { return imaginary != turned ? to[k].im : to[k].re; };
        real *A1 = plane(0, true), *A2 = plane(1, true), *A3 = plane(2, true), *A4 = plane(3, true),
             *A5 = plane(4, true), *A6 = plane(5, true), *A7 = plane(6, false), *A8 = plane(7, false);
        // -2i (a + ib) is 2b - 2ia: the real pass writes to the imaginary plane with -2, the other
        // pass to the real plane with 2. So 3 + 4i becomes 8 - 6i.
        const real f = imaginary ? 2 : -2;
#pragma GCC ivdep
        for (int j = 0; j < count; ++j) {
            const real along = cx[j] * nx[j] + cy[j] * ny[j];
            // Straight above the source dR / R would be 0 / 0. There both horizontal second
            // derivatives are equal, and Laplace's equation makes each minus half the vertical
            // one.
            const real over_R = R[j] > 1e-3f * (from.depth[first + j] - p[2]) ? dR[j] / R[j] : -0.5f * dzdz[j];
            const real radial = (2 * over_R + dzdz[j]) * along - dRdz[j] * nz[j];
            const real gx = -cx[j] * dR[j] * weight[j], gy = -cy[j] * dR[j] * weight[j];
            const real hx = cx[j] * radial - over_R * nx[j], hy = cy[j] * radial - over_R * ny[j];
            const real slope_x = -cx[j] * dR[j], slope_y = -cy[j] * dR[j];
            A1[j] = f * gx, A2[j] = f * gy;
            A3[j] = f * K * (x[j] * gy - y[j] * gx);
            A4[j] = f * hx, A5[j] = f * hy;
            // By the product rule the normal derivative also acts on x and y, which are those of
            // the source. nx and ny contain the area, so slope_x and slope_y go without it.
            A6[j] = f * K * (nx[j] * slope_y - ny[j] * slope_x + x[j] * hy - y[j] * hx);
            A7[j] = D[j] * weight[j];
            A8[j] = dR[j] * along + dz[j] * nz[j];
        }
    }
    return true;
}

Status FrequencySlopes::RNKFIN(const Vec3& p, std::int64_t first, int count, std::span<const Plane> to) {
    const auto too_close = [] { return failure("REGPAR: XX+Y*Y TOO SMALL"); };
    std::vector<int> near;
    for (int j = 0; j < count; ++j) {
        const Panel& panel = panels_[first + j];
        // Measured to the mirror image of the point, as in evaluate. Panels closer than three
        // times the root of size2 get four points in place of their centre.
        const Vec3 d = panel.centre - Vec3{{p[0], p[1], -p[2]}};
        if (!(dot(d, d) < 9 * panel.size2)) continue;
        // Points are packed by the place in `near`: if panels 2 and 7 are near, those of panel 7
        // are 4 to 7.
        for (std::size_t q = 0; q < 4; ++q)
            gauss_.set(4 * std::ssize(near) + std::int64_t(q), panel, panel.gauss_point[q], panel.gauss_weight[q]);
        near.push_back(j);
    }
    std::array<Plane, 8> at_gauss;
    for (std::size_t k = 0; k < 8; ++k)
        at_gauss[k] = {&near_(0, std::int64_t(2 * k)), &near_(0, std::int64_t(2 * k + 1))};
    // Covers the near panels too, whose values are replaced below. A point too close to the image
    // of a centre therefore fails here, before the finer points are tried.
    if (!evaluate(centres_, first, count, p, to)) return too_close();
    if (near.empty()) return {};
    if (!evaluate(gauss_, 0, 4 * int(near.size()), p, at_gauss)) return too_close();
    for (std::size_t k = 0; k < 8; ++k)
        for (std::size_t i = 0; i < near.size(); ++i) {
            const real *re = at_gauss[k].re + 4 * i, *im = at_gauss[k].im + 4 * i;
            // The Gauss weights are already in the values, so a plain sum is the integral.
            to[k].re[near[i]] = re[0] + re[1] + re[2] + re[3];
            to[k].im[near[i]] = im[0] + im[1] + im[2] + im[3];
        }
    return {};
}

// On the free surface ------------------------------------------------------------------------------------------------

SurfacePointInfluence::SurfacePointInfluence(const std::vector<Panel>& panels, const Wave& wave,
                                             const GreenDepth& depth)
    : panels_(panels),
      wave_(wave),
      depth_(depth),
      deep_wave_{wave.period, wave.K, wave.K, -1},
      whole_(panels, wave, depth, {.log = true}),
      deep_whole_(panels, deep_wave_, deep_, {.log = true}),
      bed_(wave.deep() ? 0 : FieldInfluence::max_run, true),
      open_(wave.deep() ? 0 : FieldInfluence::max_run, true) {
    // In deep water all that follows stays empty, and add_bed has no points to go through.
    if (wave.deep()) return;
    constexpr std::int64_t run = FieldInfluence::max_run;
    for (std::size_t q = 0; q < 4; ++q) gauss_.emplace_back(panels, wave.K, true, q);
    deep_values_.resize(2 * run);
    for (Array<real>* column : {&X_, &cx_, &cy_, &Y1_}) column->resize(run);
    code_.resize(run);
    std::ranges::fill(code_, green::no_logarithm);
}

/// Adds to second vertical derivatives what the sea bed does to them. It is smooth, so four points of a panel tell it.
void SurfacePointInfluence::add_bed(const Vec3& p, std::int64_t first, int count, Plane to) {
    const auto run = [count](const auto* values) { return std::span(values, std::size_t(count)); };
    for (const SourcePoints& at : gauss_) {
        find_directions(count, &at.x[first], &at.y[first], wave_.K * p[0], wave_.K * p[1], 0, X_.data(), cx_.data(),
                        cy_.data());
        const GreenPairs pairs{run(X_.data()), run(Y1_.data()), run(&at.depth[first]), run(code_.data())};
        GRNVEC(depth_, pairs, bed_);
        // The same pairs without a sea bed: in the difference only the effect of the bed is left.
        GRNVEC(deep_, pairs, open_);
        const auto add = [&](const Array<real>& bed, const Array<real>& open, real* values) {
            for (int j = 0; j < count; ++j) values[j] += wave_.K * at.weight[first + j] * (bed[j] - open[j]);
        };
        add(bed_.dY1dY1.re, open_.dY1dY1.re, to.re);
        add(bed_.dY1dY1.im, open_.dY1dY1.im, to.im);
    }
}

/// In deep water dG/dz = K G at the surface gives the second derivative as
///     K^2 G + 2 (d2/dz2 - K d/dz) 1/r.
/// What a sea bed adds to it is smooth.
Status SurfacePointInfluence::FSGRNI(const Vec3& p, std::int64_t first, int count, std::span<const Plane> to) {
    FieldEntries entries;
    entries.source[0] = to[0], entries.dipole[0] = to[1];
    if (const Status status = whole_.FPRNKI(p, hull_itself, first, count, entries); !status.done()) return status;
    Plane deep = to[0];
    if (!wave_.deep()) {
        // to[0] contains the effect of the bed, but the formula holds for deep water, so G is
        // evaluated again without a bottom. Real parts fill the first half of the array, imaginary
        // parts the second.
        deep = {deep_values_.data(), deep_values_.data() + FieldInfluence::max_run};
        FieldEntries value;
        value.source[0] = deep;
        if (const Status status = deep_whole_.FPRNKI(p, hull_itself, first, count, value); !status.done())
            return status;
    }
    const double K = wave_.K;
    for (int j = 0; j < count; ++j) {
        const Panel& panel = panels_[first + j];
        const Vec3d d = as<double>(Vec3{{p[0], p[1], 0}} - panel.centre);
        const double r2 = dot(d, d);
        double rise, bend;  // first and second vertical derivative of the integral of 1/r
        if (r2 < double(near_field) * panel.size2) {
            // The exact slopes just above and below the surface give the first derivative as their
            // mean and the second as their difference over the distance. With size2 = 4 this
            // applies up to a distance of 20, with a step of 0.004.
            const double step = 0.002 * std::sqrt(double(panel.size2));
            const double up = GRNSCL(panel, {{p[0], p[1], step}}).source_gradient[2],
                         down = GRNSCL(panel, {{p[0], p[1], -step}}).source_gradient[2];
            rise = (up + down) / 2, bend = (up - down) / (2 * step);
        } else {
            // The panel counts as a point source. For area 1 and a centre 2 straight below,
            // over_r3 is 1/8, rise -1/4 and bend 1/4.
            const double over_r3 = panel.area() / (r2 * std::sqrt(r2));
            rise = -d[2] * over_r3, bend = (3 * d[2] * d[2] / r2 - 1) * over_r3;
        }
        // dG/dz - K G vanishes on the surface and is odd across it, so its slope there is twice
        // that of the 1/r part. This part is real and doesn't appear in the imaginary line.
        to[2].re[j] = real(K * K) * deep.re[j] + real(2 * (bend - K * rise));
        to[2].im[j] = real(K * K) * deep.im[j];
    }
    // Adds to what the loop has assigned, so it has to come after it.
    add_bed(p, first, count, to[2]);
    return {};
}

}  // namespace core
