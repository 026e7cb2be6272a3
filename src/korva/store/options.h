// What the input decides for the whole run: logical options, parameters and small tables. The input step fills the
// store once; every later step reads it.
//
//     if (LOGCOM(Option::panel_model)) ...
//     const real length = REACOM(Real::length);
//     for (real period : ARRCOM(RealRow::periods)) ...
//
// The numbers behind the names are those of the print file's tables and of the messages. Rows are counted from 0 in the
// code, like any array.
#pragma once

#include <array>
#include <span>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace korva {

/// Logical options. INILOG alone sets them; what it doesn't set stays false.
enum class Option : int {
    data_check = 1,
    analysis = 2,  ///< neither: the potentials alone are computed and saved
    save_potentials = 11,
    begins_save_file = 12,  ///< IRES 200: always; from 300 on: where there is none; no step reads it
    panel_model = 15,
    morison_model = 16,
    radiation = 17,
    diffraction = 18,
    diffracted_wave_on_members = 21,
    linear_drag_in_steps = 22,
    current = 23,
    time_steps = 24,  ///< member loads are real values at phase steps, not complex amplitudes
    loads_to_wave_surface = 25,
    motions_wanted = 26,  ///< solved or prescribed
    solve_sources = 27,
    source_strengths = 28,
    hull_velocities = 29,
    linearise_drag = 30,
    finite_depth = 31,
    sea_bed = 32,
    iterative_solver = 33,
    haskind_suffices = 34,  ///< for the wave's forces: nothing else needs the diffraction potential
    second_order = 40,
    section_matrices = 45,  ///< sectional loads also as matrices and forces of the radiation problem
    prescribed_motions = 46,
    second_order_member_loads = 47,
    member_loads_by_pair = 48,
    ties_from_input_file = 51,  ///< of panels to members; always, for there are no other cards
    damping_given = 61,         ///< one matrix for all waves
    damping_given_by_wave = 62,
    restoring_given = 63,  ///< one matrix for all waves
    restoring_given_by_wave = 64,
    critical_damping = 65,
    headings = 66,
    roll_damping = 67,  ///< viscous, from the hull's shape
    load_files_without_morison = 71,
    formatted_results = 72,
    unformatted_results = 73,
    result_file = 75,
    global_print = 76,
    added_mass = 81,
    haskind_force = 82,      ///< as in core::ForceOption
    diffraction_force = 83,  ///< likewise
    solve_motions = 84,
    velocities_in_field = 85,
    field_pressures = 86,
    field_velocities = 87,
    drift = 88,
    natural_periods = 89,
    natural_periods_by_wave = 90,
    panel_sections = 91,
    morison_sections = 92,
    member_loads_wanted = 93,  ///< on each part, by prints, sections or load files
    panel_pressures = 94,
    sum_panel_loads = 95,
    momentum_drift = 96,
    fixed = 97,
    selected_panels = 98,
    wetted_fraction = 99,       ///< scales the pressure on a face that is partly in the water
    splash_zone = 100,          ///< the pressure fades out around still water
    print_models = 101,         ///< print level 1 and above
    print_distributions = 102,  ///< 2 and above: of pressures and loads
    dump = 103,                 ///< 3 and above: details of the load transfer
    trace = 104,                ///< 4 and above: entering and leaving routines
    trace_all = 105,            ///< 5
    print_part_loads = 111,     ///< of members, part by part
    print_pressures = 112,
    print_field_points = 113,
    print_global_results = 114,
    minimum_print = 115,
    print_section_loads = 116,
    print_individual = 117,  ///< results of each theory beside their sum
    print_velocities = 118,
    member_velocities_on_file = 120,  ///< as HYDDUMP asks; no step reads it
    beam_load_files = 121,
    shell_load_files = 122,
    combine_load_cases = 123,
    formatted_load_files = 124,
    static_loads = 131,
    dynamic_loads = 132,
    mass_on_members = 133,
    mooring_loads_on_file = 134,
    added_mass_on_file = 135,
    static_accelerations = 136,
    dynamic_accelerations = 137,
    complex_results = 141,  ///< amplitudes, not values at phase angles
    inertia_relief = 142,
    gravity_in_accelerations = 143,
    rigid_accelerations = 144,  ///< as those of the whole body, not of each node
    hydrostatic_pressure_change = 145,
    drift_damping = 146,  ///< wave-drift damping
    print_accelerations = 147,
    member_forces_on_file = 148,
    reference_point = 149,         ///< results are moved to a point that the user gives
    members_given = 151,           ///< there is a Morison model
    members_from_model = 152,      ///< which is a finite-element model
    panels_given = 153,            ///< there is a panel model, be it used or not
    panels_by_superelement = 154,  ///< its panels are known by superelement, occurrence and number
    dual_model = 155,              ///< members carry the loads of the panels tied to them
    matrix_file = 156,
    offbody_surface = 157,
    mass_known = 161,          ///< given, or that of a model
    mass_from_elements = 162,  ///< that of the mass model
    mass_given = 163,
    mass_from_model = 164,  ///< that of the mass model or of the members
    mass_from_morison = 165,
    hydrostatics = 171,  ///< always
    unread_174 = 174,    ///< always; no step reads it
    restoring_members = 175,
    restoring_panels = 176,
    symmetric_y = 181,  ///< about y = 0
    symmetric_x = 182,  ///< about x = 0
    section_types_computed = 185,
    bilge_keel = 186,
    points_in_body_axes = 187,  ///< off-body points are given so
};

