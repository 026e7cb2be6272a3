#include "korva/motions/eigen_solutions.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "frame/messages.h"
#include "korva/store/options.h"
#include "korva/store/report.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"
#include "numerics/eigen.h"

namespace korva {

namespace {

/// Gives the largest component of a mode the value 1. One without any is no mode.
void normalise(std::span<double> mode) {
    const double largest = *std::ranges::max_element(mode, {}, [](double x) { return std::abs(x); });
    if (std::abs(largest) > 1e-5)
        for (double& x : mode) x /= largest;
}

/// Whether a restoring matrix is symmetric but for a body that floats a little off its balance: the arm of its weight
/// from its buoyancy, over L, stands on one side of the diagonal only.
bool is_symmetric(MatrixView<const double> restoring) {
    constexpr double balance = 1e-3;
    for (std::int64_t j = 0; j < restoring.cols; ++j)
        for (std::int64_t i = 0; i < j; ++i)
            if (std::abs(restoring(i, j) - restoring(j, i)) > balance) return false;
    return true;
}

}  // namespace

Status EIGENS(int wave, int heading, MatrixView<const double> restoring, MatrixView<const double> mass) {
    const Trace trace("EIGENS");
    const std::int64_t n = restoring.rows;
    std::vector<double> eigenvalues(n);
    Matrix<double> vectors(n, n);
    // Water that swings in a tank or between two hulls can make the mass with its added mass negative for some motions.
    const bool solved =
        (tanks.empty() && is_symmetric(restoring) && numerics::RSG(restoring, mass, eigenvalues, vectors) == 0) ||
        numerics::EIGDGG(restoring, mass, eigenvalues, vectors).done();

    std::vector<real> values(n), modes(n * eigenmode::words);
    if (solved) {
        std::ranges::transform(eigenvalues, values.begin(), [](double x) { return real(x); });
        for (std::int64_t k = 0; k < n; ++k) {
            normalise(vectors.col(k));
            std::ranges::transform(vectors.col(k), modes.begin() + k * eigenmode::words,
                                   [](double x) { return real(x); });
        }
    } else {
        values[0] = -1;
    }
    const int key = LOGCOM(Option::roll_damping) ? heading : 1;
    Status status = PGHYD(Put::rewrite, Record::eigenvalues, {wave, key}, values);
    if (status.done()) status = PGHYD(Put::rewrite, Record::eigenmodes, {wave, key}, modes);
    return status.done() ? status : frame::called_from("EIGENS", status);
}

}  // namespace korva
