// The flat shells of three and four nodes as the model has them, then their mass. It stands in the surface through the
// nodes: these shells have no inertia from their thickness.
#include <algorithm>
#include <array>
#include <numeric>
#include <string>
#include <vector>

#include "frame/messages.h"
#include "interfacefile/properties.h"
#include "korva/femass/element_input.h"
#include "korva/femass/element_masses.h"
#include "korva/femass/integration_rules.h"
#include "korva/femass/membranes.h"
#include "korva/femass/plate_masses.h"

namespace korva {
namespace {

using frame::MSGPUT;
using frame::MSGTXT;

/// One thickness for the whole element, the mean of those at its nodes. `name` is for the warning.
Status read_thickness(const ElementData& element, std::string_view name, double& thickness) {
    const std::vector<real> all = interfacefile::GEOTHI(element.number);
    if (all.empty()) return refuse_element("Cannot find the element thickness.");
    thickness = std::accumulate(all.begin(), all.end(), 0.0) / double(all.size());
    if (all.size() == 1) return {};
    MSGPUT("WARNING: " + std::string(name) + " element with external number");
    frame::MSGINT(1, element.external_number);
    MSGTXT(1, "does not have constant thickness. The average");
    MSGTXT(1, "of the thicknesses at the nodes has been used");
    MSGTXT(1, "to calculate the global mass matrix.");
    MSGTXT(1, "This value is:");
    frame::MSGREL(1, real(thickness), "Pretty", 0);
    frame::warn();
    return {};
}

/// The element in its local system, with its thickness.
template <int N>
Status read_shell(const ElementData& element, std::string_view name, FlatShell<Corners<N>>& shell) {
    Mat3d axes;
    std::array<Vec3d, N> local;
    if (COPL80(element.nodes, axes, local).failed())
        return refuse_element("Cannot perform transformation to local", "coordinate system.");
    for (std::size_t k = 0; k < N; ++k) {
        shell.corners.x[k] = local[k][0];
        shell.corners.y[k] = local[k][1];
    }
    shell.element = element.number;
    shell.density = element.density;
    return read_thickness(element, name, shell.thickness);
}

/// Two by two points on the surface through the nodes, also when it is warped; the area is that of the projection.
Mat6d quadrilateral_mass(const ElementData& element, const FlatShell<Quadrilateral>& shell) {
    MassMoments moments;
    for (const GaussPoint& x : GAUSSP(2))
        for (const GaussPoint& y : GAUSSP(2)) {
            const Bilinear shape(x.at, y.at);
            Vec3d at;
            for (std::size_t k = 0; k < 4; ++k) at += shape.n[k] * as<double>(element.nodes[k]);
            const double surface = QJIN30(shell.corners, x.at, y.at).determinant();
            moments.add(shell.density * shell.thickness * surface * x.weight * y.weight, at);
        }
    return moments.matrix();
}

/// A third of the mass in the middle of each side.
Status triangle_mass(const ElementData& element, std::string_view name, Mat6d& mass) {
    FlatShell<Triangle> shell;
    if (read_shell<3>(element, name, shell).failed()) return Status{-1};
    const double third = shell.density * shell.thickness * area(shell.corners) / 3;
    MassMoments moments;
    for (std::size_t i = 0; i < 3; ++i)
        moments.add(third, 0.5 * (as<double>(element.nodes[i]) + as<double>(element.nodes[(i + 1) % 3])));
    mass = moments.matrix();
    return {};
}

Status refused_membrane() {
    return refuse_element("Cannot compute transformation matrix for membrane", "part of element.");
}

}  // namespace

Status MFQUS(const ElementData& element, Mat6d& mass) {
    FlatShell<Quadrilateral> shell;
    if (read_shell<4>(element, "FQUS", shell).failed()) return Status{-1};
    if (!check_quadrilateral(shell.corners, element.number).done()) return refused_membrane();
    mass = quadrilateral_mass(element, shell);
    return {};
}

Status MFQAS(const ElementData& element, Mat6d& mass) {
    FlatShell<Quadrilateral> shell;
    if (read_shell<4>(element, "FQAS", shell).failed()) return Status{-1};
    if (check_quarters(shell.corners, element.number).failed()) return refused_membrane();
    if (PlatePoints points; plate_points(shell, points).failed()) return Status{-1};
    mass = quadrilateral_mass(element, shell);
    return {};
}

Status MFTRS(const ElementData& element, Mat6d& mass) { return triangle_mass(element, "FTRS", mass); }
Status MFTAS(const ElementData& element, Mat6d& mass) { return triangle_mass(element, "FTAS", mass); }

}  // namespace korva
