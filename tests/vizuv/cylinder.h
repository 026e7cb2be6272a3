// A vertical cylinder that stands on the bottom, in waves: the solution of MacCamy and Fuchs.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

#include "core/hull/panels.h"
#include "core/hull/symmetry.h"
#include "core/potential_run.h"
#include "vizuv/results.h"

namespace vizuv {

/// Derivative of the Hankel function of the second kind: with the time factor exp(i w t) its waves run outwards.
inline std::complex<double> hankel_slope(int m, double x) {
    // Order 0 has a case of its own because the recurrence would ask for order -1, which the
    // standard functions don't take. x must be above 0, where the Neumann function is finite.
    const auto slope = [&](auto bessel) {
        return m == 0 ? -bessel(1, x) : 0.5 * (bessel(m - 1, x) - bessel(m + 1, x));
    };
    // The second kind is J - iY, so the Neumann part enters with a minus.
    return {slope([](double n, double at) { return std::cyl_bessel_j(n, at); }),
            -slope([](double n, double at) { return std::cyl_neumann(n, at); })};
}

// Loads along the waves on a cylinder of radius 1, by wave number and depth: density, gravity and amplitude are 1.

inline double cylinder_force(double k, double depth) {
    // Only the term of order 1 pushes along the waves; the others cancel around the circle.
    return 4 * std::tanh(k * depth) / (k * k * std::abs(hankel_slope(1, k)));
}

/// The mean drift force.
inline double cylinder_drift(double k, double depth) {
    constexpr double pi = std::numbers::pi;
    double sum = 0;
    for (int m = 0; m < 20; ++m)
        sum += std::pow(1 - m * (m + 1) / (k * k), 2) / std::norm(hankel_slope(m, k) * hankel_slope(m + 1, k));
    // The factor with sinh falls from 2 in shallow water to 1 in deep water.
    return 4 / (pi * pi * k * k * k) * (1 + 2 * k * depth / std::sinh(2 * k * depth)) * sum;
}

/// Panels, and the potential on them. Depth and radius are the same; all other lengths are given in these.
struct Cylinder {
    core::PotentialRun model;
    core::PeriodSolutions solutions;
    BodyFlow flow;

    /// `quarter`: with both planes of symmetry, which asks for a centre at the origin.
    Cylinder(bool quarter, Vec3 centre, const std::vector<core::Heading>& headings, real k0, real radius = 1)
        : centre_(centre), radius_(radius) {
        model.isx = model.isy = quarter;
        model.irad = -1;
        model.idiff = 1;
        model.isor = 1;
        model.depth = radius;
        model.headings = headings;
        // K follows from k0 by the dispersion relation at a depth of one radius: k0 = 1 and radius
        // 2 give K = 0.381 and a wave number of 0.5.
        model.waves = {{.period = 1, .K = k0 * std::tanh(k0) / radius, .k0 = k0 / radius, .depth = radius}};
        const int unsolved[6] = {};
        model.plan = core::SYMSET(model.isx, model.isy, unsolved, true);
        // The panels must come before the solution, which is evaluated at their centres. Both
        // steps use what is set above.
        add_panels(quarter ? 1 : 4);
        set_solution();
    }

    const core::Wave& wave() const { return model.waves[0]; }

private:
    /// Rows crowd at the surface, whose elevation is that of the panels below it.
    void add_panels(int quadrants) {
        constexpr int across = 16, down = 16;
        core::Body body;
        for (int i = 0; i < quadrants * across; ++i)
            for (int k = 0; k < down; ++k) {
                // The cube makes rows thin at the top: row 1 lies at 1/4096 of the depth, row 8 at
                // 1/8 and row 16 on the bottom.
                const auto vertex = [&](int column, int row) {
                    const double t = std::numbers::pi / 2 * column / across;
                    return radius_ * (centre_ + Vec3{{real(std::cos(t)), real(std::sin(t)),
                                                      -real(row * row * row) / (down * down * down)}});
                };
                // The index is taken before the panel is added, so it is that of the panel to
                // come. Side 3, counted from 0, joins the last vertex to the first, both at the
                // surface for k = 0.
                if (k == 0) body.waterline.push_back({int(model.panels.size()), 3});
                const auto check =
                    core::PANGEO({vertex(i, k), vertex(i, k + 1), vertex(i + 1, k + 1), vertex(i + 1, k)},
                                 core::PanelSize::diagonal, model.panels.emplace_back());
                EXPECT_FALSE(check.rejected());
            }
        body.panels = body.hull_panels = int(model.panels.size());
        model.bodies = {body};
        model.normals.resize(6, body.panels);
        model.restoring.resize(6, 6);
        for (std::int64_t j = 0; j < body.panels; ++j) {
            const core::Panel& p = model.panels[j];
            // Moments are about the global origin, not the cylinder's axis, so a shifted centre
            // changes them.
            const Vec3 n = p.normal(), arm = cross(p.centre, n);
            for (int i = 0; i < 3; ++i) model.normals(i, j) = n[i], model.normals(i + 3, j) = arm[i];
        }
    }

