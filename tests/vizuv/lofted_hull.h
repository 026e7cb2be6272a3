// A hull without any symmetry whose panels are exactly plane: level polygons of one shape, shifted and growing towards
// the waterline. Dimensions are in body axes about an origin above the water.
#pragma once

#include <cmath>
#include <numbers>
#include <vector>

#include "core/hull/panels.h"
#include "core/potential_run.h"

namespace vizuv {

using Polygon = std::vector<Vec3d>;

/// Faces in body axes, counter-clockwise seen from the water.
struct LoftedHull {
    int around = 24, down = 6;
    double z0 = 0.4;  ///< height of the body origin above the water
    double draught = 0.8;

    Vec3d vertex(int i, double z) const {
        const double t = 2 * std::numbers::pi * i / around, s = 1 + 0.5 * z + 0.3 * z * std::abs(z);
        const double x = 1.3 * std::cos(t) + 0.2 * std::cos(2 * t), y = 0.7 * std::sin(t) + 0.15 * std::sin(2 * t + 1);
        return {{0.3 + 0.25 * z + s * x, -0.2 - 0.3 * z + s * y, z - z0}};
    }
    /// Levels crowd at the waterline, whose elevation is that of the panels below it.
    double level(int k) const { return -draught * double(k * k) / (down * down); }

    /// All faces; with `freeboard` those at the waterline go on above it in their planes.
    std::vector<Polygon> faces(double freeboard = 0) const {
        std::vector<Polygon> list;
        for (int i = 0; i < around; ++i) {
            for (int k = 0; k < down; ++k) {
                Polygon f{vertex(i, level(k)), vertex(i, level(k + 1)), vertex(i + 1, level(k + 1)),
                          vertex(i + 1, level(k))};
                if (k == 0) {
                    const double share = freeboard / -level(1);
                    f[0] += share * (f[0] - f[1]);
                    f[3] += share * (f[3] - f[2]);
                }
                list.push_back(f);
            }
            // The bottom in rings about its middle.
            Vec3d middle;
            for (int j = 0; j < around; ++j) middle += (1. / around) * vertex(j, -draught);
            const Vec3d a = vertex(i, -draught) - middle, b = vertex(i + 1, -draught) - middle;
            for (int k = 0; k < down; ++k) {
                const double out = 1 - double(k) / down, in = 1 - double(k + 1) / down;
                list.push_back({middle + out * a, middle + in * a, middle + in * b, middle + out * b});
            }
        }
        return list;
    }
};

/// Integrals over the part of a polygon where `pressure` is positive: of the pressure times normal, and times r x n
/// about `centre`. The normal points away from the side from which the polygon runs counter-clockwise.
struct Load {
    Vec3d force, moment;

    Load& operator+=(const Load& o) {
        force += o.force, moment += o.moment;
        return *this;
    }
};
template <class Pressure>
Load load_on(const Polygon& polygon, const Vec3d& centre, Pressure pressure) {
    Polygon wet;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const Vec3d &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        const double pa = pressure(a), pb = pressure(b);
        if (pa >= 0) wet.push_back(a);
        if ((pa >= 0) != (pb >= 0)) wet.push_back(a + pa / (pa - pb) * (b - a));
    }
    Load load;
    for (std::size_t i = 2; i < wet.size(); ++i) {
        const Vec3d corner[3] = {wet[0], wet[i - 1], wet[i]};
        const Vec3d area = -0.5 * cross(corner[1] - corner[0], corner[2] - corner[0]);
        for (int k = 0; k < 3; ++k) {  // exact up to squares
            const Vec3d middle = 0.5 * (corner[k] + corner[(k + 1) % 3]);
            const Vec3d share = pressure(middle) / 3 * area;
            load += {share, cross(middle - centre, share)};
        }
    }
    return load;
}

}  // namespace vizuv