/// Integer parameters.
enum class Integer : int {
    morison_model = 1,
    panel_model = 2,
    members = 3,  ///< Morison elements
    panels = 4,   ///< of the modelled part of all bodies
    couplings = 5,
    mass_model = 6,
    symmetry_planes = 7,
    waves = 8,
    headings = 9,
    phase_angles = 10,
    pressure_points = 11,
    velocity_points = 12,
    property_cards = 13,  ///< korvaB3
    generated_rows = 14,  ///< korvaB2: rows of Morison elements
    current_profiles = 15,
    current_levels = 16,
    sections = 17,
    quadrature = 20,
    logarithm = 21,
    panel_size = 22,                 ///< what `gadro` measures a panel by
    radiation_of_some_modes = 23,    ///< unless 0, only IntegerRow::modes are solved
    diffraction_of_some_modes = 24,  ///< unless 0, parts of symmetry without a mode to solve are left out
    member_points = 27,              ///< field points on Morison members
    mooring_elements = 28,
    irregular_frequencies = 29,
    solved_periods = 30,
    save = 31,
    wave_on_members = 33,  ///< see WaveOnMembers
    drag_in_steps = 34,
    solver = 35,
    damping_given = 36,          ///< 1: one matrix for all waves
    damping_given_by_wave = 37,  ///< matrices for single waves
    result_form = 38,
    first_load_case = 40,  ///< on the load files of shells; 0: behind those of the model
    static_loads = 41,     ///< 41 to 44: places of the kinds of load cases, see LoadCases
    static_accelerations = 42,
    dynamic_loads = 43,
    dynamic_accelerations = 44,
    structural_model = 45,
    load_symmetry_x = 46,  ///< which part of the wave loads goes on file, see LOADCD; not the planes of the hull
    load_symmetry_y = 47,
    restoring_given = 48,  ///< 1: one matrix for all waves
    restoring_given_by_wave = 49,
    critical_damping = 50,
    bodies = 52,
    waterline_panels = 53,  ///< sides of panels in the waterline, when drift forces need them
    by_elevation = 54,      ///< 1: wave pressures in time steps follow the surface
    tank_loads = 55,        ///< 1: pressures in tanks go on the load files
    print_level = 56,
    mass_code = 57,
    potential_theory = 58,
    drag_linearisation = 59,  ///< see DragMode
    load_case_code = 60,      ///< 1 dynamic, 2 all, 3 static cases on the load files
    second_order = 61,
    second_order_radiation = 62,
    second_order_diffraction = 63,
    sum_waves = 64,  ///< see WantedPairs
    difference_waves = 65,
    sum_pairs = 66,
    difference_pairs = 67,
    free_surface_model = 68,
    tension_legs = 69,
    panel_input = 70,  ///< see PanelInput
    offbody_surfaces = 71,
    drift_damping = 72,
    second_order_members = 73,
};

