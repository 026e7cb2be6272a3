// The Green function of panels at any point of the water: RNKINT for one panel in every formulation, FPRNKI for many at
// a time. What is near they integrate alike.
#include "core/influence/influence_field.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "core/hull/panel_integrals.h"
#include "core/hull/panels.h"
#include "core/run_log.h"

namespace core {

namespace {

/// Adds an integral over a panel at the field point, or at its image in a horizontal plane, where the field point
/// itself moves the other way.
void add_integral(const PanelIntegrals& g, bool mirrored, NearTerms& sum) {
    // Only the gradient at the field point is turned. The one at the source point stays minus the
    // gradient at the image, because 1/r depends on the difference of the two points alone.
    const Vec3d turn{{1, 1, mirrored ? -1. : 1.}};
    sum.value += g.source;
    sum.at_source -= g.source_gradient;
    for (int c = 0; c < 3; ++c) {
        sum.at_field[c] += turn[c] * g.source_gradient[c];
        sum.dipole_at_field[c] += turn[c] * g.dipole_gradient[c];
    }
}

/// Integrates the near terms exactly. False where the logarithm can't be integrated.
bool integrate_near(const Panel& panel, const Vec3& p, const Wave& wave, PanelKernels wanted, NearTerms& sum) {
    const Vec3d centre = as<double>(panel.centre);
    const auto near = [&](const Vec3d& at) { return dot(at - centre, at - centre) < double(near_field) * panel.size2; };
    const Vec3d direct = as<double>(p), surface{{direct[0], direct[1], -direct[2]}},
                bottom{{direct[0], direct[1], -2 * double(wave.depth) - direct[2]}};
    // A panel that is far from the point itself is far from its images too, so they need no test.
    // With the point at height -4 and the panel at -1, the vertical distance is 3, and 5 from the
    // surface image. `sum` then keeps its zeros and the code `complete`.
    if (!near(direct)) return true;
    const PanelKernels plain{.dipole_gradient = wanted.dipole_gradient};
    add_integral(GRNSCL(panel, direct, plain), false, sum);
    sum.code = green::no_direct;
    bool valid = true;
    if (near(surface)) {
        PanelIntegrals image = GRNSCL(panel, surface, wanted);
        sum.code = green::wave_part;
        if (wanted.log) {
            const double factor = -2 * double(wave.K);
            // GRNSCL integrates the logarithm over plain lengths, while GRNVEC takes lengths times
            // K. Since ln(K s) = ln K + ln s, the difference is the panel's area times ln K, a
            // constant that the gradient doesn't need.
            image.source += factor * (image.log + panel.area() * std::log(double(wave.K)));
            image.source_gradient += factor * image.log_gradient;
            sum.code = green::no_logarithm;
            valid = image.valid;
        }
        add_integral(image, true, sum);
    }
    if (wave.depth > 0 && near(bottom)) {
        add_integral(GRNSCL(panel, bottom, plain), true, sum);
        sum.code |= green::no_bottom_image;
    }
    return valid;
}

Status no_integral() { return failure(" Error in evaluation of Rankine integrals "); }

Plane plane(ComplexColumn& column) { return {column.re.data(), column.im.data()}; }

}  // namespace

// The near terms come first, because their code tells the Green function what has been integrated
// already; the quadrature then adds the remainder to them. A negative K stands for a rigid free
// surface, where lengths stay unscaled and the logarithm isn't asked for. The derivative along the
// normal is formed last, from the completed source gradient.
Status RNKINT(const Panel& panel, const Vec3& p, const Wave& wave, const GreenDepth& depth,
              const Formulation& formulation, PanelInfluence& result) {
    const bool rigid = wave.K < 0;
    const real scale = rigid ? 1 : wave.K;
    NearTerms near;
    if (!integrate_near(panel, p, wave, {.log = formulation.logarithm && !rigid}, near)) return no_integral();
    result = {cplx(real(near.value)), 0, {}, {}};
    for (int c = 0; c < 3; ++c)
        result.at_field[c] = real(near.at_field[c]), result.at_source[c] = real(near.at_source[c]);

    const PanelPoints points = SYMIMG(panel, formulation.quadrature);
    for (std::size_t q = 0; q < std::size_t(points.n); ++q) {
        const Vec3 d = p - points.point[q];
        const real r = std::hypot(d[0], d[1]), inverse = r > 1e-5f ? 1 / r : 0;
        GreenPoint g{};
        if (rigid) {
            const LimitGreen limit = RNKSLT(r, -p[2], -points.point[q][2], wave.depth, near.code, FreeSurface::wall);
            g.G = limit.G, g.dX = limit.dR, g.dY1 = limit.dY1, g.dY2 = limit.dY2;
        } else {
            g = GRNVEC(depth, scale * r, -scale * p[2], -scale * points.point[q][2], near.code);
        }
        // The value takes one factor K, and a derivative with a plain length takes one more. With
        // K = 0.5 and a quadrature weight of 2, `weight` is 1 and `slope` is 0.5.
        const real weight = scale * points.weight[q], slope = scale * weight;
        const cplx x = slope * inverse * d[0] * g.dX, y = slope * inverse * d[1] * g.dX;
        result.value += weight * g.G;
        result.at_field += Vec3c{{x, y, -slope * g.dY1}};
        result.at_source -= Vec3c{{x, y, slope * g.dY2}};
    }
    const Vec3 n = panel.normal();
    for (int c = 0; c < 3; ++c) result.normal += n[c] * result.at_source[c];
    return {};
}

// K goes into `centres_` and `limit_` here, so an object serves one wave number. The panels, wave
// and depth are kept by reference and have to outlive it.
FieldInfluence::FieldInfluence(const std::vector<Panel>& panels, const Wave& wave, const GreenDepth& depth,
                               PanelKernels wanted)
    : panels_(panels),
      wave_(wave),
      depth_(depth),
      wanted_(wanted),
      centres_(panels, wave.K),
      limit_(centres_.x.size()),
      code_(max_run),
      green_(max_run, wanted.dipole_gradient) {
    for (Array<real>* column : {&X_, &Y_, &cx_, &cy_}) column->resize(max_run);
    for (std::size_t i = 0; i < panels.size(); ++i)
        limit_[std::int64_t(i)] = wave.K * wave.K * near_field * panels[i].size2;
}

// Mirrors the point instead of the panels, so that the same centroids serve each image. The order
// matters: find_near needs the distances, integrate turns its marks into codes, GRNVEC reads
// these, and put_wave_part overwrites the entries before add_near_terms adds to them. `count` may
// not exceed max_run, the length of the work arrays.
Status FieldInfluence::FPRNKI(const Vec3& p, int code, std::int64_t first, int count, const FieldEntries& entries) {
    const Mirror mirror(code);
    const Vec3 seen = mirror(p);  // from the panels themselves
    const real depth = std::max(-wave_.K * p[2], real(0));
    find_directions(count, &centres_.x[first], &centres_.y[first], wave_.K * seen[0], wave_.K * seen[1],
                    1e-5f * wave_.K, X_.data(), cx_.data(), cy_.data());
    find_near(count, X_.data(), &centres_.depth[first], depth, &limit_[first], Y_.data(), code_.data());
    if (!integrate(seen, first, count)) return no_integral();

    const auto run = [count](const auto* values) { return std::span(values, std::size_t(count)); };
    GRNVEC(depth_, {run(X_.data()), run(Y_.data()), run(&centres_.depth[first]), run(code_.data())}, green_);
    put_wave_part(mirror, depth, first, count, entries);
    add_near_terms(mirror, first, entries);
    return {};
}

/// Integrates exactly over the panels that are marked, and puts their codes in place of the marks.
bool FieldInfluence::integrate(const Vec3& p, std::int64_t first, int count) {
    near_.clear();
    std::uint8_t *at = code_.data(), *const end = at + count;
    // Each code replaces its mark and the search goes on behind it, so a code that happens to be 1
    // isn't taken for a mark.
    while ((at = static_cast<std::uint8_t*>(std::memchr(at, 1, std::size_t(end - at))))) {
        NearTerms& near = near_.emplace_back(int(at - code_.data()));
        // This tests the distance again, in double precision and plain lengths. If rounding makes
        // the panel far there, its terms are 0 and its code is `complete`, so the wave part still
        // covers it.
        if (!integrate_near(panels_[first + near.panel], p, wave_, wanted_, near)) return false;
        *at++ = near.code;
    }
    return true;
}

// Null planes are skipped, but source[1] also answers for source[2], and dipole[1] for all three
// components of its gradient, so these have to be given together.
void FieldInfluence::put_wave_part(const Mirror& mirror, real depth, std::int64_t first, int count,
                                   const FieldEntries& entries) {
    const real* weight = &centres_.weight[first];
    const real *nx = &centres_.n[0][first], *ny = &centres_.n[1][first], *nz = &centres_.n[2][first];
    const Plane dX = plane(green_.dX);
    const auto& [source, dipole, source_z] = entries;
    if (source[0].re) put_scaled(count, weight, 1 / wave_.K, plane(green_.G), false, source[0]);
    if (source[1].re) {
        // cx and cy point from the field point to the panel, so a step of the field point along
        // them shortens X: hence the minus. The mirror's sign turns the slope back to the
        // unmirrored point.
        put_scaled(count, cx_.data(), weight, -mirror.x, dX, false, source[1]);
        put_scaled(count, cy_.data(), weight, -mirror.y, dX, false, source[2]);
        if (source[3].re) put_scaled(count, weight, -1, plane(green_.dY1), false, source[3]);
    }
    if (source_z.re) put_scaled(count, weight, -1, plane(green_.dY2), false, source_z);
    const Slopes slopes{dX, plane(green_.dY2), cx_.data(), cy_.data()};
    if (dipole[0].re) slope_along(count, slopes, nx, ny, nz, false, dipole[0]);
    if (dipole[1].re) {
        const Curvature curvature{
            dX,        plane(green_.dXdY1), plane(green_.dXdY2), plane(green_.dY1dY1),   plane(green_.dY1dY2),
            X_.data(), cx_.data(),          cy_.data(),          &centres_.depth[first], depth};
        // One more derivative takes one more K, along with the mirror's signs: for K = 0.2 and
        // mirror.x = -1 the x component is multiplied by -0.2.
        slope_gradient(count, curvature, nx, ny, nz, mirror(Vec3{{wave_.K, wave_.K, wave_.K}}),
                       {dipole[1], dipole[2], dipole[3]});
    }
}

void FieldInfluence::add_near_terms(const Mirror& mirror, std::int64_t first, const FieldEntries& entries) {
    const auto add = [](const Plane& to, int panel, double value) {
        if (to.re) to.re[panel] += real(value);
    };
    for (const NearTerms& near : near_) {
        const Vec3d normal = as<double>(panels_[first + near.panel].normal());
        add(entries.source[0], near.panel, near.value);
        add(entries.dipole[0], near.panel, dot(normal, near.at_source));
        add(entries.source_z, near.panel, near.at_source[2]);
        // These gradients belong to the mirrored point and need its signs. `at_source` belongs to
        // the panel, which wasn't mirrored, and goes in unchanged.
        const Vec3d source = mirror(near.at_field), dipole = mirror(near.dipole_at_field);
        for (int c = 0; c < 3; ++c) {
            add(entries.source[c + 1], near.panel, source[c]);
            add(entries.dipole[c + 1], near.panel, dipole[c]);
        }
    }
}

}  // namespace core
