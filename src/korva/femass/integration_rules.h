// Points and weights for integrals over lines and triangles.
#pragma once

#include <array>
#include <span>

#include "base/status.h"

namespace korva {

struct GaussPoint {
    double at, weight;
};
/// The Gauss-Legendre rule of 1 to 4 points on (-1, 1), points in decreasing order; empty for any other number.
std::span<const GaussPoint> GAUSSP(int points);

/// A point of a triangle by its area coordinates L1 and L2; L3 = 1 - L1 - L2.
struct TrianglePoint {
    double l1 = 0, l2 = 0, weight = 0;
};
struct TriangleRule {
    int count = 0;
    std::array<TrianglePoint, 7> all;
    const TrianglePoint* begin() const { return all.data(); }
    const TrianglePoint* end() const { return all.data() + count; }
};
/// Rules 1 to 10, weights that add up to 1/2. Rule 10 has no weights of its own and counts as 7. Status 2, and the
/// single point of rule 1, for any other number.
Status TRIR30(int number, TriangleRule& rule);
/// The rule of 3, 4 or 7 points, weights that add up to 1/2; empty for any other number.
TriangleRule TRIN30(int points);
/// Rules 1 to 4 with 1, 3, 4 and 7 points, weights that add up to 1. Other numbers are moved into that range.
TriangleRule TRQR30(int number);
namespace triangle_rule {  // numbers for TRQR30
inline constexpr int one_point = 1, four_points = 3, seven_points = 4;
}

}  // namespace korva
