// Exact integrals over a flat polygon. With x the field point, s a source point, rho = x - s and rho_t its part in the
// plane, Gauss's theorem in the plane takes each kernel to the sides:
//
//     div(rho_t / r)        = 1/r + z^2/r^3              source = sum m l - z dipole
//     div(rho_t F)          = 2 F + 1 - z dF/dz          F = ln(r + Z), for which rho.grad F = 1
//     grad F                = curl((e x rho) / (r + Z))  e upwards: the flux through the panel is a line integral
//
// m is the distance of the field point from the side's line, positive inwards, l the integral of 1/r along the side.
// Local axes: the panel in the plane z = 0, its vertices clockwise.
#include "core/hull/panel_integrals.h"

#include <algorithm>

#include "core/hull/multipole.h"

namespace core {
namespace {

struct Side {
    Vec3d from, to;  ///< rho at both ends
    double r1, r2;   ///< distances of the ends
    double length;
    double dx, dy;   ///< its direction
    double m;        ///< distance of the field point from its line, positive inwards
    double inverse;  ///< the integral of 1/r
};

Side side_between(Vec3d from, Vec3d to, double r1, double r2) {
    Side s{from, to, r1, r2, 0, 0, 0, 0, 0};
    const double x = from[0] - to[0], y = from[1] - to[1];
    s.length = std::sqrt(x * x + y * y);
    s.dx = x / s.length;
    s.dy = y / s.length;
    s.m = from[0] * s.dy - from[1] * s.dx;
    const double around = r1 + r2;
    s.inverse = std::log((around + s.length) / std::max(around - s.length, 1e-16 * around));
    return s;
}

/// Half the solid angle of a triangle, as a complex number of that phase.
cplxd half_angle(const Vec3d& a, const Vec3d& b, const Vec3d& c, double ra, double rb, double rc) {
    return {ra * rb * rc + dot(a, b) * rc + dot(b, c) * ra + dot(c, a) * rb, -dot(a, cross(b, c))};
}

struct LogSide {
    double integral;  ///< of ln(r + Z) along the side
    double flux;      ///< of (e x rho).d rho / (r + Z)
};

/// Along the side rho = w + t u with w normal to u, so that r + Z = r + a + b t. With T = t + r both integrals are
/// rational in T. The side is taken upwards (b >= 0), where no term can cancel; s^2 = 1 - b^2 is small on a vertical
/// one.
LogSide log_along(const Side& side, const Vec3d& up) {
    Vec3d u{{-side.dx, -side.dy, 0}}, first = side.from, last = side.to;
    double r1 = side.r1, r2 = side.r2, sense = 1;
    if (dot(up, u) < 0) {
        u = -u;
        std::swap(first, last);
        std::swap(r1, r2);
        sense = -1;
    }
    const double t1 = dot(first, u), t2 = t1 + side.length;
    const double g1 = std::max(r1 + dot(up, first), 1e-300), g2 = std::max(r2 + dot(up, last), 1e-300);
    const double ends = t2 * std::log(g2) - t1 * std::log(g1);
    const Vec3d upxu = cross(up, u);
    const double s2 = dot(upxu, upxu);
    if (s2 < 1e-14) return {ends - (r2 - r1), 0};

    const Vec3d w = first - t1 * u;
    const double d2 = dot(w, w), a = dot(up, w), b = dot(up, u), c = dot(up, cross(w, u));
    const auto sum = [d2](double t, double r) { return t < 0 ? d2 / (r - t) : t + r; };
    const double T1 = sum(t1, r1), T2 = sum(t2, r2);
    const double angle = std::atan2(c * (1 + b) * (T2 - T1), c * c + ((1 + b) * T1 + a) * ((1 + b) * T2 + a));
    const double logs = side.inverse - b * std::log(g2 / g1);
    return {ends - side.length + (a * logs + 2 * c * angle) / s2, sense * (c * logs - 2 * a * angle) / s2};
}

/// The gradient of the solid angle is the velocity that a vortex around the panel induces.
Vec3d vortex_velocity(const Side& s) {
    const double product = s.r1 * s.r2, gap = product * (product + dot(s.from, s.to));
    return gap > 0 ? cross(s.from, s.to) * ((s.r1 + s.r2) / gap) : Vec3d{};
}

}  // namespace

PanelIntegrals GRNSCL(const Panel& panel, Vec3d p, PanelKernels wanted) {
    const Mat3d axes = as<double>(panel.axes), back = transpose(axes);
    const Vec3d x = axes * (p - as<double>(panel.centre));
    const bool far = dot(x, x) > far_field(panel);
    PanelIntegrals result;
    if (far) {
        const Multipole m = multipole(panel.moment.data(), x[0], x[1], x[2]);
        result.source = m.source;
        result.dipole = -m.gz;
        result.source_gradient = back * Vec3d{{m.gx, m.gy, m.gz}};
        if (!wanted.log && !wanted.dipole_gradient) return result;
    }

    std::array<Vec3d, 4> rho;
    std::array<double, 4> r;
    for (std::size_t k = 0; k < 4; ++k) {
        rho[k] = {{x[0] - panel.xv[k], x[1] - panel.yv[k], x[2]}};
        r[k] = norm(rho[k]);
    }
    // The axes are single precision, but log_along needs a length of exactly 1: on a side at a small angle to the
    // vertical it divides differences by the square of that angle.
    Vec3d up{{axes(0, 2), axes(1, 2), axes(2, 2)}};
    up *= 1 / norm(up);
    Vec3d source_gradient, dipole_gradient, log_gradient;
    double source = 0, log = 0;
    for (std::size_t k = 0; k < 4; ++k) {
        if (panel.side[k] <= 1e-6f * panel.length) continue;
        const std::size_t next = (k + 1) % 4;
        const Side side = side_between(rho[k], rho[next], r[k], r[next]);
        const Vec3d inwards{{side.dy, -side.dx, 0}};
        source += side.m * side.inverse;
        source_gradient += side.inverse * inwards;
        if (wanted.dipole_gradient) dipole_gradient += vortex_velocity(side);
        if (wanted.log) {
            const LogSide s = log_along(side, up);
            log += side.m * s.integral;
            log_gradient += s.integral * inwards - Vec3d{{0, 0, s.flux}};
            if (r[k] + dot(up, rho[k]) < 1e-6 * r[k]) result.valid = false;
        }
    }
    if (!far) {
        if (std::abs(x[2]) > 1e-6 * panel.length)
            result.dipole = 2 * std::arg(half_angle(rho[0], rho[1], rho[2], r[0], r[1], r[2]) *
                                         half_angle(rho[0], rho[2], rho[3], r[0], r[2], r[3]));
        result.source = source - x[2] * result.dipole;
        source_gradient[2] = -result.dipole;
        result.source_gradient = back * source_gradient;
    }
    if (wanted.dipole_gradient) result.dipole_gradient = back * dipole_gradient;
    if (wanted.log) {
        result.log = 0.5 * (log - panel.area() + x[2] * log_gradient[2]);
        result.log_dipole = -log_gradient[2];
        result.log_gradient = back * log_gradient;
    }
    return result;
}

}  // namespace core
