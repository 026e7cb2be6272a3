// The volume is minus the integral of x n_x over the hull, or of y n_y or z n_z; minus half that of x^2 n_x is the
// volume times the x of its centre. The free surface adds nothing, since z is 0 there; a plane of symmetry adds nothing
// either, nor does a wall that the hull is open to if x or y is measured from it. All other lengths are measured from
// the body origin: warped panels leave gaps between them, which count with their arms. The vertical component of the
// normal gives the waterplane its area and moments, wherever the panel lies below it.
#include "core/hull/hydrostatics.h"

#include <algorithm>
#include <cmath>

#include "base/modes.h"
#include "core/hull/panels.h"

namespace core {

namespace {

/// The direction of a heading angle also turns a body.
Vec3 turned(const Vec3& v, const Heading& by) {
    return {{v[0] * by.cosine - v[1] * by.sine, v[0] * by.sine + v[1] * by.cosine, v[2]}};
}

/// Whether panels end in the wall at x = 0 (`axis` 0) or y = 0 (1): there the hull is open, and the wall closes it.
bool open_at_wall(std::span<const Panel> panels, const Placement& placement, int axis) {
    if ((axis == 0 ? placement.isx : placement.isy) != MirrorPlane::wall) return false;
    const Heading by(placement.rotation);
    for (const Panel& panel : panels)
        for (int side = 0; side < 4; ++side) {
            const auto [from, to] = side_ends(panel, side);
            const real distance = turned(0.5f * (from + to), by)[axis] + placement.position[axis];
            if (panel.side[side] > 0 && std::abs(distance) < 1e-4f) return true;
        }
    return false;
}

}  // namespace

real displaced_volume(const Vec3& v) { return std::max(std::min(v[0], v[1]), std::min(std::max(v[0], v[1]), v[2])); }

void place(std::span<Panel> panels, const Placement& placement) {
    const Heading by(placement.rotation);
    for (Panel& panel : panels) {
        panel.centre = turned(panel.centre, by) + placement.position;
        for (Vec3& point : panel.gauss_point) point = turned(point, by) + placement.position;
        for (int row = 0; row < 3; ++row) {
            const Vec3 axis = turned({{panel.axes(row, 0), panel.axes(row, 1), panel.axes(row, 2)}}, by);
            for (int c = 0; c < 3; ++c) panel.axes(row, c) = axis[c];
        }
    }
}

Vec6 rigid_normals(const Vec3& p, const Vec3& n) {
    const Vec3 arm = cross(p, n);
    return {{n[0], n[1], n[2], arm[0], arm[1], arm[2]}};
}

bool lies_in_waterplane(const Panel& panel, real height) {
    return std::abs(panel.axes(2, 2)) > 0.9999f && panel.centre[2] + height > -1e-4f;
}

bool closes_waterplane(const Panel& panel, real height) {
    return panel.axes(2, 2) < 0 && lies_in_waterplane(panel, height);
}

bool is_open(std::span<const Panel> panels, int axis) {
    double open = 0, all = 0;
    for (const Panel& panel : panels) {
        open += double(panel.normal()[axis]) * panel.area();
        all += panel.area();
    }
    return std::abs(open) > 1e-3 * all;
}

Hydrostatics integrate_hydrostatics(std::span<const Panel> panels, const Placement& placement, VolumeRule rule) {
    const Vec3& position = placement.position;
    const bool open_x = open_at_wall(panels, placement, 0), open_y = open_at_wall(panels, placement, 1);
    const Heading by(open_x || open_y ? placement.rotation : 0);
    const Vec3 shift{{open_x ? position[0] : 0, open_y ? position[1] : 0, position[2]}};

    Vec3d volume, moment;                                   // sums of x n_x and x^2 n_x, and their kin
    double area = 0, x = 0, y = 0, xx = 0, yy = 0, xy = 0;  // of the waterplane
    for (const Panel& panel : panels) {
        if (closes_waterplane(panel, position[2])) continue;
        const Vec3d n = as<double>(turned(panel.normal(), by));
        for (std::size_t k = 0; k < 4; ++k) {
            const Vec3d p = as<double>(panel.gauss_point[k]), q = as<double>(turned(panel.gauss_point[k], by) + shift);
            const double weight = panel.gauss_weight[k], down = weight * n[2];
            for (int c = 0; c < 3; ++c) {
                volume[c] += weight * n[c] * q[c];
                moment[c] += weight * n[c] * q[c] * q[c];
            }
            area += down, x += down * p[0], y += down * p[1];
            xx += down * p[0] * p[0], yy += down * p[1] * p[1], xy += down * p[0] * p[1];
        }
    }

    // Mirror images repeat what is even and cancel what is odd.
    const int odd_x = placement.isx != MirrorPlane::symmetry, odd_y = placement.isy != MirrorPlane::symmetry;
    const double images = (2 - odd_x) * (2 - odd_y);

    Hydrostatics result;
    result.estimates = as<real>(-images * volume);
    const Vec3& v = result.estimates;
    result.volume = rule.sides_only ? (v[0] + v[1]) / 2 : displaced_volume(v);
    result.sound = rule.sides_only ? result.volume != 0 : result.volume >= rule.least;
    result.buoyancy[2] = -position[2];
    if (result.sound) {
        const Vec3d centre = -0.5 * images / double(result.volume) * moment;
        const Vec3 from_axes{{real(odd_x * centre[0]) - shift[0], real(odd_y * centre[1]) - shift[1], 0}};
        result.buoyancy = turned(from_axes, Heading(-by.degrees));
        result.buoyancy[2] = real(centre[2]) - position[2];
    }

    // Hydrostatic restoring: the stiffness against heave, roll and pitch.
    using namespace modes;
    const Vec3& b = result.buoyancy;
    Mat6& C = result.restoring;
    C(heave, heave) = real(images * area);
    C(heave, roll) = C(roll, heave) = real(images * odd_y * y);
    C(heave, pitch) = C(pitch, heave) = real(-images * odd_x * x);
    C(roll, roll) = real(images * yy) + b[2] * result.volume;
    C(pitch, pitch) = real(images * xx) + b[2] * result.volume;
    C(roll, pitch) = C(pitch, roll) = real(-images * odd_x * odd_y * xy);
    C(roll, yaw) = -b[0] * result.volume;
    C(pitch, yaw) = -b[1] * result.volume;
    return result;
}

}  // namespace core
