/*
 * Builds mass matrices of flat shells by numerical integration. In both FQUS35 and FTRS35 the
 * bending part is first summed over integration points for the coefficients of an assumed
 * deflection, then carried over to the nodal freedoms by a matrix that gives the coefficients from
 * them, and last merged with a membrane part. The quadrilateral works on a normalised copy of its
 * corners, so coefficients, line functions and points must come from the same NormalisedPlate; the
 * triangle works in area coordinates.
 */
#include "korva/femass/plate_masses.h"

#include <cmath>

#include "datamanager/matrix/inverses.h"
#include "datamanager/matrix/products.h"
#include "frame/process.h"
#include "korva/femass/element_matrices.h"
#include "korva/femass/integration_rules.h"
#include "korva/femass/library_reports.h"
#include "korva/femass/membranes.h"
#include "korva/femass/triangle_membranes.h"

namespace korva {
namespace {

template <std::size_t N>
Matrix<real> row_of(const std::array<double, N>& values) {
    Matrix<real> row(1, std::int64_t(N));
    for (std::size_t i = 0; i < N; ++i) row(0, std::int64_t(i)) = real(values[i]);
    return row;
}

// Four nodes -------------------------------------------------------------------------------------------------------

Status refuse_plate(int element, Status status) {
    frame::print_file().write("(/,' *** ERROR RETURN FROM FQUS35 ***',/,5X,'ELEMENT ID = ',I6,/,5X,'ERROR FLAG = ',I6)",
                              element, status.code);
    return status;
}

LineFunctions lines_of(const Quadrilateral& q) {
    const auto& [x, y] = q;
    // The order is a1, b1, c1, a2, b2, c2. The square with corners (-1,-1), (1,-1), (1,1), (-1,1)
    // gives a1 = 1 and b2 = 1 and zeros elsewhere, so the two functions are x and y themselves.
    return {(-y[0] - y[1] + y[2] + y[3]) / 4,
            (x[0] + x[1] - x[2] - x[3]) / 4,
            (-x[0] * y[3] - x[1] * y[2] + x[2] * y[1] + x[3] * y[0]) / 4,
            (y[0] - y[1] - y[2] + y[3]) / 4,
            (-x[0] + x[1] + x[2] - x[3]) / 4,
            (x[0] * y[1] - x[1] * y[0] + x[3] * y[2] - x[2] * y[3]) / 4};
}

/// The complete cubic and two quartic terms, with their derivatives.
struct Deflection {
    std::array<double, 12> value, by_x, by_y;
    Deflection(const LineFunctions& f, double x, double y) {
        const double l = f.c1 + f.a1 * x + f.b1 * y, m = f.c2 + f.a2 * x + f.b2 * y;
        const double by_l[] = {3 * l * l * m, m * m * m}, by_m[] = {l * l * l, 3 * l * m * m};
        value = {1,         x,         y,         x * x,     x * y,         y * y,
                 x * x * x, x * x * y, x * y * y, y * y * y, l * l * l * m, l * m * m * m};
        // The ten cubic terms are differentiated by hand; entries 10 and 11 follow below by the
        // chain rule through l and m.
        by_x = {0, 1, 0, 2 * x, y, 0, 3 * x * x, 2 * x * y, y * y, 0};
        by_y = {0, 0, 1, 0, x, 2 * y, 0, x * x, 2 * x * y, 3 * y * y};
        for (std::size_t i = 0; i < 2; ++i) {
            by_x[10 + i] = by_l[i] * f.a1 + by_m[i] * f.a2;
            by_y[10 + i] = by_l[i] * f.b1 + by_m[i] * f.b2;
        }
    }
};

void report_field(const FlatShell<Quadrilateral>& shell, const PlateConstants& constants, const LineFunctions& f,
                  const Matrix<real>& h, Status status) {
    const NormalisedPlate plate(shell.corners);
    std::array<double, 8> axy;
    for (std::size_t k = 0; k < 4; ++k) {
        axy[2 * k] = plate.corners.x[k];
        axy[2 * k + 1] = plate.corners.y[k];
    }
    // Worked out for the report alone; the deflection field does not use it.
    const double shear = 0.2 * shell.thickness * shell.thickness / (1 - double(constants[0]));
    report_error("QUPH30", status);
    records::File& out = frame::print_file();
    out.write("(5X,'ISHEAR = ',I10,/,5X,'AREA   = ',E10.4,/,5X,'AXY    = ',8(E10.4,1X))", 0, area(shell.corners), axy);
    out.write("(5X,'TH     = ',E10.4,/,5X,'RNY    = ',4(E10.4,1X),/,' LEAVING SUBROUTINE QUPH30')", shell.thickness,
              constants);
    out.write("(5X,'WITH OUTPUT PARAMETERS:',/,5X,'A1,A2  = ',2(E10.4,1X),/,5X,'B1,B2  = ',2(E10.4,1X))", f.a1, f.a2,
              f.b1, f.b2);
    out.write("(5X,'C1,C2  = ',2(E10.4,1X),/,5X,'SI,P   = ',2(E10.4,1X))", f.c1, f.c2, plate.scale, shear);
    PRTMT9(h, "H");
    close_report(status);
}

}  // namespace

// The factor 2 / sqrt(area) needs an area above zero. A plate of 2 by 8 has area 16 and scale 0.5,
// and becomes 1 by 4.
NormalisedPlate::NormalisedPlate(const Quadrilateral& q) : scale(2 / std::sqrt(area(q))) {
    const double x = (q.x[0] + q.x[1] + q.x[2] + q.x[3]) / 4, y = (q.y[0] + q.y[1] + q.y[2] + q.y[3]) / 4;
    for (std::size_t k = 0; k < 4; ++k) {
        corners.x[k] = scale * (q.x[k] - x);
        corners.y[k] = scale * (q.y[k] - y);
    }
}

Status plate_points(const FlatShell<Quadrilateral>& shell, PlatePoints& points) {
    // Must come before the normalisation, which takes the root of the area and divides by it.
    if (!(area(shell.corners) > 0)) return refuse_plate(shell.element, Status{-2});
    const NormalisedPlate plate(shell.corners);
    // The determinants below belong to the normalised plate, so dividing by the square of the
    // scale brings back the true area. With area 16 the square is 0.25, and the normalised area 4
    // counts as 16.
    const double mass = shell.density * shell.thickness / (plate.scale * plate.scale);
    std::size_t next = 0;
    for (const GaussPoint& x : GAUSSP(4))
        for (const GaussPoint& y : GAUSSP(4)) {
            double determinant = 0;
            if (Status s = QJAC30(plate.corners, x.at, y.at, determinant); s.failed())
                return refuse_plate(shell.element, s);
            points[next++] = {x.weight * y.weight * determinant * mass, x.at, y.at};
        }
    return {};
}

Status FQUS35(const FlatShell<Quadrilateral>& shell, const PlateConstants& constants, const Matrix<real>& follow,
              Matrix<real>& em) {
    const double t = shell.thickness;
    em.resize(24, 24);
    Matrix<real> membrane;
    if (shell.rotations)
        membrane = DFQA35(follow, shell.corners, {t, t, t, t}, shell.density);
    else if (LQUA35(follow, shell.corners, {t, t, t, t}, shell.density, 2, membrane).failed())
        return refuse_plate(shell.element, Status{-1});

    PlatePoints points;
    // plate_points and QUPH30 print their own reports, so their status goes on without another
    // one.
    if (Status s = plate_points(shell, points); s.failed()) return s;
    LineFunctions lines;
    Matrix<real> h, of_coefficients(12, 12), bending(12, 12);
    if (Status s = QUPH30(shell, constants, lines, h); s.failed()) return s;
    // The same corners give the same normalised plate as inside QUPH30, which lines and h refer
    // to.
    const NormalisedPlate plate(shell.corners);
    for (const PlatePoint& p : points)
        add_mass(of_coefficients, p.mass, row_of(QSFS30(lines, plate.corners, p.xi, p.eta)));
    (void)datamanager::MCON11(h, of_coefficients, bending);
    return SMER30(4, bending, membrane, em);
}

Status QUPH30(const FlatShell<Quadrilateral>& shell, const PlateConstants& constants, LineFunctions& lines,
              Matrix<real>& h) {
    const NormalisedPlate plate(shell.corners);
    lines = lines_of(plate.corners);
    // Three rows for each corner give w, rx and ry for a unit value of each coefficient; the
    // inverse then gives the coefficients from the freedoms.
    Matrix<real> at_corners(12, 12);
    for (int k = 0; k < 4; ++k) {
        const Deflection w(lines, plate.corners.x[k], plate.corners.y[k]);
        for (int i = 0; i < 12; ++i) {
            at_corners(3 * k, i) = real(w.value[i]);
            // Slopes by normalised lengths turn into slopes by true lengths when multiplied by the
            // scale: with scale 0.5 a normalised slope of 1 is a true slope of 0.5.
            at_corners(3 * k + 1, i) = real(plate.scale * w.by_y[i]);
            at_corners(3 * k + 2, i) = real(-plate.scale * w.by_x[i]);
        }
    }
    h.resize(12, 12);
    if (datamanager::INVM12(at_corners, h, 1e-4f).done()) return {};
    const Status status{-1};
    report_field(shell, constants, lines, h, status);
    return status;
}

std::array<double, 12> QSFS30(const LineFunctions& lines, const Quadrilateral& normalised, double xi, double eta) {
    const Bilinear at(xi, eta);
    double x = 0, y = 0;
    for (std::size_t k = 0; k < 4; ++k) {
        x += at.n[k] * normalised.x[k];
        y += at.n[k] * normalised.y[k];
    }
    return Deflection(lines, x, y).value;
}

Status QJAC30(const Quadrilateral& normalised, double xi, double eta, double& determinant) {
    // The determinant is handed back on failure too. Corners that run clockwise make it negative
    // and are refused here.
    determinant = QJIN30(normalised, xi, eta).determinant();
    if (determinant > 0) return {};
    frame::print_file().write("(/,' ERROR FROM SUBROUTINE QJAC30, THE DETERMINANT IS:')");
    PRTMT9(row_of(std::array{determinant}), "DETJ");
    return Status{-1};
}

// Three nodes ------------------------------------------------------------------------------------------------------

Status FTRS35(const FlatShell<Triangle>& shell, Matrix<real>& em) {
    em.resize(18, 18);
    const Triangle& t = shell.corners;
    const auto refuse = [&shell](Status status) {
        frame::print_file().write(
            "(/,' *** ERROR FROM SUBROUTINE FTRS35 ***',/,5X,'ERROR FLAG = ',I3,2X,'ELEMENT ID = ',I6)", status.code,
            shell.element);
        return status;
    };
    if (!(area(t) > 0)) return refuse(Status{-2});
    Matrix<real> membrane, hc, hh;
    if (shell.rotations)
        membrane = DFTA35(t, shell.thickness, shell.density);
    else if (CSTA35(t, shell.thickness, shell.density, membrane).failed())
        return refuse(Status{-1});
    if (TRPH30(t, hc, hh).failed()) return refuse(Status{-1});

    Matrix<real> coefficients(9, 9), of_coefficients(9, 9), bending(9, 9);
    // The rows must stand in the order of the functions of TRPS30: first the deflections of the
    // three nodes, then the bulges, then the waves.
    for (int i = 0; i < 3; ++i) {
        coefficients(i, 3 * i) = 1;
        for (int j = 0; j < 9; ++j) {
            coefficients(3 + i, j) = hc(i, j);
            coefficients(6 + i, j) = hh(i, j);
        }
    }
    for (const TrianglePoint& point : TRQR30(triangle_rule::seven_points)) {
        std::array<double, 9> p;
        if (TRPS30(point.l1, point.l2, p).failed()) return refuse(Status{-1});
        // The weights count as shares of the area, hence the factor area(t).
        add_mass(of_coefficients, shell.density * shell.thickness * area(t) * point.weight, row_of(p));
    }
    (void)datamanager::MCON11(coefficients, of_coefficients, bending);
    return SMER30(3, bending, membrane, em);
}

// Along a side from i to j the deflection rises by rx dy - ry dx, with the rotations of its ends.
Status TRPH30(const Triangle& t, Matrix<real>& hc, Matrix<real>& hh) {
    hc.resize(3, 9);
    hh.resize(3, 9);
    if (!(area(t) > 0)) return Status{-1};
    constexpr int sides[][2] = {{0, 1}, {1, 2}, {0, 2}};
    for (int s = 0; s < 3; ++s) {
        const auto [i, j] = sides[s];
        const real dx = real(t.x[j] - t.x[i]), dy = real(t.y[j] - t.y[i]);
        // With end slopes Si and Sj along the side, the bulge is (Si - Sj) / 2 and the wave wi -
        // wj + (Si + Sj) / 2. A rigid tilt w = x over dx = 2, dy = 0 has wj - wi = 2 and ry = -1
        // at both ends, so both slopes are 2; the wave is -2 + 2 = 0 and the bulge 0, as a
        // straight side needs.
        hh(s, 3 * i) = 1;
        hh(s, 3 * j) = -1;
        hh(s, 3 * i + 1) = hh(s, 3 * j + 1) = hc(s, 3 * i + 1) = dy / 2;
        hh(s, 3 * i + 2) = hh(s, 3 * j + 2) = hc(s, 3 * i + 2) = -dx / 2;
        hc(s, 3 * j + 1) = -dy / 2;
        hc(s, 3 * j + 2) = dx / 2;
    }
    return {};
}

Status TRPS30(double l1, double l2, std::array<double, 9>& p) {
    const double l3 = 1 - l1 - l2;
    p = {};
    // A slack of 0.001 lets points on the edge pass: 0.5 and 0.5 give l3 = 0, while 0.6 and 0.5
    // give -0.1 and are refused with p at zero.
    if (!(l3 >= -0.001 && l3 <= 1.001)) return Status{-1};
    p = {l1, l2, l3, l1 * l2, l2 * l3, l1 * l3, l1 * l2 * (l1 - l2), l2 * l3 * (l2 - l3), l1 * l3 * (l1 - l3)};
    return {};
}

}  // namespace korva
