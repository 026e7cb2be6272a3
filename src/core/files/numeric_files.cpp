/*
 * Ties each kind of result to its extension, unit, line layout and column counts in one table, and
 * checks and reads lines by it. numeric_kind takes a row by the value of the enumerator, so the
 * table must keep the order of Numeric. write_numeric asks all_numbers first and then writes with
 * the layout of the row; read_numeric takes the column counts from the same row and fills the
 * matching arrays of a NumericLine.
 */
#include "core/files/numeric_files.h"

#include <algorithm>
#include <cmath>

#include "core/types.h"

namespace core {

namespace {

using enum Numeric;

// Columns by periods, headings, numbers and values.
constexpr std::array<NumericKind, numeric_kinds> kinds{{
    // modes I and J, A(I,J), B(I,J)
    {added_mass, ".1", 21, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    // mode
    {haskind_force, ".2", 22, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {diffraction_force, ".3", 23, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {motion, ".4", 24, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    // quadrant, panel
    {body_pressure, ".5p", 25, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    // field point
    {field_pressure, ".6", 26, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {field_vx, ".7x", 27, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {field_vy, ".7y", 28, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {field_vz, ".7z", 29, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    // mode
    {momentum_drift, ".8", 30, "(3E14.6,I6,1P,4E14.6)", 1, 2, 1, 4},
    {pressure_drift, ".9", 31, "(3E14.6,I6,1P,4E14.6)", 1, 2, 1, 4},
    // quadrant, panel
    {body_vx, ".5vx", 32, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {body_vy, ".5vy", 33, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {body_vz, ".5vz", 34, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {panels, "", 35, "(1P,10E13.5)", 0, 0, 0, 10},
    {points, ".fpt", 36, "(I10,3E14.6)", 0, 0, 1, 3},
    // quadrant, panel
    {diffraction_pressure, ".5pd", 81, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    // mode, quadrant, panel; a mode above 99 must not touch the period
    {radiation_pressure, ".5pr", 82, "(E14.6,I6,I3,I6,1P,4E14.6)", 1, 0, 3, 4},

    // mode
    {quadratic_force_sum, ".10s", 37, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {quadratic_force_difference, ".10d", 38, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {indirect_force_sum, ".11s", 39, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {indirect_force_difference, ".11d", 40, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {direct_force_sum, ".12s", 41, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {direct_force_difference, ".12d", 42, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    // quadrant, panel
    {body_pressure_sum, ".13s", 43, "(4E15.5,I3,I6,1P,4E15.5)", 2, 2, 2, 4},
    {body_pressure_difference, ".13d", 44, "(4E15.5,I3,I6,1P,4E15.5)", 2, 2, 2, 4},
    // field point
    {field_pressure_sum, ".14s", 45, "(4E14.6,I10,1P,4E14.6)", 2, 2, 1, 4},
    {field_pressure_difference, ".14d", 46, "(4E14.6,I10,1P,4E14.6)", 2, 2, 1, 4},
    {elevation_sum, ".15s", 47, "(4E14.6,I10,1P,4E14.6)", 2, 2, 1, 4},
    {elevation_difference, ".15d", 48, "(4E14.6,I10,1P,4E14.6)", 2, 2, 1, 4},
    {surface_points, ".fsp", 49, "(I10,3E14.6)", 0, 0, 1, 3},
    // mode
    {motion_sum, ".16s", 50, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {motion_difference, ".16d", 51, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},

    // as .4, .6 and .8
    {motion_with_current, ".4U", 54, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {pressure_with_current, ".6U", 61, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {drift_damping, ".8BD", 69, "(3E14.6,2I6,1P,4E14.6)", 1, 2, 2, 4},
    {energy_flux, ".8W", 70, "(2E14.6,1P,4E14.6)", 1, 1, 0, 4},
    {added_mass_K, ".1K", 41, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    {added_mass_U, ".1U", 42, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    {added_mass_V, ".1V", 43, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    {added_mass_O, ".1O", 44, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    {haskind_force_B, ".2B", 45, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {haskind_force_U, ".2U", 46, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {haskind_force_V, ".2V", 47, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {haskind_force_O, ".2O", 48, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {diffraction_force_B, ".3B", 49, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {diffraction_force_U, ".3U", 50, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {diffraction_force_V, ".3V", 51, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {diffraction_force_O, ".3O", 52, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {motion_B, ".4B", 53, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {motion_V, ".4V", 55, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {motion_O, ".4O", 56, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {body_pressure_U, ".5pU", 57, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {body_pressure_V, ".5pV", 58, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {body_pressure_O, ".5pO", 59, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {field_pressure_V, ".6V", 62, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {field_pressure_O, ".6O", 63, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
}};
// numeric_kind indexes the table without a search, so a row out of place would give another kind's
// layout and columns. A row left out leaves a zeroed one at the end, whose kind reads as
// added_mass, and fails here as well.
static_assert(
    [] {
        for (std::size_t k = 0; k < numeric_kinds; ++k)
            if (kinds[k].kind != Numeric(k)) return false;
        return true;
    }(),
    "the rows stand in the order of Numeric");

template <class T, std::size_t N>
std::span<T> first(std::array<T, N>& columns, int count) {
    // A count of 0 gives an empty span, so nothing is expected for that column. The count must not
    // exceed N, so no row of the table may ask for more than a NumericLine has: 2 periods, 2
    // headings, 3 numbers and 10 values.
    return std::span(columns).first(std::size_t(count));
}

}  // namespace

const NumericKind& numeric_kind(Numeric kind) { return kinds[std::size_t(kind)]; }

bool all_numbers(std::span<const records::OutItems> columns) {
    for (const records::OutItems& column : columns) {
        // Only real columns can hold infinity or NaN; integers pass unread, and the cast below is
        // right only for this kind.
        if (column.kind != records::Kind::f32) continue;
        const std::span values(static_cast<const real*>(column.data), std::size_t(column.count));
        if (!std::ranges::all_of(values, [](real value) { return std::isfinite(value); })) return false;
    }
    return true;
}

IoStatus read_numeric(records::File& file, Numeric kind, NumericLine& line) {
    // Each thread keeps one buffer from call to call, so its memory is used again instead of being
    // asked for at each line.
    static thread_local std::string text;  // these files have millions of lines
    if (const IoStatus status = file.line(text); !status) return status;
    const NumericKind& has = numeric_kind(kind);
    // A caller may pass the same line again and again. Without this a damping that is missing from
    // a line of added mass would keep the value of the line before instead of 0.
    line.value = {};
    // The counts tell what is expected: for radiation_pressure one period, no heading, three
    // numbers and four values, eight items in all.
    const IoStatus status = records::read_text(text, first(line.period, has.periods), first(line.heading, has.headings),
                                               first(line.number, has.numbers), first(line.value, has.values));
    // To callers end_of_file means that there are no more lines, as in read_motions. If an empty
    // line gave it, the rest of the file would be dropped without a word.
    if (status.code == records::io::end_of_file) return {records::io::ended_early};  // an empty line is none of ours
    const bool undamped = kind == Numeric::added_mass && frequency_of(line.period[0]) != Frequency::normal;
    // Only a line that ends early is excused, and only for added mass; at an ordinary period the
    // missing damping stays an error.
    return status.code == records::io::ended_early && undamped ? IoStatus{} : status;
}

}  // namespace core
