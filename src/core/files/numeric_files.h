// The numeric files: a text file for each kind of result, which vizuv writes and korva reads. A line holds the place of
// a result and its value:
//
//     periods   headings   numbers   values
//
// Periods are in seconds, headings and phases in degrees. Numbers count from 1: modes through all bodies, of each six
// and its extra ones; panels through all bodies; field points; quadrants of the whole body. A complex result stands as
// modulus, phase, real part and imaginary part. Its phase tells how far it leads the crest at the common origin. Modes
// and normals are about the origin and along the axes of their body, velocities and centroids along the common axes.
// Normals point away from the water. With dimensions a result is its value times
//
//     .1                    added mass, damping               rho L^(3+n), rho w L^(3+n)
//     .2 .3                 exciting forces                   rho g A L^(2+n)
//     .4                    motions                           A / L^n
//     .5p .6                pressures                         rho g A
//     .5v .7                velocities                        i g A / (w L)
//     .8 .9 .10 .11 .12     mean drift, second-order forces   rho g A^2 L^(1+n)
//     .13 .14               second-order pressures            rho g A^2 / L
//     .15                   second-order elevations           A^2 / L
//     .16                   second-order motions              A^2 / L^(1+n)
//
// with ULEN as L, angular frequency w, wave amplitude A, and n = 1 for each rotation (.1 can have two) and each extra
// mode whose shape is a length over ULEN. Where waves of amplitudes A and B meet, 2 A B stands for A^2; of a difference
// the shorter wave comes first, and the other one conjugated. The pressure .5p is .5pd + (w^2 L / g) times the sum of
// motions times .5pr; what still water adds on a panel that moves up or down is not in it.
#pragma once

#include <array>
#include <span>
#include <string>

#include "numerics/complex_amplitudes.h"
#include "records/file.h"

namespace core {

/// The kinds of results, in the order of the table in numeric_files.cpp, which has their extensions and columns.
enum class Numeric {
    added_mass,  ///< added mass and damping: force in mode I from motion in mode J
    haskind_force,
    diffraction_force,
    motion,
    body_pressure,  ///< numbers of all on panels: quadrant and panel
    field_pressure,
    field_vx,
    field_vy,
    field_vz,
    momentum_drift,  ///< of all bodies together, about the common origin and along its axes
    pressure_drift,  ///< below 0 the mode of a moment without the terms of the translations
    body_vx,
    body_vy,
    body_vz,
    panels,  ///< centroid, area and generalised normal of each panel, quadrant by quadrant, with dimensions
    points,  ///< field points, as in the control file
    diffraction_pressure,
    radiation_pressure,  ///< numbers: mode, quadrant, panel

    // Second order: sum and difference frequencies
    quadratic_force_sum,
    quadratic_force_difference,
    indirect_force_sum,
    indirect_force_difference,
    direct_force_sum,
    direct_force_difference,
    body_pressure_sum,
    body_pressure_difference,
    field_pressure_sum,
    field_pressure_difference,
    elevation_sum,
    elevation_difference,
    surface_points,  ///< the field points that lie in the free surface: the number and place of each
    motion_sum,
    motion_difference,

    // Wave-drift damping: what slow velocities of the hull, U, V and O (yaw), add to the results, per U w / g, V w / g
    // and O / w
    motion_with_current,
    pressure_with_current,
    drift_damping,  ///< taken off .8, not added; numbers: velocity and force, each surge 1, sway 2 or yaw 6
    energy_flux,    ///< values: W0, W1U, W1V, W1O
    // Changes of the results with K = w^2 / g, in shallow water, too (K, per KL), or the heading (B, per radian), then
    // with the velocities. Those of added mass A and damping B are real and imaginary part of the change of A - iB.
    added_mass_K,
    added_mass_U,
    added_mass_V,
    added_mass_O,
    haskind_force_B,
    haskind_force_U,
    haskind_force_V,
    haskind_force_O,
    diffraction_force_B,
    diffraction_force_U,
    diffraction_force_V,
    diffraction_force_O,
    motion_B,
    motion_V,
    motion_O,
    body_pressure_U,
    body_pressure_V,
    body_pressure_O,
    field_pressure_V,
    field_pressure_O,
};
inline constexpr std::size_t numeric_kinds = std::size_t(Numeric::field_pressure_O) + 1;

/// How a kind of results stands in its file.
struct NumericKind {
    Numeric kind;
    const char* extension;  ///< behind the common stem of a run's files; the panels' file has a name of its own
    int unit;               ///< by which messages name the file
    const char* layout;     ///< of a line
    int periods, headings, numbers, values;
};
const NumericKind& numeric_kind(Numeric kind);

/// One line. Columns that its kind lacks are left alone.
struct NumericLine {
    std::array<real, 2> period{}, heading{};
    std::array<int, 3> number{};
    std::array<real, 10> value{};

    cplx result() const { return {value[2], value[3]}; }  ///< of a kind that has complex results
};

/// Whether no value among the columns is infinite or NaN.
bool all_numbers(std::span<const records::OutItems> columns);

/// Writes a line: its columns in their order. Infinite values and NaN are not written: they come back as not_a_number,
/// while a failure of the file sticks to it.
template <class... T>
IoStatus write_numeric(records::File& file, Numeric kind, const T&... columns) {
    const records::OutItems items[] = {records::out_items(columns)...};
    if (!all_numbers(items)) return {records::io::not_a_number};
    return file.write_layout(numeric_kind(kind).layout, columns...);
}

/// Reads the next line; end_of_file when there is none. A line that ends before its last column is an error; added mass
/// at the limits of frequency has no damping behind it, which counts as 0.
IoStatus read_numeric(records::File& file, Numeric kind, NumericLine& line);

}  // namespace core
