// A Hankel function of the second kind falls as exp(-k s) along r - i s, one of the first kind as exp(-k s) along r + i
// s. So the path of a radial integral follows the real axis until both first-order functions begin to oscillate, then
// turns to the side on which the whole product falls. J = (H1 + H2) / 2 is taken apart there, and each half goes its
// own way. Everything is evaluated in the upper half-plane: the integral downwards is the conjugate of the one upwards
// with the two kinds exchanged.
#include "vizuv/secondorder/far_field.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "core/run_log.h"
#include "numerics/cylinder_functions.h"
#include "numerics/quadrature.h"

namespace vizuv {
namespace {

constexpr int gauss = 24;

/// A function of each order at the points of a segment.
struct Orders {
    std::vector<std::array<double, gauss>> re, im;

    explicit Orders(int orders) : re(std::size_t(orders)), im(std::size_t(orders)) {}
    void put(int point, std::span<const cplxd> values) {
        for (std::size_t n = 0; n < values.size(); ++n)
            re[n][point] = values[n].real(), im[n][point] = values[n].imag();
    }
};

/// Sums over the points for every m, n and l, as in RadialIntegrals.
using Sums = std::vector<cplxd>;

/// The sum of a * b over the points.
inline cplxd product_sum(const double* __restrict ar, const double* __restrict ai, const double* __restrict br,
                         const double* __restrict bi) {
    constexpr int lanes = 8;
    double re[lanes]{}, im[lanes]{};
    for (int q = 0; q < gauss; q += lanes)
        for (int k = 0; k < lanes; ++k) {
            re[k] += ar[q + k] * br[q + k] - ai[q + k] * bi[q + k];
            im[k] += ar[q + k] * bi[q + k] + ai[q + k] * br[q + k];
        }
    return {((re[0] + re[1]) + (re[2] + re[3])) + ((re[4] + re[5]) + (re[6] + re[7])),
            ((im[0] + im[1]) + (im[2] + im[3])) + ((im[4] + im[5]) + (im[6] + im[7]))};
}

/// The sums of a_m b_n c_l; `c` holds the weights of the points.
Sums sum_products(const Orders& a, const Orders& b, const Orders& c) {
    const int first = int(a.re.size()), second = int(b.re.size()), last = int(c.re.size()) - 1;
    Sums sums(2 * a.re.size() * b.re.size());
    std::array<double, gauss> re, im;
    for (int m = 0; m < first; ++m)
        for (int n = 0; n < second; ++n) {
            const int low = std::abs(m - n), high = m + n;
            if (low > last) continue;
            for (std::size_t q = 0; q < gauss; ++q) {
                re[q] = a.re[m][q] * b.re[n][q] - a.im[m][q] * b.im[n][q];
                im[q] = a.re[m][q] * b.im[n][q] + a.im[m][q] * b.re[n][q];
            }
            const std::size_t at = std::size_t(m) * b.re.size() + std::size_t(n);
            sums[at] = product_sum(re.data(), im.data(), c.re[low].data(), c.im[low].data());
            if (high <= last)
                sums[at + sums.size() / 2] = product_sum(re.data(), im.data(), c.re[high].data(), c.im[high].data());
        }
    return sums;
}

/// The three wave numbers and the kinds of their Hankel functions: 1 or 2.
struct Product {
    std::array<double, 3> k;
    std::array<int, 3> kind;

    /// The product goes as exp(i phase r).
    double phase() const {
        double sum = 0;
        for (std::size_t j = 0; j < 3; ++j) sum += kind[j] == 1 ? k[j] : -k[j];
        return sum;
    }
};

class RadialPath {
public:
    RadialPath(const std::array<double, 3>& k, bool difference, std::array<int, 2> orders)
        : k_(k),
          kind2_(difference ? 1 : 2),
          orders_{orders[0], orders[1], std::max(orders[0], orders[1]) - 1},
          rule_(numerics::GAUSSQ(numerics::GaussKind::legendre, gauss)) {
        scale_.resize(std::size_t(orders_[2]));
        numerics::HANKRN(k[2], scale_);
        for (cplxd& value : scale_) value = 1.0 / value;
    }

