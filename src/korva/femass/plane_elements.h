// Triangles and quadrilaterals in a plane of their own: the flat shells after COPL80.
#pragma once

#include <array>
#include <span>

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

template <int N>
struct Corners {
    std::array<double, N> x{}, y{};
};
using Triangle = Corners<3>;
using Quadrilateral = Corners<4>;

/// The local system of a flat shell: origin in node 1, x towards node 2, z normal to the plane of nodes 1 to 3. The
/// rows of `axes` are its unit vectors. Status -3: two of these nodes coincide, or the three are in line; the print
/// file tells which.
Status DIRC30(std::span<const Vec3> nodes, Mat3d& axes);
/// The same, and the nodes in that system. A fourth node off the plane keeps its distance in z. Status -2: DIRC30
/// failed.
Status COPL80(std::span<const Vec3> nodes, Mat3d& axes, std::span<Vec3d> local);

/// The bilinear map of a quadrilateral from (-1, 1) x (-1, 1): shape functions at a point and their derivatives.
struct Bilinear {
    std::array<double, 4> n, by_xi, by_eta;
    Bilinear(double xi, double eta);
};

/// Derivatives of x and y by xi and eta.
struct PlaneJacobian {
    double x_xi, y_xi, x_eta, y_eta;
    double determinant() const { return x_xi * y_eta - y_xi * x_eta; }
    /// Derivatives by x and y from those by xi and eta.
    std::array<double, 2> slope(double by_xi, double by_eta) const {
        return {(y_eta * by_xi - y_xi * by_eta) / determinant(), (x_xi * by_eta - x_eta * by_xi) / determinant()};
    }
};
PlaneJacobian QJIN30(const Quadrilateral& q, double xi, double eta);

double area(const Triangle& t);
double area(const Quadrilateral& q);
/// Centroid of the area.
std::array<double, 2> centroid(const Quadrilateral& q);
/// Triangle i of the four that meet in the centroid: corners i and i + 1, then the inner node.
Triangle quarter(const Quadrilateral& q, std::size_t i);

}  // namespace korva
