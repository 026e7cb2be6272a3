/*
 * Works out the in-plane stiffness and mass of four-node shells in two ways, both of which
 * eliminate inner freedoms. LQUA31 integrates the corners together with two incompatible modes,
 * condenses the modes and hands back A1. DFQA31 assembles four triangles around an inner node,
 * condenses that node and hands back AT. The mass routines LQUA35 and DFQA35 need that matrix from
 * the stiffness of the same element, so the stiffness has to come first. The shape checks run
 * inside the stiffness routines and write to the print file.
 */
#include "korva/femass/membranes.h"

#include <algorithm>
#include <cmath>

#include "datamanager/matrix/inverses.h"
#include "datamanager/matrix/products.h"
#include "frame/process.h"
#include "korva/femass/element_matrices.h"
#include "korva/femass/integration_rules.h"
#include "korva/femass/library_reports.h"
#include "korva/femass/triangle_membranes.h"
#include "numerics/dense.h"

namespace korva {
namespace {

using datamanager::MULT10;

/// Whether neither diagonal is 25 times as long as the other.
bool is_compact(const Quadrilateral& q) {
    // Two diagonals of length zero are refused too, since 0 < 0 is false.
    const double a = std::hypot(q.x[0] - q.x[2], q.y[0] - q.y[2]), b = std::hypot(q.x[1] - q.x[3], q.y[1] - q.y[3]);
    return std::max(a, b) < 25 * std::min(a, b);
}

/// Strain columns of u and v of a function with these derivatives by x and y.
void put_strains(Matrix<real>& b, int function, const std::array<double, 2>& slope) {
    // Function f owns column 2f for u and 2f + 1 for v. The shear row takes the slope by y under u
    // and the slope by x under v.
    b(0, 2 * function) = b(2, 2 * function + 1) = real(slope[0]);
    b(1, 2 * function + 1) = b(2, 2 * function) = real(slope[1]);
}

Status refuse_quadrilateral(int element, Status status) {
    frame::print_file().write(
        "(/,/,/,' *** ERROR RETURN FROM LQUA31 ***',/,/,5X,'ERROR FLAG =',I3,/,/,5X,'ELEMENT ',I5,'   IN ERROR')",
        status.code, element);
    return status;
}

/// Puts a 9 x 9 matrix of triangle i where its nodes stand among the corners and the inner node, which comes last.
void add_quarter(Matrix<real>& five_nodes, const Matrix<real>& of_triangle, std::size_t i) {
    // Triangle 3 has the corners 3 and 0 and the inner node 4, so its row 4, the second freedom of
    // its second node, goes to row 1 of the five nodes.
    const int node[] = {int(i), int(i + 1) % 4, 4};
    for (int b = 0; b < 9; ++b)
        for (int a = 0; a < 9; ++a) five_nodes(3 * node[a / 3] + a % 3, 3 * node[b / 3] + b % 3) += of_triangle(a, b);
}

}  // namespace

Mat3d plane_stress(double young, double poisson) {
    // The ratio must not be 1 or -1, which would divide by zero. With a modulus of 91 and a ratio
    // of 0.3, d is 100 and the shear term 35, which is 91 / (2 * 1.3).
    const double d = young / (1 - poisson * poisson);
    return {{d, poisson * d, 0, poisson * d, d, 0, 0, 0, d * (1 - poisson) / 2}};
}

// Quadrilateral with incompatible modes -------------------------------------------------------------------------------

Status check_quadrilateral(const Quadrilateral& q, int element) {
    records::File& out = frame::print_file();
    Status status;
    if (!is_compact(q)) {
        // The check goes on after this, so that a bad corner can still replace -1 by -2.
        status = {-1};
        out.write("(/,5X,'ILLEGAL ELEMENT SHAPE ',/,5X,'THE LONGEST DIAGONAL > 25 TIMES THE SHORTEST ONE')");
    }
    // The corners of the reference square in the order of the nodes. The negated test refuses a
    // determinant that is NaN, too.
    for (const auto& [xi, eta] : {std::array{-1, -1}, {1, -1}, {1, 1}, {-1, 1}})
        if (!(QJIN30(q, xi, eta).determinant() > 0)) {
            out.write("(/,5X,'ILLEGAL ELEMENT SHAPE ',/,5X,'DETJ =< 0 AT A NODE ')");
            return refuse_quadrilateral(element, Status{-2});
        }
    return status;
}

Status LQUA31(const Mat3d& elasticity, const Quadrilateral& q, const Thicknesses& t, int element, int count_x,
              int count_y, Matrix<real>& ek, Matrix<real>& a1) {
    const Status shape = check_quadrilateral(q, element);
    // Only -2 stops here; -1 is carried to the end and returned beside the results. After -2 or
    // -3, ek and a1 still hold what the caller had in them.
    if (shape.code == -2) return shape;

    constexpr int corners = 8, modes = 4;  // freedoms
    const PlaneJacobian centre = QJIN30(q, 0, 0);
    Matrix<real> k(corners + modes, corners + modes);
    for (const GaussPoint& x : GAUSSP(count_x))
        for (const GaussPoint& y : GAUSSP(count_y)) {
            const Bilinear at(x.at, y.at);
            const PlaneJacobian j = QJIN30(q, x.at, y.at);
            double thickness = 0;
            Matrix<real> b(3, corners + modes);
            for (int n = 0; n < 4; ++n) {
                thickness += at.n[n] * t[n];
                put_strains(b, n, j.slope(at.by_xi[n], at.by_eta[n]));
            }
            // The modes take the map of the centre: only so a constant strain leaves them at rest.
            put_strains(b, 4, centre.slope(-2 * x.at, 0));
            // Functions 4 and 5 fill columns 8 to 11: u and v of the xi mode, then u and v of the
            // eta mode. LQUA35 relies on this order when it reads A1.
            put_strains(b, 5, centre.slope(0, -2 * y.at));
            Matrix<real> point(corners + modes, corners + modes);
            add_stiffness(point, x.weight * y.weight * thickness, b, elasticity);
            // In the upper triangle c is the larger index, so c < 8 means that both freedoms
            // belong to corners. An entry that touches a mode takes the determinant of the centre:
            // under a constant strain and an even thickness, the shares of the points at -xi and
            // +xi then cancel.
            for (int c = 0; c < corners + modes; ++c)
                for (int r = 0; r <= c; ++r)
                    k(r, c) += point(r, c) * real(c < corners ? j.determinant() : centre.determinant());
        }
    for (int c = 0; c < corners + modes; ++c)
        for (int r = 0; r < c; ++r) k(c, r) = k(r, c);

    // No outside force acts on the modes, so they can be eliminated: A1 is the coupling times this
    // inverse, and the corners keep their own block less A1 times the transposed coupling. With a
    // single point in one direction, that point lies at 0, where the slope of the mode vanishes
    // and leaves it without stiffness.
    Matrix<real> inverse = numerics::copy_of(k.view().block(corners, corners, modes, modes));
    if (datamanager::SINV12(inverse, 1e-6f).failed()) return refuse_quadrilateral(element, Status{-3});
    const MatrixView<const real> coupling = k.view().block(0, corners, corners, modes);
    a1.resize(corners, modes);
    (void)MULT10(coupling, inverse, a1, 1);
    ek = numerics::copy_of(k.view().block(0, 0, corners, corners));
    (void)MULT10(a1, coupling, ek, -13);
    return shape;
}

Status LQUA35(const Matrix<real>& a1, const Quadrilateral& q, const Thicknesses& t, double density, int count,
              Matrix<real>& em) {
    // Sized before the shape is tested, because the error report prints this matrix as well.
    em.resize(8, 8);
    if (is_compact(q)) {
        for (const GaussPoint& x : GAUSSP(count))
            for (const GaussPoint& y : GAUSSP(count)) {
                const Bilinear at(x.at, y.at);
                const double modes[] = {1 - x.at * x.at, 1 - y.at * y.at};
                double thickness = 0;
                Matrix<real> n(2, 8);
                for (int k = 0; k < 4; ++k) {
                    thickness += at.n[k] * t[k];
                    n(0, 2 * k) = n(1, 2 * k + 1) = real(at.n[k]);
                }
                // The modes move by -A1' times the corners, so their share is taken off the shape
                // functions, and the mass sees the same motion as the stiffness. For mode 1 and i
                // = 1, column 3 of A1 is v of 1 - eta^2.
                for (int c = 0; c < 8; ++c)
                    for (int i = 0; i < 2; ++i)
                        for (int mode = 0; mode < 2; ++mode) n(i, c) -= real(modes[mode]) * a1(c, 2 * mode + i);
                const double mass = density * thickness * QJIN30(q, x.at, y.at).determinant();
                add_mass(em, mass * x.weight * y.weight, n);
            }
        return {};
    }
    const Status status{-1};
    report_error("LQUA35", status);
    records::File& out = frame::print_file();
    out.write("(5X,'X-COORD= ',4(E10.4,1X),/,5X,'Y-COORD= ',4(E10.4,1X),/,5X,'THICKN = ',4(E10.4,1X))", q.x, q.y, t);
    out.write("(5X,'RHO    = ',E10.4,/,5X,'INT    = ',I10,/,5X,'LUMP   = ',I10,/,5X,'A1-MATRIX :')", density, count, 0);
    PRTMT6(a1);
    out.write("(' LEAVING SUBROUTINE LQUA35',/,5X,'WITH OUTPUT PARAMETERS:',/,5X,'MASS MATRIX : ')");
    PRTMT6(em);
    close_report(status);
    return status;
}

// Quadrilateral of four triangles -------------------------------------------------------------------------------------

Status check_quarters(const Quadrilateral& q, int element) {
    for (std::size_t i = 0; i < 4; ++i) {
        // The first triangle that is refused ends the search, and its status is passed on.
        const Status status = check_triangle(quarter(q, i), element);
        if (!status.failed()) continue;
        frame::print_file().write(
            "(/,' *** ERROR RETURN FROM DFQA31 ***',/,5X,'ERROR FLAG =',I3,/,5X,'ELEMENT ',I6,'   IN ERROR')",
            status.code, element);
        return status;
    }
    return {};
}

Status DFQA31(const Mat3d& elasticity, const Quadrilateral& q, const Thicknesses& t, int element, Matrix<real>& ek,
              Matrix<real>& at) {
    if (Status s = check_quarters(q, element); s.failed()) return s;
    constexpr int corners = 12, inner = 3;  // freedoms
    Matrix<real> k(corners + inner, corners + inner);
    for (std::size_t i = 0; i < 4; ++i) add_quarter(k, triangle_stiffness(elasticity, quarter(q, i), t[0]), i);
    Matrix<real> inverse(inner, inner);
    (void)numerics::MATINV(k.view().block(corners, corners, inner, inner), inverse);
    // Rows 12 to 14 belong to the inner node. AT is the inverse times this block, with a row for
    // each inner freedom; A1 lies the other way round, with a row for each corner freedom.
    const MatrixView<const real> coupling = k.view().block(corners, 0, inner, corners);
    at.resize(inner, corners);
    (void)MULT10(inverse, coupling, at, 1);
    ek = numerics::copy_of(k.view().block(0, 0, corners, corners));
    (void)MULT10(coupling, at, ek, -12);
    return {};
}

Matrix<real> DFQA35(const Matrix<real>& at, const Quadrilateral& q, const Thicknesses& t, double density) {
    // Each triangle gets the mean thickness of its three nodes. A square with 1, 1, 3, 3 at its
    // corners has 2 in the middle, so triangle 0 takes 4/3 and triangle 2 takes 8/3.
    const double inner = QTHI30(centroid(q), t, q);
    Matrix<real> five_nodes(15, 15), em(12, 12), follow(15, 12);
    for (std::size_t i = 0; i < 4; ++i)
        add_quarter(five_nodes, DFTA35(quarter(q, i), (inner + t[i] + t[(i + 1) % 4]) / 3, density), i);
    // Gives all 15 freedoms from the 12 of the corners: ones for the corners themselves, and -AT
    // for the inner node.
    for (int j = 0; j < 12; ++j) {
        follow(j, j) = 1;
        for (int i = 0; i < 3; ++i) follow(12 + i, j) = -at(i, j);
    }
    (void)datamanager::MCON11(follow, five_nodes, em);
    return em;
}

// The function a + b x + c y + d x y can't tell four corners apart when two of them stand one above the other, so an
// even thickness is taken as it is.
double QTHI30(const std::array<double, 2>& at, const Thicknesses& t, const Quadrilateral& q) {
    // The comparison is exact, so thicknesses that differ only by rounding go through the
    // inversion.
    if (t == Thicknesses{t[0], t[0], t[0], t[0]}) return t[0];
    const auto terms = [](double x, double y) { return std::array{1., x, y, x * y}; };
    Matrix<real> g(4, 4), inverse(4, 4);
    for (std::size_t k = 0; k < 4; ++k)
        for (std::size_t i = 0; i < 4; ++i) g(std::int64_t(k), std::int64_t(i)) = real(terms(q.x[k], q.y[k])[i]);
    // Column k of the inverse holds the coefficients of the function that is 1 at corner k and 0
    // at the others. With corners at (1, 0), (0, 1), (-1, 0) and (0, -1), x y is 0 at all four,
    // the matrix is singular, and the mean has to serve.
    if (datamanager::INVM12(g, inverse, 1e-8f).failed()) return (t[0] + t[1] + t[2] + t[3]) / 4;
    double thickness = 0;
    for (std::size_t i = 0; i < 4; ++i)
        for (std::size_t k = 0; k < 4; ++k)
            thickness += terms(at[0], at[1])[i] * double(inverse(std::int64_t(i), std::int64_t(k))) * t[k];
    return thickness;
}

}  // namespace korva
