// Friction after Kato, eddies with Tanaka's coefficients, bilge keels by the force on the keel and the pressure that it
// changes on the hull.
#include <cmath>

#include "korva/motions/hull_strips.h"
#include "numerics/constants.h"

namespace korva {

namespace {

real finite(real value) { return std::isfinite(value) ? value : 0; }

/// Viscosity over sqrt(g L^3), and displaced volume over H^3.
real relative_viscosity(const RollingHull& hull) {
    return hull.viscosity / std::sqrt(hull.gravity * hull.length * hull.length * hull.length);
}
real relative_volume(const RollingHull& hull) { return 8 * hull.volume; }

real cube(real x) { return x * x * x; }

}  // namespace

RollDamping FRCEDD(const RollingHull& hull, real amplitude, real omega) {
    const real H = hull.half_length(), volume = relative_volume(hull), viscosity = relative_viscosity(hull);
    const real E = 0.05305164f * omega;  // w / (6 pi), for each radian
    constexpr real one_over_pi = 0.31830984f;
    RollDamping sum;
    for (const Strip& strip : hull.strips) {
        if (!strip.has_section()) continue;
        const real fullness = strip.area / strip.beam / strip.draught;
        const real radius =
            ((0.887f + 0.145f * fullness) * (1.7f * strip.draught + fullness * strip.beam) + 2 * hull.zg / H) *
            one_over_pi;
        // The Reynolds number at a roll of one radian is 3.22 r^2 / (T nu). With r over L/2, w over sqrt(g/L) and nu
        // over sqrt(g L^3) that is 3.22 / (8 pi) r^2 w / nu. It grows with the square of the amplitude: laminar
        // friction is the same for all of them.
        const real reynolds = 0.12811972f * radius * radius * omega / viscosity;
        real friction = 1.328f / std::sqrt(reynolds);
        if (!hull.laminar && amplitude > 0)
            friction += 0.014f * amplitude * std::pow(reynolds * amplitude * amplitude, -0.114f);
        sum.friction += finite(2 * E * cube(radius) * strip.SWET * friction / volume);
        sum.eddies += finite(2 * E * amplitude * cube(strip.RGB / H) * strip.SWET * strip.EDDY / volume);
    }
    return sum;
}

namespace {

/// What the keel does by the pressure that it changes on the hull, over the force on the keel itself.
real hull_pressure(const RollingHull& hull, const Strip& strip, real half_beam, real depth) {
    const real draught = strip.draught * hull.half_length(), r = strip.bilge_radius / draught;
    const real Cp = 1.34f * std::sin(3.14159f * r / 3.6f) / (1 + 0.162f * std::sin(3.14159f * (r - 0.9f) / 1.8f));
    const real slope = std::tan(0.7853975f), sine = std::sin(0.7853975f);  // of 45 degrees
    const real P1 = (slope * half_beam - depth) * sine, P2 = depth - draught / 3;
    const real P3 = 0.88f * ((depth - draught) - 0.54f * (half_beam - draught * slope));
    const real girth = strip.SD * hull.half_length();
    return strip.COSPHD + 0.5f * girth * (P1 + P2 - Cp * (P2 - P3)) / (hull.keel.beam * strip.RKD);
}

/// Correction for the Reynolds number of the keel.
real scale_effect(real K) {
    if (K > 1000) return 1;
    const real lg = std::log10(K);
    return 1.95f - 0.25f * lg + 0.2f * std::sin(3.1416f * (lg - 2.19f) / 0.54f);
}

}  // namespace

real BKDAMP(const RollingHull& hull, real amplitude, real omega) {
    if (amplitude <= 0) return 0;
    const real L = hull.length, H = hull.half_length(), beam = hull.keel.beam;
    const real period = 6.28318f * std::sqrt(L / hull.gravity) / omega;
    real sum = 0;
    for (const Strip& strip : hull.strips) {
        if (!strip.has_section() || strip.DELTAD == 0 || strip.RKD == 0) continue;
        const bool has_waterline = std::abs(strip.half_waterline) >= 1e-6f;
        const real half_beam = has_waterline ? strip.beam * H / 2 : 0;
        const real depth = std::abs(strip.draught * H + hull.zg), radius = strip.bilge_radius, arm = strip.RKD;
        const real f1 = radius == 0 ? 4.5f : 1 + 3.5f * std::exp(-9 * radius / std::sqrt(depth * half_beam));
        const real F3 = hull_pressure(hull, strip, half_beam, depth);
        const real CD = 0.6f - 2.03f * std::exp(-25 * beam / (arm * std::pow(strip.PHID, 0.75f)));
        const real CR = scale_effect(8 * omega * amplitude * beam * arm / (L * L * relative_viscosity(hull) * 6.2832f));
        const real Kc = amplitude * arm * std::pow(strip.PHID, 1.7f) /
                        (std::sqrt(beam * numerics::units_per_metre(hull.gravity)) * period);
        const real E3 = 1.98f * std::exp(-11 * beam / hull.keel.length);
        const real G2 = (1.44f + 3.8f * cube(strip.PHID)) / (2.68f * std::pow(Kc, CD));
        const real G1 = 4 * omega * amplitude * beam * strip.DELTAD * cube(arm / H) / (3 * 3.14159f * L * L);
        sum += finite(2 * f1 * F3 * G1 * CR * E3 * G2 / relative_volume(hull));
    }
    return sum;
}

}  // namespace korva
