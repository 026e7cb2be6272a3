/*
 * Integrates the mass of curved shells, quadrilaterals of eight nodes and triangles of six, told
 * apart by the node count alone. SCQS35 and SCTS35 first check the mid-side nodes, then find local
 * axes at the nodes, and last place mass points, two through the thickness at each point of the
 * surface rule. The axes have to come before the points, because their normals give the shell its
 * thickness. consistent_mass then needs the shell, axes and points of one such successful call.
 */
#include "korva/femass/curved_shells.h"

#include <string_view>

#include "frame/process.h"
#include "korva/femass/element_matrices.h"
#include "korva/femass/integration_rules.h"

namespace korva {
namespace {

// Quadrilateral nodes go round the edge: even indices are corners, odd ones mid-side nodes.
constexpr double r8[] = {-1, 0, 1, 1, 1, 0, -1, -1}, s8[] = {-1, -1, -1, 0, 1, 1, 1, 0};
// Triangles have their corners first; node 3 lies between 0 and 1, node 4 between 1 and 2, node 5
// between 2 and 0.
constexpr double l1_of6[] = {1, 0, 0, .5, 0, .5}, l2_of6[] = {0, 1, 0, .5, .5, 0};

bool is_triangle(const CurvedShell& shell) { return shell.nodes.size() == 6; }
SurfaceFunctions functions_at(const CurvedShell& shell, double r, double s) {
    return is_triangle(shell) ? T6SF30(r, s) : Q8SF30(r, s);
}

/// Lengths of a side from its corners to its mid-side node: neither is 0, and their ratio is between 1/3 and 3. The end
/// `third_fits` of that range is good for triangles only.
bool is_halved(const Vec3& corner, const Vec3& middle, const Vec3& next, bool third_fits) {
    const double a = norm(as<double>(middle) - as<double>(corner)), b = norm(as<double>(next) - as<double>(middle));
    // With a = 1 and b = 3 a triangle passes and a quadrilateral fails; with a = 3 and b = 1 both
    // fail.
    return a > 1e-6 && b > 1e-6 && a < 3 * b && (third_fits ? 3 * a >= b : 3 * a > b);
}

Status refuse(const CurvedShell& shell, Status status) {
    const std::string_view name = is_triangle(shell) ? "SCTS35" : "SCQS35";
    records::File& out = frame::print_file();
    out.write("(/,/,/,' *** ERROR RETURN FROM ',A,' ***',/,5X,'ERROR FLAG =',I3)", name, status.code);
    out.write("(5X,'ELEMENT ',I5,', LAYER NO.',I2,'   IN ERROR',/,' LEAVING ',A,' FOR ELEMENT ',I5,', LAYER NO.',I2)",
              shell.element, shell.layer, name, shell.element, shell.layer);
    return status;
}

Status find_axes(const CurvedShell& shell, NodalAxes& axes) {
    for (int i = 0; i < int(shell.nodes.size()); ++i) {
        // For triangles, r and s stand for the first two area coordinates, here and in the
        // functions below.
        const double r = is_triangle(shell) ? l1_of6[i] : r8[i], s = is_triangle(shell) ? l2_of6[i] : s8[i];
        if (Status status = RCOS30(shell, functions_at(shell, r, s), axes[i]); status.failed()) return status;
    }
    return {};
}

Vec3d normal(const Mat3d& axes) { return {{axes(2, 0), axes(2, 1), axes(2, 2)}}; }

/// Adds the two points through the thickness at a point of the surface.
Status add_points(const CurvedShell& shell, const NodalAxes& axes, double r, double s, double weight,
                  MassPoints& points) {
    const SurfaceFunctions f = functions_at(shell, r, s);
    // Two Gauss points are exact up to cubic terms. They lie at z squared = 1/3, so for a
    // thickness t the mean squared distance from the middle is (t/2)^2 / 3 = t^2 / 12, as for a
    // solid plate.
    for (const GaussPoint& z : GAUSSP(2)) {
        Jacobian j;
        if (Status status = JACO30(shell, f, axes, z.at, j); status.failed()) return status;
        // The determinant turns the weights into volume. The natural coordinates are kept so that
        // consistent_mass can evaluate the functions again at the same place.
        MassPoint point{shell.density * j.determinant() * weight * z.weight, {}, {{r, s, z.at}}};
        for (std::size_t k = 0; k < shell.nodes.size(); ++k)
            point.at += f[k].n * (as<double>(shell.nodes[k]) +
                                  (shell.eccentricity[k] + z.at * shell.thickness[k] / 2) * normal(axes[k]));
        points.push_back(point);
    }
    return {};
}

}  // namespace

SurfaceFunctions Q8SF30(double r, double s) {
    SurfaceFunctions f;
    for (std::size_t i = 0; i < 8; ++i) {
        const double ri = r8[i], si = s8[i], r0 = r * ri, s0 = s * si;
        // A zero coordinate marks a mid-side node, whose function is quadratic along its side and
        // linear across. Each entry holds the value and the derivatives by r and by s. At the
        // centre the mid-side nodes give 1/2 and the corners -1/4, which adds up to 1.
        if (ri == 0)
            f[i] = {(1 - r * r) * (1 + s0) / 2, -r * (1 + s0), si * (1 - r * r) / 2};
        else if (si == 0)
            f[i] = {(1 - s * s) * (1 + r0) / 2, ri * (1 - s * s) / 2, -s * (1 + r0)};
        else
            f[i] = {(1 + r0) * (1 + s0) * (r0 + s0 - 1) / 4, ri * (2 * r0 + s0) * (1 + s0) / 4,
                    si * (2 * s0 + r0) * (1 + r0) / 4};
    }
    return f;
}

SurfaceFunctions T6SF30(double l1, double l2) {
    // l3 depends on the other two, so a derivative by l1 or l2 also takes in the change of l3 by
    // -1. That is why the third corner has 1 - 4 * l3 twice. At l1 = l2 = 1/3 the corners give
    // -1/9 and the mid-side nodes 4/9, in sum 1.
    const double l3 = 1 - l1 - l2;
    return {{{l1 * (2 * l1 - 1), 4 * l1 - 1, 0},
             {l2 * (2 * l2 - 1), 0, 4 * l2 - 1},
             {l3 * (2 * l3 - 1), 1 - 4 * l3, 1 - 4 * l3},
             {4 * l1 * l2, 4 * l2, 4 * l1},
             {4 * l2 * l3, -4 * l2, 4 * (l3 - l2)},
             {4 * l1 * l3, 4 * (l3 - l1), -4 * l1}}};
}

Status QMID30(std::span<const Vec3> nodes) {
    // Steps from corner to corner; the last side is nodes 6, 7 and, through the modulus, 0.
    for (std::size_t i = 0; i < 8; i += 2)
        if (!is_halved(nodes[i], nodes[i + 1], nodes[(i + 2) % 8], false)) return Status{-1};
    return {};
}

Status TMID30(std::span<const Vec3> nodes) {
    // Relies on corners coming first: the last side is nodes 2, 5 and 0.
    for (std::size_t i = 0; i < 3; ++i)
        if (!is_halved(nodes[i], nodes[3 + i], nodes[(i + 1) % 3], true)) return Status{-1};
    return {};
}

Status RCOS30(const CurvedShell& shell, const SurfaceFunctions& at_node, Mat3d& axes) {
    Vec3d g1, g2;
    for (std::size_t k = 0; k < shell.nodes.size(); ++k) {
        g1 += at_node[k].by_r * as<double>(shell.nodes[k]);
        g2 += at_node[k].by_s * as<double>(shell.nodes[k]);
    }
    const Vec3d up = cross(g1, g2), across = as<double>(shell.nodes.back()) - as<double>(shell.nodes.front());
    // Compares an area with a squared distance, so the test doesn't depend on the element's size:
    // doubling all coordinates multiplies both sides by 4. Passing it also means that g1 isn't
    // zero and can be divided by.
    if (norm(up) > 1e-5 * dot(across, across)) {
        const Vec3d third = 1 / norm(up) * up, first = 1 / norm(g1) * g1;
        // The first axis follows the r direction, the third is the normal, and the second
        // completes a right-handed set.
        axes = from_rows(first, cross(third, first), third);
        return {};
    }
    const Status status{-1};
    records::File& out = frame::print_file();
    out.write("(/,/,/,' *** ERROR RETURN FROM RCOS30 ***',/,5X,'ERROR FLAG =',I3)", status.code);
    constexpr std::string_view coordinates[] = {"XG", "YG", "ZG"};
    for (int i = 0; i < 3; ++i)
        for (std::size_t k = 0; k < shell.nodes.size(); ++k)
            out.write("(5X,A,I5,1P,E14.5)", coordinates[i], int(k) + 1, shell.nodes[k][i]);
    for (std::size_t k = 0; k < shell.nodes.size(); ++k)
        out.write("('  DNDL1',1P,E14.5,'  DNDL2',E14.5,'  NL1L2',E14.5)", at_node[k].by_r, at_node[k].by_s,
                  at_node[k].n);
    out.write("(5X,'ELEMENT ',I5,'   IN ERROR',/,' LEAVING RCOS30 FOR ELEMENT ',I5)", shell.element, shell.element);
    return status;
}

Status JACO30(const CurvedShell& shell, const SurfaceFunctions& at, const NodalAxes& axes, double zeta, Jacobian& j) {
    j = {};
    for (std::size_t k = 0; k < shell.nodes.size(); ++k) {
        // The shell reaches half its thickness to either side along the node's normal, at zeta =
        // -1 and 1. Eccentricity has no part in this volume; add_points applies it to the
        // position.
        const Vec3d half = shell.thickness[k] / 2 * normal(axes[k]), point = as<double>(shell.nodes[k]) + zeta * half;
        j.rows[0] += at[k].by_r * point;
        j.rows[1] += at[k].by_s * point;
        j.rows[2] += at[k].n * half;
    }
    // A flat square of side 2 and thickness 0.2 has determinant 0.1; times the weights' sum of 8
    // that is its volume, 0.8. As the normals come from g1 x g2, numbering the nodes the other way
    // round doesn't make it negative.
    if (j.determinant() > j.smallest()) return {};
    const Status status{-3};
    frame::print_file().write(
        "(/,/,/,' *** ERROR RETURN FROM JACO30 ***',/,5X,'ERROR FLAG =',I3,/,5X,'ELEMENT ',I5,"
        "'   IN ERROR',/,' LEAVING JACO30 FOR ELEMENT ',I5)",
        status.code, shell.element, shell.element);
    return status;
}

Status SCQS35(const CurvedShell& shell, int count_r, int count_s, NodalAxes& axes, MassPoints& points) {
    points.clear();
    if (QMID30(shell.nodes).failed()) {
        frame::print_file().write(
            "(/,' *** ERROR *** BAD ELEMENT SHAPE',/,"
            "5X,'THE DISTANCE BETWEEN TWO NODES IS LESS THAN 1.E-6',/,"
            "5X,'OR THE DISTANCES FROM A MIDSIDE NODE TO THE CORNER NODES, A AND B,',/,"
            "5X,'DO NOT FULFILL 1/3 < A/B < 3.')");
        return refuse(shell, Status{-1});
    }
    if (Status s = find_axes(shell, axes); s.failed()) return refuse(shell, s);
    // Counts outside 1 to 4 become 4, so 0 and 5 both give the finest rule used here.
    const auto rule = [](int count) { return GAUSSP(count >= 1 && count <= 4 ? count : 4); };
    for (const GaussPoint& r : rule(count_r))
        for (const GaussPoint& s : rule(count_s))
            if (Status status = add_points(shell, axes, r.at, s.at, r.weight * s.weight, points); status.failed())
                return refuse(shell, status);
    return {};
}

Status SCTS35(const CurvedShell& shell, int rule, NodalAxes& axes, MassPoints& points) {
    points.clear();
    if (Status s = TMID30(shell.nodes); s.failed()) return refuse(shell, s);
    TriangleRule triangle;
    // Stricter than the other checks: a status that isn't done stops the element, even if it
    // doesn't count as failed.
    if (Status s = TRIR30(rule, triangle); !s.done()) return refuse(shell, s);
    if (Status s = find_axes(shell, axes); s.failed()) return refuse(shell, s);
    for (const TrianglePoint& p : triangle)
        if (Status s = add_points(shell, axes, p.l1, p.l2, p.weight, points); s.failed()) return refuse(shell, s);
    return {};
}

Matrix<real> consistent_mass(const CurvedShell& shell, const NodalAxes& axes, const MassPoints& points) {
    // Three translations along the coordinates and two rotations about the node's tangents: 40
    // freedoms for a quadrilateral, 30 for a triangle.
    const std::int64_t freedoms = 5 * std::int64_t(shell.nodes.size());
    Matrix<real> em(freedoms, freedoms);
    for (const MassPoint& p : points) {
        const SurfaceFunctions f = functions_at(shell, p.natural[0], p.natural[1]);
        Matrix<real> n(3, freedoms);
        for (std::size_t k = 0; k < shell.nodes.size(); ++k) {
            // Distance from the middle surface, weighted by the node's function; its sign changes
            // with the side of the surface.
            const double lever = f[k].n * p.natural[2] * shell.thickness[k] / 2;
            for (int i = 0; i < 3; ++i) {
                const std::int64_t first = 5 * std::int64_t(k);
                n(i, first + i) = real(f[k].n);
                // A rotation about one tangent moves the end of the normal along the other.
                n(i, first + 3) = real(-lever * axes[k](1, i));
                // The second axis crossed with the normal is the first axis, hence plus; the first
                // crossed with the normal is minus the second.
                n(i, first + 4) = real(lever * axes[k](0, i));
            }
        }
        add_mass(em, p.mass, n);
    }
    return em;
}

}  // namespace korva
