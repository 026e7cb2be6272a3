// Shape functions of the solid elements, and their derivatives by the natural coordinates.
//
// Hexahedra have natural coordinates xi, eta, zeta in (-1, 1); pentahedra the area coordinates L1, L2 of the triangle
// and zeta through the thickness; tetrahedra the volume coordinates L1, L2, L3. The last area or volume coordinate
// depends on the others.
#pragma once

#include <span>

#include "base/fixed.h"

namespace korva {

/// Shape functions of a type of element at a point in natural coordinates, one value for each node.
using ShapeValues = void (*)(const Vec3d& at, std::span<double> n);
/// Their derivatives by the three natural coordinates.
using ShapeSlopes = void (*)(const Vec3d& at, std::span<Vec3d> dn);

struct SolidShape {
    int nodes;
    ShapeValues values;
    ShapeSlopes slopes;
};

// Quadratic: nodes go round a face, corner, mid-edge, corner; then the edges that rise from it; then the face above.
void HXSF31(const Vec3d& at, std::span<double> n);
void HXDE31(const Vec3d& at, std::span<Vec3d> dn);
void PRSF31(const Vec3d& at, std::span<double> n);
void PRDE31(const Vec3d& at, std::span<Vec3d> dn);
void TESF31(const Vec3d& at, std::span<double> n);
void TEDE31(const Vec3d& at, std::span<Vec3d> dn);
inline constexpr SolidShape hexahedron20{20, HXSF31, HXDE31}, pentahedron15{15, PRSF31, PRDE31},
    tetrahedron10{10, TESF31, TEDE31};

// Linear
void hexahedron_values(const Vec3d& at, std::span<double> n);
void hexahedron_slopes(const Vec3d& at, std::span<Vec3d> dn);
void pentahedron_values(const Vec3d& at, std::span<double> n);
void TPDE30(const Vec3d& at, std::span<Vec3d> dn);
void tetrahedron_values(const Vec3d& at, std::span<double> n);
void tetrahedron_slopes(const Vec3d& at, std::span<Vec3d> dn);
inline constexpr SolidShape hexahedron8{8, hexahedron_values, hexahedron_slopes},
    pentahedron6{6, pentahedron_values, TPDE30}, tetrahedron4{4, tetrahedron_values, tetrahedron_slopes};

}  // namespace korva
