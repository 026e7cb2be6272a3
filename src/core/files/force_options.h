// The sixteen options of the force control file: what vizuv computes, and which numeric files it writes.
#pragma once

#include <array>
#include <vector>

#include "core/files/numeric_files.h"

namespace core {

/// The sixteen options of the control file, by their number there and in messages. Each asks for a kind of result; most
/// take 0 or 1, some name the way to find it.
enum class ForceOption {
    added_mass = 1,     ///< added mass and damping
    haskind_force,      ///< exciting forces by the Haskind relation
    diffraction_force,  ///< exciting forces from the diffraction potential
    motion,             ///< 1 with the Haskind forces, 2 with the diffraction forces
    body_flow,          ///< 1 pressure on the hull, 2 velocity, 3 both; 10 more: pressure also by its parts
    field_pressure,     ///< at the field points: 1 from potentials, 2 from sources
    field_velocity,
    momentum_drift,   ///< 1 for each heading with itself, 2 for all pairs of headings
    pressure_drift,   ///< likewise; panels must get thin towards waterline and edges
    quadratic_force,  ///< second order from here on: what first-order results alone bring
    indirect_force,   ///< the whole force, by a relation like Haskind's
    direct_force,     ///< the whole force, from the second-order potential
    second_body_pressure,
    second_field_pressure,
    second_elevation,
    second_motion,  ///< 1 with the indirect force, 2 with the direct force, both with what first-order rotation adds
};

/// IOPTN, the sixteen options of the control file, and what they ask for.
struct ForceOptions {
    std::array<int, 16> value{};

    int& operator[](ForceOption option) { return value[int(option) - 1]; }
    int operator[](ForceOption option) const { return value[int(option) - 1]; }

    bool none() const { return value == std::array<int, 16>{}; }
    /// I2NDRQ: 0 none, 1 from first-order results alone, 2 by the indirect method, 3 from the second-order potential,
    /// which is solved, 4 both of these.
    int second_order() const;

    /// Whether more than quadratic forces is asked for: korva takes the pressures on the hull along with these.
    bool second_potential() const;

    // Computations that serve more than one option.
    bool added_mass() const { return (*this)[ForceOption::added_mass] == 1 || (*this)[ForceOption::motion] > 0; }
    bool haskind_force() const { return (*this)[ForceOption::haskind_force] == 1 || (*this)[ForceOption::motion] == 1; }
    bool diffraction_force() const {
        return (*this)[ForceOption::diffraction_force] == 1 || (*this)[ForceOption::motion] == 2;
    }
    bool body_flow() const {
        return (*this)[ForceOption::body_flow] > 0 || (*this)[ForceOption::pressure_drift] > 0 || second_order() > 0;
    }
    bool field_flow() const {
        return (*this)[ForceOption::field_pressure] > 0 || (*this)[ForceOption::field_velocity] > 0;
    }

    // Files of option 5.
    bool pressure_file() const {
        return (*this)[ForceOption::body_flow] == 1 || (*this)[ForceOption::body_flow] == 3 || pressure_parts();
    }
    bool velocity_files() const {
        return (*this)[ForceOption::body_flow] >= 2 && (*this)[ForceOption::body_flow] != 11;
    }
    bool pressure_parts() const {  ///< diffraction and radiation apart
        return (*this)[ForceOption::body_flow] == 11 || (*this)[ForceOption::body_flow] == 13;
    }
};

/// The numeric files that the options ask for.
std::vector<Numeric> wanted_files(const ForceOptions& options);

/// Those that wave-drift damping has besides.
std::vector<Numeric> wanted_drift_files(const ForceOptions& options);

}  // namespace core
