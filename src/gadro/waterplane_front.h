// Fills the inside of a waterline with triangles of an even size, by an advancing front: its first edge is closed with
// a triangle, to a node that is there or to a new one, and the other two sides of the triangle take its place.
#pragma once

#include "gadro/waterline.h"

namespace gadro {

/// What the lid inside a waterline is like.
struct Lid {
    double size = 1;  ///< side of its triangles
    real level = 0;   ///< height
    int limit = 0;    ///< number of panels that a contour may take
};

/// Appends the panels that cover the inside of a polygon, their normals down. The polygon runs clockwise.
Status FSFRNT(std::span<const PlanPoint> polygon, const Lid& lid, std::vector<core::PanelVertices>& panels);

/// Distance of a point to the left of the way from `a` to `b`; -1 when it is below `least`.
double LFTDST(const PlanPoint& a, const PlanPoint& b, const PlanPoint& point, double least);

struct TriangleShape {
    double largest = 0;           ///< CMAX, largest cosine of an angle, without its sign
    double third = 0;             ///< CM3, cosine of the angle at the third point, negated
    double side1 = 0, side2 = 0;  ///< from the first and from the second point to the third
};

/// Finds the shape of a triangle by the law of cosines.
TriangleShape TRICOS(const PlanPoint& p1, const PlanPoint& p2, const PlanPoint& p3);

}  // namespace gadro
