#include "korva/input/echo/echo_equilibrium.h"

#include <algorithm>
#include <cmath>

#include "base/modes.h"
#include "korva/input/echo/echo.h"
#include "korva/motions/line_restoring.h"
#include "korva/store/angles.h"
#include "korva/store/report.h"

namespace korva {

namespace {

using namespace modes;

struct StaticLoad {
    Vec3 force, moment;
};

StaticLoad static_load(const InputUnits& u, const BodyData& b) {
    StaticLoad load;
    const std::span<const real> lines = ARRCOM(RealRow::mooring_pretension);
    if (u.bodies == 1 && lines.size() == 6) {
        std::copy_n(lines.begin(), 3, load.force.a.begin());
        std::copy_n(lines.begin() + 3, 3, load.moment.a.begin());
    }
    const auto add = [&](real up, const Vec3& at) {
        load.force[2] += up;
        load.moment[0] += up * at[1];
        load.moment[1] -= up * at[0];
    };
    add(u.g * u.rho * b.volume, b.buoyancy);
    add(-u.g * b.mass, b.gravity);
    for (const Tank& tank : b.tanks)
        if (!tank.empty) add(-u.g * tank.mass, tank.centre);
    return load;
}

void print_load(const StaticLoad& load, bool all) {
    constexpr std::string_view included = "(TLP AND MOORING PRETENSION INCLUDED)", force = "M*L/T**2",
                               moment = "M*L**2/T**2";
    if (!all) {
        value_line("SUM OF TOTAL BUOYANCY AND GRAVITY FORCES", "F3", load.force[2], force);
        value_line("STATIC MOMENT ABOUT THE X-AXIS", "M1", load.moment[0], moment);
        value_line("STATIC MOMENT ABOUT THE Y-AXIS", "M2", load.moment[1], moment);
        return;
    }
    constexpr std::string_view forces[] = {"F1", "F2", "F3"}, moments[] = {"M1", "M2", "M3"};
    const auto label = [&](int i, std::string_view first) { return i == 0 ? first : i == 1 ? included : ""; };
    for (int i = 0; i < 3; ++i) value_line(label(i, "TOTAL STATIC FORCES"), forces[i], load.force[i], force);
    for (int i = 0; i < 3; ++i) value_line(label(i, "TOTAL STATIC MOMENTS"), moments[i], load.moment[i], moment);
}

/// A body that must find its own balance is in error where a held one gets a warning.
void out_of_balance(Findings& found, std::string_view text) {
    if (LOGCOM(Option::solve_motions))
        echo_error(found, text, "*** ERROR ***");
    else
        print_warning(found, text);
}

/// Whether what holds a body in heave is stiff enough to carry all of its weight, as the ground does.
bool is_carried(const InputUnits& u, const BodyData& b) { return b.held(heave, heave) >= b.mass / u.mass; }

/// The same in every direction, by a given stiffness. A hinge lets the body turn, and then its pull counts.
bool has_foundation(const InputUnits& u, const BodyData& b) {
    const real weight = b.mass / u.mass;
    const auto carries = [&](Mode along, Mode turn) {
        const real stiffness = b.held(along, along), both = b.held(along, turn);
        return stiffness >= weight && b.held(turn, turn) - both * both / stiffness >= weight;
    };
    return !has_lines() && is_carried(u, b) && carries(surge, pitch) && carries(sway, roll);
}

/// Legs, lines or a given stiffness let a body hardly sink whatever it weighs, and what is wholly under water sinks to
/// the bed by any weight. Then it counts how deep it would sink in the water alone, or how much of the buoyancy is
/// missing. One of several bodies may hang on another.
bool hides_imbalance(const InputUnits& u, const BodyData& b, real F3, real deepest) {
    const real water = b.water(heave, heave), percent = std::max(1.0f, REACOM(Real::waterline_tolerance));
    const bool hidden = b.held(heave, heave) > 0 ? u.bodies == 1 && !has_foundation(u, b) : water <= no_stiffness;
    return hidden && LOGCOM(Option::solve_motions) &&
           std::abs(F3) > std::max(percent / 100 * u.g * u.rho * b.volume, deepest * u.stiffness * water);
}

/// Whether a hull that should float is cut off at the sea bed. A quay or a foundation stands there.
bool runs_aground(const InputUnits& u, const BodyData& b) {
    return b.on_bed && LOGCOM(Option::solve_motions) && !is_carried(u, b);
}

}  // namespace

void print_equilibrium(const InputUnits& u, const BodyData& b, Findings& found) {
    block_heading("EQUILIBRIUM OF STATIC FORCES AND MOMENTS:");
    const StaticLoad load = static_load(u, b);
    print_load(load, u.bodies == 1 && has_lines());

    const Mat6 C = b.water + b.held;
    const auto over = [](real by, real stiffness) { return stiffness > no_stiffness ? by / stiffness : 0; };
    const real up = load.force[2] / u.stiffness, rise = over(up, C(heave, heave));
    // One of several bodies may hang on another: then it counts how far the water alone would let it go.
    const real DZ = u.bodies == 1 ? rise : over(up, b.water(heave, heave));
    value_line("CORRESPONDING VERTICAL TRANSLATION", "DZ", DZ, "L");
    // The body sinks or rises first, which brings moments of its own where the waterplane is off the axes.
    const auto left = [&](real moment, Mode mode) {
        return moment / (u.L * u.L * u.stiffness) - rise / u.L * C(heave, mode);
    };
    const real heeling = left(load.moment[0], roll), trimming = left(load.moment[1], pitch);
    const auto angle = [&](real moment, real stiffness) { return over(moment, stiffness) * printed_degrees; };
    value_line("               TRIM ANGLE IN ROLL", "ALFAX", angle(heeling, b.stability.heel), "DEG");
    value_line("               TRIM ANGLE IN PITCH", "ALFAY", angle(trimming, b.stability.trim), "DEG");

    const real deepest = REACOM(Real::waterline_tolerance) * u.L / 100;
    if (std::abs(DZ) > deepest)
        out_of_balance(found, "TOLWL IS EXCEEDED. BUOYANCY AND WEIGHT IS OUT OF BALANCE.");
    else if (hides_imbalance(u, b, load.force[2], deepest)) {
        print_warning(found,
                      "F3 IS ABOVE 1 PERCENT OF THE BUOYANCY. CHECK THE MASS, THE PANELS, AND THE PRETENSION OF WHAT "
                      "HOLDS THE BODY.");
        print_file().write("(5X,A)", "TOO FEW PANELS AROUND A COLUMN DISPLACE LESS THAN IT DOES.");
    }
    if (runs_aground(u, b))
        print_warning(
            found,
            "THE HULL ENDS AT THE SEA BED, BUT NOTHING CARRIES IT THERE. CHECK THE WATER DEPTH, OR GIVE A STIFFNESS.");
    // Lines and legs may carry what a distance of the two centres leaves over.
    const Vec3 apart = b.buoyancy - loaded_centre(b.mass, b.gravity, b.tanks);
    const real furthest = REACOM(Real::gravity_tolerance) * u.L / 100;
    const bool carried = has_lines() && u.L * std::hypot(heeling, trimming) <= furthest;
    if (std::hypot(apart[0], apart[1]) > furthest && !carried)
        out_of_balance(found,
                       "TOLCG IS EXCEEDED. DIFFERENT HORISONTAL POSITION OF CENTRE OF BUOYANCY AND CENTRE OF GRAVITY.");
    if (!b.upright) {
        print_warning(found, "THE METACENTRIC HEIGHT IS ZERO OR NEGATIVE.");
        print_file().write("(5X,A,A,A)", "THIS IMPLIES THAT ",
                           u.bodies == 1 ? "THE MODEL" : "THE BODY WITH WHAT HOLDS IT", " IS NOT STABLE.");
    }
}

}  // namespace korva
