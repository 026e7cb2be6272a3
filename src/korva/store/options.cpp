/*
 * Guards the option store and derives a few answers from it. The setters go through put or put_row
 * and the getters here through holds, so a place outside the store is reported and nothing is read
 * or written there. The last functions build on those getters: they turn stored rows into counts,
 * places and the view of the run that the Morison model uses.
 */
#include "korva/store/options.h"

#include <algorithm>
#include <string>

#include "datamanager/results/results.h"
#include "frame/messages.h"

namespace korva {

namespace {

constexpr int longest_row = 99;

/// Whether `place` is one of the pool's. If not, says so as the routine `name`.
template <class Pool>
bool holds(const Pool& pool, int place, std::string_view name, std::string_view pool_name) {
    // Places count from 1, so entry 0 can't be reached this way: the 81 integers take places 1 to
    // 80, and 0 or 81 is refused.
    if (place >= 1 && place < int(pool.size())) return true;
    frame::issue({"ERROR IN SUBROUTINE " + std::string(name) + ", ",
                  "      POINTER TO " + std::string(pool_name) + " TOO HIGH, IPOINT=$$$$"},
                 {place});
    return false;
}

template <class Pool, class T>
Status put(Pool& pool, int place, const T& value, std::string_view name, std::string_view pool_name) {
    if (!holds(pool, place, name, pool_name)) return {-1};
    pool[place] = value;
    return {};
}

template <class Rows, class T>
Status put_row(Rows& rows, int place, std::span<const T> values, std::string_view name, std::string_view pool_name) {
    if (!holds(rows, place, name, pool_name)) return {-1};
    // A row of 99 values still fits; 100 give -2 and leave the old row as it was.
    if (values.size() > longest_row) {
        frame::issue({"ERROR IN SUBROUTINE " + std::string(name) + ", ", "      ARRAY TOO LONG, NR=$$$$"},
                     {int(values.size())});
        return {-2};
    }
    // The values are copied, and an empty span empties the row. They must not be a view of this
    // same row, as assign may not read from the vector it fills; values_of gives a copy to change.
    rows[place].assign(values.begin(), values.end());
    return {};
}

}  // namespace

std::span<const real> ARRCOM(RealRow row) {
    if (!holds(option_store.real_rows, int(row), "ARRCOM", "ARRACM")) return {};
    return option_store.real_rows[int(row)];
}

std::vector<real> values_of(RealRow row) { return {ARRCOM(row).begin(), ARRCOM(row).end()}; }

std::span<const int> IARCOM(IntegerRow row) {
    if (!holds(option_store.integer_rows, int(row), "IARCOM", "IARRCM")) return {};
    return option_store.integer_rows[int(row)];
}

Mat6 MATCOM(Matrix66 i) {
    if (!holds(option_store.matrices, int(i), "MATCOM", "MATRCM")) return {};
    return option_store.matrices[int(i)];
}

Vec3 AR3COM(Vector i) {
    if (!holds(option_store.vectors, int(i), "AR3COM", "ARR3CM")) return {};
    return option_store.vectors[int(i)];
}

Status ININTC(Integer i, int value) { return put(option_store.integers, int(i), value, "ININTC", "INTGCM"); }
Status INREAC(Real i, real value) { return put(option_store.reals, int(i), value, "INREAC", "REALCM"); }
Status INMATC(Matrix66 i, const Mat6& value) { return put(option_store.matrices, int(i), value, "INMATC", "MATRCM"); }
Status INAR3C(Vector i, const Vec3& value) { return put(option_store.vectors, int(i), value, "INAR3C", "ARR3CM"); }

Status INARRC(RealRow row, std::span<const real> values) {
    return put_row(option_store.real_rows, int(row), values, "INARRC", "ARRACM");
}

Status INIARC(IntegerRow row, std::span<const int> values) {
    return put_row(option_store.integer_rows, int(row), values, "INIARC", "IARRCM");
}

FieldPointCounts field_point_counts() {
    // The counts are stored as reals in a vector, hence the conversion to whole numbers.
    const Vec3 counts = AR3COM(Vector::field_points);
    return {.given = datamanager::whole(counts[0]), .on_surfaces = datamanager::whole(counts[1])};
}

bool has_panel_results(int wave) {
    const std::span<const int> places = IARCOM(IntegerRow::solved_place);
    // The wave must be at least 1, for only the upper end is checked here. With {1, -1, 2} wave 2
    // gives false and wave 3 true; a wave beyond the row gives false.
    return wave <= int(places.size()) && places[wave - 1] >= 1;
}

int place_of_wave(int number) {
    const std::span<const int> given = IARCOM(IntegerRow::given_waves);
    const auto found = std::ranges::find(given, number);
    // With the given waves {3, 1, 2} number 1 is found at offset 1 and gives place 2.
    return found == given.end() ? 0 : int(found - given.begin()) + 1;
}

Status MDGLOE(Environment& environment) {
    const std::span<const int> places = IARCOM(IntegerRow::solved_place);
    environment = {.depth = REACOM(Real::depth),
                   .density = REACOM(Real::density),
                   .gravity = REACOM(Real::gravity),
                   .headings = ARRCOM(RealRow::headings),
                   .wave_numbers = ARRCOM(RealRow::wave_numbers),
                   .frequencies = ARRCOM(RealRow::frequencies),
                   .solved = {}};
    for (int place : places) environment.solved.push_back(place >= 1);
    // The three rows are read by the same wave, so they must be equally long. On -1 the
    // environment is filled all the same, and its rows then differ in length.
    const bool same_waves =
        environment.wave_numbers.size() == places.size() && environment.frequencies.size() == places.size();
    return {same_waves ? 0 : -1};
}

}  // namespace korva
