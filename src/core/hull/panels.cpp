// Panel geometry. The panel's plane is spanned by the lines that join the middles of opposite sides; centroid and Gauss
// rule belong to the bilinear map (u, v) -> f u + h v + e u v of the square -1 <= u, v <= 1 onto the panel, vertex 1 at
// (1, 1), 2 at (1, -1), 3 at (-1, -1) and 4 at (-1, 1). Area moments are those of the polygon, by Green's theorem.
#include "core/hull/panels.h"

#include <algorithm>
#include <numbers>

namespace core {
namespace {

struct Point {
    double x = 0, y = 0;
};

double area_between(Point p, Point q) { return p.x * q.y - p.y * q.x; }

/// The direction of `v`; a vector without length stays zero, so that a collapsed panel gives no NaN.
Vec3d unit(Vec3d v) {
    const double length = norm(v);
    return length > 0 ? v * (1 / length) : Vec3d{};
}

/// Area and moments about the origin of a polygon whose vertices run clockwise: x^p y^q is homogeneous of degree
/// p + q, so its integral is the sum over the sides of (x dy - y dx) x^p y^q / (p + q + 2).
std::array<double, 13> moments(const std::array<Point, 4>& vertex) {
    constexpr int px[13] = {0, 2, 1, 0, 3, 2, 1, 0, 4, 3, 2, 1, 0};
    constexpr int py[13] = {0, 0, 1, 2, 0, 1, 2, 3, 0, 1, 2, 3, 4};
    constexpr double factor[13] = {1, 1.5, 3, 1.5, 1.5, 1.5, 1.5, 1.5, 3.75, 7.5, 3.75, 7.5, 3.75};
    const double node = std::sqrt(0.15);  // three-point rule on (0, 1), exact for these powers
    const double t[3] = {0.5 - node, 0.5, 0.5 + node}, weight[3] = {5. / 18, 8. / 18, 5. / 18};

    std::array<double, 13> sum{};
    for (std::size_t k = 0; k < 4; ++k) {
        const Point p = vertex[k], q = vertex[(k + 1) % 4];
        for (int i = 0; i < 3; ++i) {
            const double x = p.x + t[i] * (q.x - p.x), y = p.y + t[i] * (q.y - p.y);
            const double xn[5] = {1, x, x * x, x * x * x, x * x * x * x},
                         yn[5] = {1, y, y * y, y * y * y, y * y * y * y};
            for (std::size_t m = 0; m < 13; ++m)
                sum[m] -= weight[i] * area_between(p, q) * xn[px[m]] * yn[py[m]] / (px[m] + py[m] + 2);
        }
    }
    for (std::size_t m = 0; m < 13; ++m) sum[m] *= factor[m];
    return sum;
}

double largest_distance2(const std::array<Point, 4>& vertex) {
    double most = 0;
    for (const Point& p : vertex)
        for (const Point& q : vertex) most = std::max(most, (p.x - q.x) * (p.x - q.x) + (p.y - q.y) * (p.y - q.y));
    return most;
}

/// Corners at which the outline turns against its sense. Rounding must not make one of a straight corner, nor of two
/// vertices that almost fall together.
int reflex_corners(const std::array<Point, 4>& vertex, double distance2) {
    int count = 0;
    for (std::size_t k = 0; k < 4; ++k) {
        const Point a = vertex[k], b = vertex[(k + 1) % 4], c = vertex[(k + 2) % 4];
        count += area_between({b.x - a.x, b.y - a.y}, {c.x - b.x, c.y - b.y}) > 1e-6 * distance2;
    }
    return count;
}

}  // namespace

void report(const PanelCheck& check, int number, void (*tell)(std::string_view text, int value)) {
    if (check.no_area) tell(" Error: panel area is less than 1.E-10 for panel I=", number);
    if (check.reflex) tell(" Warning: panel side is convex, panel I=", number);
    if (check.crossing) tell(" Error: two sides intersect on panel I=", number);
}

PanelCheck PANGEO(const PanelVertices& vertices, PanelSize size, Panel& panel) {
    std::array<Vec3d, 4> v;
    for (std::size_t k = 0; k < 4; ++k) v[k] = as<double>(vertices[k]);
    const Vec3d middle = 0.25 * (v[0] + v[1] + v[2] + v[3]);
    const Vec3d across = v[0] + v[1] - v[2] - v[3], along = v[0] + v[3] - v[1] - v[2];
    Vec3d xi = unit(across), normal = cross(across, along);
    if (norm(normal) <= 1e-6 * (dot(across, across) + dot(along, along))) {
        // Crossing sides can cancel out; two neighbouring sides still show the plane in which they cross.
        xi = unit(v[1] - v[0]);
        normal = cross(v[1] - v[0], v[2] - v[1]);
    }
    normal = unit(normal);
    const Vec3d eta = cross(normal, xi);

    std::array<Point, 4> p;
    for (std::size_t k = 0; k < 4; ++k) p[k] = {dot(xi, v[k] - middle), dot(eta, v[k] - middle)};
    const Point f{(p[0].x + p[1].x) / 2, (p[0].y + p[1].y) / 2}, h{(p[0].x + p[3].x) / 2, (p[0].y + p[3].y) / 2},
        e{(p[0].x + p[2].x) / 2, (p[0].y + p[2].y) / 2};
    // The Jacobian of the map is j0 + ju u + jv v.
    const double j0 = area_between(f, h), ju = area_between(f, e), jv = area_between(e, h);
    Point centroid;
    if (j0 != 0) centroid = {(ju * f.x + jv * h.x) / (3 * j0), (ju * f.y + jv * h.y) / (3 * j0)};

    panel = Panel{};
    panel.centre = as<real>(middle + centroid.x * xi + centroid.y * eta);
    for (int c = 0; c < 3; ++c) {
        panel.axes(0, c) = real(xi[c]);
        panel.axes(1, c) = real(eta[c]);
        panel.axes(2, c) = real(normal[c]);
    }
    constexpr double a = std::numbers::inv_sqrt3, gauss_u[4] = {a, a, -a, -a}, gauss_v[4] = {a, -a, -a, a};
    for (std::size_t k = 0; k < 4; ++k) {
        const double s = gauss_u[k], t = gauss_v[k];
        const Point q{f.x * s + h.x * t + e.x * s * t, f.y * s + h.y * t + e.y * s * t};
        panel.gauss_point[k] = as<real>(middle + q.x * xi + q.y * eta);
        panel.gauss_weight[k] = real(j0 + ju * s + jv * t);
    }

    for (Point& q : p) q = {q.x - centroid.x, q.y - centroid.y};
    for (std::size_t k = 0; k < 4; ++k) {
        const Point q = p[(k + 1) % 4];
        const double side2 = (q.x - p[k].x) * (q.x - p[k].x) + (q.y - p[k].y) * (q.y - p[k].y);
        panel.xv[k] = real(p[k].x);
        panel.yv[k] = real(p[k].y);
        panel.side[k] = side2 < 1e-12 ? 0 : real(std::sqrt(side2));
    }
    const std::array<double, 13> moment = moments(p);
    std::transform(moment.begin(), moment.end(), panel.moment.begin(), [](double m) { return real(m); });

    const double area = moment[0], d2 = largest_distance2(p);
    if (size == PanelSize::diagonal) {
        panel.length = d2 > 0 ? real(area / std::sqrt(d2)) : 0;
        panel.size2 = real(d2);
    } else {
        panel.length = 1;
        panel.size2 = real(area);
    }
    const int reflex = reflex_corners(p, d2);
    return {.no_area = !(area >= 1e-10), .reflex = reflex == 1, .crossing = reflex == 2};
}

std::array<Vec3, 2> side_ends(const Panel& panel, int side) {
    std::array<Vec3, 2> ends{panel.centre, panel.centre};
    for (std::size_t e = 0; e < 2; ++e) {
        const std::size_t vertex = (std::size_t(side) + e) % 4;
        for (int c = 0; c < 3; ++c)
            ends[e][c] += panel.xv[vertex] * panel.axes(0, c) + panel.yv[vertex] * panel.axes(1, c);
    }
    return ends;
}

void FSPANG(real x1, real x2, std::span<real> x, std::span<real> weight) {
    const int n = int(x.size());
    const double middle = 0.5 * (double(x2) + x1), half = 0.5 * (double(x2) - x1);
    for (int i = 0; i < (n + 1) / 2; ++i) {
        double z = std::cos(std::numbers::pi * (i + 0.75) / (n + 0.5)), slope = 0, step = 1;
        while (std::abs(step) > 3e-14) {  // Newton's iteration on the Legendre polynomial
            double p = 1, before = 0;
            for (int k = 1; k <= n; ++k) before = std::exchange(p, ((2 * k - 1) * z * p - (k - 1) * before) / k);
            slope = n * (z * p - before) / (z * z - 1);
            step = p / slope;
            z -= step;
        }
        const auto low = std::size_t(i), high = std::size_t(n - 1 - i);
        x[low] = real(middle - half * z);
        x[high] = real(middle + half * z);
        weight[low] = weight[high] = real(2 * half / ((1 - z * z) * slope * slope));
    }
}

PanelPoints SYMIMG(const Panel& panel, bool quadrature) {
    if (quadrature) return {4, panel.gauss_point, panel.gauss_weight};
    return {1, {panel.centre}, {panel.area()}};
}

}  // namespace core
