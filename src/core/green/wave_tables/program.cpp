// Makes core/green/wave_tables.h: the approximations that the kernel of the wave Green function evaluates. Run it and
// replace the file by its output when a form or a limit here changes.
//
// F is the real part of deep water (see wave_integral.h), J0, J1, Y0, Y1 are Bessel functions, rho^2 = X^2 + Y^2.
//
// Near (X <= 4 and Y < 16):
//     F = rho T(X, Y) - exp(-Y) (s0(X) + 2 J0(X) ln(Y + rho)),  s0 = pi Y0 - 2 J0 ln X.
//     T is smooth: a polynomial in D = (X/4)^2 and in the place b within one of eight bands of Y.
// Far: F = -2 pi exp(-Y) Y0(X) - L. L is the potential of a line of sources above the water; five sources stand for it.
//
// Every fit takes value and derivative together and comes close to the least largest error by reweighted least squares.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>
#include <numbers>
#include <vector>

#include "core/green/wave_integral.h"
#include "numerics/lapack.h"

namespace {

using core::WaveValue;
using std::numbers::pi;

constexpr double near_X = 4, near_Y = 16, band_Y = 4;
constexpr double smallest_K = 2.2;
constexpr int bands = 8;
constexpr int degree[] = {5, 4, 4, 3, 2, 1, 0};  // in b, of the factor of each power of D
constexpr double height[] = {0.2917, 1.4309, 3.2007, 5.5168,
                             8.7643};  // of the sources: there the largest error is least

struct Point {
    double X, Y;
};
using Function = std::function<WaveValue(Point)>;

std::vector<double> chebyshev(double a, double b, int n) {
    std::vector<double> x;
    for (int i = 0; i < n; ++i) x.push_back((a + b) / 2 - (b - a) / 2 * std::cos(pi * (i + 0.5) / n));
    return x;
}

/// Coefficients of `basis` whose sum comes nearest to `target` at all points.
std::vector<double> fit(const char* name, const std::vector<Point>& points, const std::vector<Function>& basis,
                        const Function& target) {
    const std::int64_t m = std::int64_t(points.size()), n = std::int64_t(basis.size());
    Matrix<double> a(2 * m, n);
    Array<double> b(2 * m), weight(2 * m);
    for (std::int64_t i = 0; i < m; ++i) {
        const WaveValue t = target(points[i]);
        b[i] = t.value, b[m + i] = t.dX;
        for (std::int64_t j = 0; j < n; ++j) {
            const WaveValue f = basis[j](points[i]);
            a(i, j) = f.value, a(m + i, j) = f.dX;
        }
    }
    std::fill(weight.begin(), weight.end(), 1);
    std::vector<double> best;
    double least = 1e9;
    for (int sweep = 0; sweep < 60; ++sweep) {
        Matrix<double> wa = a;
        Matrix<double> wb(2 * m, 1);
        for (std::int64_t i = 0; i < 2 * m; ++i) {
            wb(i, 0) = b[i] * weight[i];
            for (std::int64_t j = 0; j < n; ++j) wa(i, j) *= weight[i];
        }
        numerics::least_squares(wa.view(), wb.view());
        Array<double> error(2 * m);
        for (std::int64_t i = 0; i < 2 * m; ++i) {
            error[i] = -b[i];
            for (std::int64_t j = 0; j < n; ++j) error[i] += a(i, j) * wb(j, 0);
            error[i] = std::abs(error[i]);
        }
        const double largest = *std::max_element(error.begin(), error.end());
        if (largest < least) least = largest, best.assign(wb.data(), wb.data() + n);
        for (std::int64_t i = 0; i < 2 * m; ++i) weight[i] *= std::sqrt(0.2 + error[i] / largest);
        const double heaviest = *std::max_element(weight.begin(), weight.end());
        for (double& w : weight) w /= heaviest;
    }
    std::fprintf(stderr, "%-12s largest error %.1e\n", name, least);
    return best;
}

void print(const char* comment, const char* name, const std::vector<double>& values) {
    std::printf("/// %s\ninline constexpr float %s[%zu] = {", comment, name, values.size());
    for (std::size_t i = 0; i < values.size(); ++i) std::printf("%s%.9gf", i ? ", " : "", values[i]);
    std::printf("};\n");
}

/// A function of X alone as first(X) * polynomial in u(X).
void print_series(const char* comment, const char* name, int terms, double from, double to,
                  const std::function<double(double)>& first, const std::function<double(double)>& u,
                  const std::function<double(double)>& target) {
    std::vector<Point> points;
    for (double x : chebyshev(from, to, 60)) points.push_back({x, 0});
    std::vector<Function> basis;
    for (int k = 0; k < terms; ++k)
        basis.push_back([=](Point p) { return WaveValue{first(p.X) * std::pow(u(p.X), k), 0}; });
    print(comment, name, fit(name, points, basis, [=](Point p) { return WaveValue{target(p.X), 0}; }));
}

double regular_Y0(double x) { return pi * y0(x) - 2 * j0(x) * std::log(x); }
double regular_Y1(double x) { return -pi * y1(x) + 2 * j1(x) * std::log(x) - 2 * j0(x) / x; }

void print_bessel() {
    const auto one = [](double) { return 1.0; };
    const auto E = [](double x) { return x / near_X; };
    const auto D = [](double x) { return x * x / (near_X * near_X); };
    const double tiny = 1e-3;
    print_series("X <= 4: 2 J0 = 2 - D * this(D)", "near_J0", 6, tiny, near_X, D, D,
                 [](double x) { return 2 - 2 * j0(x); });
    print_series("2 J1 = X/4 * this(D)", "near_J1", 7, tiny, near_X, E, D, [](double x) { return 2 * j1(x); });
    print_series("s0 = pi Y0 - 2 J0 ln X = this(D)", "near_Y0", 7, tiny, near_X, one, D, regular_Y0);
    print_series("its derivative s1 = X/4 * this(D)", "near_Y1", 7, tiny, near_X, E, D, regular_Y1);

    // Hankel's amplitudes: J = sqrt(2 / (pi X)) (P cos a - Q sin a), Y the same with P sin a + Q cos a,
    // a = X - pi/4 and for order 1 another pi/2 less.
    const auto amplitude = [](double x, int order, bool Q) {
        const double a = x - pi / 4 - order * pi / 2, J = order ? j1(x) : j0(x), Y = order ? y1(x) : y0(x);
        return 2 * pi * std::sqrt(x) * (Q ? Y * std::cos(a) - J * std::sin(a) : J * std::cos(a) + Y * std::sin(a));
    };
    const auto u = [](double x) { return x; };  // here x stands for 4 / X
    const auto u2 = [](double x) { return x * x; };
    for (int order : {0, 1})
        for (bool Q : {false, true}) {
            const char* name[2][2] = {{"far_P0", "far_Q0"}, {"far_P1", "far_Q1"}};
            print_series(Q ? "2 pi sqrt(X) times Hankel's Q = u * this(u^2)"
                           : "X >= 4, u = 4 / X: 2 pi sqrt(X) times Hankel's P = this(u^2)",
                         name[order][Q], 4, 1e-3, 1, Q ? std::function<double(double)>(u) : one, u2,
                         [=](double x) { return amplitude(near_X / x, order, Q); });
        }

    // K = exp(-x) / sqrt(x) * polynomial, for the evanescent modes.
    const auto decaying = [](double x, int order) {
        const double t = smallest_K / x;
        return std::exp(t) * std::sqrt(t) * std::cyl_bessel_k(double(order), t);
    };
    print_series("x >= 2.2: exp(x) sqrt(x) K0(x) = this(2.2 / x)", "far_K0", 6, 0.01, 1, one, u,
                 [=](double x) { return decaying(x, 0); });
    print_series("the same of K1", "far_K1", 6, 0.01, 1, one, u, [=](double x) { return decaying(x, 1); });
}

/// The elementary functions, on the ranges to which lanes.h reduces their arguments.
void print_elementary() {
    const auto one = [](double) { return 1.0; };
    const auto x1 = [](double x) { return x; };
    const auto x2 = [](double x) { return x * x; };
    const double half_ln2 = std::log(2.0) / 2, quarter = pi / 2;
    print_series("1 - exp(-x) = x * this(x), |x| <= ln 2 / 2", "exp_terms", 5, -half_ln2, half_ln2, x1, x1,
                 [](double x) { return -std::expm1(-x); });
    print_series("ln(1 + x) = x * this(x), 1 + x from 1/sqrt(2) to sqrt(2)", "log_terms", 8, std::sqrt(0.5) - 1,
                 std::sqrt(2.0) - 1, x1, x1, [](double x) { return std::log1p(x); });
    print_series("cos x = this(x^2), |x| <= pi/2", "cos_terms", 5, 0, quarter, one, x2,
                 [](double x) { return std::cos(x); });
    print_series("sin x = x * this(x^2)", "sin_terms", 5, 0, quarter, x1, x2, [](double x) { return std::sin(x); });
}

/// Y at the place v, counted in bands from 0 to 8.
double Y_of(double v) {
    const double q = v / bands * near_Y / (near_Y + band_Y);
    return band_Y * q / (1 - q);
}

void print_near() {
    std::vector<std::vector<double>> column;
    for (int band = 0; band < bands; ++band) {
        std::vector<Point> points;  // Y holds the place in the band
        for (double x : chebyshev(0, near_X, 26))
            for (double b : chebyshev(0, 1, 18)) points.push_back({x, b});
        std::vector<Function> basis;
        for (int m = 0; m < int(std::size(degree)); ++m)
            for (int k = 0; k <= degree[m]; ++k)
                basis.push_back([=](Point p) {
                    const double rho = std::hypot(p.X, Y_of(band + p.Y)), D = p.X * p.X / (near_X * near_X);
                    const double t = std::pow(D, m) * std::pow(p.Y, k);
                    return WaveValue{rho * t, p.X / rho * t + rho * 2 * m * t / p.X};
                });
        column.push_back(fit("near", points, basis, [=](Point p) {
            const double X = p.X, Y = Y_of(band + p.Y), rho = std::hypot(X, Y), e = std::exp(-Y);
            const double log = std::log(Y + rho);
            const WaveValue F = core::wave_integral(X, Y);
            return WaveValue{F.value + e * (regular_Y0(X) + 2 * j0(X) * log),
                             F.dX + e * (regular_Y1(X) - 2 * j1(X) * log + 2 * j0(X) * X / (rho * (Y + rho)))};
        }));
    }
    std::printf("/// Near: T as a Patch<5, 4, 4, 3, 2, 1, 0> of (b, D)\n");
    std::printf("alignas(32) inline constexpr float near_T[%zu][%d] = {\n", column[0].size(), bands);
    for (std::size_t i = 0; i < column[0].size(); ++i) {
        std::printf("    {");
        for (int band = 0; band < bands; ++band) std::printf("%s%.9gf", band ? ", " : "", column[band][i]);
        std::printf("},\n");
    }
    std::printf("};\n");
}

void print_sources() {
    std::vector<Point> points;
    for (double x : chebyshev(0.01, near_X, 12)) points.push_back({x, near_Y});
    for (int i = 0; i < 120; ++i) points.push_back({near_X, i < 90 ? i * 0.16 : 14.4 * std::pow(1.12, i - 90)});
    for (int i = 0; i < 60; ++i) points.push_back({near_X * std::pow(1.08, i), 0});
    std::vector<Function> basis;
    for (double t : height)
        basis.push_back([=](Point p) {
            const double r = std::hypot(p.X, p.Y - t);
            return WaveValue{1 / r, -p.X / (r * r * r)};
        });
    const auto strength = fit("sources", points, basis, [](Point p) {
        if (p.X >= near_X) return core::local_integral(p.X, p.Y);
        const WaveValue F = core::wave_integral(p.X, p.Y);  // so deep, the wave in it is gone
        return WaveValue{-F.value, -F.dX};
    });
    print("Far: heights and strengths of the sources that stand for L", "source_height",
          {std::begin(height), std::end(height)});
    print("their strengths", "source_strength", strength);
}

}  // namespace

int main() {
    std::printf("// Made by core/green/wave_tables/program.cpp, which tells what each table is. D = (X/4)^2.\n");
    std::printf("#pragma once\n\nnamespace core::wave_tables {\n\n// clang-format off\n");
    print_elementary();
    print_bessel();
    print_near();
    print_sources();
    std::printf("// clang-format on\n\n}  // namespace core::wave_tables\n");
}
