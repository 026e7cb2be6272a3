// The solid elements: points of their integration rules with masses, and full mass matrices made of them.
//
// A status other than 0 means that the element's shape or its rule is refused; the routine has told so on the print
// file, and the points are of no use.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "base/matrix.h"
#include "base/status.h"
#include "korva/femass/element_geometry.h"
#include "korva/femass/element_masses.h"
#include "korva/femass/solid_shapes.h"

namespace korva {

struct MassPoint {
    double mass = 0;
    Vec3d at;       ///< in the axes of the superelement
    Vec3d natural;  ///< the same point in natural coordinates
};
using MassPoints = std::vector<MassPoint>;

/// The mass matrix of the points about the origin.
Mat6d rigid_mass(const MassPoints& points);
/// The consistent mass matrix of a solid with these points: three freedoms a node, the translations.
Matrix<real> consistent_mass(const MassPoints& points, const SolidShape& shape);

// The counts tell how the stiffness is integrated, often with fewer points than a mass needs; the mass takes the next
// rule that is good enough.

/// 20 nodes, 3 or 4 points along each natural coordinate. Either sense of numbering is good, as for IPRI35 and ITET35.
Status IHEX35(const ElementData& element, const std::array<int, 3>& counts, MassPoints& points);
/// 15 nodes, 3 or 4 points through the thickness.
Status IPRI35(const ElementData& element, int count, MassPoints& points);
/// 10 nodes, 1, 4, 5 or 11 points, for any other count 5.
Status ITET35(const ElementData& element, int count, MassPoints& points);
/// 8 nodes, 2 or 3 points each way. Status -1: another count.
Status LHEX35(const ElementData& element, int count, MassPoints& points);
/// 6 nodes, 3, 4 or 7 points of the triangle by 2, 3 or 4 through the thickness. Nodes 1 to 3 run counter-clockwise
/// seen from the others. Status -3: another count; -2: flat, or numbered the other way.
Status TPRI35(const ElementData& element, int triangle_count, int count, MassPoints& points);
/// 4 nodes. Nodes 1 to 3 run clockwise seen from node 4. Status -1: flat, or numbered the other way.
Status TETR35(const ElementData& element, MassPoints& points);

/// The Jacobian from the slopes of the shape functions. Status -1: it is numerically zero.
Status JACI31(const ElementData& element, std::span<const Vec3d> slopes, Jacobian& j);
/// The same for 6 nodes. Status -1: its determinant is not above zero.
Status TPJA30(const ElementData& element, std::span<const Vec3d> slopes, Jacobian& j);
/// Determinant of the Jacobian of a hexahedron of 8 nodes.
double HXJA30(std::span<const Vec3> nodes, const Vec3d& at);

}  // namespace korva
