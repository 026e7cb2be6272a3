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

using cplxd = std::complex<double>;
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

/// Sums over the points for every m, n and l.
struct Sums {
    int orders;
    std::vector<cplxd> value;  ///< as in RadialIntegrals

    explicit Sums(int n) : orders(n), value(2 * std::size_t(n) * std::size_t(n)) {}
};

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
void sum_products(const Orders& a, const Orders& b, const Orders& c, Sums& sums) {
    const int orders = sums.orders, last = orders - 2;  // of l
    std::array<double, gauss> re, im;
    for (int m = 0; m < orders; ++m)
        for (int n = 0; n < orders; ++n) {
            const int low = std::abs(m - n), high = m + n;
            if (low > last) continue;
            for (std::size_t q = 0; q < gauss; ++q) {
                re[q] = a.re[m][q] * b.re[n][q] - a.im[m][q] * b.im[n][q];
                im[q] = a.re[m][q] * b.im[n][q] + a.im[m][q] * b.re[n][q];
            }
            const std::size_t at = std::size_t(m) * std::size_t(orders) + std::size_t(n);
            sums.value[at] = product_sum(re.data(), im.data(), c.re[low].data(), c.im[low].data());
            if (high <= last)
                sums.value[at + sums.value.size() / 2] =
                    product_sum(re.data(), im.data(), c.re[high].data(), c.im[high].data());
        }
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
    RadialPath(const std::array<double, 3>& k, bool difference, int orders)
        : k_(k),
          second_kind_(difference ? 1 : 2),
          orders_(orders),
          rule_(numerics::GAUSSQ(numerics::GaussKind::legendre, gauss)),
          size_(std::size_t(orders - 1)) {
        std::vector<cplxd> H(size_);
        numerics::HANKRN(k[2], H);
        for (std::size_t l = 0; l < size_; ++l) scale_.push_back(1.0 / H[l]);
    }

    /// The three kinds of integrals over a piece of the real axis.
    std::array<Sums, 3> along(double from, double to) const {
        Orders F1(orders_), F2(orders_), J1(orders_), J2(orders_), F3(orders_ - 1);
        std::vector<cplxd> H(F1.re.size()), J(H.size());
        const double half = 0.5 * (to - from);
        for (int q = 0; q < gauss; ++q) {
            const double r = from + half * (1 + rule_.nodes[q]);
            const auto functions = [&](double x, Orders& hankel, Orders& bessel, int kind) {
                numerics::HANKRN(x, H);
                for (std::size_t n = 0; n < H.size(); ++n) J[n] = H[n].real();
                if (kind == 1)
                    for (cplxd& value : H) value = std::conj(value);
                hankel.put(q, H);
                bessel.put(q, J);
            };
            functions(k_[0] * r, F1, J1, 2);
            functions(k_[1] * r, F2, J2, second_kind_);
            const std::span third(H.data(), size_);
            numerics::HANKRN(k_[2] * r, third);
            for (std::size_t l = 0; l < size_; ++l) third[l] *= half * rule_.weights[q] * r * scale_[l];
            F3.put(q, third);
        }
        std::array<Sums, 3> sums{Sums(orders_), Sums(orders_), Sums(orders_)};
        sum_products(F1, F2, F3, sums[0]);
        sum_products(J1, F2, F3, sums[1]);
        sum_products(F1, J2, F3, sums[2]);
        return sums;
    }

    /// The same from the distance `from` to `to` off the real axis at `turn`.
    std::array<Sums, 3> off(double turn, double from, double to) const {
        const int other = 3 - second_kind_;
        std::array<Sums, 3> sums{off(turn, from, to, {k_, {2, second_kind_, 2}}),
                                 off(turn, from, to, {k_, {1, second_kind_, 2}}),
                                 off(turn, from, to, {k_, {2, other, 2}})};
        for (std::size_t i = 0; i < sums[0].value.size(); ++i)
            for (std::size_t j = 1; j < 3; ++j) sums[j].value[i] = 0.5 * (sums[0].value[i] + sums[j].value[i]);
        return sums;
    }

private:
    Sums off(double turn, double from, double to, Product product) const {
        const bool down = product.phase() < 0;
        if (down)
            for (int& kind : product.kind) kind = 3 - kind;
        const double phase = product.phase(), half = 0.5 * (to - from);
        std::array<Orders, 3> F{Orders(orders_), Orders(orders_), Orders(orders_ - 1)};
        std::vector<cplxd> H(F[0].re.size());
        for (int q = 0; q < gauss; ++q) {
            const cplxd z{turn, from + half * (1 + rule_.nodes[q])};
            for (std::size_t j = 0; j < 3; ++j) {
                const std::span values(H.data(), j == 2 ? size_ : H.size());
                (product.kind[j] == 1 ? numerics::HANKZN : numerics::HANKZ2)(product.k[j] * z, values);
                if (j == 2) {
                    const cplxd weight = half * rule_.weights[q] * cplxd(0, 1) * z * std::exp(cplxd(0, phase) * z);
                    for (std::size_t l = 0; l < size_; ++l)
                        values[l] *= weight * (down ? std::conj(scale_[l]) : scale_[l]);
                }
                F[j].put(q, values);
            }
        }
        Sums sums(orders_);
        sum_products(F[0], F[1], F[2], sums);
        if (down)
            for (cplxd& value : sums.value) value = std::conj(value);
        return sums;
    }

    std::array<double, 3> k_;
    int second_kind_, orders_;
    numerics::GaussRule rule_;
    std::size_t size_;          ///< orders of the third function
    std::vector<cplxd> scale_;  ///< 1 / H_l(k3)
};

}  // namespace

