// The curved shells as the model has them, plain or in layers, then their mass.
#include <algorithm>
#include <array>
#include <vector>

#include "interfacefile/properties.h"
#include "korva/femass/curved_shells.h"
#include "korva/femass/element_input.h"
#include "korva/femass/element_masses.h"

namespace korva {
namespace {

/// The nodes of an element in the order that the library wants.
struct OrderedNodes {
    std::array<int, 8> place{0, 1, 2, 3, 4, 5, 6, 7};  ///< in the element's own order
    std::array<Vec3, 8> at;
    std::size_t count;

    /// Triangles come with their corners first, or with nodes that go round as in all other quadratic elements. The
    /// order is the one whose mid-side nodes lie nearer to the middle of their sides.
    explicit OrderedNodes(std::span<const Vec3> nodes) : count(nodes.size()) {
        constexpr std::array<int, 8> round{0, 2, 4, 1, 3, 5};
        const auto distance = [nodes](const std::array<int, 8>& order) {
            double sum = 0;
            for (std::size_t i = 0; i < 3; ++i) {
                const Vec3 off = nodes[order[3 + i]] - 0.5f * (nodes[order[i]] + nodes[order[(i + 1) % 3]]);
                sum += double(dot(off, off));
            }
            return sum;
        };
        if (count == 6 && distance(round) < distance(place)) place = round;
        for (std::size_t i = 0; i < count; ++i) at[i] = nodes[place[i]];
    }
    /// A value for each node from one for all, or one for each in the element's own order.
    std::array<double, 8> spread(const std::vector<real>& values) const {
        std::array<double, 8> all{};
        for (std::size_t i = 0; i < count; ++i) all[i] = values[std::min(std::size_t(place[i]), values.size() - 1)];
        return all;
    }
};

Status read_rule(const ElementData& element, std::array<int, 3>& counts) {
    counts = element.nodes.size() == 6 ? std::array{7, 0, 0} : std::array{4, 4, 0};
    return read_integration(element.number, counts);
}

Status add_layer(const CurvedShell& shell, const std::array<int, 3>& counts, Mat6d& mass) {
    NodalAxes axes;
    MassPoints points;
    const Status status = shell.nodes.size() == 6 ? SCTS35(shell, counts[0], axes, points)
                                                  : SCQS35(shell, counts[0], counts[1], axes, points);
    if (!status.done()) return Status{-1};
    mass += rigid_mass(points);
    return {};
}

Status plain(const ElementData& element, Mat6d& mass) {
    const std::vector<real> thicknesses = interfacefile::GEOTHI(element.number);
    if (thicknesses.empty()) return refuse_element("Cannot find the element thickness.");
    std::array<int, 3> counts;
    if (read_rule(element, counts).failed()) return Status{-1};
    const OrderedNodes nodes(element.nodes);
    CurvedShell shell{.element = element.number, .nodes = std::span(nodes.at).first(nodes.count)};
    shell.thickness = nodes.spread(thicknesses);
    shell.density = element.density;
    mass = {};
    return add_layer(shell, counts, mass);
}

Status layered(const ElementData& element, Mat6d& mass) {
    const std::vector<int> layers = interfacefile::GEOLAY(element.number);
    if (layers.empty()) return refuse_element("Cannot find the element thickness.");
    std::array<int, 3> counts;
    if (read_rule(element, counts).failed()) return Status{-1};
    const OrderedNodes nodes(element.nodes);
    CurvedShell shell{.element = element.number, .layer = 0, .nodes = std::span(nodes.at).first(nodes.count)};
    mass = {};
    for (const int number : layers) {
        interfacefile::Layer layer;
        if (!interfacefile::GEOTEC(number, layer).done()) return refuse_element("Cannot find material density.");
        ++shell.layer;
        shell.thickness = nodes.spread({layer.thickness});
        shell.eccentricity = nodes.spread(layer.eccentricities);
        shell.density = layer.density;
        if (add_layer(shell, counts, mass).failed()) return Status{-1};
    }
    return {};
}

}  // namespace

Status MSCTS(const ElementData& element, Mat6d& mass) { return plain(element, mass); }
Status MSCQS(const ElementData& element, Mat6d& mass) { return plain(element, mass); }
Status MLCTS(const ElementData& element, Mat6d& mass) { return layered(element, mass); }
Status MLCQS(const ElementData& element, Mat6d& mass) { return layered(element, mass); }

}  // namespace korva
