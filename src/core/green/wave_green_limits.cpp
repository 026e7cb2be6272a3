// The Green function at zero and at infinite frequency: a source between a free surface and a sea bed that are mirrors.
//
// Lengths are over the depth H: a = R / H, C = (Y1 - Y2) / H, D = (Y1 + Y2) / H. The images stand at the vertical
// distances C + 2m and D + 2m. A wall at the surface gives all of them the sign +. A surface without potential gives C
// + 2m the sign (-1)^m and D + 2m the opposite. Within a = 1 the nearest images are summed and a polynomial stands for
// the rest; beyond, the sum over the depth's eigenfunctions converges fast.
#include <cmath>
#include <numbers>

#include "core/green/wave_green.h"

namespace core {
namespace {

/// G and its derivatives with respect to a, C and D.
struct Sum {
    double G = 0, da = 0, dC = 0, dD = 0;
};

struct Source {
    double G, da, dd;
};
/// 1 / r at the horizontal distance a and the vertical distance d.
Source source(double a, double d) {
    const double r2 = a * a + d * d, r = 1 / std::sqrt(r2), r3 = r / r2;
    return {r, -a * r3, -d * r3};
}

void add_direct(Sum& s, double a, double C, double sign) {
    const Source i = source(a, C);
    s.G += sign * i.G, s.da += sign * i.da, s.dC += sign * i.dd;
}
void add_image(Sum& s, double a, double D, double sign) {
    const Source i = source(a, D);
    s.G += sign * i.G, s.da += sign * i.da, s.dD += sign * i.dd;
}

/// All sources at the distances d + 2m except the three nearest, |m| <= 1, for |d| and a up to 1: the sum over i and k
/// of c[k][i] a^2i d^2k. For the wall the divergent constant is left out.
Source remote_sources(double a, double d, FreeSurface surface) {
    static constexpr double table[2][5][5] = {{{-1.809079, -0.02525711, 0.0008654601, -4.062824e-05, 1.925347e-06},
                                               {0.05051418, -0.006923799, 0.0007329222, -6.635338e-05, 3.977337e-06},
                                               {0.002308378, -0.0009787474, 0.0002059728, -3.333787e-05, 5.240419e-06},
                                               {0.0001293368, -0.0001087853, 3.964608e-05, -8.90707e-06},
                                               {9.132526e-06, -1.269905e-05, 4.659341e-06}},
                                              {{0.3068528, -0.01230716, 0.0006534112, -3.602963e-05, 1.822506e-06},
                                               {0.02461428, -0.005227393, 0.0006500433, -6.286024e-05, 3.855924e-06},
                                               {0.001742899, -0.000868213, 0.000195428, -3.259661e-05, 5.192398e-06},
                                               {0.00011463, -0.0001031948, 3.877746e-05, -8.819649e-06},
                                               {8.70289e-06, -1.242475e-05, 4.603581e-06}}};
    const auto& c = table[surface == FreeSurface::open];
    const double a2 = a * a, d2 = d * d;
    double value = 0, slope_a = 0, slope_d = 0;  // slopes with respect to the squares
    for (int k = 4; k >= 0; --k) {
        double row = 0, row_slope = 0;
        for (int i = 4; i >= 0; --i) {
            row_slope = row + a2 * row_slope;
            row = c[k][i] + a2 * row;
        }
        slope_d = value + d2 * slope_d;
        value = row + d2 * value;
        slope_a = row_slope + d2 * slope_a;
    }
    return {value, 2 * a * slope_a, 2 * d * slope_d};
}

Sum near_images(double a, double C, double D, FreeSurface surface) {
    const double mirror = surface == FreeSurface::wall ? 1 : -1;
    Sum s;
    add_direct(s, a, C - 2, mirror);
    add_direct(s, a, C + 2, mirror);
    const Source direct = remote_sources(a, C, surface);
    s.G += direct.G, s.da += direct.da, s.dC += direct.dd;
    // The second column of images is centred on the nearer of its two first ones.
    const bool upper = D < 1;
    const double centre = upper ? D : D - 2, sign = upper ? mirror : 1;
    add_image(s, a, upper ? D + 2 : D - 4, upper ? 1 : mirror);
    const Source image = remote_sources(a, centre, surface);
    s.G += sign * image.G, s.da += sign * image.da, s.dD += sign * image.dd;
    return s;
}

/// Twice the Bessel functions K0 and K1, for m above 1.5.
struct BesselK {
    double K0, K1;
};
BesselK twice_K(double m) {
    constexpr double k0[7] = {0.9999999, -0.07956269, 0.02822997, -0.01697678, 0.01101359, -0.005212906, 0.001171384};
    constexpr double k1[7] = {1.000000, 0.2387141, -0.04716581, 0.02410116, -0.01467104, 0.006759725, -0.001499919};
    const double L = std::numbers::pi / (2 * m), factor = 2 * std::sqrt(L) * std::exp(-m);
    double sum0 = 0, sum1 = 0;
    for (int i = 6; i >= 0; --i) sum0 = k0[i] + L * sum0, sum1 = k1[i] + L * sum1;
    return {factor * sum0, factor * sum1};
}

Sum eigenfunctions(double a, double C, double D, FreeSurface surface) {
    const bool wall = surface == FreeSurface::wall;
    const double sign = wall ? 1 : -1;
    Sum s;
    if (wall) s.G = -2 * std::log(a), s.da = -2 / a;
    for (int n = 1; n <= 7; ++n) {
        const double lambda = (wall ? n : n - 0.5) * std::numbers::pi;
        if (lambda * a > 80) break;
        const BesselK K = twice_K(lambda * a);
        const double cosines = std::cos(lambda * C) + sign * std::cos(lambda * D);
        s.G += K.K0 * cosines;
        s.da -= lambda * K.K1 * cosines;
        s.dC -= lambda * K.K0 * std::sin(lambda * C);
        s.dD -= sign * lambda * K.K0 * std::sin(lambda * D);
    }
    return s;
}

}  // namespace

LimitGreen RNKSLT(real R, real Y1, real Y2, real H, std::uint8_t code, FreeSurface surface) {
    const int mode = code & green::mode_mask;
    const bool direct = mode == green::complete, image = mode < green::wave_part;
    const bool deep = H <= 0, bottom = !deep && !(code & green::no_bottom_image);
    const double mirror = surface == FreeSurface::wall ? 1 : -1, h = deep ? 1 : H;
    const double a = R / h, C = (double(Y1) - Y2) / h, D = (double(Y1) + Y2) / h;
    // The series has all images in it; the others lack the three that a caller may integrate.
    const bool series = !deep && a > 1;
    Sum s;
    if (series)
        s = eigenfunctions(a, C, D, surface);
    else if (!deep)
        s = near_images(a, C, D, surface);
    const auto missing = [&](bool wanted) { return double(wanted) - double(series); };
    if (missing(direct) != 0) add_direct(s, a, C, missing(direct));
    if (missing(image) != 0) add_image(s, a, D, mirror * missing(image));
    if (!deep && missing(bottom) != 0) add_image(s, a, D - 2, missing(bottom));
    return {real(s.G / h), real(s.da / (h * h)), real((s.dD + s.dC) / (h * h)), real((s.dD - s.dC) / (h * h))};
}

}  // namespace core