/// A function of order -1 is minus that of order 1.
RadialIntegrals::Values RadialIntegrals::operator()(Side side, int m, int n) const {
    const bool turned = (m < 0) != (n < 0);
    const auto size = std::size_t(orders_), from = std::size_t(turned ? 1 - side : side);
    Values values = values_[(from * size + std::size_t(std::abs(m))) * size + std::size_t(std::abs(n))];
    if (turned)
        for (cplxd& value : values) value = -value;
    return values;
}

void RadialIntegrals::CONROM(const std::array<double, 3>& k, bool difference_pair, int orders) {
    constexpr double tolerance = 1e-9;
    constexpr int most_segments = 999;
    orders_ = orders, status_ = 0;
    values_.assign(2 * std::size_t(orders) * std::size_t(orders), {});
    const RadialPath path(k, difference_pair, orders);
    /// Adds a segment and tells whether it was small everywhere.
    const auto add = [&](const std::array<Sums, 3>& segment) {
        bool small = true;
        for (std::size_t i = 0; i < values_.size(); ++i)
            for (std::size_t j = 0; j < 3; ++j) {
                cplxd& total = values_[i][j];
                const cplxd more = segment[j].value[i];
                total += more;
                small = small && std::abs(more) <= tolerance * std::max(1.0, std::abs(total));
                if (!std::isfinite(std::abs(total))) status_ = 1;
            }
        return small;
    };

    const double step = 4 / (k[0] + k[1] + k[2]);
    double turn = (orders - 1) / std::min(k[0], k[1]);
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
    const double a = pair.radius, nu1 = pair.first.K, nu2 = pair.second.K;
    k_ = {pair.first.k0 * a, pair.second.k0 * a, pair.sum.k0 * a};
    for (std::size_t j = 0; j < 3; ++j)
        if (k_[j] < 0.001) long_waves_ += 1 << j;
    const double least = std::min(k_[0], k_[1]);
    terms_ = least < 1 ? 9 : least < 2 ? 11 : least < 5 ? 16 : least < 10 ? 25 : 62;

    const double s1 = std::sqrt(nu1), s2 = std::sqrt(nu2), sign = pair.difference ? -1 : 1;
    const double frequency = std::abs(s1 + sign * s2), k1 = pair.first.k0, k2 = pair.second.k0;
    const double depth1 = s2 * (k1 - nu1) * (k1 + nu1), depth2 = s1 * (k2 - nu2) * (k2 + nu2);
    value_ = depth2 + sign * depth1 - 2 * nu1 * nu2 * frequency;
    slope_ = frequency * k1 * k2;
    factor_ = -sign * a * a * std::numbers::pi / 8 * frequency / (s1 * s2);
}