/// Integer::sum_waves and Integer::difference_waves: the pairs of waves whose second order is solved.
enum class WantedPairs { none = 0, listed = 1, all = 2 };

/// Integer::wave_on_members: the wave that loads the members, up to still water or to its own surface.
enum class WaveOnMembers {
    none = 0,
    incident = 1,
    diffracted = 2,
    incident_to_surface = 11,
    diffracted_to_surface = 12
};
inline bool is_diffracted(WaveOnMembers wave) {
    return wave == WaveOnMembers::diffracted || wave == WaveOnMembers::diffracted_to_surface;
}
inline bool reaches_surface(WaveOnMembers wave) { return wave >= WaveOnMembers::incident_to_surface; }

/// Real parameters.
enum class Real : int {
    length = 2,   ///< L, metres
    gravity = 3,  ///< g
    density = 4,  ///< of the water
    mass = 5,
    displacement = 6,  ///< volume of panels and Morison members
    waterplane = 7,
    frequency_tolerance = 8,
    tolerance = 9,  ///< 1E-5 L
    depth = 10,
    frequency_unit = 11,  ///< sqrt(g/L)
    damping_factor = 12,  ///< of the computed damping: 1, or 0 where given matrices take its place
    critical_wave_length = 13,
    waterline_tolerance = 14,  ///< TOLWL, percent of L
    gravity_tolerance = 15,    ///< TOLCG, percent of L
    drag_amplitude = 17,       ///< AMP, linearises the drag in regular waves
    match_distance = 18,       ///< DISTOL, percent of a panel by which the centre of an element may lie beside it
    match_angle = 19,          ///< ANGTOL, degrees between them
    pi = 20,
    restoring_factor = 21,
    annulus_width = 22,
    current_speed = 23,
};

/// Rows of reals, and what one value stands for.
enum class RealRow : int {
    mooring_pretension = 1,  ///< force and moment of mooring lines and tension legs on body 1
    wave_lengths = 2,
    periods = 3,
    wave_numbers = 4,
    frequencies = 5,  ///< angular
    headings_in_degrees = 6,
    headings = 7,  ///< radians
    heading_sines = 8,
    heading_cosines = 9,
    phase_angles = 10,  ///< radians
    phase_angles_in_degrees = 11,
    amplitudes = 12,
    solved_periods = 14,  ///< those that `gadro` solves
    displacements = 15,   ///< volume of the panel model of each body, over L^3
    direct_mass = 16,     ///< centre of gravity, radii of gyration, products of inertia, mass
};

/// Rows of integers.
enum class IntegerRow : int {
    modes = 1,
    degrees_of_freedom = 2,  ///< from 1, six for each body; no step reads them
    panel_sections = 3,
    morison_sections = 4,
    solved_place = 5,  ///< for each wave its place in RealRow::solved_periods from 1 on, -1 when it isn't solved
    finite_depth = 7,
    panel_models = 8,
    motion_codes = 9,
    waterline_panels = 10,  ///< of each body
    body_panels = 11,
    second_order_modes = 12,
    second_order_results = 13,
    vizuv_options = 14,  ///< as written in its control file
    child_runs = 15,     ///< what to halt before, to pass over and to keep
    free_surface = 16,
    given_waves = 17,  ///< for each wave its number in the input, see place_of_wave
};

