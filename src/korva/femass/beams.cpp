/*
 * Builds mass matrices of beams along two paths. For a straight beam, BEL2MS takes the closed
 * formulas of BELS35 in local axes, then moves them to the nodes and turns them into the axes of
 * the coordinates. For a curved beam, BTSS35 has BTSSHG place integration points with their mass
 * and axes, and BTSSM sums over those points. The two paths share the way local axes are made from
 * a tangent and a guide.
 */
#include "korva/femass/beams.h"

#include "frame/process.h"
#include "korva/femass/element_geometry.h"
#include "korva/femass/element_matrices.h"
#include "korva/femass/integration_rules.h"
#include "korva/femass/mass_matrix.h"

namespace korva {
namespace {

// The vector must not be zero, as its length is the divisor.
Vec3d unit(const Vec3d& v) { return 1 / norm(v) * v; }

/// Rows e1, e2 along `across` = g x e1, e3.
Mat3d axes_of(const Vec3d& e1, const Vec3d& across) {
    // With e1 = (1,0,0) and g = (5,0,1), g x e1 is (0,1,0) and e3 becomes (0,0,1). The part of g
    // along the beam drops out, and the axes are right-handed.
    const Vec3d e2 = unit(across);
    return from_rows(e1, e2, unit(cross(e1, e2)));
}

}  // namespace

Mat3d BEAMDC(const StraightBeam& beam) {
    const Vec3d e1 = unit(beam.ends[1] - beam.ends[0]);
    // The guide of a straight beam is a point, so the first end is taken off to get a direction.
    // Curved beams hold directions already.
    return axes_of(e1, cross(beam.guide - beam.ends[0], e1));
}

Matrix<real> BELS35(double length, double density, double area, double polar) {
    const double m = density * area * length, j = density * polar * length;
    Matrix<real> em(12, 12);
    const auto term = [&em](int row, int column, double value) {
        // Rows and columns are numbered from 1 here, and each value goes to both sides of the
        // diagonal. At each end, 1 to 3 are translations and 4 to 6 rotations; the second end adds
        // 6.
        em(row - 1, column - 1) = em(column - 1, row - 1) = real(value);
    };
    // Translation t and rotation r of each end; `sign` tells how a positive rotation moves the other end.
    const auto bending = [&](int t, int r, int sign) {
        const double ml = sign * m * length;
        for (const int end : {0, 6}) {
            const int other = 6 - end, s = end == 0 ? 1 : -1;
            // The translation terms add up to the whole mass: 2 * 13/35 + 2 * 9/70 = 1.
            term(t + end, t + end, 13 * m / 35);
            term(r + end, r + end, m * length * length / 105);
            term(t + end, r + end, s * 11 * ml / 210);
            term(t + end, r + other, -s * 13 * ml / 420);
        }
        term(t, t + 6, 9 * m / 70);
        term(r, r + 6, -m * length * length / 140);
    };
    for (const int end : {0, 6}) {
        term(1 + end, 1 + end, m / 3);
        term(4 + end, 4 + end, j / 3);
    }
    term(1, 7, m / 6);
    term(4, 10, j / 6);
    bending(2, 6, 1);
    // A positive rotation about y moves the far end towards -z, while one about z moves it towards
    // +y; hence the opposite signs.
    bending(3, 5, -1);
    return em;
}

Matrix<real> BEL2MS(const StraightBeam& beam) {
    Matrix<real> em = BELS35(norm(beam.ends[1] - beam.ends[0]), beam.density, beam.area, beam.polar);
    // Must happen while the matrix is still in local axes, where motion along the beam is rows and
    // columns 0 and 6 alone. Torsion and bending keep their mass.
    if (beam.free_along_axis)
        for (const int axial : {0, 6})
            for (int i = 0; i < 12; ++i) em(i, axial) = em(axial, i) = 0;
    const Mat3d axes = BEAMDC(beam);
    // Arms from the ends back to the nodes, in local axes like the matrix at this moment. BMECCT
    // therefore has to run before BMTRF3 turns it.
    const Vec3d back[] = {-(axes * beam.eccentricities[0]), -(axes * beam.eccentricities[1])};
    BMECCT(em, back);
    BMTRF3(em, axes);
    return em;
}

std::vector<BeamShape> BTSSHL(int points) {
    std::vector<BeamShape> rule;
    // Quadratic functions for nodes at x = -1, 0 and 1. At x = 0 they are 0, 1, 0 with derivatives
    // -0.5, 0, 0.5.
    for (const auto& [x, weight] : GAUSSP(points))
        rule.push_back({weight, {x * (x - 1) / 2, 1 - x * x, x * (x + 1) / 2}, {x - 0.5, -2 * x, x + 0.5}});
    return rule;
}

Status BTSSHG(const CurvedBeam& beam, const std::vector<BeamShape>& rule, BeamPoints& points) {
    points.clear();
    for (const BeamShape& shape : rule) {
        BeamPoint point;
        Vec3d tangent, guide;
        for (std::size_t k = 0; k < 3; ++k) {
            const Vec3d on_axis = beam.nodes[k] + beam.eccentricities[k];
            point.at += shape.n[k] * on_axis;
            tangent += shape.dn[k] * on_axis;
            guide += shape.n[k] * beam.guides[k];
        }
        // Length of beam per unit of x. A straight beam of length 2 with its middle node halfway
        // gives 1, and the weights of the rule add up to 2.
        const double length = norm(tangent);
        if (!(length > 0)) {
            frame::print_file().write(
                "(' *** ERROR RETURN FROM BTSSHG',/,5X,'NON-POSITIVE DETERMINANT IN ELEMENT NUMBER  ',I5)",
                beam.element);
            return Status{-2};
        }
        const Vec3d e1 = 1 / length * tangent, across = cross(guide, e1);
        // The ratio of the two norms is the sine of the angle between guide and beam. A zero guide
        // fails too, since 0 > 0 is false.
        if (!(norm(across) > 1e-6 * norm(guide))) {
            frame::print_file().write(
                "(' *** ERROR RETURN FROM BTSSHG',/,"
                "5X,'CHECK GUIDING POINT FOR LOCAL COORDINATE SYSTEM OF ELEMENT NUMBER  ',I5)",
                beam.element);
            return Status{-3};
        }
        point.mass = beam.density * shape.weight * length;
        point.axes = axes_of(e1, across);
        point.n = shape.n;
        points.push_back(point);
    }
    return {};
}

Status BTSS35(const CurvedBeam& beam, BeamPoints& points) {
    constexpr int count = 3;
    // Both failures of BTSSHG, -2 and -3, leave here as -2.
    if (BTSSHG(beam, BTSSHL(count), points).done()) return {};
    const Status status{-2};
    records::File& out = frame::print_file();
    out.write("(/,' *** ERROR RETURN FROM BTSS35',/,5X,'ERROR FLAG =',I5,/,5X,'WITH INPUT PARAMETERS: ')", status.code);
    // The library's work space, switches and elastic constants are not for masses.
    out.write("(5X,'INT =',I6,' NWARR =',I6,' IEL =',I8,' IWR =',I3,' IOP =',I3,' IPSWIN =',I3)", count, 1024,
              beam.element, frame::STDUNI().print, 0, 0);
    out.write("(5X,'EPM : E =',1P,E10.3,' G =',E10.3,' RHO =',E10.3)", real(0), real(0), real(beam.density));
    out.write("(5X,'EPC =',1P,9(E10.3,3X))", beam.section);
    return status;
}

Mat3d section_inertia(const CurvedBeam& beam, const BeamPoint& point) {
    const double iy = double(beam.section[2]), iz = double(beam.section[3]), iyz = double(beam.section[4]);
    // Rotation about the beam's own axis gets Iy + Iz. Density and length are left out; callers
    // multiply by the point's mass.
    const Mat3d local{{iy + iz, 0, 0, 0, iy, -iyz, 0, -iyz, iz}};
    return transpose(point.axes) * (local * point.axes);
}

Matrix<real> BTSSM(const CurvedBeam& beam, const BeamPoints& points) {
    Matrix<real> em(18, 18);
    for (const BeamPoint& p : points) {
        Matrix<real> translation(3, 18);
        for (int k = 0; k < 3; ++k) {
            // Carries the six motions of a node over the eccentricity to the beam's axis, so the
            // matrix refers to the nodes.
            const Fixed<double, 3, 6> a = motion_at(beam.eccentricities[k]);
            for (int j = 0; j < 6; ++j)
                for (int i = 0; i < 3; ++i) translation(i, 6 * k + j) = real(p.n[k] * a(i, j));
        }
        add_mass(em, p.mass * beam.area(), translation);
        const Mat3d inertia = p.mass * section_inertia(beam, p);
        // Rotations are interpolated with the same functions as translations, so the section's
        // inertia goes into each pair of nodes with weight n[k] * n[l].
        for (int l = 0; l < 3; ++l)
            for (int k = 0; k < 3; ++k)
                for (int j = 0; j < 3; ++j)
                    for (int i = 0; i < 3; ++i)
                        em(6 * k + 3 + i, 6 * l + 3 + j) += real(p.n[k] * p.n[l] * inertia(i, j));
    }
    return em;
}

}  // namespace korva
