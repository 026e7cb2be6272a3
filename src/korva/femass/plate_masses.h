// Full mass matrices of flat shells in their local axes: bending and membrane side by side.
//
// Bending freedoms of a node are w and the rotations rx = dw/dy, ry = -dw/dx.
#pragma once

#include <array>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"
#include "korva/femass/plane_elements.h"

namespace korva {

/// A flat shell of even thickness. With `rotations` its membrane has a freedom for the rotation about the normal.
template <class Shape>
struct FlatShell {
    int element = 0;
    Shape corners;  ///< in the local system: node 1 in the origin, node 2 on the x-axis
    double thickness = 0, density = 0;
    bool rotations = false;
};

// Four nodes -------------------------------------------------------------------------------------------------------

/// A point of the 4 x 4 rule of the quadrilateral.
struct PlatePoint {
    double mass = 0, xi = 0, eta = 0;
};
using PlatePoints = std::array<PlatePoint, 16>;
/// Its points. Status -2: the area is not above zero; -1: nor is the map at one of the points. The print file tells.
Status plate_points(const FlatShell<Quadrilateral>& shell, PlatePoints& points);

/// Poisson's ratio and D11, D12, D33 of the material, which the report of QUPH30 shows.
using PlateConstants = std::array<real, 4>;
/// The mass (24 x 24). `follow` is A1 of LQUA31, or with rotations AT of DFQA31. Status as plate_points; -1 also for a
/// refused membrane or bending field.
Status FQUS35(const FlatShell<Quadrilateral>& shell, const PlateConstants& constants, const Matrix<real>& follow,
              Matrix<real>& em);

/// The quadrilateral about the mean of its corners, with lengths times `scale`, so that its area is 4.
struct NormalisedPlate {
    double scale = 0;
    Quadrilateral corners;
    explicit NormalisedPlate(const Quadrilateral& q);
};
/// Two functions that are natural coordinates where the plate is a parallelogram: c + a x + b y.
struct LineFunctions {
    double a1 = 0, b1 = 0, c1 = 0, a2 = 0, b2 = 0, c2 = 0;
};
/// The matrix (12 x 12) from the bending freedoms to the coefficients of the deflection. Status -1: there is none.
Status QUPH30(const FlatShell<Quadrilateral>& shell, const PlateConstants& constants, LineFunctions& lines,
              Matrix<real>& h);
/// The twelve functions that the deflection is made of.
std::array<double, 12> QSFS30(const LineFunctions& lines, const Quadrilateral& normalised, double xi, double eta);
/// Determinant of the map to the normalised plate. Status -1: it is not above zero, which the print file tells.
Status QJAC30(const Quadrilateral& normalised, double xi, double eta, double& determinant);

// Three nodes ------------------------------------------------------------------------------------------------------

/// The mass (18 x 18). Status -1, or -2 for an area that is not above zero; the print file tells.
Status FTRS35(const FlatShell<Triangle>& shell, Matrix<real>& em);
/// Coefficients of the bulges `hc` and waves `hh` of the deflection along the sides (3 x 9 each). Status -1: no area.
Status TRPH30(const Triangle& triangle, Matrix<real>& hc, Matrix<real>& hh);
/// The nine functions that the deflection is made of. Status -1, and zeros: the point is outside the triangle.
Status TRPS30(double l1, double l2, std::array<double, 9>& p);

}  // namespace korva
