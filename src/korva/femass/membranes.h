// In-plane stiffness and mass of flat shells of four nodes.
//
// The plain quadrilateral has two incompatible modes, 1 - xi^2 and 1 - eta^2, beside its corners; the one with
// rotations at its corners is made of four triangles that meet in an inner node. Modes and inner node follow the
// corners as the stiffness has it, which the matrices A1 and AT tell: modes = -A1' corners, inner node = -AT corners.
//
// Freedoms are u, v of each node, or u, v and the rotation about the normal.
#pragma once

#include <array>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"
#include "korva/femass/plane_elements.h"

namespace korva {

/// Thickness at each corner.
using Thicknesses = std::array<double, 4>;

/// Plane-stress matrix of strains ex, ey and shear gxy.
Mat3d plane_stress(double young, double poisson);

// Quadrilateral with incompatible modes

/// Status -1: one diagonal is 25 times as long as the other, or longer; -2: a corner of 180 degrees or more. The print
/// file tells.
Status check_quadrilateral(const Quadrilateral& q, int element);
/// Stiffness (8 x 8) and A1 (8 x 4) from count_x by count_y points. Statuses as above, where -1 still has results;
/// -3: the modes have no stiffness.
Status LQUA31(const Mat3d& elasticity, const Quadrilateral& q, const Thicknesses& t, int element, int count_x,
              int count_y, Matrix<real>& ek, Matrix<real>& a1);
/// Mass (8 x 8). Status -1: a diagonal is 25 times as long as the other, or longer.
Status LQUA35(const Matrix<real>& a1, const Quadrilateral& q, const Thicknesses& t, double density, int count,
              Matrix<real>& em);

// Quadrilateral of four triangles

/// Looks at the four triangles about the centroid. Status -1: one is refused by check_triangle.
Status check_quarters(const Quadrilateral& q, int element);
/// Stiffness (12 x 12) and AT (3 x 12). Status -1: as above.
Status DFQA31(const Mat3d& elasticity, const Quadrilateral& q, const Thicknesses& t, int element, Matrix<real>& ek,
              Matrix<real>& at);
/// Mass (12 x 12).
Matrix<real> DFQA35(const Matrix<real>& at, const Quadrilateral& q, const Thicknesses& t, double density);
/// Thickness at a point by the bilinear function through those of the corners.
double QTHI30(const std::array<double, 2>& at, const Thicknesses& t, const Quadrilateral& q);

}  // namespace korva
