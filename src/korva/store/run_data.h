// The run data store: what one step of korva computes and later steps read. Each kind of data has one to four keys that
// count from 1 (wave, heading, body, ...); a record under them is an array of reals, whole numbers and complex values
// included.
//
//     if (Status s = PGHYD(Put::create, Record::motions, {wave, heading, body}, reals(motion)); !s.done()) return s;
//     Vec6c motion;
//     if (Status s = PGHYD(Get::record, Record::motions, {wave, heading, body}, reals(motion)); !s.done()) return s;
//
// A length that differs from the stored one is an error: nobody reads half a record. What may be missing is asked for
// first, with `stored_length`.
//
// Failures are reported here with the datatype's number and the keys: -2, -3 no such datatype, -4 number of keys, -5
// there is a record already, -6 there is none, -7 a key beyond its maximum, -11 another length, -1 the disk.
#pragma once

#include <initializer_list>
#include <span>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/store/limits.h"

namespace korva {

/// The datatypes, with their keys. `wave` is the wave's place in the list of all waves, also where the panel model has
/// not solved every one.
enum class Record : int {
    morison_summary = 1,            ///< (1)
    members = 2,                    ///< (element) words of `member`
    member_parts = 3,               ///< (element, part) words of `part`
    member_nodes = 4,               ///< (node) words of `node`
    panel_hydrostatics = 5,         ///< (body) words of `hydrostatics`
    panel_elements = 6,             ///< (panel) words of `panel_element`
    panel_symmetry = 10,            ///< (1)
    pressure_points = 11,           ///< (1) x, y, z of each off-body point
    velocity_points = 12,           ///< (1) the same
    member_points = 13,             ///< (1) points on members where `vizuv` gives the diffracted wave
    motions = 14,                   ///< (wave, heading, body) six complex amplitudes, rotations times L
    total_added_mass = 15,          ///< (wave, column body, row body) 6 x 6
    total_damping = 16,             ///< (wave, column body, row body)
    total_force = 17,               ///< (wave, heading, body)
    total_restoring = 18,           ///< (wave, column body, row body)
    critical_damping = 19,          ///< (wave, 1, 1)
    added_mass = 20,                ///< (wave, column body, row body) of the panels
    damping = 22,                   ///< (wave, column body, row body) of the panels
    unplaced_matrices = 23,         ///< (wave) damping, then restoring that are given for body 1 as a whole
    haskind_forces = 24,            ///< (wave, heading, body) six complex values
    unplaced_force = 25,            ///< (wave, heading) what these put on the body in its motion
    pressure_forces = 26,           ///< (wave, heading, body) the same from integration of pressure
    panel_pressures = 27,           ///< (wave, heading, position, body) complex, for each panel
    point_pressures = 28,           ///< (wave, heading) complex, for each off-body point of the input
    point_velocities = 29,          ///< (wave, heading) three complex values for each
    member_pressures = 30,          ///< (wave, heading)
    member_velocities = 31,         ///< (wave, heading)
    mean_drift = 32,                ///< (wave, heading, body) by integration of pressure
    morison_added_mass = 33,        ///< (1) 6 x 6
    dual_added_mass = 34,           ///< (1) what the panels carry as well
    morison_damping = 35,           ///< (1)
    morison_forces = 37,            ///< (wave, heading)
    dual_forces = 38,               ///< (wave, heading) what the panels carry as well
    damping_given = 40,             ///< (body, wave) 6 x 6
    generated_rows = 42,            ///< (card) korvaB2
    member_properties = 43,         ///< (card) korvaB3
    current = 44,                   ///< (profile, level)
    coupling_cards = 45,            ///< (card)
    coupling = 46,                  ///< (coupling) panels tied to a part of a member
    panel_vertices = 47,            ///< (1) x of the four vertices, then y, then z
    panel_lengths = 48,             ///< (1)
    panel_axes = 49,                ///< (1) 3 x 3 by columns, row 3 the normal out of the fluid
    panel_weights = 50,             ///< (1) of the four integration points
    panel_points = 51,              ///< (1) the four integration points
    panel_sides = 52,               ///< (1)
    panel_moments = 53,             ///< (1) the area first
    panel_normals = 54,             ///< (1) generalised, for most_bodies
    panel_levers = 55,              ///< (1) r x n at the integration points
    panel_centres = 56,             ///< (1)
    panel_corners = 57,             ///< (1: x, 2: y) in the panel's plane
    restoring_given = 58,           ///< (body, wave) 6 x 6
    panel_velocities = 59,          ///< (wave, heading, position, body)
    sections = 60,                  ///< (section) words of `section`
    panel_section_loads = 61,       ///< (wave, heading, section, 1 pressure 2 inertia)
    morison_section_loads = 62,     ///< (wave, heading, section, part)
    distributed_sum = 63,           ///< (wave, heading)
    member_loads = 64,              ///< (wave, heading) six complex values for each part of a member
    eigenvalues = 65,               ///< (wave, heading)
    eigenmodes = 66,                ///< (wave, heading) words of `eigenmode` for each mode
    momentum_drift = 69,            ///< (wave, heading) surge, sway, yaw
    body_mass = 76,                 ///< (body) mass, centre of gravity
    body_buoyancy = 77,             ///< (body) volume, centre of buoyancy, waterplane area
    waterline_panels = 78,          ///< (1)
    waterline_sides = 79,           ///< (1)
    body_placements = 88,           ///< (body) words of `placement`
    model_placements = 89,          ///< (body, model) words of `placement`
    mass_matrices = 90,             ///< (body, body) 6 x 6
    restoring = 95,                 ///< (body, body) hydrostatic, 6 x 6
    line_stiffness = 96,            ///< (body, line) anchor lines and tension legs
    line_data = 97,                 ///< (body, line)
    body_origins = 98,              ///< (1) x, y, z, heading in degrees for most_bodies
    roll_damping_input = 100,       ///< (1 curve, 2 strips, 3 bilge keel)
    roll_damping = 101,             ///< (wave, heading)
    roll_corrections = 102,         ///< (1)
    sum_pairs = 105,                ///< (wave, wave) heading pairs of a sum frequency
    difference_pairs = 106,         ///< (wave, wave)
    free_surface = 107,             ///< (1, 1)
    seas = 109,                     ///< (heading) words of `sea`
    relieved_motions = 111,         ///< (wave, heading, body) motions that balance the loads on file
    static_member_loads = 112,      ///< (running number of the part, one of `load_at_rest`)
    static_morison_sections = 113,  ///< (section, part)
    static_panel_sections = 114,    ///< (section, 1 buoyancy 2 gravity)
    leg_matrices = 115,             ///< (1, line, wave)
    panel_selections = 116,         ///< (body)
    tank_input = 117,               ///< (1)
    drift_damping = 118,            ///< (wave, heading)
    diffraction_pressures = 120,    ///< (wave, heading, position, body)
    radiation_pressures = 121,      ///< (wave, mode, position, body)
    section_forces = 122,           ///< (wave, heading, section)
    section_added_mass = 123,       ///< (wave, body, body, section)
    section_damping = 124,          ///< (wave, body, body, section)
    coupling_restoring = 125,       ///< (body a, body b) 6 x 6, rows of b, columns of a
    coupling_damping = 126,         ///< (body a, body b)
};

using Keys = std::initializer_list<int>;

/// `create` refuses to overwrite; `rewrite` stores, or overwrites a record of the same length.
enum class Put { create = 1, rewrite = 7 };
enum class Get { record = 2 };

Status PGHYD(Put how, Record type, Keys keys, std::span<const real> values);
Status PGHYD(Get, Record type, Keys keys, std::span<real> values);

/// Length of a record, 0 when there is none. Keys that can't be are reported.
int stored_length(Record type, Keys keys);
/// A whole record, however long it is.
Status read_all(Record type, Keys keys, std::vector<real>& values);
/// Adds to a 6 x 6 matrix, which begins at zero.
Status add_to(Record type, Keys keys, const Mat6& matrix);
/// Takes a record out of the store.
Status release(Record type, Keys keys);
/// Defines a datatype by the highest value of each key. -8: it is defined already.
Status define(Record type, Keys maxima);

/// Starts the data manager and the store, with all datatypes defined. The driver's first step.
Status WDSINI();

/// Counts the changes to the records of a type. What was made from them at another count is out of date.
int changes(Record type);

/// The same memory as reals, as the store keeps it.
inline std::span<real> reals(std::span<cplx> values) {
    return {reinterpret_cast<real*>(values.data()), 2 * values.size()};
}
inline std::span<const real> reals(std::span<const cplx> values) {
    return {reinterpret_cast<const real*>(values.data()), 2 * values.size()};
}
template <int Rows, int Cols>
std::span<real> reals(Fixed<cplx, Rows, Cols>& values) {
    return reals(values.values());
}
template <int Rows, int Cols>
std::span<const real> reals(const Fixed<cplx, Rows, Cols>& values) {
    return reals(values.values());
}

// Words of the records, counted from 0 -------------------------------------------------------------------------------

/// Three words of a record, from `first` on.
inline Vec3 vector_at(std::span<const real> record, int first) {
    return {{record[first], record[first + 1], record[first + 2]}};
}

/// Kinds of Morison elements.
enum class MemberType {
    volume = 1,  ///< 3-D element
    tube = 2,    ///< 2-D element, wet
    dry = 3,
    point_mass = 4,
    mooring = 5,
    pressure_area = 6,
    tension_leg = 7,
};
/// Lines and pressure areas have none.
inline bool can_have_mass(MemberType type) { return type <= MemberType::point_mass; }
inline bool is_line(MemberType type) { return type == MemberType::mooring || type == MemberType::tension_leg; }

namespace morison_summary {  // Record::morison_summary; numbers of members, parts and nodes
inline constexpr int words = 14;
inline constexpr int superelement = 0;  ///< top of the finite-element model
inline constexpr int members = 2, parts = 3, nodes = 4;
inline constexpr int of_type = 4;  ///< plus a MemberType: its members
}  // namespace morison_summary

namespace member {  // Record::members
inline constexpr int words = 22;
inline constexpr int superelement = 1, occurrence = 2, number = 3;
inline constexpr int beam = 4;  ///< internal number in the structural model; 0 for an element of korvaB2
inline constexpr int type = 5, property = 6, parts = 7;
inline constexpr int axes = 10;  ///< 3 x 3 by columns; rows are the unit vectors ksi, eta, zeta
inline constexpr int nodes = 19, first_node = 20, second_node = 21;
}  // namespace member

namespace part {  // Record::member_parts; dimensional, z = 0 in still water
inline constexpr int words = 30;
inline constexpr int running_number = 2;  ///< over all parts of all elements, from 1
inline constexpr int left_out = 3;        ///< pressure area: -1 when it is not in the dynamic loads beside panels
inline constexpr int tendon_length = 3;   ///< tension leg
inline constexpr int coupling = 4;        ///< key of Record::coupling, 0 without
inline constexpr int images = 5;          ///< four flags, see there; of a tube without them field_point
inline constexpr int field_point = 6;     ///< place in Record::member_points, from 1
inline constexpr int leg_pretension = 5, leg_stiffness = 6;
inline constexpr int drag = 9;                                               ///< three coefficients
inline constexpr int pretension = 9, inner_angle = 10, line_direction = 11;  ///< mooring; degrees
inline constexpr int leg_line = 9, leg_mode = 10, leg_x = 11, leg_y = 12;    ///< tension leg
inline constexpr int added_mass = 12;  ///< three coefficients; -i names coefficient table i
inline constexpr int horizontal_stiffness = 12, vertical_stiffness = 13;  ///< mooring
inline constexpr int centre = 15;  ///< of a mooring: part 1 the fairlead, part 2 the winch
inline constexpr int diameter = 18;
inline constexpr int length = 19;
inline constexpr int anchor_line = 19;  ///< mooring: the line's number
inline constexpr int buoyancy_diameter = 20;
inline constexpr int mass = 21;  ///< of tubes and dry elements per metre
inline constexpr int volume = 22, buoyancy_volume = 23;
inline constexpr int drag_area = 24;
inline constexpr int area = 24;  ///< of a pressure area
inline constexpr int waterplane_x = 25, waterplane_y = 26, waterplane_area = 27;
inline constexpr int normal = 25;  ///< of a pressure area, into the body
}  // namespace part

namespace node {  // Record::member_nodes
inline constexpr int words = 10;
inline constexpr int superelement = 1, occurrence = 2, number = 3, position = 4;
inline constexpr int internal_number = 7;
}  // namespace node

namespace hydrostatics {  // Record::panel_hydrostatics; over powers of L
inline constexpr int words = 19;
inline constexpr int model = 0, superelements = 1, panels = 2;
inline constexpr int volume = 5;
inline constexpr int volume_moment = 6;  ///< volume times centre of buoyancy
inline constexpr int volumes = 9;        ///< the three estimates
inline constexpr int waterplane = 12;    ///< area A, first moments S1, S2, second moments S11, S22, S12
inline constexpr int wetted_area = 18;
}  // namespace hydrostatics

namespace panel_symmetry {  // Record::panel_symmetry: what gadro was asked for; lists count from 1
inline constexpr int words = 634;
inline constexpr int headings = 0;              ///< their number
inline constexpr int depth = 1;                 ///< metres, -1 deep water
inline constexpr int plane_x = 2, plane_y = 3;  ///< 1: the panels show one side of x = 0, of y = 0
inline constexpr int images = 10;               ///< their number, then four codes
inline constexpr int classes = 15;              ///< of all symmetry parts, four
inline constexpr int all_parts = 19;            ///< number of these
inline constexpr int parts = 20;                ///< number of parts that are solved, then four classes
inline constexpr int solutions = 25;            ///< their number, then the mode of each
inline constexpr int modes_of_parts = 116;      ///< their number in each part
inline constexpr int modes_by_part = 120;       ///< as many places for each part as there are modes
inline constexpr int places = 480;              ///< of each mode among the solutions, 0 where it isn't solved
inline constexpr int components = 570;          ///< components of the incident wave in each part, then these
inline constexpr int irad = 625, idiff = 626, isor = 627;
inline constexpr int complete = 632;  ///< 1
}  // namespace panel_symmetry

namespace panel_element {  // Record::panel_elements
inline constexpr int words = 5;
inline constexpr int superelement = 1, occurrence = 2, number = 3, vertices = 4;
}  // namespace panel_element

namespace eigenmode {  // Record::eigenmodes
inline constexpr int words = 6 * most_bodies;
}  // namespace eigenmode

namespace coupling {  // Record::coupling
inline constexpr int words = 3 + most_ties;
inline constexpr int count = 0;
inline constexpr int panels = 3;  ///< their places among all panels, from 1
}  // namespace coupling

namespace section {  // Record::sections
inline constexpr int words = 56;
inline constexpr int number = 0;
inline constexpr int normal = 2;  ///< towards the side that is kept
inline constexpr int second_direction = 5;
inline constexpr int point = 8;
inline constexpr int gravity = 14;  ///< centre of gravity of that side
inline constexpr int extra = 19;    ///< the last value of korvaA6, which no step reads
inline constexpr int mass = 20;     ///< its 6 x 6 matrix, by columns
}  // namespace section

namespace load_at_rest {  // Record::static_member_loads
inline constexpr int weight = 1;
inline constexpr int buoyancy = 2;  ///< with the pull of lines and legs
}  // namespace load_at_rest

namespace section_load {                         // the last key of the loads in sections
inline constexpr int pressure = 1, inertia = 2;  ///< Record::panel_section_loads
inline constexpr int buoyancy = 1, gravity = 2;  ///< Record::static_panel_sections, Record::static_morison_sections
inline constexpr int all = 1;                    ///< Record::morison_section_loads
}  // namespace section_load

namespace placement {  // Record::body_placements, Record::model_placements
inline constexpr int words = 22;
inline constexpr int length = 0;                      ///< of a body
inline constexpr int model = 0;                       ///< of a model: its kind
inline constexpr int top = 1;                         ///< of a model: its top superelement
inline constexpr int symmetry_x = 2, symmetry_y = 3;  ///< 1: the model shows one side of x = 0, of y = 0
inline constexpr int file = 4;
inline constexpr int transformation = 5;  ///< 4 x 4, by columns
}  // namespace placement

// Record::roll_damping_input by its keys: HYDCROLL, HYDSROLL and HYDBROLL as they are given. Lists stand one behind the
// other; those of strips and keel have a value for each strip.
namespace roll_curve {
inline constexpr int key = 1;
inline constexpr int laminar = 1;  ///< 1: the flow along the hull is; else turbulent
inline constexpr int viscosity = 2, has_keel = 3;
inline constexpr int amplitudes = 4, points = 5;  ///< lengths of the lists
inline constexpr int lists = 6;                   ///< roll amplitudes, angles of the curve (degrees), its arms
}  // namespace roll_curve
namespace roll_strips {
inline constexpr int key = 2;
inline constexpr int x_aft = 1;  ///< 1: x grows towards the stern
inline constexpr int strips = 2;
inline constexpr int lists = 4;  ///< types, x of the middles, lengths, bilge radii
}  // namespace roll_strips
namespace roll_keel {
inline constexpr int key = 3;
inline constexpr int front = 1, length = 3, beam = 4;
inline constexpr int lists = 5;  ///< y and z of the root, angle (degrees)
}  // namespace roll_keel

/// Where the panels on the free surface come from.
enum class SurfaceSource { by_gadro = 0, finite_elements = 1, panel_file = 11 };

namespace free_surface {  // Record::free_surface; under the keys (1, 2) four x and four y of each panel
inline constexpr int words = 25;
inline constexpr int source = 0;  ///< of the panels, see SurfaceSource
inline constexpr int radius = 3;  ///< of the partition circle
inline constexpr int panels = 4, segments = 5;
inline constexpr int given_segments = 4;  ///< as the input has it, before the panels are counted
}  // namespace free_surface

/// Kinds of seas in Record::seas.
enum class Sea { regular = 0, two_peaks = 1, pierson_moskowitz = 2, jonswap = 3 };

namespace sea {  // Record::seas
inline constexpr int words = 4 + 2 * most_regular_waves;
inline constexpr int heading = 0, weight = 1, kind = 2;
inline constexpr int regular_waves = 3;       ///< their number
inline constexpr int first_regular_wave = 4;  ///< period and height of each
inline constexpr int height = 3;              ///< of all other seas, significant
inline constexpr int period = 4;              ///< of two peaks the peak period, else the zero-upcrossing period
inline constexpr int gamma = 5, sigma_a = 6, sigma_b = 7, peak_period = 8;
inline constexpr int given_period = 9, given_gamma = 10;  ///< as the input has them: a peak period is negative
}  // namespace sea

}  // namespace korva