    /// The three kinds of integrals over a piece of the real axis.
    std::array<Sums, 3> along(double from, double to) const {
        Orders F1(orders_[0]), F2(orders_[1]), J1(orders_[0]), J2(orders_[1]), F3(orders_[2]);
        const double half = 0.5 * (to - from);
        for (int q = 0; q < gauss; ++q) {
            const double r = from + half * (1 + rule_.nodes[q]);
            const auto functions = [&](double x, Orders& hankel, Orders& bessel, int kind) {
                std::vector<cplxd> H(hankel.re.size()), J(H.size());
                numerics::HANKRN(x, H);
                for (std::size_t n = 0; n < H.size(); ++n) J[n] = H[n].real();
                if (kind == 1)
                    for (cplxd& value : H) value = std::conj(value);
                hankel.put(q, H);
                bessel.put(q, J);
            };
            functions(k_[0] * r, F1, J1, 2);
            functions(k_[1] * r, F2, J2, kind2_);
            std::vector<cplxd> third(scale_.size());
            numerics::HANKRN(k_[2] * r, third);
            for (std::size_t l = 0; l < third.size(); ++l) third[l] *= half * rule_.weights[q] * r * scale_[l];
            F3.put(q, third);
        }
        return {sum_products(F1, F2, F3), sum_products(J1, F2, F3), sum_products(F1, J2, F3)};
    }

    /// The same from the distance `from` to `to` off the real axis at `turn`.
    std::array<Sums, 3> off(double turn, double from, double to) const {
        const int other = 3 - kind2_;
        std::array<Sums, 3> sums{off(turn, from, to, {k_, {2, kind2_, 2}}), off(turn, from, to, {k_, {1, kind2_, 2}}),
                                 off(turn, from, to, {k_, {2, other, 2}})};
        for (std::size_t i = 0; i < sums[0].size(); ++i)
            for (std::size_t j = 1; j < 3; ++j) sums[j][i] = 0.5 * (sums[0][i] + sums[j][i]);
        return sums;
    }

private:
    Sums off(double turn, double from, double to, Product product) const {
        const bool down = product.phase() < 0;
        if (down)
            for (int& kind : product.kind) kind = 3 - kind;
        const double phase = product.phase(), half = 0.5 * (to - from);
        std::array<Orders, 3> F{Orders(orders_[0]), Orders(orders_[1]), Orders(orders_[2])};
        for (int q = 0; q < gauss; ++q) {
            const cplxd z{turn, from + half * (1 + rule_.nodes[q])};
            for (std::size_t j = 0; j < 3; ++j) {
                std::vector<cplxd> values(F[j].re.size());
                (product.kind[j] == 1 ? numerics::HANKZN : numerics::HANKZ2)(product.k[j] * z, values);
                if (j == 2) {
                    const cplxd weight = half * rule_.weights[q] * cplxd(0, 1) * z * std::exp(cplxd(0, phase) * z);
                    for (std::size_t l = 0; l < values.size(); ++l)
                        values[l] *= weight * (down ? std::conj(scale_[l]) : scale_[l]);
                }
                F[j].put(q, values);
            }
        }
        Sums sums = sum_products(F[0], F[1], F[2]);
        if (down)
            for (cplxd& value : sums) value = std::conj(value);
        return sums;
    }

