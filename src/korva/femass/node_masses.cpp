// Mass elements of one node, and the point masses that stand with the nodes.
#include <string>
#include <vector>

#include "datamanager/results/results.h"
#include "interfacefile/properties.h"
#include "interfacefile/record_lookups.h"
#include "korva/femass/element_input.h"
#include "korva/femass/element_masses.h"
#include "numerics/dense.h"
#include "numerics/rigid_body.h"

namespace korva {
namespace {

using datamanager::GRES73;
using datamanager::whole;

/// The freedoms that a node has.
struct Freedoms {
    int count = 0;
    int code = 0;  ///< their digits, 123456 for all
    bool has(int freedom) const {
        for (int digits = code; digits > 0; digits /= 10)
            if (digits % 10 == freedom) return true;
        return false;
    }
};

/// The matrix of an MGMASS record: for each freedom that the node has a column from the diagonal down to row 6. Zeros
/// at the end may be left out.
Mat6 read_mass(std::span<const real> words, const Freedoms& freedoms) {
    Mat6 m;
    std::size_t next = 3;
    for (int j = 0; j < 6; ++j) {
        if (!freedoms.has(j + 1)) continue;
        for (int i = j; i < 6 && next < words.size(); ++i, ++next) m(i, j) = m(j, i) = words[next];
    }
    return m;
}

/// The transformation to the mass from the node: to the nodal axes that a BNTRCOS record gives, and by the
/// eccentricity.
Status read_position(int element, int axes, const Freedoms& freedoms, Mat6& t) {
    Mat3 turn = Mat3::identity();
    if (axes != 0) {
        if (freedoms.count != 6 && (freedoms.count != 3 || (freedoms.code != 123 && freedoms.code != 456)))
            return refuse_element("Nodal coordinate transformation is only allowed",
                                  "in all six or in the first or last three degrees of freedom");
        std::vector<real> words;
        if (!GRES73("BNTRCOS", {axes}, words).done()) return Status{-1};
        words.resize(11);  // zeros at the end may be left out
        for (int i = 0; i < 3; ++i)
            for (int j = 0; j < 3; ++j) turn(i, j) = words[2 + 3 * i + j];
        if (numerics::DETLU(numerics::view(turn)) == 0) return Status{-1};
    }
    Vec3d eccentricity;
    if (read_eccentricities(element, {&eccentricity, 1}).failed()) return Status{-1};
    t = numerics::TRAN6A(turn, as<real>(eccentricity));
    return {};
}

}  // namespace

Status MNODMS(const ElementData& element, Mat6d& mass) {
    std::vector<int> axes, material;
    if (interfacefile::KIFGF1("TRANSNO", element.number, axes).failed() ||
        interfacefile::KIFGF1("MATNO", element.number, material).failed())
        return Status{-1};
    std::vector<real> node;
    if (!GRES73("GNODE", {element.node_numbers[0]}, node).done() || node.size() < 5) return Status{-1};
    const Freedoms freedoms{whole(node[3]), whole(node[4])};
    Mat6 to_mass;
    if (read_position(element.number, axes.empty() ? 0 : axes[0], freedoms, to_mass).failed()) return Status{-1};

    const interfacefile::FoundRecord found = interfacefile::KIFMAT("MGMASS", material[0]);
    if (found.type.empty())
        return refuse_element("Cannot find mass data for element with internal",
                              "number " + std::to_string(element.number));
    const Mat6 at_node = transpose(to_mass) * (read_mass(found.words, freedoms) * to_mass);
    mass = RBCOND(element.nodes, numerics::view(at_node));
    return {};
}

Status MPNTMS(int node, const Vec3& at, Mat6d& mass) {
    mass = {};
    interfacefile::PointMass point;
    const Status status = interfacefile::GEOPOM(node, point);
    if (!status.done()) return status;
    Mat6 m;
    for (int i = 0; i < 6; ++i) m(i, i) = point.mass[i];
    mass = RBCOND({&at, 1}, numerics::view(m));
    return {};
}

}  // namespace korva
