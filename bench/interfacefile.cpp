// Interface files against the bare parsing of their numbers. Aim for loading a flat plate of shells and one walk over
// it: below 10, and the same for small and large models.
#include <charconv>
#include <cstdio>
#include <string>

#include "interfacefile/model.h"
#include "interfacefile/properties.h"
#include "plate_model.h"
#include "timing.h"

using namespace interfacefile;

namespace {

// Times loading a plate model and walking once over its shells against parsing the same text with
// from_chars. The walk uses the model that the last load has left, so loading has to come first.
// Both times together are divided by the parsing time, for two sizes of plate.
void load() { check(!GEOKIZ("", 1, 7).failed() && !GEOSET("", 7, 7).failed()); }

double walk() {
    double sum = 0;
    GEOCUR(1, 1);
    for (int e = 1, n = GEOSEL(1).elements; e <= n; ++e) {
        for (const int node : GEOELE(e).nodes) sum += double(GEONOD(node).at[0]);
        real density;
        check(GEOMAT(e, density).done());
        sum += double(GEOTHI(e)[0] * density) * GEOBEU(e);
    }
    return sum;
}

double parse(const std::string& text) {
    double sum = 0;
    // A line is 72 columns and a line break: a name of 8, then four numbers of 16.
    for (const char* line = text.data(); line != text.data() + text.size(); line += 73)
        for (const char* column = line + 8; column != line + 72; column += 16) {
            // from_chars does not skip leading blanks.
            const char* first = column;
            while (*first == ' ') ++first;
            float value = 0;
            std::from_chars(first, column + 16, value);
            sum += double(value);
        }
    return sum;
}

}  // namespace

int main() {
    start_toolkit();
    // Writing to a volatile keeps the compiler from dropping sums that nothing else uses.
    volatile double kept = 0;
    // 10,000 and 99,856 shells, about ten times as many.
    for (const int side : {100, 316}) {
        const std::string text = plate(side);
        write_model(text);
        const double bare = fastest(9, [&] { kept = kept + parse(text); });
        const double loading = fastest(9, load);
        const double walking = fastest(9, [&] { kept = kept + walk(); });
        std::printf("%7d shells: loaded in %6.1f ms, one walk %6.1f ms, bare parsing %6.1f ms, ratio %5.2f\n",
                    side * side, 1e3 * loading, 1e3 * walking, 1e3 * bare, (loading + walking) / bare);
    }
    std::remove("T1.FEM");
}
