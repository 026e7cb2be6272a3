#include "korva/femass/triangle_membranes.h"

#include <algorithm>

#include "frame/process.h"
#include "korva/femass/element_matrices.h"
#include "korva/femass/integration_rules.h"

namespace korva {
namespace {

/// What the displacements of the triangle with rotations are made of: Li of the corners, and for the side from corner i
/// to the next one, j, the bulge P = Li Lj / 2 and the wave Q = Li Lj (Lj - Li) / 2. The displacements are linear in
/// all of them, so the derivatives of these functions give the derivatives of the displacements.
struct Functions {
    std::array<double, 3> l, p, q;
};

/// Components of the side opposite to each corner: the derivatives of Li by x and y are b and c over twice the area.
struct Sides {
    std::array<double, 3> b, c;
    explicit Sides(const Triangle& t) {
        for (std::size_t i = 0; i < 3; ++i) {
            const std::size_t j = (i + 1) % 3, k = (i + 2) % 3;
            b[i] = t.y[j] - t.y[k];
            c[i] = t.x[k] - t.x[j];
        }
    }
};

Functions values(const std::array<double, 3>& l) {
    Functions f{l, {}, {}};
    for (std::size_t i = 0; i < 3; ++i) {
        const std::size_t j = (i + 1) % 3;
        f.p[i] = l[i] * l[j] / 2;
        f.q[i] = f.p[i] * (l[j] - l[i]);
    }
    return f;
}

/// Derivatives when Li changes by d[i].
Functions slopes(const std::array<double, 3>& l, const std::array<double, 3>& d) {
    Functions f{d, {}, {}};
    for (std::size_t i = 0; i < 3; ++i) {
        const std::size_t j = (i + 1) % 3;
        f.p[i] = (d[i] * l[j] + l[i] * d[j]) / 2;
        f.q[i] = (d[i] * l[j] * (l[j] - 2 * l[i]) + d[j] * l[i] * (2 * l[j] - l[i])) / 2;
    }
    return f;
}

/// u (row 0) and v (row 1) for each freedom.
Matrix<real> displacements(const Triangle& t, const Functions& f) {
    const Sides side(t);
    const double twice_area = 2 * area(t);
    double alpha = 0, beta = 0;
    for (std::size_t i = 0; i < 3; ++i) {
        const std::size_t opposite = (i + 2) % 3;
        alpha += side.b[opposite] * f.q[i] / twice_area;
        beta += side.c[opposite] * f.q[i] / twice_area;
    }
    Matrix<real> n(2, 9);
    for (std::size_t i = 0; i < 3; ++i) {
        const std::size_t before = (i + 2) % 3;  // the side that ends here; the corner opposite to side i
        const double leaving = f.p[i] - f.q[i], arriving = f.p[before] + f.q[before];
        const auto rotation = [&](const std::array<double, 3>& s) {
            return s[before] * leaving - s[(i + 1) % 3] * arriving;
        };
        const std::int64_t u = 3 * std::int64_t(i);
        n(0, u) = real(f.l[i] - alpha * side.c[i]);
        n(0, u + 1) = real(alpha * side.b[i]);
        n(0, u + 2) = real(rotation(side.b));
        n(1, u) = real(-beta * side.c[i]);
        n(1, u + 1) = real(f.l[i] + beta * side.b[i]);
        n(1, u + 2) = real(rotation(side.c));
    }
    return n;
}

std::array<double, 3> all_of(const TrianglePoint& p) { return {p.l1, p.l2, 1 - p.l1 - p.l2}; }

}  // namespace

Status check_triangle(const Triangle& t, int element) {
    const Sides side(t);
    double longest = 0;  // squared
    for (std::size_t i = 0; i < 3; ++i) longest = std::max(longest, side.b[i] * side.b[i] + side.c[i] * side.c[i]);
    records::File& out = frame::print_file();
    if (!(longest < 100 * area(t))) {
        out.write(
            "(/,' *** ERROR RETURN FROM DFTA31 ***',/,5X,'ERROR FLAG =',I3,/,5X,'ELEMENT ',I6,' IN ERROR',/,"
            "5X,'THE SHAPE OF THE ELEMENT IS UNACCEPTABLE')",
            -1, element);
        return Status{-1};
    }
    if (longest < 8 * area(t)) return {};
    out.write("(/,' *** WARNING FROM DFTA31 ***',/,5X,'THE SHAPE MAY BE CRITICAL FOR ELEMENT ',I6)", element);
    return Status{1};
}

Matrix<real> TMDS30(const Triangle& t, const std::array<double, 3>& l) { return displacements(t, values(l)); }

Matrix<real> DFTB30(const Triangle& t, const std::array<double, 3>& l) {
    const Sides side(t);
    const auto by = [&](std::array<double, 3> d) {
        for (double& x : d) x /= 2 * area(t);
        return displacements(t, slopes(l, d));
    };
    const Matrix<real> by_x = by(side.b), by_y = by(side.c);
    Matrix<real> b(3, 9);
    for (int j = 0; j < 9; ++j) {
        b(0, j) = by_x(0, j);
        b(1, j) = by_y(1, j);
        b(2, j) = by_y(0, j) + by_x(1, j);
    }
    return b;
}

Matrix<real> triangle_stiffness(const Mat3d& elasticity, const Triangle& t, double thickness) {
    Matrix<real> kt(9, 9);
    for (const TrianglePoint& p : TRQR30(triangle_rule::one_point))
        add_stiffness(kt, thickness * area(t) * p.weight, DFTB30(t, all_of(p)), elasticity);
    return kt;
}

Status DFTA31(const Mat3d& elasticity, const Triangle& t, double thickness, int element, Matrix<real>& kt) {
    const Status shape = check_triangle(t, element);
    kt = triangle_stiffness(elasticity, t, thickness);
    return shape;
}

// One point would lose inertia about the normal, also where the stiffness makes do with it.
Matrix<real> DFTA35(const Triangle& t, double thickness, double density) {
    Matrix<real> em(9, 9);
    for (const TrianglePoint& p : TRQR30(triangle_rule::four_points))
        add_mass(em, density * thickness * area(t) * p.weight, TMDS30(t, all_of(p)));
    return em;
}

Status CSTA35(const Triangle& t, double thickness, double density, Matrix<real>& em) {
    em.resize(6, 6);
    if (!(area(t) > 0)) return Status{-1};
    const real share = real(density * thickness * area(t) / 12);
    for (int j = 0; j < 6; ++j)
        for (int i = j % 2; i < 6; i += 2) em(i, j) = i == j ? 2 * share : share;
    return {};
}

}  // namespace korva