    struct Point {
        std::complex<double> potential, x, y, z;
    };
    // Holds on the cylinder's surface only: the distance from the axis isn't used, so a panel
    // centre slightly inside the circle gets the value at the same angle on it.
    Point at(const core::Heading& heading, const Vec3& place) const {
        using namespace std::complex_literals;
        constexpr double pi = std::numbers::pi;
        const Vec3 p = (1 / radius_) * place;
        const double k = wave().k0 * radius_, beta = heading.degrees * pi / 180,
                     t = std::atan2(p[1] - centre_[1], p[0] - centre_[0]);
        // Starts with the phase of the incoming wave at the axis; each pass multiplies it by -i,
        // which gives (-i)^m.
        std::complex<double> sum = 0, around = 0,
                             turn = std::exp(-1i * k * (centre_[0] * std::cos(beta) + centre_[1] * std::sin(beta)));
        for (int m = 0; m < 20; ++m) {
            // The Wronskian has joined incoming and scattered wave into one fraction, which is
            // possible only at the radius itself.
            const std::complex<double> term = (m == 0 ? 1. : 2.) * turn * -2i / (pi * k * hankel_slope(m, k));
            sum += term * std::cos(m * (t - beta));
            around -= term * double(m) * std::sin(m * (t - beta));
            turn *= -1i;
        }
        const double c = std::cosh(k * (p[2] + 1)) / std::cosh(k), s = std::sinh(k * (p[2] + 1)) / std::cosh(k);
        // The velocity has no radial part, as the wall lets none through: x and y come from the
        // slope around the circle alone. Dividing by the radius undoes the scaling of the place.
        return {c * sum, -std::sin(t) * c * around / double(radius_), std::cos(t) * c * around / double(radius_),
                k * s * sum / double(radius_)};
    }

    void set_solution() {
        const auto panels = std::int64_t(model.panels.size());
        const int headings = int(model.headings.size());
        const std::vector<int>& codes = model.plan.row_types;
        // A failed ASSERT leaves only this void method; the constructor goes on, with the flow
        // still empty.
        ASSERT_TRUE(allocate(solutions, model));
        flow.headings = headings;
        flow.pressure.resize(panels, std::int64_t(headings) * std::int64_t(codes.size()));
        flow.velocity.resize(panels, 3 * flow.pressure.cols());
        for (std::int64_t j = 0; j < panels; ++j)
            for (int h = 0; h < headings; ++h)
                for (std::size_t q = 0; q < codes.size(); ++q) {
                    // The flow keeps the values at each mirror image of the panel, one column for
                    // each heading and image.
                    const Point v = at(model.headings[h], core::Mirror(codes[q])(model.panels[j].centre));
                    flow.pressure(j, flow.column(h, int(q))) = cplx(v.potential);
                    const std::int64_t first = flow.velocity_column(h, int(q));
                    flow.velocity(j, first) = cplx(v.x), flow.velocity(j, first + 1) = cplx(v.y),
                                     flow.velocity(j, first + 2) = cplx(v.z);
                    // Splits the potential into its symmetric parts, each a signed mean over the
                    // images. The parts build up by +=, so they must start at 0. With two
                    // headings, part 1 of heading 0 stands in column 2.
                    for (std::size_t part = 0; part < codes.size(); ++part)
                        solutions.diffraction.potential(j, h + std::int64_t(part) * headings) +=
                            core::image_sign(codes[part], codes[q]) / real(codes.size()) * cplx(v.potential);
                }
    }

    // In radii, not in lengths: the vertices multiply it by the radius, and at() compares it with
    // scaled places.
    Vec3 centre_;
    real radius_;
};

}  // namespace vizuv
