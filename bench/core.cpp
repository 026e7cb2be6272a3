// What a period of the panel method costs beside the bare factorisation of its matrix, on a floating hemisphere and one
// core. The limits that the ratios are held to belong to OPENBLAS_CORETYPE=Haswell.
#include <sys/resource.h>

#include <algorithm>
#include <cstdio>
#include <random>

#include "../tests/core/hemisphere.h"
#include "../tests/support/one_core.h"
#include "core/equations/equations.h"
#include "core/hull/symmetry.h"
#include "core/influence/influence.h"
#include "numerics/lapack.h"
#include "timing.h"

extern "C" {
char* openblas_get_corename();
}

namespace {

using namespace core;

double megabytes() {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_maxrss) / 1024;
}

/// Times of one hull; those of a period are means over four wave numbers.
struct Times {
    double factorisation = 0, rankine = 0, influence = 0, period = 0;
    double memory = 0;  ///< largest so far, in MB, beside the matrix
};

Times measure(int rings, int sectors, int planes, real depth) {
    std::vector<Panel> panels;
    for (const PanelVertices& v : test::hemisphere(rings, sectors, planes == 1))
        PANGEO(v, PanelSize::diagonal, panels.emplace_back());
    const auto n = std::int64_t(panels.size());
    const int codes[] = {1, 2, 3, 4, 5, 6};
    const SymmetryPlan plan = SYMSET(planes, planes, codes, true);
    const auto parts = std::int64_t(plan.parts.size());
    Matrix<real> normals(6, n);
    for (std::int64_t i = 0; i < n; ++i) {
        const Vec3 normal = panels[i].normal(), arm = cross(panels[i].centre, normal);
        for (int c = 0; c < 3; ++c) normals(c, i) = normal[c], normals(c + 3, i) = arm[c];
    }
    const InfluenceModel model{panels, plan, normals, {}, depth, {}};
    const std::vector<Heading> headings{Heading(0), Heading(30), Heading(60), Heading(90)};

    Times times;
    RankineStore rankine;
    times.rankine = median(5, [&] { check(RANKIN(model, rankine).done()); });

    Matrix<cplx> radiation(n, 6), diffraction(n, 4 * parts);
    const PanelValues values{radiation, diffraction};
    IncidentValues incident;
    Array<cplx> memory(n * n);
    LeftHandSides equations({n, int(parts), 64}, {}, memory);
    const real wave_numbers[] = {0.5, 1, 2, 5};
    for (real K : wave_numbers) {
        GreenDepth green;
        if (depth > 0) check(HGRN98(K * depth, green).done());
        const Wave wave{1, K, K * green.ratio, depth};
        const auto influence = [&] {
            check(WAVEGR(model, rankine, wave, green, {equations, nullptr, nullptr, values}).done());
        };
        times.influence += median(5, influence) / 4;
        times.period += median(5,
                               [&] {
                                   INCRHS(model, wave, headings, values, incident);
                                   influence();
                                   Iterations iterations;
                                   check(SOLVE(plan, equations, {}, values, iterations).done());
                               }) /
                        4;
    }
    times.memory = megabytes() - 8e-6 * double(n) * double(n);

    // The same matrix for the bare factorisation.
    check(WAVEGR(model, rankine, {1, 1, 1, -1}, {}, {equations, nullptr, nullptr, values}).done());
    const Array<cplx> matrix = memory;
    std::vector<int> pivots(std::size_t(n), 0);
    const double copying = median(5, [&] { std::copy(matrix.begin(), matrix.end(), memory.begin()); });
    times.factorisation = median(5, [&] {
        std::copy(matrix.begin(), matrix.end(), memory.begin());
        check(numerics::lu_factor<cplx>({memory.data(), n, n}, pivots) == 0);
    });
    times.factorisation -= copying;
    return times;
}

}  // namespace

int main() {
    const OneCore only;  // RANKIN would share large hulls out
    // The last column is the memory that the run has needed at most beside the matrix; the lines before it count.
    std::printf("BLAS kernel %s\n\n", openblas_get_corename());
    std::printf("%6s %6s %6s %9s %9s %9s %9s %9s %9s %9s\n", "N", "parts", "depth", "cgetrf", "Gflop/s", "WAVEGR",
                "period", "RANKIN", "ns/pair", "beside");
    const auto line = [](int rings, int sectors, int planes, real depth) {
        const Times t = measure(rings, sectors, planes, depth);
        const double n = rings * sectors, parts = planes == 1 ? 4 : 1, bare = t.factorisation * parts;
        std::printf("%6.0f %6.0f %6s %7.1fms %9.0f %9.3f %9.3f %9.3f %9.1f %7.0fMB\n", n, parts,
                    depth > 0 ? "1.5" : "deep", 1e3 * t.factorisation, 8e-9 / 3 * n * n * n / t.factorisation,
                    t.influence / bare, t.period / bare, t.rankine / bare, 1e9 * t.influence / (n * n / 2 * parts),
                    t.memory);
        std::fflush(stdout);
    };
    line(20, 50, 0, -1);
    line(25, 80, 0, -1);
    line(40, 100, 0, -1);
    line(20, 50, 1, -1);
    line(20, 50, 0, 1.5);
}
