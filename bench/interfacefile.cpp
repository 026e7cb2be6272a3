// Interface files against the bare parsing of their numbers. Aim for loading a flat plate of shells and one walk over
// it: below 10, and the same for small and large models.
#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "datamanager/results/results.h"
#include "datamanager/storage/settings.h"
#include "frame/runtime/messages.h"
#include "interfacefile/model.h"
#include "interfacefile/properties.h"
#include "interfacefile/start.h"
#include "records/file.h"
#include "timing.h"

using namespace interfacefile;

namespace {

void check(bool good) {
    if (good) return;
    std::fputs("the model could not be read\n", stderr);
    std::exit(1);
}

/// A plate of side x side elements, marked all over.
std::string plate(int side) {
    std::string text;
    const auto card = [&text](const char* name, double a, double b, double c, double d) {
        char line[80];
        text.append(line,
                    std::size_t(std::snprintf(line, sizeof line, "%-8s%16.8E%16.8E%16.8E%16.8E\n", name, a, b, c, d)));
    };
    const int row = side + 1;
    card("IDENT", 1, 1, 3, 0);
    for (int n = 1; n <= row * row; ++n) card("GNODE", 1000 + n, n, 6, 123456);
    for (int n = 0; n < row * row; ++n) card("GCOORD", n + 1, 0.377 * (n % row), 0.123 * (n / row), -5);
    for (int e = 1; e <= side * side; ++e) {
        const int first = 1 + (e - 1) / side * row + (e - 1) % side;
        card("GELMNT1", 1000 + e, e, 24, 0);
        card("", first, first + 1, first + row + 1, first + row);
    }
    for (int e = 1; e <= side * side; ++e) {
        card("GELREF1", e, 1, 0, 0);
        card("", 0, 0, 0, 0);
        card("", 1, 0, 0, 0);
    }
    card("MISOSEL", 1, 2.1e11, 0.3, 7850);
    card("GELTH", 1, 0.012, 0, 0);
    for (int e = 1; e <= side * side; ++e) {
        card("BEUSLO", 1, 3, 0, 0);
        card("", e, 1, 0, 1);
        card("", -1, 0, 0, 0);
    }
    card("IEND", 0, 0, 0, 0);
    return text;
}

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
    for (const char* line = text.data(); line != text.data() + text.size(); line += 73)
        for (const char* column = line + 8; column != line + 72; column += 16) {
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
    datamanager::StorageStart storage;
    storage.cd_arrays = 100;
    storage.md_files.resize(12);
    check(records::unit(6).open("/dev/null", records::Open::unknown) && KIFTOL(6, storage).done());
    volatile double kept = 0;
    for (const int side : {100, 316}) {
        const std::string text = plate(side);
        records::File file;
        std::remove("T1.FEM");
        check(bool(file.open("T1.FEM", records::Open::fresh)));
        for (std::size_t at = 0; at < text.size(); at += 73) file.write("(A)", text.substr(at, 72));
        check(bool(file.close()));
        const double bare = fastest(9, [&] { kept = kept + parse(text); });
        const double loading = fastest(9, load);
        const double walking = fastest(9, [&] { kept = kept + walk(); });
        std::printf("%7d shells: loaded in %6.1f ms, one walk %6.1f ms, bare parsing %6.1f ms, ratio %5.2f\n",
                    side * side, 1e3 * loading, 1e3 * walking, 1e3 * bare, (loading + walking) / bare);
    }
    std::remove("T1.FEM");
}