Status FarField::integrate(int first_period, int second_period) {
    if (long_waves_ != 0) return {};
    RadialIntegrals radial;
    radial.CONROM(k_, pair_.difference, int(terms_) + 1);
    weigh(radial);
    size_.resize(terms_);
    numerics::HANKRN(k_[2], size_);
    const int status = radial.status();
    if (status == 0) return {};
    core::ERRMSG("For the pair of frequency indices  ", first_period);
    core::ERRMSG("                              and  ", second_period);
    if (status == 1) core::ERRMSG("No convergence in Romberg integration in CONINT");
    if (status == 2) core::ERRMSG("No convergence at -i*infinity in CONINT");
    if (status == 3) {
        core::ERRMSG("No convergence in Romberg integration");
        core::ERRMSG("                    and at -i*infinity in CONINT");
    }
    return status == 2 ? Status{} : Status{-1};
}

/// Between the products of two waves' values, C1, and those of their slopes, C2, the addition theorem leaves the
/// neighbouring orders.
void FarField::weigh(const RadialIntegrals& radial) {
    const int terms = int(terms_);
    for (const auto side : {RadialIntegrals::difference, RadialIntegrals::sum}) {
        std::vector<RadialIntegrals::Values>& forcing = forcing_[side];
        forcing.resize(terms_ * terms_);
        const int step = side == RadialIntegrals::difference ? -1 : 1;
        for (int m = 0; m < terms; ++m)
            for (int n = 0; n < terms; ++n) {
                if ((side == RadialIntegrals::difference ? std::abs(m - n) : m + n) >= terms) continue;
                const RadialIntegrals::Values at = radial(side, m, n), below = radial(side, m - 1, n + step),
                                              above = radial(side, m + 1, n - step);
                for (std::size_t j = 0; j < 3; ++j)
                    forcing[std::size_t(m) * terms_ + std::size_t(n)][j] =
                        value_ * at[j] + step * slope_ * (below[j] + above[j]);
            }
    }
}

ComplexSeries FarField::CONKER(const FarWave& first, const FarWave& second) const {
    ComplexSeries result(terms_);
    if (long_waves_ != 0) return result;
    FarWave other = second;
    if (pair_.difference)
        for (std::vector<cplxd>* values :
             {&other.scattered.cosine, &other.scattered.sine, &other.incident.cosine, &other.incident.sine})
            for (cplxd& value : *values) value = std::conj(value);
    // The product of both incident waves has an integral of its own kind and isn't part of this.
    const std::array<const ComplexSeries*, 3> a{&first.scattered, &first.incident, &first.scattered},
        b{&other.scattered, &other.scattered, &other.incident};
    for (std::size_t m = 0; m < terms_; ++m)
        for (std::size_t n = 0; n < terms_; ++n) {
            const std::size_t low = m > n ? m - n : n - m, high = m + n;
            const double sign = m > n ? 1 : -1;
            for (std::size_t j = 0; j < 3; ++j) {
                const cplxd cc = a[j]->cosine[m] * b[j]->cosine[n], ss = a[j]->sine[m] * b[j]->sine[n],
                            sc = a[j]->sine[m] * b[j]->cosine[n], cs = a[j]->cosine[m] * b[j]->sine[n];
                if (low < terms_) {
                    const cplxd f = forcing_[RadialIntegrals::difference][m * terms_ + n][j];
                    result.cosine[low] += f * (cc + ss);
                    result.sine[low] += f * sign * (sc - cs);
                }
                if (high < terms_) {
                    const cplxd f = forcing_[RadialIntegrals::sum][m * terms_ + n][j];
                    result.cosine[high] += f * (cc - ss);
                    result.sine[high] += f * (sc + cs);
                }
            }
        }
    for (std::size_t l = 0; l < terms_; ++l) {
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