    std::array<double, 3> k_;
    int kind2_;  ///< of the Hankel function of k2: 1 or 2
    std::array<int, 3> orders_;
    numerics::GaussRule rule_;
    std::vector<cplxd> scale_;  ///< 1 / H_l(k3)
};

}  // namespace

/// A function of order -1 is minus that of order 1.
RadialIntegrals::Values RadialIntegrals::operator()(Side side, int m, int n) const {
    const bool turned = (m < 0) != (n < 0);
    const auto from = std::size_t(turned ? 1 - side : side), second = std::size_t(orders_[1]);
    Values values =
        values_[(from * std::size_t(orders_[0]) + std::size_t(std::abs(m))) * second + std::size_t(std::abs(n))];
    if (turned)
        for (cplxd& value : values) value = -value;
    return values;
}

void RadialIntegrals::CONROM(const std::array<double, 3>& k, bool difference_pair, std::array<int, 2> orders) {
    constexpr double tolerance = 1e-9;
    constexpr int most_segments = 999;
    orders_ = orders, status_ = 0;
    values_.assign(2 * std::size_t(orders[0]) * std::size_t(orders[1]), {});
    const RadialPath path(k, difference_pair, orders);
    /// Adds a segment and tells whether it was small everywhere.
    const auto add = [&](const std::array<Sums, 3>& segment) {
        bool small = true;
        for (std::size_t i = 0; i < values_.size(); ++i)
            for (std::size_t j = 0; j < 3; ++j) {
                cplxd& total = values_[i][j];
                const cplxd more = segment[j][i];
                total += more;
                // Squares don't overflow: two functions of the orders that a FarField takes give at most 1E80.
                const double size = std::norm(total);
                small = small && std::norm(more) <= tolerance * tolerance * std::max(1.0, size);
                if (!std::isfinite(size)) status_ = 1;
            }
        return small;
    };

    const double step = 4 / (k[0] + k[1] + k[2]);
    double turn = std::max((orders[0] - 1) / k[0], (orders[1] - 1) / k[1]);
    if (turn <= 1.1) turn = 1;
    for (double r = 1; r < turn && status_ == 0;) {
        // Near the rim the functions of high order go as powers of r.
        const double next = std::min(turn, r + std::min(step, 0.5 * r));
        add(path.along(r, next));
        r = next;
    }
    double from = 0;
    for (int segment = 1; status_ == 0; ++segment) {
        const double to = from + segment * std::min(step, 4.0);
        if (add(path.off(turn, from, to))) return;
        if (segment == most_segments) status_ += 2;
        from = to;
    }
}

FarField::FarField(const FarPair& pair) : pair_(pair) {
    const double a = pair.radius, K1 = pair.first.K, K2 = pair.second.K;
    k_ = {pair.first.k0 * a, pair.second.k0 * a, pair.wave.k0 * a};
    for (std::size_t j = 0; j < 3; ++j)
        if (k_[j] < 0.001) long_waves_ += 1 << j;
    for (std::size_t j = 0; j < 2; ++j)
        orders_[j] = k_[j] < 1 ? 9 : k_[j] < 2 ? 11 : k_[j] < 5 ? 16 : k_[j] < 10 ? 25 : 62;

    const double s1 = std::sqrt(K1), s2 = std::sqrt(K2), sign = pair.difference ? -1 : 1;
    const double frequency = std::abs(s1 + sign * s2), k1 = pair.first.k0, k2 = pair.second.k0;
    const double depth1 = s2 * (k1 - K1) * (k1 + K1), depth2 = s1 * (k2 - K2) * (k2 + K2);
    value_ = depth2 + sign * depth1 - 2 * K1 * K2 * frequency;
    slope_ = frequency * k1 * k2;
    factor_ = -sign * a * a * std::numbers::pi / 8 * frequency / (s1 * s2);
}

Status FarField::integrate(int first_period, int second_period) {
    if (long_waves_ != 0) return {};
    RadialIntegrals radial;
    radial.CONROM(k_, pair_.difference, {orders_[0] + 1, orders_[1] + 1});
    weigh(radial);
    size_.resize(terms());
    numerics::HANKRN(k_[2], size_);
    const int status = radial.status();
    if (status == 0) return {};
    core::ERRMSG("For the pair of frequency indices  ", first_period);
    core::ERRMSG("                              and  ", second_period);
    if (status == 1) core::ERRMSG("No convergence in Romberg integration in CONINT");
    if (status == 2) core::ERRMSG(core::doubt::far_field.text);
    if (status == 3) {
        core::ERRMSG("No convergence in Romberg integration");
        core::ERRMSG("                    and at -i*infinity in CONINT");
    }
    return status == 2 ? Status{} : Status{-1};
}

/// Between the products of two waves' values, C1, and those of their slopes, C2, the addition theorem leaves the
/// neighbouring orders.
void FarField::weigh(const RadialIntegrals& radial) {
    const auto [first, second] = orders_;
    for (const auto side : {RadialIntegrals::difference, RadialIntegrals::sum}) {
        std::vector<RadialIntegrals::Values>& forcing = forcing_[side];
        forcing.resize(std::size_t(first) * std::size_t(second));
        const int step = side == RadialIntegrals::difference ? -1 : 1;
        for (int m = 0; m < first; ++m)
            for (int n = 0; n < second; ++n) {
                if ((side == RadialIntegrals::difference ? std::abs(m - n) : m + n) >= int(terms())) continue;
                const RadialIntegrals::Values at = radial(side, m, n), below = radial(side, m - 1, n + step),
                                              above = radial(side, m + 1, n - step);
                for (std::size_t j = 0; j < 3; ++j)
                    forcing[std::size_t(m) * std::size_t(second) + std::size_t(n)][j] =
                        value_ * at[j] + step * slope_ * (below[j] + above[j]);
            }
    }
}

ComplexSeries FarField::CONKER(const FarWave& first, const FarWave& second) const {
    ComplexSeries result(terms());
    if (long_waves_ != 0) return result;
    FarWave other = second;
    if (pair_.difference)
        for (std::vector<cplxd>* values :
             {&other.scattered.cosine, &other.scattered.sine, &other.incident.cosine, &other.incident.sine})
            for (cplxd& value : *values) value = std::conj(value);
    // The product of both incident waves has an integral of its own kind and isn't part of this.
    const std::array<const ComplexSeries*, 3> a{&first.scattered, &first.incident, &first.scattered},
        b{&other.scattered, &other.scattered, &other.incident};
    const auto orders_a = std::size_t(orders_[0]), orders_b = std::size_t(orders_[1]);
    for (std::size_t m = 0; m < orders_a; ++m)
        for (std::size_t n = 0; n < orders_b; ++n) {
            const std::size_t low = m > n ? m - n : n - m, high = m + n;
            const double sign = m > n ? 1 : -1;
            for (std::size_t j = 0; j < 3; ++j) {
                const cplxd cc = a[j]->cosine[m] * b[j]->cosine[n], ss = a[j]->sine[m] * b[j]->sine[n],
                            sc = a[j]->sine[m] * b[j]->cosine[n], cs = a[j]->cosine[m] * b[j]->sine[n];
                if (low < terms()) {
                    const cplxd f = forcing_[RadialIntegrals::difference][m * orders_b + n][j];
                    result.cosine[low] += f * (cc + ss);
                    result.sine[low] += f * sign * (sc - cs);
                }
                if (high < terms()) {
                    const cplxd f = forcing_[RadialIntegrals::sum][m * orders_b + n][j];
                    result.cosine[high] += f * (cc - ss);
                    result.sine[high] += f * (sc + cs);
                }
            }
        }
    for (std::size_t l = 0; l < terms(); ++l) {
        result.cosine[l] *= (l == 0 ? 2 : 1) * factor_ * size_[l];
        result.sine[l] *= l == 0 ? 0 : factor_ * size_[l];
    }
    return result;
}

std::vector<ComplexSeries> far_fields(const FarField& field, std::span<const FarWave> first,
                                      std::span<const FarWave> second, std::span<const HeadingPair> headings) {
    std::vector<ComplexSeries> fields;
    for (const HeadingPair& pair : headings) fields.push_back(field.CONKER(first[pair.first], second[pair.second]));
    return fields;
}

Matrix<cplx> CONINT(std::span<const ComplexSeries> fields, std::span<const ComplexSeries> radiation) {
    Matrix<cplx> result(std::int64_t(radiation.size()), std::int64_t(fields.size()));
    for (std::size_t n = 0; n < fields.size(); ++n)
        for (std::size_t s = 0; s < radiation.size(); ++s)
            result(std::int64_t(s), std::int64_t(n)) = cplx(product(radiation[s], fields[n]));
    return result;
}

void CONIN2(std::span<const ComplexSeries> fields, const core::SymmetryPlan& plan, const core::Wave& wave,
            std::span<const Vec3> points, MatrixView<cplx> potential) {
    if (fields.empty()) return;
    const auto count = std::int64_t(fields.size());
    for (std::size_t i = 0; i < points.size(); ++i) {
        const ComplexSeries source = BESSUM(wave, points[i], fields[0].terms());
        for (std::int64_t column = 0; column < potential.cols; ++column)
            potential(std::int64_t(i), column) +=
                cplx(product(source, fields[column % count], &plan.parts[column / count]));
    }
}

}  // namespace vizuv
