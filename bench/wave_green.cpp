// The wave Green function on the pairs of a floating hemisphere, in ns a pair, and against lists that need one formula
// only: what it costs that a hull mixes near and far pairs. One thread; the fastest of repeated runs.
#include "core/green/wave_green.h"

#include <cmath>
#include <cstdio>
#include <vector>

#include "../tests/core/green_pairs.h"
#include "timing.h"

namespace {

using namespace core;

constexpr int chunk = 4096;
constexpr double pi = 3.14159265358979;

/// All pairs of panels of a hemisphere of radius 1, row by row; with `only_far` 0 or 1 those on one side of X = 4.
Pairs hemisphere(int rings, double K, int only_far = -1) {
    std::vector<Vec3> points;
    for (int i = 0; i < rings; ++i)
        for (int j = 0; j < 4 * rings; ++j) {
            const double t = (i + 0.5) / rings * pi / 2, p = (j + 0.5) / rings * pi / 2;
            points.push_back({{real(std::cos(t) * std::cos(p)), real(std::cos(t) * std::sin(p)), real(-std::sin(t))}});
        }
    Pairs pairs;
    for (std::size_t i = 0; i < points.size(); ++i)
        for (std::size_t j = 0; j <= i; ++j) {
            const Vec3 d = points[i] - points[j];
            const double X = K * std::hypot(d[0], d[1]);
            if (only_far >= 0 && only_far != (X > 4)) continue;
            const bool near = norm(d) < 10.0 / rings;
            pairs.add(X, -K * points[j][2], -K * points[i][2], near ? green::wave_part : green::complete);
        }
    return pairs;
}

double ns_per_pair(const GreenDepth& depth, const Pairs& pairs) {
    if (pairs.X.size() < chunk) return 0;
    GreenValues values(chunk);
    const double time = fastest(15, [&] {
        for (std::size_t i = 0; i + chunk <= pairs.X.size(); i += chunk) {
            const auto part = [&](const auto& v) { return std::span(v).subspan(i, chunk); };
            GRNVEC(depth, {part(pairs.X), part(pairs.Y1), part(pairs.Y2), part(pairs.code)}, values);
        }
    });
    return 1e9 * time / double(pairs.X.size() / chunk * chunk);
}

}  // namespace

int main() {
    std::printf("     K    deep   one formula   ratio   depth 1.5   to deep\n");
    for (double K : {0.5, 1.0, 2.0, 5.0}) {
        const Pairs all = hemisphere(16, K), near = hemisphere(16, K, 0), far = hemisphere(16, K, 1);
        const double share = double(far.X.size()) / double(all.X.size());
        const double deep = ns_per_pair({}, all);
        const double bare = ns_per_pair({}, near) * (1 - share) + ns_per_pair({}, far) * share;
        GreenDepth depth;
        check(HGRN98(real(1.5 * K), depth).done());
        const double finite = ns_per_pair(depth, all);
        std::printf("%6.1f %7.2f %13.2f %7.2f %11.2f %9.2f\n", K, deep, bare, deep / bare, finite, finite / deep);
    }
}
