// Consistent mass matrices of beams: the straight one of two nodes and the curved one of three.
//
// Local axes are the rows of a matrix: x along the beam, y normal to the plane of the beam and its guiding vector, z in
// that plane on the guiding vector's side.
#pragma once

#include <array>
#include <vector>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace korva {

// Two nodes --------------------------------------------------------------------------------------------------------

struct StraightBeam {
    std::array<Vec3d, 2> ends;
    std::array<Vec3d, 2> eccentricities;  ///< from the nodes to the ends
    Vec3d guide;                          ///< the guiding point
    double density = 0, area = 0;
    double polar = 0;              ///< sum of the second moments of area
    bool free_along_axis = false;  ///< type code 1: no mass for motions along the beam
};

/// The local axes. The beam has a length, and the guiding point doesn't stand on its line.
Mat3d BEAMDC(const StraightBeam& beam);
/// The mass matrix in local axes about the ends.
Matrix<real> BELS35(double length, double density, double area, double polar);
/// The mass matrix in the axes of the coordinates about the nodes.
Matrix<real> BEL2MS(const StraightBeam& beam);

// Three nodes ------------------------------------------------------------------------------------------------------

struct CurvedBeam {
    int element = 0;
    std::array<Vec3d, 3> nodes;
    std::array<Vec3d, 3> eccentricities;  ///< from the nodes to the axis of the beam
    std::array<Vec3d, 3> guides;          ///< guiding vectors
    double density = 0;
    std::array<real, 9> section{};  ///< words of GBEAMG: area, -, Iy, Iz, Iyz, ...

    double area() const { return section[0]; }
};

/// Shape functions of the three nodes and their derivatives at a point of the rule.
struct BeamShape {
    double weight;
    std::array<double, 3> n, dn;
};
/// The rule of 1 to 3 points along the beam.
std::vector<BeamShape> BTSSHL(int points);

struct BeamPoint {
    double mass = 0;  ///< density times length times weight; to be multiplied by area and moments of area
    Vec3d at;
    Mat3d axes;
    std::array<double, 3> n{};
};
using BeamPoints = std::vector<BeamPoint>;

/// Where the points of the rule are. Status -2: the beam has no direction there; -3: the guiding vector has the same.
/// Both are told on the print file.
Status BTSSHG(const CurvedBeam& beam, const std::vector<BeamShape>& rule, BeamPoints& points);
/// The points of the beam's own rule. Status -2: BTSSHG failed.
Status BTSS35(const CurvedBeam& beam, BeamPoints& points);
/// The 3x3 inertia of the section at a point for rotations, over `mass`, in the axes of the coordinates.
Mat3d section_inertia(const CurvedBeam& beam, const BeamPoint& point);
/// The full mass matrix from these points.
Matrix<real> BTSSM(const CurvedBeam& beam, const BeamPoints& points);

}  // namespace korva
