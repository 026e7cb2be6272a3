#include "vizuv/firstorder/motions.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/run_log.h"
#include "numerics/lapack.h"

namespace vizuv {

namespace {

using cplxd = std::complex<double>;

bool same_heading(real a, real b) { return std::abs(std::remainder(double(a) - double(b), 360.0)) < 0.01; }

Status inconsistent() { return core::failure("Inconsistent HOLTA_5S.RAO"); }

}  // namespace

Status MOTSOL(const MotionMatrices& body, const core::SymmetryPlan& plan, const core::Wave& wave,
              const AddedMass& added, const Matrix<cplx>& forces, Matrix<cplx>& motions) {
    const int n = plan.solutions();
    const double K = wave.K, damping_scale = wave.period / (2 * std::numbers::pi);
    Matrix<cplxd> equations(n, n);
    for (int j = 0; j < n; ++j)
        for (int i = 0; i < n; ++i) {
            const int row = plan.mode[i], column = plan.mode[j];
            const double stiffness = double(body.restoring(row, column)) + body.external.stiffness(row, column);
            const double mass = double(body.external.mass(row, column)) + added.mass(i, j);
            const double damping = body.external.damping(row, column) * damping_scale + added.damping(i, j);
            equations(i, j) = {stiffness - K * mass, K * damping};
        }
    std::vector<int> pivots(std::size_t(n), 0);
    Matrix<cplxd> x(n, forces.cols());
    std::ranges::copy(forces.values(), x.values().begin());
    motions = forces;
    if (numerics::lu_factor(equations.view(), pivots) != 0) return {-1};
    numerics::lu_solve(equations.view(), pivots, x.view());
    std::ranges::transform(x.values(), motions.values().begin(), [](cplxd v) { return cplx(v); });
    return {core::all_finite(motions.values()) ? 0 : -1};
}

Status MotionFile::read(int modes) {
    records::File file;
    if (!file.open(core::motion_file_name, records::Open::read) || !core::read_motions(file, lines_))
        return inconsistent();
    const bool sound =
        std::ranges::all_of(lines_, [&](const core::Motion& m) { return m.place >= 1 && m.place <= modes; });
    return sound ? Status{} : inconsistent();
}

Status MotionFile::RAOKVD(const core::Wave& wave, std::span<const core::Heading> headings, int solutions, int modes,
                          Matrix<cplx>& motions) {
    if (!std::exchange(read_, true))
        if (const Status status = read(modes); !status.done()) return status;

    motions.resize(solutions, std::int64_t(headings.size()));
    Matrix<int> found(solutions, motions.cols());
    for (const core::Motion& line : lines_) {
        if (line.place > solutions || !(std::abs(wave.period - line.period) / wave.period < 1e-4f)) continue;
        for (std::size_t h = 0; h < headings.size(); ++h)
            if (same_heading(headings[h].degrees, line.heading)) {
                motions(line.place - 1, std::int64_t(h)) = line.amplitude;
                found(line.place - 1, std::int64_t(h)) = 1;
            }
    }
    const bool complete = std::ranges::all_of(found.values(), [](int there) { return there == 1; });
    return complete ? Status{} : inconsistent();
}

}  // namespace vizuv
