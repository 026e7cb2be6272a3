#include "core/files/numeric_files.h"

#include <algorithm>
#include <cmath>

namespace core {

namespace {

// Columns by periods, headings, numbers and values.
constexpr std::array<NumericKind, numeric_kinds> kinds{{
    // modes I and J, A(I,J), B(I,J)
    {".1", 21, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    // mode
    {".2", 22, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".3", 23, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".4", 24, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    // quadrant, panel
    {".5p", 25, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    // field point
    {".6", 26, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {".7x", 27, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {".7y", 28, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {".7z", 29, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    // mode
    {".8", 30, "(3E14.6,I6,1P,4E14.6)", 1, 2, 1, 4},
    {".9", 31, "(3E14.6,I6,1P,4E14.6)", 1, 2, 1, 4},
    // quadrant, panel
    {".5vx", 32, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {".5vy", 33, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {".5vz", 34, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {"", 35, "(1P,10E13.5)", 0, 0, 0, 10},
    {".fpt", 36, "(I10,3E14.6)", 0, 0, 1, 3},
    // quadrant, panel
    {".5pd", 81, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    // mode, quadrant, panel; a mode above 99 must not touch the period
    {".5pr", 82, "(E14.6,I6,I3,I6,1P,4E14.6)", 1, 0, 3, 4},

    // mode
    {".10s", 37, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {".10d", 38, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {".11s", 39, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {".11d", 40, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {".12s", 41, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {".12d", 42, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    // quadrant, panel
    {".13s", 43, "(4E15.5,I3,I6,1P,4E15.5)", 2, 2, 2, 4},
    {".13d", 44, "(4E15.5,I3,I6,1P,4E15.5)", 2, 2, 2, 4},
    // field point
    {".14s", 45, "(4E14.6,I10,1P,4E14.6)", 2, 2, 1, 4},
    {".14d", 46, "(4E14.6,I10,1P,4E14.6)", 2, 2, 1, 4},
    {".15s", 47, "(4E14.6,I10,1P,4E14.6)", 2, 2, 1, 4},
    {".15d", 48, "(4E14.6,I10,1P,4E14.6)", 2, 2, 1, 4},
    {".fsp", 49, "(I10,3E14.6)", 0, 0, 1, 3},
    // mode
    {".16s", 50, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},
    {".16d", 51, "(4E15.5,I5,1P,4E15.5)", 2, 2, 1, 4},

    // as .4, .6 and .8
    {".4U", 54, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".6U", 61, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {".8BD", 69, "(3E14.6,2I6,1P,4E14.6)", 1, 2, 2, 4},
    {".8W", 70, "(2E14.6,1P,4E14.6)", 1, 1, 0, 4},
    {".1K", 41, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    {".1U", 42, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    {".1V", 43, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    {".1O", 44, "(E14.6,2I6,1P,2E14.6)", 1, 0, 2, 2},
    {".2B", 45, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".2U", 46, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".2V", 47, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".2O", 48, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".3B", 49, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".3U", 50, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".3V", 51, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".3O", 52, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".4B", 53, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".4V", 55, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".4O", 56, "(2E14.6,I6,1P,4E14.6)", 1, 1, 1, 4},
    {".5pU", 57, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {".5pV", 58, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {".5pO", 59, "(2E14.6,I3,I6,1P,4E14.6)", 1, 1, 2, 4},
    {".6V", 62, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
    {".6O", 63, "(2E14.6,I10,1P,4E14.6)", 1, 1, 1, 4},
}};

template <class T, std::size_t N>
std::span<T> first(std::array<T, N>& columns, int count) {
    return std::span(columns).first(std::size_t(count));
}

}  // namespace

const NumericKind& numeric_kind(Numeric kind) { return kinds[std::size_t(kind)]; }

bool all_numbers(std::span<const records::OutItems> columns) {
    for (const records::OutItems& column : columns) {
        if (column.kind != records::Kind::f32) continue;
        const std::span values(static_cast<const real*>(column.data), std::size_t(column.count));
        if (!std::ranges::all_of(values, [](real value) { return std::isfinite(value); })) return false;
    }
    return true;
}

IoStatus read_numeric(records::File& file, Numeric kind, NumericLine& line) {
    static thread_local std::string text;  // these files have millions of lines
    if (const IoStatus status = file.line(text); !status) return status;
    const NumericKind& has = numeric_kind(kind);
    line.value = {};
    const IoStatus status = records::read_text(text, first(line.period, has.periods), first(line.heading, has.headings),
                                               first(line.number, has.numbers), first(line.value, has.values));
    if (status.code == records::io::end_of_file) return {records::io::ended_early};  // an empty line is none of ours
    const bool undamped = kind == Numeric::added_mass && line.period[0] <= 1e-6f;
    return status.code == records::io::ended_early && undamped ? IoStatus{} : status;
}

}  // namespace core
