/*
 * Keeps tables of integration points and hands them out by number of points or by rule number. The
 * triangle table holds weights as shares of the area, adding up to 1. TRIR30 and TRIN30 return
 * halved copies for integrals over area coordinates, while TRQR30 returns the shares as they are,
 * so a caller must multiply by the determinant in the first case and by the area in the second.
 */
#include "korva/femass/integration_rules.h"

#include <algorithm>

namespace korva {
namespace {

// Row n - 1 holds the rule of n points, and the rest of the row is filled with zeros. The weights
// of a row add up to 2, the length of the interval: 5/9 + 8/9 + 5/9 = 2.
constexpr GaussPoint gauss[][4] = {
    {{0, 2}},
    {{0.577350269189625765, 1}, {-0.577350269189625765, 1}},
    {{0.774596669241483377, 5. / 9}, {0, 8. / 9}, {-0.774596669241483377, 5. / 9}},
    {{0.861136311594052575, 0.347854845137453857},
     {0.339981043584856265, 0.652145154862546143},
     {-0.339981043584856265, 0.652145154862546143},
     {-0.861136311594052575, 0.347854845137453857}},
};

constexpr double third = 1. / 3, sixth = 1. / 6;

/// Three points that the symmetry of the triangle takes into each other: two coordinates are `b`, one is `a`.
struct Orbit {
    // The three coordinates of a point add up to 1, so a + 2b = 1 must hold. The points are (a,
    // b), (b, a) and (b, b), the last having a as its L3.
    double a, b;
};
constexpr Orbit inner6{0.816847572980459, 0.091576213509771}, outer6{0.108103018168070, 0.445948490915965};
constexpr Orbit inner7{0.059715871789770, 0.470142064105115}, outer7{0.797426985353087, 0.101286507323456};
// Each weight counts for three points: 3 * (0.10995 + 0.22338) = 1 for six points, and 0.225 + 3 *
// (0.13239 + 0.12594) = 1 for seven, with the middle.
constexpr double w_inner6 = 0.109951743655322, w_outer6 = 0.223381589678011;
constexpr double w_inner7 = 0.132394152788506, w_outer7 = 0.125939180544827;

/// Weights are shares of the area.
constexpr TriangleRule rules[] = {
    {1, {{{third, third, 1}}}},
    {3, {{{0.5, 0.5, third}, {0, 0.5, third}, {0.5, 0, third}}}},
    {3, {{{4 * sixth, sixth, third}, {sixth, 4 * sixth, third}, {sixth, sixth, third}}}},
    {4, {{{third, third, -27. / 48}, {0.6, 0.2, 25. / 48}, {0.2, 0.6, 25. / 48}, {0.2, 0.2, 25. / 48}}}},
    {6,
     {{{0.659027622374092, 0.231933368553031, sixth},
       {0.659027622374092, 0.109039009072877, sixth},
       {0.231933368553031, 0.659027622374092, sixth},
       {0.231933368553031, 0.109039009072877, sixth},
       {0.109039009072877, 0.659027622374092, sixth},
       {0.109039009072877, 0.231933368553031, sixth}}}},
    {6,
     {{{0.5, 0.5, 1. / 30},
       {0, 0.5, 1. / 30},
       {0.5, 0, 1. / 30},
       {4 * sixth, sixth, 0.3},
       {sixth, 4 * sixth, 0.3},
       {sixth, sixth, 0.3}}}},
    {6,
     {{{inner6.a, inner6.b, w_inner6},
       {inner6.b, inner6.a, w_inner6},
       {inner6.b, inner6.b, w_inner6},
       {outer6.a, outer6.b, w_outer6},
       {outer6.b, outer6.a, w_outer6},
       {outer6.b, outer6.b, w_outer6}}}},
    {7,
     {{{third, third, 0.375},
       {0.736712498968435, 0.237932366472434, 5. / 48},
       {0.736712498968435, 0.025355134559131, 5. / 48},
       {0.237932366472434, 0.736712498968435, 5. / 48},
       {0.237932366472434, 0.025355134559131, 5. / 48},
       {0.025355134559131, 0.736712498968435, 5. / 48},
       {0.025355134559131, 0.237932366472434, 5. / 48}}}},
    {7,
     {{{third, third, 0.225},
       {inner7.a, inner7.b, w_inner7},
       {inner7.b, inner7.a, w_inner7},
       {inner7.b, inner7.b, w_inner7},
       {outer7.a, outer7.b, w_outer7},
       {outer7.b, outer7.a, w_outer7},
       {outer7.b, outer7.b, w_outer7}}}},
};

/// The same with weights for area coordinates, in which the triangle has the area 1/2.
TriangleRule halved(TriangleRule rule) {
    // The rule came by value, so the table keeps its shares. Places behind `count` have weight 0
    // and stay so.
    for (TrianglePoint& p : rule.all) p.weight /= 2;
    return rule;
}

}  // namespace

std::span<const GaussPoint> GAUSSP(int points) {
    if (points < 1 || points > 4) return {};
    // The cut keeps the zeros that fill a row from the caller. The span views the static table and
    // stays valid.
    return std::span(gauss[points - 1]).first(std::size_t(points));
}

Status TRIR30(int number, TriangleRule& rule) {
    const bool known = number >= 1 && number <= 10;
    // The table ends with rule 9, so 10 must be replaced before it becomes an index: it reads
    // entry 6, which is rule 7. An unknown number reads entry 0, so `rule` is filled even with
    // status 2.
    rule = halved(rules[known ? (number == 10 ? 7 : number) - 1 : 0]);
    return Status{known ? 0 : 2};
}

TriangleRule TRIN30(int points) {
    // Three points are those in the middles of the sides, rule 2, not the inner ones of rule 3.
    return points == 3   ? halved(rules[1])
           : points == 4 ? halved(rules[3])
           : points == 7 ? halved(rules[8])
                         : TriangleRule{};
}

TriangleRule TRQR30(int number) {
    constexpr int same[] = {1, 2, 4, 9};
    // The number is clamped before it is an index: 3 gives table rule 4 with four points, and 9
    // becomes 4 and gives table rule 9. The four-point rule has a negative weight in the middle,
    // -27/48 + 3 * 25/48 = 1, so single shares can be below zero.
    return rules[same[std::clamp(number, 1, 4) - 1] - 1];
}

}  // namespace korva
