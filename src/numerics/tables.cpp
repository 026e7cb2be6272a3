/*
 * Searches, orders and interpolates in short tables, by linear scans except for the sort in
 * ISORTR. The searches report a miss as -1, while TABINT writes its row to the caller's span and
 * tells by its Status where the abscissa fell. Nothing is kept between calls.
 */
#include "numerics/tables.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace numerics {

std::vector<int> ISORTR(std::span<const real> x, Order order) {
    std::vector<int> index(x.size());
    std::iota(index.begin(), index.end(), 0);
    std::ranges::stable_sort(index, {}, [&](int i) { return x[i]; });
    // Reversing the stable ascending order reverses ties too: 2, 1, 2 gives 1, 0, 2 and then 2, 0,
    // 1.
    if (order == Order::descending) std::ranges::reverse(index);
    return index;
}

int IFINDR(real x, std::span<const real> values, real tolerance) {
    const auto hit = std::ranges::find_if(values, [&](real v) { return std::abs(x - v) <= tolerance; });
    return hit == values.end() ? -1 : int(hit - values.begin());
}

int nearest(real x, std::span<const real> values, real tolerance) {
    const auto found = std::ranges::min_element(values, {}, [x](real v) { return std::abs(x - v); });
    return found != values.end() && std::abs(x - *found) <= tolerance ? int(found - values.begin()) : -1;
}

int INDSTR(std::string_view s, std::span<const std::string> list) {
    // For an all-blank text find_last_not_of gives npos, and npos + 1 wraps to 0, which leaves an
    // empty text.
    const auto trimmed = [](std::string_view t) { return t.substr(0, t.find_last_not_of(' ') + 1); };
    const auto hit = std::ranges::find(list, trimmed(s), trimmed);
    return hit == list.end() ? -1 : int(hit - list.begin());
}

Status TABINT(std::span<const real> x, MatrixView<const real> y, real xi, std::span<real> yi, TableEnds ends) {
    const int n = int(x.size());
    if (n < 2) return {-1};

    const auto row = [&](int k) { std::ranges::copy(y.col(k), yi.begin()); };
    const auto line = [&](int a) {  // through the rows a and a + 1
        const std::span<const real> ya = y.col(a), yb = y.col(a + 1);
        for (std::size_t i = 0; i < ya.size(); ++i) yi[i] = ya[i] + (xi - x[a]) * (yb[i] - ya[i]) / (x[a + 1] - x[a]);
    };

    if (xi < x[0]) {
        if (!ends.extrapolate_below)
            row(0);
        else if (x[0] >= x[1])
            return {-2};
        else
            line(0);
        return {1};
    }
    for (int i = 0; i + 1 < n; ++i) {
        // Steps are checked as the scan reaches them, before line divides by them; those beyond
        // the interval of xi are not looked at.
        if (x[i + 1] <= x[i]) return {-2};
        if (xi <= x[i + 1]) {
            line(i);
            return {};
        }
    }
    if (ends.extrapolate_above)
        line(n - 2);
    else
        row(n - 1);
    return {2};
}

}  // namespace numerics
