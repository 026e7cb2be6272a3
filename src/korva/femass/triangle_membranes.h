// In-plane stiffness and mass of triangles: the one of constant strain, and the one with rotations about the normal at
// its corners, of which quadrilaterals are made, too.
//
// Freedoms are u, v of each node, or u, v and the rotation. Points are given by their area coordinates L1, L2, L3.
#pragma once

#include <array>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"
#include "korva/femass/plane_elements.h"

namespace korva {

/// Status 1: the square of the longest side is 8 times the area or more; -1: 100 times or more, which is refused. The
/// print file tells both.
Status check_triangle(const Triangle& triangle, int element);

/// Displacements u and v at a point for each freedom of the triangle with rotations (2 x 9).
Matrix<real> TMDS30(const Triangle& triangle, const std::array<double, 3>& l);
/// Strains ex, ey, gxy at a point for each freedom (3 x 9).
Matrix<real> DFTB30(const Triangle& triangle, const std::array<double, 3>& l);
/// Its stiffness (9 x 9). The status is that of check_triangle; there is a result in any case.
Status DFTA31(const Mat3d& elasticity, const Triangle& triangle, double thickness, int element, Matrix<real>& kt);
/// The same without a look at the shape.
Matrix<real> triangle_stiffness(const Mat3d& elasticity, const Triangle& triangle, double thickness);
/// Its mass (9 x 9).
Matrix<real> DFTA35(const Triangle& triangle, double thickness, double density);

/// Mass (6 x 6) of the triangle of constant strain. Status -1: it has no area, or runs clockwise.
Status CSTA35(const Triangle& triangle, double thickness, double density, Matrix<real>& em);

}  // namespace korva
