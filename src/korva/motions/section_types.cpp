// Tanaka's charts for the eddies behind bow, midship and stern sections, as tables.
#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "korva/motions/hull_strips.h"
#include "korva/store/report.h"

namespace korva {

namespace {

/// Whether a length counts as none.
bool none(real length) { return std::abs(length) < 1e-6f; }

// Picks the chart for a strip by its distance from the bow. BOG and SCOF must already be set,
// since the choice rests on them. Only the last strip, and only when it lies more than 0.75 of the
// length from the bow, can come out as a stern section.
int classify(const RollingHull& hull, const Strip& strip, bool last) {
    if (!strip.has_section()) return section_type::other;
    const real beam = strip.half_waterline * hull.length, from_bow = std::abs(hull.bow - strip.x);
    // The beam is tested first because BOG is divided by it. With BOG 10, a beam of 8 gives 1.25
    // and a bow section, while a beam of 10 gives 1 and `other`.
    if (from_bow < hull.length / 4)
        return beam <= 1e-6f || strip.BOG / beam > 1.2f ? section_type::bow : section_type::other;
    if (from_bow <= 0.75f * hull.length || !last)
        return strip.SCOF > 0.95f ? section_type::midship : section_type::other;
    // A BOG of zero or less skips the division and gives a stern section. The bound of 1 is also
    // where stern_table begins.
    return strip.BOG > 0 && beam / strip.BOG <= 1 ? section_type::other : section_type::stern;
}

/// How the root of the bilge keel lies, seen from the centre of gravity.
void place_keel(const RollingHull& hull, Strip& strip) {
    strip.RKD = strip.PHID = strip.COSPHD = 0;
    const auto [y, z] = strip.keel;
    // A root on the centre line keeps the zeros, since both slopes below divide by y.
    if (none(y)) return;
    strip.RKD = std::hypot(y, hull.zg - z);
    const real to_root = (z - hull.zg) / y, from_middle = z / y;
    const real half_beam = strip.half_waterline * hull.half_length();
    // Angle at the centre of gravity between the lines to the hull's edge at the water and to the
    // root. With zg 2, half beam 10 and a root at y 9, z -7 it is atan(-0.2) - atan(-1), about
    // 0.59 rad.
    strip.PHID = none(half_beam) ? std::atan(1 / to_root) : std::atan(-hull.zg / half_beam) - std::atan(to_root);
    // By the tangent of a difference, psi is the angle between the slopes seen from the centre of
    // gravity and from the origin. For the same root the slopes are -1 and -0.778, and psi is
    // about -0.124.
    const real psi = std::atan((to_root - from_middle) / (from_middle * to_root + 1));
    strip.COSPHD = std::cos(psi + strip.keel_angle);
}

}  // namespace

// Run this before TANAKA, which picks its chart by SECT. Within a strip, BOG and SCOF come first
// because classify reads them.
void BILITS(RollingHull& hull) {
    for (Strip& strip : hull.strips) {
        const real H = hull.half_length(), draught = strip.draught * H;
        const real box = strip.half_waterline * hull.length * draught;
        strip.BOG = hull.zg + draught;
        // A strip without beam or draught gets 0, which is too little for classify to call it a
        // midship section.
        strip.SCOF = box > 0 ? strip.area * H * H / box : 0;
        // Noted before SECT is overwritten. A type that was given is kept and not classified.
        strip.computed_type = strip.SECT == section_type::unknown;
        if (strip.computed_type) strip.SECT = classify(hull, strip, &strip == &hull.strips.back());
        if (hull.keel.given && strip.has_section()) place_keel(hull, strip);
    }
}

// Tables --------------------------------------------------------------------------------------------------------------

namespace {

// Angles are in radians: 0.0873, 0.1745, 0.2618, 0.3491 and 0.5235 are 5, 10, 15, 20 and 30 degrees.

struct Point {
    real x, y;
};

/// Linear between the points, and below the first; behind the last its value.
real look_up(std::span<const Point> table, real x) {
    // This test also ends the search below, which then has a point at or beyond x to stop at. The
    // table needs two or more points in rising x.
    if (x >= table.back().x) return table.back().y;
    std::size_t i = 1;
    while (table[i].x < x) ++i;
    // Below the first point its segment is carried on: bow_radius at 1.1 gives 1 + 0.2 = 1.2.
    const Point &a = table[i - 1], &b = table[i];
    return a.y + (b.y - a.y) * (x - a.x) / (b.x - a.x);
}

/// Values that change with a parameter: between its bounds, each starts at `value` and grows by `slope`.
template <std::size_t N>
struct Growing {
    real bound;  ///< holds up to here
    real start;
    std::array<real, N> value, slope;
};

// Takes the first row whose bound is not below `at`, so rows must be sorted by bound, and a value
// on a bound belongs to the lower row.
template <std::size_t N, std::size_t Rows>
std::array<real, N> grown(const std::array<Growing<N>, Rows>& rows, real at) {
    const auto row = std::ranges::find_if(rows, [at](const auto& r) { return at <= r.bound; });
    const Growing<N>& r = row == rows.end() ? rows.back() : *row;
    std::array<real, N> values;
    for (std::size_t i = 0; i < N; ++i) values[i] = r.value[i] + r.slope[i] * (at - r.start);
    return values;
}

constexpr real always = 1e30f;

/// Eddies by beam over depth below the centre of gravity; blunt sections depend on the roll amplitude.
std::array<Point, 13> midship_table(real amplitude) {
    // Widths of the second and third rows, so that a slope reads as drop over width. Halfway along
    // the second row, at 0.21815, the first value is 0.455 - 0.135 / 2 = 0.3875.
    constexpr real a = 0.2618f - 0.1745f, b = 0.0873f;
    static const std::array<Growing<5>, 4> blunt{{{0.1745f, 0, {0.455f, 0.52f, 0.42f, 0.35f, 0.52f}, {}},
                                                  {0.2618f,
                                                   0.1745f,
                                                   {0.455f, 0.52f, 0.42f, 0.35f, 0.52f},
                                                   {-0.135f / a, -0.18f / a, -0.13f / a, -0.04f / a, -0.04f / a}},
                                                  {0.3491f,
                                                   0.2618f,
                                                   {0.32f, 0.34f, 0.29f, 0.31f, 0.48f},
                                                   {-0.07f / b, -0.09f / b, -0.07f / b, -0.03f / b, -0.03f / b}},
                                                  {always, 0, {0.25f, 0.25f, 0.22f, 0.28f, 0.45f}, {}}}};
    // Only the points up to a ratio of 0.1 change with the amplitude; the others are fixed.
    const std::array<real, 5> y = grown(blunt, amplitude);
    return {{{1 / 50.f, y[0]},
             {1 / 40.f, y[1]},
             {1 / 30.f, y[2]},
             {1 / 20.f, y[3]},
             {0.1f, y[4]},
             {0.2f, 0.63f},
             {0.5f, 0.63f},
             {1.0f, 0.59f},
             {1.5f, 0.53f},
             {2.0f, 0.40f},
             {2.5f, 0.35f},
             {3.0f, 0.32f},
             {3.5f, 0.30f}}};
}

/// How fast a bilge radius takes eddies away.
real radius_exponent(real amplitude) {
    // The last row still has a slope: from 6.34 at 0.2618 it falls to about 5.28 at 0.3491.
    static const std::array<Growing<1>, 4> table{{{0.0873f, 0, {10.6f}, {}},
                                                  {0.1745f, 0.0873f, {10.6f}, {-33.715603f}},
                                                  {0.2618f, 0.1745f, {7.66f}, {-15.120274f}},
                                                  {always, 0.2618f, {6.34f}, {-12.142038f}}}};
    return grown(table, amplitude)[0];
}

/// What the flare at the water adds, by its angle; `bilge` is the bilge radius over the draught.
real flare_factor(real angle, real bilge) {
    static const std::array<Growing<4>, 5> table{
        {{0, 0, {0.855f, 0.765f, 0.682f, 0.646f}, {}},
         {0.0571f, 0, {0.855f, 0.765f, 0.682f, 0.646f}, {-1.926445f, -1.6637472f, 1.1033279f, 4.711033f}},
         {0.1142f, 0.0571f, {0.74f, 0.67f, 0.745f, 0.915f}, {0, 0.8756569f, 2.5394042f, 7.4430823f}},
         {0.1713f, 0.1142f, {0.74f, 0.72f, 0.89f, 1.34f}, {-0.7005259f, 0, 5.429074f, 10.507883f}},
         {always, 0, {0.70f, 0.72f, 1.20f, 1.94f}, {}}}};
    const std::array<real, 4> y = grown(table, bilge);
    // No flare gives 1. With `bilge` 0 and an angle of 0.1309, halfway between the second and
    // third points, the factor is 0.81. Beyond 0.5235 the last factor holds.
    const Point points[] = {{0, 1}, {0.0873f, y[0]}, {0.1745f, y[1]}, {0.3491f, y[2]}, {0.5235f, y[3]}};
    return look_up(points, angle);
}

// Radius over section width, by depth over beam. It starts at 1.2, the ratio above which classify
// picks a bow section.
constexpr Point bow_radius[] = {{1.2f, 1}, {1.4f, 0.6f}, {1.6f, 0.34f}, {1.8f, 0.15f}, {2, 0.04f}, {2.05f, 0}};
constexpr Point stern_table[] = {{1, 0.22f}, {1.25f, 0.24f}, {1.5f, 0.30f}, {2, 0.50f}, {2.25f, 0.63f}};

/// A section in the units of the input.
struct Extent {
    real width = 0;            ///< from the innermost to the outermost point
    real bottom = 0, top = 0;  ///< z
};

// Depths are compared by size and returned as negative z. With H 100 and z from -0.1 to -0.02,
// `bottom` is -10 and `top` -2. At least one offset must exist.
Extent extent_of(const Strip& strip, real H) {
    real inner = strip.offsets[0].y, outer = inner, deepest = 0, highest = std::abs(strip.offsets[0].z);
    for (const auto& [y, z] : strip.offsets) {
        inner = std::min(inner, y);
        outer = std::max(outer, y);
        deepest = std::max(deepest, std::abs(z));
        highest = std::min(highest, std::abs(z));
    }
    // When the last point is on the centre line, the width runs from the innermost point to y = 0.
    if (none(strip.offsets.back().y)) outer = 0;
    return {H * (outer - inner), -H * deepest, -H * highest};
}

// With width 10, bottom -8 and zg 2, RGB is 10, the ratio 2 and EDDY 0.50. Past 2.25 the last
// value is kept and a warning names the strip, counted from 1.
void stern_eddies(const RollingHull& hull, const Extent& section, int number, Strip& strip) {
    strip.RGB = std::abs(section.bottom - hull.zg);
    const real ratio = 2 * section.width / strip.RGB;
    strip.EDDY = look_up(stern_table, ratio);
    if (ratio > 2.25f)
        print_file().write("(/,' *** WARNING FROM TANAKA : OUTSIDE TABLE : BDG=',E12.4,' FOR STRIP ',I3)", ratio,
                           number);
}

/// Sections with a flare at the water make other eddies; `radius` is that of the bilge.
real with_flare(const Strip& strip, const Extent& section, real radius, real eddies) {
    const SectionPoint &last = strip.offsets.back(), &before = strip.offsets.end()[-2];
    if (last.y <= before.y) return eddies;
    // The last point is taken to lie at the water, so the height of the segment is the depth of
    // the point before it.
    const real angle = std::atan((last.y - before.y) / -before.z);
    return eddies * flare_factor(angle, radius / -section.bottom);
}

void midship_eddies(const RollingHull& hull, const Extent& section, real amplitude, Strip& strip) {
    const real depth = section.bottom - hull.zg, radius = strip.bilge_radius;
    constexpr real rounded = 0.41421354f;  // sqrt(2) - 1: from the corner to a round bilge of radius 1
    // Distance from the centre of gravity to the corner of the bilge, less what the rounding cuts
    // off.
    strip.RGB = std::hypot(section.width, depth) - rounded * radius;
    const real sharp = look_up(midship_table(amplitude), 2 * section.width / std::abs(depth));
    // The value for a sharp corner fades with radius over draught. A ratio of 2 gives 0.40; radius
    // 0.8 on draught 8 at amplitude 0.0873 leaves 0.40 * exp(-1.06), about 0.14.
    const real eddies = sharp * std::exp(-radius_exponent(amplitude) * radius / -section.bottom);
    strip.EDDY = with_flare(strip, section, radius, eddies);
}

void bow_eddies(const RollingHull& hull, const Extent& section, real amplitude, Strip& strip) {
    strip.RGB = std::abs(section.bottom - hull.zg);
    // A section whose top is at least 1e-4 of the half length under water skips the charts and
    // keeps 0.63 with no radius.
    const bool below_water = section.top + 1e-4f * hull.half_length() <= 0;
    real radius = 0, eddies = 0.63f;
    if (!below_water) {
        const real slender = strip.RGB / (2 * section.width);
        // Depth over beam of 1.6 with width 5 gives a radius of 0.34 * 5 = 1.7. The table reaches
        // 0 at 2.05, so nothing is lost by not reading it there.
        if (slender < 2.05f) radius = look_up(bow_radius, slender) * section.width;
        eddies = look_up(midship_table(amplitude), 1 / slender) *
                 std::exp(-radius_exponent(amplitude) * radius / -section.bottom);
    }
    strip.EDDY = with_flare(strip, section, radius, eddies);
}

}  // namespace

// The amplitude is in radians, like the bounds of the tables. Results are reset first, so the call
// can be repeated for another amplitude, and strips that are passed over hold 0. A type that is
// neither stern, midship nor other goes to the bow chart, so SECT must be settled before.
void TANAKA(real amplitude, RollingHull& hull) {
    int number = 0;
    for (Strip& strip : hull.strips) {
        ++number;
        strip.EDDY = strip.RGB = 0;
        if (!strip.has_section() || strip.SECT == section_type::other) continue;
        const Extent section = extent_of(strip, hull.half_length());
        if (strip.SECT == section_type::stern)
            stern_eddies(hull, section, number, strip);
        else if (strip.SECT == section_type::midship)
            midship_eddies(hull, section, amplitude, strip);
        else
            bow_eddies(hull, section, amplitude, strip);
    }
}

}  // namespace korva
