// Weighing a finite-element model against a bare walk through its nodes, thicknesses and densities (aim: 5), and 25
// cuts through it against that weighing (aim: 1).
#include <cstdio>

#include "interfacefile/model.h"
#include "interfacefile/properties.h"
#include "korva/femass/model_mass.h"
#include "plate_model.h"
#include "timing.h"

using namespace interfacefile;

namespace {

// Touches each element's nodes, density and first thickness once. The sum has no physical meaning;
// it only gives the values read a use. Elements count from 1.
double walk() {
    double sum = 0;
    GEOCUR(1, 1);
    for (int e = 1, n = GEOSEL(1).elements; e <= n; ++e) {
        for (const int node : GEOELE(e).nodes) sum += double(GEONDL(node).at[0]);
        real density;
        check(GEOMAT(e, density).done());
        sum += double(GEOTHI(e)[0] * density);
    }
    return sum;
}

}  // namespace

int main() {
    start_toolkit();
    // 316 * 316 = 99856 shells, close to a hundred thousand.
    constexpr int side = 316;
    write_model(plate(side));
    check(!GEOKIZ("", 1, 7).failed() && !GEOSET("", 7, 7).failed());
    std::remove("T1.FEM");

    // Being volatile, it forces the sum of each walk to be stored, so the compiler cannot leave
    // the walk out.
    volatile double kept = 0;
    korva::ModelMasses masses;
    korva::ModelMass whole, part;
    const double bare = fastest(9, [&] { kept = kept + walk(); });
    // Includes weigh_model, as the bare walk also goes through the model. It leaves masses filled
    // for the cuts, so it has to run before them.
    const double weighing = fastest(9, [&] {
        masses = korva::weigh_model();
        check(GEOMS0(masses, whole).done());
    });
    const double cutting = fastest(9, [&] {
        // The cuts lie at x = 4.6, 9.2 and so on up to 115.
        for (int cut = 1; cut <= 25; ++cut)
            check(GEOMSC(masses, {{{real(4.6 * cut), 0, 0}}, {{1, 0, 0}}}, 100, part).done());
    });
    std::printf("%7d shells: bare walk %6.1f ms, GEOMS0 with its walk %6.1f ms, ratio %5.2f\n", side * side, 1e3 * bare,
                1e3 * weighing, weighing / bare);
    std::printf("                25 cuts   %6.1f ms, ratio to GEOMS0 %5.2f\n", 1e3 * cutting, cutting / weighing);
}
