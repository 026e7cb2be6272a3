/*
 * Finds the factors between two unit systems by way of dimensions: each system gives its unit for
 * a quantity, and the factor is the unit of `from` over that of `to`. The scales are shared state
 * of the program: RWDIMI sets them and RWDIMF reads them, so RWDIMI goes first. run_scales
 * collects a set from the options but doesn't install it.
 */
#include "korva/store/scaling.h"

#include <cmath>
#include <optional>

#include "frame/messages.h"
#include "korva/store/options.h"

namespace korva {

namespace {

// Empty until RWDIMI runs; RWDIMF tells by this that scales are missing.
std::optional<Scales> RWDCOM;

/// One unit of a quantity in dimensions: of its first component, and what each further one is multiplied by.
struct Unit {
    // A step of 1 suits quantities of a single value: their three factors come out equal.
    double first = 1, step = 1;
};

// For restoring the units rise as rho g L^2, rho g L^3, rho g L^4; for motion they go from A to A
// / L. Velocity divides by `w`, so it needs a frequency other than zero.
Unit holta_unit(const Scales& s, Quantity quantity, double w) {
    const double rho = s.density, L = s.length, A = s.amplitude, g = s.gravity;
    switch (quantity) {
        case Quantity::added_mass:
            return {rho * L * L * L, L};
        case Quantity::damping:
            return {rho * w * L * L * L, L};
        case Quantity::restoring:
            return {rho * g * L * L, L};
        case Quantity::force:
            return {rho * g * A * L * L, L};
        case Quantity::pressure:
            return {rho * g * A};
        case Quantity::motion:
            return {A, 1 / L};
        case Quantity::velocity:
            return {g * A / (L * w)};
        case Quantity::drift:
        case Quantity::second_force:
            return {rho * g * A * A * L, L};
        case Quantity::second_motion:
            return {A * A / L, 1 / L};
        case Quantity::second_pressure:
            return {rho * g * A * A / L};
    }
    return {};
}

/// The store differs where it goes by the displaced mass and by the frequency sqrt(g/L).
Unit store_unit(const Scales& s, Quantity quantity) {
    const double mass = double(s.density) * s.volume, L = s.length, A = s.amplitude, g = s.gravity;
    switch (quantity) {
        case Quantity::added_mass:
            return {mass, L};
        case Quantity::damping:
            return {mass * std::sqrt(g / L), L};
        case Quantity::restoring:
            return {mass * g / L, L};
        case Quantity::force:
            return {mass * g * A / L, L};
        case Quantity::velocity:
            return {std::sqrt(g / L) * A};
        default:
            // Zero will do as the frequency, because damping and velocity, which alone use it, are
            // answered above.
            return holta_unit(s, quantity, 0);
    }
}

Unit unit(Units units, const Scales& scales, Quantity quantity, real omega) {
    switch (units) {
        case Units::holta:
            return holta_unit(scales, quantity, omega);
        case Units::store:
            return store_unit(scales, quantity);
        default:
            return {};
    }
}

}  // namespace

Scales run_scales() {
    return {.density = REACOM(Real::density),
            .length = REACOM(Real::length),
            .amplitude = 1,
            .gravity = REACOM(Real::gravity),
            .volume = REACOM(Real::displacement)};
}

void RWDIMI(const Scales& scales) { RWDCOM = scales; }

Factors RWDIMF(Units from, Units to, Quantity quantity, real omega) {
    if (!RWDCOM) {
        frame::issue({"The KORVA-HOLTA scaling sub-system", "has not been properly initialised.",
                      "Include the entry RWDIMI prior to ", "this entry point (RWDIMF)"},
                     {}, 2);
        return {{-999999, -999999, -999999}};
    }
    // Added mass from holta to store has first = L^3 / volume and step = L / L = 1: with L = 100
    // and a volume of 50000 all three factors are 20.
    const Unit a = unit(from, *RWDCOM, quantity, omega), b = unit(to, *RWDCOM, quantity, omega);
    const double first = a.first / b.first, step = a.step / b.step;
    return {{real(first), real(first * step), real(first * step * step)}};
}

}  // namespace korva
