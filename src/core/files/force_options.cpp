/*
 * Turns the sixteen option values into decisions: how far the second order has to go, and which
 * numeric files are to be written. wanted() judges one kind of file, and wanted_files() asks it
 * about each kind in turn. wanted_drift_files() has a table of its own, from options to groups of
 * files. Nothing is stored, so an answer follows from the values at the time of the call.
 */
#include "core/files/force_options.h"

namespace core {

using enum ForceOption;

int ForceOptions::second_order() const {
    const ForceOptions& option = *this;
    // These need the second-order potential itself; second_motion does so only at 2, since 1 goes
    // with the indirect force.
    const bool solved = option[direct_force] == 1 || option[second_body_pressure] == 1 ||
                        option[second_field_pressure] == 1 || option[second_elevation] == 1 ||
                        option[second_motion] == 2;
    // With direct_force and indirect_force both 1 the answer is 4, with direct_force alone it is
    // 3.
    if (solved) return option[indirect_force] == 1 ? 4 : 3;
    if (option[indirect_force] == 1 || option[second_motion] == 1) return 2;
    // Reached only when neither method is asked for, so the option's own 0 or 1 is the answer.
    return option[quadratic_force];
}

// Second-order pressure on the hull counts only without quadratic forces: with both options at 1
// and the others at 0 this is false, while second_order() gives 3.
bool ForceOptions::second_potential() const {
    const ForceOptions& option = *this;
    return option[indirect_force] == 1 || option[direct_force] == 1 || option[second_field_pressure] == 1 ||
           option[second_elevation] == 1 || option[second_motion] > 0 ||
           (option[second_body_pressure] == 1 && option[quadratic_force] != 1);
}

namespace {

/// Whether the options ask for a file.
bool wanted(Numeric kind, const ForceOptions& options) {
    switch (kind) {
        case Numeric::added_mass:
            // Tests the option itself and not added_mass(): with only motion at 1 the added mass
            // counts as computed, but its file isn't asked for.
            return options[added_mass] == 1;
        case Numeric::haskind_force:
            return options[haskind_force] == 1;
        case Numeric::diffraction_force:
            return options[diffraction_force] == 1;
        case Numeric::motion:
            return options[motion] > 0;
        case Numeric::body_pressure:
            return options.pressure_file();
        case Numeric::body_vx:
        case Numeric::body_vy:
        case Numeric::body_vz:
            return options.velocity_files();
        case Numeric::diffraction_pressure:
        case Numeric::radiation_pressure:
            return options.pressure_parts();
        case Numeric::panels:
            return options[body_flow] > 0 || options[second_body_pressure] == 1;
        case Numeric::field_pressure:
            return options[field_pressure] > 0;
        case Numeric::field_vx:
        case Numeric::field_vy:
        case Numeric::field_vz:
            return options[field_velocity] > 0;
        case Numeric::points:
            return options[field_pressure] == 1 || options[field_velocity] > 0 || options[second_field_pressure] == 1;
        case Numeric::momentum_drift:
            return options[momentum_drift] > 0;
        case Numeric::pressure_drift:
            return options[pressure_drift] > 0;
        case Numeric::quadratic_force_sum:
        case Numeric::quadratic_force_difference:
            return options[quadratic_force] == 1;
        case Numeric::indirect_force_sum:
        case Numeric::indirect_force_difference:
            return options[indirect_force] == 1;
        case Numeric::direct_force_sum:
        case Numeric::direct_force_difference:
            return options[direct_force] == 1;
        case Numeric::body_pressure_sum:
        case Numeric::body_pressure_difference:
            return options[second_body_pressure] == 1;
        case Numeric::field_pressure_sum:
        case Numeric::field_pressure_difference:
            return options[second_field_pressure] == 1;
        case Numeric::elevation_sum:
        case Numeric::elevation_difference:
        case Numeric::surface_points:
            return options[second_elevation] == 1;
        case Numeric::motion_sum:
        case Numeric::motion_difference:
            return options[second_motion] > 0;
        // The kinds that wanted_drift_files() lists end up here, so wanted_files() never returns
        // them.
        default:
            return false;
    }
}

}  // namespace

std::vector<Numeric> wanted_files(const ForceOptions& options) {
    std::vector<Numeric> files;
    // The numbers below numeric_kinds are cast to kinds, so the list has the order of the enum and
    // no kind twice.
    for (std::size_t k = 0; k < numeric_kinds; ++k)
        if (wanted(Numeric(k), options)) files.push_back(Numeric(k));
    return files;
}

std::vector<Numeric> wanted_drift_files(const ForceOptions& options) {
    using enum Numeric;
    std::vector<Numeric> files;
    const auto add = [&](bool asked, std::initializer_list<Numeric> kinds) {
        if (asked) files.insert(files.end(), kinds);
    };
    // Within this function the names of Numeric hide the like names of ForceOption, so the options
    // need their type in front.
    add(options[ForceOption::added_mass] == 1, {added_mass_K, added_mass_U, added_mass_V, added_mass_O});
    add(options[ForceOption::haskind_force] == 1, {haskind_force_B, haskind_force_U, haskind_force_V, haskind_force_O});
    add(options[ForceOption::diffraction_force] == 1,
        {diffraction_force_B, diffraction_force_U, diffraction_force_V, diffraction_force_O});
    add(options[ForceOption::motion] > 0, {motion_B, motion_with_current, motion_V, motion_O});
    // At 2 the option asks for velocity alone, and the files here are of pressure; 1, 3, 11 and 13
    // bring them.
    add(options[ForceOption::body_flow] > 0 && options[ForceOption::body_flow] != 2,
        {body_pressure_U, body_pressure_V, body_pressure_O});
    add(options[ForceOption::field_pressure] > 0, {pressure_with_current, field_pressure_V, field_pressure_O});
    add(options[ForceOption::momentum_drift] > 0, {drift_damping, energy_flux});
    return files;
}

}  // namespace core
