// Full mass and stiffness matrices of elements: where their terms go when nodes get more freedoms or other axes.
//
// Freedoms stand node by node. With six they are ux, uy, uz, rx, ry, rz.
#pragma once

#include <span>

#include "base/fixed.h"
#include "base/matrix.h"
#include "base/status.h"

namespace korva {

/// Adds factor N'N, the share of a point whose motion is N times the freedoms.
void add_mass(Matrix<real>& em, double factor, const Matrix<real>& n);
/// Adds factor B'DB, the share of a point whose strains are B times the freedoms.
void add_stiffness(Matrix<real>& k, double factor, const Matrix<real>& b, const Mat3d& elasticity);

/// From five freedoms a node to six; the sixth has no terms.
Matrix<real> EXPD56(MatrixView<const real> five);
/// From the 3x3 blocks of the upper triangle, row of blocks by row of blocks, to the full matrix of this order.
Matrix<real> UNPK33(int order, std::span<const real> blocks);
/// Puts a bending matrix (w, rx, ry of each node) and a membrane matrix (u, v and perhaps rz) into one of six freedoms
/// a node, where nothing couples them. Status -1: there is nothing to merge; -2: they don't fit.
Status SMER30(int nodes, MatrixView<const real> bending, MatrixView<const real> membrane, Matrix<real>& ek);

/// From local axes to those of `axes`, whose rows are the unit vectors of the local axes.
void BMTRF3(Matrix<real>& em, const Mat3d& axes);
/// From the ends of a beam to its nodes. `ends` are the vectors from an end back to its node.
void BMECCT(Matrix<real>& em, std::span<const Vec3d, 2> ends);
/// Rotations about the axes of each node, which are the rows of its `axes`, become rotations about those of the
/// coordinates. Status -1: the matrix doesn't have six freedoms for each of the nodes.
Status ESTR80(int element, std::span<const Mat3d> axes, MatrixView<const real> ea, Matrix<real>& em);

}  // namespace korva
