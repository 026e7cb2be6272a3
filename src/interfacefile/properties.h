// Properties of the superelement that GEOCUR made current: masses of nodes, sections, materials, thicknesses, layers.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/fixed.h"
#include "base/status.h"

namespace interfacefile {

struct PointMass {
    int freedoms = 0;  ///< of the node
    Vec6 mass{};       ///< diagonal of its mass matrix, in the axes of the superelement
};
/// Status 1: there is none at this node; -1: it can't be read, which a message told.
Status GEOPOM(int node, PointMass& point);

struct BeamSection {
    std::string_view type;  ///< "GPIPE" and so on; empty: there is no such section
    real size = -999999;    ///< largest outer dimension, negative for the diagonal of an I or H beam; -999999: not told
    real area = 0;
};
BeamSection GEOSEC(int section);

/// Density of an element's material, 0 when it is not found. Status 1: the material has none; 2: the element has no
/// material; -1: the material is not there.
Status GEOMAT(int element, real& density);

/// Thickness of an element: none, one, or one for each node.
std::vector<real> GEOTHI(int element);

/// The layers of a layered element, by number.
std::vector<int> GEOLAY(int element);
struct Layer {
    real thickness = 0;  ///< of stiffeners: their area spread over the distance between them
    std::vector<real> eccentricities;
    real density = 0;
};
/// Status other than 0: a record that the layer refers to is not there.
Status GEOTEC(int number, Layer& layer);

/// How to integrate over the thickness of an element. `number` 0: nothing is told.
struct MaterialIntegration {
    int number = 0, type = 0;
    int points[3] = {};
};
MaterialIntegration GEOINT(int element);

}  // namespace interfacefile
