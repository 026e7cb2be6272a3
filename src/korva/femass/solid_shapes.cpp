/*
 * Evaluates shape functions of hexahedra, pentahedra and tetrahedra, linear and quadratic, and
 * their slopes by the natural coordinates. Node tables drive most of the formulas, so the order of
 * a table settles which node an entry belongs to, and values and slopes must read the same table.
 * For triangles and tetrahedra the slopes are first taken by each area or volume coordinate as if
 * it were free, then joined through dependent. The functions keep no state; the caller supplies
 * spans with room for the element's nodes.
 */
#include "korva/femass/solid_shapes.h"

#include <array>

namespace korva {
namespace {

// A corner has no zero coordinate and a mid-edge node has exactly one, which middle_axis relies
// on.
constexpr Vec3d nodes20[] = {
    {{-1, -1, -1}}, {{0, -1, -1}}, {{1, -1, -1}}, {{1, 0, -1}}, {{1, 1, -1}}, {{0, 1, -1}},  {{-1, 1, -1}},
    {{-1, 0, -1}},  {{-1, -1, 0}}, {{1, -1, 0}},  {{1, 1, 0}},  {{-1, 1, 0}}, {{-1, -1, 1}}, {{0, -1, 1}},
    {{1, -1, 1}},   {{1, 0, 1}},   {{1, 1, 1}},   {{0, 1, 1}},  {{-1, 1, 1}}, {{-1, 0, 1}},
};
// Starts at another corner than nodes20, so node numbers of the two tables do not correspond.
constexpr Vec3d nodes8[] = {{{1, 1, -1}}, {{-1, 1, -1}}, {{-1, -1, -1}}, {{1, -1, -1}},
                            {{1, 1, 1}},  {{-1, 1, 1}},  {{-1, -1, 1}},  {{1, -1, 1}}};

/// 1 + x xa for each coordinate; a node with xa = 0 stands half-way up its edge, along this coordinate.
Vec3d factors(const Vec3d& at, const Vec3d& node) {
    return {{1 + at[0] * node[0], 1 + at[1] * node[1], 1 + at[2] * node[2]}};
}
double product(const Vec3d& f) { return f[0] * f[1] * f[2]; }
int middle_axis(const Vec3d& node) { return node[0] == 0 ? 0 : node[1] == 0 ? 1 : node[2] == 0 ? 2 : -1; }

/// All area or volume coordinates, the dependent one last.
template <int N>
std::array<double, N> with_last(const Vec3d& at) {
    std::array<double, N> l;
    l[N - 1] = 1;
    // Stores the coordinate and takes it off the last one in the same step: 0.2 and 0.3 leave 0.5.
    // With N = 3 the third natural coordinate, zeta, is not touched.
    for (int i = 0; i < N - 1; ++i) l[N - 1] -= l[i] = at[i];
    return l;
}

/// Nodes of a quadratic triangle or tetrahedron: the corner i with i = j, or the middle of the edge from i to j.
struct SimplexNode {
    int i, j;
    bool corner() const { return i == j; }
};
constexpr SimplexNode triangle6[] = {{0, 0}, {0, 1}, {1, 1}, {1, 2}, {2, 2}, {2, 0}};
constexpr SimplexNode tetrahedron[] = {{0, 0}, {0, 1}, {1, 1}, {1, 2}, {2, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}, {3, 3}};

/// Derivative by the independent coordinate k, when L of the last corner falls as much as Lk grows.
template <std::size_t N>
double dependent(const std::array<double, N>& by_l, std::size_t k) {
    // The last coordinate is 1 minus the others, so its own derivative by Lk is -1.
    return by_l[k] - by_l[N - 1];
}

}  // namespace

void HXSF31(const Vec3d& at, std::span<double> n) {
    for (std::size_t a = 0; a < n.size(); ++a) {
        const Vec3d& node = nodes20[a];
        const int m = middle_axis(node);
        const double f = product(factors(at, node));
        // A corner function is 1 at its own node, where f = 8 and dot = 3 give 8 / 8 * (3 - 2).
        // For a mid-edge node the factor along its edge is 1, so f = 4 there, and the square term
        // brings the function to zero at both ends of the edge.
        n[a] = m < 0 ? f / 8 * (dot(at, node) - 2) : f / 4 * (1 - at[m] * at[m]);
    }
}

void HXDE31(const Vec3d& at, std::span<Vec3d> dn) {
    for (std::size_t a = 0; a < dn.size(); ++a) {
        const Vec3d& node = nodes20[a];
        const int m = middle_axis(node);
        const Vec3d f = factors(at, node);
        for (int i = 0; i < 3; ++i) {
            // The product of the two factors that do not depend on coordinate i; the indices wrap
            // round, so i = 1 takes 2 and 0.
            const double others = f[(i + 1) % 3] * f[(i + 2) % 3];
            if (m < 0)
                dn[a][i] = node[i] / 8 * others * (dot(at, node) + at[i] * node[i] - 1);
            else if (m == i)
                dn[a][i] = -at[i] / 2 * others;
            else
                dn[a][i] = node[i] / 4 * others * (1 - at[m] * at[m]);
        }
    }
}

// Nodes 1 to 6 and 10 to 15 go round the triangles zeta = -1 and 1; nodes 7 to 9 stand half-way between their corners.
void PRSF31(const Vec3d& at, std::span<double> n) {
    const std::array<double, 3> l = with_last<3>(at);
    const double z = at[2], bulge = 1 - z * z;
    for (std::size_t k = 0; k < 3; ++k) n[6 + k] = l[k] * bulge;
    for (std::size_t a = 0; a < 6; ++a) {
        const auto [i, j] = triangle6[a];
        const auto value = [&](double up) {
            // At its own corner l = 1, up = 2 and bulge = 0 give 1. Half-way up, up = 1 and bulge
            // = 1 give 0, which leaves that place to nodes 7 to 9.
            return i == j ? l[i] / 2 * ((2 * l[i] - 1) * up - bulge) : 2 * l[i] * l[j] * up;
        };
        n[a] = value(1 - z);
        n[9 + a] = value(1 + z);
    }
}

void PRDE31(const Vec3d& at, std::span<Vec3d> dn) {
    const std::array<double, 3> l = with_last<3>(at);
    const double z = at[2], bulge = 1 - z * z;
    const auto store = [](Vec3d& d, const std::array<double, 3>& by_l, double by_z) {
        d = {{dependent(by_l, 0), dependent(by_l, 1), by_z}};
    };
    for (std::size_t k = 0; k < 3; ++k) {
        std::array<double, 3> by_l{};
        by_l[k] = bulge;
        store(dn[6 + k], by_l, -2 * z * l[k]);
    }
    for (std::size_t a = 0; a < 6; ++a) {
        const auto [i, j] = triangle6[a];
        for (const int side : {-1, 1}) {
            const double up = 1 + side * z;
            std::array<double, 3> by_l{};
            // A corner depends on one area coordinate, a mid-edge node on two, so the second entry
            // is set just for the latter. These are the derivatives of the formulas in PRSF31 and
            // must change with them.
            by_l[i] = i == j ? ((4 * l[i] - 1) * up - bulge) / 2 : 2 * l[j] * up;
            if (i != j) by_l[j] = 2 * l[i] * up;
            store(dn[side < 0 ? a : 9 + a], by_l,
                  i == j ? l[i] / 2 * ((2 * l[i] - 1) * side + 2 * z) : 2 * l[i] * l[j] * side);
        }
    }
}

void TESF31(const Vec3d& at, std::span<double> n) {
    const std::array<double, 4> l = with_last<4>(at);
    for (std::size_t a = 0; a < n.size(); ++a) {
        const auto [i, j] = tetrahedron[a];
        n[a] = i == j ? l[i] * (2 * l[i] - 1) : 4 * l[i] * l[j];
    }
}

void TEDE31(const Vec3d& at, std::span<Vec3d> dn) {
    const std::array<double, 4> l = with_last<4>(at);
    for (std::size_t a = 0; a < dn.size(); ++a) {
        const auto [i, j] = tetrahedron[a];
        std::array<double, 4> by_l{};
        // From l (2 l - 1) at a corner and 4 li lj on an edge.
        by_l[i] = i == j ? 4 * l[i] - 1 : 4 * l[j];
        if (i != j) by_l[j] = 4 * l[i];
        dn[a] = {{dependent(by_l, 0), dependent(by_l, 1), dependent(by_l, 2)}};
    }
}

void hexahedron_values(const Vec3d& at, std::span<double> n) {
    for (std::size_t a = 0; a < n.size(); ++a) n[a] = product(factors(at, nodes8[a])) / 8;
}

void hexahedron_slopes(const Vec3d& at, std::span<Vec3d> dn) {
    for (std::size_t a = 0; a < dn.size(); ++a) {
        const Vec3d f = factors(at, nodes8[a]);
        for (int i = 0; i < 3; ++i) dn[a][i] = nodes8[a][i] / 8 * f[(i + 1) % 3] * f[(i + 2) % 3];
    }
}

void pentahedron_values(const Vec3d& at, std::span<double> n) {
    const std::array<double, 3> l = with_last<3>(at);
    for (std::size_t k = 0; k < 3; ++k) {
        n[k] = l[k] * (1 - at[2]) / 2;
        n[3 + k] = l[k] * (1 + at[2]) / 2;
    }
}

void TPDE30(const Vec3d& at, std::span<Vec3d> dn) {
    const std::array<double, 3> l = with_last<3>(at);
    constexpr double by_l1[] = {1, 0, -1}, by_l2[] = {0, 1, -1};
    for (std::size_t a = 0; a < 6; ++a) {
        const std::size_t k = a % 3;
        // Nodes 1 to 3 lie on zeta = -1 and 4 to 6 on zeta = 1; share falls or rises between 0 and
        // 1 through the thickness.
        const double side = a < 3 ? -1 : 1, share = (1 + side * at[2]) / 2;
        dn[a] = {{by_l1[k] * share, by_l2[k] * share, side * l[k] / 2}};
    }
}

void tetrahedron_values(const Vec3d& at, std::span<double> n) {
    const std::array<double, 4> l = with_last<4>(at);
    for (std::size_t a = 0; a < 4; ++a) n[a] = l[a];
}

void tetrahedron_slopes(const Vec3d&, std::span<Vec3d> dn) {
    for (int a = 0; a < 3; ++a) {
        dn[a] = {};
        dn[a][a] = 1;
    }
    // The fourth function is 1 - L1 - L2 - L3, and the slopes are the same at every point.
    dn[3] = {{-1, -1, -1}};
}

}  // namespace korva
