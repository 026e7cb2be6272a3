/*
 * Turns solid elements into lists of mass points and makes mass matrices from such lists. An
 * element routine picks an integration rule and a shape; integrate then takes the slopes at each
 * rule point, has a measure give the Jacobian, and stores determinant times weight times density
 * at the point's place in space. TETR35 goes without integrate, as its determinant is constant.
 * rigid_mass or consistent_mass sums the points afterwards. Refused elements are described in the
 * print file, and their points are not to be used.
 */
#include "korva/femass/solids.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "frame/process.h"
#include "korva/femass/integration_rules.h"
#include "korva/femass/library_reports.h"

namespace korva {
namespace {

struct RulePoint {
    Vec3d at;
    double weight;
};
using Rule = std::vector<RulePoint>;

/// A triangle rule at each point through the thickness.
Rule pentahedron_rule(const TriangleRule& triangle, int count) {
    Rule rule;
    // The order of the loops sets the order of the points: the triangle's points run fastest, then
    // zeta.
    for (const GaussPoint& z : GAUSSP(count))
        for (const TrianglePoint& p : triangle) rule.push_back({{{p.l1, p.l2, z.at}}, p.weight * z.weight});
    return rule;
}

// counts holds the numbers of points along xi, eta and zeta; xi runs fastest.
Rule hexahedron_rule(const std::array<int, 3>& counts) {
    Rule rule;
    for (const GaussPoint& z : GAUSSP(counts[2]))
        for (const GaussPoint& y : GAUSSP(counts[1]))
            for (const GaussPoint& x : GAUSSP(counts[0]))
                rule.push_back({{{x.at, y.at, z.at}}, x.weight * y.weight * z.weight});
    return rule;
}

/// Points of a tetrahedron with one coordinate `a` and the others `b`, of the same weight.
void add_corners(Rule& rule, double a, double b, double weight) {
    for (int corner = 0; corner < 4; ++corner) {
        // Needs a + 3 b = 1. The last point keeps b in the three stored coordinates, so the
        // dependent fourth one is 1 - 3 b = a.
        Vec3d at{{b, b, b}};
        if (corner < 3) at[corner] = a;
        rule.push_back({at, weight});
    }
}

constexpr double corner4 = 0.585410196624968, other4 = 0.138196601125011;  ///< the rule of 4 points

/// Weights add up to 1/6, the volume in volume coordinates.
Rule tetrahedron_rule(int count) {
    const RulePoint centre{{{0.25, 0.25, 0.25}}, 0};
    Rule rule;
    if (count == 1) {
        rule.push_back({centre.at, 1. / 6});
    } else if (count == 4) {
        add_corners(rule, corner4, other4, 1. / 24);
    } else if (count == 11) {
        // Four corners, six edge middles and the centre: 4 / 360 + 6 / 90 + 4 / 45 = 1 / 6.
        add_corners(rule, 1, 0, 1. / 360);
        for (const Vec3d& middle : {Vec3d{{.5, 0, 0}}, Vec3d{{0, .5, 0}}, Vec3d{{0, 0, .5}}, Vec3d{{0, .5, .5}},
                                    Vec3d{{.5, 0, .5}}, Vec3d{{.5, .5, 0}}})
            rule.push_back({middle, 1. / 90});
        rule.push_back({centre.at, 4. / 45});
    } else {
        // Five points, taken for every count other than 1, 4 and 11. The centre has a negative
        // weight, so its point carries a negative mass, but the sum holds: -2 / 15 + 4 * 3 / 40 =
        // 1 / 6.
        rule.push_back({centre.at, -2. / 15});
        add_corners(rule, 1. / 2, 1. / 6, 3. / 40);
    }
    return rule;
}

/// A point of the element with its mass.
MassPoint point_of(const ElementData& element, const SolidShape& shape, const Vec3d& natural, double mass) {
    // Room for 20 nodes, the most that a shape of these elements has; the span cuts it to the
    // nodes of this one.
    std::array<double, 20> values;
    const std::span n = std::span(values).first(std::size_t(shape.nodes));
    shape.values(natural, n);
    // The natural coordinates stay with the point because consistent_mass evaluates the shape
    // functions there again.
    MassPoint point{mass, {}, natural};
    for (std::size_t a = 0; a < n.size(); ++a) point.at += n[a] * as<double>(element.nodes[a]);
    return point;
}

/// Goes through a rule. `measure` gives the Jacobian's determinant from the slopes, or the status that ends it.
template <class Measure>
Status integrate(const ElementData& element, const SolidShape& shape, const Rule& rule, MassPoints& points,
                 Measure measure) {
    points.clear();
    std::array<Vec3d, 20> slopes;
    const std::span dn = std::span(slopes).first(std::size_t(shape.nodes));
    for (const RulePoint& p : rule) {
        shape.slopes(p.at, dn);
        Jacobian j;
        // Ends at the first point that is refused; points then holds those before it.
        if (Status s = measure(dn, j); s.failed()) return s;
        // The absolute value makes the mass independent of the sense in which the nodes are
        // numbered. Whether a negative determinant gets this far is up to measure.
        const double mass = std::abs(j.determinant()) * p.weight * double(element.density);
        points.push_back(point_of(element, shape, p.at, mass));
    }
    return {};
}

/// The elements whose determinant may have either sign.
Status integrate(const ElementData& element, const SolidShape& shape, const Rule& rule, std::string_view routine,
                 MassPoints& points) {
    // JACI31 has described the failure at the point by now; the lines below add which element
    // routine was left.
    const Status status = integrate(element, shape, rule, points, [&element](std::span<const Vec3d> dn, Jacobian& j) {
        return JACI31(element, dn, j);
    });
    if (status.failed())
        frame::print_file().write("(/,/,/,' *** ERROR RETURN FROM ',A,' ***',/,/,' LEAVING ',A,' FOR ELEMENT ',I5)",
                                  routine, routine, element.number);
    return status;
}

// Reports

/// One line for each coordinate of the nodes; `layout` takes the letter and the values.
void print_nodes(std::span<const Vec3> nodes, records::LayoutFor<std::string_view, std::vector<real>> layout) {
    for (int i = 0; i < 3; ++i) {
        // One coordinate of all nodes goes on a line, so the layout's repeat count should match
        // the number of nodes.
        std::vector<real> values;
        for (const Vec3& node : nodes) values.push_back(node[i]);
        frame::print_file().write(layout, std::string_view("XYZ").substr(std::size_t(i), 1), values);
    }
}

/// The end of the reports of TPRI35 and TETR35.
void print_switches(std::string_view routine, const ElementData& element) {
    records::File& out = frame::print_file();
    out.write("(5X,'RHO      : ',E10.4,/,5X,'IOLUMP   : ',I5,/,5X,'ID       : ',I5)", element.density, 0,
              element.number);
    out.write("(5X,'IWR      : ',I5,/,5X,'IPSW     : ',I5,/,/,' LEAVING SUBROUTINE ',A)", frame::STDUNI().print, 0,
              routine);
}

/// Slopes by some of the natural coordinates, a column for each.
Matrix<real> columns(std::span<const Vec3d> slopes, int first, int count) {
    // One row for each node; first and count pick the natural coordinates, so (i, 1) gives a
    // single direction and (0, 3) the whole table.
    Matrix<real> m(std::int64_t(slopes.size()), count);
    for (int j = 0; j < count; ++j)
        for (std::size_t a = 0; a < slopes.size(); ++a) m(std::int64_t(a), j) = real(slopes[a][first + j]);
    return m;
}

void report_zero(const ElementData& element, std::span<const Vec3d> slopes, const Jacobian& j) {
    records::File& out = frame::print_file();
    out.write("(/,/,/,2X,'*ENTERING*JACI31  FOR ELEMENT ',I5,' :')", element.number);
    out.write("(/,/,5X,'NODAL POINT COORDINATES:',/,9X,'NODE         XG         YG         ZG    ')");
    for (std::size_t k = 0; k < element.nodes.size(); ++k)
        out.write("(7X,I5,10X,1P,3(E10.3,1X))", int(k) + 1, element.nodes[k]);
    constexpr std::string_view names[] = {"XI (DNXI):", "ETTA (DNET):", "ZETA (DNZE):"};
    for (int i = 0; i < 3; ++i) {
        out.write("(/,5X,'THE DERIVATIVES OF THE SHAPE FUNCTION WITH RESPECT TO ',A)", names[i]);
        PRTMT6(columns(slopes, i, 1));
    }
    out.write("(/,/,5X,'NUMBER OF NODES (MEK):',I5,'  PRINT SWITCH (IPSW):',I5)", int(element.nodes.size()), 0);
    out.write("(/,/,/,' *** ERROR RETURN FROM JACI31 *** - THE DETERMINANT IS NUMERICALLY ZERO')");
    out.write("(/,5X,'ERROR FLAG=',I3,/,/,5X,'ELEMENT ',I5,'   IN ERROR')", -1, element.number);
    out.write("(/,5X,'THE DETERMINANT HAS THE VALUE (DETJ):  ',1P,E10.3)", j.determinant());
    out.write("(/,/,2X,'*LEAVING*JACI31* FOR ELEMENT:',I5)", element.number);
}

}  // namespace

Mat6d rigid_mass(const MassPoints& points) {
    MassMoments moments;
    for (const MassPoint& p : points) moments.add(p.mass, p.at);
    return moments.matrix();
}

Matrix<real> consistent_mass(const MassPoints& points, const SolidShape& shape) {
    // Pairs of nodes are summed in double precision and turned into real at the end.
    Matrix<double> of_pairs(shape.nodes, shape.nodes);
    std::vector<double> n(std::size_t(shape.nodes));
    for (const MassPoint& p : points) {
        // shape must use the same natural coordinates as the rule that made the points, and n must
        // have one entry for each of its nodes.
        shape.values(p.natural, n);
        for (int b = 0; b < shape.nodes; ++b)
            for (int a = 0; a < shape.nodes; ++a) of_pairs(a, b) += p.mass * n[a] * n[b];
    }
    Matrix<real> em(3 * shape.nodes, 3 * shape.nodes);
    for (int b = 0; b < shape.nodes; ++b)
        for (int a = 0; a < shape.nodes; ++a)
            for (int i = 0; i < 3; ++i) em(3 * a + i, 3 * b + i) = real(of_pairs(a, b));
    return em;
}

Status IHEX35(const ElementData& element, const std::array<int, 3>& counts, MassPoints& points) {
    std::array<int, 3> good;
    // Counts outside 3 to 4 are moved to the nearer end without a message: 0 and 2 become 3, and 5
    // becomes 4.
    for (std::size_t i = 0; i < 3; ++i) good[i] = std::clamp(counts[i], 3, 4);
    return integrate(element, hexahedron20, hexahedron_rule(good), "IHEX35", points);
}

Status IPRI35(const ElementData& element, int count, MassPoints& points) {
    // The triangle rule is fixed at 7; count applies to the thickness, with the same limits as in
    // IHEX35.
    return integrate(element, pentahedron15, pentahedron_rule(TRIN30(7), std::clamp(count, 3, 4)), "IPRI35", points);
}

Status ITET35(const ElementData& element, int count, MassPoints& points) {
    return integrate(element, tetrahedron10, tetrahedron_rule(count), "ITET35", points);
}

Status LHEX35(const ElementData& element, int count, MassPoints& points) {
    // Other counts are refused here, not moved into range as in IHEX35. The measure returns an
    // empty status whatever the determinant, so a count of 2 or 3 cannot fail in it.
    if (count == 2 || count == 3)
        return integrate(element, hexahedron8, hexahedron_rule({count, count, count}), points,
                         [&element](std::span<const Vec3d> dn, Jacobian& j) {
                             j = jacobian(dn, element.nodes);
                             return Status{};
                         });
    const Status status{-1};
    points.clear();
    records::File& out = frame::print_file();
    report_error("LHEX35", status);
    print_nodes(element.nodes, "(5X,A,'-COORD= ',8(E10.4,1X))");
    out.write("(5X,'RHO    = ',E10.4,/,5X,'INT    = ',I10,/,5X,'LUMP   = ',I10,/,5X,'ID     = ',I10)", element.density,
              count, 0, element.number);
    out.write("(5X,'IWR    = ',I10,/,5X,'IPSW   = ',I10,/,/,' LEAVING SUBROUTINE LHEX35')", frame::STDUNI().print, 0);
    out.write("(5X,'WITH OUTPUT PARAMETERS:',/,5X,'MASS MATRIX : ')");
    // The report shows a matrix of the element's size, 8 nodes by 3 directions, though none has
    // been computed.
    PRTMT6(Matrix<real>(24, 24));
    close_report(status);
    return status;
}

Status TPRI35(const ElementData& element, int triangle_count, int count, MassPoints& points) {
    const TriangleRule triangle = TRIN30(triangle_count);
    // Stands for counts that are refused: a triangle rule without points, or fewer than 2 or more
    // than 4 points through the thickness.
    Status status{-3};
    if (triangle.count > 0 && count >= 2 && count <= 4) {
        status = integrate(element, pentahedron6, pentahedron_rule(triangle, count), points,
                           [&element](std::span<const Vec3d> dn, Jacobian& j) { return TPJA30(element, dn, j); });
        if (status.done()) return status;
        // Replaces the -1 of TPJA30, so that callers can tell a bad shape (-2) from bad counts
        // (-3). TPJA30 has printed its own report before this one.
        status = {-2};
    }
    report_error("TPRI35", status);
    print_nodes(element.nodes, "(5X,A,'-COORD  : ',6(E10.4,4X))");
    frame::print_file().write("(5X,'INTL     : ',I5,/,5X,'INTZ     : ',I5)", triangle_count, count);
    print_switches("TPRI35", element);
    return status;
}

Status TETR35(const ElementData& element, MassPoints& points) {
    points.clear();
    Jacobian edges;
    for (int i = 0; i < 3; ++i) edges.rows[i] = as<double>(element.nodes[i + 1]) - as<double>(element.nodes[0]);
    // The sign makes this the determinant of the map from L1, L2, L3, so the sense of the nodes
    // matters. Nodes (0,0,0), (0,1,0), (1,0,0), (0,0,1) give edges a determinant of -1 and thus 1
    // here; four weights of 1 / 24 then make the volume 1 / 6.
    const double six_volumes = -edges.determinant();
    if (six_volumes > edges.smallest()) {
        for (const RulePoint& p : tetrahedron_rule(4))
            points.push_back(point_of(element, tetrahedron4, p.at, six_volumes * p.weight * double(element.density)));
        return {};
    }
    const Status status{-1};
    report_error("TETR35", status);
    print_nodes(element.nodes, "(5X,A,'-COORD  : ',4(E10.4,4X))");
    print_switches("TETR35", element);
    return status;
}

Status JACI31(const ElementData& element, std::span<const Vec3d> slopes, Jacobian& j) {
    j = jacobian(slopes, element.nodes);
    // Either sign passes, as integrate takes the absolute value; just a determinant too close to
    // zero is refused.
    if (std::abs(j.determinant()) > j.smallest()) return {};
    report_zero(element, slopes, j);
    return Status{-1};
}

Status TPJA30(const ElementData& element, std::span<const Vec3d> slopes, Jacobian& j) {
    j = jacobian(slopes, element.nodes);
    // Unlike JACI31 this wants a positive determinant, so a pentahedron numbered in the opposite
    // sense is refused. j is set in either case.
    if (j.determinant() > j.smallest()) return {};
    const Status status{-1};
    report_error("TPJA30", status);
    print_nodes(element.nodes, "(5X,A,'-COORD   : ',6(E10.4,4X))");
    frame::print_file().write("(5X,'DERIVATIVES OF THE SHAPE FUNCTIONS : ')");
    PRTMT6(columns(slopes, 0, 3));
    frame::print_file().write(
        "(5X,'IOPT      : ',I5,/,5X,'ID        : ',I5,/,5X,'IWR       : ',I5,/,5X,'IPSW      : ',I5)", 0,
        element.number, frame::STDUNI().print, 0);
    return status;
}

// Gives the determinant with its sign and tests nothing, so judging it is left to the caller.
// nodes must hold the eight corners in the order of nodes8.
double HXJA30(std::span<const Vec3> nodes, const Vec3d& at) {
    std::array<Vec3d, 8> slopes;
    hexahedron8.slopes(at, slopes);
    return jacobian(slopes, nodes).determinant();
}

}  // namespace korva
