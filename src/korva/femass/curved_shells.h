// Curved shells with mid-side nodes, as solids that are degenerated onto the surface through their nodes:
//
//     x(r, s, zeta) = sum of N(r, s) (node + zeta thickness / 2 normal),  zeta from -1 to 1
//
// Natural coordinates r, s are in (-1, 1), or the area coordinates L1, L2 of a triangle. The axes of a node are the
// rows of a matrix: two tangents and the normal.
#pragma once

#include <array>
#include <span>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"
#include "korva/femass/element_geometry.h"
#include "korva/femass/solids.h"

namespace korva {

/// Shape function of a node and its derivatives.
struct SurfaceFunction {
    double n = 0, by_r = 0, by_s = 0;
};
using SurfaceFunctions = std::array<SurfaceFunction, 8>;  ///< the triangle has 6
/// Quadrilateral: nodes go round, corner, mid-side, corner.
SurfaceFunctions Q8SF30(double r, double s);
/// Triangle: the corners, then the middles of the sides 1-2, 2-3, 3-1.
SurfaceFunctions T6SF30(double l1, double l2);

/// One layer of an element.
struct CurvedShell {
    int element = 0, layer = 1;
    std::span<const Vec3> nodes;           ///< 6 or 8, in the order of T6SF30 or Q8SF30
    std::array<double, 8> thickness{};     ///< at the nodes
    std::array<double, 8> eccentricity{};  ///< how far the mass is moved along the normals of the nodes
    double density = 0;
};
using NodalAxes = std::array<Mat3d, 8>;

/// Status -1: a mid-side node is not within the middle half of its side, or two nodes coincide.
Status QMID30(std::span<const Vec3> nodes);
Status TMID30(std::span<const Vec3> nodes);
/// The axes of a node, from the functions there. Status -1: the tangents are parallel, which the print file tells.
Status RCOS30(const CurvedShell& shell, const SurfaceFunctions& at_node, Mat3d& axes);
/// The Jacobian at a point. Status -3: its determinant is not above zero, which the print file tells.
Status JACO30(const CurvedShell& shell, const SurfaceFunctions& at, const NodalAxes& axes, double zeta, Jacobian& j);

/// Points of the quadrilateral's rule with 1 to 4 points each way, for other counts 4, and two through the thickness.
/// Status -1: bad shape; -3: JACO30 failed. The print file tells.
Status SCQS35(const CurvedShell& shell, int count_r, int count_s, NodalAxes& axes, MassPoints& points);
/// The same for the triangle and a rule of TRIR30. Status 2: there is no such rule.
Status SCTS35(const CurvedShell& shell, int rule, NodalAxes& axes, MassPoints& points);

/// The full mass matrix of these points on the surface of the nodes: translations of each node and rotations about its
/// two tangents.
Matrix<real> consistent_mass(const CurvedShell& shell, const NodalAxes& axes, const MassPoints& points);

}  // namespace korva
