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

}  // namespace

Status EIGENS(int wave, int heading, MatrixView<const double> restoring, MatrixView<const double> mass) {
    const Trace trace("EIGENS");
    const std::int64_t n = restoring.rows;
    std::vector<double> eigenvalues(n);
    Matrix<double> vectors(n, n);
    // The surface of a tank makes the matrices unsymmetric.
    const bool solved = tanks.empty() ? numerics::RSG(restoring, mass, eigenvalues, vectors) == 0
                                      : numerics::EIGDGG(restoring, mass, eigenvalues, vectors).done();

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