/// 6 x 6 matrices of body 1: in units of the input until DIMGMA has brought them to store form.
enum class Matrix66 : int {
    mass = 1,
    restoring = 2,
    hydrostatic_restoring = 3,  ///< of water and weight
    line_restoring = 4,         ///< of mooring lines and tension legs
    damping_given = 5,
    restoring_given = 6,
    critical_damping = 7,  ///< fractions, without a unit
};

enum class Vector : int {
    body_reference = 1,  ///< always the origin; no step reads it
    buoyancy = 2,
    gravity = 3,
    input_level = 4,   ///< the input axes seen from those with z = 0 in still water
    drag_limits = 5,   ///< see drag_limit
    field_points = 6,  ///< see field_point_counts
};

namespace drag_limit {  // places in Vector::drag_limits; what the first is depends on what is linearised
inline constexpr int translations = 0;    ///< members: tolerance, percent
inline constexpr int storm_hours = 0;     ///< roll damping from the hull's shape: how long the sea lasts
inline constexpr int quadratic_roll = 0;  ///< moment / (2 M r^2 v^2), with the roll velocity v in degrees/s
inline constexpr int tolerance = 1;       ///< percent; of members that of rotations
inline constexpr int passes = 2;          ///< the most; below 1 the default
}  // namespace drag_limit

/// The store itself, one for the run. Read it through the functions below.
struct OptionStore {
    bool filled = false;               ///< INILOG has set the logical options: the input was understood
    std::array<bool, 201> logicals{};  // places count from 1, as everywhere in messages and tables
    std::array<int, 81> integers{};
    std::array<real, 31> reals{};
    std::array<std::vector<real>, 21> real_rows{};
    std::array<std::vector<int>, 21> integer_rows{};
    std::array<Mat6, 11> matrices{};
    std::array<Vec3, 11> vectors{};
};
inline OptionStore option_store;

inline bool LOGCOM(Option i) { return option_store.logicals[int(i)]; }
inline int INTCOM(Integer i) { return option_store.integers[int(i)]; }
inline real REACOM(Real i) { return option_store.reals[int(i)]; }

/// The values of a row as they were stored; none when it was never set. The view holds until the row is set anew. A
/// place outside the store is reported, and gives an empty row or zeros.
std::span<const real> ARRCOM(RealRow row);
std::span<const int> IARCOM(IntegerRow row);
/// The values of a row, to keep or to change.
std::vector<real> values_of(RealRow row);
Mat6 MATCOM(Matrix66 i);
Vec3 AR3COM(Vector i);

// Each replaces what stood there. Status -1: no such place in the store; -2: more than 99 values in a row.
Status ININTC(Integer i, int value);
Status INREAC(Real i, real value);
Status INARRC(RealRow row, std::span<const real> values);
Status INIARC(IntegerRow row, std::span<const int> values);
Status INMATC(Matrix66 i, const Mat6& value);
Status INAR3C(Vector i, const Vec3& value);

/// How many off-body points the run has. Datatypes 11 and 12 hold those of the input first, then those of surfaces.
struct FieldPointCounts {
    int given = 0, on_surfaces = 0;
};
FieldPointCounts field_point_counts();

/// Whether the panel model has solved a wave, which counts from 1.
bool has_panel_results(int wave);

/// Place from 1 of the wave that the input calls `number`; 0 when it was left out. The drag linearisation needs its
/// waves in order, so they may stand in another one than in the input.
int place_of_wave(int number);

/// Waves, headings and water of the run, as the Morison model sees them.
struct Environment {
    real depth = 0, density = 0, gravity = 0;
    std::span<const real> headings;      ///< radians
    std::span<const real> wave_numbers;  ///< 1/m
    std::span<const real> frequencies;   ///< rad/s
    std::vector<bool> solved;            ///< for each wave: whether the panel model has solved it
};
Status MDGLOE(Environment& environment);

}  // namespace korva
